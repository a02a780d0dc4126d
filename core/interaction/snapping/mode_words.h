// The words by which users name object snaps.
#pragma once

#include <optional>
#include <vector>

#include "runtime/ZrString.h"

class ZrDbCustomOsnapMode;

struct SnapChoice {
    int modes = 0;                            // of SnapMode
    std::vector<ZrDbCustomOsnapMode*> custom; // of modules
};

// Joined by "," or "+": "end,mid". None: not such a text.
std::optional<SnapChoice> snapModesIn(const ZrString& text);
ZrString snapNamesOf(const SnapChoice& choice);
const wchar_t* prepositionAfterSnap(const SnapChoice& choice); // "of" an end, "to" a tangent; null: none
