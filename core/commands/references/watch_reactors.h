// Who follows what happens to references: documents that come and go, and blocks that are renamed or erased.
#pragma once

#include "base/forward.h"
#include "runtime/forward.h"
#include "runtime/ZrDbObjectId.h"

// Documents are followed from the first reference on.
void watchDocuments();
void stopWatchingDocuments();

void watchBlock(ZrDbObjectId block);
void stopWatchingBlock(ZrDbObjectId block);

// A reference of the current drawing was loaded, or loaded again: its file is watched from now on.
void addXrefToPollingData(ZrDbObjectId block);
