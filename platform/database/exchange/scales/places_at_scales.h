// Other programs keep where annotative objects lie at each scale in the dictionaries of these. Here that
// belongs to the object itself.
#pragma once

#include <map>
#include <set>
#include <vector>

#include "database/exchange/others/originals.h"
#include "database/ZrDbObject.h"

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
// the old places. Answers how many lose further scales by that.
int leaveOutOldPlaces(ZrDbImpDatabase& drawing, std::set<const ZrDbStub*>& leftOut);

} // namespace zr
