// Colours and switches that users choose for each kind of view come in fives: for the model, layouts,
// parallel and perspective 3D views, blocks.
#pragma once

#include "gi/colour.h"
#include "viewports/ZrViewport.h"

ZrViewport::Context colourContext(const ZrViewport& viewport); // a window on a sheet shows its paper
unsigned settingFor(ZrViewport::Context context, unsigned first);
unsigned backgroundFor(ZrViewport::Context context); // a sky has many: for perspective that without one
ZrCmEntityColor entityColourFor(const ZrViewport& viewport,
                                unsigned first); // the same, for what draws itself
