// An old solid in memory: shapes, and how they are combined.
#pragma once

#include <memory>

#include "database/ZrDbBlockReference.h"
#include "geometry/matrices.h"
#include "modeler/shape_kernel.h"
#include "oldsolids/private/node_record.h"

struct LgsCSGNode {
    zr::SharedShape shape; // of a leaf
    LgsCSGType type = kLgsUnion;
    std::unique_ptr<LgsCSGNode> left, right;
    ZrGeMatrix3d placement; // in the node above, or in the drawing
};

struct LgsReading {
    enum Outcome { Whole, Broken, NotOne } outcome = NotOne; // Broken: the user may know why
    std::unique_ptr<LgsCSGNode> tree;
};

// From the object that shows it.
LgsReading readTree(const ZrDbEntity& root);

struct LgsBodies {
    bool isCancelled = false;
    // What couldn't be combined with the first one stands beside it. Empty: nothing is left.
    std::vector<zr::SharedShape> all;
};

LgsBodies evaluate(const LgsCSGNode& tree);
