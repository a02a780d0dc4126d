// Skins through lines that lie one behind the other, and bodies of such skins.
#pragma once

#include <vector>

#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <gp_Vec.hxx>
#include <TopoDS_Shape.hxx>
#include <TopoDS_Wire.hxx>

namespace zr::kernel
{
using Spline = Handle(Geom_BSplineCurve);

// The edges of a section one after the other. Arcs are rational ones exactly, or others to a ten-millionth:
// of these the kernel makes surfaces that can nearly always be moved and thickened.
enum class Arcs { Exact, Even };
std::vector<Spline> linesOf(const TopoDS_Wire& section, Arcs arcs);

struct Tangent {
    gp_Vec way;
    bool isGiven = false; // else the line chooses it
};
Spline interpolated(const std::vector<gp_Pnt>& points, const std::vector<double>& parameters,
                    const std::vector<Tangent>& tangents = {});
Spline ringThrough(const std::vector<gp_Pnt>& points,
                   const std::vector<double>& parameters); // the last point is the first one again

// The lines have the same degree, knots and weights. Of a ring the last one is the first again.
Handle(Geom_BSplineSurface)
    patchThrough(const std::vector<Spline>& lines, const std::vector<double>& places, bool isRing);

// Of faces that meet at their borders. Throws when a solid would have gaps.
TopoDS_Shape sewn(const std::vector<TopoDS_Shape>& faces, bool isSolid);
} // namespace zr::kernel
