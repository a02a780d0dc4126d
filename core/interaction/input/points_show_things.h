#pragma once

#include "input/ZrEdOsnapDisabler.h"

// While it lives, a question for a point asks what lies there. Clicks stay where they are, and a bare number
// is no distance from the last point: who types one means another question, as the height of the face below
// the pointer.
class PointsShowThings
{
public:
    PointsShowThings();
    ~PointsShowThings();
    PointsShowThings(const PointsShowThings&) = delete;
    PointsShowThings& operator=(const PointsShowThings&) = delete;

    static bool isSo(); // not for commands that run inside of the one that asks

private:
    const ZrEdOsnapDisabler m_clicksStay;
    const int m_outer;
};
