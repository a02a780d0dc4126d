// Names that go on as the typed one begins.
#pragma once

#include "throat/command_lookup.h"

ZrString onlyCompletion(const FindCommandParams& params); // empty: none, or several
