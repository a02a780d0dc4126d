// Lines over a viewport, in the colours that the user has chosen for it.
#pragma once

#include "viewaids/OverlayPicture.h"
#include "viewports/ZrViewport.h"

using OverlayAreas = std::vector<OverlayPicture::Area>;

ZrViewport::Context colourContext(const ZrViewport& viewport); // a window on a sheet shows its paper
// Colours and switches come in fives: for the model, layouts, parallel and perspective 3D views, blocks.
unsigned settingFor(ZrViewport::Context context, unsigned first);
// Cut to what the viewport keeps of the drawing, so that far ends don't bend the line. Null: none is left.
OverlayPicture::Area* addLine(OverlayAreas& areas, const ZrViewport& viewport, const ZrGePoint2d& from,
                              const ZrGePoint2d& to, ComplexColor colour);
