/*
 * Reads and changes selection sets for modules: those of the current document and those known by a
 * zds_name. Functions of the first kind go through documentSelections and allow for its being
 * null. Those that put entities or paths into named sets or take them out check them against the
 * drawing first, then find or make the set, so an invalid entry leaves the set as it was. Results
 * mostly go back as list statuses, and the functions for one path hand it to those for several.
 */
#include "modules/selection/selection_sets.h"

#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/group_lists.h"
#include "database/stub.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbImpEntity.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocManager.h"
#include "geometry/matrices.h"
#include "modules/selection/nested_selection.h"
#include "notices/ZrEditorImp.h"
#include "regeneration/layer_colours.h"
#include "runtime/modules.h"
#include "scripting/private/entity_names.h"
#include "scripting/private/selection_mode.h"
#include "scripting/selection_sets.h"
#include "selected/document_selections.h"
#include "selected/search_context.h"
#include "selected/SSet.h"
#include "selection/current_selection.h"
#include "selection/pick_first.h"
#include "selection/private/filter_notices.h"
#include "selection/private/ZrPickFirstHandler.h"
#include "selection/selection_data.h"
#include "selection/selection_filter.h"
#include "selection/SSetLayerIndex.h"
#include "selection/sub_selection.h"
#include "selection/ZrEdSelectionSetService.h"
#include "selection/ZrEntitySelector.h"
#include "selection/ZrQueryEntity.h"
#include "throat/command_processors.h"
#include "throat/CommandProcessor.h"
#include "throat/list_errors.h"
#include "viewports/ZrViewport.h"

using Zorv::ErrorStatus;

ErrorStatus zredGetCurrentSelectionSet(ZrDbObjectIdArray& ids)
{
    // Without selections, ids keeps what it held and the answer is still eOk.
    if (const DocumentSelections* selections = documentSelections())
        ids = selections->previous.ids();
    return Zorv::eOk;
}

bool zredIdIsInCurrentSelectionSet(ZrDbObjectId id)
{
    const DocumentSelections* const selections = documentSelections();
    return selections && selections->previous.find(id) >= 0;
}

ErrorStatus zredGetFullSubentPathsForCurrentSelection(ZrDbObjectId id, ZrArray<ZrDbFullSubentPath>& paths)
{
    // Cleared before anything can fail, so both error answers come with an empty array.
    paths.clear();
    const DocumentSelections* const selections = documentSelections();
    const int place = selections ? selections->previous.find(id) : -1;
    if (place < 0)
        return Zorv::eKeyNotFound;
    const ent_id& entry = selections->previous.at(place);
    if (!entry.hasParts())
        return noPartSelected;
    for (const subent_id& part : *entry.parts)
        paths.append(ZrDbFullSubentPath(id, part.id));
    return Zorv::eOk;
}

int zredMakeSelectionSet(int flags, int rejectMask, ZrArray<ZrDbFullSubentPath>& paths,
                         const ZrEntitySelectorPrompts& prompts)
{
    SSet set;
    const int count = ZrEntitySelector().MakeSelectionSet(set, flags, rejectMask, prompts);
    // Paths are added to the caller's array, which isn't cleared here. The answer counts objects,
    // so it needn't equal the number of paths: one object can have several selected parts.
    for (const ent_id& entry : set)
        extractFullSubentPath(entry, paths);
    return count;
}

using Status = Zorv::ErrorStatus;

Status zredGetSelectionServiceVportId(const ZrEdSelectionSetService* service, int index,
                                      ZrDbObjectId& viewport)
{
    return service ? service->vportId(index, viewport) : Zorv::eBadArgument;
}

bool zredGetFullSubentPathArray(const ZrEdSelectionSetService* service, bool ofAnswer, int index,
                                ZrArray<ZrDbFullSubentPath>& paths)
{
    return service && service->getFullSubentPaths(ofAnswer, index, paths) == Zorv::eOk;
}

void zredSetIgnoredEntAndDuplicatedBlkCount(ZrEdSelectionSetService* service, int ignored, int duplicated)
{
    if (service)
        service->uncounted = {ignored, duplicated};
}

int zredSSCopy(const zds_name* set, zds_name* copy)
{
    const SSet* const source = findSelectionSet(set);
    // The new set is made only once the source is found, so a wrong name doesn't leave an empty
    // set behind.
    SSet* const target = source && copy ? newSelectionSet(*copy) : nullptr;
    if (target)
        *target = *source;
    return listStatus(target);
}

int zredSSSubentAdd(const ZrDbFullSubentPath& path, const zds_name* set, zds_name* result)
{
    // A list of one, so the checks for several paths hold here too.
    return zredSSSubentAddMultiple({path}, set, result);
}

