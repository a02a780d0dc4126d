/*
 * Keeps a polyline in space as a list of vertex objects with a fit type and a closed flag, and
 * answers curve queries, edits and drawing from them. drawnPoints turns the vertices into plain
 * points, and toGeCurve makes a curve of those with parameter n at point n, which part and
 * subExplode walk along. A fitted polyline holds both its frame and the points computed from it,
 * so an edit either treats both alike or drops the fitted ones and fits again.
 */
#include "database/ZrDb3dPolyline.h"

#include <algorithm>
#include <cmath>

#include "database/curves/curve_pieces.h"
#include "database/entity/setters.h"
#include "database/held_fields.h"
#include "database/polylines/flat_polyline_data.h"
#include "database/polylines/vertex_edit.h"
#include "database/ZrDbLine.h"
#include "geometry/nurbs.h"
#include "geometry/rounding.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrDb3dPolyline, L"ZrDbCurve", zrrxInstantiateClass<ZrDb3dPolyline>, 0, L"POLYLINE")

using Status = Zorv::ErrorStatus;

namespace
{
struct Data : zr::VertexOwnerData {
    // Serves reading and writing alike, so the flags are packed before the call and unpacked after
    // it. The low two bits hold the type and 16 the closed flag: type 2 on a closed polyline gives
    // 18, and 18 & 3 is 2 again.
    void fields(zr::Fields& f) override
    {
        ZrDbImpEntity::fields(f);
        auto flags = static_cast<std::uint8_t>(type | (closed ? 16 : 0));
        f(0, flags);
        type = flags & 3;
        closed = flags & 16;
        f.whole(vertices);
    }
};
} // namespace

static Data& data(const ZrDb3dPolyline* polyline)
{
    return static_cast<Data&>(*polyline->imp());
}

ZrDb3dPolyline::ZrDb3dPolyline() : ZrDbCurve(new Data) {}
ZrDb3dPolyline::ZrDb3dPolyline(Fit type, const ZrArray<ZrGePoint3d>& points, bool closed) : ZrDb3dPolyline()
{
    // Must precede the fit, as splineFit asks isClosed() for the shape and number of its points.
    data(this).closed = closed;
    for (const ZrGePoint3d& point : points)
        appendVertex(new ZrDb3dPolylineVertex(point));
    if (type != kNoFit)
        splineFit(type, 0);
}

ZrDb3dPolyline::Fit ZrDb3dPolyline::polyType() const
{
    return static_cast<Fit>(data(this).type);
}
bool ZrDb3dPolyline::isClosed() const
{
    return data(this).closed;
}
Status ZrDb3dPolyline::setPolyType(Fit type)
{
    return zr::change(this, type >= kNoFit && type <= kCubic, [&] { data(this).type = type; });
}
Status ZrDb3dPolyline::makeClosed()
{
    return zr::change(this, true, [&] { data(this).closed = true; });
}
Status ZrDb3dPolyline::makeOpen()
{
    return zr::change(this, true, [&] { data(this).closed = false; });
}

// As a curve

static std::vector<ZrGePoint3d> drawnPoints(const ZrDb3dPolyline* polyline)
{
    std::vector<ZrGePoint3d> points;
    zr::forEachDrawn<ZrDb3dPolylineVertex>(data(polyline).vertices, [&](const ZrDb3dPolylineVertex& vertex) {
        points.push_back(vertex.position());
    });
    return points;
}

ZrGeCurve3d* ZrDb3dPolyline::toGeCurve() const
{
    std::vector<ZrGePoint3d> points = drawnPoints(this);
    if (points.empty())
        return nullptr;
    // The first point comes again to make the closing segment, so four points give parameters 0 to
    // 4 when closed, but 0 to 3 when open. A lone point is doubled too, as a curve of one segment
    // without length.
    if (isClosed() || points.size() == 1)
        points.push_back(points.front());
    return new ZrGePolyline3d(std::move(points));
}

Status ZrDb3dPolyline::extend(double param)
{
    const std::vector<ZrGePoint3d> points = drawnPoints(this);
    // Converted before the subtraction, so that no points give -1 and are refused below instead of
    // wrapping round to a huge number.
    const auto segments = static_cast<double>(points.size()) - 1;
    if (isClosed() || segments < 1 || (param >= 0 && param <= segments))
        return Zorv::eBadArgument;
    const bool atStart = param < 0;
    const ZrGePoint3d &end = atStart ? points.front() : points.back(),
                      &before = atStart ? points[1] : points[points.size() - 2];
    // The overshoot counts in lengths of the outermost segment. With three segments, 4.5 lies 1.5
    // beyond the end, so a last segment of length 2 grows by 3; -0.5 lengthens the first segment
    // by half.
    return extend(atStart, end + (end - before) * (atStart ? -param : param - segments));
}

