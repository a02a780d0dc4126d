// Notices when the file of a reference changes.
#pragma once

#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbDatabase;

// Whether that reference differs from its file now. eNullObject: nobody watches its drawing.
Zorv::ErrorStatus zredXrefNotifyCheckFileChanged(ZrDbObjectId block, bool& changed);
// Whoever reloads a reference himself says so, and it is watched again.
Zorv::ErrorStatus zrediUpdateReloadedXrefData(ZrDbObjectId block);
// A program that has changed the file itself: the user needn't be told. eNotApplicable: notices are off.
Zorv::ErrorStatus zredSkipXrefNotification(ZrDbDatabase* database, const wchar_t* name);
