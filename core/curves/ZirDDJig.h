// Jigs that show the size of what they draw, and take a typed size.
#pragma once

#include "base/forward.h"
#include "input/ZrEdJig.h"

namespace ZirDDJig
{
bool canUseDynDimJig(); // sizes are shown, and a person answers
ZrEdJig::UserInputControls getUserInputControlsFlag(int controlBits);
} // namespace ZirDDJig
