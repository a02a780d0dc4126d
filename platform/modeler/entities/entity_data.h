// What solids, surfaces and regions keep.
#pragma once

#include "database/ZrDbImpEntity.h"
#include "modeler/part_looks.h"

namespace zr
{

struct ShapedData : ZrDbImpEntity {
    SharedShape shape;
    PartLooks looks;        // only solids have any
    bool showsHull = false; // that of a spline surface
};

} // namespace zr
