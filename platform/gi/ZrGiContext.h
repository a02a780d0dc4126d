// What a drawable may ask of whoever lets it draw.
#pragma once

#include "runtime/forward.h"
#include "runtime/ZrRxClass.h"

class ZrGiContext : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrGiContext)

public:
    virtual ZrDbDatabase* database() const = 0;
    virtual bool isPlotGeneration() const = 0;
    virtual bool isBoundaryClipping() const { return false; }
    // False: it has to draw a hatch line by line.
    virtual bool supportsFillTrait() const { return false; }
};
