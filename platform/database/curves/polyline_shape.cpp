// Light polylines as curves and as entities.
#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>

#include "database/curves/curve_pieces.h"
#include "database/curves/round_data.h"
#include "database/curves/snap_points.h"
#include "database/entity/common_answers.h"
#include "database/entity/setters.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbImpPolyline.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "geometry/area.h"
#include "geometry/bulges.h"
#include "geometry/composite.h"
#include "geometry/nurbs.h"
#include "geometry/offset.h"
#include "geometry/rounding.h"
#include "geometry/wide_lines.h"
#include "gi/ZrGiWorldDraw.h"

using Status = Zorv::ErrorStatus;
using Data = ZrDbImpPolyline;

static Data& data(const ZrDbPolyline* polyline)
{
    return static_cast<Data&>(*polyline->imp());
}

// Segments

ZrDbPolyline::SegType ZrDbPolyline::segType(unsigned index) const
{
    // The order of the tests matters. An open polyline of three vertices has two segments, so
    // index 2 is a mere point and index 3 is nothing. Vertices in one place are reported as having
    // no length before their bulge is looked at.
    const Data& all = data(this);
    if (index >= all.count())
        return kNothing;
    if (index >= all.segments())
        return kOnlyPoint;
    if (all.points[index].isEqualTo(all.points[all.next(index)]))
        return kNoLength;
    return ZrDbBulgeArc::isStraight(all.bulges.at(index)) ? kStraight : kCurved;
}

Status ZrDbPolyline::getLineSegAt(unsigned index, ZrGeLineSeg3d& segment) const
{
    const Data& all = data(this);
    if (index >= all.segments())
        return Zorv::eBadIndex;
    // A segment of no length is handed out too, as a line whose ends coincide.
    if (segType(index) == kCurved)
        return Zorv::eNotApplicable;
    segment.set(all.worldPoint(index), all.worldPoint(all.next(index)));
    return Zorv::eOk;
}

Status ZrDbPolyline::getArcSegAt(unsigned index, ZrGeCircArc3d& arc) const
{
    // The type alone can't tell a straight segment from an index out of range, so the count of
    // segments picks the status. Past this test the segment is known to be an arc, on which the
    // cast below rests.
    if (segType(index) != kCurved)
        return index < data(this).segments() ? Zorv::eNotApplicable : Zorv::eBadIndex;
    const std::unique_ptr<ZrGeCurve3d> segment(data(this).segment(index));
    arc = static_cast<const ZrGeCircArc3d&>(*segment);
    return Zorv::eOk;
}

ZrGeCurve3d* ZrDbPolyline::toGeCurve() const
{
    const Data& all = data(this);
    if (all.count() == 0)
        return nullptr;
    // One arc is enough to need a composite of single segments. Without arcs a plain list of
    // points describes the same shape.
    if (all.segments() > 0 && isBent()) {
        auto* const chain = new ZrGeCompositeCurve3d;
        for (std::size_t i = 0; i < all.segments(); ++i)
            chain->append(std::unique_ptr<ZrGeCurve3d>(all.segment(i)));
        return chain;
    }
    std::vector<ZrGePoint3d> points;
    points.reserve(all.count() + 1);
    for (std::size_t i = 0; i < all.count(); ++i)
        points.push_back(all.worldPoint(i));
    // A list of points has no flag for being closed, so the first is repeated at the end. A lone
    // vertex is doubled as well, to give a segment of no length instead of no curve.
    if (all.closed || points.size() == 1)
        points.push_back(points.front());
    return new ZrGePolyline3d(std::move(points));
}

// Needs no shape of the whole: a long polyline is asked for many points one after the other.
Status ZrDbPolyline::pointAt(double param, ZrGePoint3d& point) const
{
    const Data& all = data(this);
    // Written as a negation so that a parameter that is no number is refused too.
    if (all.segments() == 0 || !(param >= 0 && param <= static_cast<double>(all.segments())))
        return Zorv::eBadArgument;
    // The very end belongs to the last segment: with three segments, 3.0 is segment 2 at its full
    // length.
    const std::size_t i = std::min(static_cast<std::size_t>(param), all.segments() - 1);
    const std::unique_ptr<ZrGeCurve3d> segment(all.segment(i));
    // Takes the range of a segment to begin at 0, so the fraction is simply scaled by its upper
    // bound.
    point = segment->evalPoint((param - static_cast<double>(i)) * segment->interval().upperBound());
    return Zorv::eOk;
}

