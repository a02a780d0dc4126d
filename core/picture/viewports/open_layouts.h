// Opening the layouts of the current drawing, and what they hold.
#pragma once

#include "base/forward.h"
#include "database/ZrDbObject.h"
#include "runtime/ZrString.h"

// Also one that is open for writing elsewhere. Null: there is none. The last one opened is closed first.
ZrDbLayout* openLayout(ZrDbObjectId layoutOrBlock, ZrDb::OpenMode mode);
ZrDbLayout* openShownLayout(ZrDb::OpenMode mode); // the model's, too
void closeLayout(ZrDbLayout* layout);

ZrString activeLayoutName(bool allowModel = true, const ZrDbDatabase* database = nullptr);
bool layoutIsEmpty(ZrDbObjectId block); // but for the viewport of the sheet itself
