/*
 * Measures edges of polylines and turns single edges into lines or arcs. Plain lengths come
 * straight from the end points and the bulge, while lengths for linetypes and for earclen go
 * through the model transform and, where it applies, through the current viewport. polylength
 * picks the way by the kind of polyline: flat ones are added up by lw_polylength, those in space
 * by a walk over their vertices. Vertices opened on such a walk have to be closed again, except
 * one that is handed to the caller.
 */
#include "modules/geometry/vertex_lengths.h"

#include <cmath>
#include <numbers>
#include <utility>
#include <vector>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/vertex_walk.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "drawcontext/private/ConicArc.h"
#include "geometry/bulges.h"
#include "geometry/classic_transforms.h"
#include "geometry/classic_vectors.h"
#include "regeneration/linetypes.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr double straight = 1e-6; // bulges below that are none
// A real length is never negative, so callers can tell this from a length; they have to test for
// it before adding it to anything.
constexpr double unknown = -1;

bool isBent(double bulge)
{
    return std::abs(bulge) >= straight;
}

// Dropping the depth leaves the length as it appears in the plane of the view. There must be a
// current viewport.
ZrGePoint3d seen(const ZrGePoint3d& world)
{
    const ZrGePoint3d place = GetCurVP()->cvwtd(world);
    return {place.x, place.y, 0};
}

enum class Measure { AsSeen, ForLinetype };

// The transforms can turn a circle into an ellipse, so centre and axes are mapped instead of
// scaling a radius. Without a viewport the length in the world has to do; for linetypes that also
// holds unless they keep their size on the sheet.
ConicArc measured(const ConicArc& arc, Measure measure)
{
    const ZrGeMatrix3d toWorld = toMatrix(mp);
    const ConicArc world = arc.mapped([&](const auto& place) { return toWorld * place; });
    if (!GetCurVP() || (measure == Measure::ForLinetype && !keepsSizeOnSheet()))
        return world;
    const ZrGePoint3d centre = seen(world.centre);
    // An axis is a direction, so it is the difference of two mapped points; mapping it alone would
    // add the shift of the view.
    return {centre, seen(world.centre + world.u) - centre, seen(world.centre + world.v) - centre, arc.start,
            arc.end};
}

ConicArc circularArc(const ZrGePoint3d& centre, double radius, double start, double end)
{
    constexpr double fullTurn = 2 * std::numbers::pi;
    // From 270 to 90 degrees the difference of −180 becomes a sweep of 180. Equal angles give 0,
    // which stands for the full circle here.
    const double sweep = fixangle(end - start);
    return ConicArc::over(centre, ZrGeVector3d::kXAxis * radius, ZrGeVector3d::kYAxis * radius, start,
                          sweep > 0 ? sweep : fullTurn);
}
} // namespace

double vertexEdgeLength(const ZrGePoint3d& from, const ZrGePoint3d& to, double bulge, bool isFlat)
{
    const double chord = std::hypot(to.x - from.x, to.y - from.y);
    // The bulge is the tangent of a quarter of the arc's angle. For a chord of 2 and a bulge of 1
    // this gives 2 · 2 · π/4 = π, the half circle of radius 1. Heights don't count for bent edges,
    // whatever isFlat says.
    if (isBent(bulge))
        return (1 / std::abs(bulge) + std::abs(bulge)) * chord * std::atan(std::abs(bulge));
    return isFlat ? chord : from.distanceTo(to);
}

double dispedglen(const ZrGePoint3d& from, const ZrGePoint3d& to, double bulge)
{
    ZrGePoint3d centre;
    double radius = 0, start = 0, end = 0;
    if (!isBent(bulge) || !bulge_to_arc(from, to, bulge, centre, radius, start, end)) {
        const ZrGeMatrix3d toWorld = toMatrix(mp);
        const ZrGePoint3d first = toWorld * from, last = toWorld * to;
        return keepsSizeOnSheet() && GetCurVP() ? seen(first).distanceTo(seen(last)) : first.distanceTo(last);
    }
    centre.z = from.z;
    return measured(circularArc(centre, radius, start, end), Measure::ForLinetype).length();
}

double earclen(double radius, double start, double end, bool clockwise)
{
    // Clockwise from start to end covers the same points as counter-clockwise from end to start:
    // from 0 to 90 degrees it is 270 degrees long.
    return measured(clockwise ? circularArc({}, radius, end, start) : circularArc({}, radius, start, end),
                    Measure::AsSeen)
        .length();
}

double lw_polylength(bool forLinetype, const ZrDbPolyline& polyline)
{
    // An open polyline has one edge fewer than vertices. The test for 0 keeps the unsigned count
    // from wrapping round to a huge number.
    const unsigned count = polyline.numVerts(), edges = polyline.isClosed() || count == 0 ? count : count - 1;
    double length = 0;
    for (unsigned i = 0; i < edges; ++i) {
        ZrGePoint2d from, to;
        double bulge = 0, startWidth = 0, endWidth = 0;
        polyline.getPointAt(i, from);
        polyline.getPointAt((i + 1) % count, to);
        polyline.getBulgeAt(i, bulge);
        polyline.getWidthsAt(i, startWidth, endWidth);
        const double elevation = polyline.elevation();
        const ZrGePoint3d ends[] = {{from.x, from.y, elevation}, {to.x, to.y, elevation}};
        if (forLinetype && std::abs(startWidth - endWidth) > straight)
            return unknown;
        length += forLinetype ? dispedglen(ends[0], ends[1], bulge)
                              : vertexEdgeLength(ends[0], ends[1], bulge, true);
    }
    return length;
}

