// Hatches that are drawn: the outline of an area, or a path with a band along it.
#pragma once

#include "geometry/points.h"
#include "runtime/status.h"

class ZrHatchDrawJig
{
public:
    enum DrawMode : short { Area = 0, Path = 1 };                     // HPDRAWMODE
    enum Alignment : short { Centered = 1, Inside = 2, Outside = 3 }; // HPPATHALIGNMENT, of closed paths

    static short getDrawMode();
    static double width(); // of the band: HPPATHWIDTH
    static short alignment();
    // How far the edges of the band lie from the path.
    static Zorv::ErrorStatus calculatePathOffsets(double& first, double& second);
    // As nearly as numbers of their size can tell.
    static bool isRelativelyEqualPoints(const ZrGePoint3d& a, const ZrGePoint3d& b);
};
