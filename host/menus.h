// What the written menus have for buttons of the pointer and of a tablet.
#pragma once

#include "throat/menus.h"

class HostMenus final : public IZrApZorvACUIManager
{
public:
    int loadAllMenusLisp(int) override { return 0; } // menus have no programs of their own
    int loadBaseMenu(const wchar_t*, bool, bool, bool, bool, ZrString*, CZrMenuGroup**, bool, bool) override
    {
        return 0; // they are read whenever one opens
    }
    int getTabletMenuCommandAt(unsigned item, int menu, ZrString& macro, ZrString*, int*) override;
    int getAuxMenuCommandAt(unsigned item, int menu, ZrString& macro, ZrString*, int*) override;
    int getButtonMenuCommandAt(unsigned item, int menu, ZrString& macro, ZrString*, int*) override;
    int evaluateMenuTag(const wchar_t*) override { return 0; }
    int modifyMenuRequest(const wchar_t*, const ZrString*) override { return 0; }
    int processOldPopDollarCommand(const wchar_t*, ZrString&) override { return 0; }
};
