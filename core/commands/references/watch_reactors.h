// Who follows what happens to references: documents that come and go, and blocks that are renamed or erased.
#pragma once

#include "base/forward.h"
#include "runtime/forward.h"
#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"

// Documents are followed from the first reference on.
void watchDocuments();
void stopWatchingDocuments();

void watchBlock(ZrDbObjectId block);
void stopWatchingBlock(ZrDbObjectId block);

// A reference of the current drawing was loaded, or loaded again: its file is watched from now on.
void addXrefToPollingData(ZrDbObjectId block);

// References have no picture here: the host shows notices about them. What the first one does is to watch
// their files, unless XREFNOTIFY is 0.
Zorv::ErrorStatus AddXrefIconToStatusBar(ZrDocGlobals& drawing);
Zorv::ErrorStatus ChangeXrefIconOnStatusBar(ZrDocGlobals& drawing, bool, bool, bool, bool);
bool zrMTEXrefNotificationStartTask(ZrDbDatabase* database); // true: it is the first drawing
