/*
 * Finds out what became of dimensions on a sheet when views they measure through have changed or
 * are gone. The states from before keep how each view put the model on the sheet, and comparing
 * this with the view of today gives a motion on the sheet. An erased view can't be compared, so
 * its old placement is stored with the ties by keepLostViews, and spaceBefore takes it from there.
 */
#include "text/changed_views.h"

#include <algorithm>

#include "database/dimensions/dimension_ties.h"
#include "database/dimensions/measured_space.h"
#include "database/open_objects.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbViewport.h"
#include "text/new_views.h"

bool isView(ZrDbObjectId id)
{
    return id.objectClass() == ZrDbViewport::desc();
}

bool knowsView(ZrDbObjectId ties, ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbViewport> view(id);
    return view && view->hasPersistentReactor(ties);
}

// None: it is no view, or has shown nothing.
static const OldState* viewBefore(ZrDbObjectId id, const OldStates& before)
{
    const OldState* const old = stateBefore(id, before);
    return old && old->scale > 0 ? old : nullptr;
}

zr::MeasuredSpace spaceBefore(zr::MeasuredSpace space, const ZrDbDimAssoc& ties, const OldStates& before)
{
    if (!space.isOnSheet)
        return space;
    // A view that is erased doesn't open and so knows no ties: then the stored placement counts,
    // and without one the space stays as it was handed in.
    if (!knowsView(ties.objectId(), space.through))
        space.toDimension = placeInLostView(ties.objectId()).value_or(space.toDimension);
    else if (const OldState* const view = viewBefore(space.through, before))
        space.toDimension = view->toSheet;
    return space;
}

// Nothing: it is no view, or gone.
static std::optional<ZrGeMatrix3d> wayOf(ZrDbObjectId id, const OldStates& before)
{
    const OldState* const old = viewBefore(id, before);
    const ZrDbObjectPointer<ZrDbViewport> view(old ? id : ZrDbObjectId());
    // The old view is undone first, then the new one applied. With the scale gone from 0.5 to 1
    // about the origin, (10, 0) on the sheet is (20, 0) in the model, and so (20, 0) on the sheet
    // now.
    return view && view->customScale() > 0 ? std::optional(zr::fromModel(*view) * old->toSheet.inverse())
                                           : std::nullopt;
}

std::optional<ZrGeMatrix3d> wayOfView(ZrDbObjectId ties, const ChangedObjects& changed,
                                      const OldStates& before)
{
    for (const ZrDbObjectId each : changed)
        if (const auto way = knowsView(ties, each) ? wayOf(each, before) : std::nullopt)
            return way;
    return {};
}

static bool isSeenTurned(const ZrDbDimAssoc& ties, const ChangedObjects& changed, const OldStates& before)
{
    // No motion at all counts as not turned.
    const auto isTurned = [](const std::optional<ZrGeMatrix3d>& way) { return way && turnsPlan(*way); };
    // If views alone have changed, one that turned is enough. Otherwise each point that is
    // followed must sit on something that turned, and the dimension must measure through a view.
    if (std::ranges::all_of(changed, isView))
        return std::ranges::any_of(changed, [&](ZrDbObjectId id) { return isTurned(wayOf(id, before)); });
    for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i)
        if (ties.follows(i) && !isTurned(moveOf(ties.pointRef(i).geometry, before)))
            return false;
    const ZrDbObjectPointer<ZrDbDimension> dimension(ties.dimObjId());
    return dimension && !zr::viewOf(ties, *dimension).isNull();
}

ZrString toldThroughView(ZrDbObjectId id, const ChangedObjects& changed, const OldStates& before)
{
    const ZrDbObjectPointer<ZrDbDimAssoc> ties(id);
    const ZrDbObjectPointer<ZrDbDimension> dimension(
        ties && isSeenTurned(*ties, changed, before) ? ties->dimObjId() : ZrDbObjectId());
    return dimension ? dimension->shownText() : ZrString();
}

void keepLostViews(ZrDbObjectId ties, const ChangedObjects& changed, const OldStates& before)
{
    for (const ZrDbObjectId id : changed)
        if (const OldState* const view = id.isErased() ? viewBefore(id, before) : nullptr)
            keepLostView(ties, view->toSheet);
}

bool hasLostView(ZrDbObjectId id, const ChangedObjects& changed)
{
    const auto isErasedView = [](ZrDbObjectId each) { return each.isErased() && isView(each); };
    // Ties are opened only when a view was erased, for other changes can't lose one. An end
    // without a space is then one that no view shows.
    const ZrDbObjectPointer<ZrDbDimAssoc> ties(std::ranges::any_of(changed, isErasedView) ? id
                                                                                          : ZrDbObjectId());
    const ZrDbObjectPointer<ZrDbDimension> dimension(ties ? ties->dimObjId() : ZrDbObjectId());
    return dimension && std::ranges::any_of(zr::tiedEnds(*ties, *dimension),
                                            [](const zr::TiedEnd& end) { return !end.space; });
}
