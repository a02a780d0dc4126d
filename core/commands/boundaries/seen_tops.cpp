/*
 * Finds what stands highest over a place of the user's plane, and how high that is. Heights run
 * along the plane's normal, and "highest" means nearest to the viewer, so from below the lowest
 * value wins. topUnder compares the face under the place with fills in symbols. The other
 * functions work for a hatch and its outline, and answer only while mayMeanTops() allows it; they
 * rely on coversOver, except for bodies, which are measured themselves.
 */
#include "boundaries/seen_tops.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "boundaries/straight_look.h"
#include "database/drawing_faces.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbImpHatch.h"
#include "drawing/new_curves.h"
#include "hatch/hatch_maker.h"
#include "regeneration/shown_objects.h"
#include "requests/drawing_face.h"
#include "requests/meant_places.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{

bool isSymbol(ZrDbObjectId id)
{
    const ZrRxClass* const kind = id.objectClass();
    return kind && kind->isDerivedFrom(ZrDbBlockReference::desc());
}

double heightOf(const ZrGePoint3d& place)
{
    return place.asVector().dotProduct(planeNormal());
}

// Most symbols lie flat on the ground, and may have thousands of fills.
bool risesAbove(const ZrGePoint3d& ground, ZrDbObjectId id, const ZrGeVector3d& towardsViewer)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    ZrDbExtents box;
    if (!entity || entity->getGeomExtents(box) != Zorv::eOk || !box.isValid())
        return false;
    // Turned into the plane's coordinates, where z is the same height that heightOf measures. A
    // symbol that is flat on the ground at 0 is passed over, while one that reaches up to 2.5 has
    // its fills searched.
    box.transformBy(ZrGeMatrix3d::worldToPlane(planeNormal()));
    const double height = heightOf(ground),
                 top = towardsViewer.dotProduct(planeNormal()) > 0 ? box.maxPoint().z : box.minPoint().z;
    return !zr::areLevel(height, top);
}

std::optional<SeenTop> fillUnder(const LineOfSight& line, ZrDbObjectId id)
{
    // The box is asked first, as it costs far less than going through the fills.
    const auto fill = isSymbol(id) && risesAbove(line.through, id, line.towardsViewer)
                          ? placeOnFill(id, planeNormal(), line)
                          : std::nullopt;
    return fill ? std::optional(SeenTop{id, *fill, false}) : std::nullopt;
}

// Exact also where the plane leans: the box of a turned box would be too large.
std::optional<double> topOfBody(const ZrDbEntity& body, double side)
{
    // The body itself is turned, then measured. A cube with sides of 1 on a plane that leans by 45
    // degrees has a world box 1.41 high, and turning that box would make it 2 high instead of 1.
    // The copy belongs to no drawing, so it is freed here.
    ZrDbEntity* made = nullptr;
    if (body.getTransformedCopy(ZrGeMatrix3d::worldToPlane(planeNormal()), made) != Zorv::eOk)
        return {};
    const std::unique_ptr<ZrDbEntity> flat(made);
    ZrDbExtents box;
    const bool isKnown = flat->getGeomExtents(box) == Zorv::eOk && box.isValid();
    return isKnown ? std::optional(side > 0 ? box.maxPoint().z : box.minPoint().z) : std::nullopt;
}

std::optional<double> topOfSymbol(ZrDbObjectId id, const ZrGePoint3d& local)
{
    const std::vector<Cover> covers = coversOver(local);
    const auto top = std::ranges::find(covers, id, &Cover::object);
    return top != covers.end() && top->isLevel ? std::optional(top->height) : std::nullopt;
}

} // namespace

std::optional<SeenTop> topUnder(const ZrGePoint3d& local)
{
    const ZrViewport& viewport = *GetCurVP();
    const ZrGePoint3d seen = viewport.cvltd(local);
    const LineOfSight sight{inWorld(LocalPoint::ofNumbers(local)),
                            sightThrough(viewport, seen).towardsViewer};
    const std::optional<DrawingFace> face = faceUnder(local);
    std::optional<SeenTop> top;
    if (face && face->isGrown && face->plane.zAxis().isParallelTo(planeNormal()))
        top = {face->entity, face->place, true};
    // A face that leans isn't taken as the top but still covers what lies below it. With a face at
    // 3, a fill at 2.5 is ignored and one at 4 wins. Starting at 0 leaves out what lies beneath
    // the place itself.
    double highest = face ? std::max(0., sight.heightOf(face->place)) : 0;
    for (ZrDbStub* const each : shownAround(viewport, seen)) {
        const auto fill = fillUnder(sight, each);
        const double height = fill ? sight.heightOf(fill->place) : 0;
        // At the same level the earlier one stays, so a face comes before a fill that lies on it.
        if (height > highest && !zr::areLevel(height, highest)) {
            highest = height;
            top = fill;
        }
    }
    return top;
}

std::optional<double> topOverNumbers(const ZrGePoint3d& local, const ZrDbObjectIdArray& outline)
{
    if (!mayMeanTops())
        return {};
    const bool countsAll = !isOnWallSeenAslant();
    // The first cover that counts decides. One of the outline counts even if it is seen through,
    // and if it leans there is no height at all. Others that lean or are seen through are skipped:
    // under a ball, a table at 3 gives 3.
    for (const Cover& each : coversOver(local)) {
        if (outline.contains(each.object))
            return each.isLevel ? std::optional(each.height) : std::nullopt;
        if (countsAll && each.isLevel && !each.isSeenThrough) // a ball may lie on the floor
            return each.height;
    }
    return {};
}

std::optional<double> topOfSelected(const ZrDbHatch& hatch)
{
    const double side = sideOfViewer();
    if (!mayMeanTops() || side == 0)
        return {};
    const ZrDbImpHatch& data = *hatch.impHatch();
    const ZrGePoint3d middle(data.middle().x, data.middle().y, planeElevation());
    std::optional<double> highest;
    for (const ZrDbHatchLoop& loop : data.loops)
        for (const ZrDbObjectId id : loop.isOutline() ? loop.sources : ZrDbObjectIdArray()) {
            const ZrDbObjectPointer<ZrDbEntity> entity(id);
            // A single source like this leaves the whole hatch without a top, whatever the others
            // gave.
            if (!entity || zr::heightAbove(planeNormal(), *entity))
                return {};
            const auto top = isSymbol(id)            ? topOfSymbol(id, middle)
                             : zr::hasFaces(*entity) ? topOfBody(*entity, side)
                                                     : std::nullopt;
            // The sign of side turns the comparison round for a viewer below: with side -1, a top
            // at -1 replaces one at 2, since (-1 - 2) * -1 is above 0.
            if (top && (!highest || (*top - *highest) * side > 0))
                highest = top;
        }
    return highest;
}

bool isBelowSlope(const ZrGePoint3d& local, const ZrDbObjectIdArray& outline)
{
    const bool isTyped = documentInput()->tentativeIsTyped;
    // A typed place counts from any view unless it was typed level. One that was pointed at counts
    // only if the view looks straight at the plane.
    return mayMeanTops() && !(isTyped && isLevelTyped()) && (isTyped || isSeenStraight()) &&
           std::ranges::any_of(coversOver(local), [&](const Cover& each) {
               return !each.isLevel && outline.contains(each.object);
           });
}
