/*
 * Keeps a polyline as a list of vertices in its own plane, where it can be cut, given corners,
 * reversed and joined before writeTo puts it back into a drawing object. A vertex carries the
 * bulge and widths of the segment that begins at it, so a segment has the index of its first
 * vertex, and inserting or erasing vertices shifts the segments behind them. An arc's circle is
 * known only from its two end points and its bulge; edits therefore work out the new bulge before
 * they move a point. Shapes from different planes have to go through layInto before their vertices
 * can be mixed.
 */
#include "trimming/private/PolylineShape.h"

#include <algorithm>
#include <cmath>

#include "database/ZrDbArc.h"
#include "database/ZrDbLine.h"
#include "geometry/bulges.h"
#include "geometry/curves3d.h"

namespace
{
// A bulge is the tangent of a quarter of the sweep: a half circle gives tan(45°) = 1, and a
// clockwise one gives -1.
double bulgeOfSweep(double sweep)
{
    return std::tan(sweep / 4);
}
} // namespace

PolylineShape::PolylineShape(const ZrDbPolyline& polyline)
    : vertices(polyline.numVerts()), isClosed(polyline.isClosed()), m_normal(polyline.normal()),
      m_elevation(polyline.elevation())
{
    double width = 0;
    const bool isEven = polyline.getConstantWidth(width) == Zorv::eOk;
    for (unsigned i = 0; i < polyline.numVerts(); ++i) {
        Vertex& vertex = vertices[i];
        polyline.getPointAt(i, vertex.point);
        polyline.getBulgeAt(i, vertex.bulge);
        polyline.getWidthsAt(i, vertex.startWidth, vertex.endWidth);
        polyline.getVertexIdentifierAt(i, vertex.identifier);
        if (isEven)
            vertex.startWidth = vertex.endWidth = width;
    }
    // Many are closed by a last vertex on the first.
    if (!isClosed && count() > 2 && vertices.front().point.isEqualTo(vertices.back().point)) {
        // In an open outline the last vertex begins no segment, so nothing is lost with it; the
        // segment that led there now ends at the first vertex.
        vertices.pop_back();
        isClosed = true;
    }
    dropUsedUpSegments(); // others name the first corner of closed ones once more, too
}

PolylineShape::PolylineShape(const ZrDbCurve& curve, const PolylineShape& plane)
    : m_normal(plane.m_normal), m_elevation(plane.m_elevation)
{
    ZrGePoint3d start, end;
    curve.getStartPoint(start);
    curve.getEndPoint(end);
    // Whatever is not an arc becomes the straight segment between its ends.
    vertices = {{inPlane(start)}, {inPlane(end)}};
    // The sweep is counted about the arc's own normal, so its sign turns when that normal looks
    // away from the one of the plane.
    if (const auto* const arc = ZrDbArc::cast(&curve))
        vertices[0].bulge =
            bulgeOfSweep(arc->normal().dotProduct(m_normal) > 0 ? arc->sweepAngle() : -arc->sweepAngle());
}

// Dimensions know the sides of an outline by their numbers: it begins where it did, if that corner is left.
std::size_t PolylineShape::beginningLike(const ZrDbPolyline& before) const
{
    ZrGePoint2d start;
    if (!isClosed || !before.isClosed() || before.getPointAt(0, start) != Zorv::eOk)
        return 0;
    const auto found =
        std::ranges::find_if(vertices, [&](const Vertex& each) { return each.point.isEqualTo(start); });
    return found == vertices.end() ? 0 : static_cast<std::size_t>(found - vertices.begin());
}

Zorv::ErrorStatus PolylineShape::writeTo(ZrDbPolyline& polyline) const
{
    // Must be asked before the reset, as it compares with the old first corner.
    const std::size_t first = beginningLike(polyline);
    Zorv::ErrorStatus status = polyline.reset(false, 0);
    // With four vertices and first = 2 they are written in the order 2, 3, 0, 1. A failure ends
    // the loop and is returned, and the polyline keeps what was added until then.
    for (unsigned i = 0; i < vertices.size() && status == Zorv::eOk; ++i) {
        const Vertex& each = vertices[(first + i) % vertices.size()];
        status =
            polyline.addVertexAt(i, each.point, each.bulge, each.startWidth, each.endWidth, each.identifier);
    }
    return status == Zorv::eOk ? polyline.setClosed(isClosed) : status;
}

ZrGePoint2d PolylineShape::inPlane(const ZrGePoint3d& place) const
{
    // The height above the plane is dropped here; inSpace puts m_elevation in its place.
    const ZrGePoint3d local = ZrGeMatrix3d::worldToPlane(m_normal) * place;
    return {local.x, local.y};
}

