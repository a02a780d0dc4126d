// How the picture lies on the paper. Some papers lie across already, so the rotation alone doesn't tell.
#pragma once

#include "database/ZrDbPlotSettings.h"
#include "runtime/ZrString.h"

bool isLandscape(const ZrDbPlotSettings& settings);
ZrDbPlotSettings::PlotRotation turnedByQuarter(const ZrDbPlotSettings& settings);

// The picture lies as before, also if the new paper lies the other way.
Zorv::ErrorStatus changePaper(ZrDbPlotSettings& settings, const ZrString& canonicalName);
