// Hatches that are drawn instead of picked: the outline of an area, or a path with a band along it. What it
// will be is shown while the pointer moves.
#pragma once

#include <optional>

#include "database/local_points.h"
#include "geometry/points.h"
#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbPolyline;

class ZrHatchDrawJig
{
public:
    enum DrawMode : short { Area = 0, Path = 1 };                     // HPDRAWMODE
    enum Alignment : short { Centered = 1, Inside = 2, Outside = 3 }; // HPPATHALIGNMENT, of closed paths

    static short getDrawMode();
    static void setDrawMode(short mode);
    static double width(); // of the band: HPPATHWIDTH
    static void setWidth(double width);
    static short alignment();
    static void setAlignment(short alignment);
    // How far the edges of the band lie from the path.
    static Zorv::ErrorStatus calculatePathOffsets(double& first, double& second);
    // As nearly as numbers of their size can tell.
    static bool isRelativelyEqualPoints(const ZrGePoint3d& a, const ZrGePoint3d& b);

    // Asks for all. What comes of it has the settings of new hatches, lies where HPDRAWORDER wants it, and
    // follows its outline when that shall stay.
    enum class End {
        Drawn,
        Nothing,
        PicksPoints,
        SelectsObjects
    }; // the last two: the user wants that instead
    End acquireHatch();
    ZrDbObjectId hatch() const { return m_hatch; }

private:
    std::optional<End> askStart();
    End drawOutline(const LocalPoint& first);
    End drawRectangle();
    End finished(const ZrDbPolyline& outline);
    End finished(ZrDbObjectId hatch, const ZrDbPolyline* outline);

    ZrDbObjectId m_hatch;
};