// Gives the nearest vertex when the two places coincide in space but for rounding, otherwise the
// parameter as it came. Distance is measured between points because the same step in the parameter
// is long on a long segment and short on a short one.
static double atVertex(const ZrDbCurve& polyline, double param)
{
    double start = 0, end = 0;
    polyline.paramRange(start, end);
    // A parameter past the end has gone over the start of a closed polyline, so one round is taken
    // off for the lookup and put back afterwards. With four segments, 5.9999999999 is looked up
    // near vertex 2 and comes back as 6.
    const double before = param > end ? end : 0, vertex = std::round(param - before);
    ZrGePoint3d place, corner;
    const bool isThere = polyline.pointAt(param - before, place) == Zorv::eOk &&
                         polyline.pointAt(vertex, corner) == Zorv::eOk &&
                         place.distanceTo(corner) <= zr::roundingOnCurves(corner);
    return isThere ? vertex + before : param;
}

void zr::beginAndEndAtVertices(const ZrDbCurve& polyline, double& from, double& to)
{
    const double first = atVertex(polyline, from), last = atVertex(polyline, to);
    // On a very short piece both ends could land on one vertex, which would leave nothing; then
    // both stay as they were.
    if (first < last)
        std::tie(from, to) = std::pair(first, last);
}

// Walks from vertex to vertex and appends one vertex for each stretch, then one for the end: from
// 1.5 to 3 it takes 1.5 to 2 and 2 to 3, which makes three vertices. The start must lie below the
// end, as the width of the last vertex is read from the one before it. On a closed polyline the
// end may lie up to one round past the last segment.
ZrDbCurve* ZrDbPolyline::part(double from, double to) const
{
    constexpr double sliver = 1e-12; // of a segment: rounding, not a piece
    zr::beginAndEndAtVertices(*this, from, to);
    const Data& all = data(this);
    const auto segments = static_cast<double>(all.segments());
    auto* const piece = new ZrDbPolyline(static_cast<unsigned>(to - from) + 2);
    piece->setPropertiesFrom(this);
    piece->copyXData(this);
    Data& made = data(piece);
    piece->setNormal(normal());
    piece->setThickness(thickness());
    made.elevation = all.elevation;
    made.constantWidth = all.constantWidth;
    made.plinegen = all.plinegen;
    ZrGePoint3d point;
    for (double at = from; at < to - sliver;) {
        // A place a hair below a vertex counts as the vertex, or the first step would leave a
        // sliver of the segment before it.
        const double number = std::floor(at + sliver), next = std::min(number + 1, to);
        // Past the end the count starts again: with four segments, number 5 is segment 1.
        const auto i = static_cast<std::size_t>(std::fmod(number, segments));
        const double begin = std::max(at - number, 0.0), end = next - number;
        // Two readings of the widths: as stored, to recognise the default and pass it on unchanged
        // so that the constant width still applies, and as real figures, to find the width at a
        // cut inside a taper.
        const Data::Widths widths = all.widths.at(i), real = all.widthsAt(i);
        const auto widthAt = [&](double place) { return real.start + (real.end - real.start) * place; };
        pointAt(std::fmod(number, segments) + begin, point);
        // Vertices of this polyline are copied as they are, without the rounding of a trip through
        // world coordinates. The arc tangent of a bulge is a quarter of the sweep, so a part of an
        // arc scales that angle: half of a half circle with bulge 1 gets tan(22.5 degrees), about
        // 0.414.
        made.append(begin == 0 ? all.points[i] : all.planePoint(point),
                    begin == 0 && end == 1 ? all.bulges.at(i)
                                           : std::tan(std::atan(all.bulges.at(i)) * (end - begin)),
                    widths == Data::Widths() ? widths : Data::Widths{widthAt(begin), widthAt(end)});
        at = next;
    }
    const double last = to > segments ? to - segments : to;
    pointAt(last, point);
    const auto vertex = static_cast<std::size_t>(last);
    const double width = made.widths.at(made.count() - 1).end; // for whoever goes on from there
    // On a closed polyline that is followed to its full length there is no vertex with this
    // number, so the place comes from the point at the end of the closing segment.
    made.append(last == std::floor(last) && vertex < all.count() ? all.points[vertex] : all.planePoint(point),
                0, {width, width});
    return piece;
}

