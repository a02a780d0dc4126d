// Curves through points that are known exactly: lines and circles where they are some, else splines.
#pragma once

#include <vector>

#include <Geom2d_Curve.hxx>
#include <Geom_Curve.hxx>
#include <gp_Pln.hxx>
#include <gp_Pnt.hxx>
#include <gp_Pnt2d.hxx>
#include <TopoDS_Shape.hxx>

#include "kernel/forms/forms.h"

namespace zr::kernel
{
struct FittedCurve {
    Handle(Geom_Curve) curve;
    Span range; // from the first point to the last
};
// Closed where the last point is the first one.
FittedCurve curveThrough(const std::vector<gp_Pnt>& points);

// Where bodies of any form are cut, the kernel knows lines, circles and ellipses for splines, too. Nobody
// could read their radii, nor find their centres.
TopoDS_Shape withPlainEdges(const TopoDS_Shape& section);
// All of them lie in the plane by which it was cut.
TopoDS_Shape withPlainEdges(const TopoDS_Shape& section, const gp_Pln& plane);

// Reaches each point at its parameter.
Handle(Geom2d_Curve)
    flatCurveThrough(const std::vector<gp_Pnt2d>& points, const std::vector<double>& parameters);
} // namespace zr::kernel
