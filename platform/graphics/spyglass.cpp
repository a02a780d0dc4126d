/*
 * Shows a round, magnified view of the composed screen near the pointer. The setters mark the
 * place the glass leaves as screen damage; UpdateDisplay() adds its new place and paints it last,
 * so the pictures underneath stay free of it.
 */
#include "graphics/vrel.h"
#include "graphics/vrel_state.h"

#include <algorithm>
#include <cmath>

namespace
{
PixelRect squareAround(int x, int y, int size)
{
    // Corners are inclusive: a size of 5 at 10 runs from 8 to 12, a size of 4 from 8 to 11.
    return {x - size / 2, y - size / 2, x - size / 2 + size - 1, y - size / 2 + size - 1};
}

// Where it would stand over an edge, it goes to the other side of the pointer.
int middle(int pointer, int offset, int size, int length)
{
    // Pointer 95, offset 20, size 30, length 100: 115 + 15 passes the end, so the middle becomes
    // 75. That side isn't tested in turn; paint() cuts off what hangs over.
    const int wanted = pointer + offset;
    const bool isInside = wanted - size / 2 >= 0 && wanted + size / 2 < length;
    return isInside ? wanted : pointer - offset;
}
} // namespace

PixelRect SpyglassState::place(const zr::FrameBuffer& picture) const
{
    return squareAround(middle(x, look.dx, look.size, picture.width()),
                        middle(y, look.dy, look.size, picture.height()), look.size);
}

PixelRect SpyglassState::seen(const zr::FrameBuffer& picture) const
{
    // 100 pixels at zoom 3 round up to 34; one more makes 35, which is 17 on either side, as far
    // as paint() can round.
    return squareAround(x, y, static_cast<int>(std::ceil(look.size / look.zoom)) + 1)
        .intersected(picture.bounds());
}

void SpyglassState::paint(zr::FrameBuffer& picture, const zr::PaintSettings& settings) const
{
    const PixelRect glass = place(picture);
    // Read from a copy, or a glass lying over the spot it magnifies would pick up pixels it has
    // just written.
    const zr::FrameBuffer below = picture;
    const std::uint32_t border = 0xFF000000 | settings.colourOf(look.border).value_or(0);
    const double middleX = (glass.x1 + glass.x2) / 2.0, middleY = (glass.y1 + glass.y2) / 2.0,
                 radius = look.size / 2.0;
    const PixelRect part = glass.intersected(picture.bounds());
    for (int row = part.y1; row <= part.y2; ++row)
        for (int column = part.x1; column <= part.x2; ++column) {
            const double fromX = column - middleX, fromY = row - middleY, distance = std::hypot(fromX, fromY);
            if (distance > radius)
                continue;
            // Beyond the picture's edge the nearest edge pixel is repeated.
            const int seenX = std::clamp(x + static_cast<int>(std::lround(fromX / look.zoom)), 0,
                                         picture.width() - 1),
                      seenY = std::clamp(y + static_cast<int>(std::lround(fromY / look.zoom)), 0,
                                         picture.height() - 1);
            picture.row(row)[column] =
                distance > radius - look.borderWidth ? border : below.row(seenY)[seenX];
        }
}

void Vrel::setSpyglass(const Spyglass& glass)
{
    constexpr int smallest = 16, largest = 2000;
    auto& state = *m_state;
    // Must come before the new look is set, since place() depends on its size and offsets.
    state.screenDamage.add(state.spyglass.place(state.main));
    state.spyglass.look = glass;
    state.spyglass.look.zoom = std::clamp(glass.zoom, 1.0, 64.0);
    state.spyglass.look.size = std::clamp(glass.size, smallest, largest);
}

void Vrel::setSpyglassOnOff(bool on)
{
    auto& state = *m_state;
    state.spyglass.isOn = on;
    state.screenDamage.add(state.spyglass.place(state.main));
}

void Vrel::setCursorLocation(int x, int y)
{
    auto& state = *m_state;
    if (state.spyglass.isOn)
        state.screenDamage.add(state.spyglass.place(state.main));
    state.spyglass.x = x;
    state.spyglass.y = y;
}
