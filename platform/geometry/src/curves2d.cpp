/*
 * Plane curves that leave their geometry to a twin in space: points are raised to z = 0, the twin
 * is asked, and z is dropped from its answers. zr::flattened turns a level curve into such plane
 * curves piece by piece, and zr::seenFromAbove goes on to project those that aren't level. Its
 * second form first moves the curve into a given plane and cuts long lines to the reach around a
 * place. A piece that can't be turned makes the whole list empty instead of short, while upright
 * pieces are merely left out.
 */
#include "geometry/curves2d.h"

#include "geometry/composite.h"
#include "geometry/rounding.h"
#include "geometry/util.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace
{
ZrGeMatrix3d inSpace(const ZrGeMatrix2d& m)
{
    ZrGeMatrix3d all;
    for (int row = 0; row < 2; ++row) {
        // The shift moves from the third column to the fourth: 5 and 7 in entry[0][2] and
        // entry[1][2] land in entry[0][3] and entry[1][3]. The entries for z stay as a new matrix
        // has them.
        all.entry[row][0] = m.entry[row][0];
        all.entry[row][1] = m.entry[row][1];
        all.entry[row][3] = m.entry[row][2];
    }
    return all;
}
} // namespace

ZrGeCurve2d& ZrGeCurve2d::transformBy(const ZrGeMatrix2d& m)
{
    twin().transformBy(::inSpace(m));
    return *this;
}

ZrGeCurve2d& ZrGeCurve2d::reverse()
{
    twin().reverse();
    return *this;
}

bool ZrGeCurve2d::setInterval(const ZrGeInterval& interval)
{
    return twin().setInterval(interval);
}

ZrGeVector2d ZrGeCurve2d::derivative(double t, int order) const
{
    const auto v = inSpace().derivative(t, order);
    return {v.x, v.y};
}

ZrGePoint2d ZrGeCurve2d::closestPointTo(ZrGePoint2d p, double& t) const
{
    return flat(inSpace().closestPointTo({p.x, p.y, 0}, t));
}

bool ZrGeCurve2d::isOn(ZrGePoint2d p, const ZrGeTol& tol) const
{
    return inSpace().isOn({p.x, p.y, 0}, tol);
}

ZrGeBoundBlock2d ZrGeCurve2d::boundBlock() const
{
    const auto box = inSpace().orthoBoundBlock();
    return {flat(box.minPoint()), flat(box.maxPoint())};
}

void ZrGeCurve2d::getSamplePoints(double from, double to, double tolerance, ZrArray<ZrGePoint2d>& points,
                                  ZrArray<double>& params) const
{
    ZrArray<ZrGePoint3d> raised;
    inSpace().getSamplePoints(from, to, tolerance, raised, params);
    points.clear();
    points.reserve(raised.length());
    for (const auto& p : raised)
        points.append(flat(p));
}

void ZrGeCurve2d::getSamplePoints(int count, ZrArray<ZrGePoint2d>& points) const
{
    ZrArray<ZrGePoint3d> raised;
    inSpace().getSamplePoints(count, raised);
    points.clear();
    for (const auto& p : raised)
        points.append(flat(p));
}

ZrGeVector2d ZrGeLine2d::direction() const
{
    const auto v = m_twin.direction();
    return {v.x, v.y};
}

ZrGeCircArc2d::ZrGeCircArc2d(ZrGePoint2d centre, double radius)
    : m_twin({centre.x, centre.y, 0}, ZrGeVector3d::kZAxis, ZrGeVector3d::kXAxis, radius, 0,
             2 * std::numbers::pi)
{
}

// Clockwise arcs get an axis that points down, so their angles count clockwise, too: from 0 to a
// quarter turn with the reference along x, the arc ends at the lowest point of the circle.
ZrGeCircArc2d::ZrGeCircArc2d(ZrGePoint2d centre, double radius, double start, double end,
                             ZrGeVector2d reference, bool isClockWise)
    : m_twin({centre.x, centre.y, 0}, isClockWise ? -ZrGeVector3d::kZAxis : ZrGeVector3d::kZAxis,
             {reference.x, reference.y, 0}, radius, start, end)
{
}

ZrGeCircArc2d::ZrGeCircArc2d(ZrGePoint2d start, ZrGePoint2d middle, ZrGePoint2d end)
    : m_twin({start.x, start.y, 0}, {middle.x, middle.y, 0}, {end.x, end.y, 0})
{
}

