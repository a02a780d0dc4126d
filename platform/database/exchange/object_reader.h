// Makes whole objects of their groups, out of exchange files and lists.
#pragma once

#include "database/exchange/fields.h"

class ZrDbEntity;

namespace zr
{

// In no drawing, the caller's; without its vertices or attributes. Null: nobody knows its class, or it is
// damaged.
ZrDbEntity* makeEntity(const ObjectGroups& from, ObjectFinder& finder);
// The class that its groups name last, if it is derived from `base`.
ZrRxClass* classOf(const ObjectGroups& from, const ZrRxClass* base);
// As this program writes what has no list of groups.
bool isAllBytes(const ObjectGroups& from);
// Of other objects that have a list of groups, also in files of other programs. Null: none.
const ExchangeClass* findObjectClass(std::string_view type);
// All of an entity's own data; its class must be that of the groups.
void readEntity(ZrDbEntity& entity, const ObjectGroups& from, ObjectFinder& finder);
// Other objects but dictionaries. False: damaged.
bool readObject(ZrDbObject& object, const ObjectGroups& from, ObjectFinder& finder);
// Its extension dictionary, who watches it, and extended data.
void readAttachments(ZrDbObject& object, const ObjectGroups& from, ObjectFinder& finder);

} // namespace zr
