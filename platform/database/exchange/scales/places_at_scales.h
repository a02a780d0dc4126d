// Other programs keep where annotative objects lie at each scale in the dictionaries of these. Here that
// belongs to the object itself.
#pragma once

#include <map>
#include <set>
#include <vector>

#include "database/exchange/others/originals.h"
#include "database/ZrDbObject.h"

class ZrDbEntity;
class ZrDbImpDatabase;

namespace zr
{

// When a whole file of others is in, or one that this program has written for them: then objects have their
// scales already. Answers how many look at further scales in a way that can't be read: these keep what they
// came with.
int readPlacesAtScales(ZrDbImpDatabase& drawing, ObjectFinder& finder, Writer writer);

// What objects came with, by their scales, and still have: others know more of it.
using OthersRecords = std::vector<ZrDbStub*>;
std::map<ZrDbStub*, OthersRecords> othersRecords(ZrDbImpDatabase& drawing);

// The dictionary of what an object came with. Null: none, or it has been read.
ZrDbObjectId othersPlacesOf(const ZrDbObject& object);
// Of objects that were moved, copied elsewhere, or got scales of their own since: others would show them at
// the old places. What they have for single views stays as long as nobody has changed the object.
struct LostPlaces {
    int atScales = 0; // objects that lose further scales
    int inViews = 0;  // and those that look as everywhere in each view
};
LostPlaces leaveOutOldPlaces(ZrDbImpDatabase& drawing, std::set<const ZrDbStub*>& leftOut);
// The dictionary that lists the latter beside the scales. Null: there are none, or they don't hold any more.
ZrDbObjectId managerWithViews(const ZrDbEntity& entity);
bool isListOfScales(const ZrString& key); // in there

} // namespace zr
