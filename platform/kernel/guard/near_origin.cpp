/*
 * Chooses the offset that brings far things near the origin, carries planes, maps and sweep paths
 * there, and takes results back by subtracting it. The constructor decides once, from the box it
 * gets; if it chooses no offset, results come back as they are. Composite sweep paths are also
 * rebuilt where their rounding is coarse, so that neighbouring pieces share their ends. The object
 * owns the rebuilt curves and must outlive the work with them.
 */
#include "kernel/guard/near_origin.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "geometry/composite.h"
#include "geometry/rounding.h"

namespace zr::kernel
{
namespace
{

ZrGePoint3d middleOf(const ZrGeCurve3d& piece)
{
    const ZrGeInterval range = piece.interval();
    return piece.evalPoint((range.lowerBound() + range.upperBound()) / 2);
}

// That of its arcs, if all lies in it but for what was rounded.
std::optional<ZrGePlane> planeOf(const ZrGeCompositeCurve3d& line, double rounding)
{
    std::optional<ZrGePlane> plane;
    // The first arc gives the plane; without arcs there is none, and the points aren't flattened.
    for (int i = 0; i < line.numCurves() && !plane; ++i)
        if (const ZrGeCurve3d& piece = line.curveAt(i); piece.type() == ZrGe::kCircArc3d)
            plane = {piece.startPoint(), static_cast<const ZrGeCircArc3d&>(piece).normal()};
    for (int i = 0; i < line.numCurves() && plane; ++i)
        for (const ZrGePoint3d& place : {line.curveAt(i).startPoint(), middleOf(line.curveAt(i))})
            if (plane->distanceTo(place) > rounding)
                return {};
    return plane;
}

std::unique_ptr<ZrGeCurve3d> between(const ZrGePoint3d& start, const ZrGePoint3d& middle,
                                     const ZrGePoint3d& end, const ZrGeCurve3d& piece)
{
    if (piece.type() == ZrGe::kLineSeg3d)
        return std::make_unique<ZrGeLineSeg3d>(start, end);
    ZrGeCircArc3d arc;
    // The arc is set anew through its corrected ends and middle. Where set refuses them, or the
    // piece is of another kind, a plain copy goes in with the ends it had.
    const bool isArc = piece.type() == ZrGe::kCircArc3d && arc.set(start, middle, end);
    return std::unique_ptr<ZrGeCurve3d>(isArc ? arc.copy() : piece.copy());
}

// The ends of arcs are worked out, each with what its center was rounded by where it came from: so those that
// meet there lie apart here, on a wall also beside its plane, and the kernel makes no true corner between
// them.
std::unique_ptr<ZrGeCurve3d> withMeetingEnds(const ZrGeCompositeCurve3d& line, double rounding)
{
    const int count = line.numCurves();
    const std::optional<ZrGePlane> plane = planeOf(line, rounding);
    const auto flat = [&](const ZrGePoint3d& place) { return plane ? plane->closestPointTo(place) : place; };
    std::vector<std::pair<ZrGePoint3d, ZrGePoint3d>> ends;
    for (int i = 0; i < count; ++i)
        ends.emplace_back(flat(line.curveAt(i).startPoint()), flat(line.curveAt(i).endPoint()));
    // The remainder pairs the last end with the first start, which closes a loop; where these lie
    // farther apart than the rounding, as on an open line, they stay. All points are flattened
    // before, so the middle between two of them is in the plane as well.
    for (std::size_t i = 0; count > 1 && i < ends.size(); ++i)
        if (ZrGePoint3d& end = ends[i].second, &start = ends[(i + 1) % ends.size()].first;
            end.distanceTo(start) <= rounding)
            end = start = end + (start - end) / 2;
    auto joined = std::make_unique<ZrGeCompositeCurve3d>();
    for (int i = 0; i < count; ++i) {
        const auto& [start, end] = ends[static_cast<std::size_t>(i)];
        joined->append(between(start, flat(middleOf(line.curveAt(i))), end, line.curveAt(i)));
    }
    return joined;
}

} // namespace

Near::Near(const ZrDbExtents& room)
{
    constexpr double usual = 1000;
    if (!room.isValid())
        return;
    const ZrGeVector3d size = room.maxPoint() - room.minPoint(),
                       middle = room.minPoint() + size / 2 - ZrGePoint3d();
    // Whole numbers, so that nothing is rounded on the way there.
    const auto whole = [](double each) { return -std::round(each / usual) * usual; };
    // A middle at x = 523400 is moved by -523000 and comes to 400. Things stay where they are if
    // their middle is within 1000 of the origin, or no farther from it than their own diagonal is
    // long.
    if (std::isfinite(middle.length()) && middle.length() > std::max(usual, size.length()))
        move({whole(middle.x), whole(middle.y), whole(middle.z)});
}

ZrGePlane Near::of(const ZrGePlane& plane) const
{
    // back of the origin is the place that becomes the origin, so the plane is given by its point
    // closest to there and not by a distant one.
    return stays() ? plane : ZrGePlane(of(plane.closestPointTo(back(ZrGePoint3d()))), plane.normal());
}

ZrGeMatrix3d Near::of(const ZrGeMatrix3d& map) const
{
    // Read from the right: to the true place, mapped there, and near the origin again.
    return stays() ? map : way() * map * way().inverse();
}

SweepPath Near::of(const SweepPath& path)
{
    constexpr double seen = 1e-7; // by the kernel
    SweepPath carried{of(path.curves)};
    for (std::size_t i = 0; i < path.curves.size(); ++i)
        if (const double rounding = roundingAt(path.curves[i]->startPoint());
            rounding > seen && path.curves[i]->type() == ZrGe::kCompositeCrv3d)
            carried.curves[i] =
                m_paths
                    .emplace_back(withMeetingEnds(
                        static_cast<const ZrGeCompositeCurve3d&>(*carried.curves[i]), rounding))
                    .get();
    return carried;
}

ZrGePoint3d Near::back(const ZrGePoint3d& point) const
{
    return stays() ? point : point - way().translation();
}

SharedShape Near::back(const SharedShape& shape) const
{
    return back(ShapeResult{Zorv::eOk, shape}).shape;
}

std::vector<SharedShape> Near::back(std::vector<SharedShape> made) const
{
    for (SharedShape& shape : made)
        shape = back(shape);
    return made;
}

FaceCurves Near::back(FaceCurves made) const
{
    // The curves themselves are moved, not copies of them.
    for (const auto& curve : made)
        if (!stays())
            curve->transformBy(ZrGeMatrix3d::translation(-way().translation()));
    return made;
}

FilletedSheets Near::back(const FilletedSheets& made) const
{
    return {back(made.fillet), back(made.first), back(made.second), back(made.partOfFirst),
            back(made.partOfSecond)};
}
} // namespace zr::kernel
