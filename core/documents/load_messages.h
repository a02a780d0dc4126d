// Each module hears once about each drawing, when the drawing can be changed.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"

// eOk: told, or told later. eKeyExists: it waits already, or was told at once.
Zorv::ErrorStatus addAppToPendingLoadDwgMsgList(ZrApDocument* document, const wchar_t* moduleName);
void flushPendingLoadDwgMsgs();                       // of the current document
void tellAllAppsAboutDrawing(ZrApDocument* document); // at the next flush
bool waitsForLoadDwgMsg(const ZrApDocument* document, const wchar_t* moduleName);
