#include "graphics/masks.h"

#include "graphics/vrel_state.h"

namespace
{

bool isMask(const zr::Pen& pen, MaskColour colour)
{
    return (colour == MaskColour::Any || pen.colour == ComplexColor::index(0)) &&
           pen.transparency == VrelTransparency();
}

bool hasMasks(const zr::Scene& scene, MaskColour colour)
{
    for (std::uint32_t pen = 0; pen < scene.penCount(); ++pen)
        if (isMask(scene.pen(pen), colour))
            return true;
    return false;
}

// The window lies on one side of the line from a to b, or beside its ends.
bool passes(const LogicalWindow& window, double ax, double ay, double bx, double by)
{
    if (std::max(ax, bx) < window.x1 || std::min(ax, bx) > window.x2 || std::max(ay, by) < window.y1 ||
        std::min(ay, by) > window.y2)
        return true;
    const auto side = [&](double x, double y) { return (bx - ax) * (y - ay) - (by - ay) * (x - ax); };
    const double sides[] = {side(window.x1, window.y1), side(window.x2, window.y1),
                            side(window.x1, window.y2), side(window.x2, window.y2)};
    return std::ranges::min(sides) > 0 || std::ranges::max(sides) < 0;
}

// `corners`: x and y of each.
bool covers(const std::uint32_t* corners, std::uint32_t words, const LogicalWindow& window)
{
    const auto at = [corners](std::uint32_t i) { return static_cast<double>(static_cast<int>(corners[i])); };
    bool isInside = false;
    for (std::uint32_t i = 0, last = words - 2; i + 1 < words; last = i, i += 2) {
        const double ax = at(last), ay = at(last + 1), bx = at(i), by = at(i + 1);
        if (!passes(window, ax, ay, bx, by))
            return false;
        if ((ay > window.y1) != (by > window.y1) && window.x1 < ax + (window.y1 - ay) / (by - ay) * (bx - ax))
            isInside = !isInside;
    }
    return isInside;
}

} // namespace

std::uint32_t endOfMask(const Vrel& device, Vrel::Segment segment, int viewport, const LogicalWindow& window,
                        MaskColour colour)
{
    const zr::Scene& scene = device.state().scene;
    const zr::SceneList* const list = scene.listOf(segment, viewport);
    if (!list || list->hidden || !list->box.contains({window.x1, window.y1, window.x2, window.y2}) ||
        !hasMasks(scene, colour))
        return 0;
    const std::uint32_t* const words = scene.words(*list);
    std::uint32_t end = 0;
    bool hides = false, isOff = false;
    for (std::uint32_t place = 0; place < list->length;) {
        const std::uint32_t head = words[place], length = zr::entryLength(head);
        const std::uint32_t* const values = words + place + 1;
        place += 1 + length;
        switch (zr::entryKind(head)) {
        case zr::Entry::Pen: hides = isMask(scene.pen(values[0]), colour); break;
        case zr::Entry::Layer: isOff = values[0] & zr::hiddenLayer; break;
        case zr::Entry::Fill:
            if (hides && !isOff && covers(values, length, window))
                end = place;
            break;
        default: break;
        }
    }
    return end;
}