Status ZrDb3dPolyline::extend(bool atStart, const ZrGePoint3d& toPoint)
{
    const std::vector<ZrGePoint3d> points = drawnPoints(this);
    if (isClosed() || points.size() < 2)
        return Zorv::eNotApplicable;
    const ZrGePoint3d &end = atStart ? points.front() : points.back(),
                      &before = atStart ? points[1] : points[points.size() - 2];
    if (end.isEqualTo(toPoint) || !zr::liesAhead(before, end, toPoint))
        return Zorv::eBadArgument;
    if (const Status status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    zr::Parts& vertices = data(this).vertices;
    // The type is read before straighten() resets it. A fitted polyline gains a frame vertex at
    // the new point and is fitted anew; an unfitted one keeps its number of vertices and only has
    // its end moved.
    if (const Fit fit = polyType(); fit != kNoFit) {
        straighten();
        auto* const vertex = new ZrDb3dPolylineVertex(toPoint);
        vertices.insert(this, atStart ? 0 : vertices.count(), vertex);
        if (vertex->database())
            vertex->close();
        return splineFit(fit, 0);
    }
    ZrArray<int> moved;
    moved.append(atStart ? 0 : static_cast<int>(points.size()) - 1);
    return zr::moveDrawn<ZrDb3dPolylineVertex>(vertices, moved, toPoint - end);
}

ZrDbCurve* ZrDb3dPolyline::part(double from, double to) const
{
    constexpr double sliver = 1e-12; // of a segment: rounding, not a piece
    zr::beginAndEndAtVertices(*this, from, to);
    const std::unique_ptr<ZrGeCurve3d> shape(toGeCurve());
    const double whole = shape->interval().upperBound();
    // A piece of a closed polyline may run past the start: with four segments, parameter 5.25 is
    // the point at 1.25.
    const auto at = [&](double param) { return shape->evalPoint(param > whole ? param - whole : param); };
    ZrArray<ZrGePoint3d> points;
    points.append(at(from));
    // Adds the vertices strictly between the two ends: 1.25 to 3.5 gives points at 1.25, 2, 3 and
    // 3.5. The sliver keeps a start a rounding error below 2 from adding vertex 2 a second time.
    for (double vertex = std::floor(from + sliver) + 1; vertex < to - sliver; ++vertex)
        points.append(at(vertex));
    points.append(at(to));
    auto* const piece = new ZrDb3dPolyline(kNoFit, points);
    piece->setPropertiesFrom(this);
    return piece;
}

Status ZrDb3dPolyline::reverseCurve()
{
    if (const Status status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    std::vector<std::pair<ZrGePoint3d, ZrDbVertex::Kind>> old;
    const auto keep = [&](const ZrDbVertex& vertex) {
        old.emplace_back(vertex.position(), vertex.vertexType());
    };
    // All values are copied out first, since writing in the same pass would overwrite those still
    // to be read. The vertex objects keep their places; the type travels with the position, so
    // frame and fitted points stay told apart.
    zr::changeEach<ZrDb3dPolylineVertex>(data(this).vertices, keep);
    return zr::changeEach<ZrDb3dPolylineVertex>(data(this).vertices, [&](ZrDbVertex& vertex) {
        vertex.setPosition(old.back().first);
        vertex.setVertexType(old.back().second);
        old.pop_back();
    });
}

// Filing

// As an entity

bool ZrDb3dPolyline::subWorldDraw(ZrGiWorldDraw* draw)
{
    std::vector<ZrGePoint3d> points = drawnPoints(this);
    if (isClosed() && !points.empty())
        points.push_back(points.front());
    if (points.size() > 1)
        draw->geometry().polyline(static_cast<unsigned>(points.size()), points.data());
    return true;
}

Status ZrDb3dPolyline::subTransformBy(const ZrGeMatrix3d& matrix)
{
    // Frame and fitted vertices are moved alike, which needs no new fit: an affine map takes a
    // spline to the spline of the mapped frame.
    return zr::changeEach<ZrDb3dPolylineVertex>(
        data(this).vertices, [&](ZrDbVertex& vertex) { vertex.setPosition(matrix * vertex.position()); });
}

Status ZrDb3dPolyline::subExplode(ZrArray<void*>& pieces) const
{
    const std::unique_ptr<ZrGeCurve3d> shape(toGeCurve());
    // Without vertices there is no curve, and the result is eOk with no pieces.
    for (double i = 0; shape && i < shape->interval().upperBound(); ++i) {
        auto* const line = new ZrDbLine(shape->evalPoint(i), shape->evalPoint(i + 1));
        line->setPropertiesFrom(this);
        pieces.append(line);
    }
    return Zorv::eOk;
}

Status ZrDb3dPolyline::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    const std::vector<ZrGePoint3d> corners = zr::cornersOfFit<ZrDb3dPolylineVertex>(data(this));
    for (const ZrGePoint3d& point : corners.empty() ? drawnPoints(this) : corners)
        points.append(point);
    return Zorv::eOk;
}
Status ZrDb3dPolyline::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    return zr::stretch<ZrDb3dPolylineVertex>(*this, indices, offset);
}
