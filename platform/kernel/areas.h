// Flat areas, what is made of them, and what planes cut.
#pragma once

#include <TopTools_HSequenceOfShape.hxx>

#include "kernel/form_exchange.h"

class ZrGeCurve3d;
class ZrGePlane;

namespace zr::kernel
{

void addEdge(const ZrGeCurve3d& curve, TopTools_HSequenceOfShape& edges); // or its pieces
std::vector<SharedShape> areasOf(const std::vector<const ZrGeCurve3d*>& curves);
TopoDS_Shape flatFaceOf(const TopoDS_Shape& body, int face);
AreaProperties areaOf(const TopoDS_Shape& area);
TopoDS_Shape extrude(const TopoDS_Shape& area, const ZrGeVector3d& way, double taper);
TopoDS_Shape revolve(const TopoDS_Shape& area, const ZrGePoint3d& point, const ZrGeVector3d& axis,
                     double angle);
ShapeResult cutOff(const TopoDS_Shape& body, const ZrGePlane& plane);
ShapeResult sectionOf(const TopoDS_Shape& solid, const ZrGePlane& plane);

} // namespace zr::kernel
