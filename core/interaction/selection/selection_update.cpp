/*
 * Takes the entities of a selection through one matrix, in place or as fresh clones, and tells
 * listeners as it goes. sset_upd frames the work: beginUpdate, then keepViews, then transformAll
 * or copy, then the callback for copies, then endUpdate. Both loops hand an opened entity to
 * transform, which asks the caller's callback first, then moves selected parts, then the entire
 * entity, with stretch as fallback. Entities that answer eNotThatClass wait until the loop is
 * over, when becomeStretched replaces their shape by id. The watcher list and the copy callback
 * are static state that outlives a single edit.
 */
#include "selection/selection_update.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/shown_space.h"
#include "base/old_globals.h"
#include "database/classic_print.h"
#include "database/clone/cloner.h"
#include "database/dimensions/own_values.h"
#include "database/open_objects.h"
#include "database/viewport_border.h"
#include "database/ZrDbAssoc2dConstraintGroup.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbProxyObject.h"
#include "database/ZrDbViewport.h"
#include "geometry/curves3d.h"
#include "regeneration/append.h"
#include "regeneration/layer_colours.h"
#include "regeneration/seen_parts.h"
#include "runtime/listeners.h"
#include "selected/SSet.h"
#include "selection/message_names.h"
#include "throat/LongChange.h"
#include "viewports/layout_viewports.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{

ZrArray<ZrSSUpdReactor*>& watchers()
{
    // Made at the first call, so a reactor that registers while other statics are still being set
    // up finds a list.
    static ZrArray<ZrSSUpdReactor*> all;
    return all;
}

// One slot only: setting another callback replaces the former one.
ArrayResultCallback hearsOfCopies = nullptr;

// Two packs, because the arguments needn't have exactly the notice's parameter types: a pointer to
// a changeable entity still goes to a notice that takes a const one.
template <class... Values, class... Given>
void tellWatchers(void (ZrSSUpdReactor::*notice)(Values...), Given... values)
{
    zr::tellAll(watchers(), [&](ZrSSUpdReactor& each) { (each.*notice)(values...); });
}

// The points of the object that the selected edges end at.
ZrArray<int> pointsOfParts(const ZrDbEntity& object, const ent_id& entry, const ZrArray<ZrGePoint3d>& points)
{
    // Stays empty when the object can't list its edges; transformEntry then answers
    // ePartsCannotFollow.
    ZrArray<int> indexes;
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    if (object.getEdges(edges) != Zorv::eOk)
        return indexes;
    // Two selected edges that share a corner would add its index twice, and transformEntry would
    // then move that point twice. Different points at the same place are all taken.
    const auto add = [&](const ZrGePoint3d& end) {
        for (int i = 0; i < points.length(); ++i)
            if (points[i].isEqualTo(end) && !indexes.contains(i))
                indexes.append(i);
    };
    for (const subent_id& part : *entry.parts) {
        // Edge ids count from 1. An id of 0 wraps to a huge number and fails the test against
        // edges.size().
        const auto edge = static_cast<std::size_t>(part.id.index() - 1);
        ZrGePoint3d start, end;
        if (part.id.type() == ZrDb::kEdgeSubentType && edge < edges.size() &&
            edges[edge]->hasStartPoint(start) && edges[edge]->hasEndPoint(end)) {
            add(start);
            add(end);
        }
    }
    return indexes;
}

// What users see in viewports is theirs before it is known to the drawing.
void keepViews(const SSet& objects)
{
    if (!workingInPaperSpace())
        return;
    for (const ZrViewport* each = windlist; each; each = each->next())
        if (objects.find(each->vportEntityId()) >= 0)
            keepFloatingViewport(*each);
}

// What can't be squeezed as it is, such as a solid, takes another shape. eNotThatClass: it would become
// another object, see becomeStretched.
Zorv::ErrorStatus stretch(ZrDbEntity& entity, const ZrGeMatrix3d& matrix)
{
    ZrDbEntity* made = nullptr;
    const Zorv::ErrorStatus status = entity.getTransformedCopy(matrix, made);
    // Owns the copy whatever the status is, so it is deleted after copyFrom as well as after a
    // refusal.
    const std::unique_ptr<ZrDbEntity> shape(made);
    return status == Zorv::eOk ? entity.copyFrom(made) : status;
}

// A circle becomes an ellipse, and stays who it was.
bool becomeStretched(ZrDbObjectId id, const ZrGeMatrix3d& matrix)
{
    ZrDbEntity* made = nullptr;
    // The pointer lives only for this statement: the entity is no longer held when reshape gets
    // its id.
    if (const ZrDbObjectPointer<ZrDbEntity> entity(id); entity)
        entity->getTransformedCopy(matrix, made);
    const std::unique_ptr<ZrDbEntity> shape(made);
    return shape && reshape(id, *shape);
}

