// What commands make of other objects, and those objects.
#pragma once

#include "modeler/shape.h"
#include "runtime/ZrDbObjectId.h"

bool addBody(const zr::SharedShape& shape); // a solid or a surface; false: there is none
void eraseSource(ZrDbObjectId id);          // if DELOBJ says so
