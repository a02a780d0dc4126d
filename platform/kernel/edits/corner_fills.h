// What lies between a sharp edge and its rounding.
#pragma once

#include <gp_Pln.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

namespace zr::kernel
{
// Where the edge runs along that place. The ways are 1 long, and lead from it into the faces beside it.
struct SharpCorner {
    gp_Pnt place;
    gp_Vec intoOne, intoOther;

    double reach(double radius) const; // of the rounding, on both faces
};

TopoDS_Shape straightFill(const SharpCorner& start, const gp_Vec& way, double radius);
TopoDS_Shape roundFill(const SharpCorner& start, const gp_Ax1& axis, double angle, double radius);
TopoDS_Shape withoutBeyond(const TopoDS_Shape& fill, const gp_Pln& end, const gp_Vec& beyond);
} // namespace zr::kernel
