// Surfaces whose outline, path or axis was moved.
#pragma once

#include <optional>
#include <set>

#include "notices/followed_changes.h"

// Before a surface follows what it was made of. Where all that has moved together it goes along: the new
// places don't tell whether they were turned or mirrored, and so to which side it goes. One that was moved
// first waits until more than its axis or its tip has come after it.
// What only runs the other way where it lay changes nothing.
void settleSurface(ZrDbObjectId surface, const std::set<ZrDbObjectId>& changed, const MoveOf& moveOf,
                   const CurveBefore& curveBefore);
// How the surface has gone with what it was made of, if it has kept its form.
std::optional<ZrGeMatrix3d> moveWithSources(ZrDbObjectId surface, const MoveOf& moveOf);
