// When a viewport shows the icon of its coordinate system, and how it lies.
#pragma once

#include "viewaids/private/IconFigure.h"
#include "viewports/viewport_ucs.h"
#include "viewports/ZrViewport.h"

class ZrGiViewportDraw;

inline constexpr short kIconOn = 1, kIconAtOrigin = 2; // bits of UCSICON

// One pixel along each axis of the system, as the viewport shows it.
IconView iconViewOf(const ZrViewport& viewport, const UcsData& ucs);

// Over the current viewport.
void drawIcon(const UcsData& ucs, IconView::Place place, ZrGiViewportDraw& draw);

bool isIconAllowed(ZrViewport::Context context); // users may switch it off for all views of a kind
