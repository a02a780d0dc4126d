// What the user wants to insert: a block of the drawing, or one that a file brings.
#pragma once

#include <memory>
#include <optional>

#include "blocks/insertion.h"

class ZrDbDatabase;

// Where the drawing that a block comes from lies on the earth, as this drawing sees it.
struct PlaceOnEarth {
    ZrGePoint3d base; // world
    double rotation, scale;
};

struct BlockChoice {
    ZrString name;
    ZrDbObjectId block;                 // null: the file's objects themselves
    ZrDbObjectId like;                  // a reference whose texts new ones take over; null: none
    bool inPieces = false;              // "*" before the name: no reference
    std::unique_ptr<ZrDbDatabase> file; // only for its objects
    bool isOfFile = false;              // also when that is closed again
    std::optional<PlaceOnEarth> onEarth;
    bool isUnsuitable = false; // it isn't there, or not as it has to be: another one may do
};

// "NAME", "*NAME", "NAME=FILE", "NAME=", or a file. Nothing: cancelled or refused; the user knows why.
std::optional<BlockChoice> findBlock(const ZrString& typed, InsertCommandEnumType kind,
                                     InsertCommandAnnoBlockType wanted = kAnyBlock);
std::optional<BlockChoice> askBlock(InsertCommandEnumType kind,
                                    InsertCommandAnnoBlockType wanted = kAnyBlock); // ? lists