ZrGeCircArc2d& ZrGeCircArc2d::set(const ZrGeCurve2d& curve1, const ZrGeCurve2d& curve2, double radius,
                                  double& t1, double& t2, bool& success)
{
    // The arc is written straight into the twin, so success has to be asked before the arc, t1 or
    // t2 is used.
    success = ZrGeUtil::filletCurves(curve1.inSpace(), curve2.inSpace(), radius, ZrGeVector3d::kZAxis, t1, t2,
                                     m_twin);
    return *this;
}

namespace
{
// The caller owns the result; nullptr stands for a kind with no plane counterpart here. Heights
// are dropped without a look, so the piece has to be level already.
ZrGeCurve2d* flattenedPiece(const ZrGeCurve3d& piece)
{
    const ZrGePoint3d from = piece.startPoint(), to = piece.endPoint();
    if (dynamic_cast<const ZrGeLineSeg3d*>(&piece))
        return new ZrGeLineSeg2d({from.x, from.y}, {to.x, to.y});
    // An axis that points down makes the arc run clockwise from above. Passing that on keeps both
    // angles and the reference as they are.
    if (const auto* const arc = dynamic_cast<const ZrGeCircArc3d*>(&piece))
        return new ZrGeCircArc2d({arc->center().x, arc->center().y}, arc->radius(), arc->startAng(),
                                 arc->endAng(), {arc->refVec().x, arc->refVec().y}, arc->normal().z < 0);
    if (const auto* const arc = dynamic_cast<const ZrGeEllipArc3d*>(&piece)) {
        // The plane ellipse is made from one in space, so a copy is lowered by the height of its
        // centre to z = 0.
        ZrGeEllipArc3d lowered(*arc);
        lowered.transformBy(ZrGeMatrix3d::translation({0, 0, -arc->center().z}));
        return new ZrGeEllipArc2d(lowered);
    }
    if (const auto* const spline = dynamic_cast<const ZrGeNurbCurve3d*>(&piece)) {
        std::vector<ZrGePoint3d> points;
        for (const ZrGePoint3d& point : spline->points())
            points.emplace_back(point.x, point.y, 0);
        // Dropping z is an affine map, so degree, knots and weights stay and only the points
        // change.
        return new ZrGeNurbCurve2d(ZrGeNurbCurve3d(spline->degree(), spline->knots(), std::move(points),
                                                   spline->weights(), spline->isPeriodic()));
    }
    return nullptr;
}
} // namespace

std::vector<std::unique_ptr<ZrGeCurve2d>> zr::flattened(const ZrGeCurve3d& curve)
{
    std::vector<std::unique_ptr<ZrGeCurve2d>> made;
    // Endless curves have no box to judge by. They are given the empty one and leave with an empty
    // list.
    const ZrGeBoundBlock3d box = curve.interval().isBounded() ? curve.orthoBoundBlock() : ZrGeBoundBlock3d();
    const double size = box.isEmpty() ? 0 : box.minPoint().distanceTo(box.maxPoint());
    // Level is meant in relation to size: with a diagonal of 100, a rise of 0.0001 still passes.
    if (box.isEmpty() || box.maxPoint().z - box.minPoint().z > 1e-6 * size)
        return made;
    if (dynamic_cast<const ZrGeLineSeg3d*>(&curve)) { // most are: it needs no copy
        made.emplace_back(flattenedPiece(curve));
        return made;
    }
    for (const auto& piece : piecesOf(curve))
        if (ZrGeCurve2d* const flat = flattenedPiece(*piece))
            made.emplace_back(flat);
        else
            return {};
    return made;
}

static bool isUpright(const ZrGeCurve3d& piece)
{
    const ZrGeBoundBlock3d box = piece.orthoBoundBlock();
    const ZrGeVector3d size = box.maxPoint() - box.minPoint();
    // Pieces without any extent pass as well, since 0 <= 0.
    return std::hypot(size.x, size.y) <= 1e-6 * size.z;
}

