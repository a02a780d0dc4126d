// A grip that changes one size of its object. The pointer leads it along its line, and a bare number is the
// radius, or how far it goes on that line: below zero towards where the size counts from, wherever the
// pointer is.
#pragma once

#include <optional>

#include "database/ZrDbMultiModesGripPE.h"
#include "grips/grips.h"

class SizeLine
{
public:
    static std::optional<SizeLine> of(const grip& held, unsigned mode); // none: it goes anywhere

    // Where it goes; all places in the world.
    ZrGePoint3d follow(const ZrGePoint3d& pointed, bool isSnapped) const;
    ZrGePoint3d typed(double distance) const;
    double measured(const ZrGePoint3d& pointed) const; // what would have to be typed to go there

private:
    SizeLine(const ZrGePoint3d& at, const GripMeasure& measure);

    ZrGePoint3d m_at;
    GripMeasure m_measure;
    ZrGeVector3d m_way; // away from where the size counts from
};
