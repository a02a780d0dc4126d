// Selection sets under a name, as programs hold them. 128 may be open at a time, for all drawings together;
// each stays until it is freed or its drawing ends.
#pragma once

#include "base/forward.h"
#include "runtime/resbuf.h"

int zredSSFree(const zds_name* set); // also one that is no longer open
bool zredSSResourceTooLow();         // programs had better free some

void freeSelectionSets();                            // all
void freeSelectionSets(const ZrDbDatabase& drawing); // of a drawing, before it ends
void cleanSelectionSets(bool wipes);                 // takes purged objects out, or all
SSet* findSelectionSet(const zds_name* name);        // null: none is open under it
bool isSetName(const zds_name& name);                // of one that is or was open; no object has such a name
inline constexpr zds_name noObjects{};               // an answer that selects nothing
SSet* newSelectionSet(zds_name& name);               // null: there are too many
