// DIST, AREA, MEASUREGEOM, STATUS and TIME.
#pragma once

#include <optional>

void distcm();
void area();
std::optional<double> measureArea(); // none: nothing was measured
void measureGeometry();              // MEASUREGEOM
void statusCommand();
void timecmd();
