/*
 * Keeps objects in two trees, one for the model and one for paper, so that a search passes over
 * the nodes its region doesn't touch. Whatever is new or has changed goes to a waiting list, and
 * the searches and counts sort that in before they begin. A node with too many objects is halved
 * along one axis, and those that cross the split stay in it. Each object's graphics record notes
 * its node and place, so whoever moves an object within or between lists has to note it anew.
 */
#include "regeneration/ZrOcttree.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <utility>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "regeneration/extents.h"
#include "regeneration/message_names.h"
#include "settings/preference_block.h"

namespace
{
constexpr std::size_t capacity = 32; // a node with more objects splits

// Graphics records note where an object stands: the node and the place in its list. What an older tree has
// noted there leads nowhere, or to another object.
constexpr int waiting = 0; // no node: it is still to be sorted in

// Node 5 and place 7 become 5 times 2^32 plus 7, which the two functions below take apart again.
// The object must have a graphics record.
void note(ZrDbStub* entity, int node, std::size_t place)
{
    entity->graphics->place = static_cast<std::int64_t>(node) << 32 | static_cast<std::int64_t>(place);
}
std::size_t nodeOf(const ZrDbStub* entity)
{
    return static_cast<std::size_t>(entity->graphics->place >> 32);
}
std::size_t placeOf(const ZrDbStub* entity)
{
    return static_cast<std::uint32_t>(entity->graphics->place);
}

bool isEverywhere(const iestruc& extents)
{
    return extents.max[0] == 0xFFFFFFFF;
}
} // namespace

ZrOcttree* octtree()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? &globals->part<ZrOcttree>() : nullptr;
}

// The header's number holds both depths: 3020 means 30 levels for the model and 20 for paper. A
// negative one means the same depths, but the model is split in x and y only. Three nodes are
// there from the start: the waiting list and the two roots.
void ZrOcttree::initatree()
{
    constexpr int deepest = 62, usual = 3020;
    const int depth = activeHeader() ? activeHeader()->treedepth() : usual;
    m_isFlat = depth < 0;
    m_depth[0] = std::min(std::abs(depth) / 100, deepest);
    m_depth[1] = std::min(std::abs(depth) % 100, deepest);
    m_isFullTold = false;
    m_outside.clear();
    m_nodes = std::vector<Node>(3);
    m_nodes[paperRoot].isPaper = true;
}

void ZrOcttree::forgetSheet()
{
    // Who lay on the sheet before doesn't count as lying on one now.
    const ZrDbObjectId model = curDwg->modelSpaceId();
    std::erase_if(at(waiting).entities,
                  [&](const ZrDbStub* each) { return ZrDbObjectId(each->actual()->owner) != model; });
    // Erasing has moved the others up, so the places they had noted no longer hold.
    for (std::size_t i = 0; i < at(waiting).entities.size(); ++i)
        note(at(waiting).entities[i], waiting, i);
    // The nodes keep their splits and lose only their objects. What these have noted leads nowhere
    // now, which isListed finds out.
    for (Node& each : m_nodes)
        if (each.isPaper)
            each.entities.clear();
}

void ZrOcttree::eaddent(ZrDbStub* entity, const iestruc& extents)
{
    if (!entity->graphics)
        return;
    // Comes before any return: extents remembered from an earlier drawing of the object must not
    // widen the index later.
    std::erase_if(m_outside, [=](const Outside& each) { return each.entity == entity; });
    const bool isThere = isListed(entity);
    if (isThere && entity->graphics->extents == extents)
        return;
    // In the tree the extents decide about the node, so an object whose extents change has to
    // leave it and wait again. One that waits already can get new extents where it stands.
    if (!isThere || nodeOf(entity) != waiting) {
        unlist(entity);
        list(waiting, entity);
    }
    entity->graphics->extents = extents;
}

// The new places are null until put has filled them. All must be filled before the next sorting
// in, which follows each pointer.
std::size_t ZrOcttree::makeRoom(std::size_t count)
{
    std::vector<ZrDbStub*>& entities = at(waiting).entities;
    const std::size_t first = entities.size();
    entities.resize(first + count);
    return first;
}

// Touches only this place and this object's record, and the list keeps its size. An object that is
// listed elsewhere isn't taken off there, so it must not be listed yet.
void ZrOcttree::put(std::size_t place, ZrDbStub* entity, const iestruc& extents)
{
    at(waiting).entities[place] = entity;
    note(entity, waiting, place);
    entity->graphics->extents = extents;
}

