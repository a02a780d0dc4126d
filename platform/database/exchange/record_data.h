// Fields that other programs keep in extended data: how transparent a layer is, and what for; which font a
// text style has, which color lies behind a hatch, and what old viewports show.
#pragma once

#include "database/exchange/fields.h"

class ZrDbHatch;
class ZrDbLayerTableRecord;
class ZrDbTextStyleTableRecord;

namespace zr
{

void readOthersData(const FieldReader& f, ZrDbLayerTableRecord& layer);
void readOthersData(const FieldReader& f, ZrDbTextStyleTableRecord& style);
void readOthersData(const FieldReader& f, ZrDbHatch& hatch);

// They are fields of the record or viewport now.
void dropOthersData(ObjectGroups& record);

// All extended data of a record or hatch, with these as they are now.
void writeRecordData(GroupWriter& out, const ZrDbObject& record);

} // namespace zr
