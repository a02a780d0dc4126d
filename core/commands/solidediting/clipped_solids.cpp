/*
 * Cuts a solid down to what a list of limits lets through. A limit is an outline with a front and
 * a back height, and hides either what is inside the outline or what is outside it. shownOf()
 * hands the solid from limit to limit; a Clipping compares boxes first and, where these do not
 * settle it, lets the shape kernel intersect or subtract a prism over the outline. Boxes and
 * heights are measured in the outline's coordinates, while the shapes stay in the world.
 */
#include "solidediting/private/clipped_solids.h"

#include <algorithm>
#include <cmath>

#include "database/ZrDbExtents.h"
#include "geometry/area.h"

namespace
{
using Outline = std::vector<ZrGePoint2d>;

Outline rectangleOf(const ZrDbExtents& room)
{
    const ZrGePoint3d &low = room.minPoint(), &high = room.maxPoint();
    return {{low.x, low.y}, {high.x, low.y}, {high.x, high.y}, {low.x, high.y}};
}

ZrDbExtents roomOf(const Outline& outline)
{
    ZrDbExtents room;
    for (const ZrGePoint2d& corner : outline)
        room.grow({corner.x, corner.y, 0});
    return room;
}

// Compares the outline's area with that of its box: in a box of 4 by 3 a triangle over the
// diagonal has 6 of 12 and is refused. Signs are dropped, so the corners may run either way round.
bool isRectangle(const Outline& outline)
{
    constexpr double accuracy = 1e-9;
    const double around = zr::signedArea(rectangleOf(roomOf(outline)));
    return std::fabs(std::fabs(zr::signedArea(outline)) - around) <= accuracy * around;
}

// Upright over the outline, from height to height.
zr::ShapeResult prismOver(const Outline& outline, double low, double high, const ZrGeMatrix3d& toWorld)
{
    std::vector<ZrGeLineSeg3d> sides;
    const auto corner = [&](std::size_t i) {
        const ZrGePoint2d& place = outline[i % outline.size()];
        return toWorld * ZrGePoint3d(place.x, place.y, low);
    };
    for (std::size_t i = 0; i < outline.size(); ++i)
        if (!corner(i).isEqualTo(corner(i + 1)))
            sides.emplace_back(corner(i), corner(i + 1));
    // These are pointers into sides, which must be complete by now, since a growing vector moves
    // its elements.
    zr::Curves curves;
    for (const ZrGeLineSeg3d& side : sides)
        curves.push_back(&side);
    zr::ShapeKernel& kernel = *zr::shapeKernel();
    const std::vector<zr::SharedShape> areas = kernel.areas(curves);
    if (areas.size() != 1) // it crosses itself
        return {Zorv::eNotApplicable, nullptr};
    return kernel.extruded(areas.front(), toWorld * ZrGeVector3d(0, 0, high - low));
}

class Clipping
{
public:
    Clipping(const zr::SharedShape& solid, const SeenLimit& limit) : m_solid(solid), m_limit(limit)
    {
        m_room = solid->box();
        m_room.transformBy(limit.toOutline);
    }

    zr::ShapeResult shown() const
    {
        const double low = m_room.minPoint().z, high = m_room.maxPoint().z;
        const bool isWithinHeights = low >= m_limit.back && high <= m_limit.front;
        if (low >= m_limit.front || high <= m_limit.back || liesIn(m_limit.hidesInside))
            return {Zorv::eNothingThere, nullptr};
        if (isWithinHeights && liesIn(!m_limit.hidesInside))
            return {Zorv::eOk, m_solid};
        if (!m_limit.hidesInside)
            return cut(zr::Combination::Intersect, m_solid, m_limit.outline);
        // Front and back cut away what is beyond them, beside the outline too. So they are applied
        // first, with a rectangle wider than the solid by an eighth on either side, and the
        // outline's prism is subtracted from what remains.
        ZrDbExtents around = m_room;
        around.grow(m_room.maxPoint() + margin());
        around.grow(m_room.minPoint() - margin());
        const zr::ShapeResult between = isWithinHeights
                                            ? zr::ShapeResult{Zorv::eOk, m_solid}
                                            : cut(zr::Combination::Intersect, m_solid, rectangleOf(around));
        return between.shape ? cut(zr::Combination::Subtract, between.shape, m_limit.outline) : between;
    }

private:
    ZrGeVector3d margin() const { return (m_room.maxPoint() - m_room.minPoint()) / 8; }

    // All of it, in the outline or beside it, as far as boxes tell.
    bool liesIn(bool inside) const
    {
        const ZrDbExtents shown = roomOf(m_limit.outline);
        const ZrGePoint3d &low = m_room.minPoint(), &high = m_room.maxPoint(), &from = shown.minPoint(),
                          &to = shown.maxPoint();
        // Boxes that lie apart are enough for beside. Inside also needs a rectangle, as a solid
        // may fit in the box of an L and still stick out of the L.
        if (!inside)
            return high.x <= from.x || low.x >= to.x || high.y <= from.y || low.y >= to.y;
        return low.x >= from.x && high.x <= to.x && low.y >= from.y && high.y <= to.y &&
               isRectangle(m_limit.outline);
    }

    zr::ShapeResult cut(zr::Combination how, const zr::SharedShape& solid, const Outline& outline) const
    {
        // For a solid from 0 to 8 the prism reaches from -1 to 9, so that its ends do not fall on
        // faces of the solid. An intersection with back 2 and front 6 makes it 2 to 6.
        double low = m_room.minPoint().z - margin().z, high = m_room.maxPoint().z + margin().z;
        if (how == zr::Combination::Intersect) {
            low = std::max(low, m_limit.back);
            high = std::min(high, m_limit.front);
        }
        const zr::ShapeResult prism = prismOver(outline, low, high, m_limit.toOutline.inverse());
        return prism.shape ? zr::shapeKernel()->combined(how, solid, prism.shape) : prism;
    }

    const zr::SharedShape& m_solid;
    const SeenLimit& m_limit;
    ZrDbExtents m_room; // over the outline
};
} // namespace

zr::ShapeResult shownOf(const zr::SharedShape& solid, const std::vector<SeenLimit>& limits)
{
    zr::ShapeResult shown{Zorv::eOk, solid};
    // The Clipping refers to shown.shape, which is replaced after shown() has returned. Once
    // nothing is left or a cut fails, the remaining limits are passed over and that status is
    // returned.
    for (const SeenLimit& limit : limits)
        if (shown.shape)
            shown = Clipping(shown.shape, limit).shown();
    return shown;
}
