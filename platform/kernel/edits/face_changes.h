// Faces of solids are moved, turned, offset and made to lean. Their neighbours reach to where they are then,
// and roundings go along.
#pragma once

#include <gp_Pnt.hxx>
#include <gp_Trsf.hxx>

#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
// All throw when there is no such solid.
SharedShape movedFaces(const SharedShape& solid, const std::vector<int>& faces, const gp_Trsf& way);
SharedShape movedEdges(const SharedShape& solid, const std::vector<int>& edges, const gp_Trsf& way);
// Outwards. Roundings that are chosen alone get another radius: where they take a corner off it is smaller by
// the distance, where they fill one it is larger.
SharedShape offsetFaces(const SharedShape& solid, const std::vector<int>& faces, double distance);
// About where the plane through the base and square to the direction cuts them; above 0 inwards on the way.
SharedShape leaningFaces(const SharedShape& solid, const std::vector<int>& faces, const gp_Pnt& base,
                         const gp_Dir& direction, double angle);
} // namespace zr::kernel