int zredSSSubentDel(const ZrDbFullSubentPath& path, const zds_name* set)
{
    return zredSSSubentDelMultiple({path}, set);
}

int zredSSSetSubentTypes(std::span<const int> types)
{
    CommandProcessor* const processor = GetCommandProcessor();
    // The types belong to the running command, so without one there is nowhere to keep them.
    if (!processor || !processor->commandStack().current())
        return ListStatus::Error;
    // Replaces the earlier types instead of adding to them; an empty span therefore lifts the
    // restriction.
    processor->subentTypesForCurrentCommand().assign(types.begin(), types.end());
    return ListStatus::Normal;
}

int zredSSClearPrevious()
{
    DocumentSelections* const selections = documentSelections();
    if (!selections)
        return ListStatus::Error;
    // Rejected tells a caller that there was nothing to clear, apart from Error, which means that
    // there are no selections at all.
    if (selections->previous.is_empty())
        return ListStatus::Rejected;
    selections->previous.term();
    return ListStatus::Normal;
}

int zds_ssgetNested(const wchar_t*, const ZrDbObjectIdArray& containers, int level,
                    ZrDbObjectIdArray& selected)
{
    return listStatus(zrdbSsgetAtLevelInternal(containers, level, selected));
}

int zredGetSelectionContext()
{
    const DocumentSelections* const selections = documentSelections();
    return selections ? selections->context : SelectionContext::None;
}

int eidGetCurSelLayerIndex(SSetLayerIndex& index)
{
    // Emptied once, ahead of both sets, so nothing from an earlier call remains. Without
    // selections the length of the emptied index is answered.
    index.empty();
    if (const DocumentSelections* const selections = documentSelections()) {
        index.compute(selections->previous);
        index.compute(selections->picked);
    }
    return index.length();
}

// Makes the entity the only picked object, then looks for a hit at the first point and lets the
// handler select parts from there to the second. The order matters: hit test and handler both work
// on the picked set that the first step has filled.
bool zredSubSelect(const ZrDbObjectId& entity, const ZrGePoint3d& from, const ZrGePoint3d& to)
{
    DocumentSelections* const selections = documentSelections();
    SSet one;
    if (!selections || activity().commandDepth >= 2 || one.add(entity) < 0)
        return false;
    pickedFirst().replaceAndTell(one);
    if (selections->picked.count() != 1) { // a filter has changed it
        pickedFirst().clear();
        return false;
    }
    // The points come in user coordinates and are turned into world coordinates before either is
    // used.
    ZrGePoint3d first, second;
    cvutw(from.data(), first.data());
    cvutw(to.data(), second.data());
    const SubSelectHit hit = hitTest(first, selections->picked, SelectionFilterFlag::PickedFirst);
    // Without a hit the handler isn't called. The entity stays picked then, as it does when the
    // handler selects no part.
    return hit &&
           ZrPickFirstHandler(selections->picked).subSelect(hit, first, second, false, selections->picked) !=
               ZrPickFirstHandler::PartPick::Nothing;
}

void zredSetPickFirstHandlerFilter(const ZrString& className)
{
    if (PickFirstState* const state = pickFirstState())
        state->filter = className;
}

namespace
{
// False: one of them isn't valid. Null names are passed over.
bool readNames(std::span<const zds_name> names, ZrDbObjectIdArray& ids)
{
    // On failure ids may already hold the names before the invalid one, so callers must not use it
    // then.
    for (const zds_name& name : names) {
        if (name[0] == 0)
            continue;
        const ZrDbObjectId id = drawnEntity(&name);
        if (id.isNull())
            return false;
        ids.append(id);
    }
    return true;
}

bool areDrawn(const ZrArray<ZrDbFullSubentPath>& paths)
{
    // True for an empty array, since no path in it fails. Callers that need at least one path have
    // to check that themselves.
    return std::ranges::all_of(paths, [](const ZrDbFullSubentPath& path) {
        return !path.objectIds().isEmpty() && !drawnEntity(path.objectIds().last()).isNull();
    });
}
} // namespace

int zredSSAddMultiple(std::span<const zds_name> entities, const zds_name* set, zds_name* result,
                      bool allowsDuplicates)
{
    ZrDbObjectIdArray ids;
    // Names are read before growingSet is called, so an invalid one neither changes a set nor
    // makes a new one.
    if (!result || !readNames(entities, ids))
        return ListStatus::Error;
    SSet* const target = growingSet(set, *result);
    if (!target)
        return ListStatus::Error;
    if (!allowsDuplicates)
        return listStatus(target->addMultiple(ids, false));
    // Each id is appended in its turn without asking whether it is there, so the names A, A give
    // two entries.
    for (const ZrDbObjectId id : ids)
        target->apnd(id, {}, false);
    return ListStatus::Normal;
}

