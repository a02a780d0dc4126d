// The icon of a coordinate system that nobody works in yet.
#pragma once

#include "transients/ZrTmTransient.h"
#include "viewports/viewport_ucs.h"

class UcsIconPicture : public ZrTmTransient
{
public:
    UcsData ucs;

    void viewportDraw(ZrGiViewportDraw* draw) override;
    ZrGiTransientDrawingMode drawingMode() const override { return kTransientTopmost; }
};
