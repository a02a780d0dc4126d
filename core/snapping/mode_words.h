// The words by which users name object snaps.
#pragma once

#include <optional>

#include "runtime/ZrString.h"

std::optional<int>
snapModesIn(const ZrString& text); // joined by "," or "+": "end,mid". None: not such a text
ZrString snapNamesOf(int modes);
const wchar_t* prepositionAfterSnap(int modes); // "of" an end, "to" a tangent; null: no mode needs one

void osnapCmd(); // asks which of them run
