// Page setups and layouts that a program has changed by a list.
#pragma once

#include "runtime/status.h"

class ZrDbPlotSettings;

// Papers and scales are told by several groups, of which a program may write one alone: the others follow it.
// Refused, the page is as before.
Zorv::ErrorStatus settlePage(ZrDbPlotSettings& page, const ZrDbPlotSettings& before);
