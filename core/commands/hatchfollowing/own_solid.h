// Slates end at the roof's edges. The walls on which these lie have bounded them, too, until one of both has
// moved.
#pragma once

#include <memory>
#include <vector>

#include "notices/followed_changes.h"

class ZrDbHatch;
class ZrDbHatchLoop;
class ZrGeCurve2d;

// Unties the hatch from solids that have moved otherwise than the one whose face it fills, and tells which.
// `moveOf` tells of those that stay that they have moved by nothing.
std::vector<ZrDbObjectId> leaveOtherSolids(ZrDbHatch& hatch, const MoveOf& moveOf);

using FlatEdges = std::vector<std::unique_ptr<ZrGeCurve2d>>;
bool liesAlong(const FlatEdges& edges, const ZrDbHatchLoop& loop); // all of it