// The last segment goes on: straight, or round its centre by less than a full turn.
Status ZrDbPolyline::extend(double param)
{
    const Data& all = data(this);
    const auto end = static_cast<double>(all.segments());
    if (all.closed || all.segments() == 0 || (param >= 0 && param <= end))
        return Zorv::eBadArgument;
    const std::unique_ptr<ZrGeCurve3d> segment(all.segment(param < 0 ? 0 : all.segments() - 1));
    // Counted in lengths of the segment that goes on. With three segments, 3.5 is place 1.5 on the
    // last one, and -0.5 is the same place on the first.
    const double place = param < 0 ? param : param - end + 1;
    return extend(param < 0, segment->evalPoint(place * segment->interval().upperBound()));
}

Status ZrDbPolyline::extend(bool atStart, const ZrGePoint3d& toPoint)
{
    Data& all = data(this);
    if (all.closed || all.segments() == 0)
        return Zorv::eNotApplicable;
    const std::size_t first = atStart ? 0 : all.segments() - 1;
    // One end of the outer segment moves to the new point and the other stays: at the start vertex
    // 0 moves and 1 stays, at the end the last moves and the one before it stays.
    const std::size_t moved = atStart ? 0 : first + 1, fixed = atStart ? 1 : first;
    const std::unique_ptr<ZrGeCurve3d> segment(all.segment(first)), whole(segment->extendedCopy());
    // The point has to lie on the continuation and outside the segment itself, so this lengthens a
    // polyline but never shortens it.
    if (!whole->isOn(toPoint) || segment->isOn(toPoint))
        return Zorv::eBadArgument;
    const double before = segment->length();
    double bulge = 0;
    if (const auto* const arc = dynamic_cast<const ZrGeCircArc3d*>(segment.get())) {
        const ZrGeVector3d still = all.worldPoint(fixed) - arc->center(), end = toPoint - arc->center();
        // The sweep is measured anew from one end to the other about the normal of the arc, in the
        // order in which the segment is passed. A quarter circle drawn out to a half goes from
        // bulge 0.414 to 1, and the sign is that of the old bulge.
        const double sweep = atStart ? end.angleTo(still, arc->normal()) : still.angleTo(end, arc->normal());
        bulge = std::copysign(std::tan(sweep / 4), all.bulges.at(first));
    } else if ((toPoint - all.worldPoint(fixed)).dotProduct(all.worldPoint(moved) - all.worldPoint(fixed)) <
               0)
        return Zorv::eBadArgument; // behind the other end
    return zr::change(this, true, [&] {
        // Has to be read first, and the new vertex and bulge have to be in place before the longer
        // segment is asked for below, as its length comes from them.
        const Data::Widths widths = all.widthsAt(first);
        all.points[moved] = all.planePoint(toPoint);
        all.bulges.set(first, bulge, all.count());
        if (widths.start == widths.end || !(before > 0))
            return;
        // The taper goes on, down to nothing.
        const std::unique_ptr<ZrGeCurve3d> longer(all.segment(first));
        // Growth is the difference of the widths over the new length. From 1 to 3 over a length of
        // 10, drawn out at the start to 20, it is 4: the start would get 3 - 4 = -1 and is held at
        // 0.
        const double growth = (widths.end - widths.start) * longer->length() / before;
        all.widths.set(first,
                       atStart ? Data::Widths{std::max(widths.end - growth, 0.0), widths.end}
                               : Data::Widths{widths.start, std::max(widths.start + growth, 0.0)},
                       all.count());
    });
}

