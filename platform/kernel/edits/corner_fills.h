// What lies between a sharp edge and its rounding or bevel.
#pragma once

#include <gp_Pln.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

namespace zr::kernel
{
// Seen across the edge.
struct CornerBlend {
    double inOne = 0, inOther = 0; // how far it reaches into the faces
    double radius = 0;             // 0: it is a bevel
};

// Where the edge runs along that place. The ways are 1 long, and lead from it into the faces beside it.
struct SharpCorner {
    gp_Pnt place;
    gp_Vec intoOne, intoOther;

    double reach(double radius) const; // of the rounding, on both faces
    CornerBlend rounding(double radius) const { return {reach(radius), reach(radius), radius}; }
};

TopoDS_Shape straightFill(const SharpCorner& start, const gp_Vec& way, const CornerBlend& blend);
TopoDS_Shape roundFill(const SharpCorner& start, const gp_Ax1& axis, double angle, const CornerBlend& blend);
TopoDS_Shape withoutBeyond(const TopoDS_Shape& fill, const gp_Pln& end, const gp_Vec& beyond);
} // namespace zr::kernel
