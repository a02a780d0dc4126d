// Beep, console and screen size.
#pragma once

#include "base/forward.h"

void errbeep(); // unless the user has switched it off