Status ZrDbPolyline::reverseCurve()
{
    return zr::change(this, true, [&] {
        Data& all = data(this);
        const std::size_t count = all.count();
        // Copies, because the loop writes to slots it has yet to read.
        const auto old = all.bulges;
        const auto oldWidths = all.widths;
        std::reverse(all.points.begin(), all.points.end());
        for (std::size_t i = 0; i < count; ++i) { // the segment that now begins at i ended there
            // With four vertices slot 0 takes segment 2, which joined the last two vertices, and
            // slot 3 keeps the closing segment. Bulges change sign and widths change ends because
            // the segments are now passed the other way.
            const std::size_t segment = (2 * count - 2 - i) % count;
            all.bulges.set(i, 0 - old.at(segment), count); // never -0
            all.widths.set(i, {oldWidths.at(segment).end, oldWidths.at(segment).start}, count);
        }
    });
}

void zr::takeWidths(ZrDbPolyline& made, const ZrDbPolyline& from)
{
    if (double width = 0; from.getConstantWidth(width) == Status::eOk) {
        made.setConstantWidth(width);
        return;
    }
    const Data& source = data(&from);
    // From here on the source needs at least one segment, or there is no nearest one to take
    // widths from.
    std::vector<std::unique_ptr<ZrGeCurve3d>> sources;
    for (std::size_t i = 0; i < source.segments(); ++i)
        sources.emplace_back(source.segment(i));
    const Data& all = data(&made);
    for (std::size_t i = 0; i < all.segments(); ++i) {
        const std::unique_ptr<ZrGeCurve3d> segment(all.segment(i));
        const ZrGeInterval range = segment->interval();
        // The middle is compared, not an end: at a corner an end lies equally near to two segments
        // of the source.
        const ZrGePoint3d middle = segment->evalPoint((range.lowerBound() + range.upperBound()) / 2);
        const auto beside =
            std::ranges::min_element(sources, {}, [&](const auto& each) { return each->distanceTo(middle); });
        const Data::Widths widths = source.widthsAt(static_cast<std::size_t>(beside - sources.begin()));
        // The width follows the taper of the segment alongside: halfway along one that grows from
        // 0 to 2 it is 1.
        const auto widthAt = [&](const ZrGePoint3d& place) {
            const ZrGeInterval along = (*beside)->interval();
            return widths.start + (widths.end - widths.start) *
                                      ((*beside)->paramOf(place) - along.lowerBound()) / along.length();
        };
        const double end = widthAt(segment->endPoint());
        made.setWidthsAt(static_cast<unsigned>(i), widthAt(segment->startPoint()), end);
        if (!made.isClosed() && i + 1 == all.segments()) // for whoever goes on from there
            made.setWidthsAt(static_cast<unsigned>(i) + 1, end, end);
    }
}

// Polylines again, as wide as this one.
Status ZrDbPolyline::getOffsetCurves(double distance, ZrArray<void*>& curves,
                                     ZrGe::OffsetCrvExtType corners) const
{
    const std::unique_ptr<ZrGeCurve3d> shape(toGeCurve());
    if (!shape || data(this).segments() == 0)
        return Zorv::eNotApplicable;
    const ZrGeVector3d normal = this->normal();
    ZrGeTol joined; // ends that were cut where they meet
    // Grows with the distance, as the errors of the cuts do: 1e-6 without any distance, 1.1e-5 at
    // a distance of 10.
    joined.setEqualPoint(1e-6 * (1 + std::fabs(distance)));
    for (const auto& part : trimmedOffset(*shape, -distance, normal, corners)) {
        ZrDbPolyline* const made = zr::polylineFrom(*part, &normal, joined);
        // A part that can't be a light polyline is left out, and the call fails only if the list
        // has nothing in it at the end. The entities in the list belong to the caller.
        if (!made)
            continue;
        made->setPropertiesFrom(this);
        made->setThickness(thickness());
        made->setPlinegen(hasPlinegen());
        zr::takeWidths(*made, *this);
        curves.append(made);
    }
    return curves.isEmpty() ? Zorv::eNotApplicable : Zorv::eOk;
}

