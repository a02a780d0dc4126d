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

static bool isIn(const SelectionView& view, Shape& shape, const ZrGePoint3d& point)
{
    const ZrGePoint3d seen = view.viewport().cvwtd(point);
    const ZrGePoint2d place(seen.x, seen.y);
    shape.begin();
    return std::ranges::any_of(view.edges({place, place}, false),
                               [&](const svector& each) { return shape.test(each) == Verdict::Take; });
}

namespace
{

// The points that whole rows of ordinates are measured from. They lie far away from these, and often where
// nothing is drawn: only those go along that an object takes with it.
class ZeroPoints
{
public:
    ZeroPoints(const SSet& selected, const SelectionView& view, Shape& shape)
        : m_selected(selected), m_view(view), m_shape(shape)
    {
    }

    bool goAlong(const ZrDbOrdinateDimension& dimension)
    {
        const ZrGePoint3d zero = dimension.origin();
        const auto known = std::ranges::find(m_known, zero, &Known::first);
        if (known != m_known.end())
            return known->second;
        return m_known.emplace_back(zero, isIn(m_view, m_shape, zero) && isTaken(dimension)).second;
    }

private:
    using Known = std::pair<ZrGePoint3d, bool>;

    bool isTaken(const ZrDbOrdinateDimension& dimension) const
    {
        for (const ent_id& each : m_selected)
            if (const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
                entity && !entity->isKindOf(ZrDbDimension::desc()) && takes(*entity, dimension))
                return true;
        return false;
    }

    static bool takes(const ZrDbEntity& entity, const ZrDbOrdinateDimension& dimension) // by a corner
    {
        ZrArray<ZrGePoint3d> moved;
        entity.getStretchPoints(moved);
        return std::ranges::find(moved, dimension.origin()) != moved.end();
    }

    const SSet& m_selected;
    const SelectionView& m_view;
    Shape& m_shape;
    std::vector<Known> m_known;
};

} // namespace

// What is tied follows by itself, and only where its object goes.
static bool hasFreeFootIn(const ZrDbDimension& dimension, const SelectionView& view, Shape& shape,
                          ZeroPoints& zeroPoints)
{
    const std::vector<ZrGePoint3d> feet = dimension.feet();
    const auto* const ordinate = ZrDbOrdinateDimension::cast(&dimension);
    for (std::size_t i = 0; i < feet.size(); ++i)
        if ((ordinate && i > 0 ? zeroPoints.goAlong(*ordinate) : isIn(view, shape, feet[i])) &&
            !isTied(dimension, static_cast<int>(i)))
            return true;
    return false;
}

void ZrQueryEntity::Search::addByFeet(const SelectionView& view, Shape& shape, LNSEL_TYP type)
{
    ZeroPoints zeroPoints(found, view, shape);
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
        const bool isMeant = dimension && hasFreeFootIn(*dimension, view, shape, zeroPoints) &&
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
