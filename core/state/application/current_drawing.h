// The drawing that commands work on.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrMemLocker.h"

extern ZrMemLocker::Ptr<ZrDbDatabase*> curDwg; // null without one

ZrDbDatabase* zrdbSetCurDwg(ZrDbDatabase* database); // the one before
ZrDbHeader* activeHeader();                          // its settings; null without a drawing
ZrViewport* GetCurVP();                              // null without a document
Zorv::ErrorStatus zrdbSetCurDwgGraphicalSpaces(bool graphical);
bool workingInPaperSpace(); // on the sheet of a layout, not inside one of its viewports