namespace
{

// Area and centre of what the polyline goes round, counter-clockwise positive. Sums are taken from the first
// vertex, so that figures far from the origin keep their digits.
struct Region {
    explicit Region(const Data& all)
    {
        for (std::size_t i = 0; i < all.count(); ++i) {
            const ZrGePoint2d p = all.points[i], q = all.points[all.next(i)], origin = all.points[0];
            const ZrGeVector2d u = p - origin, v = q - origin;
            // Adds the signed triangle between the first vertex and this edge. In a unit square
            // two of these vanish and the other two, of 0.5 each, have moments that add up to
            // (0.5, 0.5).
            add(u.crossProduct(v) / 2, (u + v) / 3);
            // An open polyline is closed by a straight line from its last vertex to the first, so
            // that edge has no bulge to look up.
            const double bulge = i < all.segments() ? all.bulges.at(i) : 0;
            if (ZrDbBulgeArc::isStraight(bulge) || p.isEqualTo(q))
                continue;
            const ZrDbBulgeArc arc(p, q, bulge);
            // What lies between an arc and its chord is added to the triangle: an area of r² (a -
            // sin a) / 2 with its centre at 4 r sin³(a/2) / (3 (a - sin a)) from that of the
            // circle. A half circle of radius 1 gives 1.571 and 0.424. Straight edges are left out
            // above because the divisor would vanish.
            const double sweep = std::fabs(arc.sweep), slice = sweep - std::sin(sweep);
            const double reach = 4 * arc.radius * std::pow(std::sin(sweep / 2), 3) / (3 * slice);
            const double middle = arc.startAngle + arc.sweep / 2;
            // A clockwise arc takes its slice away, so the area carries the sign of the bulge.
            add(std::copysign(arc.radius * arc.radius * slice / 2, bulge),
                (arc.center - origin) + ZrGeVector2d(std::cos(middle), std::sin(middle)) * reach);
        }
    }

    double area = 0;
    ZrGeVector2d moment; // area times centre

private:
    void add(double part, ZrGeVector2d centre)
    {
        area += part;
        moment += centre * part;
    }
};

} // namespace

// With its first vertex at the origin: far from there rounding parts the ends of arcs.
static std::unique_ptr<ZrGeCurve3d> shapeNearOrigin(const ZrDbPolyline& polyline)
{
    const std::unique_ptr<ZrDbPolyline> near(static_cast<ZrDbPolyline*>(polyline.clone()));
    std::vector<ZrGePoint2d>& points = data(near.get()).points;
    // A copy, as the loop changes the very point it was read from.
    const ZrGeVector2d way = points.empty() ? ZrGeVector2d() : points[0].asVector();
    for (ZrGePoint2d& point : points)
        point -= way;
    return std::unique_ptr<ZrGeCurve3d>(near->toGeCurve());
}

Status ZrDbPolyline::getArea(double& area) const
{
    // The shift stays within the plane, so it leaves the area alone. Straight polylines have no
    // arcs to part and are spared the clone.
    const std::unique_ptr<ZrGeCurve3d> shape =
        isBent() ? shapeNearOrigin(*this) : std::unique_ptr<ZrGeCurve3d>(toGeCurve());
    // A polyline without vertices has no shape; it answers 0 and counts as a success.
    area = shape ? zr::enclosedArea(*shape, ZrGePlane(ZrGePoint3d(), normal())) : 0;
    return Zorv::eOk;
}

// As an entity

bool ZrDbPolyline::subWorldDraw(ZrGiWorldDraw* draw)
{
    draw->geometry().pline(*this);
    return true;
}

