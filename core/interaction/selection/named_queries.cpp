// Searches that don't ask where objects are.
#include "application/current_drawing.h"
#include "application/shown_space.h"
#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbSpace.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "regeneration/extents.h"
#include "regeneration/layer_colours.h"
#include "regeneration/ZrOcttree.h"
#include "runtime/ZrRxClass.h"
#include "selected/document_selections.h"
#include "selection/pick_first.h"
#include "selection/private/query_search.h"
#include "selection/private/ZrPickFirstHandler.h"
#include "spaceviews/ShadedCopies.h"
#include "viewports/frozen_layers.h"
#include "viewports/layout_viewports.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{

// Of all sheets, and the model last.
std::vector<ZrDbObjectId> allSpaces()
{
    std::vector<ZrDbObjectId> spaces = zrdbSheetsInTabOrder(*curDwg);
    // Without any listed sheet the drawing's paper space still has to be searched.
    if (spaces.empty())
        spaces.push_back(curDwg->paperSpaceId());
    spaces.push_back(curDwg->modelSpaceId());
    return spaces;
}

} // namespace

ZrQueryEntity::ZrQueryEntity() : m(std::make_unique<Search>(*this)) {}
ZrQueryEntity::~ZrQueryEntity() = default;

void ZrQueryEntity::SetMarker(long long marker)
{
    m->toldMarker = marker;
}

bool ZrQueryEntity::HasPassedNewer() const
{
    return m->hasPassedNewer;
}

bool ZrQueryEntity::HasPassedHidden() const
{
    return m->hasPassedHidden;
}

SSet& ZrQueryEntity::GetSelectionSet() const
{
    // This is the engine's own set, which the next query fills anew. Whoever wants to keep the
    // result copies it.
    return m->found;
}
ZrRejEntHandler& ZrQueryEntity::GetRejectHandler() const
{
    return m->rejects;
}
int ZrQueryEntity::GetNumberOfSelectedGroups() const
{
    return m->groups;
}
SelectorPtr ZrQueryEntity::GetSelector() const
{
    return m->selector;
}
void ZrQueryEntity::GiveUpWhen(bool (*isOutdated)())
{
    m->isOutdated = isOutdated;
}
bool ZrQueryEntity::HasGivenUp() const
{
    return m->hasGivenUp;
}
void ZrQueryEntity::SetMaxWindowOrPolygonSelection(int n)
{
    m->limit = n;
}

void ZrQueryEntity::SetSelected(const SSet* selected, bool adds)
{
    // Only the pointer is kept, so the set must outlive the queries that use it.
    m->selected = selected;
    m->adds = adds;
}

// Adds to found what passes in one space, or nothing if there is no such space. DoAll may call it
// for several spaces in a row, so it must not clear what earlier calls found.
void ZrQueryEntity::Search::walk(ZrDbObjectId block, LNSEL_TYP type)
{
    const ZrDbSpace* const space = zrdbSpaceOf(block);
    const bool isModel = block == curDwg->modelSpaceId(), mayHoldSheet = type != LNSEL_ALL_X && !isModel;
    // What holds for the whole space, a million objects need not be asked.
    const int asked = mask;
    // The bits dropped below are settled for this space only. The next walk needs them again.
    const ZrScopeGuard end([&] { mask = asked; });
    // A test is dropped where the space already answers it: nothing in the worked space lies in
    // another one, the model has no sheet viewports, and without a long transaction there is no
    // work set to be outside of.
    mask &= ~(block == workedSpaceId() ? RejectBit::OtherSpace : 0);
    mask &= ~(isModel ? RejectBit::SheetViewport : 0);
    mask &= ~(GetDocGlobals()->currentLongTransaction().isNull() ? RejectBit::OutsideWorkSet : 0);
    FrozenLayers layers(GetCurVP());
    // Counted before the tests, so this is the most that the space can add.
    int count = 0;
    for (ZrDbStub* entity = space ? space->first(true) : nullptr; entity;
         entity = ZrDbSpace::next(entity, true))
        ++count;
    found.reserve(count); // growing by halves costs more than the search
    // With LNSEL_ALL_X, entities on hidden layers and those that are the sheet itself go on to
    // passes; for other types they are dropped here.
    for (ZrDbStub* entity = space ? space->first(true) : nullptr; entity;
         entity = ZrDbSpace::next(entity, true))
        if (!(type != LNSEL_ALL_X && layers.hide(entity)) &&
            !(mayHoldSheet && isSheetItself(entity->slowObject())) && passes(entity, type))
            found.grow(ent_id(entity));
}

SSet& ZrQueryEntity::DoAll(int flags, int rejectMask, bool includeHidden)
{
    m->begin(flags, rejectMask);
    if (!curDwg)
        return m->found;
    const LNSEL_TYP type = includeHidden ? LNSEL_ALL_X : LNSEL_ALL;
    // Where other spaces are rejected anyway, only the worked one is walked. Otherwise hidden
    // objects are sought on all sheets too, the rest just in the drawing's paper space and the
    // model.
    if (rejectMask & RejectBit::OtherSpace) {
        m->walk(workedSpaceId(), type);
    } else if (includeHidden) {
        for (const ZrDbObjectId space : allSpaces())
            m->walk(space, type);
    } else {
        m->walk(curDwg->paperSpaceId(), type);
        m->walk(curDwg->modelSpaceId(), type);
    }
    return m->found;
}

