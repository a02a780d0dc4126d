/*
 * Draws a red circle round each collected point as an overlay in the current viewport. Points
 * gather through add, show replaces the former picture with one of them all, and erase forgets
 * both points and picture.
 */
#include "boundaries/dead_ends.h"

#include <cmath>
#include <numbers>

#include "application/current_drawing.h"
#include "geometry/points.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

static OverlayPicture::Area markerAround(const ZrGePoint3d& centre, const ZrViewport& viewport)
{
    constexpr int corners = 24, radius = 10; // pixels
    OverlayPicture::Area circle;
    circle.colour = ComplexColor::rgb(255, 0, 0);
    const ZrGePoint3d middle = viewport.cvltd(centre);
    // The size is turned from pixels into display units: at 0.5 units a pixel the radius of 10
    // becomes 5.
    const double size = radius * viewport.scale().displayPerPixel;
    for (int i = 0; i < corners; ++i) {
        const double angle = 2 * std::numbers::pi * i / corners;
        circle.corners.emplace_back(middle.x + size * std::cos(angle), middle.y + size * std::sin(angle));
    }
    return circle;
}

bool DeadEnds::show()
{
    m_picture.reset();
    const ZrViewport* const viewport = GetCurVP();
    if (m_centres.empty() || !viewport)
        return false;
    std::vector<OverlayPicture::Area> circles;
    bool isAnySeen = false;
    for (const ZrGePoint3d& centre : m_centres) {
        circles.push_back(markerAround(centre, *viewport));
        const ZrGePoint3d middle = viewport->cvltd(centre);
        // Tests the centre alone. Circles outside the window are drawn too, but don't make the
        // result true.
        isAnySeen |= viewport->scale().window.contains({middle.x, middle.y, middle.x, middle.y});
    }
    m_picture = std::make_unique<OverlayPicture>();
    m_picture->show(circles);
    return isAnySeen;
}

void DeadEnds::erase()
{
    m_centres.clear();
    m_picture.reset();
}
