/*
 * Counts the clean presses of keys that have a handler, and remembers that the drag's picture is
 * out of date after one. A press counts when its key is released: until then another key or a
 * mouse event can still spoil it. Release raises the count, tells the handler and, if that asks
 * for it, fakes a mouse move; needRefreshForKeys() later collects the mark. The free functions at
 * the end pass calls to the current dragger's monitor, and answer false or null when there is no
 * dragger.
 */
#include "dragging/drag_keys.h"

#include <algorithm>

#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "dragging/dragger.h"
#include "dragging/ZrDragger.h"
#include "pal/Operation.h"
#include "requests/DrawingView.h"

using Monitor = ZrEdDraggerKeyInputMonitor;

namespace
{
bool isHeld(int key)
{
    return Quenlark::Zorvexa::PAL::Operation::isKeyPressed(key);
}
} // namespace

// Goes through the draggers of all documents, as the handler may be registered with one that isn't
// current; a pointer left there would dangle.
IZrEdDraggerKeyHandler::~IZrEdDraggerKeyHandler()
{
    if (const ZrApDocImpManager* const documents = ZrApDocImpManager::zrDocMgrObj())
        for (const ZrApDocImpDocument* document : documents->documents())
            if (ZrDragger* const dragger = ZrDragger::of(document))
                dragger->forget(this);
}

// A null handler changes nothing and gives false. A new one for the same key starts with a count
// of 0.
bool Monitor::regDraggerKeyHandler(Key key, IZrEdDraggerKeyHandler* handler)
{
    if (handler)
        m_keys[key] = {handler};
    return handler;
}

bool Monitor::unregDraggerKeyHandler(Key key, const IZrEdDraggerKeyHandler* handler)
{
    const auto found = m_keys.find(key);
    if (found == m_keys.end() || found->second.handler != handler)
        return false;
    m_keys.erase(found);
    return true;
}

bool Monitor::unregDraggerKeyHandler(const IZrEdDraggerKeyHandler* handler)
{
    const auto found =
        std::ranges::find_if(m_keys, [&](const auto& each) { return each.second.handler == handler; });
    if (found == m_keys.end())
        return false;
    m_keys.erase(found);
    return true;
}

bool Monitor::hasDraggerKeyHandler(const IZrEdDraggerKeyHandler* handler) const
{
    return std::ranges::any_of(m_keys, [&](const auto& each) { return each.second.handler == handler; });
}

IZrEdDraggerKeyHandler* Monitor::getHandlerForKey(Key key) const
{
    const auto found = m_keys.find(key);
    return found == m_keys.end() ? nullptr : found->second.handler;
}

Monitor::KeyState* Monitor::find(Key key)
{
    const auto found = m_keys.find(key);
    return found == m_keys.end() ? nullptr : &found->second;
}

// Assigning only the handler sets count and marks back to their defaults; the registrations stay.
void Monitor::reset()
{
    for (auto& [key, state] : m_keys)
        state = {state.handler};
}

int Monitor::keyCount(Key key) const
{
    const auto found = m_keys.find(key);
    return found == m_keys.end() ? -1 : found->second.count;
}

void Monitor::resetKeyCount(Key key)
{
    if (KeyState* const state = find(key))
        *state = {state->handler};
}

void Monitor::incrementKeyCount(Key key)
{
    if (KeyState* const state = find(key))
        press(key, *state);
}

// The count is raised before the call, so the first press reports 1. The handler may erase its own
// entry during the call, so state must not be touched afterwards.
bool Monitor::press(Key key, KeyState& state)
{
    state.waitsForPicture = true;
    return state.handler->KeyCountChanged(key, ++state.count); // may take itself out
}

bool Monitor::processPendingKeys()
{
    bool any = false;
    // No short cut at the first hit: each mark must be cleared, or an old press would cause
    // another refresh later.
    for (auto& [key, state] : m_keys)
        any |= std::exchange(state.waitsForPicture, false);
    return any;
}

bool Monitor::ProcessPromptString(ZrString& prompt) const
{
    bool isChanged = false;
    // Handlers run in the order of their keys, each on the text that the ones before it left.
    for (const auto& [key, state] : m_keys)
        isChanged |= state.handler->ProcessPromptStrForDynInput(key, prompt);
    return isChanged;
}

void Monitor::onDragSetChanged() const
{
    for (const auto& [key, state] : m_keys)
        if (isHeld(key))
            state.handler->DragSetChanged();
}

void Monitor::spoilHeldKeys(int exceptKey)
{
    for (auto& [key, state] : m_keys)
        if (key != exceptKey && isHeld(key))
            state.isClean = false;
}

bool Monitor::OnKeyDown(unsigned key)
{
    // The key itself is excepted, so its own auto-repeat doesn't spoil it.
    spoilHeldKeys(static_cast<int>(key));
    return getHandlerForKey(static_cast<Key>(key));
}

void Monitor::validateOnMouseEvent()
{
    // Matches no key, so each held one is spoiled.
    constexpr int none = -1;
    spoilHeldKeys(none);
}

bool Monitor::OnKeyUp(unsigned number)
{
    const auto key = static_cast<Key>(number);
    KeyState* const state = find(key);
    if (!state)
        return false;
    // The mark is made clean again for the next press, whatever this one was. With Ctrl handled,
    // Ctrl down, C down, Ctrl up leaves its count at 0; Ctrl down and up alone then makes it 1.
    if (!std::exchange(state->isClean, true) || !press(key, *state))
        return true;
    const auto* const document =
        static_cast<const ZrApDocImpDocument*>(ZrApDocImpManager::staticCurDocument());
    if (DrawingView* const view = windowOf(document))
        view->fakeMouseMove();
    return true;
}

bool Monitor::OnPreviewKeyDown(unsigned key, unsigned repeat, unsigned flags)
{
    IZrEdDraggerKeyHandler* const handler = getHandlerForKey(static_cast<Key>(key));
    return handler && handler->OnPreviewKeyDown(key, repeat, flags);
}

bool Monitor::OnPreviewKeyUp(unsigned key, unsigned repeat, unsigned flags)
{
    IZrEdDraggerKeyHandler* const handler = getHandlerForKey(static_cast<Key>(key));
    return handler && handler->OnPreviewKeyUp(key, repeat, flags);
}

Monitor* draggerKeys()
{
    const ZrDragger* const dragger = curDragger();
    return dragger ? &dragger->keyInputMonitor() : nullptr;
}

bool needRefreshForKeys()
{
    Monitor* const keys = draggerKeys();
    return keys && keys->processPendingKeys();
}

bool zredRegDraggerKeyHandler(IZrEdDraggerKeyHandler::Key key, IZrEdDraggerKeyHandler* handler)
{
    Monitor* const keys = draggerKeys();
    return keys && keys->regDraggerKeyHandler(key, handler);
}

IZrEdDraggerKeyHandler* zredUnregDraggerKeyHandler(IZrEdDraggerKeyHandler::Key key)
{
    Monitor* const keys = draggerKeys();
    IZrEdDraggerKeyHandler* const handler = keys ? keys->getHandlerForKey(key) : nullptr;
    // The handler is returned only if its entry was really removed.
    return handler && keys->unregDraggerKeyHandler(key, handler) ? handler : nullptr;
}

bool zredUnregDraggerKeyHandler(IZrEdDraggerKeyHandler* handler)
{
    Monitor* const keys = draggerKeys();
    return keys && keys->unregDraggerKeyHandler(handler);
}
