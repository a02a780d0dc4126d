/*
 * Finds a function of the attribute dialogs by its name, and loads their module if the service
 * isn't registered.
 */
#include "blocks/attribute_dialogs.h"

#include "runtime/modules.h"
#include "runtime/registry.h"

void* attributeDialogFunction(const char* name)
{
    constexpr const wchar_t* service = L"QnlkAttributes";
    if (!zrrxServiceIsRegistered(service) && !zrrxLoadModule(L"ZrAttribute.zcx", false, true))
        return nullptr;
    return zrrxGetServiceSymbolAddr(service, name);
}
