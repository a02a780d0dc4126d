// What programs leave in order behind them: groups that lost their members, and who lies over whom.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrDbObjectId.h"

// Groups without a name and without members go. Nothing happens while somebody else has locked
// the document.
void zredPurgeEmptyAnonymousGroups(ZrApDocument* document);

enum ZrEdDrawOrderCmdType : int {
    kDrawOrderNone = 0,
    kDrawOrderBottom = 1,
    kDrawOrderTop = 2,
    kDrawOrderBelow = 3, // the reference
    kDrawOrderAbove = 4
};
// Gives new objects a place beside the object from which they were made, where DRAWORDERCTL asks for that.
Zorv::ErrorStatus zredDrawOrderInherit(ZrDbObjectId reference, const ZrArray<ZrDbObjectId>& newIds,
                                       ZrEdDrawOrderCmdType kind);
