// What is asked of bodies.
#pragma once

#include <Bnd_Box.hxx>
#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
// Sums begin there: begun at the origin, those of a small body far off would have no digits left.
gp_Pnt firstCornerOf(const TopoDS_Shape& body);
MassProperties massOf(const TopoDS_Shape& body);
double skinOf(const TopoDS_Shape& body);        // the area of all faces
double roughVolumeOf(const TopoDS_Shape& body); // quick; some per cent off unless all faces are plain
double finerVolumeOf(const TopoDS_Shape& body); // takes some tenths of a second
Bnd_Box roomAround(const TopoDS_Shape& part);   // the kernel's own leaves out a part of rings that lean
bool isFlat(const TopoDS_Shape& face);
bool hasPlainFaces(const TopoDS_Shape& body); // planes, cylinders, cones, spheres and rings

struct SkinPoint { // of a body; the normal leaves it
    gp_Pnt point;
    gp_Vec normal;
};
SkinPoint middleOfFace(const TopoDS_Face& face);

std::vector<RayHit> hitsOf(const TopoDS_Shape& body, const ZrGePoint3d& start, const ZrGeVector3d& direction);
} // namespace zr::kernel
