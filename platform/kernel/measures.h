// What is asked of bodies.
#pragma once

#include "kernel/form_exchange.h"

namespace zr::kernel
{
MassProperties massOf(const TopoDS_Shape& body);
double skinOf(const TopoDS_Shape& body);        // the area of all faces
double roughVolumeOf(const TopoDS_Shape& body); // some per cent off, but quick
std::vector<RayHit> hitsOf(const TopoDS_Shape& body, const ZrGePoint3d& start, const ZrGeVector3d& direction);
Facets facetsOf(const TopoDS_Shape& body, double deviation);
bool isSound(const TopoDS_Shape& body);
void takeAsSound(const TopoDS_Shape& body); // by who knows it otherwise, until this thread asks for another
bool hasRoom(const TopoDS_Shape& solid);    // its skin isn't folded flat
// An edge of the body runs through one of its faces, which it doesn't bound. isSound() takes no notice of
// that.
bool isPierced(const TopoDS_Shape& body, const std::vector<TopoDS_Face>& faces);
} // namespace zr::kernel
