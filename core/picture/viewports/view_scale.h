// How the picture of a view lies on its sheet and on the screen. Plain values, for whoever draws much.
#pragma once

#include <algorithm>
#include <cmath>

#include "geometry/points.h"
#include "runtime/ZrPoint.h"

// In display coordinates.
struct DisplayRect {
    double xMin = 0, yMin = 0, xMax = 0, yMax = 0;

    static DisplayRect around(const ZrGePoint2d& centre, double width, double height)
    {
        return {centre.x - width / 2, centre.y - height / 2, centre.x + width / 2, centre.y + height / 2};
    }
    double width() const { return xMax - xMin; }
    double height() const { return yMax - yMin; }
    ZrGePoint2d centre() const { return {(xMin + xMax) / 2, (yMin + yMax) / 2}; }
    bool operator==(const DisplayRect&) const = default;
    bool contains(const DisplayRect& r) const
    {
        return r.xMin >= xMin && r.yMin >= yMin && r.xMax <= xMax && r.yMax <= yMax;
    }
    bool meets(const DisplayRect& r) const
    {
        return r.xMin <= xMax && r.xMax >= xMin && r.yMin <= yMax && r.yMax >= yMin;
    }
    DisplayRect sharedWith(const DisplayRect& r) const // turned inside out where they don't meet
    {
        return {std::max(xMin, r.xMin), std::max(yMin, r.yMin), std::min(xMax, r.xMax),
                std::min(yMax, r.yMax)};
    }
    DisplayRect united(const DisplayRect& r) const
    {
        return {std::min(xMin, r.xMin), std::min(yMin, r.yMin), std::max(xMax, r.xMax),
                std::max(yMax, r.yMax)};
    }
};

struct ViewScale {
    static constexpr double largestUnit = 2147483646; // of a sheet, in either direction

    DisplayRect window; // what is seen
    DisplayRect sheet;  // what is kept of the drawing: lines are cut to it
    DisplayRect margin; // a little larger: what lies in it needs no cutting
    double unitsPerDisplay = 1;

    double displayPerPixel = 1;
    double curveFactor = 1;       // steps of a curve for each unit of its length
    double tessellationRatio = 1; // steps that curves get now to those that the finest unit would ask for
    double pixelTolerance = 3;    // a curve may leave its lines by that much

    // False for flat arcs: their centre may lie so far away that no unit can tell the place.
    bool hasUnitsUpTo(const ZrGePoint3d& centre, double radius) const
    {
        const double farthest = largestUnit / unitsPerDisplay;
        return std::abs(centre.x - sheet.xMin) < farthest && std::abs(centre.y - sheet.yMin) < farthest &&
               radius < farthest;
    }

    // Beyond the sheet: its border, so that no coordinate turns round.
    ZrPoint<int> logical(double x, double y) const
    {
        return {unit((x - sheet.xMin) * unitsPerDisplay), unit((y - sheet.yMin) * unitsPerDisplay)};
    }
    ZrGePoint2d display(const ZrPoint<int>& logical) const // the middle of the unit
    {
        return {sheet.xMin + (logical.x + 0.5) / unitsPerDisplay,
                sheet.yMin + (logical.y + 0.5) / unitsPerDisplay};
    }

private:
    static int unit(double value)
    {
        return static_cast<int>(value > largestUnit    ? largestUnit
                                : value > -largestUnit ? value
                                                       : -largestUnit);
    }
};
