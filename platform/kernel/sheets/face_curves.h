// Curves that lie on faces.
#pragma once

#include <TopoDS_Shape.hxx>

#include "geometry/curves3d.h"
#include "modeler/shape_kernel.h"

namespace zr::kernel
{
// The line goes on only into the faces in onwards. Faces are numbered from 0.
FaceCurves isolinesThrough(const TopoDS_Shape& body, int face, const ZrGePoint3d& point, bool isUFixed,
                           const std::vector<int>& onwards);
// Points beside the face's surface are projected onto it first.
FaceCurves curveOnFace(const TopoDS_Shape& body, int face, const std::vector<ZrGePoint3d>& points);
FaceCurves sectionLines(const TopoDS_Shape& sheet, const ZrGePlane& plane);
FaceCurves crossings(const TopoDS_Shape& sheet, const TopoDS_Shape& other);
// Straight results parallel to the direction are left out.
FaceCurves projectOn(const TopoDS_Shape& body, const Curves& curves, const ZrGeVector3d& direction);
} // namespace zr::kernel
