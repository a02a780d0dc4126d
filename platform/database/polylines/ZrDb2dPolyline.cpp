/*
 * Keeps a flat polyline as separate vertex objects and answers questions about its curve through a
 * light polyline, which drawnPolyline() builds from them on demand. Area, edges, parts, snap
 * points and drawing are asked of that temporary one. Changes to it don't reach the vertices by
 * themselves: extend() lengthens it and takeEndOf() writes the end back, and growTo() copies from
 * a longer one. reverseCurve() and subTransformBy() rewrite the vertices directly. Vertices lie in
 * the plane of the polyline with z 0, so points of the world have to pass through the matrices of
 * its normal, and the elevation is kept once for the whole.
 */
#include "database/ZrDb2dPolyline.h"

#include <cmath>

#include "database/curves/curve_pieces.h"
#include "database/curves/round_data.h"
#include "database/entity/setters.h"
#include "database/held_fields.h"
#include "database/polylines/flat_polyline_data.h"
#include "database/polylines/vertex_edit.h"
#include "database/ZrDbImpPolyline.h"
#include "database/ZrDbPolyline.h"
#include "geometry/curves3d.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrDb2dPolyline, L"ZrDbCurve", zrrxInstantiateClass<ZrDb2dPolyline>, 0, L"POLYLINE")

using Status = Zorv::ErrorStatus;
using Data = zr::FlatPolylineData;

static Data& data(const ZrDb2dPolyline* polyline)
{
    // The cast holds because the constructor creates this kind of data. It also drops const, so
    // const methods have to take care that they only read.
    return static_cast<Data&>(*polyline->imp());
}

ZrDb2dPolyline::ZrDb2dPolyline() : ZrDbCurve(new Data) {}
ZrDb2dPolyline::ZrDb2dPolyline(Fit type, const ZrArray<ZrGePoint3d>& points, double elevation, bool closed,
                               double startWidth, double endWidth)
    : ZrDb2dPolyline()
{
    setElevation(elevation);
    setNewStartWidth(startWidth);
    setNewEndWidth(endWidth);
    data(this).closed = closed;
    // Only x and y of the points count; their height comes from elevation.
    for (const ZrGePoint3d& point : points)
        appendVertex(new ZrDb2dVertex({point.x, point.y, 0}, 0, startWidth, endWidth));
    // Fitting comes last, when all vertices are there and closed is set.
    if (type == kArcs)
        curveFit();
    else if (type == kQuadratic || type == kCubic)
        splineFit(type, 0);
}

// Settings

ZrDb2dPolyline::Fit ZrDb2dPolyline::polyType() const
{
    return static_cast<Fit>(data(this).type);
}
double ZrDb2dPolyline::elevation() const
{
    return data(this).elevation;
}
double ZrDb2dPolyline::thickness() const
{
    return data(this).extruded.thickness();
}
ZrGeVector3d ZrDb2dPolyline::normal() const
{
    return data(this).extruded.normal();
}
double ZrDb2dPolyline::newStartWidth() const
{
    return data(this).startWidth;
}
double ZrDb2dPolyline::newEndWidth() const
{
    return data(this).endWidth;
}
bool ZrDb2dPolyline::isLinetypeGenerationOn() const
{
    return data(this).plinegen;
}
bool ZrDb2dPolyline::isClosed() const
{
    return data(this).closed;
}
Status ZrDb2dPolyline::setPolyType(Fit type)
{
    // This only notes the type and leaves the vertices alone; the constructor shows how a curve is
    // really fitted.
    return zr::change(this, type >= kNoFit && type <= kCubic, [&] { data(this).type = type; });
}
Status ZrDb2dPolyline::setElevation(double elevation)
{
    return zr::setValue(this, data(this).elevation, elevation);
}
Status ZrDb2dPolyline::setThickness(double thickness)
{
    return zr::setThickness(this, data(this).extruded, thickness);
}
Status ZrDb2dPolyline::setNormal(const ZrGeVector3d& normal)
{
    return zr::setNormal(this, data(this).extruded, normal);
}
Status ZrDb2dPolyline::setNewStartWidth(double width)
{
    // NaN fails this test too. Vertices that exist keep their own widths; this value is for new
    // ones, as in takeEndOf().
    return width >= 0 ? zr::setValue(this, data(this).startWidth, width) : Zorv::eBadArgument;
}
Status ZrDb2dPolyline::setNewEndWidth(double width)
{
    return width >= 0 ? zr::setValue(this, data(this).endWidth, width) : Zorv::eBadArgument;
}
Status ZrDb2dPolyline::setLinetypeGenerationOn()
{
    return zr::change(this, true, [&] { data(this).plinegen = true; });
}
Status ZrDb2dPolyline::setLinetypeGenerationOff()
{
    return zr::change(this, true, [&] { data(this).plinegen = false; });
}
Status ZrDb2dPolyline::makeClosed()
{
    return zr::change(this, true, [&] { data(this).closed = true; });
}
Status ZrDb2dPolyline::makeOpen()
{
    return zr::change(this, true, [&] { data(this).closed = false; });
}

