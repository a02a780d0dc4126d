// Small squares at the ends, middles and centres of objects that are picked while no command runs. Who clicks
// one takes hold of the objects there: see grip_edit.h.
#pragma once

#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "database/ZrDbFullSubentPath.h"
#include "database/ZrDbGripData.h"
#include "geometry/points.h"

struct upacket;

// An object's claim on a grip.
struct gripee {
    static constexpr int wholeObject = -1; // the grip of its group

    ZrDbObjectId ent;
    int index = 0;          // as the object counts its grips, or those of the part
    ZrDbSubentId part = {}; // null: the object is picked as a whole
    std::shared_ptr<const ZrDbGripData> data = nullptr; // null: there is nothing more to say

    bool isKnownByIndex() const { return !data || !data->appData; }
    bool operator==(const gripee& other) const
    {
        return ent == other.ent && index == other.index && part == other.part;
    }
};

// Objects that have one at the same place share it.
struct grip {
    enum Mode { kHot = 1, kCold = 2, kHover = 3 }; // hot ones move; the pointer is over one that it hovers on

    ZrGePoint3d pt; // in the world
    std::vector<gripee> gripees;
    Mode mode = kCold;
    ZrGeVector3d xAxis = {},
                 yAxis = {}; // the square lies in the plane of its object; zero: it faces the user
    bool isRound = false;    // of a control point

    bool has(unsigned flag) const; // GripFlag, of each of its objects
};

// Those of the current document stand while it waits for a command, and keep their modes until others are
// picked.
void makeGripsOfPicked(); // of the objects that are picked now; the old ones go
void showGripsAgain();    // that were hidden, as they are
void showHandles();       // and the gizmo, while the document waits for a command
void renewGrips();        // the same, unless a command runs: after it there are new ones anyway
void hideGrips();         // a command begins: they are there, but nobody sees them
void removeGripsOf(ZrDbObjectId entity); // until it is picked again, or shown by renewGrips

// Before it asks and at its end: it may also have changed what was picked before.
void showWhatProgramPicked();

grip* gripUnder(const ZrGePoint3d& at); // under the pointer, at a place in the world. Null: none
// Modules hear of it, and its objects have their say. False: it isn't hot, and may be gone.
bool heatGrip(grip& place);
void toggleGrip(grip& place); // as one of several
void coolAllGrips();
bool isAnyGripHot();
std::vector<gripee> hotGripees(ZrDbObjectId entity);
std::set<ZrDbObjectId> ownersOfHotGrips();
void tellHotGrips(ZrDbGripOperations::GripStatus status); // what the user does with them

std::vector<grip*> allGrips();
void dragFigures(const std::optional<ZrGePoint3d>& place); // of hot ones; none: no more

void showGripMenu(const ZrDbGripData& data, ZrDbObjectId object); // that the object describes itself
