/*
 * Keeps a class's menus without nulls or duplicates, so removing the first match is enough to be
 * rid of a menu.
 */
#include "commandloop/context_menus.h"

#include "commandloop/ZrEdUIContext.h"
#include "notices/ZrEditorImp.h"

ZR_RX_CLASS(ZrEdUiContextAttribute, L"ZrRxAttribute", nullptr)

bool ZrEdUiContextAttribute::setContext(ZrEdUIContext* menu)
{
    if (!menu || m_menus.contains(menu))
        return false;
    m_menus.append(menu);
    return true;
}

bool ZrEdUiContextAttribute::removeContext(ZrEdUIContext* menu)
{
    return menu && m_menus.removeFirst(menu);
}
