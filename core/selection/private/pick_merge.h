// What a pick does to the objects that are selected already, and what a window finds that was drawn in place
// of one.
#pragma once

#include "selection/SSet.h"

struct PickedWindow;
struct upacket;
class ZrQueryEntity;

enum class PickMerge { Add, Replace, Toggle, Remove };

// PICKADD 0 and 3: a pick begins anew, and with Shift it adds or removes. Else a pick adds, and with Shift it
// removes.
PickMerge mergeOfPick(const upacket& packet);
PickMerge settled(PickMerge merge, const SSet& found, const SSet& selected); // never Toggle

// Bits of requests (InputControl). Objects are picked where they lie, so picks keep away from every snap.
unsigned unsnapped();
unsigned openWindow(); // whose first corner is the last point

SSet& searchDrawn(ZrQueryEntity& query, const PickedWindow& window, int flags, int rejectMask);
