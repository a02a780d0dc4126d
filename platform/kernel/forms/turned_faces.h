// Faces that a line has made by turning about an axis.
#pragma once

#include <gp_Ax1.hxx>
#include <gp_Vec.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

namespace zr::kernel
{
// The line, and where its turn begins and how far it goes.
struct Turn {
    TopoDS_Edge line;
    gp_Vec start; // away from the axis
    double angle;
};

// They throw where the face wasn't turned, or has another axis.
gp_Ax1 axisOfTurn(const TopoDS_Face& face);
Turn turnOf(const TopoDS_Face& face, const gp_Ax1& axis);

gp_Vec awayFrom(const gp_Ax1& axis, const gp_Pnt& place); // square to it
} // namespace zr::kernel
