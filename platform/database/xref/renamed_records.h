// Layers, linetypes and styles that a referenced drawing calls otherwise than when it was shown last. What
// stands for them here takes the new names, and keeps how it looks: else a frozen layer would be shown again.
#pragma once

#include "runtime/ZrDbObjectId.h"

class ZrDbDatabase;
class ZrDbIdMapping;
class ZrDbSymbolTableRecord;

namespace zr
{

void followNewNames(ZrDbDatabase& host, const ZrDbDatabase& referenced, ZrDbObjectId reference);
// Once each of its records has one that stands for it, for the next time. A drawing that was made anew has
// other records: that hidden layers went, and others came, is told.
void keepShownRecords(const ZrDbDatabase& host, const ZrDbDatabase& referenced, ZrDbObjectId reference,
                      const ZrDbIdMapping& loaded);

bool isHiddenLayer(const ZrDbSymbolTableRecord& record); // everywhere, or in some view of a sheet

} // namespace zr
