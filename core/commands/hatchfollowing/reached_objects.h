// What an area of a hatch has come to hold since its edges have moved: furniture of the next room, say.
#pragma once

#include <vector>

#include "database/ZrDbObject.h"

class LaterObjects;
struct ChangedBoundary;
class ZrDbHatch;
class ZrDbHatchLoop;
class ZrGeVector3d;

// Painted over, as it was drawn later or isn't left out.
bool stoodWithin(const std::vector<ZrDbHatchLoop>& area, ZrDbObjectId id, const ZrGeVector3d& normal);
// What stood within the area before was painted over, and isn't among them. Nor is what has come along with
// the edges.
ZrDbObjectIdArray objectsReached(const ZrDbHatch& hatch, const std::vector<ZrDbHatchLoop>& before,
                                 const LaterObjects& later);
// That alone, as a basin comes out of its corner with the shower that has shut it off: it stood beside the
// area if it has moved as they have.
ZrDbObjectIdArray objectsAlong(const ZrDbHatch& hatch, const std::vector<ZrDbHatchLoop>& before,
                               const ChangedBoundary& changed, const LaterObjects& later);
// These have cut holes before, and are painted over now.
ZrDbObjectIdArray objectsCovered(const ZrDbHatch& hatch, const std::vector<ZrDbHatchLoop>& before);
// Of what was filled before; else the area has jumped elsewhere.
bool keepsAsMuch(const std::vector<ZrDbHatchLoop>& some, const std::vector<ZrDbHatchLoop>& others,
                 const std::vector<ZrDbHatchLoop>& before);
// Where the areas were clicked, they end there now. False: all is as it was.
bool leaveOutReached(ZrDbHatch& hatch, const std::vector<ZrDbHatchLoop>& before,
                     const ZrDbObjectIdArray& reached);
