// Slopes of outlines whose corners are led. What lies on one of them stays there with the outline, as rafters
// do on a roof; all else goes where it is led.
#pragma once

#include <vector>

#include "geometry/plane.h"

class ZrDbEntity;

class SharedSlopes
{
public:
    void add(const ZrGePlane& slope);

    // The normal of that on which all of an object lies. Zero: there is none, or it is an edge between two
    // and can't stay on both.
    ZrGeVector3d below(const ZrDbEntity& object) const;

private:
    std::vector<ZrGePlane> m_planes;
};

ZrGeVector3d wayBeside(const ZrGeVector3d& slope, const ZrGeVector3d& led); // zero: it has none
