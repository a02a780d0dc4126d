// A grip that changes one size of its object. The pointer leads it along its line, and a bare number is the
// radius, or how far it goes on that line: below zero towards where the size counts from, wherever the
// pointer is. Where no size is known, such as at the line of a dimension, the pointer shows only the side.
#pragma once

#include <optional>

#include "database/ZrDbMultiModesGripPE.h"
#include "grips/grips.h"

class SizeLine
{
public:
    static std::optional<SizeLine> of(const grip& held, unsigned mode); // none: it goes anywhere

    bool hasSides() const { return !m_measure; } // the pointer shows which one

    // Where it goes; all places in the world.
    ZrGePoint3d follow(const ZrGePoint3d& pointed, bool isSnapped) const;
    ZrGePoint3d typed(double distance) const;
    ZrGePoint3d slid(const ZrGePoint3d& place) const;  // as far as that is away, on its side
    double measured(const ZrGePoint3d& pointed) const; // what would have to be typed to go there

private:
    SizeLine(const ZrGePoint3d& at, const GripMeasure& measure);
    SizeLine(const ZrGePoint3d& at, const ZrGeVector3d& way) : m_at(at), m_way(way) {}

    ZrGePoint3d m_at;
    std::optional<GripMeasure> m_measure; // none: both sides are alike
    ZrGeVector3d m_way;                   // away from where the size counts from
};
