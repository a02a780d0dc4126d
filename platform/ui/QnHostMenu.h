// A menu at the pointer: items, separators and menus within menus. Who shows it stands behind UiBackend.
#pragma once

#include <memory>
#include <vector>

#include "imaging/image.h"
#include "runtime/ZrString.h"

namespace Quenlark::Zorvexa::PAL::WindowingSystem
{
class WindowHandle;
}

class QnHostMenuContent;
struct ZrCommandToolTipInfo;

class QnHostMenuItem
{
public:
    QnHostMenuItem(unsigned id, const wchar_t* text, bool isChecked, bool isEnabled)
        : m_id(id), m_text(text), m_isChecked(isChecked), m_isEnabled(isEnabled)
    {
    }

    unsigned id() const { return m_id; } // what show() answers; 0 for what can't be chosen
    const ZrString& text() const { return m_text; }
    bool isChecked() const { return m_isChecked; }
    bool isEnabled() const { return m_isEnabled; }
    bool isSeparator() const { return m_isSeparator; }
    const QnHostMenuContent* subMenu() const { return m_subMenu.get(); } // null for all others
    const Imvel::Image& picture() const { return m_picture; }            // beside the text; empty: none
    void setPicture(Imvel::Image picture) { m_picture = std::move(picture); }
    void enable(bool isEnabled) { m_isEnabled = isEnabled; }

protected:
    unsigned m_id;
    ZrString m_text;
    bool m_isChecked;
    bool m_isEnabled;
    bool m_isSeparator = false;
    std::shared_ptr<const QnHostMenuContent> m_subMenu;
    Imvel::Image m_picture;
};

class QnHostMenuSeparator : public QnHostMenuItem
{
public:
    QnHostMenuSeparator() : QnHostMenuItem(0, L"", false, false) { m_isSeparator = true; }
};

// What a menu holds. Menus that it stands in keep it.
class QnHostMenuContent
{
public:
    std::vector<QnHostMenuItem> items;
    // Pixels that stay free below the pointer, which rests on what can be clicked: that chooses the first
    // item.
    int clearance = 0;

    const QnHostMenuItem* find(unsigned id) const; // also in the menus within; null: not there
};

class QnHostSubMenu : public QnHostMenuItem
{
public:
    QnHostSubMenu(std::shared_ptr<const QnHostMenuContent> menu, const wchar_t* text, bool isChecked = false)
        : QnHostMenuItem(0, text, isChecked, true)
    {
        m_subMenu = std::move(menu);
    }
};

class QnHostMenu
{
public:
    using WindowHandle = Quenlark::Zorvexa::PAL::WindowingSystem::WindowHandle;

    bool createContextMenu(); // an empty one
    void appendItem(const QnHostMenuItem& item);
    void enableItem(unsigned item, bool isEnabled, bool byPosition);              // else by its id
    std::shared_ptr<const QnHostMenuContent> handle() const { return m_content; } // null before it is created

    // At a point of the screen. The chosen item; 0: none.
    int show(int x, int y, const WindowHandle& owner, bool isModal) const;

    // What the host's menus show of a command. Null or false: nothing.
    static void* getCommandBitmap(unsigned size, const wchar_t* command);
    static bool getToolTipInfoForCommand(const wchar_t* command, ZrCommandToolTipInfo* info);

private:
    std::shared_ptr<QnHostMenuContent> m_content;
};

// Texts to choose from, at a point of the screen below what the pointer rests on, which needs so many pixels.
// Chosen: the place of one; -1: none.
void qnTrackHoverMenu(const QnHostMenu::WindowHandle& owner, const std::vector<ZrString>& texts, int options,
                      int x, int y, int clearance, int& chosen);
