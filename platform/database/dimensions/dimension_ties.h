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

// What belongs to a dimension lies in its extension dictionary, and listens to the objects that it names.
Zorv::ErrorStatus putBeside(ZrDbObjectId dimension, const wchar_t* key, ZrDbObject& object);
void listenTo(ZrDbObjectId object, ZrDbObjectId listener);

} // namespace zr
