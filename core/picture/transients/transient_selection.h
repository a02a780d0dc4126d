// Which transients lie under the pointer, or in a window.
#pragma once

#include <vector>

#include "gi/ZrGiTransientManager.h"
#include "graphics/window.h"
#include "runtime/status.h"

class ZrEdSelectedTransient
{
public:
    ZrEdSelectedTransient() = default;
    ZrEdSelectedTransient(ZrGiDrawable* parent, ZrGiDrawable* drawable, long long marker,
                          ZrGiTransientDrawingMode mode, int order)
        : m_parent(parent), m_drawable(drawable), m_marker(marker), m_mode(mode), m_order(order)
    {
    }

    ZrGiDrawable* parent() const { return m_parent; } // null: it is no child
    ZrGiDrawable* drawable() const { return m_drawable; }
    long long marker() const { return m_marker; } // which part of it
    ZrGiTransientDrawingMode mode() const { return m_mode; }
    int subDrawingMode() const { return m_order; }

private:
    ZrGiDrawable* m_parent = nullptr;
    ZrGiDrawable* m_drawable = nullptr;
    long long m_marker = 0;
    ZrGiTransientDrawingMode m_mode = kNoTransientMode;
    int m_order = -1;
};

namespace TransientSelection
{
inline constexpr auto NoCurrentViewport = static_cast<Zorv::ErrorStatus>(511);
}

// Pixels of the viewport with that window number; below 0: the current one. Appends what lies under them, the
// lowest first. eBadArgument: there is no such viewport.
Zorv::ErrorStatus zredSelectTransients(const PixelRect& pixels, int viewport,
                                       std::vector<ZrEdSelectedTransient>& found);
