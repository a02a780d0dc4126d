// Faces and edges of a solid that somebody has picked and carried elsewhere: they lie where he put them, and
// what stands beside them leans. Where that can't follow them sideways, they go across themselves alone.
#pragma once

#include "database/ZrDbFullSubentPath.h"
#include "modeler/shape_kernel.h"

class ZrGeMatrix3d;

namespace zr
{
// The part of the way that changes no surface: planes slide in themselves, round holes along their axis.
ZrGeVector3d wayAlongFaces(const Shape& solid, const std::vector<int>& faces, const ZrGeVector3d& way);

ShapeResult withFacesPlaced(ShapeKernel& kernel, const SharedShape& solid, const std::vector<int>& faces,
                            const ZrGeMatrix3d& matrix);
ShapeResult withEdgesPlaced(ShapeKernel& kernel, const SharedShape& solid, const std::vector<int>& edges,
                            const ZrGeMatrix3d& matrix);
// What of the way runs along the parts was left out.
bool facesWentOnlyAcross(const Shape& before, const Shape& after, const std::vector<int>& faces,
                         const ZrGeVector3d& way);
bool wentOnlyAcross(const Shape& before, const Shape& after, const std::vector<ZrDbSubentId>& parts,
                    const ZrGeMatrix3d& matrix);
// Corners that belong to none of the edges aren't where they were.
bool tookOthersAlong(const Shape& before, const Shape& after, const std::vector<ZrDbSubentId>& parts);
// Of faces that were offset, the round ones that are as wide as before: a face beside them stayed.
int countOfKeptRadii(const Shape& before, const Shape& after, const std::vector<int>& faces);
} // namespace zr
