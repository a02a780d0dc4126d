#include "commandloop/ZrEdServices.h"
#include "commandloop/ZrEdUIContext.h"
#include "registry/command_registry.h"

ZR_RX_CLASS(ZrEdUIContext, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrEdServices, L"ZrRxService", nullptr)
ZR_RX_CLASS(ZrEdImpService, L"ZrEdServices", zrrxInstantiateClass<ZrEdImpService>)

ZrEdCommand* ZrEdImpService::newZrEdCommand(void (*function)(), int flags)
{
    return new ZrEdImpCommand(function, static_cast<unsigned>(flags));
}
