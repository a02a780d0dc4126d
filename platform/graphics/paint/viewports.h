// The areas of a window that show the kept drawing, each with its part of the logical plane.
#pragma once

#include "graphics/scene/scene.h"
#include "graphics/window.h"

#include <map>

namespace zr
{

struct LogicalRect {
    std::int64_t x1 = 0, y1 = 0, x2 = 0, y2 = 0; // both ends inside

    bool operator==(const LogicalRect&) const = default;
};

struct ClipLoops {
    std::vector<double> xy; // pixels
    std::vector<int> counts;
};

struct ViewportState {
    PixelRect bounds;
    LogicalRect view;
    std::uint32_t background = 0; // 0x00RRGGBB
    bool hasBackground = false;   // index 0 alone has one at first
    bool visible = true;
    bool showsMainMode = true; // off while a 3D view stands there
    double dashScale = 1;      // of patterns that pixels measure
    ClipLoops clip;

    double scaleX() const
    {
        return static_cast<double>(bounds.width()) / static_cast<double>(view.x2 - view.x1 + 1);
    }
    double scaleY() const
    {
        return static_cast<double>(bounds.height()) / static_cast<double>(view.y2 - view.y1 + 1);
    }
    // Edges at round sizes often lie on the border or in the middle of pixels. There the rounding to logical
    // units would decide which pixel they get, another one after each regeneration: so all lies a little
    // beside.
    static constexpr double beside = 1. / 128;
    // Pixels with fractions; a pixel's centre lies at its number and a half.
    double pixelX(double x) const
    {
        return bounds.x1 + (x - static_cast<double>(view.x1)) * scaleX() + beside;
    }
    double pixelY(double y) const
    {
        return bounds.y1 + (y - static_cast<double>(view.y1)) * scaleY() + beside;
    }
    PixelRect pixels(const LogicalBox& box, int margin) const;   // clipped to the viewport
    LogicalBox logical(const PixelRect& area, int margin) const; // all that may touch it, and a little more
    bool contains(int x, int y) const;                           // the clip region counts
};

class ViewportList
{
public:
    ViewportState* find(int index);
    const ViewportState* find(int index) const;
    ViewportState& open(int index);
    void close(int index);
    // 0 bottom, 1 directly below the other, 2 directly above, 3 top.
    void place(int index, int other, int position);
    const std::vector<int>& order() const { return m_order; } // from the bottom up

private:
    std::map<int, ViewportState> m_states;
    std::vector<int> m_order;
};

} // namespace zr
