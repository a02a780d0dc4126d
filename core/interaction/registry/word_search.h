// Finds what people look for in short texts, whatever words, endings and slips of the keys they use.
#pragma once

#include <vector>

#include "runtime/ZrString.h"

struct FindableText {
    ZrString name;  // any part of it fits: "edit" finds PEDIT
    ZrString words; // these only from their beginning on: "angle" isn't meant for rectangles
};

// For each text how well it fits, 0: not at all. Where none has all that is sought, those with most of it
// fit.
std::vector<double> howWellTheyFit(const ZrString& sought, const std::vector<FindableText>& texts);
