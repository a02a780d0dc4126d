// How long dashes are.
#pragma once

class ZrDbHeader;

// Of a linetype in the model: as LTSCALE says; with MSLTSCALE so long on paper, at the scale that the user
// draws for.
double zrdbDashScaleOfModel(const ZrDbHeader& settings);
