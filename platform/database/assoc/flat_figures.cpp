/*
 * Turns entities into flat lists of coordinates and radii within a plane, and writes such lists
 * back into them. flatNumbers and setFlatNumbers walk each kind of entity in the same order, and
 * flatElement tells at which index of that list an edge or object has its points and radius, so a
 * change of order in one needs the same change in the other two. Writer and Reader do the step
 * between world points and plane coordinates. edgeAfterChange stands apart: it compares two lists
 * of polyline corners to find an edge again after the corners have changed.
 */
#include "database/assoc/flat_figures.h"

#include <algorithm>
#include <cmath>

#include "database/ZrDbArc.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPoint.h"
#include "database/ZrDbPolyline.h"
#include "geometry/matrices.h"

namespace zr
{

// For an object whose numbers follow `places` others in a longer list. A circle {centre 0, radius
// 2} moved by 4 becomes {centre 4, radius 6}, while its start and end stay -1, because -1 means
// absent and must not turn into an index.
FlatElement FlatElement::movedBy(int places) const
{
    const auto moved = [=](int place) { return place < 0 ? place : place + places; };
    return {moved(start), moved(end), moved(centre), moved(radius)};
}

ZrGePoint3d fromPlane(const ZrGePlane& plane, double x, double y)
{
    return plane.pointOnPlane() + plane.xAxis() * x + plane.yAxis() * y;
}

namespace
{
// Numbers of an object, one after the other. Heights over the plane stay as they are.
class Writer
{
public:
    explicit Writer(const ZrGePlane& plane) : m_plane(plane) {}

    void add(const ZrGePoint3d& point)
    {
        const ZrGeVector3d way = point - m_plane.pointOnPlane();
        numbers.insert(numbers.end(), {way.dotProduct(m_plane.xAxis()), way.dotProduct(m_plane.yAxis())});
    }

    std::vector<double> numbers;

private:
    const ZrGePlane& m_plane;
};

class Reader
{
public:
    Reader(const ZrGePlane& plane, const std::vector<double>& numbers)
        : m_plane(plane), m_next(numbers.data())
    {
    }

