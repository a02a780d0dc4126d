// Fields of layers and text styles that other programs keep in extended data: how transparent a layer is, and
// what for; which font a style has.
#pragma once

#include "database/exchange/fields.h"

class ZrDbLayerTableRecord;
class ZrDbTextStyleTableRecord;

namespace zr
{

void readOthersData(const FieldReader& f, ZrDbLayerTableRecord& layer);
void readOthersData(const FieldReader& f, ZrDbTextStyleTableRecord& style);

// They are fields of the record now.
void dropOthersData(ObjectGroups& record);

// All extended data of a record, with these as they are now.
void writeRecordData(GroupWriter& out, const ZrDbObject& record);

} // namespace zr
