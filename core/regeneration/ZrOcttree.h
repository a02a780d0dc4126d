// Finds the objects of a drawing that lie in a region, for drawing and for picks.
//
// Each space has a tree of two-way splits, along x, y and z in turn. An object lies in the deepest node that
// holds all of it; a node splits when it has become full. The objects of a node are linked through their own
// records, so that a million of them need little more than these.
#pragma once

#include <vector>

#include "base/index_visit.h"
#include "database/stub.h"

class ZrOcttree
{
public:
    ZrOcttree() { initatree(); }

    void initatree(); // empty; as deep as TREEDEPTH says
    void killatree(); // and its objects lie in no index

    // Puts an object where it lies now. Its graphics record keeps the extents.
    void eaddent(ZrDbStub* entity, const iestruc& extents);
    void zapixte(ZrDbStub* entity); // nobody knows where it lies: every search finds it
    void zapuge(ZrDbStub* entity);  // nothing of it can be seen: no search finds it

    // Appends what meets the region, in no order.
    void find(const eregion& region, bool paper, std::vector<ZrDbStub*>& found) const;

    static bool entityDisjoint(const eregion& region, const ZrDbStub* entity);

    int nodeCount() const { return static_cast<int>(m_nodes.size()); }
    int entityCount() const { return m_entityCount; }
    int unplacedCount() const { return m_unplaced; } // objects that lie outside of the index's numbers

private:
    struct Node {
        ZrDbStub* first = nullptr;
        int sons = 0; // index of the lower one, the upper one follows; 0: not split
        std::uint32_t splitAt = 0;
        int waits = 0; // objects to come before it splits
        std::int8_t axis = 0;
        std::int8_t level = 0;
        bool isPaper = false;
    };
    struct Box {
        std::uint32_t min[3], max[3];
    };
    static constexpr Box everything{{0, 0, 0}, {0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF}};
    static constexpr int modelRoot = 1, paperRoot = 2;

    int nodeFor(const iestruc& extents, int from, Box& box) const;
    void link(int node, ZrDbStubGraphics& graphics, ZrDbStub* entity);
    void unlink(ZrDbStubGraphics& graphics);
    void split(int node, const Box& box);

    std::vector<Node> m_nodes;
    int m_depth[2] = {}; // of model space and of the sheet
    bool m_isFlat = false;
    int m_entityCount = 0;
    int m_unplaced = 0;
};

ZrOcttree* octtree(); // of the current document; null without one
