#pragma once

#include <vector>

#include "modeler/shape.h"
#include "runtime/ZrDbObjectId.h"

// The solid or surface keeps the first piece, the others become objects like it, and come first in the
// answer. Empty: there are no two pieces, or one can't be added; then all is as before.
std::vector<ZrDbObjectId> partSolid(ZrDbObjectId solid, const std::vector<zr::SharedShape>& pieces);
