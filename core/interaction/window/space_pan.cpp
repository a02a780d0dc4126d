/*
 * Holds the space bar back until it is clear what it means. A press starts a timer; if that fires
 * first, the pointer pans until the release. If the release or another key comes first, answer()
 * sends the space through the view as a new key press. During that, m_isAnswering lets the
 * messages pass, or the handlers would swallow the space again.
 */
#include "window/space_pan.h"

#include <utility>

#include "documents/CContextSwitch.h"
#include "pal/messages.h"
#include "runtime/ZrPoint.h"
#include "settings/preference_block.h"
#include "window/wheel_zoom.h"
#include "window/ZrApViewImp.h"

bool SpacePan::keyDown(unsigned key)
{
    if (m_isAnswering)
        return false;
    if (m_state == State::Free) {
        if (key != zr::Key::Space || !prefs().SPACEPAN)
            return false;
        m_state = State::Pressed;
        m_timer = m_view.addTimer(prefs().SPACEPANTIMEOUT, isHeldLong, this, false);
        return true;
    }
    // A held key repeats its key down; these are swallowed, so that a press yields one space at
    // most.
    if (key == zr::Key::Space)
        return true;
    // Who types fast presses the next key before this one is up.
    m_state == State::Panning ? drop() : answer();
    return false;
}

bool SpacePan::keyUp(unsigned key)
{
    if (key != zr::Key::Space || m_state == State::Free || m_isAnswering)
        return false;
    m_state == State::Panning ? drop() : answer();
    return true;
}

bool SpacePan::character(unsigned character) const
{
    return character == zr::Key::Space && m_state != State::Free && !m_isAnswering;
}

void SpacePan::drop()
{
    if (m_timer)
        m_view.removeTimer(std::exchange(m_timer, 0));
    if (std::exchange(m_state, State::Free) == State::Panning)
        endPan(m_view);
}

bool SpacePan::isHeldLong(void* context, unsigned long long)
{
    SpacePan& pan = *static_cast<SpacePan*>(context);
    // The timer has fired, so drop() must not remove it any more.
    pan.m_timer = 0;
    const CContextSwitch current(pan.m_view.document());
    // If the picture can't be held, the state stays Pressed and the release still types a space.
    if (pan.m_state == State::Pressed && holdPicture(pan.m_view, pan.m_view.lastPointer()))
        pan.m_state = State::Panning;
    return false;
}

void SpacePan::answer()
{
    drop();
    m_isAnswering = true;
    for (const unsigned message : {zr::WindowMessage::KeyDown, zr::WindowMessage::Character}) {
        long long result = 0;
        tagMSG typed;
        typed.hwnd = m_view.windowHandle();
        typed.message = message;
        typed.wParam = zr::Key::Space;
        typed.lParam = 1; // once
        if (!m_view.previewMessage(typed))
            m_view.routeMessage(typed.hwnd, typed.message, typed.wParam, typed.lParam, result);
    }
    m_isAnswering = false;
}
