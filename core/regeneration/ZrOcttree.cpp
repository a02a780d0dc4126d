/*
 * Indexes objects by their whole-number extents in one growing array of nodes that refer to each
 * other by index. eaddent stores the extents, walks down with nodeFor, links the object at the
 * head of that node's list and splits the node once more than capacity have arrived. find follows
 * the same splits and tests the objects of each node it reaches. Extents may change only while an
 * object is unlinked, since link and unlink both count m_unplaced from them.
 */
#include "regeneration/ZrOcttree.h"

#include <algorithm>
#include <cstdlib>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/ZrDbHeader.h"

namespace
{
constexpr int capacity = 32; // a node with more objects splits

// A link back names the object before, or, with its lowest bit set, the node that the list belongs to.
std::int64_t linkToNode(int node)
{
    // Node 2 becomes 5, and nodeOf(5) gives 2 again. No node yields 0, which is left to mean that
    // an object is in no list.
    return static_cast<std::int64_t>(node) << 1 | 1;
}
bool isNodeLink(std::int64_t link)
{
    return link & 1;
}
int nodeOf(std::int64_t link)
{
    return static_cast<int>(link >> 1);
}
std::int64_t linkTo(const ZrDbStub* entity)
{
    return reinterpret_cast<std::intptr_t>(entity);
}
ZrDbStub* entityOf(std::int64_t link)
{
    return reinterpret_cast<ZrDbStub*>(link);
}

ZrDbStub* nextOf(const ZrDbStub* entity)
{
    return entityOf(entity->graphics->link[0]);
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

void ZrOcttree::initatree()
{
    constexpr int deepest = 62;
    // 3020 means 30 levels for model space and 20 for the sheet. -3020 gives the same depths but
    // sets m_isFlat, which leaves z out of the splits.
    const int depth = activeHeader() ? activeHeader()->treedepth() : 3020;
    m_isFlat = depth < 0;
    m_depth[0] = std::min(std::abs(depth) / 100, deepest);
    m_depth[1] = std::min(std::abs(depth) % 100, deepest);
    // Node 0 holds nothing, so that sons == 0 can mean not split; 1 and 2 are the roots.
    m_nodes.assign(3, Node{.waits = capacity});
    m_nodes[paperRoot].isPaper = true;
    m_entityCount = m_unplaced = 0;
}

void ZrOcttree::killatree()
{
    for (const Node& node : m_nodes)
        for (ZrDbStub* each = node.first; each;) {
            // Read first, because the next line clears the link.
            ZrDbStub* const next = nextOf(each);
            each->graphics->link[0] = each->graphics->link[1] = 0;
            each = next;
        }
    initatree();
}

void ZrOcttree::eaddent(ZrDbStub* entity, const iestruc& extents)
{
    ZrDbStubGraphics* const graphics = entity->graphics;
    if (!graphics)
        return;
    // Has to come before the extents change: unlink corrects m_unplaced by the old ones.
    unlink(*graphics);
    graphics->extents = extents;
    Box box = everything;
    int node = nodeFor(extents, entity->vpVis() ? paperRoot : modelRoot, box);
    link(node, *graphics, entity);
    if (--m_nodes[static_cast<std::size_t>(node)].waits < 0)
        split(node, box);
}

void ZrOcttree::zapixte(ZrDbStub* entity)
{
    // These extents straddle any split, so the object stays in the root. The highest x maximum is
    // also what isEverywhere looks for.
    constexpr iestruc everywhere{{0, 0, 0}, {0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF}};
    eaddent(entity, everywhere);
}

void ZrOcttree::zapuge(ZrDbStub* entity)
{
    if (entity->graphics)
        unlink(*entity->graphics);
}

// The deepest node that takes it, and the box of that node.
int ZrOcttree::nodeFor(const iestruc& extents, int node, Box& box) const
{
    while (true) {
        const Node& at = m_nodes[static_cast<std::size_t>(node)];
        if (!at.sons)
            return node;
        // A maximum equal to splitAt isn't lower. With a split at 100, extents from 40 to 99 go to
        // the lower son, 100 to 120 to the upper one, and 99 to 100 stay here.
        if (extents.max[at.axis] < at.splitAt) {
            box.max[at.axis] = at.splitAt;
            node = at.sons;
        } else if (extents.min[at.axis] >= at.splitAt) {
            box.min[at.axis] = at.splitAt;
            node = at.sons + 1;
        } else
            return node;
    }
}

void ZrOcttree::link(int node, ZrDbStubGraphics& graphics, ZrDbStub* entity)
{
    ZrDbStub*& first = m_nodes[static_cast<std::size_t>(node)].first;
    graphics.link[0] = linkTo(first);
    graphics.link[1] = linkToNode(node);
    if (first)
        first->graphics->link[1] = linkTo(entity);
    first = entity;
    ++m_entityCount;
    m_unplaced += isEverywhere(graphics.extents);
}

void ZrOcttree::unlink(ZrDbStubGraphics& graphics)
{
    const std::int64_t before = graphics.link[1];
    if (!before)
        return;
    ZrDbStub* const next = entityOf(graphics.link[0]);
    if (isNodeLink(before))
        m_nodes[static_cast<std::size_t>(nodeOf(before))].first = next;
    else
        entityOf(before)->graphics->link[0] = graphics.link[0];
    if (next)
        next->graphics->link[1] = before;
    graphics.link[0] = graphics.link[1] = 0;
    --m_entityCount;
    m_unplaced -= isEverywhere(graphics.extents);
}

// What lies across the split stays.
void ZrOcttree::split(int node, const Box& box)
{
    const auto index = static_cast<std::size_t>(node);
    // A copy, because the insert below may move the nodes in memory.
    const Node parent = m_nodes[index];
    // Half the width is added to the minimum, since the sum of both ends could overflow 32 bits. A
    // box from 6 to 7 gives 6, its own minimum, and isn't split.
    const std::uint32_t middle = box.min[parent.axis] + (box.max[parent.axis] - box.min[parent.axis]) / 2;
    if (parent.sons || parent.level >= m_depth[parent.isPaper] || middle == box.min[parent.axis]) {
        m_nodes[index].waits = 1 << 30; // it can't be split any further
        return;
    }
    const int axes = m_isFlat || parent.isPaper ? 2 : 3;
    const Node son{.waits = capacity,
                   .axis = static_cast<std::int8_t>((parent.axis + 1) % axes),
                   .level = static_cast<std::int8_t>(parent.level + 1),
                   .isPaper = parent.isPaper};
    const int sons = nodeCount();
    m_nodes.insert(m_nodes.end(), 2, son);
    m_nodes[index].sons = sons;
    m_nodes[index].splitAt = middle;
    m_nodes[index].waits = 1 << 30;
    for (ZrDbStub* each = parent.first; each;) {
        ZrDbStub* const next = nextOf(each);
        ZrDbStubGraphics& graphics = *each->graphics;
        const bool isLower = graphics.extents.max[parent.axis] < middle;
        if (isLower || graphics.extents.min[parent.axis] >= middle) {
            const int to = sons + !isLower;
            unlink(graphics);
            link(to, graphics, each);
            // The sons are counted down but not split here. One that has received all 33 objects
            // stands at -1 and is split at its next arrival.
            --m_nodes[static_cast<std::size_t>(to)].waits;
        }
        each = next;
    }
}

bool ZrOcttree::entityDisjoint(const eregion& region, const ZrDbStub* entity)
{
    const iestruc& extents = entity->graphics->extents;
    if (isEverywhere(extents))
        return false;
    for (int axis = 0; axis < 3; ++axis)
        if (region.maximum[axis] < extents.min[axis] || region.minimum[axis] > extents.max[axis])
            return true;
    return false;
}

void ZrOcttree::find(const eregion& region, bool paper, std::vector<ZrDbStub*>& found) const
{
    std::vector<int> open{paper ? paperRoot : modelRoot};
    while (!open.empty()) {
        const Node& node = m_nodes[static_cast<std::size_t>(open.back())];
        open.pop_back();
        for (ZrDbStub* each = node.first; each; each = nextOf(each))
            if (!entityDisjoint(region, each))
                found.push_back(each);
        if (!node.sons)
            continue;
        // Objects in the lower son end below splitAt, so a region that starts there or above can
        // leave that son out.
        if (region.minimum[node.axis] < node.splitAt)
            open.push_back(node.sons);
        if (region.maximum[node.axis] >= node.splitAt)
            open.push_back(node.sons + 1);
    }
}
