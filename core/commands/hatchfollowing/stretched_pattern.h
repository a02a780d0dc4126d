// STRETCH takes the pattern along with an area that goes elsewhere as it was, and leaves it in one that
// becomes another, whichever corners of the hatch itself were in the window.
#pragma once

#include "hatchfollowing/hatch_change.h"

class StretchedPattern
{
public:
    StretchedPattern(const ZrDbHatch& hatch, const HatchChange& change);

    void settle(ZrDbHatch& hatch) const;

private:
    const bool m_isMoved; // the hatch, by itself
    const std::optional<ZrGeMatrix3d> m_move;
    std::vector<ZrDbHatchLoop> m_wanted; // where the pattern goes with the area
};
