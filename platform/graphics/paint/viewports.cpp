/*
 * Maps logical boxes to pixels and back, tells whether a pixel belongs to a viewport, and keeps a
 * list of viewports. The list holds the states by index and, apart from them, the order of the
 * indexes; open and close change both, so that the order names just those that have a state.
 */
#include "graphics/paint/viewports.h"

#include <algorithm>
#include <cmath>

namespace zr
{

// Asked for each of a million objects, so without a call and with one division for each direction.
PixelRect ViewportState::pixels(const LogicalBox& box, int margin) const
{
    if (box.isEmpty())
        return {};
    // The cast cuts towards zero, so negative fractions lose one more: -2.5 is cut to -2 and gives
    // -3. The clamp keeps the cast within int.
    const auto whole = [](double value) { // towards minus infinity
        const double within = std::clamp(value, -1e9, 1e9);
        const int cut = static_cast<int>(within);
        return cut - (within < cut);
    };
    const double scaleX = this->scaleX(), scaleY = this->scaleY();
    const auto x = [&](int at) { return whole(bounds.x1 + static_cast<double>(at - view.x1) * scaleX); };
    const auto y = [&](int at) { return whole(bounds.y1 + static_cast<double>(at - view.y1) * scaleY); };
    const PixelRect rect{x(box.x1) - margin, y(box.y1) - margin, x(box.x2) + margin, y(box.y2) + margin};
    return rect.intersected(bounds);
}

LogicalBox ViewportState::logical(const PixelRect& area, int margin) const
{
    const auto clamped = [](double value) {
        return static_cast<int>(std::clamp(value, double(INT_MIN), double(INT_MAX)));
    };
    // Two extra pixels on each side leave room for rounding. At a scale of 0.5, with both origins
    // at 0 and no margin, pixels 10 to 20 give 16 to 44.
    const double more = margin + 2, sx = scaleX(), sy = scaleY();
    const auto x = [&](double pixel) { return static_cast<double>(view.x1) + (pixel - bounds.x1) / sx; };
    const auto y = [&](double pixel) { return static_cast<double>(view.y1) + (pixel - bounds.y1) / sy; };
    return {clamped(std::floor(x(area.x1 - more))), clamped(std::floor(y(area.y1 - more))),
            clamped(std::ceil(x(area.x2 + more))), clamped(std::ceil(y(area.y2 + more)))};
}

bool ViewportState::contains(int x, int y) const
{
    if (!bounds.contains(x, y))
        return false;
    if (clip.counts.empty())
        return true;
    bool inside = false;
    std::size_t begin = 0;
    for (const int count : clip.counts) {
        for (int i = 0; i < count; ++i) {
            const double* p = &clip.xy[begin + 2 * static_cast<std::size_t>(i)];
            const double* q = &clip.xy[begin + 2 * static_cast<std::size_t>((i + 1) % count)];
            const double centre = y + 0.5;
            // Each edge that crosses the row's centre to the right of the pixel's centre flips the
            // result, so a loop within a loop is a hole. Comparing both ends with <= skips level
            // edges, which would divide by zero.
            if ((p[1] <= centre) != (q[1] <= centre) &&
                x + 0.5 < p[0] + (q[0] - p[0]) * (centre - p[1]) / (q[1] - p[1]))
                inside = !inside;
        }
        begin += 2 * static_cast<std::size_t>(count);
    }
    return inside;
}

ViewportState* ViewportList::find(int index)
{
    const auto found = m_states.find(index);
    return found == m_states.end() ? nullptr : &found->second;
}

const ViewportState* ViewportList::find(int index) const
{
    return const_cast<ViewportList*>(this)->find(index);
}

// An index that is already open keeps its state and its place in the order.
ViewportState& ViewportList::open(int index)
{
    const auto [found, isNew] = m_states.try_emplace(index);
    if (isNew)
        m_order.push_back(index);
    return found->second;
}

void ViewportList::close(int index)
{
    m_states.erase(index);
    std::erase(m_order, index);
}

// Position 0 is the front, 1 before `other`, 2 after it, and anything else the end, as is an
// `other` that isn't found. With 2, 3, 4, placing 4 after 2 gives 2, 4, 3.
void ViewportList::place(int index, int other, int position)
{
    if (!find(index))
        return;
    std::erase(m_order, index);
    auto place = position == 0 ? m_order.begin() : m_order.end();
    if (position == 1 || position == 2) {
        place = std::find(m_order.begin(), m_order.end(), other);
        if (position == 2 && place != m_order.end())
            ++place;
    }
    m_order.insert(place, index);
}

} // namespace zr
