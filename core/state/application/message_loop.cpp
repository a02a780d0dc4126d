// The hooks that modules have in the host's event loop.
#include <optional>

#include "application/application_state.h"
#include "application/message_hooks.h"

namespace
{
struct Hook {
    enum Kind { Observer, Filter, KeylessFilter, Idle, Modal } kind;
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

bool filterKeylessMessages(MessageFilter function)
{
    return add(Hook::KeylessFilter, plain(function));
}

bool doHooksSeeKeys()
{
    return hooks.notifyUntil(
        [](const Hook& hook) { return hook.kind == Hook::Observer || hook.kind == Hook::Filter; });
}

bool ZrApAppImp::notifyMessagePreviewObservers(tagMSG& message, bool hostTakesOver)
{
    if (m_state->hostTakesOver && !hostTakesOver)
        return false;
    m_state->hostTakesOver = hostTakesOver;
    return hooks.notifyUntil([&](const Hook& hook) {
        if (hook.kind == Hook::Observer)
            as<MessageObserver>(hook)(&message);
        const bool isFilter = hook.kind == Hook::Filter || hook.kind == Hook::KeylessFilter;
        return isFilter && as<MessageFilter>(hook)(&message);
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
