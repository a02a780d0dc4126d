/*
 * Sorts drawables by their bounds into a tree of halved regions, each drawable in the deepest part
 * that holds it whole. A search then walks down only the halves that its window reaches. m_places
 * remembers the part of each drawable, so erasing needs no search of the tree.
 */
#include "transients/private/ZrTransientOcttree.h"

#include <algorithm>
#include <array>
#include <numeric>

struct ZrTransientOcttree::Part {
    struct Item {
        ZrGiDrawable* drawable;
        LogicalWindow bounds;
    };
    enum Side { Low, High, Both };
    // Cuts alternate between the axes, so 16 levels are 8 cuts each way: a view 4096 pixels wide
    // ends in parts 16 wide.
    static constexpr int deepest = 16; // some pixels are left then

    LogicalWindow region; // what has no neighbour goes on without end
    int depth = 0;
    std::vector<Item> items;
    std::array<std::unique_ptr<Part>, 2> halves;

    bool isCutAcross() const { return depth % 2; }
    int middle() const
    {
        return isCutAcross() ? std::midpoint(region.y1, region.y2) : std::midpoint(region.x1, region.x2);
    }
    Side sideOf(const LogicalWindow& bounds) const
    {
        const auto [from, to] =
            isCutAcross() ? std::pair(bounds.y1, bounds.y2) : std::pair(bounds.x1, bounds.x2);
        // The middle itself belongs to the low half. With a middle of 511, bounds 500 to 511 are
        // Low, 512 to 600 are High, and 511 to 512 are Both.
        return from > middle() ? High : to <= middle() ? Low : Both;
    }
    Part& half(Side side)
    {
        if (halves[side])
            return *halves[side];
        halves[side] = std::make_unique<Part>(Part{region, depth + 1, {}, {}});
        // The new half starts with the whole region, then one edge moves to the middle: 0 to 1023
        // becomes 0 to 511 or 511 to 1023.
        LogicalWindow& own = halves[side]->region;
        (isCutAcross() ? (side == Low ? own.y2 : own.y1) : (side == Low ? own.x2 : own.x1)) = middle();
        return *halves[side];
    }
};

ZrTransientOcttree::ZrTransientOcttree(const LogicalWindow& view)
    : m_root(std::make_unique<Part>(Part{view, 0, {}, {}}))
{
}

ZrTransientOcttree::~ZrTransientOcttree() = default;

void ZrTransientOcttree::addTransient(ZrGiDrawable* drawable, const LogicalWindow& bounds)
{
    // A drawable that is there keeps its old bounds. To move it, erase it and add it again.
    const auto [place, isNew] = m_places.emplace(drawable, nullptr);
    if (!isNew)
        return;
    Part* part = m_root.get();
    for (auto side = part->sideOf(bounds); side != Part::Both && part->depth < Part::deepest;
         side = part->sideOf(bounds))
        part = &part->half(side);
    part->items.push_back({drawable, bounds});
    // This pointer stays good because parts are held by unique_ptr and aren't removed while the
    // tree lives, even when they are empty.
    place->second = part;
}

bool ZrTransientOcttree::eraseTransient(const ZrGiDrawable* drawable)
{
    // The address is just compared, so the drawable itself isn't touched. Only the items of its
    // own part are looked through.
    const auto place = m_places.extract(drawable);
    if (place)
        std::erase_if(place.mapped()->items,
                      [=](const Part::Item& item) { return item.drawable == drawable; });
    return !place.empty();
}

void ZrTransientOcttree::collect(const Part& part, const LogicalWindow& window,
                                 std::vector<ZrGiDrawable*>& found)
{
    for (const Part::Item& item : part.items)
        if (const LogicalWindow& b = item.bounds; window.meets(b.x1, b.y1, b.x2, b.y2))
            found.push_back(item.drawable);
    // The window is sorted by the same rule as the items. With a middle of 511, a window from 520
    // to 530 enters the high half alone, since nothing in the low half reaches past 511.
    const Part::Side side = part.sideOf(window);
    for (const Part::Side each : {Part::Low, Part::High})
        if (part.halves[each] && (side == each || side == Part::Both))
            collect(*part.halves[each], window, found);
}

std::vector<ZrGiDrawable*> ZrTransientOcttree::getTransientsByBound(const LogicalWindow& window) const
{
    std::vector<ZrGiDrawable*> found;
    collect(*m_root, window, found);
    return found;
}
