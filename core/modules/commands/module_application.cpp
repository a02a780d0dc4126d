#include "modules/commands/module_application.h"

#include <utility>

#include "registry/ZrEdCommandStack.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "runtime/ZrRxClass.h"
#include "runtime/ZrRxDictionary.h"
#include "runtime/ZrRxResourceInstance.h"
#include "runtime/ZrRxService.h"

void ResDll::setFileName(const ZrString& name)
{
    if (void* const handle = std::exchange(m_handle, nullptr))
        ZrUtResource::freeDll(handle);
    m_name = name;
}

void* ResDll::hInstance()
{
    if (!m_handle && !m_name.empty())
        m_handle = ZrUtResource::loadDll(m_name);
    return m_handle;
}

Zorv::ErrorStatus ZrxModuleLoader::setFileName(const ZrString& name)
{
    if (!m_name.empty() && m_name.equalsNoCase(name))
        return m_status;
    cleanup();
    m_name = name;
    if (!name.empty())
        m_status = zrrxLoadModule(name, false, false) ? Zorv::eOk : Zorv::eNotLoaded;
    return m_status;
}

void ZrxModuleLoader::cleanup()
{
    if (std::exchange(m_status, Zorv::eNothingYet) == Zorv::eOk)
        zrrxUnloadModule(m_name, false);
    m_name.clear();
}

RxBaseApplication::~RxBaseApplication()
{
    RxBaseApplication::cleanup();
}

Zorv::ErrorStatus RxBaseApplication::initializeDll(const ZrString& name)
{
    m_texts.setFileName(name);
    return name.empty() || m_texts.hInstance() ? Zorv::eOk : Zorv::eNotLoaded;
}

Zorv::ErrorStatus RxBaseApplication::initialize(void* module, const ZrString& resourceName,
                                                const ZrString& serviceName)
{
    if (std::exchange(m_isInitialized, true))
        return Zorv::eAlreadyDone;
    if (module)
        zrrxRegisterAppMDIAware(module);
    if (const Zorv::ErrorStatus status = initializeDll(resourceName); status != Zorv::eOk)
        return status;
    if (serviceName.empty())
        return Zorv::eOk;
    if (!zrrxRegisterService(serviceName))
        return Zorv::eKeyExists;
    m_serviceName = serviceName;
    return Zorv::eOk;
}

void RxBaseApplication::clearRxClasses()
{
    for (; !m_classes.empty(); m_classes.pop_back())
        deleteZrRxClass(std::exchange(*m_classes.back(), nullptr));
}

void RxBaseApplication::cleanup()
{
    clearRxClasses();
    const ZrString name = std::exchange(m_serviceName, {});
    if (auto* const services = zr::registered<ZrRxDictionary>(L"ServiceDictionary");
        services && !name.empty())
        delete services->remove(name);
}

RxZorvApplication::~RxZorvApplication()
{
    letGo();
}

Zorv::ErrorStatus RxZorvApplication::initialize(void* module, const ZrString& resourceName,
                                                const ZrString& serviceName, const ZrString& commandGroupName,
                                                const ZrString& moduleName)
{
    const Zorv::ErrorStatus status = RxBaseApplication::initialize(module, resourceName, serviceName);
    if (status != Zorv::eOk)
        return status;
    m_commandGroupName = commandGroupName;
    return moduleName.empty() ? Zorv::eOk : m_loader.setFileName(moduleName);
}

void RxZorvApplication::letGo()
{
    m_loader.cleanup();
    const ZrString group = std::exchange(m_commandGroupName, {});
    if (auto* const commands = zr::registered<ZrEdCommandStack>(L"ZORV_REGISTERED_COMMANDS");
        commands && !group.empty())
        commands->removeGroup(group);
}

void RxZorvApplication::cleanup()
{
    letGo();
    RxBaseApplication::cleanup();
}