void ZrOcttree::addDrawn(ZrDbStub* entity, const xtstruc& extents)
{
    constexpr std::size_t most = 200;
    constexpr double farthest = 1e18; // beyond that numbers say nothing
    const iestruc numbers = entity->vpVis() ? pcvextoi(extents) : cvextoi(extents);
    eaddent(entity, numbers);
    // Asked this way round, a distance that is no number counts as far, too.
    const auto isFar = [](const ZrGePoint3d& point) { return !(point.distanceTo({}) < farthest); };
    if (!entity->graphics || !isEverywhere(numbers) || isFar(extents.min) || isFar(extents.max))
        return;
    // eaddent has removed an earlier entry of this object, so it stands here once, with its latest
    // extents.
    m_outside.push_back({entity, extents});
    if (m_outside.size() >= most)
        takeInOutside();
}

// A new drawing is small until a plan in millimeters is drawn, or copied far beside the first one.
void ZrOcttree::takeInOutside()
{
    // Emptied first, as the loop over the nodes also comes past the waiting list and would take
    // its objects twice.
    std::vector<ZrDbStub*> all = std::exchange(at(waiting).entities, {});
    for (const Node& node : m_nodes)
        all.insert(all.end(), node.entities.begin(), node.entities.end());
    const std::vector<Outside> outside = std::exchange(m_outside, {});
    std::optional<ChangeOfIndex> changes[2];
    for (const bool paper : {false, true}) {
        xtstruc box;
        for (const Outside& each : outside)
            if (each.entity->vpVis() == paper) {
                box.add(each.extents.min);
                box.add(each.extents.max);
            }
        // A space in which nothing lies outside keeps its index, and its objects keep their
        // numbers.
        if (!box.isEmpty())
            changes[paper] = widenIndex(paper, box);
    }
    // Only now, when all objects are gathered, may the nodes go. The old splits mean nothing in a
    // wider index.
    initatree();
    for (std::size_t i = 0; i < all.size(); ++i) {
        iestruc& extents = all[i]->graphics->extents;
        // Numbers from the old index are converted. Those that say everywhere hold nothing to
        // convert; the loop at the end replaces them from the real extents where these are known.
        if (const auto& change = changes[all[i]->vpVis()]; change && !isEverywhere(extents))
            extents = (*change)(extents);
        note(all[i], waiting, i);
    }
    at(waiting).entities = std::move(all);
    // Needs the waiting list in place, as isListed looks there. An object that was taken out of
    // the tree since it was remembered is passed over.
    for (const Outside& each : outside)
        if (isListed(each.entity))
            each.entity->graphics->extents =
                each.entity->vpVis() ? pcvextoi(each.extents) : cvextoi(each.extents);
}

// The object stays in the tree with extents that aren't valid, and waits to be sorted in again.
void ZrOcttree::zapixte(ZrDbStub* entity)
{
    eaddent(entity, invalid_ixt);
}

void ZrOcttree::zapuge(ZrDbStub* entity)
{
    if (entity->graphics)
        unlist(entity);
}

// Lists of nodes

bool ZrOcttree::isListed(const ZrDbStub* entity) const
{
    // The noted place may come from an older tree, so both numbers are checked against the lists
    // before the pointer found there decides. The object must have a graphics record.
    const std::size_t node = nodeOf(entity), place = placeOf(entity);
    return node < m_nodes.size() && place < m_nodes[node].entities.size() &&
           m_nodes[node].entities[place] == entity;
}

void ZrOcttree::list(int node, ZrDbStub* entity)
{
    std::vector<ZrDbStub*>& entities = at(node).entities;
    note(entity, node, entities.size());
    entities.push_back(entity);
}

void ZrOcttree::unlist(ZrDbStub* entity)
{
    if (!isListed(entity))
        return;
    const int node = static_cast<int>(nodeOf(entity));
    std::vector<ZrDbStub*>& entities = at(node).entities;
    const std::size_t place = placeOf(entity);
    // The last one fills the gap: without B, the list A B C D becomes A D C. Its new place must be
    // noted before the list shrinks, as the object may itself be the last, and its place is gone
    // then.
    entities[place] = entities.back();
    note(entities[place], node, place);
    entities.pop_back();
}

// Sorting in

