// Menus that applications bring for the right mouse button: for picked objects of a class, or for when
// nothing is picked. They stay the applications'.
#pragma once

#include "runtime/ZrArray.h"
#include "runtime/ZrRxAttribute.h"

class ZrEdUIContext;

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