// Goes back from the last entity of the worked space to the first one that is seen in the view,
// and stops there. If passes refuses that one the result stays empty, as no earlier one is tried.
// What was skipped on the way is noted: HasPassedNewer tells of entities outside the view,
// HasPassedHidden of those on layers that are off or frozen.
SSet& ZrQueryEntity::DoLast(int flags, int rejectMask)
{
    m->begin(flags, rejectMask);
    const SelectionView view;
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!view || !display || !curDwg)
        return m->found;
    followDrawing();
    CrossingBox window; // a fill that has all its edges outside is seen, too
    window.box = view.seen();
    const LogicalWindow seen{window.box.xmin, window.box.ymin, window.box.xmax, window.box.ymax};
    const DisplayRect& place = view.viewport().scale().window;
    eregion region;
    indexRegionOf(place.xMin, place.yMin, place.xMax, place.yMax, region);
    const bool hidesOthers = hidesLines(view.viewport()); // what lies behind faces has no lines
    FrozenLayers layers(&view.viewport());
    const ZrDbSpace* const space = zrdbSpaceOf(workedSpaceId());
    for (ZrDbStub* entity = space ? space->last(true) : nullptr; entity;
         entity = ZrDbSpace::previous(entity, true)) {
        if (layers.hide(entity)) {
            m->hasPassedHidden = true;
            continue;
        }
        // Without graphics an entity is skipped silently, and neither note is set.
        if (!entity->graphics)
            continue;
        const int layer = static_cast<int>(entity->graphics->layer);
        const bool isOn = !layerCache()[layer].isHidden() && !view.viewport().isLayerFrozen(layer);
        // The tests build on each other: only what overlaps the region has its segment looked at,
        // and only what is near by that is given to meets.
        const bool isThere = !ZrOcttree::entityDisjoint(region, entity);
        const bool isNear = isThere && ZorvVectorIterator::mayMeet(*display, segmentOf(entity),
                                                                   view.viewport().index(), seen);
        // Where faces hide lines, overlapping the region on a layer that is on is enough to count
        // as seen, even if meets says no.
        const bool isSeen = (isNear && m->meets(view, entity, window)) || (isThere && isOn && hidesOthers);
        const bool isOutside = !isSeen && isOn && !isSheetItself(entity->slowObject());
        if (!isSeen) {
            m->hasPassedNewer |= isOutside;
            m->hasPassedHidden |= !isOn;
            continue;
        }
        m->selector = std::make_shared<Selector>(Selector::Last);
        if (m->passes(entity, LNSEL_LAST))
            m->take(m->entry(entity));
        m->addGroups();
        break;
    }
    return m->found;
}

SSet& ZrQueryEntity::Search::copy(const SSet& set, LNSEL_TYP type)
{
    FrozenLayers layers(GetCurVP());
    for (SSet::Walk entry = set.begin(); entry != set.end(); ++entry) {
        ZrDbStub* const entity = entry->entity;
        if (entity->isErased())
            continue;
        if (type == LNSEL_PREVIOUS && layers.hide(entity)) // since it was selected
            continue;
        // Members of a group have a test of their own in place of passes.
        if (!(type == LNSEL_GROUP ? comesWithGroup(entity) : passes(entity, type)))
            continue;
        // Asked before take, this is the place that the entry is about to get, and its highlighted
        // paths must go to the same one.
        const int place = found.node_count();
        take(*entry);
        for (const ZrDbFullSubentPath& path : set.getCustomHighlight(entry.place()))
            found.addCustomHighlight(place, path);
    }
    return found;
}

SSet& ZrQueryEntity::DoSelection(const SSet& set, int flags, int rejectMask)
{
    const SSet given = set; // it may be this engine's own
    m->begin(flags, rejectMask);
    return m->copy(given, LNSEL_SSET);
}

SSet& ZrQueryEntity::DoGroup(const SSet& members, int flags, int rejectMask)
{
    // No copy is made here as in DoSelection, so members must not be the set that this engine
    // itself returns.
    m->begin(flags, rejectMask);
    return m->copy(members, LNSEL_GROUP);
}

SSet& ZrQueryEntity::DoPrevious(int flags, int rejectMask)
{
    m->begin(flags, rejectMask);
    const DocumentSelections* const selections = documentSelections();
    if (!selections)
        return m->found;
    // If previous is empty, the set in erased is offered instead. copy skips whatever is still
    // erased, so only objects that came back are found.
    const bool wasErased = selections->previous.is_empty(); // undo may have brought it back
    return m->copy(wasErased ? selections->erased : selections->previous, LNSEL_PREVIOUS);
}

SSet& ZrQueryEntity::DoImplied(int flags, int rejectMask)
{
    m->begin(flags, rejectMask);
    if (!hasPickedFirst())
        return m->found;
    const ZrString& wanted = pickFirstState()->filter;
    const SSet& picked = documentSelections()->picked;
    SSet filtered;
    // Names must be equal, so objects of a kind derived from the wanted one are left out.
    if (!wanted.empty())
        for (const ent_id& entry : picked)
            if (const ZrRxClass* const kind = entry.entity.objectClass(); kind && wanted == kind->name())
                filtered.grow(entry);
    m->copy(wanted.empty() ? picked : filtered, LNSEL_PICKED_FIRST);
    m->countGroups();
    // After this query GetNumberOfSelectedGroups gives 0, whatever was counted.
    m->groups = 0;
    return m->found;
}
