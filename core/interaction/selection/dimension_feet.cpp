// Whoever stretches a corner means the dimensions of it, too, though their lines begin a little beside it.
#include <algorithm>
#include <set>

#include "database/open_objects.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbSpace.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "runtime/ZrRxClass.h"
#include "selection/private/query_search.h"
#include "viewports/ZrViewport.h"

static bool isTied(const ZrDbDimension& dimension, int foot)
{
    return std::ranges::any_of(dimension.reactors(), [&](ZrDbObjectId listener) {
        const ZrDbObjectPointer<ZrDbDimAssoc> ties(listener);
        return ties && ties->dimObjId() == dimension.objectId() && ties->follows(foot);
    });
}

// What is tied follows by itself, and only where its object goes.
static bool hasFreeFootIn(const ZrDbDimension& dimension, const SelectionView& view, Shape& shape)
{
    std::vector<ZrGePoint3d> feet = dimension.feet();
    if (dimension.isKindOf(ZrDbOrdinateDimension::desc())) // the others count from far away
        feet.resize(1);
    shape.begin();
    for (int i = 0; i < static_cast<int>(feet.size()); ++i) {
        const ZrGePoint3d seen = view.viewport().cvwtd(feet[static_cast<std::size_t>(i)]);
        const ZrGePoint2d place(seen.x, seen.y);
        for (const svector& point : view.edges({place, place}, false))
            if (shape.test(point) == Verdict::Take && !isTied(dimension, i))
                return true;
    }
    return false;
}

void ZrQueryEntity::Search::addByFeet(const SelectionView& view, Shape& shape, LNSEL_TYP type)
{
    const ZrDbSpace* const space = zrdbSpaceOf(spaceOf(view));
    for (ZrDbStub* each = space ? space->first(true) : nullptr; each; each = ZrDbSpace::next(each, true)) {
        if (givesUp())
            return;
        const ZrDbObjectId id(each);
        if (!id.objectClass()->isDerivedFrom(ZrDbDimension::desc()) || found.find(id) >= 0)
            continue;
        vectors.start(*ZrDisplay::curDisplay(), segmentOf(each), view.viewport().index());
        if (vectors.atEnd()) // it is hidden
            continue;
        const ZrDbObjectPointer<ZrDbDimension> dimension(id);
        const bool isMeant = dimension && hasFreeFootIn(*dimension, view, shape) &&
                             !meets(view, each, shape); // else the user has taken it out again
        vectors.leave();
        if (isMeant && passes(id, type))
            take(entry(id));
    }
}

void ZrQueryEntity::Search::addByFeetInEarlierWindows()
{
    std::set<SelectorPtr> windows;
    for (const ent_id& each : found)
        for (SelectorPtr pick = each.selector; pick; pick = pick->earlier)
            if (pick->type() == Selector::Crossing)
                windows.insert(pick);
    const SelectionView view;
    for (const SelectorPtr& window : windows) {
        if (!view || view.viewport().windowNumber() != window->viewport)
            continue;
        Places places; // the view may have moved since
        for (const SelectorPoint& corner : window->points) {
            const ZrGePoint3d seen = view.viewport().cvwtd(corner.flat);
            places.emplace_back(seen.x, seen.y);
        }
        selector = window;
        Polygon shape(view.border(places), nullptr, true);
        addByFeet(view, shape, LNSEL_PICKED_FIRST);
    }
}