// The tips that the edges of wide segments make where they meet.
static void addTips(const ZrDbImpPolyline& all, ZrDbExtents& extents)
{
    const std::size_t count = all.count(), segments = all.segments();
    const auto sideAt = [&](std::size_t segment, double turned) { // half the angle of an arc from its chord
        const ZrGeVector2d way = all.points[(segment + 1) % count] - all.points[segment];
        // Twice the arc tangent of the bulge is half the sweep, added for the direction at the end
        // of an arc and taken off for that at its start. For a half circle over a chord along x
        // these are 90 and -90 degrees.
        const double angle = std::atan2(way.y, way.x) + turned * 2 * std::atan(all.bulges.at(segment));
        return ZrGeVector2d(-std::sin(angle), std::cos(angle));
    };
    const ZrGeMatrix3d toWorld = all.toWorld();
    std::vector<std::size_t> sides; // a corner that is there twice shows no direction
    for (std::size_t i = 0; i < segments; ++i)
        if (!all.points[i].isEqualTo(all.points[all.next(i)]))
            sides.push_back(i);
    // The first side of an open polyline has no neighbour before it, so the corners begin with the
    // second; a closed one pairs the first side with the last.
    for (std::size_t at = all.closed ? 0 : 1; at < sides.size(); ++at) {
        const std::size_t i = sides[at], before = sides[(at + sides.size() - 1) % sides.size()];
        const double width = all.widthsAt(i).start;
        ZrGeVector2d tip;
        if (!zr::edgesMeet(all.widthsAt(before).end, width, sideAt(before, 1), sideAt(i, -1), tip))
            continue;
        // Both edges of the band have a tip at a corner, on opposite sides of the vertex, and the
        // box takes in both without asking which is the outer one.
        for (const double half : {-width / 2, width / 2}) {
            const ZrGePoint2d place = all.points[i] + tip * half;
            extents.grow(toWorld * ZrGePoint3d(place.x, place.y, 0));
        }
    }
}

Status ZrDbPolyline::subGetGeomExtents(ZrDbExtents& extents) const
{
    const Data& all = data(this);
    const Status status = ZrDbCurve::subGetGeomExtents(extents);
    // As long as no vertex has widths of its own the constant width holds. Otherwise the widest
    // place counts for the whole, so the box may be larger than the shape but not smaller on that
    // account.
    double widest = all.widths.isUsual() ? all.constantWidth : 0;
    for (std::size_t i = 0; i < all.segments() && !all.widths.isUsual(); ++i)
        widest = std::max({widest, all.widthsAt(i).start, all.widthsAt(i).end});
    if (status != Zorv::eOk || !(widest > 0))
        return status;
    const ZrGeVector3d normal = this->normal();
    // How far a disc across the normal, as wide as the polyline, reaches along an axis. With the
    // normal along z that is half the width in x and y and nothing in z. The maximum keeps
    // rounding from putting a negative number under the root.
    const auto reach = [&](double across) {
        return std::sqrt(std::max(0.0, 1 - across * across)) * widest / 2;
    };
    const ZrGeVector3d side(reach(normal.x), reach(normal.y), reach(normal.z));
    extents = ZrDbExtents(extents.minPoint() - side, extents.maxPoint() + side);
    // Comes after the widening, because at a sharp corner the edges meet further out than half the
    // width.
    addTips(all, extents);
    return Zorv::eOk;
}

Status ZrDbPolyline::subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const
{
    return zr::answerPlane(ZrGePlane(ZrGePoint3d() + normal() * elevation(), normal()), plane, planarity);
}

Status ZrDbPolyline::subTransformBy(const ZrGeMatrix3d& matrix)
{
    Data& all = data(this);
    const bool round = zr::keepsCirclesRound(matrix, normal());
    // Uneven scaling would turn arcs into ellipses and make a width depend on direction, neither
    // of which a light polyline can hold. Straight ones without width may still be stretched.
    if (!round && (isBent() || hasWidth()))
        return Zorv::eNotApplicable;
    // This and the matrix below describe the old plane, so they have to be taken before the normal
    // is transformed.
    const double factor = (matrix * normal().perpVector()).length();
    const ZrGeMatrix3d toWorld = matrix * all.toWorld();
    bool mirrored = false;
    if (!all.extruded.transformBy(matrix, mirrored))
        return Zorv::eNotApplicable;
    // Leads from coordinates in the old plane straight to those in the new one. The old origin, at
    // the old elevation, lands at the new elevation.
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(normal()) * toWorld;
    all.elevation = (toPlane * ZrGePoint3d()).z;
    all.constantWidth *= factor;
    for (std::size_t i = 0; i < all.count(); ++i) {
        const ZrGePoint3d point = toPlane * ZrGePoint3d(all.points[i].x, all.points[i].y, 0);
        all.points[i] = {point.x, point.y};
        if (mirrored)
            all.bulges.set(i, 0 - all.bulges.at(i), all.count()); // never -0: the same file after redo
        const Data::Widths old = all.widths.at(i);
        // Defaults are skipped so that they go on following the constant width, which has been
        // scaled above. A negative width isn't a length and stays -1, while with a factor of 2
        // widths of 1 and 3 become 2 and 6.
        if (!(old == Data::Widths()))
            all.widths.set(i, {old.start < 0 ? -1 : old.start * factor, old.end < 0 ? -1 : old.end * factor},
                           all.count());
    }
    return Zorv::eOk;
}

