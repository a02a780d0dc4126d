// What a script wanted to make anew, and couldn't: who names it behind that doesn't mean the old one.
#pragma once

#include <optional>
#include <set>
#include <utility>

#include "runtime/ZrString.h"

enum class Named { Block, Group, View, UserSystem, Tiles, LayerState, File, Measure };

using MissedNames = std::set<std::pair<Named, ZrString>>; // of one drawing

// Missed until it is meant: made, or kept on purpose. A file also once it has been written.
void missNamed(Named kind, const ZrString& name);
void nameIsMeant(Named kind, const ZrString& name);
bool isMissed(Named kind, const ZrString& name);
// True: it is missed, and the user reads it.
bool refusesOld(Named kind, const ZrString& name);
extern std::optional<unsigned> missedCopy; // the number of what is on the clipboard in its place
void missNothingElsewhere();               // files and copies, whichever drawing has missed them
