// How the program was started, what it hides, and where it looks for files.
#pragma once

#include "base/application_hosts.h"
#include "base/forward.h"
#include "runtime/ZrString.h"

class CZrStdSupport;
class CZrUiPathname;

bool getShowHyperlinkCursor();
void setShowHyperlinkCursor(bool show);
void DisplayLastSearchError(int mode);             // ZrSearchPath::DisplayMode
bool GetStartInZeroDocStateFlagWithHiddenDoc();    // the program begins with a drawing that nobody sees
void SetStartInZeroDocStateFlag(int mode);         // whether it begins without a drawing
void zredAppendSearchPath(const ZrString& folder); // where the program looks for its files, until it ends
void zredRemoveSearchPath(const ZrString& folder);
const wchar_t* GetResourceString(int id); // a text of the program; good until the next call

// Warnings that the user switched off, one bit each.
void zredSetHideWarningDialogs(unsigned mask, bool hide);
bool zredGetHideWarningDialogs(unsigned mask); // all of them
void zredSetMoreHideWarningDialogs(unsigned mask, bool hide);
bool zredGetMoreHideWarningDialogs(unsigned mask);

// The current view and what stands around it
void updateStatusBarViewportScale(); // the status line is written anew: it may show it
void zrediUpdate2DView();            // as if it had just come
void CanEndDwgViewResizing();        // its size counts again only when it differs
void EnableFloatingWindowsHook(int enable);
void LayerCommandLine(); // asks as -LAYER does

CZrStdSupport* zrStdSupportManager();

// How it runs
bool InDrawingEditor();
bool ZorvIsQuitting();
bool IsZorvStartingMinimized();
bool IsZorvStartedByOLE();
bool wasZORVStartedWithScript();
bool zredIsZrxSupported(); // modules of program code load
const CZrUiPathname& getCurrentDirPrefix();

// The current document
void SetIsCurrentDwgNamed(bool named);
bool IsMultiDocumentActivationEnabled();
bool EnableMultiDocumentActivation(bool enable);
void SetAssociatedURLInDoc(const wchar_t* url);
void SetCommandURLInDoc(const wchar_t* url);
void SetSavedToAssociatedURLInDoc(bool saved);
void SetCommandInProgressInDoc(short level);

ZrApToolTipService* zredGetToolTipService();
const wchar_t* zredDefaultSingleEntityEditCommand();
const wchar_t* zredDefaultMultipleEntityEditCommand();
void disableHardwareAcceleration();
void setConfigForceDevice(const wchar_t* name);

void SetStartupFlag(int mode); // STARTUP
void GetTemplateFileLocation(ZrString& folder);
bool GetDefaultHelpPath(bool compiled, ZrString& path); // false: there is none

// While it is on, nothing makes a drawing unsaved. Answers it. The counter is that of changes to entities.
bool zredDisableDbMod(bool disable, bool resetsCounter);
