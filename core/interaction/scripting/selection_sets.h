// Selection sets under a name, as programs hold them. 128 may be open at a time, for all drawings together;
// each stays until it is freed or its drawing ends. All answer a ListStatus, and ERRNO tells why not.
#pragma once

#include <span>

#include "base/forward.h"
#include "database/ZrDbFullSubentPath.h"
#include "runtime/resbuf.h"
#include "runtime/ZrString.h"

struct ent_id;
struct subent_id;

// Members are whole objects, in the order in which they came. Without a set the objects go into a new one,
// also none: the result names it.
int zredSSAdd(const zds_name* entity, const zds_name* set, zds_name* result);
int zredSSDel(const zds_name* entity, const zds_name* set);
int zredSSMemb(const zds_name* entity, const zds_name* set);
int zredSSLength(const zds_name* set, int* length);
int zredSSName(const zds_name* set, int index, zds_name* entity); // from 0
// All or, where one isn't valid, none.
int zredSSAddMultiple(std::span<const zds_name> entities, const zds_name* set, zds_name* result,
                      bool allowsDuplicates);
int zredSSDelMultiple(std::span<const zds_name> entities, const zds_name* set);

int zredSSFree(const zds_name* set); // also one that is no longer open
bool zredSSResourceTooLow();         // programs had better free some

// Moves, turns or scales every member, or none when one can't be.
int zredXformSS(const zds_name* set, const double matrix[4][4]);

int zredSSSubentMemb(const ZrDbFullSubentPath& path, const zds_name* set);
int zredSSSubentLength(const zds_name* set, int index, int* length);
int zredSSSubentName(const zds_name* set, int index, int part, ZrDbFullSubentPath& path);
int zredSSSubentAddMultiple(const ZrArray<ZrDbFullSubentPath>& paths, const zds_name* set, zds_name* result);
int zredSSSubentDelMultiple(const ZrArray<ZrDbFullSubentPath>& paths, const zds_name* set);

// How members were picked, as a new list: for each the method (Selector::Type), its name, its marker, then
// the points of the pick or the number of a window, and where it lies inside blocks. The windows stand behind
// all.
namespace DescriptionFlag
{
inline constexpr int Nesting = 1;     // also of objects that count as the same however they were reached
inline constexpr int LongMarkers = 2; // 32 bits, or 64 where they need them
} // namespace DescriptionFlag
// Index −1: all; without a set then how the user has picked last, also where nothing lay.
int zredSSNameXEx(resbuf** list, const zds_name* set, int index, int flags);
int zredSSNameX(resbuf** list, const zds_name* set, int index); // without flags
int zredSSSubentNameX(resbuf** list, const zds_name* set, int index, int part, int flags = 0);

// What the user has picked while no command runs.
int zredSSGetFirst(resbuf** gripped, resbuf** picked);               // a list with a new set, or with None
int zredSSSetFirst(const zds_name* picked, const zds_name* gripped); // not while a command runs
int zredSSSetFirst_noNotification(const zds_name* picked);           // always; nobody is told

// For the core
resbuf* selectionDescription(const ent_id& entry, int flags = 0); // the caller's
resbuf* selectionDescription(const ent_id& entry, const subent_id& part, int flags = 0);
void psterm();                            // frees all
void psterm(const ZrDbDatabase& drawing); // frees those of a drawing, before it ends
void psclean(bool wipes);                 // takes purged objects out, or all
SSet* psfind(const zds_name* name);       // null: none is open under it
bool isSetName(const zds_name& name);     // of one that is or was open; no object has such a name
SSet* psnew(zds_name& name);              // null: there are too many
