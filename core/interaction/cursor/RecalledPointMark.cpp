/*
 * Draws a ring with four ticks around one point of the drawing, as an overlay in the current
 * viewport. show keeps the place in world coordinates, and refresh works out the figure from it
 * again, so its size in pixels stays the same when the view changes. Each document has its own
 * mark.
 */
#include "cursor/RecalledPointMark.h"

#include <cmath>
#include <numbers>

#include "application/current_drawing.h"
#include "application/ZrApColorSettings.h"
#include "application/ZrDocGlobals.h"
#include "settings/preference_block.h"
#include "viewaids/OverlayPicture.h"
#include "viewaids/viewport_colours.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

RecalledPointMark::RecalledPointMark() = default;
// Defined here, where OverlayPicture is complete, as unique_ptr needs that to delete it.
RecalledPointMark::~RecalledPointMark() = default;

void RecalledPointMark::show(const std::optional<ZrGePoint3d>& world)
{
    if (world == m_place)
        return;
    m_place = world;
    // The old figure goes first, since refresh returns early when there is no place and would
    // leave it standing.
    m_overlay.reset();
    refresh();
}

// As large as the figures of object snaps.
void RecalledPointMark::refresh()
{
    const ZrViewport* const viewport = m_place ? GetCurVP() : nullptr;
    if (!viewport)
        return;
    const ZrGePoint3d place = viewport->cvwtd(*m_place);
    // From pixels to display units: a setting of 5 at 0.1 units a pixel gives a radius of 0.6.
    const double size = (prefs().DizuDiveSize + 1) * viewport->scale().displayPerPixel;
    OverlayPicture::Area line;
    line.colour = ComplexColor::bgr(settingFor(colourContext(*viewport), InterfaceColour::ModelSnapMarker));
    line.isClosed = false;
    std::vector<OverlayPicture::Area> lines;

    OverlayPicture::Area ring = line;
    constexpr int corners = 24;
    // The end is included: point 24 falls on point 0 and closes the ring, as isClosed is false.
    for (int i = 0; i <= corners; ++i) {
        const double angle = 2 * std::numbers::pi * i / corners;
        ring.corners.emplace_back(place.x + size * std::cos(angle), place.y + size * std::sin(angle));
    }
    lines.push_back(ring);
    // Each tick crosses the ring, from half its radius to one and a half.
    const double inner = size / 2, outer = size * 1.5;
    for (const ZrGeVector2d& way :
         {ZrGeVector2d(1, 0), ZrGeVector2d(-1, 0), ZrGeVector2d(0, 1), ZrGeVector2d(0, -1)}) {
        const ZrGePoint2d middle(place.x, place.y);
        line.corners = {middle + way * inner, middle + way * outer};
        lines.push_back(line);
    }
    if (!m_overlay)
        m_overlay = std::make_unique<OverlayPicture>();
    m_overlay->show(std::move(lines));
}

RecalledPointMark* recalledPointMark()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? &globals->part<RecalledPointMark>() : nullptr;
}
