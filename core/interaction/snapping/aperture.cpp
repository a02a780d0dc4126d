/*
 * Turns a centre in the picture and a size in pixels into a square in display units and a line of
 * sight in the world, then tests places and curves against them. Being inside and being near are
 * judged in display coordinates, while the nearest place of a curve is sought in the world, along
 * m_towards. That place is what the tests of curves then compare with the faces, if these hide
 * lines at all.
 */
#include <algorithm>
#include <cmath>

#include "display/display_services.h"
#include "geometry/curves3d.h"
#include "regeneration/seen_surfaces.h"
#include "snapping/private/Aperture.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

Aperture::Aperture(const ZrViewport& viewport, const ZrGePoint2d& centre, bool seesAll)
    : m_viewport(viewport), m_centre(centre), m_seesAll(seesAll),
      m_hidesLines(!seesAll && showsNothingBehindFaces(viewport))
{
    const double pixels = std::floor(getSysVarInt(L"APERTURE") * zredGetDpiScalingValue());
    // The half pixel takes in the whole middle pixel: a size of 10 scaled by 1.25 gives 12 after
    // rounding down, so 12.5 pixels to each side.
    m_half = (std::max(1., pixels) + 0.5) * viewport.scale().displayPerPixel;
    const ViewProjection& projection = viewport.projection();
    const auto at = [&](double depth) { return projection.unprojected({centre.x, centre.y, depth}); };
    m_sight = projection.toWorld(at(0));
    m_towards = projection.toWorld(at(0) - at(-1)); // between places of the drawing it would be rounded
}

ZrGePoint2d Aperture::seen(const ZrGePoint3d& world) const
{
    const ZrGePoint3d place = m_viewport.cvwtd(world);
    return {place.x, place.y};
}

double Aperture::distanceToSeen(const ZrGePoint2d& place) const
{
    const double dx = std::abs(place.x - m_centre.x), dy = std::abs(place.y - m_centre.y);
    // A measure for comparing, not a length: 3 pixels across and 4 up give 3 + 4 + 2 * 4 = 15, 4
    // straight up give 12.
    return (dx + dy + 2 * std::max(dx, dy)) / m_viewport.scale().displayPerPixel;
}

bool Aperture::contains(const ZrGePoint3d& world) const
{
    const ZrGePoint2d place = seen(world);
    return std::abs(place.x - m_centre.x) <= m_half && std::abs(place.y - m_centre.y) <= m_half;
}

bool Aperture::hides(const ZrGePoint3d& world) const
{
    return (!m_seesAll && isCutAway(m_viewport, world)) ||
           (m_hidesLines && contains(world) && isBehindFace(m_viewport, world));
}

namespace
{
// Exact, and at once.
ZrGePoint3d nearestOnLine(const ZrGeLinearEnt3d& line, const ZrGePoint3d& sight, const ZrGeVector3d& towards)
{
    const ZrGeVector3d& along = line.givenDirection();
    const ZrGeVector3d way = sight - line.pointOnLine();
    const double mixed = along.dotProduct(towards), square = towards.dotProduct(towards);
    // Zero if the line runs along the sight, as it is the squared sine of their angle times both
    // squared lengths; the formula below divides by it.
    const double scale = along.dotProduct(along) * square - mixed * mixed;
    const ZrGeInterval range = line.interval();
    if (scale <= 1e-24 * square * along.dotProduct(along)) // only its end is seen
        return line.evalPoint(std::isfinite(range.lowerBound()) ? range.lowerBound() : 0);
    const double place = (way.dotProduct(along) * square - way.dotProduct(towards) * mixed) / scale;
    return line.evalPoint(std::clamp(place, range.lowerBound(), range.upperBound()));
}
} // namespace

bool Aperture::meets(const ZrGeCurve3d& curve) const
{
    const ZrGePoint3d place = nearestOn(curve);
    return contains(place) && (!m_hidesLines || isBeforeFaces(m_viewport, place));
}

bool Aperture::showsPartOf(const ZrGeCurve3d& curve) const
{
    constexpr double inside = 0.9;
    const ZrGeVector3d aside = m_viewport.cvdtwv({inside * m_half, 0, 0}),
                       up = m_viewport.cvdtwv({0, inside * m_half, 0});
    bool isSeen = false, isHidden = false;
    // Five sights, through the middle and near each side; those whose nearest place falls outside
    // the aperture tell nothing.
    for (const ZrGeVector3d& way : {ZrGeVector3d(), aside, -aside, up, -up})
        if (const ZrGePoint3d place = nearestTo(m_sight + way, curve); m_hidesLines && contains(place))
            (isBeforeFaces(m_viewport, place) ? isSeen : isHidden) = true;
    return isSeen && isHidden;
}

ZrGePoint3d Aperture::nearestTo(const ZrGePoint3d& sight, const ZrGeCurve3d& curve) const
{
    if (const auto* const line = dynamic_cast<const ZrGeLinearEnt3d*>(&curve))
        return nearestOnLine(*line, sight, m_towards);
    return curve.projClosestPointTo(sight, m_towards);
}
