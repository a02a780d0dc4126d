// Menus that applications bring for the right mouse button: for picked objects of a class, or for when
// nothing is picked. They stay the applications'.
#pragma once

#include "runtime/ZrArray.h"
#include "runtime/ZrRxAttribute.h"

class ZrEdUIContext;

// For objects of just this class. False: no class, or nothing has changed.
bool zredAddObjectContextMenu(ZrRxClass* aClass, ZrEdUIContext* menu, const void* application);
bool zredRemoveObjectContextMenu(ZrRxClass* aClass, ZrEdUIContext* menu);
const ZrArray<ZrEdUIContext*>*
zredGetObjectContextMenus(const ZrRxClass* aClass); // null: there never were any

bool zredAddDefaultContextMenu(ZrEdUIContext* menu, const void* application, const wchar_t* name);
bool zredRemoveDefaultContextMenu(ZrEdUIContext* menu);

// Keeps the menus with their class.
class ZrEdUiContextAttribute : public ZrRxAttribute
{
    ZR_RX_MEMBERS(ZrEdUiContextAttribute)

public:
    bool setContext(ZrEdUIContext* menu); // false: it is null, or there already
    bool removeContext(ZrEdUIContext* menu);
    const ZrArray<ZrEdUIContext*>& contexts() const { return m_menus; }

private:
    ZrArray<ZrEdUIContext*> m_menus;
};
