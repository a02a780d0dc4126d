// Gives faces other surfaces, on which they lie as before.
#pragma once

#include <BRep_Tool.hxx>
#include <BRepTools_Modification.hxx>
#include <Geom_Curve.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Vertex.hxx>

namespace zr::kernel
{
// Base for changes that replace surfaces and leave the rest: false tells the kernel's modifier to
// keep the old curve, point or parameter. NewSurface and NewCurve2d stay abstract, so a derived
// class must supply both.
class SurfaceChange : public BRepTools_Modification
{
public:
    bool NewCurve(const TopoDS_Edge&, Handle(Geom_Curve) &, TopLoc_Location&, double&) override
    {
        return false;
    }
    bool NewPoint(const TopoDS_Vertex&, gp_Pnt&, double&) override { return false; }
    bool NewParameter(const TopoDS_Vertex&, const TopoDS_Edge&, double&, double&) override { return false; }
    GeomAbs_Shape Continuity(const TopoDS_Edge& edge, const TopoDS_Face& face, const TopoDS_Face& other,
                             const TopoDS_Edge&, const TopoDS_Face&, const TopoDS_Face&) override
    {
        // Smoothness is read from the old edge between its old faces and carried over; the new
        // faces aren't measured.
        return BRep_Tool::Continuity(edge, face, other);
    }
};
} // namespace zr::kernel
