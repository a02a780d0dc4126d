// What solids, surfaces and regions keep.
#pragma once

#include "database/ZrDbImpEntity.h"
#include "modeler/part_looks.h"

namespace zr
{

struct ShapedData : ZrDbImpEntity {
    SharedShape shape;
    PartLooks looks;        // regions have none
    bool showsHull = false; // that of a spline surface

    void takeShape(const SharedShape& changed);  // the looks follow
    void takeLooksFrom(const ShapedData& whole); // unless it has any
};

} // namespace zr
