// What a throat notes about the request that is being answered.
#pragma once

#include <optional>

#include "geometry/points.h"
#include "runtime/resbuf.h"
#include "runtime/ZrDbObjectId.h"

struct InputRequestRecord {
    bool stringRead = false;      // a string or keyword is read
    bool backslashWait = false;   // a macro waits for the user's answer
    bool keepsWaiting = false;    // … or for all of them: a command says when it goes on
    bool hasEntity = false;       // a program handed over an entity …
    bool hasSelectionSet = false; // … or a selection set
    zds_name entity{};
    std::optional<ZrGePoint3d> entityPoint; // local; where the program picks it
    zds_name selectionSet{};
    bool waitsForEnter = false; // a message waits for Enter
};
