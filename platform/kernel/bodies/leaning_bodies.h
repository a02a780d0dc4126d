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

// Of an area, or its outline: some edges are neither straight nor round, or arcs meet at a corner.
bool isBent(const TopoDS_Shape& shape);

// Planes and cones are exact. Fitted sides are as near as anybody measures, and meet where the kernel finds
// no crossing of those, as in the tips of tracery.
enum class Leaning { Exact, Fitted }; // where the outline is straight or round
TopoDS_Shape leaningAlongCurves(const TopoDS_Face& area, const gp_Vec& way, double taper,
                                Leaning sides = Leaning::Exact);
} // namespace zr::kernel