int zredSSDelMultiple(std::span<const zds_name> entities, const zds_name* set)
{
    ZrDbObjectIdArray ids;
    // No names, or nothing but null ones, is an error here, unlike in zredSSAddMultiple.
    SSet* const target = readNames(entities, ids) && !ids.isEmpty() ? findSelectionSet(set) : nullptr;
    bool areAll = target != nullptr;
    // A missing member doesn't stop the loop, because del stands before areAll in the condition.
    // For A, X, B with X not in the set, A and B are removed and the answer still says that not
    // all were.
    for (const ZrDbObjectId id : ids)
        areAll = target && target->del(ent_id(id), false) >= 0 && areAll;
    return listStatus(areAll);
}

int zredSSSubentMemb(const ZrDbFullSubentPath& path, const zds_name* set)
{
    const SSet* const target = areDrawn({path}) ? findSelectionSet(set) : nullptr;
    if (!target)
        return ListStatus::Error;
    // subentIn compares whole entries, so the path is wrapped as an entry with a single part.
    ent_id entry(path.objectIds().last());
    entry.parts = std::make_shared<const std::vector<subent_id>>(
        std::vector<subent_id>{{path.subentId(), {}, 0, false}});
    return listStatus(target->subentIn(entry));
}

int zredSSSubentLength(const zds_name* set, int index, int* length)
{
    const SSet* const target = findSelectionSet(set);
    // The index counts members; get_nth turns it into the place that at needs, or a negative
    // number.
    const int place = target ? target->get_nth(index) : -1;
    const ent_id* const member = place < 0 ? nullptr : &target->at(place);
    // A member selected as a whole has length 0, which is not an error. On failure length stays
    // untouched.
    if (member && length)
        *length = member->parts ? static_cast<int>(member->parts->size()) : 0;
    return listStatus(member && length);
}

int zredSSSubentName(const zds_name* set, int index, int part, ZrDbFullSubentPath& path)
{
    const SSet* const target = findSelectionSet(set);
    const int place = target ? target->get_nth(index) : -1;
    const ent_id* const member = place < 0 ? nullptr : &target->at(place);
    // Parts are counted from 0. A member selected as a whole has none, so each part number is an
    // error for it.
    if (!member || !member->parts || part < 0 || part >= static_cast<int>(member->parts->size()))
        return ListStatus::Error;
    path = ZrDbFullSubentPath(member->entity, (*member->parts)[static_cast<std::size_t>(part)].id);
    return ListStatus::Normal;
}

int zredSSSubentAddMultiple(const ZrArray<ZrDbFullSubentPath>& paths, const zds_name* set, zds_name* result)
{
    // The paths are checked before growingSet, so none is added and no set is made when one of
    // them isn't drawn. An empty array passes the check.
    SSet* const target = result && areDrawn(paths) ? growingSet(set, *result) : nullptr;
    return listStatus(target && target->addSubentitySelectionMultiple(paths));
}

int zredSSSubentDelMultiple(const ZrArray<ZrDbFullSubentPath>& paths, const zds_name* set)
{
    // The empty array is refused here explicitly, as areDrawn would accept it.
    SSet* const target = !paths.isEmpty() && areDrawn(paths) ? findSelectionSet(set) : nullptr;
    return listStatus(target && target->removeSubentitySelectionMultiple(paths, false));
}

int zdsi_kcabtes(SelectionCallback keywords, SelectionCallback others)
{
    // Only the status of the second call is answered; that of the first is dropped.
    zredSSSetKwordCallbackPtr(keywords);
    return zredSSSetOtherCallbackPtr(others);
}

int zdsi_kcabteg(SelectionCallback* keywords, SelectionCallback* others)
{
    zredSSGetKwordCallbackPtr(keywords);
    return zredSSGetOtherCallbackPtr(others);
}

int zredSSSubentNameX(resbuf** list, const zds_name* name, int index, int part, int flags)
{
    const SSet* const set = list ? findSelectionSet(name) : nullptr;
    const int place = set ? set->get_nth(index) : -1;
    const ent_id entry = set ? set->at(place) : ent_id();
    // On this way out the caller's list stays as it was.
    if (!entry.hasParts() || part < 0 || part >= static_cast<int>(entry.parts->size()))
        return ListStatus::Error;
    *list = selectionDescription(entry, (*entry.parts)[static_cast<std::size_t>(part)], flags);
    return ListStatus::Normal;
}

void zrediSetSelectedEntitySelectionMarker(ZrQueryEntity& query, long long marker)
{
    query.SetMarker(marker);
}
