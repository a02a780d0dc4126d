// A menu at a place of the drawing window. Each of its items sends a macro.
#pragma once

#include <functional>
#include <vector>

#include "ui/QnHostMenu.h"

class WrittenMenus;
template <class T> struct ZrPoint;

class MacroMenu
{
public:
    using PictureOf = std::function<Imvel::Image(const ZrString& name)>; // beside it

    MacroMenu() { m_menu.createContextMenu(); }

    void add(const ZrString& text, const ZrString& macro, bool isChecked = false, bool isEnabled = true);
    void addLine() { m_menu.appendItem(QnHostMenuSeparator()); }
    void addWithin(unsigned title, const std::function<void()>& fill); // what that adds, in a menu of its own
    using TextOf = ZrString (*)(const ZrString& name); // null: the name, as far as there is room
    void addNames(const std::vector<ZrString>& names, const wchar_t* macro, const ZrString& current,
                  const PictureOf& pictureOf = {}, TextOf textOf = nullptr);
    // Those that users gave, in a menu of their own.
    void addNamed(unsigned title, const std::vector<ZrString>& names, const wchar_t* macro,
                  const ZrString& current, const PictureOf& pictureOf = {});
    // What the user has written for a place of the program. Names of the drawing follow the first item of one
    // of its menus. False: he has written nothing.
    struct NamesWithin {
        const wchar_t* menu;
        std::vector<ZrString> names;
        const wchar_t* macro; // the name follows it
    };
    bool addWritten(const ZrString& place, const NamesWithin& names);
    bool addWritten(const ZrString& place) { return addWritten(place, {L"", {}, L""}); }
    void show(const ZrPoint<int>& corner) const; // pixels of the window, y down

    // For menus that hold more than macros: those have the ids from 1 on.
    QnHostMenu& menu() { return m_menu; }
    bool run(int id) const; // false: it is none of them

private:
    bool fill(QnHostMenu& menu, const WrittenMenus& written, const ZrString& place, const NamesWithin& names,
              int depth);
    QnHostMenuItem itemFor(const ZrString& text, const ZrString& macro, bool isChecked, bool isEnabled);

    QnHostMenu m_menu;
    std::vector<ZrString> m_macros;
};