// As a curve: what its light form answers

std::unique_ptr<ZrDbPolyline> ZrDb2dPolyline::drawnPolyline() const
{
    // Built anew at each call and owned by the caller, so it shows the vertices as they are now
    // and may be changed freely.
    const Data& own = data(this);
    auto made = std::make_unique<ZrDbPolyline>(static_cast<unsigned>(own.vertices.count()));
    made->setPropertiesFrom(this);
    made->setNormal(normal());
    made->setThickness(thickness());
    made->setElevation(elevation());
    made->setClosed(isClosed());
    made->setPlinegen(isLinetypeGenerationOn());
    // Vertices of the frame of a fitted curve are left out, so an index in the light form is a
    // count of drawn vertices, not a place in own.vertices.
    zr::forEachDrawn<ZrDb2dVertex>(own.vertices, [&](const ZrDb2dVertex& vertex) {
        const ZrGePoint3d at = vertex.position();
        made->addVertexAt(made->numVerts(), {at.x, at.y}, vertex.bulge(), vertex.startWidth(),
                          vertex.endWidth(), vertex.vertexIdentifier());
    });
    // If all widths are equal, the light form is told so as a whole, besides having them at each
    // vertex.
    if (double width = 0; made->getConstantWidth(width) == Zorv::eOk)
        made->setConstantWidth(width);
    return made;
}

ZrGeCurve3d* ZrDb2dPolyline::toGeCurve() const
{
    return drawnPolyline()->toGeCurve();
}
Status ZrDb2dPolyline::getArea(double& area) const
{
    return drawnPolyline()->getArea(area);
}

// Its vertices keep what they carry beside their place.
ZrDbCurve* ZrDb2dPolyline::part(double from, double to) const
{
    constexpr double sliver = 1e-12; // as the light form counts
    zr::beginAndEndAtVertices(*this, from, to);
    // The light form does the cutting, and the result is converted back to this class. If either
    // step fails, the answer is null.
    const std::unique_ptr<ZrDbCurve> light(drawnPolyline()->part(from, to));
    ZrDb2dPolyline* piece = nullptr;
    if (!light || ZrDbPolyline::cast(light.get())->convertTo(piece, false) != Zorv::eOk)
        return nullptr;
    // drawnPolyline() doesn't pass these two on, so the converted piece can't have them.
    piece->setNewStartWidth(newStartWidth());
    piece->setNewEndWidth(newEndWidth());
    std::vector<const ZrDb2dVertex*> sources;
    zr::forEachDrawn<ZrDb2dVertex>(data(this).vertices,
                                   [&](const ZrDb2dVertex& vertex) { sources.push_back(&vertex); });
    // The first vertex of the piece takes after the last one at or before from: 2.5 gives vertex
    // 2, and 3 less a rounding error still gives 3.
    auto i = static_cast<std::size_t>(from + sliver);
    zr::changeEach<ZrDb2dVertex>(data(piece).vertices, [&](ZrDb2dVertex& vertex) {
        // The remainder lets a piece of a closed polyline run past its start: of 4 vertices, from
        // 3.5 on, the sources are 3, 0, 1 and so forth.
        const ZrDb2dVertex& source = *sources[i++ % sources.size()];
        vertex.setPropertiesFrom(&source);
        vertex.copyXData(&source);
    });
    return piece;
}

