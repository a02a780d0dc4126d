// Small questions and requests about the running program, its current document and its user interface. Each
// gives its neutral answer when the document, view, or host that it needs is missing.
#pragma once

#include "base/forward.h"
#include "runtime/ZrString.h"

class CZrUiPathname;

// The application
bool IsZorvexaRunning();
bool InDrawingEditor();
void ResetZorvexaQuitState();
bool ZorvIsQuitting();
bool IsZorvInitializing();
bool IsZorvStartingMinimized();
bool IsZorvStartedByOLE();
bool wasZORVStartedWithScript();
bool zredIsGUIEnabled();
bool zredIsInBackgroundMode();
bool zredIsInPlaceServer();
bool zredIsZrxSupported(); // modules of program code load
const CZrUiPathname& getCurrentDirPrefix();
void setShowHyperlinkCursor(bool show);
short GetStartupFlag();
bool GetStartInZeroDocStateFlag(); // the program begins without a drawing: STARTUP 2, or another one asks

void zredSetDbModIgnoreMask(short mask); // changes that don't make a drawing unsaved
short zredGetDbModIgnoreMask();
// While it is on, nothing makes a drawing unsaved. Answers it. The counter is that of changes to entities.
bool zredDisableDbMod(bool disable, bool resetsCounter);
bool isDbModDisabled();

// The current document
bool IsHostNameAvailable(); // another program shows the drawing under a name of its own
bool IsCurrentDwgNamed();
bool GetCommandRepeated(const ZrApDocument* document); // null: the current one
bool IsUnmodifiedStartupDoc(const ZrApDocument* document);
short GetCommandInProgressInDoc();
void SetPartialOpenInDoc(bool partial);
ZrString getDrawingFilename(const ZrDbDatabase* drawing); // null: the current one. "" without a name

// Status bar
int SetStatusBarProgressMeter(const wchar_t* text, int low, int high);
int SetStatusBarProgressMeterPos(int position);
int SetStatusBarMessage(const wchar_t* text); // -1: there is no bar
void RestoreStatusBar();

// Templates and help
ZrString GetTemplateDir();
ZrString GetTemplatePath(); // ends with "/"
ZrString GetDefaultTemplateDir();
bool IsWBHelpSupport(); // help comes as pages of a browser
