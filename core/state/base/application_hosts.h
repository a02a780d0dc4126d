// What the application object asks of the program around it. Each host object outlives the application's
// terminate(); without a host the application object gives the neutral answer named here.
#pragma once

#include "base/forward.h"

struct GUID;
struct tagMSG;
class IZrApStatusBar;
class ZrApMessageLoopParams;
class ZrApToolTipService;
class ZrXrefNotificationInfo;

// One line below the drawing.
class ZrApApplicationStatusBar
{
public:
    virtual void showCoordinates(const wchar_t* text) = 0; // where the pointer is
    virtual void showText(const wchar_t* text) = 0;        // what the user wants to read there
    // How plots get on: ZrPlHostAppServices::PlotStatus.
    virtual void showRunningPlot(int /*status*/, const wchar_t* /*text*/) {} // the user waits for it
    virtual void showOtherPlot(int /*status*/, const wchar_t* /*text*/) {}
    virtual IZrApStatusBar* trayItems() { return nullptr; } // null: it shows no pictures of drawings

protected:
    ~ZrApApplicationStatusBar() = default;
};

// Turns the event loop until the core has something to do again. False ends the program.
class IZrApInputLoopHost
{
public:
    virtual bool runMessageLoop(ZrApMessageLoopParams* parameters) = 0;
    // The user has typed ahead, so what the resting pointer would show now is out of date at once.
    virtual bool hasTypedAhead() const { return false; }
    // Gives a command that waits its next word, in place of a cycle of the loop. False: there is none, or the
    // loop has more to do.
    virtual bool typeNextWord() { return false; }

protected:
    ~IZrApInputLoopHost() = default;
};

class IZrApGuiHost : public IZrApInputLoopHost
{
public:
    // 1 disables, 0 enables; counted. The tool that `except` names stays usable.
    virtual void enableGUI(int instruction, const GUID* except) = 0;
    virtual bool isGUIEnabled() = 0;
    virtual void beginWaitCursor() = 0;
    virtual void endWaitCursor() = 0;
    virtual int LoadStandardCursor(const wchar_t* name) = 0;
    virtual int LoadCursor(unsigned id) = 0;
    virtual void* mainWindow() = 0; // null: none
    virtual bool previewMessage(const tagMSG& message) = 0;

protected:
    ~IZrApGuiHost() = default;
};

class IZrApProgressIndicator
{
public:
    virtual int setupProgress(const wchar_t* label, int minimum, int maximum, bool cancellable) = 0;
    virtual int progress(int position) = 0;
    virtual void endProgress() = 0;
    virtual void endModal() = 0;

protected:
    ~IZrApProgressIndicator() = default;
};

class IZrApAppHost
{
public:
    virtual int doHelp(const wchar_t* file, const wchar_t* topic, int command) = 0;
    virtual int doubleClickEdit(ZrDbObjectId entity, const wchar_t* command, const ZrGePoint3d& point) = 0;
    virtual const wchar_t* entityEditCommand(const wchar_t* className, const ZrGePoint3d* point) = 0; // or ""
    virtual const wchar_t* defaultSingleEntityEditCommand() = 0;
    virtual const wchar_t* defaultMultipleEntityEditCommand() = 0;
    virtual void* activeAutoCompleteWindow() = 0;
    virtual void* getIDispatch(bool addReference) = 0;
    virtual ZrApApplicationStatusBar* applicationStatusBar() = 0;
    virtual ZrApToolTipService* getToolTipService() = 0;
    virtual void setHelpContext(const wchar_t* file, const wchar_t* topic) = 0;

protected:
    ~IZrApAppHost() = default;
};

// What the product's own program offers beyond any other host.
class IZrApZorvApp
{
public:
    virtual bool SetSDIMode(int mode, bool flag) = 0; // one document at a time
    virtual int GetSDIMode() = 0;
    virtual void UpdateColors() = 0;
    virtual void LoadDVB(const wchar_t* file) = 0;
    virtual bool isModalUiAllowed() = 0;
    virtual void ShowGraphicsWindow() = 0;
    virtual void saveUiState() = 0;
    virtual bool isStartedMinimized() = 0;
    virtual int getPageHeight() = 0; // lines after which long output pauses; 0: never
    virtual bool isDialogActive() = 0;
    virtual void freeVendrixDialogs() = 0;
    virtual void closeVendrixDialogs() = 0;
    virtual void eventProgress(int step, const wchar_t* text, int status) = 0;
    virtual void pauseSplashWnd() = 0;
    virtual void resumeSplashWnd() = 0;
    virtual void endSplashWnd() = 0;
    virtual void* getSplashWnd() = 0;
    virtual bool isInStartUp() = 0;

protected:
    ~IZrApZorvApp() = default;
};

// Watches referenced drawings and tells the user when one has changed.
class IZrXrefNotificationHost
{
public:
    virtual void watchXref(const wchar_t* path) = 0;
    virtual void ignoreXref(const wchar_t* path) = 0;
    virtual void showXrefNotification(const ZrXrefNotificationInfo& info) = 0;

protected:
    ~IZrXrefNotificationHost() = default;
};