Status ZrDb2dPolyline::extend(double param)
{
    // The light copy is lengthened first; if that fails, this polyline hasn't been touched.
    const std::unique_ptr<ZrDbPolyline> longer = drawnPolyline();
    const Status status = longer->extend(param);
    return status == Zorv::eOk ? takeEndOf(*longer, param < 0) : status;
}

Status ZrDb2dPolyline::extend(bool atStart, const ZrGePoint3d& toPoint)
{
    const std::unique_ptr<ZrDbPolyline> longer = drawnPolyline();
    const Status status = longer->extend(atStart, toPoint);
    return status == Zorv::eOk ? takeEndOf(*longer, atStart) : status;
}

Status ZrDb2dPolyline::takeEndOf(const ZrDbPolyline& longer, bool atStart)
{
    // A segment keeps its bulge and widths at its first vertex, so at the far end two vertices
    // matter: of 5, number 4 moves and number 3 describes the last segment. At the start vertex 0
    // is both. There must be at least 2.
    const unsigned count = longer.numVerts(), end = atStart ? 0 : count - 1,
                   segment = atStart ? 0 : count - 2;
    ZrGePoint2d place;
    longer.getPointAt(end, place);
    const ZrGePoint3d position(place.x, place.y, 0);
    // A spline doesn't follow from its drawn vertices but from its frame. So it goes back to the
    // frame, gets the new end as one more frame vertex, and is fitted again with the type read
    // before straightening.
    if (const Fit fit = polyType(); fit == kQuadratic || fit == kCubic) {
        if (const Status status = straighten(); status != Zorv::eOk)
            return status;
        zr::Parts& frame = data(this).vertices;
        auto* const vertex = new ZrDb2dVertex(position, 0, newStartWidth(), newEndWidth());
        frame.insert(this, atStart ? 0 : frame.count(), vertex);
        // In a polyline that belongs to a drawing, the new vertex belongs to it too and has to be
        // closed; elsewhere there is nothing to close.
        if (vertex->database())
            vertex->close();
        return splineFit(fit, 0);
    }
    double bulge = 0, startWidth = 0, endWidth = 0;
    longer.getBulgeAt(segment, bulge);
    longer.getWidthsAt(segment, startWidth, endWidth);
    unsigned number = 0;
    return zr::changeEach<ZrDb2dVertex>(data(this).vertices, [&](ZrDb2dVertex& vertex) {
        // Skipped without counting, so that number agrees with the indices of the light form.
        if (vertex.vertexType() == ZrDbVertex::kFrame)
            return;
        // Both tests see the same number, which rises only in the second; at the start, one vertex
        // passes both.
        if (number == end)
            vertex.setPosition(position);
        if (number++ != segment)
            return;
        vertex.setBulge(bulge);
        vertex.setStartWidth(startWidth);
        vertex.setEndWidth(endWidth);
    });
}

Status ZrDb2dPolyline::growTo(const ZrDbPolyline& longer, unsigned before)
{
    // A fitted curve is straightened first, as the new vertices are to be plain ones. Without a
    // fit, it only has to be open for writing.
    if (const Status status = polyType() == kNoFit ? assertWriteEnabled() : straighten(); status != Zorv::eOk)
        return status;
    zr::Parts& vertices = data(this).vertices;
    // Counted after straightening, which can change the number.
    const auto own = vertices.count();
    // Old vertices keep their identity and end up at before and after it. With 3 of them, before 2
    // and 7 in longer, new ones go in at 0, 1, 5 and 6. Going upwards, each index is already right
    // when its turn comes. longer needs at least before + own vertices.
    for (unsigned i = 0; i < longer.numVerts(); ++i)
        if (i < before || i >= before + own) {
            auto* const vertex = new ZrDb2dVertex;
            vertices.insert(this, i, vertex);
            if (vertex->database())
                vertex->close();
        }
    unsigned i = 0;
    // Old and new vertices alike take their values from longer, so the old ones may move as well.
    const Status status = zr::changeEach<ZrDb2dVertex>(vertices, [&](ZrDb2dVertex& vertex) {
        ZrGePoint2d place;
        double bulge = 0, startWidth = 0, endWidth = 0;
        longer.getPointAt(i, place);
        longer.getBulgeAt(i, bulge);
        longer.getWidthsAt(i++, startWidth, endWidth);
        vertex.setPosition({place.x, place.y, 0});
        vertex.setBulge(bulge);
        vertex.setStartWidth(startWidth);
        vertex.setEndWidth(endWidth);
    });
    // An open longer one doesn't open this polyline; it stays as it was.
    return status == Zorv::eOk && longer.isClosed() ? makeClosed() : status;
}