    // Nothing checks for the end of the list: it must hold as many numbers as the entity takes, in
    // the order of flatNumbers.
    double number() { return *m_next++; }
    ZrGePoint3d point(const ZrGePoint3d& before)
    {
        // Two declarators are evaluated from left to right, so x is read first. As two arguments
        // of one call their order would be open.
        const double x = number(), y = number();
        // The list has no heights, so the point takes over the height that `before` has over the
        // plane.
        return fromPlane(m_plane, x, y) + m_plane.normal() * m_plane.signedDistanceTo(before);
    }

private:
    const ZrGePlane& m_plane;
    const double* m_next;
};

bool liesFlat(const ZrDbCurve& curve, const ZrGePlane& plane)
{
    ZrGePlane own;
    ZrDb::Planarity planarity{};
    // A line alone fits many planes, so its direction is tested instead. It may lie above the
    // plane, as long as it runs parallel to it.
    if (const auto* const line = ZrDbLine::cast(&curve))
        return plane.normal().isPerpendicularTo(line->endPoint() - line->startPoint());
    return curve.getPlane(own, planarity) == Zorv::eOk && planarity == ZrDb::kPlanar &&
           own.isParallelTo(plane);
}

double angleOf(const ZrDbArc& arc, const ZrGePoint3d& point)
{
    // Angles count in the arc's own coordinate system and around its present centre, so the centre
    // has to be set before this is asked.
    const ZrGeVector3d way = ZrGeMatrix3d::worldToPlane(arc.normal()) * (point - arc.center());
    return std::atan2(way.y, way.x);
}
} // namespace

std::vector<double> flatNumbers(const ZrDbEntity& entity, const ZrGePlane& plane)
{
    Writer writer(plane);
    if (const auto* const point = ZrDbPoint::cast(&entity))
        writer.add(point->position());
    const auto* const curve = ZrDbCurve::cast(&entity);
    // A point is no curve and leaves here with its two numbers; whatever else isn't a flat curve
    // leaves with none.
    if (!curve || !liesFlat(*curve, plane))
        return writer.numbers;
    if (const auto* const line = ZrDbLine::cast(curve)) {
        writer.add(line->startPoint());
        writer.add(line->endPoint());
    } else if (const auto* const arc = ZrDbArc::cast(curve)) {
        ZrGePoint3d start, end;
        arc->getStartPoint(start);
        arc->getEndPoint(end);
        writer.add(start);
        writer.add(end);
        writer.add(arc->center());
        // Last of seven: start at 0, end at 2, centre at 4, radius at 6, as flatElement says.
        writer.numbers.push_back(arc->radius());
    } else if (const auto* const circle = ZrDbCircle::cast(curve)) {
        writer.add(circle->center());
        writer.numbers.push_back(circle->radius());
    } else if (const auto* const polyline = ZrDbPolyline::cast(curve)) {
        ZrGePoint3d vertex;
        // Two numbers for each corner. Bulges aren't among them.
        for (unsigned i = 0; i < polyline->numVerts(); ++i)
            if (polyline->getPointAt(i, vertex) == Zorv::eOk)
                writer.add(vertex);
    }
    return writer.numbers;
}

static Zorv::ErrorStatus setArc(ZrDbArc& arc, Reader& from)
{
    ZrGePoint3d before;
    arc.getStartPoint(before);
    // Read in the order in which flatNumbers wrote them. One height does for all three, as an arc
    // that gave numbers lies parallel to the plane.
    const ZrGePoint3d start = from.point(before), end = from.point(before), centre = from.point(before);
    // The radius comes first because it can be refused, and then the arc is still as it was.
    const Zorv::ErrorStatus status = arc.setRadius(from.number());
    if (status != Zorv::eOk)
        return status;
    arc.setCenter(centre);
    // Both angles are measured from the new centre, so they come after setCenter. The arc keeps
    // just the directions of start and end; their distance from the centre is the radius.
    arc.setStartAngle(angleOf(arc, start));
    return arc.setEndAngle(angleOf(arc, end));
}

static Zorv::ErrorStatus setVertices(ZrDbPolyline& polyline, Reader& from)
{
    // setPointAt wants two coordinates in the polyline's own system, so each corner goes from the
    // plane to the world and from there into that system. On a failure the corners before it keep
    // their new places.
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(polyline.normal());
    Zorv::ErrorStatus status = Zorv::eOk;
    for (unsigned i = 0; i < polyline.numVerts() && status == Zorv::eOk; ++i) {
        ZrGePoint3d before;
        polyline.getPointAt(i, before);
        const ZrGePoint3d vertex = toPlane * from.point(before);
        status = polyline.setPointAt(i, {vertex.x, vertex.y});
    }
    return status;
}

Zorv::ErrorStatus setFlatNumbers(ZrDbEntity& entity, const ZrGePlane& plane,
                                 const std::vector<double>& numbers)
{
    Reader reader(plane, numbers);
    if (auto* const point = ZrDbPoint::cast(&entity))
        return point->setPosition(reader.point(point->position()));
    if (auto* const line = ZrDbLine::cast(&entity)) {
        // Read before the end point, since the list has the start first, but set last: if the end
        // is refused, the start isn't touched.
        const ZrGePoint3d start = reader.point(line->startPoint());
        const Zorv::ErrorStatus status = line->setEndPoint(reader.point(line->endPoint()));
        return status == Zorv::eOk ? line->setStartPoint(start) : status;
    }
    if (auto* const circle = ZrDbCircle::cast(&entity)) {
        const ZrGePoint3d centre = reader.point(circle->center());
        // As with arcs, a refused radius leaves the centre where it was.
        const Zorv::ErrorStatus status = circle->setRadius(reader.number());
        return status == Zorv::eOk ? circle->setCenter(centre) : status;
    }
    if (auto* const arc = ZrDbArc::cast(&entity))
        return setArc(*arc, reader);
    auto* const polyline = ZrDbPolyline::cast(&entity);
    return polyline ? setVertices(*polyline, reader) : Zorv::eNotApplicable;
}

FlatElement flatElement(const ZrDbEntity& entity, int edge)
{
    if (ZrDbPoint::cast(&entity))
        return {.start = 0};
    if (ZrDbCircle::cast(&entity))
        return {.centre = 0, .radius = 2};
    if (ZrDbArc::cast(&entity))
        return {0, 2, 4, 6};
    const auto* const polyline = ZrDbPolyline::cast(&entity);
    // What is neither point, circle, arc nor polyline is taken for a line.
    if (!polyline)
        return {.start = 0, .end = 2};
    const int vertices = static_cast<int>(polyline->numVerts());
    const int edges = polyline->isClosed() ? vertices : vertices - 1;
    if (edge < 1 || edge > edges)
        return {};
    // Edges count from 1. In a closed polyline of 4 corners edge 4 starts at index 6 and ends at
    // 0, by the remainder; in an open one there are 3 edges, and edge 4 has no element.
    return {.start = 2 * (edge - 1), .end = 2 * (edge % vertices)};
}

// Straight ones: how far the second one reaches along the first, below 0 if it runs the other way.
static double sharedLength(const ZrGePoint2d& from, const ZrGePoint2d& to, const ZrGePoint2d& otherFrom,
                           const ZrGePoint2d& otherTo)
{
    constexpr double near = 1e-9;
    const ZrGeVector2d way = to - from;
    const double length = way.length();
    if (length < near)
        return 0;
    const auto place = [&](const ZrGePoint2d& point) { return way.dotProduct(point - from) / length; };
    const auto distance = [&](const ZrGePoint2d& point) {
        const ZrGeVector2d aside = point - from;
        return std::abs(way.x * aside.y - way.y * aside.x) / length;
    };
    // Both ends have to lie on the endless line through the first edge. The tolerance grows with
    // the length, as rounding does.
    if (distance(otherFrom) > near * (1 + length) || distance(otherTo) > near * (1 + length))
        return 0;
    const double start = place(otherFrom), end = place(otherTo);
    // Overlap of two intervals along the first edge. With length 10 and the other running from 12
    // to 4 it is min(10, 12) - max(0, 4) = 6, and the answer is -6 as it runs backwards. Apart
    // from each other they give less than 0, which becomes 0.
    const double shared = std::min(length, std::max(start, end)) - std::max(0.0, std::min(start, end));
    return shared > near ? (start < end ? shared : -shared) : 0;
}

int edgeAfterChange(const std::vector<double>& before, const std::vector<double>& now, int edge)
{
    const auto corner = [](const std::vector<double>& numbers, std::size_t index) {
        // The remainder leads from the last corner back to the first, for the closing edge.
        const std::size_t at = 2 * (index % (numbers.size() / 2));
        return ZrGePoint2d(numbers[at], numbers[at + 1]);
    };
    if (edge < 1 || before.size() < 4 || now.size() < 4)
        return 0;
    const auto old = static_cast<std::size_t>(edge);
    int found = 0;
    double most = 0;
    for (std::size_t i = 1; i <= now.size() / 2; ++i) {
        // The new edge with the longest shared piece wins, the earlier one if two are equal. If
        // (0,0) (10,0) (10,5) gets a corner at (4,0), old edge 1 shares 4 with new edge 1 and 6
        // with new edge 2, so the answer is 2.
        const double shared =
            sharedLength(corner(before, old - 1), corner(before, old), corner(now, i - 1), corner(now, i));
        if (std::abs(shared) > most) {
            most = std::abs(shared);
            found = shared > 0 ? static_cast<int>(i) : -static_cast<int>(i);
        }
    }
    return found;
}

} // namespace zr
