#pragma once

#include "database/dimensions/tied_points.h"
#include "database/ZrDbImpObject.h"

namespace zr
{

class DimensionTies : public ZrDbImpObject
{
public:
    ZrDbObjectId dimension;
    TiedPoint points[ZrDbDimAssoc::mostPoints];
    double scale = 0; // of the view for which the dimension tells its lengths; 0: nobody has said that
};
DimensionTies& dataOf(const ZrDbDimAssoc* ties);

void listenTo(ZrDbObjectId object, ZrDbObjectId listener);

} // namespace zr
