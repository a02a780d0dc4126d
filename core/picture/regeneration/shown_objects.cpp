/*
 * Tells what a viewport shows of an object, and which objects lie round a place of the picture.
 * There are two sources: the lines kept by the display, and the faces of the viewport's model for
 * objects that are seen by these alone. The tests for layers, visibility and scale look at the
 * object itself and need no graphics. shownAround() brings graphics and faces up to date first,
 * then asks both sources and joins what they give.
 */
#include "regeneration/shown_objects.h"

#include <algorithm>
#include <cmath>

#include "database/ZrDbEntity.h"
#include "display/display_queue.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "geometry/boxes.h"
#include "graphics/iterator.h"
#include "regeneration/hidden_lines.h"
#include "regeneration/layer_colours.h"
#include "regeneration/polygon_output.h"
#include "regeneration/seen_parts.h"
#include "regeneration/seen_surfaces.h"
#include "runtime/ZrPoint.h"
#include "spaceviews/SpaceModel.h"
#include "viewports/annotation_scale.h"
#include "viewports/regen_marks.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

// The first reason found is the one told: an invisible object on a frozen layer gives LayerFrozen.
// Freezing counts both for the drawing and for this viewport.
static Unseen whySwitchedOff(const ZrViewport& viewport, const ZrDbEntity& entity)
{
    const int layer = layerCache().indexOf(entity.layerId());
    if (layerCache()[layer].isFrozen || viewport.isLayerFrozen(layer))
        return Unseen::LayerFrozen;
    if (layerCache()[layer].isOff)
        return Unseen::LayerOff;
    if (entity.visibility() != ZrDb::kVisible)
        return Unseen::Invisible;
    return lacksScaleOf(viewport, entity) ? Unseen::OtherScale : Unseen::No;
}

Unseen whyUnseen(const ZrViewport& viewport, const ZrDbEntity& entity)
{
    const Unseen why = whySwitchedOff(viewport, entity);
    // Whether it is cut away is asked last, and only if nothing else hides it. isSwitchedOn()
    // leaves this out, so it may be true for an object that gets CutAway here.
    return why == Unseen::No && isCutAway(viewport, entity) ? Unseen::CutAway : why;
}

bool isSwitchedOn(const ZrViewport& viewport, const ZrDbEntity& entity)
{
    return whySwitchedOff(viewport, entity) == Unseen::No;
}

bool showsLinesOf(const ZrViewport& viewport, const ZrDbStub* entity)
{
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    ZorvVectorIterator lines;
    // One line in this viewport is enough; without a display there is none.
    return display && lines.start(*display, segmentOf(entity), viewport.index());
}

bool isShown(const ZrViewport& viewport, const ZrDbStub* entity)
{
    // The lines are asked first: without them the objects of the model are searched one after the
    // other.
    if (showsLinesOf(viewport, entity))
        return true;
    const RegenMarks& marks = viewport.regenMarks();
    const auto isIt = [entity](const SpaceModel::Object& each) { return each.entity == entity; };
    return marks.faces && marks.model && std::ranges::any_of(marks.model->objects(), isIt);
}

// Adds up the normals of the triangles that fan out from the first corner, so an outline with
// dents works too. It is seen from the side when the sum hardly points to the eye: with a length
// of 5, z may be 0.000005 at most. Fewer than three corners give a zero normal, which passes.
static bool isSeenFromSide(const std::vector<ZrGePoint3d>& outline)
{
    constexpr double tolerance = 1e-6;
    ZrGeVector3d normal;
    for (std::size_t i = 2; i < outline.size(); ++i)
        normal += (outline[i - 1] - outline[0]).crossProduct(outline[i] - outline[0]);
    return std::abs(normal.z) <= tolerance * normal.length();
}

bool isOnEdge(const ZrViewport& viewport, const ZrDbStub* entity)
{
    const RegenMarks& marks = viewport.regenMarks();
    if (!marks.faces || !marks.model)
        return false;
    const SpaceModel& model = *marks.model;
    const auto object = std::ranges::find(model.objects(), entity, &SpaceModel::Object::entity);
    // An object that isn't in the model is not on edge. One seen slanting face is enough for
    // false.
    return object != model.objects().end() &&
           std::ranges::all_of(model.faces(*object), [&](const SpaceModel::Face& face) {
               return isSeenFromSide(outlineInDepth(model.corners(face), viewport.projection()));
           });
}

// Through an opening a face may be seen, but none of its lines.
static void addOwnersOfSeenFace(const ZrViewport& viewport, const ZrGePoint2d& display,
                                std::vector<ZrDbStub*>& shown)
{
    // Without a seen face at this place, or without a model, nothing is added.
    const auto place = placeOnSeenFace(viewport, display);
    const SpaceModel* const model = viewport.regenMarks().model.get();
    if (!place || !model)
        return;
    constexpr double margin = 10; // pixels: in perspective these cover more, far away
    // A cube round the place on the face: at 0.5 display units to a pixel it reaches 5 units each
    // way.
    const ZrGeBoundBlock3d near =
        ZrGeBoundBlock3d(*place, *place).swell(margin * viewport.scale().displayPerPixel);
    // Boxes are compared, not faces, so a neighbour whose box reaches into the cube is taken too.
    // Those found by their lines already are not added again.
    for (const SpaceModel::Object& each : model->objects())
        if (each.entity && !near.isDisjoint({each.low, each.high}) && !each.entity->isErased() &&
            std::ranges::find(shown, each.entity) == shown.end())
            shown.push_back(each.entity);
}

std::vector<ZrDbStub*> shownAround(const ZrViewport& viewport, const ZrGePoint3d& display)
{
    std::vector<ZrDbStub*> shown;
    if (!ZrDisplay::curDisplay())
        return shown;
    // Waiting graphics are made and changed faces followed before anything is searched; otherwise
    // objects would be looked for where they were before.
    generateQueuedGraphics(true);
    followChangedFaces();
    const ZrPoint<int> unit = viewport.cvdtsc({display.x, display.y});
    // The rectangle searched is a single point, given as both of its corners.
    for (const KeptSegment& kept :
         segmentsIn(*ZrDisplay::curDisplay(), viewport.index(), {unit.x, unit.y, unit.x, unit.y}))
        if (ZrDbStub* const entity = entityOfKey(kept.key);
            entity && !entity->isErased() && isShown(viewport, entity))
            shown.push_back(entity);
    // Comes after the lines, since it compares with what they have found.
    addOwnersOfSeenFace(viewport, {display.x, display.y}, shown);
    return shown;
}
