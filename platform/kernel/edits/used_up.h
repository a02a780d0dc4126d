// What becomes of chamfers, holes and bosses beside a face that moves. Those that it runs over as a whole are
// used up, and vanish. Chamfers that run on round a corner of the face go along.
#pragma once

#include <functional>

#include <Geom_Surface.hxx>

#include "kernel/edits/roundings.h"

namespace zr::kernel
{
using NewSurface = std::function<Handle(Geom_Surface)(const Shape& solid, int face)>;

// The change of a solid without what the faces run over on the way to their new surfaces. Throws when that is
// nothing, or when the others don't close the gap.
ChangedSolid changedWithoutUsedUp(const SharedShape& solid, const std::vector<int>& faces,
                                  const NewSurface& newSurface, const BareChange& change);

// The flat face, and all round it what leans towards where it looks: these keep their shape when the part is
// stretched there. Empty: they hang together with what looks the other way, or with another such face.
std::vector<int> stretchedWith(const Shape& solid, int face);
bool hasChamfersRoundCorners(const Shape& solid, int face); // sharp or rounded ones, of the flat face
} // namespace zr::kernel
