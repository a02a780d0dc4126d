// Where all rooms are alike and have moved by just one of them, each
// seems to have stayed: what else has gone that way tells that they haven't.
#pragma once

#include <optional>
#include <vector>

#include "database/ZrDbExtents.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbDatabase;
class ZrRxClass;

struct WayOfBlock {
    ZrGeVector3d way;
    bool hasGrown; // it may as well have stayed, and got other rooms in front
};

struct PieceOfBlock {
    const ZrRxClass* kind;
    ZrDbExtents box;
};
// Whether more of them have gone somewhere than have stayed.
std::optional<WayOfBlock> wayBetween(const std::vector<PieceOfBlock>& before, std::vector<PieceOfBlock> now);

// Or has held some. Most drawings have no dimensions that follow, for one, and needn't remember anything.
bool mayHold(const ZrDbDatabase& drawing, const ZrRxClass* kind);
