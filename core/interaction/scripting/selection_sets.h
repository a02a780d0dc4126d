// Selection sets under a name, as programs hold them. 128 may be open at a time, for all drawings together;
// each stays until it is freed or its drawing ends. All answer a ListStatus, and ERRNO tells why not.
#pragma once

#include <span>

#include "base/forward.h"
#include "database/ZrDbFullSubentPath.h"
#include "runtime/resbuf.h"
#include "runtime/ZrString.h"
#include "selection/set_description.h"
#include "throat/named_sets.h"

struct ent_id;
struct subent_id;

// What grows: the given set or, without one, a new one. Null: there is no such set.
SSet* growingSet(const zds_name* set, zds_name& result);

// Members are whole objects, in the order in which they came. Without a set the objects go into a new one,
// also none: the result names it.
int zredSSAdd(const zds_name* entity, const zds_name* set, zds_name* result);
int zredSSDel(const zds_name* entity, const zds_name* set);
int zredSSMemb(const zds_name* entity, const zds_name* set);
int zredSSLength(const zds_name* set, int* length);
int zredSSName(const zds_name* set, int index, zds_name* entity); // from 0

// What the user has picked while no command runs.
int zredSSGetFirst(resbuf** gripped, resbuf** picked);               // a list with a new set, or with None
int zredSSSetFirst(const zds_name* picked, const zds_name* gripped); // not while a command runs
int zredSSSetFirst_noNotification(const zds_name* picked);           // always; nobody is told
