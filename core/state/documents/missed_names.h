// What a script wanted to make anew, and couldn't: who names it behind that doesn't mean the old one.
#pragma once

#include <filesystem>
#include <map>
#include <set>

#include "runtime/ZrString.h"

enum class Named { Block, Group, View, UserSystem };

struct MissedNames {
    std::set<std::pair<Named, ZrString>> names;
    std::map<ZrString, std::filesystem::file_time_type> files; // when the old ones were written
};

// Missed until it is meant: made, or kept on purpose.
void missNamed(Named kind, const ZrString& name);
void nameIsMeant(Named kind, const ZrString& name);
// True: it is missed, and the user reads it.
bool refusesOld(Named kind, const ZrString& name);

// Missed until it is written.
void missFile(const ZrString& path);
bool refusesOldFile(const ZrString& path);
