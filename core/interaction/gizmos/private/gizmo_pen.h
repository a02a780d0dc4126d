// Draws the parts of a gizmo along its own axes.
#pragma once

#include <array>

#include "geometry/points.h"
#include "gi/colour.h"
#include "gi/ZrGiWorldDraw.h"
#include "transients/transient_kinds.h"

class GizmoPen
{
public:
    static constexpr std::array<ZrCmEntityColor, 3> axisColours = {
        ZrCmEntityColor(241, 42, 42), ZrCmEntityColor(15, 182, 11), ZrCmEntityColor(42, 46, 241)};
    static constexpr ZrCmEntityColor chosen{255, 176, 0};

    // The direction leads to the viewer, the unit is how many units of the gizmo a pixel is long.
    GizmoPen(ZrGiViewportDraw& draw, const ZrGeVector3d& toViewer, double pixel)
        : toViewer(toViewer), pixel(pixel), m_geometry(draw.geometry()), m_traits(draw.subEntityTraits())
    {
    }

    void line(long long part, ZrCmEntityColor colour, const TransientPoints& points, char width = 1) const;
    void endlessLine(ZrCmEntityColor colour, const ZrGePoint3d& through) const; // from the middle; no part
    void area(long long part, ZrCmEntityColor colour, const TransientPoints& corners,
              double opacity = 1) const;

    const ZrGeVector3d toViewer;
    const double pixel;

private:
    void use(long long part, ZrCmEntityColor colour) const;

    ZrGiViewportGeometry& m_geometry;
    ZrGiSubEntityTraits& m_traits;
};