Status ZrDb2dPolyline::reverseCurve()
{
    if (const Status status = assertWriteEnabled(); status != Zorv::eOk)
        return status;
    // The values change places, the vertices stay: others know them by their ids.
    struct Values {
        ZrGePoint3d position;
        ZrDbVertex::Kind kind;
        double bulge, startWidth, endWidth, tangent;
        bool usesTangent;
        int identifier;
    };
    std::vector<Values> old;
    // All values are gathered before the first is written, since the second pass overwrites
    // vertices whose values are still needed further on.
    zr::changeEach<ZrDb2dVertex>(data(this).vertices, [&](ZrDb2dVertex& vertex) {
        const zr::FlatVertexData& v = zr::dataOf(&vertex);
        old.push_back(
            {v.position, v.kind, v.bulge, v.startWidth, v.endWidth, v.tangent, v.usesTangent, v.identifier});
    });
    const std::size_t count = old.size();
    std::size_t i = 0;
    return zr::changeEach<ZrDb2dVertex>(data(this).vertices, [&](ZrDb2dVertex& vertex) {
        // Points swap end for end, but a segment belongs to the vertex it starts from, so its
        // values come from one further back. Of 4 vertices, the new first one takes point 3 and
        // segment 2, the next point 2 and segment 1; the last takes point 0 and segment 3, the
        // closing one.
        const Values &point = old[count - 1 - i], &segment = old[(2 * count - 2 - i) % count];
        ++i;
        vertex.setPosition(point.position);
        vertex.setVertexType(point.kind);
        // The curve passes here the other way, so its tangent turns by half a circle.
        vertex.setTangent(point.tangent + zr::fullTurn / 2);
        point.usesTangent ? vertex.useTangent() : vertex.dropTangent();
        vertex.setVertexIdentifier(point.identifier);
        // Seen from the other end, an arc bends to the other side, and the width at its end is the
        // one at its start.
        vertex.setBulge(-segment.bulge);
        vertex.setStartWidth(segment.endWidth);
        vertex.setEndWidth(segment.startWidth);
    });
}

// Filing

void zr::FlatPolylineData::fields(Fields& f)
{
    ZrDbImpEntity::fields(f);
    // The same code reads and writes: flags is packed before the call and unpacked after it, which
    // changes nothing when writing. 51, which is 32 + 16 + 3, means type 3, closed, with plinegen
    // on. The order of the calls is the order of the stored values and has to stay.
    auto flags = static_cast<std::uint8_t>(type | (closed ? 16 : 0) | (plinegen ? 32 : 0));
    f(0, flags);
    type = flags & 3;
    closed = flags & 16;
    plinegen = flags & 32;
    f(0, elevation);
    f(0, startWidth);
    f(0, endWidth);
    f(39, extruded);
    f.whole(vertices);
}

// As an entity

bool ZrDb2dPolyline::subWorldDraw(ZrGiWorldDraw* draw)
{
    draw->geometry().pline(*drawnPolyline());
    return true;
}

Status ZrDb2dPolyline::subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const
{
    return drawnPolyline()->getPlane(plane, planarity);
}

