#include "hatchfollowing/turned_outline.h"

#include <algorithm>
#include <cmath>

#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "geometry/folding.h"
#include "geometry/plane.h"
#include "hatch/compared_areas.h"
#include "hatchfollowing/filled_faces.h"

namespace
{

using Corners = std::vector<ZrGePoint3d>; // in the world

Corners cornersOf(const ZrDbHatchLoop& loop, const ZrGeMatrix3d& toWorld, double fineness)
{
    Corners corners;
    for (const ZrGePoint2d& each : loop.outline(fineness))
        corners.push_back(toWorld * ZrGePoint3d(each.x, each.y, 0));
    return corners;
}

Corners cornersOfTurned(const ZrDbEntity& outline, const ZrGeVector3d& normal, double fineness)
{
    ZrGePlane plane;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    std::vector<ZrDbHatchLoop> loops;
    if (outline.getPlane(plane, planarity) != Zorv::eOk || planarity != ZrDb::kPlanar ||
        plane.normal().isParallelTo(normal) ||
        zr::joinIntoLoops({&outline}, plane.normal(), loops) != Zorv::eOk || loops.size() != 1)
        return {};
    const double height = plane.pointOnPlane().asVector().dotProduct(plane.normal());
    return cornersOf(loops.front(),
                     ZrGeMatrix3d::planeToWorld(plane.normal()) * ZrGeMatrix3d::translation({0, 0, height}),
                     fineness);
}

ZrGeMatrix3d axesAt(const Corners& corners)
{
    const std::size_t second = corners.size() / 3, third = 2 * corners.size() / 3;
    const ZrGeVector3d x = (corners[second] - corners[0]).normal(),
                       z = x.crossProduct(corners[third] - corners[0]).normal();
    ZrGeMatrix3d axes;
    axes.setCoordSystem(corners[0], x, z.crossProduct(x), z);
    return axes;
}

// The outline may begin at another corner, and go round the other way. Of several ways the shortest is meant.
std::optional<ZrGeMatrix3d> wayBetween(const Corners& from, Corners to, double tolerance)
{
    constexpr std::size_t most = 500;
    if (from.size() < 3 || from.size() > most || to.size() != from.size())
        return {};
    const ZrGeMatrix3d back = axesAt(from).inverse();
    std::optional<ZrGeMatrix3d> best;
    double shortest = HUGE_VAL;
    for (std::size_t turn = 0; turn < 2 * to.size(); ++turn) {
        if (turn == to.size())
            std::ranges::reverse(to);
        std::ranges::rotate(to, to.begin() + 1);
        const ZrGeMatrix3d way = axesAt(to) * back;
        double length = 0;
        bool isSame = true;
        for (std::size_t i = 0; isSame && i < to.size(); ++i) {
            isSame = (way * from[i]).distanceTo(to[i]) <= tolerance;
            length += from[i].distanceTo(to[i]);
        }
        if (isSame && length < shortest) {
            best = way;
            shortest = length;
        }
    }
    return best;
}

} // namespace

static std::optional<ZrGePlane> planeOf(const ZrDbEntity* outline)
{
    ZrGePlane plane;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    const bool isFlat =
        outline && outline->getPlane(plane, planarity) == Zorv::eOk && planarity == ZrDb::kPlanar;
    return isFlat ? std::optional(plane) : std::nullopt;
}

std::optional<ZrGeMatrix3d> foldOfOutline(const ZrDbHatch& hatch, const FollowedChanges& changes)
{
    const ZrGePlane own(ZrGePoint3d() + hatch.normal() * hatch.elevation(), hatch.normal());
    for (const ZrDbHatchLoop& loop : hatch.impHatch()->loops) {
        if (!(loop.type & ZrDbHatch::kExternal) || loop.sources.length() != 1)
            continue;
        const auto change = changes.find(loop.sources[0]);
        const std::optional<ZrGePlane> before =
            change == changes.end() ? std::nullopt : planeOf(change->second.curveBefore().get());
        const ZrDbObjectPointer<ZrDbEntity> outline(loop.sources[0]);
        const std::optional<ZrGePlane> now = planeOf(outline);
        const bool wasInIt = before && before->isCoplanarTo(own);
        return wasInIt && now ? zr::foldBetween(own, *now) : std::nullopt;
    }
    return {};
}

std::optional<ZrGeMatrix3d> turnOfOutline(const ZrDbHatch& hatch)
{
    const ZrDbImpHatch& data = *hatch.impHatch();
    for (const ZrDbHatchLoop& loop : data.loops) {
        if (!(loop.type & ZrDbHatch::kExternal) || loop.sources.length() != 1)
            continue;
        const ZrDbObjectPointer<ZrDbEntity> outline(loop.sources[0]);
        ZrGePoint2d min, max;
        loop.box().getMinMaxPoints(min, max);
        const double size = min.distanceTo(max), fineness = 1e-2 * size, tolerance = 1e-6 * size;
        return outline ? wayBetween(cornersOf(loop, data.toWorld(), fineness),
                                    cornersOfTurned(*outline, hatch.normal(), fineness), tolerance)
                       : std::nullopt;
    }
    return {};
}

