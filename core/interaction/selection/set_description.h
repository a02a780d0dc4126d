#pragma once

#include "runtime/resbuf.h"

struct ent_id;
struct subent_id;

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

resbuf* selectionDescription(const ent_id& entry, int flags = 0); // the caller's
resbuf* selectionDescription(const ent_id& entry, const subent_id& part, int flags = 0);
