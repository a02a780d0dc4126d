/*
 * Brings dimensions on a sheet together with a view that shows again what they measure.
 * addThoseSeenAgain first asks showsOtherPlaces whether a view on the current sheet is new or
 * shows the model elsewhere, and only then goes through the sheet's dimensions. keepLostView and
 * placeInLostView store and return where a lost view had shown the model. Both memories belong to
 * the document, one kept by sheet and the other by ties.
 */
#include "text/new_views.h"

#include <algorithm>
#include <utility>

#include "application/current_drawing.h"
#include "application/shown_space.h"
#include "application/ZrDocGlobals.h"
#include "database/clone/cloner.h"
#include "database/dimensions/dimension_ties.h"
#include "database/dimensions/measured_space.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbViewport.h"
#include "viewports/layout_viewports.h"

namespace
{
using Places = std::map<ZrDbObjectId, ZrGeMatrix3d>; // where a view shows the model on its sheet
struct KnownPlaces {
    std::map<ZrDbObjectId, Places> bySheet;
};
struct LostViews {
    Places byTies;
};
} // namespace

static Places placesNow()
{
    Places places;
    for (const ZrDbObjectId id : viewportsOfLayout())
        if (const ZrDbObjectPointer<ZrDbViewport> view(id); view && !isSheetItself(view))
            places.emplace(id, zr::fromModel(*view));
    return places;
}

// Each call replaces what is remembered of the sheet, so asking again right away gives false. So
// does the first call for a sheet, with nothing to compare. If A and B are remembered, an
// unchanged A alone gives false, but A and C give true.
static bool showsOtherPlaces()
{
    auto& known = GetDocGlobals()->part<KnownPlaces>().bySheet;
    const auto [sheet, isFirst] = known.try_emplace(curDwg->paperSpaceId());
    const Places before = std::exchange(sheet->second, placesNow());
    return !isFirst && std::ranges::any_of(sheet->second, [&](const auto& now) {
        const auto old = before.find(now.first);
        return old == before.end() || !old->second.isEqualTo(now.second);
    });
}

// Null: it hasn't lost any, or nothing shows that.
static ZrDbObjectId viewFoundAgain(const ZrDbDimAssoc& ties, const ZrDbDimension& dimension)
{
    const ZrDbObjectId id = zr::viewOf(ties, dimension);
    const ZrDbObjectPointer<ZrDbViewport> view(id);
    // A view that has the ties among its reactors already isn't found again.
    return view && !view->hasPersistentReactor(ties.objectId()) ? id : ZrDbObjectId();
}

void addThoseSeenAgain(std::map<ZrDbObjectId, ChangedObjects>& followers)
{
    if (!curDwg || isTileModeOn() || !showsOtherPlaces())
        return;
    for (const ZrDbObjectId id : zr::entitiesOf(curDwg->paperSpaceId())) {
        const ZrDbObjectPointer<ZrDbDimension> dimension(id);
        // Ties that are among the followers already are passed over by opening a null id in their
        // place.
        for (const ZrDbObjectId listener : dimension ? dimension->reactors() : ZrDbObjectIdArray())
            if (const ZrDbObjectPointer<ZrDbDimAssoc> ties(followers.contains(listener) ? ZrDbObjectId()
                                                                                        : listener);
                ties && ties->dimObjId() == id)
                if (const ZrDbObjectId view = viewFoundAgain(*ties, *dimension); !view.isNull())
                    followers[listener].insert(view);
    }
}

void keepLostView(ZrDbObjectId ties, const ZrGeMatrix3d& toSheet)
{
    // A later loss replaces the place kept from an earlier one; reading it doesn't remove it.
    if (ZrDocGlobals* const document = GetDocGlobals())
        document->part<LostViews>().byTies.insert_or_assign(ties, toSheet);
}

std::optional<ZrGeMatrix3d> placeInLostView(ZrDbObjectId ties)
{
    ZrDocGlobals* const document = GetDocGlobals();
    if (!document)
        return {};
    const Places& known = document->part<LostViews>().byTies;
    const auto place = known.find(ties);
    return place == known.end() ? std::nullopt : std::optional(place->second);
}
