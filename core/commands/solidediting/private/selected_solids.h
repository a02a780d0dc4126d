#pragma once

#include <optional>
#include <vector>

#include "runtime/ZrDbObjectId.h"

// Those among the selected objects, of which there must be some. None: cancelled, or too few; the user knows.
enum class Sheets { Refused, Taken }; // surfaces, and bodies of modules that can be sliced
std::optional<std::vector<ZrDbObjectId>> askSolids(unsigned question, int least,
                                                   Sheets surfaces = Sheets::Refused);
// The same with meshes, which stay as they are, and surfaces.
std::optional<std::vector<ZrDbObjectId>> askBodies(unsigned question);
// Of what was selected last: a weight or a cut without them would look right.
void tellLeftOut(std::size_t selected, std::size_t taken);
