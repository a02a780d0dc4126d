// Names that go on as the typed text begins.
#pragma once

#include <vector>

#include "commands/ZrEdCommandReference.h"
#include "runtime/ZrString.h"

namespace CommandCompletion
{

enum class Match { WildCards = 1, Inside = 2, Beginning = 3 };

struct Item {
    ZrString text; // as it would be typed, with the prefixes that the user gave
    ZrEdCommandReference command;
    Match match;
    bool isAlias;
};

// Commands and aliases, by their text. "_" asks for global names, "'" for commands that run inside others,
// "." also for undefined ones; "*" and "?" stand for other characters.
std::vector<Item> complete(const wchar_t* typed);

} // namespace CommandCompletion
