// Lines over a viewport, in the colours that the user has chosen for it.
#pragma once

#include "viewaids/OverlayPicture.h"
#include "viewaids/viewport_colours.h"

using OverlayAreas = std::vector<OverlayPicture::Area>;

// Cut to what the viewport keeps of the drawing, so that far ends don't bend the line. Null: none is left.
OverlayPicture::Area* addLine(OverlayAreas& areas, const ZrViewport& viewport, const ZrGePoint2d& from,
                              const ZrGePoint2d& to, ComplexColor colour);
