// Figures for the grips of modules that answer these as points.
#pragma once

#include "dragging/application_grips.h"

// Called while they answer, with those of the first grips.
void SetCustomGrips(const ZrArray<ZrEdGripGlyph>& glyphs);
