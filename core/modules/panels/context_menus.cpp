/*
 * Keeps the menus of modules in two places: those for a class of objects in an attribute of that
 * class, the default ones in the editor. Where the class or the editor is missing, adding and
 * removing just answer false.
 */
#include "modules/panels/context_menus.h"
#include "commandloop/context_menus.h"

#include "commandloop/ZrEdUIContext.h"
#include "notices/ZrEditorImp.h"

bool zredAddObjectContextMenu(ZrRxClass* aClass, ZrEdUIContext* menu, const void*)
{
    if (!aClass)
        return false;
    auto* menus = aClass->attributes().get<ZrEdUiContextAttribute>();
    // The attribute comes with the first menu and isn't taken away with the last, so a later query
    // finds a list, if an empty one.
    if (!menus) {
        menus = new ZrEdUiContextAttribute;
        aClass->attributes().add(menus);
    }
    return menus->setContext(menu);
}

bool zredRemoveObjectContextMenu(ZrRxClass* aClass, ZrEdUIContext* menu)
{
    auto* const menus = aClass ? aClass->attributes().get<ZrEdUiContextAttribute>() : nullptr;
    return menus && menus->removeContext(menu);
}

const ZrArray<ZrEdUIContext*>* zredGetObjectContextMenus(const ZrRxClass* aClass)
{
    const auto* const menus = aClass ? aClass->attributes().get<ZrEdUiContextAttribute>() : nullptr;
    // This is the list itself and no copy: it changes as menus are added and removed.
    return menus ? &menus->contexts() : nullptr;
}

bool zredAddDefaultContextMenu(ZrEdUIContext* menu, const void* application, const wchar_t* name)
{
    ZrEditorImp* const editor = zredGetEditorImp();
    return editor && editor->setUIContext(menu, static_cast<const ZrRxGenHand*>(application), name);
}

bool zredRemoveDefaultContextMenu(ZrEdUIContext* menu)
{
    ZrEditorImp* const editor = zredGetEditorImp();
    return editor && editor->delUIContext(menu);
}
