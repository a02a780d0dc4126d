// What the user wants to insert: a block of the drawing, or one that a file brings.
#pragma once

#include <memory>
#include <optional>

#include "blocks/insertion.h"

class ZrDbDatabase;

struct BlockChoice {
    ZrString name;
    ZrDbObjectId block;                 // null: the file's objects themselves
    bool inPieces = false;              // "*" before the name: no reference
    std::unique_ptr<ZrDbDatabase> file; // only for its objects
    bool isUnsuitable = false;          // neither, since it isn't as it has to be: another one may do
};

// "NAME", "*NAME", "NAME=FILE", "NAME=", or a file. Nothing: cancelled or refused; the user knows why.
std::optional<BlockChoice> findBlock(const ZrString& typed, InsertCommandEnumType kind,
                                     InsertCommandAnnoBlockType wanted = kAnyBlock);
std::optional<BlockChoice> askBlock(InsertCommandEnumType kind,
                                    InsertCommandAnnoBlockType wanted = kAnyBlock); // ? lists
