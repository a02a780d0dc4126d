// Finds short texts by the words that are sought in them.
#pragma once

#include <vector>

#include "runtime/ZrString.h"

struct FindableText {
    ZrString name;  // any part of it fits: "edit" finds PEDIT
    ZrString words; // these only from their beginning on: "angle" isn't meant for rectangles
};

// For each text how well it fits, 0: not at all, or others have more of the words.
std::vector<double> howWellTheyFit(const ZrString& sought, const std::vector<FindableText>& texts);
