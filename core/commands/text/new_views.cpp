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
struct KnownViews {
    ZrDbObjectId sheet;
    std::map<ZrDbObjectId, ZrGeMatrix3d> places; // where each of them shows the model
};
} // namespace

static std::map<ZrDbObjectId, ZrGeMatrix3d> placesNow()
{
    std::map<ZrDbObjectId, ZrGeMatrix3d> places;
    for (const ZrDbObjectId id : viewportsOfLayout())
        if (const ZrDbObjectPointer<ZrDbViewport> view(id); view && !isSheetItself(view))
            places.emplace(id, zr::fromModel(*view));
    return places;
}

static bool showsOtherPlaces()
{
    KnownViews& known = GetDocGlobals()->part<KnownViews>();
    const KnownViews before = std::exchange(known, {curDwg->paperSpaceId(), placesNow()});
    return before.sheet == known.sheet && std::ranges::any_of(known.places, [&](const auto& now) {
               const auto old = before.places.find(now.first);
               return old == before.places.end() || !old->second.isEqualTo(now.second);
           });
}

// Null: it hasn't lost any, or nothing shows that.
static ZrDbObjectId viewFoundAgain(const ZrDbDimAssoc& ties, const ZrDbDimension& dimension)
{
    const ZrDbObjectId id = zr::viewOf(ties, dimension);
    const ZrDbObjectPointer<ZrDbViewport> view(id);
    return view && !view->hasPersistentReactor(ties.objectId()) ? id : ZrDbObjectId();
}

void addThoseSeenAgain(std::map<ZrDbObjectId, ChangedObjects>& followers)
{
    if (!curDwg || isTileModeOn() || !showsOtherPlaces())
        return;
    for (const ZrDbObjectId id : zr::entitiesOf(curDwg->paperSpaceId())) {
        const ZrDbObjectPointer<ZrDbDimension> dimension(id);
        for (const ZrDbObjectId listener : dimension ? dimension->reactors() : ZrDbObjectIdArray())
            if (const ZrDbObjectPointer<ZrDbDimAssoc> ties(followers.contains(listener) ? ZrDbObjectId()
                                                                                        : listener);
                ties && ties->dimObjId() == id)
                if (const ZrDbObjectId view = viewFoundAgain(*ties, *dimension); !view.isNull())
                    followers[listener].insert(view);
    }
}