Status ZrDb2dPolyline::subTransformBy(const ZrGeMatrix3d& matrix)
{
    Data& own = data(this);
    const auto drawn = drawnPolyline();
    // Arcs would turn into parts of ellipses, and widths would differ with the direction; neither
    // can be held here. Straight lines without width pass.
    if (!zr::keepsCirclesRound(matrix, normal()) && (drawn->isBent() || drawn->hasWidth()))
        return Zorv::eNotApplicable;
    // How much a length in the plane grows, measured before the normal changes; the widths are
    // multiplied by it.
    const double factor = (matrix * normal().perpVector()).length();
    // This one needs the old normal and toPlane below the new one, so the call of transformBy()
    // has to stay between them. Together they lead from places in the old plane to places in the
    // new.
    const ZrGeMatrix3d toWorld = matrix * ZrGeMatrix3d::planeToWorld(normal());
    bool mirrored = false;
    if (!own.extruded.transformBy(matrix, mirrored))
        return Zorv::eNotApplicable;
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(normal()) * toWorld;
    // The old value is kept, as the vertices below still need it after own.elevation has changed.
    const double elevation = own.elevation;
    own.elevation = (toPlane * ZrGePoint3d(0, 0, elevation)).z;
    own.startWidth *= factor;
    own.endWidth *= factor;
    return zr::changeEach<ZrDb2dVertex>(own.vertices, [&](ZrDb2dVertex& vertex) {
        const ZrGePoint3d old = vertex.position(), point = toPlane * ZrGePoint3d(old.x, old.y, elevation);
        // The tangent is an angle in the plane, so it goes through the matrix as a direction and
        // is measured again.
        const ZrGeVector3d tangent =
            toPlane * ZrGeVector3d(std::cos(vertex.tangent()), std::sin(vertex.tangent()), 0);
        vertex.setPosition({point.x, point.y, 0});
        // A bulge is a ratio and doesn't grow with the scale; a mirror only changes its side.
        vertex.setBulge(mirrored ? -vertex.bulge() : vertex.bulge());
        vertex.setStartWidth(vertex.startWidth() * factor);
        vertex.setEndWidth(vertex.endWidth() * factor);
        vertex.setTangent(ZrGeVector2d(tangent.x, tangent.y).angle());
    });
}

Status ZrDb2dPolyline::subGetEdges(bool extended, std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const
{
    return drawnPolyline()->getEdges(edges, extended);
}
Status ZrDb2dPolyline::subGetOsnapPoints(int mode, long long marker, const ZrGePoint3d& pick,
                                         const ZrGePoint3d& last, const ZrGeMatrix3d& view,
                                         ZrArray<ZrGePoint3d>& points, ZrArray<int>& geometryIds,
                                         const ZrGeMatrix3d& insertion) const
{
    return drawnPolyline()->getOsnapPoints(mode, marker, pick, last, view, points, geometryIds, insertion);
}
Status ZrDb2dPolyline::subExplode(ZrArray<void*>& pieces) const
{
    // The pieces are those of the drawn curve, so a fitted one breaks up along its fit and not
    // along its frame.
    return drawnPolyline()->explode(pieces);
}

Status ZrDb2dPolyline::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    // A fitted curve is stretched by the corners it was made from. Without such corners, the light
    // form gives the points.
    const std::vector<ZrGePoint3d> corners = zr::cornersOfFit<ZrDb2dVertex>(data(this));
    const ZrGeMatrix3d toWorld = ZrGeMatrix3d::planeToWorld(normal());
    for (const ZrGePoint3d& corner : corners)
        points.append(toWorld * ZrGePoint3d(corner.x, corner.y, elevation()));
    return corners.empty() ? drawnPolyline()->getStretchPoints(points) : Zorv::eOk;
}

Status ZrDb2dPolyline::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    const ZrGeVector3d inPlane = ZrGeMatrix3d::worldToPlane(normal()) * offset;
    ZrArray<ZrGePoint3d> all;
    subGetStretchPoints(all);
    // Raising all points by 5 along the normal raises the elevation by 5; with fewer of them, that
    // part of the offset is lost and they move within the plane. Only the number is compared, so
    // each index should come once.
    if (indices.length() == all.length())
        data(this).elevation += inPlane.z; // the whole leaves its plane, one vertex can't
    return zr::stretch<ZrDb2dVertex>(*this, indices, {inPlane.x, inPlane.y, 0});
}
