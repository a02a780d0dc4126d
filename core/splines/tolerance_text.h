// A tolerance as the user reads it: so small a one that LUPREC would show 0 is written with an exponent.
#pragma once

#include "runtime/ZrString.h"

ZrString toleranceText(double tolerance);
