// The objects of a block in place of a reference to it.
#pragma once

#include <vector>

#include "database/ZrDbObject.h"

class ZrDbBlockReference;
class ZrDbDimension;

struct ZrDbBlockParts {
    ZrDbObjectIdArray ids;
    // Some, such as solids, can't be longer in one direction than in another: they are one part, in a
    // block of their own.
    bool hasUnstretchable = false;
    bool loseWidth = false;    // arcs of wide polylines, stretched in one direction
    int separatedBlocks = 0;   // turned ones of a stretched block, whose objects are parts of their own now
    int changedDimensions = 0; // they measure what lies in the space now, and show another value than before
};

// Copies them into the space with all that belongs to them, as the reference shows them; that one stays.
//   eNotApplicable  rows and columns, another drawing, or objects of unknown classes, which can't be copied
Zorv::ErrorStatus zrdbCopyParts(const ZrDbBlockReference& whole, ZrDbObjectId space, ZrDbBlockParts& parts);
// What a dimension shows without words: where the drawing counts in another unit it may name its own.
ZrString zrdbNumbersShown(const ZrDbDimension& dimension);
// All dimensions among them do, also those in blocks.
std::vector<ZrString> zrdbNumbersShown(const ZrDbObjectIdArray& objects);
// How many show others now; pieces come in the order of what they were.
int zrdbChangedDimensions(const std::vector<ZrString>& before, const ZrDbObjectIdArray& pieces);
