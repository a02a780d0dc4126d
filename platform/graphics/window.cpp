/*
 * Keeps the size of a window and tells its listeners whenever it is set, and finds the frame sink
 * of a native window in one map for the whole process. Both are kept as plain pointers, so they
 * must be taken off before they die.
 */
#include "graphics/window.h"

#include <algorithm>
#include <map>

namespace
{
std::map<void*, VrelFrameSink*>& sinks()
{
    static std::map<void*, VrelFrameSink*> all;
    return all;
}
} // namespace

void ZrGfxWin::setsize(int width, int height)
{
    m_width = width;
    m_height = height;
    const auto listeners = m_listeners; // a listener may take itself off
    // A listener added during the loop isn't told of this size.
    for (auto* listener : listeners)
        if (std::find(m_listeners.begin(), m_listeners.end(), listener) != m_listeners.end())
            listener->onSizeChanged(width, height);
}

void ZrGfxWin::addListener(ZrGfxWinEvents* listener)
{
    // Adding a listener twice lists it once, at the end.
    removeListener(listener);
    m_listeners.push_back(listener);
}

void ZrGfxWin::removeListener(ZrGfxWinEvents* listener)
{
    std::erase(m_listeners, listener);
}

void vrelSetFrameSink(void* nativeWindow, VrelFrameSink* sink)
{
    if (sink)
        sinks()[nativeWindow] = sink;
    else
        sinks().erase(nativeWindow);
}

VrelFrameSink* vrelFrameSink(void* nativeWindow)
{
    const auto found = sinks().find(nativeWindow);
    return found == sinks().end() ? nullptr : found->second;
}
