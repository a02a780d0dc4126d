// What a prompt offers: "Next point, or [Undo/eXit] <Close>: ".
#pragma once

#include <vector>

#include "runtime/ZrString.h"

struct PromptParts {
    ZrString question; // up to the options
    std::vector<ZrString> options;
    ZrString defaultValue;
};

PromptParts partsOf(const ZrString& prompt);
// The second one while it asks for more, as for the other corner of a window.
ZrString currentPrompt();
ZrString typedFormOf(const ZrString& option); // its capitals, which are enough at the command line
