// Finds the objects of a drawing that lie in a region, for drawing and for picks.
//
// Each space has a tree of two-way splits, along x, y and z in turn. An object lies in the deepest node that
// holds all of it; a node splits when it has become full. Nothing is sorted in before somebody searches:
// drawing a million objects anew costs the tree next to nothing.
#pragma once

#include <vector>

#include "database/stub.h"
#include "regeneration/extents.h"

class ZrOcttree
{
public:
    ZrOcttree() { initatree(); }

    void initatree();   // empty, and as deep as TREEDEPTH says
    void forgetSheet(); // the objects of model space stay

    // Puts an object where it lies now. Its graphics record keeps the extents.
    void eaddent(ZrDbStub* entity, const iestruc& extents);
    void addDrawn(ZrDbStub* entity, const xtstruc& extents); // in the world; the numbers follow what is drawn
    // The same for many that are in no tree yet: workers put them into the places from the answer on.
    std::size_t makeRoom(std::size_t count);
    void put(std::size_t place, ZrDbStub* entity, const iestruc& extents);
    void zapixte(ZrDbStub* entity); // nobody knows where it lies: every search finds it
    void zapuge(ZrDbStub* entity);  // nothing of it can be seen: no search finds it
    bool isListed(const ZrDbStub* entity) const;

    // Appends what meets the region, in no order. Erased objects keep their places and are passed over.
    void find(const eregion& region, bool paper, std::vector<ZrDbStub*>& found);

    static bool isIn(const eregion& region, const iestruc& extents)
    {
        return !extents.isKnown() || region.mayShow(extents.min, extents.max);
    }
    static bool entityDisjoint(const eregion& region, const ZrDbStub* entity);

    int nodeCount(); // after all is sorted in

    struct NodeFill {
        int level;
        int entities; // that aren't erased
    };
    std::vector<NodeFill> fills(bool paper);
    int depth(bool paper) const { return m_depth[paper]; }
    bool isFlat(bool paper) const { return m_isFlat || paper; }

private:
    struct Node {
        std::vector<ZrDbStub*> entities;
        int sons = 0; // index of the lower one, the upper one follows; 0: not split
        std::uint32_t splitAt = 0;
        std::int8_t axis = 0;
        std::int8_t level = 0;
        bool isPaper = false;
        bool isLeaf = false; // it can't be split any further
    };
    struct Box {
        std::uint32_t min[3] = {0, 0, 0}, max[3] = {0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF};
    };
    struct Place { // while many are sorted in at once
        iestruc extents;
        ZrDbStub* entity;
    };
    static constexpr int modelRoot = 1, paperRoot = 2;

    Node& at(int node) { return m_nodes[static_cast<std::size_t>(node)]; }
    void list(int node, ZrDbStub* entity);
    void unlist(ZrDbStub* entity);
    void takeInOutside();
    void sortIn();
    void sortIn(int node, Box box, Place* first, Place* last);
    void insert(ZrDbStub* entity);
    bool makeSons(int node, const Box& box); // false: it stays whole
    bool isFull();                           // TREEMAX; the user is told once

    struct Outside {
        ZrDbStub* entity;
        xtstruc extents;
    };

    std::vector<Node> m_nodes;      // the first one lists what is still to be sorted in
    std::vector<Outside> m_outside; // of what the numbers cover: every search finds these
    int m_depth[2] = {};            // of model space and of the sheet
    bool m_isFlat = false;
    bool m_isFullTold = false;
};

ZrOcttree* octtree(); // of the current document; null without one
