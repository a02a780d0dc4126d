/*
 * Brings shapes into the drawing as solids or surfaces, and asks for the objects that they are
 * made from. addSurface() first lets addFollowing() choose the kind of object by the system
 * variables, then ties the new objects to the groups of the bodies whose edges they use. Failure
 * comes back as a null id or an empty list, and the message is mostly left to the caller.
 */
#include "surfaces/bodies.h"

#include <algorithm>

#include "application/messages.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/ZrDbGroup.h"
#include "drawing/new_curves.h"
#include "modeler/spline_surface.h"
#include "selected/document_selections.h"
#include "selection/ZrEidSelHandler.h"
#include "solids/creation_geometry.h"
#include "surfaces/message_names.h"
#include "variables/system_variables.h"

std::vector<ZrDbObjectId> askObjects(unsigned question, ZrEntitySelectorPrompts prompts)
{
    if (question)
        prompts.firstPrompt = rcCoreMsg(question);
    std::vector<ZrDbObjectId> ids;
    // The previous selection is read only after a selection that found something. Otherwise
    // objects from an earlier command would be returned.
    if (ZrEidSelHandler().MakeEntitySelection(SelectionFlag::InSpace, RejectBit::ForEditing, prompts) > 0)
        for (const ent_id& each : documentSelections()->previous)
            ids.push_back(each.entity);
    return ids;
}

std::unique_ptr<ZrDbShapedEntity> bodyOf(const zr::SharedShape& shape)
{
    std::unique_ptr<ZrDbShapedEntity> body;
    if (shape && shape->isSolid())
        body = std::make_unique<ZrDb3dSolid>();
    else if (shape)
        body = std::make_unique<ZrDbSurface>();
    return body && body->setShape(shape) == Zorv::eOk ? std::move(body) : nullptr;
}

ZrDbObjectId addBody(const zr::SharedShape& shape, const ZrDbEntity* like)
{
    std::unique_ptr<ZrDbShapedEntity> body = bodyOf(shape);
    if (!body)
        return {};
    // Taken before the pointer is moved away, and read only if the drawing has taken the object
    // over.
    const ZrDbShapedEntity& added = *body;
    const bool isAdded = like ? addToDrawing(std::move(body), *like) : addToDrawing(std::move(body));
    return isAdded ? added.objectId() : ZrDbObjectId();
}

std::vector<bool> turnedToNeighbours(const std::vector<zr::SharedShape>& sheets)
{
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    // One flag for each sheet, in their order. With fewer than two there is no neighbour to
    // compare with, so all stay false.
    std::vector<bool> isTurned =
        kernel && sheets.size() > 1 ? kernel->lookingAway(sheets) : std::vector<bool>(sheets.size());
    if (const auto turned = std::ranges::count(isTurned, true); turned > 0)
        say(Message::TurnedToNeighbours, static_cast<int>(turned));
    return isTurned;
}

// As the webs of a vault do in its foot: a side of the face has no length there.
static bool runsOutIntoPoint(const zr::SharedShape& sheet)
{
    return sheet && std::ranges::any_of(sheet->tables().edges, [&](const zr::ShapeTables::Edge& edge) {
               const auto at = [&](int corner) {
                   return sheet->tables().vertices[static_cast<std::size_t>(corner)].point;
               };
               // A closed edge, such as a circle, starts and ends at the same corner and doesn't
               // count. Sought are two different corners at one place, say 4 and 7 both at the
               // origin.
               return edge.start != edge.end && at(edge.start).isEqualTo(at(edge.end));
           });
}

void tellWhyNotMoved(const std::vector<zr::SharedShape>& sheets, FailureText reason)
{
    // Both messages can appear: with one pointed sheet out of three, the other two still need the
    // reason that was passed in. If all are pointed, the first message is enough.
    const auto pointed = std::ranges::count_if(sheets, runsOutIntoPoint);
    if (pointed > 0)
        say(Message::PointCannotMove);
    if (pointed < std::ssize(sheets))
        say(reason);
}

// Those that users bend by their control points follow nothing. None: it has no such form.
static std::vector<ZrDbObjectId> addSplineSurfaces(const zr::SharedShape& shape)
{
    // Only carries the shape into createFrom() and is never added itself. One shape may give
    // several spline surfaces, hence the list.
    ZrDbSurface plain;
    if (!shape || plain.setShape(shape) != Zorv::eOk)
        return {};
    std::vector<ZrDbObjectId> made;
    for (auto& surface : ZrDbNurbSurface::createFrom(plain)) {
        const ZrDbNurbSurface* const added = surface.get();
        if (addToDrawing(std::move(surface)))
            made.push_back(added->objectId());
    }
    return made;
}

// What ends at the edges of others is moved with them.
static void joinGroupsAtEdges(const std::vector<ZrDbObjectId>& made, const zr::SurfaceRecipe& recipe)
{
    ZrDbObjectIdArray bodies;
    // Takes the bodies of sources that name a single edge and aren't marks. A source used as a
    // whole is left out, except in a blend, where every source counts.
    for (const zr::SurfaceSource& each : recipe.sources)
        if ((each.edge != zr::SurfaceSource::whole && !each.isMark()) ||
            recipe.kind == zr::SurfaceRecipe::Blend)
            bodies.append(each.object);
    if (!bodies.isEmpty())
        zrdbJoinGroups({made.begin(), made.end()}, bodies);
}

static std::vector<ZrDbObjectId> addFollowing(const zr::SharedShape& shape, const zr::SurfaceRecipe& recipe)
{
    // Mode 1 asks for spline surfaces, which are returned without a recipe. If none can be made,
    // an ordinary surface is added instead of failing.
    if (getSysVarInt(L"SURFACEMODELINGMODE") == 1)
        if (std::vector<ZrDbObjectId> made = addSplineSurfaces(shape); !made.empty())
            return made;
    const ZrDbObjectId id = addBody(shape);
    if (id.isNull())
        return {};
    // Null if the shape was a solid, as addBody() then made no surface. Nothing follows the recipe
    // in that case.
    const ZrDbObjectPointer<ZrDbSurface> surface(id, ZrDb::kForWrite);
    if (surface && getSysVarInt(L"SURFACEASSOCIATIVITY") != 0)
        surface->follow(recipe);
    return {id};
}

std::vector<ZrDbObjectId> addSurface(const zr::SharedShape& shape, const zr::SurfaceRecipe& recipe)
{
    const std::vector<ZrDbObjectId> made = addFollowing(shape, recipe);
    // Comes last, since the groups need the ids that the objects get in the drawing.
    joinGroupsAtEdges(made, recipe);
    return made;
}

std::vector<ZrDbObjectId> addSurface(const zr::SurfaceRecipe& recipe)
{
    return addSurface(zr::shapeOf(recipe).shape, recipe);
}

zr::SurfaceSource sourceOf(ZrDbObjectId id, zr::SurfaceSource::Role role)
{
    return {id, role};
}

void deleteSource(ZrDbObjectId source, const std::vector<ZrDbObjectId>& made)
{
    // The source is listed once for each object made from it. If nothing was made the list stays
    // empty, so the source isn't named for deletion.
    CreationGeometry used;
    for (const ZrDbObjectId each : made)
        used.profiles.push_back({source, each});
    deleteCreationGeometry(std::move(used));
}