ZrGePoint3d PolylineShape::inSpace(const ZrGePoint2d& place) const
{
    return ZrGeMatrix3d::planeToWorld(m_normal) * ZrGePoint3d(place.x, place.y, m_elevation);
}

bool PolylineShape::isArc(int segment) const
{
    return std::abs(vertices[static_cast<std::size_t>(segment)].bulge) >= leastBulge;
}

std::unique_ptr<ZrDbCurve> PolylineShape::segment(int index) const
{
    const Vertex &from = vertices[static_cast<std::size_t>(index)],
                 &to = vertices[static_cast<std::size_t>(next(index))];
    // A segment without length has no curve, so callers must expect null.
    if (from.point.isEqualTo(to.point))
        return nullptr;
    if (!isArc(index))
        return std::make_unique<ZrDbLine>(inSpace(from.point), inSpace(to.point));
    double centre[3], radius = 0, start = 0, end = 0;
    const double p[] = {from.point.x, from.point.y, 0}, q[] = {to.point.x, to.point.y, 0};
    bulge_to_arc(p, q, from.bulge, centre, radius, start, end);
    return std::make_unique<ZrDbArc>(inSpace({centre[0], centre[1]}), m_normal, radius, start, end);
}

int PolylineShape::segmentAt(const ZrGePoint3d& place) const
{
    // Stays 0 when no segment can be measured.
    int nearest = 0;
    double least = INFINITY;
    for (int i = 0; i < segments(); ++i) {
        ZrGePoint3d closest;
        const auto curve = segment(i);
        if (curve && curve->getClosestPointTo(place, closest) == Zorv::eOk &&
            closest.distanceTo(place) < least) {
            least = closest.distanceTo(place);
            nearest = i;
        }
    }
    return nearest;
}

// The bulge between two points of the segment's circle, turning the same way as the segment.
double PolylineShape::partOfBulge(int segment, const ZrGePoint2d& from, const ZrGePoint2d& to) const
{
    const Vertex &first = vertices[static_cast<std::size_t>(segment)],
                 &last = vertices[static_cast<std::size_t>(next(segment))];
    // A piece without length gets no bulge, so that it counts as straight and dropUsedUpSegments
    // judges it by the wider tolerance.
    if (!isArc(segment) || from.isEqualTo(to))
        return 0;
    double centre[3], radius = 0, start = 0, end = 0;
    const double p[] = {first.point.x, first.point.y, 0}, q[] = {last.point.x, last.point.y, 0};
    bulge_to_arc(p, q, first.bulge, centre, radius, start, end);
    const auto angle = [&](const ZrGePoint2d& at) { return std::atan2(at.y - centre[1], at.x - centre[0]); };
    // The difference may come out the wrong way round, because atan2 jumps at 180°: from 170° to
    // -170° it is -340°, and a positive bulge makes that 20°.
    double sweep = std::fmod(angle(to) - angle(from), 2 * M_PI);
    if (first.bulge > 0 && sweep < 0)
        sweep += 2 * M_PI;
    if (first.bulge < 0 && sweep > 0)
        sweep -= 2 * M_PI;
    return bulgeOfSweep(sweep);
}

void PolylineShape::endSegment(int segment, const ZrGePoint2d& place)
{
    Vertex& from = vertices[static_cast<std::size_t>(segment)];
    // The bulge comes first: partOfBulge finds the circle from the old end point, which the next
    // line overwrites.
    from.bulge = partOfBulge(segment, from.point, place);
    vertices[static_cast<std::size_t>(next(segment))].point = place;
}

void PolylineShape::beginSegment(int segment, const ZrGePoint2d& place)
{
    Vertex& from = vertices[static_cast<std::size_t>(segment)];
    // Here too the old start point is needed for the circle until the bulge is known.
    from.bulge = partOfBulge(segment, place, vertices[static_cast<std::size_t>(next(segment))].point);
    from.point = place;
}

double PolylineShape::bulgeOf(const Corner& corner) const
{
    return bulgeOfSweep(corner.sweepAbout(m_normal));
}