void ZrOcttree::sortIn()
{
    const std::vector<ZrDbStub*> entities = std::exchange(at(waiting).entities, {});
    // A few go down from the root one by one. Many are divided at each node together.
    if (entities.size() < capacity) {
        for (ZrDbStub* const entity : entities)
            insert(entity);
        return;
    }
    // Side by side, as the records themselves lie all over the memory.
    std::vector<Place> places;
    places.reserve(entities.size());
    for (ZrDbStub* const entity : entities)
        places.push_back({entity->graphics->extents, entity});
    const auto paper =
        std::partition(places.begin(), places.end(), [](const Place& each) { return !each.entity->vpVis(); });
    Place* const first = places.data();
    Place* const middle = first + (paper - places.begin());
    sortIn(modelRoot, {}, first, middle);
    sortIn(paperRoot, {}, middle, first + places.size());
}

// Spreads the places from first to before last over the node and those below it, and reorders them
// meanwhile. The box is the part of the index that belongs to the node.
void ZrOcttree::sortIn(int node, Box box, Place* first, Place* last)
{
    if (first == last)
        return;
    const std::size_t count = at(node).entities.size() + static_cast<std::size_t>(last - first);
    std::vector<Place> all;
    // A node that is split just now gives its own objects back, to be divided along with the new
    // ones. They live in this call's own vector, which outlasts the calls for the sons.
    if (!at(node).sons && count > capacity && makeSons(node, box) && !at(node).entities.empty()) {
        all.reserve(count);
        for (ZrDbStub* const each : std::exchange(at(node).entities, {}))
            all.push_back({each->graphics->extents, each});
        all.insert(all.end(), first, last);
        first = all.data();
        last = first + count;
    }
    if (at(node).sons) {
        // Copied, as the calls below may add nodes, which moves them all in memory.
        const int axis = at(node).axis, sons = at(node).sons;
        const std::uint32_t split = at(node).splitAt;
        // With a split at 100, extents from 20 to 99 go below, from 100 to 150 above, and from 80
        // to 100 stay here.
        Place* const upper =
            std::partition(first, last, [&](const Place& each) { return each.extents.max[axis] < split; });
        Place* const across =
            std::partition(upper, last, [&](const Place& each) { return each.extents.min[axis] >= split; });
        Box below = box, above = box;
        below.max[axis] = above.min[axis] = split;
        sortIn(sons, below, first, upper);
        sortIn(sons + 1, above, upper, across);
        first = across; // these lie on both sides
    }
    // Only for an empty list: exact room at each call would make one that grows by and by move its
    // contents again and again.
    if (at(node).entities.empty())
        at(node).entities.reserve(static_cast<std::size_t>(last - first));
    for (; first != last; ++first)
        list(node, first->entity);
}

void ZrOcttree::insert(ZrDbStub* entity)
{
    const iestruc& extents = entity->graphics->extents;
    int node = entity->vpVis() ? paperRoot : modelRoot;
    Box box;
    // The box shrinks along with the way down, as makeSons needs to know what it halves.
    while (at(node).sons) {
        const Node& here = at(node);
        if (extents.max[here.axis] < here.splitAt) {
            box.max[here.axis] = here.splitAt;
            node = here.sons;
        } else if (extents.min[here.axis] >= here.splitAt) {
            box.min[here.axis] = here.splitAt;
            node = here.sons + 1;
        } else
            break;
    }
    list(node, entity);
    if (at(node).entities.size() <= capacity || at(node).sons || !makeSons(node, box))
        return;
    // The list is emptied first, as objects that cross the new split come back to it. Each starts
    // from the root again and finds the sons this time.
    for (ZrDbStub* const each : std::exchange(at(node).entities, {}))
        insert(each);
}

// Objects stay where they are when the tree may not grow: searches only take longer.
bool ZrOcttree::isFull()
{
    constexpr long long sons = 2;
    // Nodes come in pairs: with three nodes and a TREEMAX of 5 there is room for one more split,
    // with 4 for none.
    if (static_cast<long long>(m_nodes.size()) + sons <= prefs().TREEMAX)
        return false;
    // Noted as told even when messages are off, so it isn't told later either, until the tree is
    // set up anew.
    if (!std::exchange(m_isFullTold, true) && muttering())
        zrutPrintf(L"\n%s", rcCoreMsg(Message::IndexIsFull));
    return true;
}

