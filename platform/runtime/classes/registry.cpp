/*
 * Makes the registry on first use, and starts and ends what libraries have noted. ZrRxSystem::get
 * registers the runtime's own classes, then adds the kernel service and the root entries that lead
 * to classes, services and linker. Libraries note pairs of functions with zrrxOnStart;
 * initializeZrRx opens the registry and runs the init functions, terminateZrRx runs the term
 * functions in reverse order and closes it. While it is closed, lookups by name answer null, yet
 * its dictionaries stay in memory.
 */
#include "runtime/registry.h"

#include "runtime/classes/system.h"
#include "runtime/modules.h"
#include "runtime/start.h"
#include "runtime/ZrRxClass.h"
#include "runtime/ZrRxGenLinkedList.h"
#include "runtime/ZrRxOverrule.h"
#include "runtime/ZrRxSet.h"
#include "runtime/ZrRxVariable.h"

#include <memory>
#include <vector>

ZR_RX_CLASS(ZrRxService, L"ZrRxObject", zrrxInstantiateClass<ZrRxService>)
ZR_RX_CLASS(ZrRxKernel, L"ZrRxService", nullptr)
ZR_RX_CLASS(ZrRxImpKernel, L"ZrRxKernel", zrrxInstantiateClass<ZrRxImpKernel>)

namespace
{

void registerOwnClasses()
{
    // Parents come before their children, as with ZrRxService, ZrRxKernel and ZrRxImpKernel.
    ZrRxObject::rxInit();
    ZrRxClass::rxInit();
    ZrRxService::rxInit();
    ZrRxKernel::rxInit();
    ZrRxImpKernel::rxInit();
    ZrRxIterator::rxInit();
    ZrRxSet::rxInit();
    ZrRxDictionary::rxInit();
    ZrRxDictionaryIterator::rxInit();
    ZrRxTextString::rxInit();
    ZrRxGenTableEntry::rxInit();
    ZrRxGenLinkedListIterator::rxInit();
    ZrRxGenLinkedList::rxInit();
    ZrRxGenHand::rxInit();
    ZrRxDLinkerReactor::rxInit();
    ZrRxDynamicLinker::rxInit();
    ZrRxImpDynamicLinker::rxInit();
    ZrRxOverrule::rxInit();
    ZrRxVariable::rxInit();
    ZrRxVariableReactor::rxInit();
    zr::registerMemberClasses();
}

} // namespace

ZrRxSystem& ZrRxSystem::get()
{
    static ZrRxSystem* made = nullptr;
    if (!made) {
        made = new ZrRxSystem; // known before classes come, which ask for it
        registerOwnClasses();
        made->kernel = new ZrRxImpKernel;
        made->services.atPut(L"KernelServices", made->kernel);
        made->root.atPut(L"ClassDictionary", &made->classes);
        made->root.atPut(L"ServiceDictionary", &made->services);
        made->root.atPut(L"DynamicLinker", &zr::linker());
    }
    return *made;
}

ZrRxDictionary* zrrxSysRegistry()
{
    ZrRxSystem& system = ZrRxSystem::get();
    // Open from the beginning, so it also answers before initializeZrRx; null after terminateZrRx.
    return system.open ? &system.root : nullptr;
}

ZrRxObject* zr::registered(const wchar_t* name)
{
    const ZrRxDictionary* registry = zrrxSysRegistry();
    return registry ? registry->at(name) : nullptr;
}

ZrRxObject* zr::service(const wchar_t* name)
{
    return zrrxSysRegistry() ? ZrRxSystem::get().services.at(name) : nullptr;
}

ZrRxKernel* zr::kernel()
{
    return service<ZrRxKernel>(L"KernelServices");
}

ZrRxService* zrrxRegisterService(const wchar_t* name)
{
    // Goes to the dictionary itself rather than through zr::service, so that a taken name is
    // refused even while the registry is closed.
    ZrRxDictionary& services = ZrRxSystem::get().services;
    if (!name || !*name || services.has(name))
        return nullptr;
    auto* service = new ZrRxService;
    services.atPut(name, service);
    return service;
}

bool zrrxServiceIsRegistered(const wchar_t* name)
{
    return zr::service(name) != nullptr;
}

void zr::dropServices(const ZrRxGenHand* module)
{
    ZrRxDictionary& services = ZrRxSystem::get().services;
    const std::unique_ptr<ZrRxDictionaryIterator> each(services.newIterator());
    for (; !each->done(); each->next()) {
        const auto* service = ZrRxService::cast(each->object());
        if (!service || service->module() != module)
            continue;
        // Leaves the dictionary before it is deleted, so that its name doesn't lead to a dead
        // object. Removing alone deletes nothing, as this dictionary doesn't own its objects.
        services.remove(each->key());
        if (service->isA() == ZrRxService::desc()) // made by zrrxRegisterService
            delete service;
    }
}

ZrRxDictionary* ZrRxImpKernel::newDictionary(int, bool ownsObjects, bool sorted, bool ignoresCase) const
{
    // The number in front has no effect. Each bool becomes the enumerator of value 0 or 1.
    return new ZrRxDictionary(ZrRxDictionary::Owns(ownsObjects), ZrRxDictionary::Order(sorted),
                              ZrRxDictionary::Case(ignoresCase));
}

ZrRxSet* ZrRxImpKernel::newSet() const
{
    return new ZrRxSet;
}

ZrRxSet* ZrRxImpKernel::newReactorList() const
{
    return new ZrRxSet;
}

namespace
{

struct Step {
    void (*init)();
    void (*term)();
};

// Other libraries' static initialisers call before ours ran: made on first use.
std::vector<Step>& steps()
{
    static std::vector<Step> all;
    return all;
}

constinit bool running = false;
constinit zrrxZorvHookData* editorHooks = nullptr;

} // namespace

bool zrrxOnStart(void (*init)(), void (*term)())
{
    steps().push_back({init, term});
    // Before initializeZrRx the step just waits; while the program runs it starts at once. So init
    // must not be null, while term may be.
    if (running)
        init();
    return true;
}

void initializeZrRx(zrrxZorvHookData* hooks)
{
    // Null leaves earlier hooks in place, and a call while running can still bring new ones.
    if (hooks)
        editorHooks = hooks;
    if (running)
        return;
    running = true;
    ZrRxSystem::get().open = true;
    for (std::size_t i = 0; i < steps().size(); ++i) // a step may load a library with more steps
        steps()[i].init();
}

void terminateZrRx()
{
    if (!running)
        return;
    // Backwards, so that a step ends before those it may build on: of three, 2, 1, 0. The registry
    // closes after them, and the list stays, so that a later initializeZrRx runs the same steps
    // again.
    for (std::size_t i = steps().size(); i-- > 0;)
        if (steps()[i].term)
            steps()[i].term();
    running = false;
    editorHooks = nullptr;
    ZrRxSystem::get().open = false;
}

zrrxZorvHookData* zrrxZorvHooks()
{
    return editorHooks;
}
