// Bodies about the origin, along Z. Sizes below zero mirror; those of zero throw.
#pragma once

#include <gp_Trsf.hxx>
#include <TopoDS_Shape.hxx>

class ZrGeMatrix3d;

namespace zr::kernel
{

TopoDS_Shape makeBox(double length, double width, double height);
TopoDS_Shape makeWedge(double length, double width, double height);
TopoDS_Shape makeFrustum(double height, double xRadius, double yRadius, double topXRadius);
TopoDS_Shape makeSphere(double radius);
TopoDS_Shape makeTorus(double majorRadius, double minorRadius);
TopoDS_Shape makePyramid(double height, int sides, double radius, double topRadius);

// For maps that keep angles.
gp_Trsf mapOf(const ZrGeMatrix3d& matrix);
TopoDS_Shape moved(const TopoDS_Shape& body, const ZrGeMatrix3d& matrix);
// For those that keep none, too: round faces become splines.
TopoDS_Shape stretched(const TopoDS_Shape& body, const ZrGeMatrix3d& matrix);

} // namespace zr::kernel
