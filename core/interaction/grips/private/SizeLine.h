// A grip that changes one size of its object. The pointer leads it along its line, and a bare number is the
// radius, or how far it goes on that line.
#pragma once

#include <optional>

#include "database/ZrDbMultiModesGripPE.h"
#include "grips/grips.h"

class SizeLine
{
public:
    static std::optional<SizeLine> of(const grip& held); // none: it goes anywhere

    ZrGePoint3d follow(const ZrGePoint3d& pointed, bool isSnapped); // where it goes; all places in the world
    ZrGePoint3d typed(double distance) const;
    double measured(const ZrGePoint3d& pointed) const; // what would have to be typed to go there

private:
    SizeLine(const ZrGePoint3d& at, const GripMeasure& measure);

    ZrGePoint3d m_at;
    bool m_isInwards = false; // the pointer is
    GripMeasure m_measure;
    ZrGeVector3d m_way; // away from where the size counts from
};
