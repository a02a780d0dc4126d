/*
 * Computes the fitted vertices of 2D and 3D polylines and polygon meshes, and takes them away
 * again. A spline fit marks the existing vertices as the frame, works out points from their
 * positions and appends these as further vertices. A curve fit instead puts a joint into each 2D
 * segment that has a length and makes two arcs of it. Both drop an earlier fit first and set the
 * owner's type last. fitAgain keeps the vertices of a spline and moves them to suit a changed
 * frame, but makes new ones for arcs or for a mesh whose density no longer matches.
 */
#include "database/polylines/fitting.h"

#include <algorithm>
#include <cmath>

#include "database/polylines/flat_polyline_data.h"
#include "database/polylines/vertex_edit.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpSpline.h"
#include "database/ZrDbPolygonMesh.h"
#include "geometry/nurbs.h"

using Status = Zorv::ErrorStatus;

zr::SplineSettings::SplineSettings(const ZrDbEntity* entity)
{
    constexpr int quadratic = 5;
    const ZrDbDatabase* const own = entity->database();
    const ZrDbDatabase* const drawing = own ? own : zrdbHostApplicationServices()->workingDatabase();
    // With no drawing to ask, degree and segments keep their initial values.
    if (!drawing)
        return;
    degree = drawing->splinetype() == quadratic ? 2 : 3;
    // The sign is dropped and zero becomes one: -8 gives 8 segments, 0 gives 1.
    segments = std::max(1, std::abs(int{drawing->splinesegs()}));
}

std::vector<ZrGePoint3d> zr::splineAlong(const std::vector<ZrGePoint3d>& frame, bool closed, int degree,
                                         int segments)
{
    // A closed frame has one more span, back to its start, but needs no extra end point. Four
    // frame points at 8 segments give 3 * 8 + 1 = 25 points when open and 4 * 8 = 32 when closed.
    const int spans = static_cast<int>(frame.size()) - (closed ? 0 : 1);
    return splinePoints(frame, closed, degree, spans * segments + (closed ? 0 : 1));
}

std::vector<ZrGePoint3d> zr::splinePoints(const std::vector<ZrGePoint3d>& frame, bool closed, int degree,
                                          int count)
{
    const int points = static_cast<int>(frame.size());
    // Degree 0 asks for the highest one possible. A spline of degree n needs n + 1 points, so a
    // cubic over three points becomes quadratic. Fewer than two points end below 1, and the frame
    // itself is the answer, whatever count was asked for.
    degree = std::min({degree > 0 ? degree : points - 1, points - 1, ZrGeNurbCurve3d::highestDegree});
    if (degree < 1 || count < 2)
        return frame;
    const ZrGeNurbCurve3d curve = ZrDbImpSpline::evenSpline(degree, frame, {}, closed);
    const ZrGeInterval range = curve.interval();
    std::vector<ZrGePoint3d> result;
    // An open curve is divided by count - 1 so that the last point falls on its end. A closed one
    // is divided by count, as its end is its start: four points lie at 0, 1/4, 1/2 and 3/4 of the
    // range.
    for (int i = 0; i < count; ++i)
        result.push_back(
            curve.evalPoint(range.lowerBound() + range.length() * i / (closed ? count : count - 1)));
    return result;
}

template <class Vertex> void zr::dropFit(Parts& parts)
{
    // Runs backwards, so that a removal does not shift the parts still to be visited. The
    // comparison rests on the order of the enumerators: whatever ranks from kSplineFit upwards
    // goes, and the vertices that remain, frame ones included, become kOwn.
    for (std::size_t i = parts.count(); i-- > 0;)
        if (const Vertex* const vertex = Vertex::cast(parts.at(i));
            vertex && vertex->vertexType() >= ZrDbVertex::kSplineFit)
            parts.remove(i);
    changeEach<Vertex>(parts, [](Vertex& vertex) { vertex.setVertexType(ZrDbVertex::kOwn); });
}

// The frame of a spline that is about to be made; what was fitted before goes.
template <class Vertex> static std::vector<ZrGePoint3d> makeFrame(zr::Parts& parts)
{
    // Old fitted points must go before the walk, or they would become part of the new frame. The
    // 3D splineFit relies on this, as it does not call straighten() itself.
    zr::dropFit<Vertex>(parts);
    std::vector<ZrGePoint3d> frame;
    zr::changeEach<Vertex>(parts, [&](Vertex& vertex) {
        frame.push_back(vertex.position());
        vertex.setVertexType(ZrDbVertex::kFrame);
    });
    return frame;
}