// In place of the object's own transformation, as far as the callback and the flags say.
Zorv::ErrorStatus transform(ZrDbEntity& entity, const ent_id& original, const ZrGeMatrix3d& matrix, int flags,
                            const ZrSSUpdCallback* callback)
{
    // Done counts as success, so the entity is neither transformed nor reported as stiff. For a
    // clone, the first argument is still the id of its source.
    if (callback && callback->docallback(original.entity, &entity) == ZrSSUpdCallback::Done)
        return Zorv::eOk;
    // Parts move alone only if neither flag is set; with 0x80 or 0x1 the entire entity goes
    // through the matrix.
    if (!(flags & (UpdateFlag::WholeObjects | UpdateFlag::Copies)) && original.hasParts())
        return transformEntry(entity, original, matrix);
    auto* const viewport = flags & UpdateFlag::KeepsScale ? ZrDbViewport::cast(&entity) : nullptr;
    // Has to be measured before transformBy, which changes the border that keepPicture compares
    // with.
    const zr::BorderPlace border = viewport ? zr::borderPlaceOf(*viewport) : zr::BorderPlace();
    Zorv::ErrorStatus status = entity.transformBy(matrix);
    // Only an uneven matrix, such as x by 2 and y by 1, leads to another shape. A refusal of an
    // even one goes back to the caller as it is.
    if (status == Zorv::eNotApplicable && !matrix.isUniScaledOrtho())
        status = stretch(entity, matrix);
    if (viewport && status == Zorv::eOk)
        zr::keepPicture(*viewport, border);
    return status;
}

// Constraints may not hold for what was turned over.
void tellMirrored(const ZrDbEntity& entity)
{
    ZrDbObjectIdArray actions;
    ZrDbAssocAction::getActionsDependentOnObject(&entity, false, true, actions);
    // Actions of another class fail to open as a constraint group and are passed over.
    for (const ZrDbObjectId each : actions)
        if (const ZrDbObjectPointer<ZrDbAssoc2dConstraintGroup> group(each); group)
            group->geometryMirrored();
}

int transformAll(const SSet& objects, const ZrGeMatrix3d& matrix, int flags, const ZrSSUpdCallback* callback)
{
    // Refusals are counted by kind for the closing messages. If an uneven matrix meets five
    // entities, of which three follow, a proxy refuses and a solid refuses, changed is 3, unknown
    // 1 and stiff 1, and both messages are said.
    int changed = 0, unknown = 0, stiff = 0;
    bool hasViews = false;
    // A negative determinant swaps left and right, as mirroring does.
    const bool isUneven = !matrix.isUniScaledOrtho(), isMirrored = matrix.det() < 0;
    ZrDbObjectIdArray others; // that become objects of another class
    for (const ent_id& entry : objects) {
        if (zr::isStopped())
            return 0;
        const ZrDbObjectPointer<ZrDbEntity> entity(entry.entity, ZrDb::kForWrite);
        if (!entity)
            continue;
        const Zorv::ErrorStatus status = transform(*entity, entry, matrix, flags, callback);
        changed += status == Zorv::eOk;
        hasViews = hasViews || (status == Zorv::eOk && ZrDbViewport::cast(entity));
        const bool isUnknown = status != Zorv::eOk && ZrDbProxyEntity::cast(entity);
        unknown += isUnknown;
        // Only noted here, since the entity is still open for writing; it counts as changed or
        // stiff after the loop.
        if (status == Zorv::eNotThatClass)
            others.append(entry.entity);
        else
            stiff += isUneven && status != Zorv::eOk && !isUnknown;
        if (status == Zorv::eOk && isMirrored)
            tellMirrored(*entity);
        tellImpossibleShape(status);
        // Sent whatever the status was, so watchers also hear of entities that stayed as they
        // were.
        tellWatchers(&ZrSSUpdReactor::entityUpdate, entity.object());
    }
    for (const ZrDbObjectId each : others)
        becomeStretched(each, matrix) ? ++changed : ++stiff;
    if (unknown)
        sayOfRest(changed > 0, Message::UnknownObjectsStay, unknown);
    if (stiff)
        sayOfRest(changed > 0, Message::StiffObjectsStay, stiff);
    return changed;
}