ZrDbObjectIdArray edgesOfOutline(const ZrDbHatch& hatch)
{
    ZrDbObjectIdArray edges;
    for (const ZrDbHatchLoop& loop : hatch.impHatch()->loops)
        if (loop.isOutline())
            edges.append(loop.sources);
    return edges;
}

namespace
{
struct Levels { // of a thick object
    std::optional<double> foot, top;
};

Levels levelsOf(const ZrDbEntity& entity, const ZrGeVector3d& normal)
{
    return {zr::heightAbove(normal, entity), zr::topAbove(normal, entity)};
}

Levels levelsBefore(const ZrDbEntity& now, const ZrGeVector3d& normal, const FollowedChanges& changes)
{
    const auto change = changes.find(now.objectId());
    if (change == changes.end())
        return levelsOf(now, normal);
    if (const auto& curve = change->second.curveBefore())
        return levelsOf(*curve, normal);
    const ZrArray<ZrGePoint3d>& corners = change->second.cornersBefore();
    Levels levels;
    if (!corners.isEmpty())
        levels.foot = corners[0].asVector().dotProduct(normal);
    const auto top = zr::topAbove(normal, now);
    if (const auto move = top ? change->second.moveOf(now.objectId()) : std::nullopt)
        levels.top = (move->inverse() * (ZrGePoint3d() + normal * *top)).asVector().dotProduct(normal);
    return levels;
}
} // namespace

std::optional<double> heightOnThick(const ZrDbHatch& hatch, const FollowedChanges& changes)
{
    const ZrDbObjectIdArray outline = edgesOfOutline(hatch);
    const auto wasAt = [&](const std::optional<double>& level) {
        return level && zr::areLevel(hatch.elevation(), *level);
    };
    for (const ZrDbObjectId edge : outline) {
        const ZrDbObjectPointer<ZrDbEntity> entity(edge);
        const Levels now = entity ? levelsOf(*entity, hatch.normal()) : Levels();
        if (!now.top)
            continue;
        const Levels before = levelsBefore(*entity, hatch.normal(), changes);
        if (wasAt(before.foot))
            return now.foot;
        if (wasAt(before.top) || (!before.top && outline.length() == 1)) // its thickness has changed
            return now.top;
    }
    return {};
}

std::optional<double> heightOfOutline(const ZrDbHatch& hatch, const FollowedChanges& changes)
{
    const auto hasBorne = [&](ZrDbObjectId edge) {
        const ZrDbObjectPointer<ZrDbEntity> now(edge);
        const auto change = changes.find(edge);
        const ZrDbEntity* const before =
            change == changes.end() ? now.object() : change->second.curveBefore().get();
        const auto height = before ? zr::heightAbove(hatch.normal(), *before) : std::nullopt;
        return height && zr::areLevel(hatch.elevation(), *height);
    };
    ZrDbObjectIdArray edges;
    for (const ZrDbObjectId edge : edgesOfOutline(hatch))
        if (hasBorne(edge))
            edges.append(edge);
    return zr::heightAbove(hatch.normal(), edges);
}

// The pattern keeps its size, as it does where the boundary grows in its plane.
static ZrGeMatrix3d withoutGrowth(const ZrGeMatrix3d& move, const ZrGePoint3d& place)
{
    return move * ZrGeMatrix3d::scaling(1 / move.scale(), place);
}

std::optional<ZrGeMatrix3d> moveOutOfPlane(const ZrDbHatch& hatch, const HatchChange& change)
{
    const ZrDbObjectIdArray outline = edgesOfOutline(hatch);
    if (zr::heightAbove(hatch.normal(), outline))
        return {};
    if (const auto height = change.isMoved ? std::nullopt : heightOfOutline(hatch, change.moves))
        return zr::areLevel(hatch.elevation(), *height)
                   ? std::nullopt
                   : std::optional(ZrGeMatrix3d::translation(hatch.normal() * (*height - hatch.elevation())));
    const std::optional<ZrGeMatrix3d> common = changesFor(outline, change).moveOfAll(outline);
    if (!common)
        return {};
    const ZrGePlane before(ZrGePoint3d() + hatch.normal() * hatch.elevation(), hatch.normal());
    const ZrGePlane now(*common * before.pointOnPlane(), (*common * hatch.normal()).normal());
    if (now.isCoplanarTo(before))
        return {};
    return common->isUniScaledOrtho() ? withoutGrowth(*common, middleOf(*hatch.impHatch())) : *common;
}

std::optional<ZrGeMatrix3d> moveOfFaceBelow(const ZrDbHatch& hatch, const HatchChange& change)
{
    const ZrGePoint3d place = middleOf(*hatch.impHatch());
    for (const ZrDbObjectId id : change.boundary)
        if (const auto known = change.moves.find(id); known != change.moves.end())
            if (const auto move = known->second.moveOfFace(id, place, hatch.normal());
                move && !isStillOnFace(hatch, id, known->second.shapeBefore()))
                return move;
    return {};
}