bool ZrOcttree::makeSons(int node, const Box& box)
{
    if (isFull())
        return false;
    const Node& parent = at(node);
    // Half the distance is added to the lower end, as the sum of both ends might not fit into 32
    // bits. A box from 6 to 7 has its middle at 6: it can't be halved, and the node remains a
    // leaf.
    const std::uint32_t middle = box.min[parent.axis] + (box.max[parent.axis] - box.min[parent.axis]) / 2;
    if (parent.isLeaf || parent.level >= m_depth[parent.isPaper] || middle == box.min[parent.axis]) {
        at(node).isLeaf = true;
        return false;
    }
    // The axes take turns from level to level: x, y, z and x again, or just x and y.
    const int axes = m_isFlat || parent.isPaper ? 2 : 3;
    Node son;
    son.axis = static_cast<std::int8_t>((parent.axis + 1) % axes);
    son.level = static_cast<std::int8_t>(parent.level + 1);
    son.isPaper = parent.isPaper;
    const int sons = static_cast<int>(m_nodes.size());
    // May move all nodes, so parent must not be used from here on.
    m_nodes.insert(m_nodes.end(), 2, son);
    at(node).sons = sons;
    at(node).splitAt = middle;
    return true;
}

// Searching

bool ZrOcttree::entityDisjoint(const eregion& region, const ZrDbStub* entity)
{
    return !isIn(region, entity->graphics->extents);
}

void ZrOcttree::find(const eregion& region, bool paper, std::vector<ZrDbStub*>& found)
{
    // Changes the tree, so searches can't run side by side, although they only seem to read.
    sortIn();
    struct Part {
        int node;
        Box box;
    };
    // Stubs lie all over the memory: of many in one list the processor fetches the next ones while it looks.
    constexpr std::size_t portion = 4096;
    // What the caller has found before stays untouched: sifting begins behind it.
    std::size_t sifted = found.size();
    const auto sift = [&] {
        const auto isElsewhere = [&](const ZrDbStub* each) {
            return each->isErased() || entityDisjoint(region, each);
        };
        const auto first = found.begin() + static_cast<std::ptrdiff_t>(sifted);
        found.erase(std::remove_if(first, found.end(), isElsewhere), found.end());
        sifted = found.size();
    };
    std::vector<Part> open{{paper ? paperRoot : modelRoot, {}}};
    while (!open.empty()) {
        const auto [index, box] = open.back();
        const Node& node = at(index);
        open.pop_back();
        // All of them for now, as a node that the region touches may hold objects that it doesn't.
        found.insert(found.end(), node.entities.begin(), node.entities.end());
        if (found.size() - sifted > portion)
            sift();
        if (!node.sons)
            continue;
        if (region.sideCount == 0) { // only the split tells anything new
            // With a split at 100, a region from 40 to 99 needs only the lower son. One from 40 to
            // 100 needs both, as objects that begin at 100 lie above.
            if (region.minimum[node.axis] < node.splitAt)
                open.push_back({node.sons, {}});
            if (region.maximum[node.axis] >= node.splitAt)
                open.push_back({node.sons + 1, {}});
            continue;
        }
        Part below{node.sons, box}, above{node.sons + 1, box};
        // Here the greatest number still belongs to the box. The split lies above the least number
        // of its box, so it is at least 1 and this can't wrap round.
        below.box.max[node.axis] = node.splitAt - 1;
        above.box.min[node.axis] = node.splitAt;
        for (const Part& each : {below, above})
            if (region.mayShow(each.box.min, each.box.max))
                open.push_back(each);
    }
    sift();
}

std::vector<ZrOcttree::NodeFill> ZrOcttree::fills(bool paper)
{
    sortIn();
    std::vector<NodeFill> fills;
    // Starts behind the waiting list, which is no part of either tree. Nodes without objects are
    // told, too, with 0.
    for (std::size_t node = modelRoot; node < m_nodes.size(); ++node)
        if (m_nodes[node].isPaper == paper)
            fills.push_back({m_nodes[node].level, static_cast<int>(std::ranges::count_if(
                                                      m_nodes[node].entities,
                                                      [](const auto* each) { return !each->isErased(); }))});
    return fills;
}

int ZrOcttree::nodeCount()
{
    sortIn();
    // Counts the waiting list and both roots, so an empty tree has 3.
    return static_cast<int>(m_nodes.size());
}
