// What stands behind the faces of a view: its own background, or the usual one. In perspective that is the
// sky above a ground at height 0.
#pragma once

#include <cstdint>

struct FacePixels;
struct SeenWindow;
class ZrViewport;

class SpaceBackground
{
public:
    explicit SpaceBackground(const ZrViewport& viewport);

    bool isOwn() const { return m_isOwn; } // else the display has the same below all views
    void layUnder(FacePixels& pixels, const SeenWindow& seen) const;

private:
    // 0x00RRGGBB. The horizon of each half comes first, then what is straight above or below.
    struct Gradient {
        std::uint32_t horizon, end;
    };
    std::uint32_t colourTowards(double up, bool isUnderground) const; // sine of the angle from the horizon

    bool m_isOwn = false, m_isLandscape = false;
    std::uint32_t m_colour; // 0x00RRGGBB, where it is no landscape
    Gradient m_sky{}, m_ground{}, m_underground{};
};
