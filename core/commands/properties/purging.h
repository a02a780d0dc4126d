// What nothing in the drawing uses any more goes.
#pragma once

#include "database/symbol_search.h"
#include "runtime/ZrArray.h"

// Of one table, under names that match.
ZrDbObjectIdArray unusedRecords(ZrDbDatabase& drawing, SymUtil::symEnumType kind, const ZrString& pattern);
Zorv::ErrorStatus eraseContents(const ZrDbBlockTableRecord& block);
// What linetypes from a certain kind of drawings are put together of.
inline constexpr const wchar_t* linetypePartsKey = L"ZORV_DGNLINESTYLECOMP"; // among the named objects
ZrDbObjectIdArray linetypeParts(ZrDbDatabase& drawing);
Zorv::ErrorStatus purgeObjectsFromDatabase(ZrDbDatabase* drawing,
                                           const ZrDbObjectIdArray& ids); // erases them
Zorv::ErrorStatus purgeDatabase(ZrDbDatabase* drawing); // all tables, until nothing more is unused
void ClearOopsSSet();                                   // OOPS can't bring back what needs them

void purgeCommand();
