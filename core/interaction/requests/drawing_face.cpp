#include "requests/drawing_face.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "application/ZrRegenGlobals.h"
#include "database/coordinates.h"
#include "database/drawing_faces.h"
#include "database/open_objects.h"
#include "geometry/plane.h"
#include "regeneration/seen_surfaces.h"
#include "regeneration/shown_objects.h"
#include "runtime/ZrPoint.h"
#include "runtime/ZrRxClass.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{

using Outline = std::vector<ZrGePoint3d>;

// By its whole outline, so that a corner in line with its neighbours does no harm.
ZrGeVector3d normalOf(const Outline& outline)
{
    ZrGeVector3d normal;
    for (std::size_t i = 2; i < outline.size(); ++i)
        normal += (outline[i - 1] - outline[0]).crossProduct(outline[i] - outline[0]);
    return normal;
}

bool isFlat(const Outline& outline, const ZrGePlane& plane)
{
    constexpr double tolerance = 1e-6; // of its size
    double size = 0, height = 0;
    for (const ZrGePoint3d& corner : outline) {
        size = std::max(size, (corner - outline[0]).length());
        height = std::max(height, std::abs(plane.signedDistanceTo(corner)));
    }
    return height <= tolerance * size;
}

bool isInside(const Outline& outline, const ZrDbUcsPlane& plane, const ZrGePoint3d& point)
{
    const auto flat = [&](const ZrGePoint3d& p) {
        const ZrGeVector3d way = p - point;
        return ZrGePoint2d(way.dotProduct(plane.xAxis()), way.dotProduct(plane.yAxis()));
    };
    bool inside = false;
    for (std::size_t i = 0, before = outline.size() - 1; i < outline.size(); before = i++) {
        const ZrGePoint2d a = flat(outline[before]), b = flat(outline[i]);
        if ((a.y > 0) != (b.y > 0) && a.x + (b.x - a.x) * a.y / (a.y - b.y) > 0)
            inside = !inside;
    }
    return inside;
}

// The system that the user has set himself: he may be drawing on another face just now.
const ZrDbUcsPlane& ownPlane()
{
    const ZrRegenGlobals* const regen = GetRegenGlobals();
    return regen && regen->getRestoreUCS() ? regen->getOrigUCSPlane() : *csps;
}

// Where no straight edge leads on: the user's own way, or the level one in the picture.
ZrGeVector3d wayOnRoundFace(const ZrGeVector3d& up, const ZrGeVector3d& right)
{
    const ZrGeVector3d own = ownPlane().xAxis(), &way = up.isParallelTo(ownPlane().zAxis()) ? own : right;
    const ZrGeVector3d flat = way - up * way.dotProduct(up);
    return flat.isZeroLength() ? up.perpVector() : flat.normal();
}

// X runs along the edge that lies most level in the picture, to the right. Of two that lie alike, as in
// isometric views, the user's own X chooses.
ZrGeVector3d levelEdge(const ZrDbDynamicUCSPE::Face& face, const ZrGeVector3d& up, const ZrGeVector3d& right)
{
    constexpr double alike = 1e-6;
    const ZrGeVector3d own = ownPlane().xAxis();
    ZrGeVector3d best;
    double most = -1;
    for (std::size_t i = 0; i < face.outline.size(); ++i) {
        if (i < face.bends.size() && face.bends[i])
            continue;
        ZrGeVector3d edge = (face.outline[(i + 1) % face.outline.size()] - face.outline[i]).normal();
        const double level = std::abs(edge.dotProduct(right));
        const bool isOwn = std::abs(edge.dotProduct(own)) > std::abs(best.dotProduct(own)) + alike;
        if (level > most + alike || (level > most - alike && isOwn)) {
            most = std::max(most, level);
            best = edge.dotProduct(right) < 0 ? -edge : edge;
        }
    }
    return most < 0 ? wayOnRoundFace(up, right) : best;
}

// The system on it, and how large it is.
void place(DrawingFace& face, const ZrGeVector3d& up, const ZrGeVector3d& x)
{
    face.plane.setUcs(face.outline[0], x, up.crossProduct(x));
    double least[2] = {}, most[2] = {};
    for (const ZrGePoint3d& corner : face.outline) {
        const ZrGeVector3d way = corner - face.outline[0];
        const double at[] = {way.dotProduct(face.plane.xAxis()), way.dotProduct(face.plane.yAxis())};
        for (int i = 0; i < 2; ++i) {
            least[i] = std::min(least[i], at[i]);
            most[i] = std::max(most[i], at[i]);
        }
    }
    face.plane.setOrigin(face.outline[0] + face.plane.xAxis() * least[0] + face.plane.yAxis() * least[1]);
    face.halfWidth = (most[0] - least[0]) / 2;
    face.halfHeight = (most[1] - least[1]) / 2;
}

