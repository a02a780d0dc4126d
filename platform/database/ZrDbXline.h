// A construction line, endless both ways.
#pragma once

#include "database/ZrDbRay.h"

// Declares no fields of its own; over ZrDbEndlessLine it overrides only the conversion to a curve
// and the drawing.
class ZrDbXline : public ZrDbEndlessLine
{
    ZR_RX_MEMBERS(ZrDbXline)

public:
    ZrDbXline();
    ZrDbXline(const ZrGePoint3d& basePoint, const ZrGeVector3d& direction);

    ZrGeCurve3d* toGeCurve() const override;

protected:
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
};
