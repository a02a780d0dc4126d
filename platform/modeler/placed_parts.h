// Faces and edges of a solid that somebody has picked and carried elsewhere.
#pragma once

#include "modeler/shape_kernel.h"

class ZrGeMatrix3d;

namespace zr
{
// The part of the way that changes no surface: planes slide in themselves, round holes along their axis.
ZrGeVector3d wayAlongFaces(const Shape& solid, const std::vector<int>& faces, const ZrGeVector3d& way);

// Faces go across themselves, what stands beside them only grows; in their own planes they turn or become
// larger with their corners.
ShapeResult withFacesPlaced(ShapeKernel& kernel, const SharedShape& solid, const std::vector<int>& faces,
                            const ZrGeMatrix3d& matrix);
// Straight ones go with their corners, round ones with the faces beside them.
ShapeResult withEdgesPlaced(ShapeKernel& kernel, const SharedShape& solid, const std::vector<int>& edges,
                            const ZrGeMatrix3d& matrix);
} // namespace zr
