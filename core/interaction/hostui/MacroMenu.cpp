/*
 * Builds menus whose items stand for macros, and sends the macro of the one that is chosen. Every
 * macro goes into one list shared by the menu and the menus within it, and its position there,
 * counted from 1, is the id of its item. So an id leads back to its macro however deep the item
 * lies. Items have to be added before show(), which passes the chosen id on to run().
 */
#include "hostui/MacroMenu.h"

#include "application/messages.h"
#include "hostui/menu_at_pointer.h"
#include "hostui/written_menus.h"
#include "runtime/ZrPoint.h"
#include "throat/menu_strings.h"
#include "viewports/viewport_names.h"

// Its blanks would end the answer.
static ZrString answeredBy(const ZrString& macro, const ZrString& name)
{
    // The line end completes the answer: a name such as Two Words is sent in quotes, as one piece.
    return macro + L"\"" + name + L"\"\n";
}

QnHostMenuItem MacroMenu::itemFor(const ZrString& text, const ZrString& macro, bool isChecked, bool isEnabled)
{
    // Stored first, so that the new size is the id: the first macro gets 1, and 0 is left for no
    // choice.
    m_macros.push_back(macro);
    return {static_cast<unsigned>(m_macros.size()), text.c_str(), isChecked, isEnabled};
}

void MacroMenu::add(const ZrString& text, const ZrString& macro, bool isChecked, bool isEnabled)
{
    m_menu.appendItem(itemFor(text, macro, isChecked, isEnabled));
}

void MacroMenu::addWithin(unsigned title, const std::function<void()>& fill)
{
    QnHostMenu menu;
    menu.createContextMenu();
    // While fill() runs, m_menu is the inner menu, so the usual add functions write there. The
    // second swap has to come before the append, or the inner menu would be put into itself.
    std::swap(menu, m_menu);
    fill();
    std::swap(menu, m_menu);
    m_menu.appendItem(QnHostSubMenu(menu.handle(), rcCoreMsg(title)));
}

void MacroMenu::addNames(const std::vector<ZrString>& names, const wchar_t* macro, const ZrString& current,
                         const PictureOf& pictureOf, TextOf textOf)
{
    for (const ZrString& name : names) {
        const ZrString text = textOf ? textOf(name) : shortened(name);
        // The current name is compared in its shortened form and has to be passed that way, while
        // the macro gets the full one.
        QnHostMenuItem item = itemFor(text, answeredBy(macro, name), shortened(name) == current, true);
        if (pictureOf)
            item.setPicture(pictureOf(name));
        m_menu.appendItem(item);
    }
}

void MacroMenu::addNamed(unsigned title, const std::vector<ZrString>& names, const wchar_t* macro,
                         const ZrString& current, const PictureOf& pictureOf)
{
    // Without names there is neither an empty menu nor a stray line.
    if (names.empty())
        return;
    addWithin(title, [&] { addNames(names, macro, current, pictureOf); });
    addLine();
}

bool MacroMenu::addWritten(const ZrString& place, const NamesWithin& names)
{
    constexpr int deepest = 4; // menus may lie in themselves
    return fill(m_menu, WrittenMenus(), place, names, deepest);
}

// Calls itself for menus within menus, with one level less each time; at depth 0 such items are
// left out, which ends menus that contain themselves. False means that nothing was found for the
// place, and then the caller appends no menu for it.
bool MacroMenu::fill(QnHostMenu& menu, const WrittenMenus& written, const ZrString& place,
                     const NamesWithin& names, int depth)
{
    std::vector<WrittenItem> items = written.of(place);
    const bool takesNames = place.equalsNoCase(names.menu);
    // In the menu that takes names, only the first written item stays; the names stand in for the
    // rest.
    if (takesNames && items.size() > 1)
        items.resize(1);
    for (const WrittenItem& each : items) {
        const ShownItem shown = shownNow(each);
        const ZrString text = MenuStringUtils::stripMnemonic(shown.text);
        if (text.empty()) {
            menu.appendItem(QnHostMenuSeparator());
        } else if (each.menu.empty()) {
            menu.appendItem(itemFor(text, each.macro, shown.isTicked, shown.isPossible));
        } else if (depth > 0) {
            QnHostMenu within;
            within.createContextMenu();
            if (fill(within, written, each.menu, names, depth - 1))
                menu.appendItem(QnHostSubMenu(within.handle(), text));
        }
    }
    // A line is needed only between a written item and names, not when one of them is absent.
    if (takesNames && !items.empty() && !names.names.empty())
        menu.appendItem(QnHostMenuSeparator());
    if (takesNames)
        for (const ZrString& name : names.names)
            menu.appendItem(itemFor(shortened(name), answeredBy(names.macro, name), false, true));
    return !items.empty() || (takesNames && !names.names.empty());
}

void MacroMenu::show(const ZrPoint<int>& corner) const
{
    run(showMenuAt(corner, m_menu));
}

bool MacroMenu::run(int id) const
{
    // Ids above the list belong to items that others put into menu(). With three macros, 3 sends
    // the last one and 4 gives false.
    if (id <= 0 || static_cast<std::size_t>(id) > m_macros.size())
        return false;
    runMacro(m_macros[static_cast<std::size_t>(id - 1)]);
    return true;
}
