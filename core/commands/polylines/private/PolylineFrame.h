// The vertices that a user gives a polyline, whatever form it has and whatever curve is fitted to them.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "database/ZrDbCurve.h"

class PolylineFrame
{
public:
    struct Corner {
        ZrGePoint3d place;                              // world
        double bulge = 0, startWidth = 0, endWidth = 0; // of the segment that begins here
        std::optional<double> direction; // in which a fitted curve passes; an angle in the plane
    };

    explicit PolylineFrame(const ZrDbCurve& polyline);

    bool isFlat() const { return m_isFlat; }
    const ZrGeVector3d& normal() const { return m_normal; }
    // The source with these corners, fitted again. It has vertices of its own where it needs them.
    std::unique_ptr<ZrDbCurve> applied(const ZrDbCurve& source) const;

    std::vector<Corner> corners;
    bool isClosed = false;

private:
    std::unique_ptr<ZrDbCurve> flat(const ZrDbCurve& source) const;

    bool m_isFlat = true, m_isLight = false;
    int m_fit = 0; // as the form with vertices counts them
    ZrGeVector3d m_normal{0, 0, 1};
};
