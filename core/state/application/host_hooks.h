// Small questions and requests about the running program, its current document and its user interface. Each
// gives its neutral answer when the document, view, or host that it needs is missing.
#pragma once

#include "base/forward.h"
#include "runtime/ZrString.h"

// The application
bool IsZorvexaRunning();
void ResetZorvexaQuitState();
bool IsZorvInitializing();
bool zredIsGUIEnabled();
bool zredIsInBackgroundMode();
bool zredIsInPlaceServer();
short GetStartupFlag();
bool GetStartInZeroDocStateFlag(); // the program begins without a drawing: STARTUP 2, or another one asks

void zredSetDbModIgnoreMask(short mask); // changes that don't make a drawing unsaved
short zredGetDbModIgnoreMask();
bool& changesAreIgnored(); // nothing makes a drawing unsaved

// The current document
bool IsHostNameAvailable(); // another program shows the drawing under a name of its own
bool IsCurrentDwgNamed();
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
