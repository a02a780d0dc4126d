// Menus of the right button that modules add to those of the program.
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
