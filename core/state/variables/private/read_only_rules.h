// Situations in which not even programs may set a variable.
#pragma once

#include "variables/asymb.h"

bool isLockedForPrograms(const asymb& variable);