Status ZrDbPolyline::subGetEdges(bool extended, std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const
{
    const Data& all = data(this);
    for (std::size_t i = 0; i < all.segments(); ++i)
        edges.emplace_back(all.segment(i));
    if (!extended || all.closed || edges.empty())
        return Zorv::eOk;
    // A straight end goes on as a ray that starts at the outer vertex and leads away from the
    // polyline, so it doesn't cover the segment again. An arc gives its extended copy.
    const auto goOn = [&](const ZrGeCurve3d& end, bool atStart) -> ZrGeCurve3d* {
        const auto* const line = dynamic_cast<const ZrGeLineSeg3d*>(&end);
        if (!line)
            return end.extendedCopy();
        return new ZrGeRay3d(atStart ? end.startPoint() : end.endPoint(),
                             atStart ? -line->givenDirection() : line->givenDirection());
    };
    // Both are made before either is stored, since after the first push the last edge would no
    // longer be the last segment.
    std::unique_ptr<ZrGeCurve3d> before(goOn(*edges.front(), true)), after(goOn(*edges.back(), false));
    edges.push_back(std::move(after)); // beside the last one, as the other beside the first
    edges.push_back(std::move(before));
    return Zorv::eOk;
}

int ZrDbPolyline::subEdgeCount() const
{
    return static_cast<int>(data(this).segments());
}

long long ZrDbPolyline::subMarkerOfEdge(int edge) const
{
    const int own = data(this).identifiers.at(static_cast<std::size_t>(edge));
    // Zero stands for no identifier; the edge then answers with its number counted from 1.
    return own ? own : edge + 1;
}

Status ZrDbPolyline::subExplode(ZrArray<void*>& pieces) const
{
    const Data& all = data(this);
    for (std::size_t i = 0; i < all.segments(); ++i) {
        // Segments of no length are dropped unless that would leave nothing: if none before it
        // gave a piece, the last is kept. This looks at the caller's list, which therefore has to
        // arrive empty.
        const bool isRest = i + 1 == all.segments() && pieces.isEmpty(); // of what is a mere dot
        if (all.points[i].isEqualTo(all.points[all.next(i)]) && !isRest)
            continue;
        const std::unique_ptr<ZrGeCurve3d> segment(all.segment(i));
        ZrDbCurve* piece = nullptr;
        if (const auto* const arc = dynamic_cast<const ZrGeCircArc3d*>(segment.get())) {
            const bool forwards = all.bulges.at(i) > 0;
            const double start =
                ZrDbBulgeArc(all.points[i], all.points[all.next(i)], all.bulges.at(i)).startAngle;
            // The range of the arc starts at 0, so its end is the sweep. An arc entity runs
            // counter-clockwise, so a clockwise segment swaps its angles: one that starts at 90
            // degrees and sweeps 90 becomes an arc from 0 to 90.
            const double other = start + (forwards ? arc->endAng() : -arc->endAng());
            auto* const made = new ZrDbArc(arc->center(), normal(), arc->radius(), forwards ? start : other,
                                           forwards ? other : start);
            made->setThickness(thickness());
            piece = made;
        } else {
            auto* const made = new ZrDbLine(segment->startPoint(), segment->endPoint());
            made->setNormal(normal());
            made->setThickness(thickness());
            piece = made;
        }
        piece->setPropertiesFrom(this);
        pieces.append(piece);
    }
    return Zorv::eOk;
}

// Grips: the vertices, then the middles of the segments.

Status ZrDbPolyline::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>&, ZrArray<int>&) const
{
    // The order fixes the indices that come back when grips are moved: an open polyline of three
    // vertices has grips 0 to 2 on them and 3 and 4 on the middles.
    subGetStretchPoints(points);
    for (std::size_t i = 0; i < data(this).segments(); ++i) {
        ZrGePoint3d middle;
        pointAt(static_cast<double>(i) + 0.5, middle);
        points.append(middle);
    }
    return Zorv::eOk;
}

