// The pattern goes along with an area that goes elsewhere as it was, and stays in one that becomes another,
// whichever corners of the hatch itself were in the window of STRETCH.
#pragma once

#include "hatchfollowing/hatch_change.h"

class MovedPattern
{
public:
    MovedPattern(const ZrDbHatch& hatch, const HatchChange& change);

    void settle(ZrDbHatch& hatch) const;

private:
    const bool m_isMoved; // the hatch, by itself
    const std::optional<ZrGeMatrix3d> m_move;
    std::vector<ZrDbHatchLoop> m_wanted; // where the pattern goes with the area
};
