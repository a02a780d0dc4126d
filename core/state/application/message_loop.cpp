// Cycles of the host's event loop, and the hooks that modules have in it.
#include <optional>

#include "application/application_state.h"
#include "application/document_region.h"
#include "application/private/message_loop_parameters.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrManageResource.h"
#include "commandloop/CCmdThroat.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "input/typed_text.h"

ZrApMessageLoopParamsImp::ZrApMessageLoopParamsImp(int& depth) : m_public(this), m_depth(depth)
{
    ++m_depth;
}
ZrApMessageLoopParamsImp::~ZrApMessageLoopParamsImp()
{
    --m_depth;
}

namespace
{
ZrApDocument* documentOfThroat()
{
    const CCmdThroat* throat = GetActiveCmdThroat();
    return throat ? throat->GetZrDocument() : nullptr;
}
} // namespace

void ZrApMessageLoopParamsImp::preDispatch()
{
    m_document = documentOfThroat();
}

bool ZrApMessageLoopParamsImp::postDispatch(bool& keepGoing)
{
    ZorvProcessSessionQueue();
    if (ZrApAppImp::theApp()->isQuitting()) {
        keepGoing = false;
        return false;
    }
    if (!returnForDocSwitchPending() && documentOfThroat() == m_document)
        return true;
    keepGoing = true;
    return false;
}

unsigned ZrApMessageLoopParamsImp::waitFlags() const
{
    if (returnForDocSwitchPending())
        return 0; // another document's commands have their turn
    const ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    if (documents && documents->documentCount() == 0 &&
        documents->closeAllIsImminent() == ZrApDocImpManager::kQuitting)
        return 0; // nothing is left to wait for
    const CCmdThroat* throat = GetActiveCmdThroat();
    return throat ? static_cast<unsigned short>(throat->waitState()) : 1u; // a device
}

void ZrApMessageLoopParams::preDispatch()
{
    const ZrManageResource resources;
    m_imp->preDispatch();
}
bool ZrApMessageLoopParams::postDispatch(bool& keepGoing)
{
    const ZrManageResource resources;
    return m_imp->postDispatch(keepGoing);
}
unsigned ZrApMessageLoopParams::waitFlags()
{
    const ZrManageResource resources;
    return m_imp->waitFlags();
}

bool ZrApAppImp::runMessageLoop()
{
    const MdiCriticalRegion region;
    ZrApMessageLoopParamsImp parameters(m_state->loopDepth);
    ZorvProcessSessionQueue();
    if (isQuitting() || !m_state->loop)
        return false;
    return m_state->loop->runMessageLoop(parameters.forHost());
}

bool ZrApAppImp::hasTypedAhead() const
{
    return m_state->loop && m_state->loop->hasTypedAhead();
}

int ZrApAppImp::messageLoopDepth() const
{
    return m_state->loopDepth;
}

// Hooks

namespace
{
struct Hook {
    enum Kind { Observer, Filter, Idle, Modal } kind;
    void (*function)();
    int number; // the same function may be registered several times
    bool operator==(const Hook&) const = default;
};

ListenerList<Hook> hooks;

template <class Function> void (*plain(Function function))()
{
    return reinterpret_cast<void (*)()>(function);
}

bool add(Hook::Kind kind, void (*function)())
{
    static int registrations = 0;
    return function && hooks.add({kind, function, ++registrations});
}

// Takes off the first registration.
bool remove(Hook::Kind kind, void (*function)())
{
    std::optional<Hook> first;
    hooks.notifyUntil([&](const Hook& hook) {
        if (hook.kind != kind || hook.function != function)
            return false;
        first = hook;
        return true;
    });
    return function && first && hooks.remove(*first);
}

template <class Function> Function as(const Hook& hook)
{
    return reinterpret_cast<Function>(hook.function);
}
} // namespace

bool RegisterPreTranslateApp(MessageObserver function)
{
    return add(Hook::Observer, plain(function));
}
bool RegisterPreTranslateApp(MessageFilter function)
{
    return add(Hook::Filter, plain(function));
}
bool RegisterPreTranslateApp(IdleFunction function)
{
    return add(Hook::Idle, function);
}
bool RegisterPreTranslateApp(ModalFunction function)
{
    return add(Hook::Modal, plain(function));
}
bool RemovePreTranslateApp(MessageObserver function)
{
    return remove(Hook::Observer, plain(function));
}
bool RemovePreTranslateApp(MessageFilter function)
{
    return remove(Hook::Filter, plain(function));
}
bool RemovePreTranslateApp(IdleFunction function)
{
    return remove(Hook::Idle, function);
}
bool RemovePreTranslateApp(ModalFunction function)
{
    return remove(Hook::Modal, plain(function));
}

bool ZrApAppImp::notifyMessagePreviewObservers(tagMSG& message, bool hostTakesOver)
{
    if (m_state->hostTakesOver && !hostTakesOver)
        return false;
    m_state->hostTakesOver = hostTakesOver;
    return hooks.notifyUntil([&](const Hook& hook) {
        if (hook.kind == Hook::Observer)
            as<MessageObserver>(hook)(&message);
        return hook.kind == Hook::Filter && as<MessageFilter>(hook)(&message);
    });
}

void ZrApAppImp::FireOnModal(bool entering)
{
    hooks.notify([&](const Hook& hook) {
        if (hook.kind == Hook::Modal)
            as<ModalFunction>(hook)(entering);
    });
}

void ZrApAppImp::OnIdleNotifyApps()
{
    hooks.notify([](const Hook& hook) {
        if (hook.kind == Hook::Idle)
            hook.function();
    });
}

// Messages reach modules while nothing runs that they could disturb.
bool ZorvMsgFilterQuiescence()
{
    const CCmdThroat* throat = GetActiveCmdThroat();
    return !throat || (!throat->GetRxCommand() && tbfr_eq_tbfnd() && throat->IsCmdThroatQuiescent());
}