// Ends the first segment and begins the second where the corner touches them, and returns the
// index the second has afterwards. In a closed square with first = 0 and second = 1, vertex 1
// moves to the far end of the arc, the joint goes in before it, and 2 is returned.
int PolylineShape::putCorner(int first, int second, const Corner& corner)
{
    const ZrGePoint2d from = inPlane(corner.ends[0]), to = inPlane(corner.ends[1]);
    Vertex& before = vertices[static_cast<std::size_t>(first)];
    before.bulge = partOfBulge(first, before.point, from); // while its end is still there
    beginSegment(second, to);
    // What lies between, for one an older corner.
    for (int i = next(first); i != second; i = next(first)) {
        vertices.erase(vertices.begin() + i);
        // Indices behind the erased vertex move down by one. With four vertices, first = 3 and
        // second = 1, vertex 0 goes and they become 2 and 0.
        first -= i < first;
        second -= i < second;
    }
    if (corner.isSharp())
        return second;
    Vertex joint{from, bulgeOf(corner)};
    // The arc's width runs from that of the one segment to that of the other, so no step shows at
    // its ends.
    joint.startWidth = vertices[static_cast<std::size_t>(first)].endWidth;
    joint.endWidth = vertices[static_cast<std::size_t>(second)].startWidth;
    vertices.insert(vertices.begin() + first + 1, joint);
    // If the corner lies where a closed outline begins again, the joint goes behind the second
    // segment, whose index then stays.
    return second + (second > first);
}

void PolylineShape::dropUsedUpSegments()
{
    constexpr double nothing = 1e-7, sameEnds = 1e-10; // of an arc, which may be nearly a whole circle
    // Runs backwards, so that erasing doesn't shift what is still to be looked at. The start of
    // the short segment goes and its end stays, which keeps the bulge and widths of the segment
    // that follows. At least two vertices are left.
    for (int i = segments(); i-- > 0 && count() > 2;)
        if (vertices[static_cast<std::size_t>(i)].point.distanceTo(
                vertices[static_cast<std::size_t>(next(i))].point) < (isArc(i) ? sameEnds : nothing))
            vertices.erase(vertices.begin() + i);
}

void PolylineShape::layInto(const PolylineShape& plane)
{
    // Seen from the other side of the plane, a left turn is a right turn.
    const double turns = plane.m_normal.dotProduct(m_normal) > 0 ? 1 : -1;
    for (Vertex& each : vertices) {
        each.point = plane.inPlane(inSpace(each.point));
        each.bulge *= turns;
    }
    // Only after the loop, since inSpace still needs the old plane.
    m_normal = plane.m_normal;
    m_elevation = plane.m_elevation;
}

void PolylineShape::cutAt(int segment, const ZrGePoint3d& place, bool keepsStart)
{
    if (isClosed) {
        // The first corner is repeated at the end, so that the closing side has an end of its own:
        // in a square, segment 3 then runs from vertex 3 to vertex 4.
        vertices.push_back({vertices.front().point});
        isClosed = false;
    }
    if (keepsStart) {
        endSegment(segment, inPlane(place));
        // For segment 1, vertices 0 and 1 stay and the cut end as vertex 2, three in all.
        vertices.resize(static_cast<std::size_t>(segment) + 2);
    } else {
        beginSegment(segment, inPlane(place));
        vertices.erase(vertices.begin(), vertices.begin() + segment);
    }
}

void PolylineShape::reverse()
{
    std::vector<Vertex> turned(vertices.rbegin(), vertices.rend());
    // A, B, C becomes C, B, A, and the segment from C to B is the old one that began at B: for i =
    // 0 the index is 4 % 3 = 1. Start and end widths change places with the ends.
    for (std::size_t i = 0; i < turned.size(); ++i) {
        // The last one is the side that closes the outline, which stays the last.
        const Vertex& segment = vertices[(2 * vertices.size() - 2 - i) % vertices.size()];
        turned[i].bulge = 0 - segment.bulge; // never -0
        turned[i].startWidth = segment.endWidth;
        turned[i].endWidth = segment.startWidth;
    }
    if (!isClosed) // it has no such side, whatever a file says
        turned.back().bulge = 0;
    vertices = std::move(turned);
}

void PolylineShape::append(const PolylineShape& other, const Corner& corner)
{
    // The last vertex begins no segment so far, so it can begin the corner's arc, which ends at
    // the first vertex of the other shape. Vertices are copied as they stand: both shapes must lie
    // in one plane and already end at the corner.
    Vertex& joint = vertices.back();
    joint.bulge = bulgeOf(corner);
    // A lone vertex has no segment before it from which to take a width.
    joint.startWidth = count() > 1 ? vertices[vertices.size() - 2].endWidth : 0;
    joint.endWidth = other.vertices.front().startWidth;
    if (corner.isSharp())
        vertices.pop_back();
    vertices.insert(vertices.end(), other.vertices.begin(), other.vertices.end());
}
