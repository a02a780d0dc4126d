// Bodies whose sides lean along ellipses and splines, where the kernel's own taper fails.
#pragma once

#include <gp_Pln.hxx>
#include <gp_Vec.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

namespace zr::kernel
{
// Null: it has corners, several edges, or one that is straight or round.
TopoDS_Edge bentEdgeOf(const TopoDS_Shape& line);
// The sheet that leans, or the solid within it. The plane is that of the edge.
TopoDS_Shape leaningFrom(const TopoDS_Edge& edge, const gp_Pln& plane, const gp_Vec& way, double taper,
                         bool isSolid);

// Some of its edges are neither straight nor round: an area, or its outline.
bool isBent(const TopoDS_Shape& shape);
TopoDS_Shape leaningAlongCurves(const TopoDS_Face& area, const gp_Vec& way, double taper);
} // namespace zr::kernel
