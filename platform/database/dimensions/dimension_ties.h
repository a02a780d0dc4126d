#pragma once

#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbImpObject.h"

namespace zr
{

class DimensionTies : public ZrDbImpObject
{
public:
    ZrDbObjectId dimension;
    ZrDbPointRef points[ZrDbDimAssoc::mostPoints];
};
DimensionTies& dataOf(const ZrDbDimAssoc* ties);

void listenTo(ZrDbObjectId object, ZrDbObjectId listener);

} // namespace zr
