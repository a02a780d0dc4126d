/*
 * Passes on news of in-place text editing and registers listeners with two palette modules.
 * In-place editing has one process-wide manager that holds its listeners itself, while palette
 * listeners are handed to a function looked up by name in the palette's module.
 */
#include "notices/ZrEdIPEReactor.h"
#include "runtime/modules.h"

ZrEdIPEManager& ZrEdIPEManager::instance()
{
    static ZrEdIPEManager manager;
    return manager;
}

void ZrEdIPEManager::addReactor(ZrEdIPEReactor* reactor)
{
    if (reactor)
        m_reactors.add(reactor);
}

void ZrEdIPEManager::removeReactor(ZrEdIPEReactor* reactor)
{
    m_reactors.remove(reactor);
}

void ZrEdIPEManager::sendIPEWillStart(ZrDbEntity* text, bool flag)
{
    m_reactors.notify([=](ZrEdIPEReactor* reactor) { reactor->ipeWillStart(text, flag); });
}

void ZrEdIPEManager::sendIPEEnded(int how, ZrDbEntity* text, bool flag)
{
    m_reactors.notify([=](ZrEdIPEReactor* reactor) { reactor->ipeEnded(how, text, flag); });
}

void zredIPEAddReactor(ZrEdIPEReactor* reactor, bool add)
{
    ZrEdIPEManager& manager = ZrEdIPEManager::instance();
    add ? manager.addReactor(reactor) : manager.removeReactor(reactor);
}

namespace
{
// The module stays loaded: it keeps the listeners.
template <class Reactor> void passOn(const wchar_t* module, const char* function, Reactor* reactor, bool add)
{
    // There is one palette for each Reactor type, not for each module name. The two callers below
    // use different types and so keep different modules; a second module with the same type would
    // be answered by the first.
    static ZrRxSharedObject palette;
    if (!palette.isLoaded())
        palette = ZrRxSharedObject::tryLoad(module);
    if (void* const found = palette.getSymbol(function))
        reinterpret_cast<void (*)(Reactor*, bool)>(found)(reactor, add);
}
} // namespace

void zredOPMObjectFilterAddReactor(ZrEdOPMObjectFilterReactor* reactor, bool add)
{
    passOn(L"ZrOpm.zrx", "zredOPMObjectFilterAddReactorImp", reactor, add);
}

void zredPropertyInspectorAddReactor(ZrEdPropertyInspectorReactor* reactor, bool add)
{
    passOn(L"ZrPi.zrx", "zredPropertyInspectorAddReactorImp", reactor, add);
}
