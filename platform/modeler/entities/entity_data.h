// What solids, surfaces and regions keep.
#pragma once

#include "database/ZrDbImpEntity.h"
#include "modeler/shape.h"

namespace zr
{

struct ShapedData : ZrDbImpEntity {
    SharedShape shape;
};

} // namespace zr