template <class Vertex> static void appendFitted(zr::Parts& parts, ZrDbEntity* owner, Vertex* vertex)
{
    vertex->setVertexType(ZrDbVertex::kSplineFit);
    zr::appendLoose(parts, owner, vertex);
}

static zr::VertexOwnerData& data(const ZrDbEntity* owner)
{
    // The cast is unchecked: the owner must be one of the classes whose data derives from
    // VertexOwnerData.
    return static_cast<zr::VertexOwnerData&>(*owner->imp());
}

// 2D

// Of each segment, also where a joint was fitted into its middle.
static std::vector<double> endWidths(const zr::Parts& parts)
{
    std::vector<double> widths;
    zr::forEachDrawn<ZrDb2dVertex>(parts, [&](const ZrDb2dVertex& vertex) {
        // A joint begins no new entry but overwrites the one of its segment. A segment going from
        // width 2 to 4 was split into 2 to 3 and 3 to 4; its entry is first 3, then 4, the end
        // width it had before the split.
        if (vertex.vertexType() != ZrDbVertex::kCurveFit || widths.empty())
            widths.push_back(0);
        widths.back() = vertex.endWidth();
    });
    return widths;
}

Status ZrDb2dPolyline::straighten()
{
    if (const Status status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    zr::Parts& parts = data(this).vertices;
    // Has to be read while the joints are still there. Only arcs need it: splineFit leaves the
    // widths of the frame vertices alone, while curveFit changes the end widths.
    const std::vector<double> widths = data(this).type == kArcs ? endWidths(parts) : std::vector<double>();
    data(this).type = kNoFit;
    zr::dropFit<ZrDb2dVertex>(parts);
    std::size_t segment = 0;
    // With the joints gone, the vertices match the collected widths one to one. Bulges become 0
    // whatever the type was, so arcs of a polyline that was never fitted are straightened too.
    return zr::changeEach<ZrDb2dVertex>(parts, [&](ZrDb2dVertex& vertex) {
        vertex.setBulge(0);
        if (segment < widths.size())
            vertex.setEndWidth(widths[segment++]);
    });
}

Status ZrDb2dPolyline::splineFit()
{
    const zr::SplineSettings settings(this);
    return splineFit(settings.degree == 2 ? kQuadratic : kCubic, settings.segments);
}

// Of the first segment where it begins, and of the last one where it ends.
static std::pair<double, double> outerWidths(const zr::Parts& parts, bool closed)
{
    std::vector<const ZrDb2dVertex*> vertices;
    zr::forEachDrawn<ZrDb2dVertex>(parts, [&](const ZrDb2dVertex& vertex) { vertices.push_back(&vertex); });
    // The last vertex of an open polyline starts no segment, so with four vertices the final width
    // is that of the third, or of the fourth when closed. A single vertex counts as a segment of
    // its own.
    const std::size_t segments = vertices.size() - (closed || vertices.size() < 2 ? 0 : 1);
    return segments ? std::pair(vertices[0]->startWidth(), vertices[segments - 1]->endWidth())
                    : std::pair(0.0, 0.0);
}

Status ZrDb2dPolyline::splineFit(Fit type, int segments)
{
    if (type != kQuadratic && type != kCubic)
        return Zorv::eBadArgument;
    if (const Status status = straighten(); status != Zorv::eOk)
        return status;
    zr::Parts& parts = data(this).vertices;
    // Read after straighten(), which restores the widths of the segments, and before makeFrame
    // turns the drawn vertices into frame ones.
    const auto [from, to] = outerWidths(parts, isClosed());
    const std::vector<ZrGePoint3d> frame = makeFrame<ZrDb2dVertex>(parts);
    const auto fitted = zr::splineAlong(frame, isClosed(), type == kQuadratic ? 2 : 3,
                                        segments > 0 ? segments : zr::SplineSettings(this).segments);
    // The width goes evenly from the start to the end.
    const double step = (to - from) / static_cast<double>(fitted.size());
    // Each vertex ends at the width with which the next one starts, so the outline has no steps.
    // Without any points the step is no valid number, but the loop does not run and nothing uses
    // it.
    for (std::size_t i = 0; i < fitted.size(); ++i) {
        const double width = from + step * static_cast<double>(i);
        appendFitted(parts, this, new ZrDb2dVertex(fitted[i], 0, width, width + step));
    }
    data(this).type = type;
    return Zorv::eOk;
}

namespace
{

ZrGeVector2d flat(const ZrGeVector3d& v)
{
    return {v.x, v.y};
}

// The directions in which a curve of arcs passes its vertices.
class Directions
{
public:
    // Only a reference to the list is kept, so the list must outlive this object and keep its
    // order.
    Directions(const std::vector<ZrDb2dVertex*>& vertices, bool closed)
        : m_vertices(vertices), m_closed(closed)
    {
    }

    // A tangent stored at the vertex wins, then the circle through both neighbours. The end of an
    // open polyline has one neighbour and is derived from the direction there.
    ZrGeVector2d at(std::size_t i) const
    {
        if (m_vertices[i]->hasTangent())
            return {std::cos(m_vertices[i]->tangent()), std::sin(m_vertices[i]->tangent())};
        const std::size_t before = beside(i, -1), after = beside(i, 1);
        if (before != i && after != i)
            return round(before, i, after);
        // At an open end one arc reaches to the next vertex.
        const std::size_t next = before == i ? after : before;
        const ZrGeVector2d chord = between(i, next).normal();
        // If the neighbour has nothing beyond it and no tangent, the segment is straight. This
        // also ends the recursion: past this point at(next) finds either a tangent or two
        // neighbours. At the last vertex the chord points backwards, hence the sign.
        if (beside(next, before == i ? 1 : -1) == next && !m_vertices[next]->hasTangent())
            return before == i ? chord : -chord;
        const ZrGeVector2d there = at(next);
        // Mirrors the neighbour's direction in the chord, since an arc makes the same angle with
        // its chord at both ends. For chord (1, 0) and direction (0.6, 0.8) the result is (0.6,
        // -0.8). A chord pointing the other way gives the same, so it needs no sign.
        return chord * (2 * there.dotProduct(chord)) - there;
    }

private:
    // The next vertex in another place, or the same one at an open end: others' polylines have corners twice.
    std::size_t beside(std::size_t i, int step) const
    {
        const std::size_t count = m_vertices.size(), end = step > 0 ? count - 1 : 0;
        for (std::size_t at = i; m_closed || at != end;) {
            // Adding count - 1 steps back by one without going below zero: with four vertices, 0
            // leads to 3. Coming round to i again means that all vertices of a closed polyline
            // share one place.
            at = (at + (step > 0 ? 1 : count - 1)) % count;
            if (at == i || !between(i, at).isZeroLength())
                return at;
        }
        return i;
    }
    ZrGeVector2d between(std::size_t i, std::size_t j) const
    {
        return flat(m_vertices[j]->position() - m_vertices[i]->position());
    }
    // Of the circle through three vertices at the middle one.
    ZrGeVector2d round(std::size_t before, std::size_t i, std::size_t after) const
    {
        const ZrGeVector2d u = between(before, i), v = between(i, after);
        // Each chord is weighted by the squared length of the other, so the tangent leans towards
        // the shorter one. For u = (2, 0) and v = (0, 1) this gives (2, 4), which is square to the
        // radius at that corner.
        const ZrGeVector2d along = u * v.lengthSqrd() + v * u.lengthSqrd();
        // Where the line turns back, the circle would come from behind, and be endless without any corner.
        if (along.dotProduct(u) <= 0)
            return across(u, v);
        // The same test for the outgoing chord: u = (1, 0) and v = (-2, 1) give (3, 1), which
        // points against v, so the direction square to v on the side of u is taken, (1, 2) before
        // normalising.
        return along.dotProduct(v) <= 0 ? across(v, u) : along.normal();
    }
    static ZrGeVector2d across(const ZrGeVector2d& chord, const ZrGeVector2d& towards)
    {
        // On an exact turn back the product is 0 and the left side is taken, so both corners of a
        // closed polyline with two vertices turn the same way and it becomes a circle.
        const ZrGeVector2d left = chord.perpVector().normal();
        return left.dotProduct(towards) < 0 ? -left : left;
    }

    const std::vector<ZrDb2dVertex*>& m_vertices;
    bool m_closed;
};

// Two arcs that leave one point and reach another in given directions.
struct ArcPair {
    ArcPair(ZrGeVector2d way, ZrGeVector2d leaving, ZrGeVector2d reaching)
    {
        // Both arcs get tangent legs of one length, reach, which solves a quadratic equation. For
        // way (2, 0), leaving (0, 1) and reaching (0, -1), spread is 4, along 0 and length 4, so
        // reach is 1 and the joint (1, 1): a half circle made of two quarters.
        const double spread = 2 * (1 - leaving.dotProduct(reaching)),
                     along = way.dotProduct(leaving + reaching);
        const double length = way.lengthSqrd();
        // Nearly equal directions make the quadratic term vanish, and dividing by spread would
        // fail, so the linear equation is solved instead. If along is 0 as well, reach is infinite
        // and the joint goes to the middle of the way.
        const double reach = spread > 1e-12 ? (std::sqrt(along * along + spread * length) - along) / spread
                                            : length / (2 * along);
        joint = std::isfinite(reach) ? (way + (leaving - reaching) * reach) / 2 : way / 2;
        firstBulge = bulge(leaving, joint);
        secondBulge = bulge(way - joint, reaching);
    }

    static double bulge(ZrGeVector2d from, ZrGeVector2d to) // half the angle of the arc lies between them
    {
        // A bulge is the tangent of a quarter of the arc's angle, so half of the angle between
        // direction and chord is used. A quarter circle has 45 degrees there and tan(22.5) = 0.414
        // as its bulge, negative when it runs clockwise.
        return std::tan(std::atan2(from.crossProduct(to), from.dotProduct(to)) / 2);
    }

    ZrGeVector2d joint; // from the first point
    double firstBulge, secondBulge;
};

} // namespace

Status ZrDb2dPolyline::curveFit()
{
    if (const Status status = straighten(); status != Zorv::eOk)
        return status;
    zr::Parts& parts = data(this).vertices;
    std::vector<ZrDb2dVertex*> vertices;
    zr::forEachDrawn<ZrDb2dVertex>(parts, [&](ZrDb2dVertex& vertex) { vertices.push_back(&vertex); });
    if (vertices.size() < 2)
        return Zorv::eNotApplicable;
    const Directions directions(vertices, isClosed());
    const std::size_t segments = vertices.size() - (isClosed() ? 0 : 1);
    std::size_t place = 0; // among the parts
    for (std::size_t i = 0; i < segments; ++i) {
        ZrDb2dVertex* const from = vertices[i];
        // The parts already hold the joints of earlier segments and may hold things that are not
        // drawn, so the index in vertices is no index here. Both lists have the same order, so the
        // search never needs to go back.
        while (parts.at(place) != from)
            ++place;
        const std::size_t next = (i + 1) % vertices.size();
        const ZrGeVector3d way = vertices[next]->position() - from->position();
        // Two vertices in one place have no chord to build arcs on. They get no joint, and the
        // bulge stays 0 from straighten().
        if (way.isZeroLength())
            continue;
        const ArcPair arcs(flat(way), directions.at(i), directions.at(next));
        ZrDbObjectPointer<ZrDb2dVertex> open;
        // In a drawing the vertex has to be open for writing before it is changed; the pointer
        // holds it open until the end of this pass. Outside one, it is changed directly.
        if (database() && open.open(from->objectId(), ZrDb::kForWrite) != Zorv::eOk)
            return open.openStatus();
        const double middle = (from->startWidth() + from->endWidth()) / 2;
        // Takes over the second arc and the old end width, so it must be made before setEndWidth
        // below replaces that width. A segment from 2 to 4 becomes 2 to 3 and 3 to 4.
        auto* const joint = new ZrDb2dVertex(from->position() + ZrGeVector3d(arcs.joint.x, arcs.joint.y, 0),
                                             arcs.secondBulge, middle, from->endWidth());
        joint->setVertexType(ZrDbVertex::kCurveFit);
        from->setBulge(arcs.firstBulge);
        from->setEndWidth(middle);
        parts.insert(this, place + 1, joint);
        joint->close();
    }
    data(this).type = kArcs;
    return Zorv::eOk;
}

// In space

Status ZrDb3dPolyline::straighten()
{
    if (const Status status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    data(this).type = kNoFit;
    zr::dropFit<ZrDb3dPolylineVertex>(data(this).vertices);
    return Zorv::eOk;
}

Status ZrDb3dPolyline::splineFit()
{
    const zr::SplineSettings settings(this);
    return splineFit(settings.degree == 2 ? kQuadratic : kCubic, settings.segments);
}

Status ZrDb3dPolyline::splineFit(Fit type, int segments)
{
    if (type != kQuadratic && type != kCubic)
        return Zorv::eBadArgument;
    if (const Status status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    zr::Parts& parts = data(this).vertices;
    const std::vector<ZrGePoint3d> frame = makeFrame<ZrDb3dPolylineVertex>(parts);
    for (const ZrGePoint3d& point :
         zr::splineAlong(frame, isClosed(), type == kQuadratic ? 2 : 3,
                         segments > 0 ? segments : zr::SplineSettings(this).segments))
        appendFitted(parts, this, new ZrDb3dPolylineVertex(point));
    data(this).type = type;
    return Zorv::eOk;
}

// Surfaces: first along the rows of the frame, then across them.

Status ZrDbPolygonMesh::straighten()
{
    if (const Status status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    data(this).type = kNoFit;
    zr::dropFit<ZrDbPolygonMeshVertex>(data(this).vertices);
    return Zorv::eOk;
}

Status ZrDbPolygonMesh::surfaceFit()
{
    // An unfitted mesh gets a cubic surface; a fitted one keeps its type.
    return surfaceFit(polyMeshType() == kNoFit ? kCubic : polyMeshType(), mSurfaceDensity(),
                      nSurfaceDensity());
}

// Row by row. Empty: the frame lacks vertices.
static std::vector<ZrGePoint3d> surfacePoints(const ZrDbPolygonMesh& mesh,
                                              const std::vector<ZrGePoint3d>& frame,
                                              ZrDbPolygonMesh::Fit type, int mDensity, int nDensity)
{
    const auto rows = static_cast<std::size_t>(mesh.mSize()),
               columns = static_cast<std::size_t>(mesh.nSize());
    // The sizes are those of the frame, not of the fitted surface. The row slices below rely on
    // this check, as they would otherwise read past the end of the frame.
    if (frame.size() != rows * columns || rows < 2 || columns < 2)
        return {};
    // Any other type passes 0, with which splinePoints takes the highest degree that a row or
    // column allows.
    const int degree = type == ZrDbPolygonMesh::kQuadratic ? 2 : type == ZrDbPolygonMesh::kCubic ? 3 : 0;
    std::vector<std::vector<ZrGePoint3d>> along; // each row with as many points as it shall have
    for (std::size_t row = 0; row < rows; ++row) {
        const auto first = frame.begin() + static_cast<std::ptrdiff_t>(row * columns);
        along.push_back(zr::splinePoints({first, first + mesh.nSize()}, mesh.isNClosed(), degree, nDensity));
    }
    std::vector<std::vector<ZrGePoint3d>> across;
    // The columns run through the points already fitted along the rows. A frame of 4 by 5 with
    // densities 6 and 10 gives 4 rows of 10, then 10 columns of 6, and in the end 60 points in 6
    // rows.
    for (std::size_t column = 0; column < along[0].size(); ++column) {
        std::vector<ZrGePoint3d> points;
        for (const auto& row : along)
            points.push_back(row[column]);
        across.push_back(zr::splinePoints(points, mesh.isMClosed(), degree, mDensity));
    }
    std::vector<ZrGePoint3d> all;
    for (std::size_t row = 0; row < across[0].size(); ++row)
        for (const auto& column : across)
            all.push_back(column[row]);
    return all;
}

Status ZrDbPolygonMesh::surfaceFit(Fit type, int mDensity, int nDensity)
{
    if (type == kNoFit || mDensity < 2 || nDensity < 2 || mDensity > mostVertices || nDensity > mostVertices)
        return Zorv::eBadArgument;
    if (const Status status = straighten(); status != Zorv::eOk)
        return status;
    zr::Parts& parts = data(this).vertices;
    const std::vector<ZrGePoint3d> points =
        surfacePoints(*this, makeFrame<ZrDbPolygonMeshVertex>(parts), type, mDensity, nDensity);
    if (points.empty())
        return Zorv::eNotApplicable;
    for (const ZrGePoint3d& point : points)
        appendFitted(parts, this, new ZrDbPolygonMeshVertex(point));
    // Stored along with the points made for them, because moveSurface compares their product with
    // the number of drawn vertices.
    setMSurfaceDensity(mDensity);
    setNSurfaceDensity(nDensity);
    data(this).type = type;
    return Zorv::eOk;
}

// Again

// Its vertices stay, as programs may know them. `pointsAlong` answers so many points for a frame.
template <class Vertex, class PointsAlong>
static Status moveFitted(const zr::Parts& parts, const PointsAlong& pointsAlong)
{
    std::vector<ZrGePoint3d> frame;
    int count = 0;
    // Counts whatever is not frame, so the new places are computed for the vertices that exist and
    // not for the current settings of the drawing.
    for (std::size_t i = 0; i < parts.count(); ++i)
        if (const Vertex* const vertex = Vertex::cast(parts.at(i)); vertex)
            vertex->vertexType() == ZrDbVertex::kFrame ? frame.push_back(vertex->position())
                                                       : static_cast<void>(++count);
    const std::vector<ZrGePoint3d> places = pointsAlong(frame, count);
    auto next = places.begin();
    return zr::changeEach<Vertex>(parts, [&](Vertex& vertex) {
        // If fewer places come back than there are vertices, as when the frame is too small for a
        // spline, the remaining ones stay where they are.
        if (vertex.vertexType() != ZrDbVertex::kFrame && next != places.end())
            vertex.setPosition(*next++);
    });
}

template <class Vertex> static Status moveCurve(const zr::Parts& parts, bool closed, int degree)
{
    return moveFitted<Vertex>(parts, [&](const std::vector<ZrGePoint3d>& frame, int count) {
        return zr::splinePoints(frame, closed, degree, count);
    });
}

static Status moveSurface(ZrDbPolygonMesh& mesh)
{
    const int rows = mesh.mSurfaceDensity(), columns = mesh.nSurfaceDensity();
    int count = 0;
    zr::forEachDrawn<ZrDbPolygonMeshVertex>(data(&mesh).vertices, [&](const auto&) { ++count; });
    // With other densities the old vertices cannot be matched to the new points, so all fitted
    // ones are replaced. Otherwise they keep their identity and just move.
    if (count != rows * columns) // it shall become finer or coarser
        return mesh.surfaceFit();
    return moveFitted<ZrDbPolygonMeshVertex>(
        data(&mesh).vertices, [&](const std::vector<ZrGePoint3d>& frame, int) {
            return surfacePoints(mesh, frame, mesh.polyMeshType(), rows, columns);
        });
}

Status zr::fitAgain(ZrDbEntity& owner)
{
    if (const Status status = owner.assertWriteEnabled(); status != Zorv::eOk)
        return status;
    if (auto* const mesh = ZrDbPolygonMesh::cast(&owner))
        return moveSurface(*mesh);
    if (auto* const flat = ZrDb2dPolyline::cast(&owner)) {
        // Arcs are rebuilt with new joints, as curveFit straightens first. An unfitted polyline
        // has no frame vertices, so moveCurve gets an empty frame and moves nothing.
        const ZrDb2dPolyline::Fit type = flat->polyType();
        return type == ZrDb2dPolyline::kArcs
                   ? flat->curveFit()
                   : moveCurve<ZrDb2dVertex>(data(flat).vertices, flat->isClosed(),
                                             type == ZrDb2dPolyline::kQuadratic ? 2 : 3);
    }
    const auto* const inSpace = ZrDb3dPolyline::cast(&owner);
    return inSpace
               ? moveCurve<ZrDb3dPolylineVertex>(data(inSpace).vertices, inSpace->isClosed(),
                                                 inSpace->polyType() == ZrDb3dPolyline::kQuadratic ? 2 : 3)
               : Zorv::eNotApplicable;
}
