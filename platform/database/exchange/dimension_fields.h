/*
 * Carries dimensions to and from the groups of exchange files, and finds their class.
 */
#pragma once

#include "database/exchange/fields.h"

class ZrDbDimension;

namespace zr
{

void fields(FieldWriter& f, ZrDbDimension& dimension);
void fields(FieldReader& f, ZrDbDimension& dimension);
const ZrRxClass* dimensionClass(std::int64_t flags); // by group 70

} // namespace zr
