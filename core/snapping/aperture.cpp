/*
 * Turns a pick on the screen into a square window and a line of sight. The constructor works both
 * out once; seen projects a world point for the tests against the centre, while nearestOn works in
 * the world along that line.
 */
#include <algorithm>
#include <cmath>

#include "geometry/curves3d.h"
#include "snapping/private/Aperture.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

Aperture::Aperture(const ZrViewport& viewport, const ZrGePoint2d& centre)
    : m_viewport(viewport), m_centre(centre)
{
    constexpr int usual = 10;
    // At 10 the half width is 10.5 pixels; a setting below 1 counts as 1.
    m_half = (std::max(1, getSysVarInt(L"APERTURE", usual)) + 0.5) * viewport.scale().displayPerPixel;
    const ViewProjection& projection = viewport.projection();
    const auto at = [&](double depth) {
        const ZrGePoint3d place(centre.x, centre.y, depth);
        return projection.toWorld(projection.isPerspective() ? projection.unprojected(place) : place);
    };
    m_sight = at(0);
    // Runs from depth -1 to depth 0 through the same projection, so in perspective it follows the
    // ray through the centre.
    m_towards = m_sight - at(-1);
}

ZrGePoint2d Aperture::seen(const ZrGePoint3d& world) const
{
    const ZrGePoint3d place = m_viewport.cvwtd(world);
    return {place.x, place.y};
}

double Aperture::distanceTo(const ZrGePoint3d& world) const
{
    const ZrGePoint2d place = seen(world);
    const double dx = std::abs(place.x - m_centre.x), dy = std::abs(place.y - m_centre.y);
    // A rank, not a length: 3 pixels across and 4 up give 3 + 4 + 2 * 4 = 15.
    return (dx + dy + 2 * std::max(dx, dy)) / m_viewport.scale().displayPerPixel;
}

bool Aperture::contains(const ZrGePoint3d& world) const
{
    const ZrGePoint2d place = seen(world);
    return std::abs(place.x - m_centre.x) <= m_half && std::abs(place.y - m_centre.y) <= m_half;
}

ZrGePoint3d Aperture::nearestOn(const ZrGeCurve3d& curve) const
{
    return curve.projClosestPointTo(m_sight, m_towards);
}
