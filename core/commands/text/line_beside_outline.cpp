/*
 * Keeps the line of a dimension as far beside a resized outline as it was before. The constructor
 * takes the former width and line distance, so it has to run while the dimension still has its old
 * ends; follow() then works on the same dimension once these lie in their new places. The growth
 * of the width tells how far the outline reached before, and so how wide the gap to the line was.
 * Unless the outlines at both ends were scaled alike, follow() does nothing.
 */
#include "text/line_beside_outline.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include "database/dimensions/measured_space.h"
#include "database/dimensions/shown_points.h"
#include "database/open_objects.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbLine.h"

namespace
{

bool isLineOrArc(ZrDbObjectId id)
{
    return id.objectClass() == ZrDbLine::desc() || id.objectClass() == ZrDbArc::desc();
}

ZrGePoint3d middleOf(const ZrDbLinearDimension& dimension)
{
    return dimension.xLine1Point() + (dimension.xLine2Point() - dimension.xLine1Point()) / 2;
}

// However coordinates are rounded, a line on the quadrant of a flange lies beside it, and what is as wide as
// the dimension isn't around it.
constexpr double touching = 1 + 1e-6;

// The zeros also stand for an entity that can't be measured: such a span is never wider than the
// dimension, and adds nothing to the reach.
struct Span {
    double from = 0, to = 0;
};

// That way from the middle between both ends.
Span spanOf(ZrDbObjectId outline, const ZrDbLinearDimension& dimension, const ZrGeVector3d& way)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(outline);
    const auto space = entity ? zr::measuredSpace(dimension, outline, dimension.xLine1Point()) : std::nullopt;
    // worldToPlane() turns the given way into the z axis, so the z range of the copy's box is the
    // extent that way. The copy belongs to no database, and the unique_ptr has to delete it.
    ZrDbEntity* copy = nullptr;
    if (space)
        entity->getTransformedCopy(ZrGeMatrix3d::worldToPlane(way) * space->toDimension, copy);
    const std::unique_ptr<ZrDbEntity> turned(copy);
    ZrDbExtents box;
    if (!turned || turned->getGeomExtents(box) != Zorv::eOk)
        return {};
    const double middle = way.dotProduct(middleOf(dimension).asVector());
    return {box.minPoint().z - middle, box.maxPoint().z - middle};
}

} // namespace

LineBesideOutline::LineBesideOutline(const ZrDbDimAssoc& ties, const ZrDbDimension& before,
                                     const MoveOf& moveOf)
    : m_moveOf(moveOf)
{
    const ZrDbObjectId first = ties.pointRef(0).geometry, second = ties.pointRef(1).geometry;
    const std::optional<ZrGeMatrix3d> move = moveOf(first), other = moveOf(second);
    const auto* const dimension = ZrDbLinearDimension::cast(&before);
    // Only one common move with an even scale other than 1 goes on from here. For outlines that
    // were just moved, or stretched one way, m_outlines stays empty, and follow() goes by that.
    if (!dimension || !move || !other || !move->isEqualTo(*other) || !move->isUniScaledOrtho() ||
        std::abs(move->scale() - 1) < ZrGeContext::gTol.equalVector())
        return;
    m_outlines = {first, second};
    m_width = dimension->xLine2Point() - dimension->xLine1Point();
    m_distance = dimension->lineDistance();
}

// Lines go on in those that meet them, such as an arc that rounds the corner.
std::vector<ZrDbObjectId> LineBesideOutline::outlinesOf(const ZrDbLinearDimension& dimension,
                                                        zr::ShownPoints& shown) const
{
    std::vector<ZrDbObjectId> all = m_outlines;
    const ZrGePoint3d ends[] = {dimension.xLine1Point(), dimension.xLine2Point()};
    for (const int i : {0, 1}) {
        // A null id leaves the pointer empty, so outlines of other kinds count with their own
        // extents only.
        const ZrDbObjectPointer<ZrDbEntity> line(isLineOrArc(m_outlines[i]) ? m_outlines[i] : ZrDbObjectId());
        const auto space = line ? zr::measuredSpace(dimension, m_outlines[i], ends[i]) : std::nullopt;
        if (!space)
            continue;
        for (const ZrDbObjectId id : shown.near(line->ownerId(), *space, ends[i]))
            if (isLineOrArc(id) && shown.isOn({.geometry = id}, dimension, i))
                all.push_back(id);
    }
    return all;
}

// Of what lies around the outlines at both ends and has got another size with them, as a plate around its
// holes, up to where the line would be then.
double LineBesideOutline::reachAround(const ZrDbLinearDimension& dimension, const ZrGeVector3d& toLine,
                                      double distance, zr::ShownPoints& shown) const
{
    const ZrGePoint3d middle = middleOf(dimension);
    const ZrDbObjectPointer<ZrDbEntity> inner(m_outlines.front());
    const auto space =
        inner ? zr::measuredSpace(dimension, m_outlines.front(), dimension.xLine1Point()) : std::nullopt;
    const std::optional<ZrGeMatrix3d> move = m_moveOf(m_outlines.front());
    if (!space || !move)
        return 0;
    const ZrGeVector3d along = dimension.direction();
    const double half = std::abs(along.dotProduct(dimension.xLine2Point() - middle));
    double reach = 0;
    for (const ZrDbObjectId id :
         shown.between(inner->ownerId(), *space, middle, middle + toLine * distance)) {
        const std::optional<ZrGeMatrix3d> other = m_moveOf(id);
        if (!other || !other->isEqualTo(*move) || !id.objectClass()->isDerivedFrom(ZrDbCurve::desc()))
            continue;
        const Span width = spanOf(id, dimension, along);
        const double outer = spanOf(id, dimension, toLine).to;
        // For a dimension of 100, an outline from -50 to 50 isn't around it: it has to go beyond
        // 50.00005 on both sides.
        const double wider = half * touching;
        if (width.from < -wider && width.to > wider && outer <= distance * touching)
            reach = std::max(reach, outer);
    }
    return reach;
}

void LineBesideOutline::follow(ZrDbDimension& following, zr::ShownPoints& shown) const
{
    auto* const dimension = ZrDbLinearDimension::cast(&following);
    if (!dimension || m_outlines.empty() || m_width.isZeroLength())
        return;
    const ZrGeVector3d width = dimension->xLine2Point() - dimension->xLine1Point();
    const double growth = width.length() / m_width.length();
    const bool turns = !dimension->isKindOf(ZrDbRotatedDimension::desc()); // with its ends
    // The reach is divided by the growth below, so that can't be zero. A rotated dimension doesn't
    // turn with its ends, and where these lie in another direction their distance tells no growth.
    if (!(growth > 0) || !(turns || width.isCodirectionalTo(m_width)))
        return;
    const double side = (turns ? dimension->lineDistance() : m_distance) < 0 ? -1 : 1;
    const ZrGeVector3d toLine = dimension->normal().crossProduct(dimension->direction()) * side;
    double reach = reachAround(*dimension, toLine, std::abs(m_distance) * growth, shown);
    for (const ZrDbObjectId outline : outlinesOf(*dimension, shown))
        reach = std::max(reach, spanOf(outline, *dimension, toLine).to);
    const double before = reach / growth;
    // If the width goes from 100 to 200 with the line at 70 and a reach of 100 now, the outline
    // reached to 50 before: the gap of 20 stays, and the line goes to 120. A line at 40 lay within
    // the outline, and is left alone.
    if (reach > ZrGeContext::gTol.equalPoint() && before <= std::abs(m_distance) * touching)
        dimension->setLineDistance(side * (std::max(std::abs(m_distance) - before, 0.0) + reach));
}