int copy(const SSet& objects, const ZrGeMatrix3d& matrix, int flags, const ZrSSUpdCallback* callback,
         ZrDbObjectIdArray& copies)
{
    const ZrDbObjectId space = workedSpaceId();
    ZrDbIdMapping map;
    if (curDwg->deepCloneObjects(objects.ids(), space, map) != Zorv::eOk)
        return 0;
    int made = 0;
    ZrDbObjectIdArray others;
    for (const ZrDbIdPair& pair : map.pairs()) {
        // Only the clones of the objects asked for are moved; other pairs of the map are passed
        // over.
        if (!pair.isCloned || !pair.isPrimary)
            continue;
        if (zr::isStopped())
            return 0;
        // Noted before the clone is opened, so the list can be longer than the count that is
        // returned.
        copies.append(pair.value);
        const ZrDbObjectPointer<ZrDbEntity> entity(pair.value, ZrDb::kForWrite);
        if (!entity)
            continue;
        // The key is the source, which the callback gets as the original; the value is the clone
        // that changes.
        if (transform(*entity, ent_id(pair.key), matrix, flags, callback) == Zorv::eNotThatClass)
            others.append(pair.value);
        tellWatchers(&ZrSSUpdReactor::entityUpdate, entity.object());
        ++made;
    }
    for (const ZrDbObjectId each : others)
        becomeStretched(each, matrix);
    return made;
}

} // namespace

void tellImpossibleShape(Zorv::ErrorStatus status)
{
    // Relies on the order of the status values: one that is inserted between these two gets its
    // text printed too.
    const bool hasReason =
        status == Zorv::eStopped || (status >= Zorv::eChamferTooLarge && status <= Zorv::ePartsCannotFollow);
    if (status == Zorv::eNoSuchShape || status == Zorv::eNothingThere || hasReason)
        say(Message::ShapeIsImpossible);
    if (hasReason)
        aprintf(L"%s\n", zorvErrorStatusText(status));
}

Zorv::ErrorStatus transformEntry(ZrDbEntity& object, const ent_id& entry, const ZrGeMatrix3d& matrix)
{
    if (!entry.hasParts())
        return object.transformBy(matrix);
    ZrArray<ZrDbFullSubentPath> parts;
    for (const subent_id& part : *entry.parts)
        parts.append(ZrDbFullSubentPath(entry.entity, part.id));
    // eNotHandled means that the object leaves its parts to the stretch points below.
    // eNotApplicable becomes ePartsCannotFollow, for which tellImpossibleShape has a text to
    // print.
    if (const Zorv::ErrorStatus status = object.transformSubentPathsBy(parts, matrix);
        status != Zorv::eNotHandled)
        return status == Zorv::eNotApplicable ? Zorv::ePartsCannotFollow : status;
    ZrArray<ZrGePoint3d> points;
    object.getStretchPoints(points);
    const ZrArray<int> indexes = pointsOfParts(object, entry, points);
    // Points need their own offsets unless the matrix only moves: scaled by 2 about the origin,
    // (3,1,0) goes by (3,1,0) but (5,0,0) by (5,0,0). They were read before the first move, so an
    // earlier step doesn't alter a later offset.
    for (const int index : indexes)
        if (const Zorv::ErrorStatus status =
                object.moveStretchPointsAt({index}, matrix * points[index] - points[index]);
            status != Zorv::eOk)
            return status;
    return indexes.isEmpty() ? Zorv::ePartsCannotFollow : Zorv::eOk;
}

void tellThatWholesAreTaken(const SSet& objects)
{
    int inParts = 0;
    // Counts entries, not parts: an object with three selected edges adds 1.
    for (const ent_id& each : objects)
        inParts += each.hasParts();
    if (inParts > 0)
        sayLoss(Message::WholesAreTaken, inParts);
}

int sset_upd(const SSet& objects, const ZrGeMatrix3d& matrix, int flags, const ZrSSUpdCallback* callback)
{
    if (!curDwg)
        return 0;
    // Lives until the return, so the watchers' endUpdate still falls within it.
    const LongChange change;
    tellWatchers(&ZrSSUpdReactor::beginUpdate);
    keepViews(objects);
    ZrDbObjectIdArray copies;
    const int count = flags & UpdateFlag::Copies ? copy(objects, matrix, flags, callback, copies)
                                                 : transformAll(objects, matrix, flags, callback);
    // The list is local: its pointer is good only during the call.
    if (hearsOfCopies)
        hearsOfCopies(&copies);
    tellWatchers(&ZrSSUpdReactor::endUpdate);
    return count;
}

void SetArrayResultCallback(ArrayResultCallback callback)
{
    hearsOfCopies = callback;
}

void ZrSSUpdReactorManager::addReactor(ZrSSUpdReactor* reactor)
{
    // Kept as a bare pointer, so a reactor must be removed before it is destroyed. Added twice, it
    // hears everything twice and needs two removals.
    watchers().append(reactor);
}

void ZrSSUpdReactorManager::removeReactor(ZrSSUpdReactor* reactor)
{
    watchers().removeFirst(reactor);
}
