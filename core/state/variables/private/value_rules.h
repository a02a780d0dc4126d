// What single variables demand of their values beyond type and range, and what else changes with them.
#pragma once

#include "variables/asymb.h"

short checkValue(const asymb& variable, SysvarValue& value); // an error, or 0; may bring the value in order
void applyConsequences(const asymb& variable, const SysvarValue& value);