namespace
{
double lengthOf(const ZrDb3dPolyline& polyline, bool forLinetype)
{
    ZrDbVertex* vertex = nullptr;
    int hasComeRound = 0, edges = 0;
    double length = 0;
    ZrGePoint3d before;
    const ZrDbEntity* from = &polyline;
    while (getNextVertex(from, vertex, VertexWalk::Round | VertexWalk::Drawn, &hasComeRound) == Zorv::eOk) {
        const ZrGePoint3d place = vertex->position();
        if (from != &polyline) {
            length += forLinetype ? dispedglen(before, place, 0) : before.distanceTo(place);
            // The vertex is needed until the next one has been fetched from it, so it is closed
            // only now. The polyline itself, where the walk starts, belongs to the caller and
            // stays open.
            const_cast<ZrDbEntity*>(from)->close();
            ++edges;
        }
        before = place;
        from = vertex;
        // Back at the first vertex; the closing edge is already counted, and going on would count
        // edges twice.
        if (hasComeRound & 1)
            break;
    }
    if (from != &polyline)
        const_cast<ZrDbEntity*>(from)->close();
    return edges ? length : unknown;
}
} // namespace

double polylength(const ZrDbEntity& polyline, bool forLinetype)
{
    if (const auto* const flat = ZrDb2dPolyline::cast(&polyline)) {
        const std::unique_ptr<ZrDbPolyline> drawn = flat->drawnPolyline();
        return drawn && drawn->numVerts() > 1 ? lw_polylength(forLinetype, *drawn) : unknown;
    }
    const auto* const inSpace = ZrDb3dPolyline::cast(&polyline);
    return inSpace ? lengthOf(*inSpace, forLinetype) : unknown;
}

Zorv::ErrorStatus thisToNextVertexEdge(const ZrDbVertex* vertex, ZrDbVertex** next, ZrGePoint3d& start,
                                       ZrGePoint3d& end, double& bulge)
{
    const auto* const flat = ZrDb2dVertex::cast(vertex);
    if (!flat && !ZrDb3dPolylineVertex::cast(vertex))
        return Zorv::eWrongKind;
    ZrDbVertex* following = nullptr;
    int hasComeRound = 0;
    const auto status =
        getNextVertex(vertex, following, VertexWalk::Round | VertexWalk::Drawn, &hasComeRound);
    if (status != Zorv::eOk)
        return status;
    start = vertex->position();
    end = following->position();
    bulge = flat ? flat->bulge() : 0;
    // On the closing edge next is left as it was, although the result is eOk. A caller that walks
    // on should set it to null before the call, and has to close what it gets.
    if (next && !(hasComeRound & 1))
        *next = following;
    else
        following->close();
    return Zorv::eOk;
}

ZrDbCurve* getLineOrArcFromVertex(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbVertex> vertex(id);
    if (!vertex)
        return nullptr;
    const ZrDbObjectPointer<ZrDb2dPolyline> flat(vertex->ownerId());
    ZrGePoint3d start, end, centre;
    double bulge = 0, radius = 0, from = 0, to = 0;
    if (thisToNextVertexEdge(vertex.object(), nullptr, start, end, bulge) != Zorv::eOk)
        return nullptr;
    ZrGeMatrix3d toWorld;
    if (flat) {
        // Vertices of a flat polyline lie in its own plane, at its elevation, so they need this
        // transform; the angles of the arc stay as they are, measured in that plane.
        toWorld.setToPlaneToWorld(flat->normal());
        start.z = end.z = flat->elevation();
    }
    const ZrGeVector3d normal = flat ? flat->normal() : ZrGeVector3d::kZAxis;
    if (isBent(bulge) && bulge_to_arc(start, end, bulge, centre, radius, from, to)) {
        centre.z = start.z;
        return new ZrDbArc(toWorld * centre, normal, radius, from, to);
    }
    auto* const line = new ZrDbLine(toWorld * start, toWorld * end);
    line->setNormal(normal);
    return line;
}

void vertexToArc(const double* start, const double* end, double bulge, double* center, double* radius,
                 double* startAngle, double* endAngle)
{
    constexpr double straight = 1e-6;
    if (std::fabs(bulge) < straight) {
        center[0] = center[1] = center[2] = 0;
        for (double* const value : {radius, startAngle, endAngle})
            if (value)
                *value = 0;
        return;
    }
    // This is the cotangent of half the arc's angle: the centre lies k half chords to the left of
    // the chord's middle. From (0,0) to (2,0) with a bulge of about 0.414, k is 1, the centre
    // (1,1) and the radius √2, a quarter circle. A negative bulge puts the centre on the other
    // side.
    const double k = (1 / bulge - bulge) / 2;
    center[0] = ((start[0] + end[0]) - (end[1] - start[1]) * k) / 2;
    center[1] = ((start[1] + end[1]) + (end[0] - start[0]) * k) / 2;
    if (radius)
        *radius = std::hypot(start[0] - center[0], start[1] - center[1]);
    if (!startAngle)
        return;
    *startAngle = fixangle(std::atan2(start[1] - center[1], start[0] - center[0]));
    *endAngle = fixangle(std::atan2(end[1] - center[1], end[0] - center[0]));
    // A negative bulge runs clockwise, so the ends change places to describe the same arc
    // counter-clockwise.
    if (bulge < 0)
        std::swap(*startAngle, *endAngle);
}