Status ZrDbPolyline::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    Data& all = data(this);
    const int count = static_cast<int>(all.count());
    ZrArray<int> vertices;
    std::map<std::size_t, ZrGePoint2d> middles; // of arcs, where they go
    // Sorts the grips before anything moves, so an index past the last grip changes nothing. The
    // middle of a straight segment stands for both its ends, and a vertex reached in several ways
    // is listed once so that it moves once.
    for (const int index : indices) {
        if (index < count) {
            if (!vertices.contains(index))
                vertices.append(index);
            continue;
        }
        const auto segment = static_cast<std::size_t>(index - count);
        if (segment >= all.segments())
            return Zorv::eBadIndex;
        if (segType(static_cast<unsigned>(segment)) == kCurved) {
            ZrGePoint3d middle;
            // Where the middle of the arc has to go is worked out from the old shape, as the
            // vertices may move as well.
            pointAt(static_cast<double>(segment) + 0.5, middle);
            middles.emplace(segment, all.planePoint(middle + offset));
            continue;
        }
        for (const int end : {static_cast<int>(segment), static_cast<int>(all.next(segment))})
            if (!vertices.contains(end))
                vertices.append(end);
    }
    // Vertices first: the new bulge is that of the arc through the dragged middle and the ends
    // where they now stand. Where no such arc exists the old bulge stays and the call reports it,
    // though the rest has moved.
    Status status = subMoveStretchPointsAt(vertices, offset);
    for (const auto& [segment, middle] : middles)
        if (const auto bulge = bulgeThrough(all.points[segment], middle, all.points[all.next(segment)]))
            all.bulges.set(segment, *bulge, all.count());
        else
            status = Zorv::eBadArgument;
    return status;
}

Status ZrDbPolyline::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    for (std::size_t i = 0; i < data(this).count(); ++i)
        points.append(data(this).worldPoint(i));
    return Zorv::eOk;
}

Status ZrDbPolyline::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    Data& all = data(this);
    // In the plane of the polyline x and y move vertices, and z is the part that would lift them
    // out of it.
    const ZrGeVector3d inPlane = ZrGeMatrix3d::worldToPlane(normal()) * offset;
    for (const int index : indices) {
        if (index < 0 || index >= static_cast<int>(all.count()))
            return Zorv::eBadIndex;
        all.points[static_cast<std::size_t>(index)] += ZrGeVector2d(inPlane.x, inPlane.y);
    }
    // Compares counts, so an index must not be listed twice. Moved by 5 along the normal, four
    // vertices out of four raise the elevation by 5; three of them stay where they are.
    if (indices.length() == static_cast<int>(all.count()))
        all.elevation += inPlane.z; // the whole leaves its plane, one vertex can't
    return Zorv::eOk;
}

Status ZrDbPolyline::subGetOsnapPoints(int mode, long long marker, const ZrGePoint3d& pick,
                                       const ZrGePoint3d& last, const ZrGeMatrix3d& view,
                                       ZrArray<ZrGePoint3d>& points, ZrArray<int>& geometryIds,
                                       const ZrGeMatrix3d& insertion) const
{
    if (mode != zr::SnapGeometricCentre)
        return ZrDbEntity::subGetOsnapPoints(mode, marker, pick, last, view, points, geometryIds, insertion);
    const Data& all = data(this);
    const Region region(all);
    // An open polyline has no such centre. Neither has a figure whose loops cancel out, like an
    // even figure of eight, where the division below would fail. Both succeed without adding a
    // point.
    if (!all.closed || region.area == 0)
        return Zorv::eOk;
    // The moment counts from the first vertex, which is added back: a unit square that starts at
    // (10, 10) has its centre at (10.5, 10.5). Going clockwise turns the sign of both area and
    // moment, so the quotient stays the same.
    const ZrGePoint2d centre = all.points[0] + region.moment / region.area;
    points.append(all.toWorld() * ZrGePoint3d(centre.x, centre.y, 0));
    return Zorv::eOk;
}
