// What limits the drawing of an object to a part of space: an outline in a plane, and a front and a back.
#pragma once

#include <vector>

#include "geometry/matrices.h"

class ZrGiClipBoundary
{
public:
    std::vector<ZrGePoint2d> points; // in the plane of the boundary; two are opposite corners
    ZrGeMatrix3d toPlane;            // from the world as it was when the boundary was made
    ZrGeMatrix3d toBlock;            // from there to what is clipped: the boundary goes where that goes
    bool hasFront = false, hasBack = false;
    double front = 0, back = 0; // heights above the plane
    bool isInverted = false;    // the inside is left out
    bool isDrawn = false;       // the outline itself

    std::vector<ZrGePoint2d> corners() const // also of a rectangle, all of them
    {
        if (points.size() != 2)
            return points;
        const ZrGePoint2d &a = points[0], &b = points[1];
        return {a, {b.x, a.y}, b, {a.x, b.y}};
    }
};
