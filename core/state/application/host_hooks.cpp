// Questions about the running program, its current document and its view.
#include "application/host_hooks.h"

#include "application/ZrApApp.h"
#include "application/ZrApAppImp.h"
#include "application/ZrApInitParamsImp.h"
#include "application/ZrDocGlobals.h"
#include "documents/current_document.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "runtime/ZrRxVariablesDictionary.h"

namespace
{
ZrApAppImp* application()
{
    return ZrApAppImp::theApp();
}

const ZrApDocImpDocument* orCurrent(const ZrApDocument* document)
{
    return document ? static_cast<const ZrApDocImpDocument*>(document) : currentDocument();
}
} // namespace

// The application

bool IsZorvexaRunning()
{
    return application()->runState() != 0;
}
void ResetZorvexaQuitState()
{
    application()->resetQuitState();
}
bool IsZorvInitializing()
{
    return application()->isInitializing();
}
bool zredIsGUIEnabled()
{
    return application()->isGUIEnabled();
}
bool zredIsInBackgroundMode()
{
    return application()->initParamsImp()->background;
}
bool zredIsInPlaceServer()
{
    return application()->initParamsImp()->inPlaceServer;
}
short GetStartupFlag()
{
    return ZrRxVariablesDictionary::getInt16(L"STARTUP");
}
bool GetStartInZeroDocStateFlag()
{
    constexpr short noDrawing = 2;
    return zredIsInPlaceServer() || GetStartupFlag() == noDrawing;
}

namespace
{
short ignoredChanges = 0;

} // namespace

void zredSetDbModIgnoreMask(short mask)
{
    ignoredChanges = mask;
}
short zredGetDbModIgnoreMask()
{
    return ignoredChanges;
}
bool& changesAreIgnored()
{
    static bool areIgnored = false;
    return areIgnored;
}

// The current document

bool IsHostNameAvailable()
{
    const ZrApDocImpDocument* document = currentDocument();
    return document && document->GetHostName();
}

bool IsCurrentDwgNamed()
{
    const ZrApDocImpDocument* document = currentDocument();
    return document && document->isNamed();
}

bool IsUnmodifiedStartupDoc(const ZrApDocument* document)
{
    const ZrApDocImpDocument* asked = orCurrent(document);
    return asked && asked->database() && asked->IsUnmodifiedStartupDoc();
}

short GetCommandInProgressInDoc()
{
    const ZrDocGlobals* globals = GetDocGlobals();
    return globals ? globals->commandInProgress() : 0;
}
void SetPartialOpenInDoc(bool partial)
{
    if (ZrApDocImpDocument* document = currentDocument())
        document->SetPartialOpenInDoc(partial);
}

void CmdReady() {} // nobody holds the event loop back for it

// Progress and pointer

int SetStatusBarProgressMeter(const wchar_t* text, int low, int high)
{
    return application()->setupProgress(text, low, high, false);
}
int SetStatusBarProgressMeterPos(int position)
{
    return application()->progress(position);
}
int SetStatusBarMessage(const wchar_t* text)
{
    ZrApApplicationStatusBar* const bar = application()->applicationStatusBar();
    if (!bar)
        return -1;
    bar->showText(text);
    return 0;
}
void RestoreStatusBar()
{
    application()->endProgress();
}
