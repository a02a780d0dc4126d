// Reads how an object was picked from the list in which applications get it (zredSSNameX).
#pragma once

#include "runtime/resbuf.h"
#include "selected/picking_record.h"

// Of the first object in the list. False: it isn't such a list, and the entry may be half read.
bool readEntityDataFromResbuf(const resbuf* list, ent_id& entry);
