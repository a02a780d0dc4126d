// What the user wants to insert: a block of the drawing, or one that a file brings.
#pragma once

#include <memory>
#include <optional>

#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ZrDbDatabase;

struct BlockChoice {
    ZrString name;
    ZrDbObjectId block;                 // null: the file's objects themselves
    bool inPieces = false;              // "*" before the name: no reference
    std::unique_ptr<ZrDbDatabase> file; // only for its objects
};

// "NAME", "*NAME", "NAME=FILE", "NAME=", a file, or ? for a list. Nothing: cancelled, refused or listed; the
// user knows why.
std::optional<BlockChoice> askBlock(bool mayBeInPieces);

void zredListBlocks(const ZrDbDatabase* drawing);

bool showsBlock(ZrDbObjectId entity, ZrDbObjectId block); // at any depth
