// The objects of a block in place of a reference to it.
#pragma once

#include "database/ZrDbObject.h"

class ZrDbBlockReference;

struct ZrDbBlockParts {
    ZrDbObjectIdArray ids;
    // Some, such as solids, can't be longer in one direction than in another: they are one part, in a
    // block of their own.
    bool hasUnstretchable = false;
    bool loseWidth = false; // arcs of wide polylines, stretched in one direction
};

// Copies them into the space with all that belongs to them, as the reference shows them; that one stays.
//   eNotApplicable  rows and columns, another drawing, or objects of unknown classes, which can't be copied
Zorv::ErrorStatus zrdbCopyParts(const ZrDbBlockReference& whole, ZrDbObjectId space, ZrDbBlockParts& parts);