// Of a spline that stands upright: there it would turn back at its ends, and only just reach others.
static std::unique_ptr<ZrGeCurve3d> asLine(const ZrGeCurve3d& seen)
{
    ZrGeLine3d line;
    if (!dynamic_cast<const ZrGeNurbCurve3d*>(&seen) || !seen.isLinear(line))
        return nullptr;
    const ZrGeVector3d along = line.direction();
    // Turned to run along x, the line is the diagonal of its own box, which also covers parts
    // where the spline overshoots its ends. The result runs in the direction that isLinear gave,
    // which needn't be that of the spline.
    const ZrGeMatrix3d turn = ZrGeMatrix3d::rotation(-std::atan2(along.y, along.x), ZrGeVector3d::kZAxis);
    const ZrGeBoundBlock3d box = std::unique_ptr<ZrGeCurve3d>(seen.transformedCopy(turn))->orthoBoundBlock();
    auto whole = std::make_unique<ZrGeLineSeg3d>(box.minPoint(), box.maxPoint());
    whole->transformBy(turn.inverse());
    return whole;
}

std::vector<std::unique_ptr<ZrGeCurve2d>> zr::seenFromAbove(const ZrGeCurve3d& curve)
{
    std::vector<std::unique_ptr<ZrGeCurve2d>> made = flattened(curve);
    // An empty list here may mean tilted, endless or of an unknown kind. Only bounded curves go on
    // to be projected.
    if (!made.empty() || !curve.interval().isBounded())
        return made;
    for (const auto& piece : piecesOf(curve)) {
        if (isUpright(*piece))
            continue;
        // The projection is a new curve that is owned here, or null, which ends in an empty list
        // below.
        std::unique_ptr<ZrGeCurve3d> seen(piece->project(ZrGePlane::kXYPlane, ZrGeVector3d::kZAxis));
        if (auto line = seen ? asLine(*seen) : nullptr)
            seen = std::move(line);
        if (ZrGeCurve2d* const flat = seen ? flattenedPiece(*seen) : nullptr)
            made.emplace_back(flat);
        else
            return {};
    }
    return made;
}

// As far as it goes; endless lines are known by one place.
static bool liesIn(const zr::PlaceInPlane& plane, const ZrGeCurve3d& curve)
{
    const auto isThere = [&](const ZrGePoint3d& place, double size) {
        constexpr double level = 1e-6; // of it
        // The height has to be set. The most generous of the four bounds counts: for a curve of
        // size 500, the share of its size allows 0.0005.
        return std::fabs(place.z - *plane.height) <=
               std::max({plane.unseen, level * size, zr::ofSolids.equalPoint(), zr::roundingAt(place)});
    };
    if (!curve.interval().isBounded()) {
        const auto* const line = dynamic_cast<const ZrGeLinearEnt3d*>(&curve);
        return line && isThere(line->pointOnLine(), 0);
    }
    const ZrGeBoundBlock3d box = curve.orthoBoundBlock();
    const double size = box.isEmpty() ? 0 : box.minPoint().distanceTo(box.maxPoint());
    // When both the lowest and the highest corner are close to the height, so is everything
    // between them.
    return !box.isEmpty() && isThere(box.minPoint(), size) && isThere(box.maxPoint(), size);
}

std::vector<std::unique_ptr<ZrGeCurve2d>> zr::seenFromAbove(const ZrGeCurve3d& curve,
                                                            const PlaceInPlane& near)
{
    const std::unique_ptr<ZrGeCurve3d> flat(curve.transformedCopy(near.toPlane));
    // Of an endless line only one point was compared with the height, so it may still slope.
    // flattened refuses the cut piece if it rises, where seenFromAbove would project it.
    const bool mayRise = near.height && !flat->interval().isBounded();
    const auto seen = [&](const ZrGeCurve3d& part) {
        return mayRise ? flattened(part) : seenFromAbove(part);
    };
    if (near.height && !liesIn(near, *flat))
        return {};
    const auto* const line = dynamic_cast<const ZrGeLinearEnt3d*>(flat.get());
    const double length = line ? line->givenDirection().length() : 0;
    const ZrGeInterval range = flat->interval();
    // The range counts in parameters, and the length of the direction turns that into distance. A
    // segment without length leaves here, too, ahead of the division by its length.
    if (!line || range.length() * length <= 2 * near.reach)
        return seen(*flat);
    const ZrGePoint3d nearest = line->closestPointTo({near.place.x, near.place.y, line->pointOnLine().z});
    // With a direction 2 long and a reach of 100, 50 parameters are kept to each side of the
    // nearest place.
    const double middle = line->paramOf(nearest), reach = near.reach / length;
    const auto pointAt = [&](double place) { return nearest + line->givenDirection() * (place - middle); };
    // Where the line ends within the reach, its own end stays.
    return seen(ZrGeLineSeg3d(pointAt(std::max(range.lowerBound(), middle - reach)),
                              pointAt(std::min(range.upperBound(), middle + reach))));
}
