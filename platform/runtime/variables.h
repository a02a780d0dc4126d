// Named variables with all that belongs to them.
#pragma once

#include "runtime/ZrRxSysvarCache.h"
#include "runtime/ZrRxVariableOverrule.h"
#include "runtime/ZrRxVariablesDictionary.h"
