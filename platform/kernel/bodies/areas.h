// Flat areas, what is made of them, and what planes cut off.
#pragma once

#include <TopoDS_Edge.hxx>
#include <TopoDS_Wire.hxx>

#include "kernel/forms/form_exchange.h"

class ZrGePlane;

namespace zr::kernel
{

std::vector<TopoDS_Edge> edgesOf(const Curves& curves);
// Joined where their ends meet, or lie no farther apart than that.
std::vector<TopoDS_Wire> wiresOf(const std::vector<TopoDS_Edge>& edges, double least = 0);
std::vector<SharedShape> areasOf(const Curves& curves, double gap, const ZrGeVector3d& front);
TopoDS_Shape flatFaceOf(const TopoDS_Shape& body, int face);
AreaProperties areaOf(const TopoDS_Shape& area);
TopoDS_Shape extrude(const TopoDS_Shape& area, const ZrGeVector3d& way, double taper);
// Sides that lean inwards so have no room for all of that way: a guess, for areas that can't be extruded.
bool meetsBelowTop(const TopoDS_Shape& area, const ZrGeVector3d& way, double taper);
// A whole turn joins its end to its beginning.
TopoDS_Shape turned(const TopoDS_Shape& profile, const ZrGePoint3d& point, const ZrGeVector3d& axis,
                    double angle);
TopoDS_Shape revolve(const TopoDS_Shape& area, const ZrGePoint3d& point, const ZrGeVector3d& axis,
                     double angle);
ShapeResult cutOff(const TopoDS_Shape& body, const ZrGePlane& plane);

} // namespace zr::kernel
