/*
 * Finds what the written menus hold for a button of a tablet or the pointer. The methods turn a
 * menu code into a place's name, and macroAt() opens a menu there or hands back a macro.
 */
#include "host/menus.h"

#include "coordinates/CDig.h"
#include "hostui/MacroMenu.h"
#include "hostui/menu_at_pointer.h"
#include "hostui/written_menus.h"
#include "throat/menu_strings.h"

namespace
{

// Indexed by the distance from the first code, so the order must follow that of the codes.
constexpr const wchar_t* heldKeys[] = {L"", L"_SHIFT", L"_CTRL", L"_CTRL_SHIFT"};

int macroAt(const ZrString& place, unsigned item, ZrString& macro)
{
    const WrittenMenus menus;
    const std::vector<WrittenItem>& items = menus.of(place);
    if (item >= items.size())
        return 0;
    // A menu's choice has already run by the time 0 is returned; 1 comes only with a macro that
    // isn't empty.
    if (!items[item].menu.empty()) {
        MacroMenu menu;
        menu.addWritten(items[item].menu);
        menu.run(showMenuAtPointer(menu.menu()));
        return 0;
    }
    macro = MenuStringUtils::convertFromMenuExecString(items[item].macro);
    return !macro.empty();
}

} // namespace

int HostMenus::getTabletMenuCommandAt(unsigned item, int menu, ZrString& macro, ZrString*, int*)
{
    return macroAt(ZrString::format(L"TABLET_%d", menu - InputEventCode::TabletMenu + 1), item, macro);
}

int HostMenus::getAuxMenuCommandAt(unsigned item, int menu, ZrString& macro, ZrString*, int*)
{
    return macroAt(ZrString(L"POINTER") + heldKeys[menu - InputEventCode::PointerButton], item, macro);
}

int HostMenus::getButtonMenuCommandAt(unsigned item, int menu, ZrString& macro, ZrString*, int*)
{
    return macroAt(ZrString(L"TABLET_BUTTONS") + heldKeys[menu - InputEventCode::TabletButton], item, macro);
}