// Of the flat faces of an entity, the first that the line of sight meets, below a height.
std::optional<DrawingFace> metFace(ZrDbObjectId id, const LineOfSight& sight, const ZrGeVector3d& right,
                                   const ZrDbSubentId* only = nullptr, double below = INFINITY)
{
    const ZrRxClass* const kind = id.isNull() || id.isErased() ? nullptr : id.objectClass();
    const auto* const extension =
        kind ? static_cast<ZrDbDynamicUCSPE*>(kind->queryX(ZrDbDynamicUCSPE::desc())) : nullptr;
    const ZrDbObjectPointer<ZrDbEntity> entity(extension ? id : ZrDbObjectId());
    if (!entity)
        return {};
    std::vector<ZrDbDynamicUCSPE::Face> faces;
    extension->getFaces(*entity, faces);
    std::optional<DrawingFace> first;
    for (ZrDbDynamicUCSPE::Face& each : faces) {
        ZrGeVector3d up = normalOf(each.outline);
        if (each.outline.size() < 3 || up.isZeroLength() || (only && !(each.id == *only)))
            continue;
        up = up.dotProduct(sight.towardsViewer) < 0 ? -up.normal() : up.normal();
        const ZrGePlane plane(each.outline[0], up);
        ZrGePoint3d met;
        if (!isFlat(each.outline, plane) || !plane.intersectLine(sight.through, sight.towardsViewer, met) ||
            sight.heightOf(met) >= below || (first && sight.heightOf(met) <= sight.heightOf(first->place)))
            continue;
        const ZrGeVector3d x = levelEdge(each, up, right);
        DrawingFace face{id, each.id, std::move(each.outline), {}, met};
        place(face, up, x);
        const auto surrounds = [&](const Outline& loop) { return isInside(loop, face.plane, met); };
        if (surrounds(face.outline) && std::ranges::none_of(each.holes, surrounds))
            first = std::move(face);
    }
    return first;
}

} // namespace

LineOfSight sightThrough(const ZrViewport& viewport, const ZrGePoint3d& display)
{
    const ZrGeVector3d viewer = viewport.cvdtwv(ZrGeVector3d::kZAxis).normal();
    const ZrGePoint3d low = inWorld(viewport.cvuvtl({display.x, display.y}, 0));
    const ZrGePoint3d high = inWorld(viewport.cvuvtl({display.x, display.y}, 1));
    const ZrGeVector3d way = high - low;
    if (way.isZeroLength()) // the user's plane is seen from its edge
        return {low, viewer};
    return {low, way.dotProduct(viewer) < 0 ? -way.normal() : way.normal()};
}

std::optional<DrawingFace> faceUnder(const ZrGePoint3d& local)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return {};
    const ZrGePoint3d seen = viewport->cvltd(local);
    const LineOfSight sight = sightThrough(*viewport, seen);
    const ZrGeVector3d right = viewport->cvdtwv(ZrGeVector3d::kXAxis).normal();
    std::optional<DrawingFace> nearest;
    for (ZrDbStub* const entity : shownAround(*viewport, seen)) {
        std::optional<DrawingFace> face = metFace(entity, sight, right);
        if (face && (!nearest || sight.heightOf(face->place) > sight.heightOf(nearest->place)))
            nearest = std::move(face);
    }
    // Behind a bent face that is shown lies none that was meant.
    return nearest && zredCheckVertexVisible(nearest->place) ? nearest : std::nullopt;
}

std::optional<DrawingFace> faceBeside(const ZrGePoint3d& local, ZrDbObjectId entity)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return {};
    constexpr ZrPoint<int> ways[] = {{0, 0},  {-1, 0}, {1, 0},   {0, 1}, {0, -1},
                                     {-1, 1}, {1, 1},  {-1, -1}, {1, -1}};
    const double reach = (getSysVarInt(L"PICKBOX") + 1) * viewport->scale().displayPerPixel;
    const ZrGePoint3d seen = viewport->cvltd(local);
    const ZrGeVector3d right = viewport->cvdtwv(ZrGeVector3d::kXAxis).normal();
    for (const ZrPoint<int>& way : ways) {
        const ZrGePoint3d place(seen.x + way.x * reach, seen.y + way.y * reach, seen.z);
        if (std::optional<DrawingFace> face = metFace(entity, sightThrough(*viewport, place), right))
            return face;
    }
    return {};
}

std::optional<DrawingFace> faceBehind(const DrawingFace& face)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return {};
    const LineOfSight sight = sightThrough(*viewport, viewport->cvwtd(face.place));
    const double nearer = sight.heightOf(face.place) - 1e-6 * (face.halfWidth + face.halfHeight);
    return metFace(face.entity, sight, viewport->cvdtwv(ZrGeVector3d::kXAxis).normal(), nullptr, nearer);
}

std::optional<DrawingFace> faceOn(ZrDbObjectId entity, const ZrDbSubentId& id, const LineOfSight& sight)
{
    const ZrViewport* const viewport = GetCurVP();
    return viewport ? metFace(entity, sight, viewport->cvdtwv(ZrGeVector3d::kXAxis).normal(), &id)
                    : std::nullopt;
}

bool zrediGetDUCSPlane(const ZrGePoint3d& local, ZrDbObjectId& entity, ZrGePlane& plane)
{
    const std::optional<DrawingFace> face = faceUnder(local);
    if (!face)
        return false;
    entity = face->entity;
    plane = ZrGePlane(face->plane.origin(), face->plane.xAxis(), face->plane.yAxis());
    return true;
}
