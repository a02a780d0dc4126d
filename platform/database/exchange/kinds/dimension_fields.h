/*
 * Declares the writers and readers of dimensions, leaders, tolerances, ties and gaps as overloads
 * of fields(), along with dimensionClass(), by which a dimension's class is found from its flags
 * before there is an object to read into.
 */
#pragma once

#include "database/exchange/fields.h"

class ZrDbBreakData;
class ZrDbDimAssoc;
class ZrDbDimension;
class ZrDbFcf;
class ZrDbLeader;

namespace zr
{

void fields(FieldWriter& f, ZrDbDimension& dimension);
void fields(FieldReader& f, ZrDbDimension& dimension);
void fields(FieldWriter& f, ZrDbLeader& leader);
void fields(FieldReader& f, ZrDbLeader& leader);
void fields(FieldWriter& f, ZrDbFcf& tolerance);
void fields(FieldReader& f, ZrDbFcf& tolerance);
void fields(FieldWriter& f, ZrDbDimAssoc& ties);
void fields(FieldReader& f, ZrDbDimAssoc& ties);
void fields(FieldWriter& f, ZrDbBreakData& breaks);
void fields(FieldReader& f, ZrDbBreakData& breaks);
const ZrRxClass* dimensionClass(std::int64_t flags); // by group 70

} // namespace zr
