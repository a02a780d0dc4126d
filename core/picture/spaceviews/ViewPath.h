// The way from one view to another, for a camera that glides along it.
#pragma once

#include "viewports/pview.h"
#include "viewports/view_scale.h"

class ViewPath
{
public:
    ViewPath(const pview& from, const pview& to, double aspectRatio);

    bool turns() const { return m_turns; } // else it moves in one picture, and gets larger or smaller
    pview at(double share) const;          // from 0 to 1

private:
    pview inPicture(double share) const;
    pview turned(double share) const;

    const pview m_from, m_to;
    const double m_aspectRatio;
    ZrGePoint3d m_startPoint, m_endPoint; // in the middle of the views
    ZrGeVector3d m_startUp, m_endUp;
    bool m_turns = false;

    // In one picture, in display coordinates of the first view.
    DisplayRect m_start, m_overview, m_end;
    bool m_leaves = false; // the end isn't seen from the start: both are, in the middle of the way
};
