// What printers in space can make of a drawing: its solids and closed meshes that are seen, also those within
// blocks and references.
#pragma once

#include <vector>

#include "modeler/shape.h"
#include "runtime/ZrDbObjectId.h"

// Asks until there is something to print. One shape of all that can be joined; more when that fails. Empty:
// cancelled.
std::vector<zr::SharedShape> askPrintableShapes();
