// The application as its host drives it: register hosts, initialize, run, terminate.
#pragma once

#include "application/ZrApInitParams.h"
#include "base/application_hosts.h"

class ZrApMessageLoopParamsImp;

// What a message loop asks while it turns, on behalf of the code that waits for input.
class ZrApMessageLoopParams
{
public:
    explicit ZrApMessageLoopParams(ZrApMessageLoopParamsImp* imp) : m_imp(imp) {}

    void preDispatch();
    bool postDispatch(bool& keepGoing); // false: leave the loop and return `keepGoing`
    unsigned waitFlags();               // 0: input has arrived, or nobody waits for any

private:
    ZrApMessageLoopParamsImp* m_imp;
};

class ZrApApp
{
public:
    static ZrApApp* theApp(); // made on first request, never destroyed

    // Hosts outlive terminate(); null takes one back.
    void setHost(IZrApAppHost* host);
    void setGuiHost(IZrApGuiHost* host); // also turns the event loop
    void setInputLoopHost(IZrApInputLoopHost* host);
    void setProgressIndicatorHost(IZrApProgressIndicator* host);
    IZrApProgressIndicator* getProgressIndicatorHost();
    void setXrefNotificationHost(IZrXrefNotificationHost* host);
    bool hasGuiHost();
    bool hasInputLoop();

    int initialize(const ZrApInitParams* parameters); // 0, or 325: terminate() and give up
    void run();                                       // until the user quits
    int terminate();
    bool onIdle(); // true: call again, there is more to do

    ZrApColorSettings* getColorSettings();
    ZrApCommandLineEditor* activeCommandLineEditor(); // the current document's, else the application's

    void enableGUI(int instruction, const GUID* except = nullptr);
    bool isGUIEnabled();
    void beginModalState();
    void endModalState();
    void beginWaitCursor();
    void endWaitCursor();
    int LoadStandardCursor(const wchar_t* name);
    int LoadCursor(unsigned id);
    void* mainWindow();
    bool previewMessage(const tagMSG& message);
    bool notifyMessagePreviewObservers(tagMSG& message); // true: a module took it

    int setupProgress(const wchar_t* label, int minimum, int maximum, bool cancellable);
    int progress(int position);
    void endProgress();
    void endModal();

    int doHelp(const wchar_t* file, const wchar_t* topic, int command);
    void setHelpContext(const wchar_t* file, const wchar_t* topic);
    int doubleClickEdit(ZrDbObjectId entity, const wchar_t* command, const ZrGePoint3d& point);
    const wchar_t* entityEditCommand(const wchar_t* className, const ZrGePoint3d* point);
    const wchar_t* defaultSingleEntityEditCommand();
    const wchar_t* defaultMultipleEntityEditCommand();
    void* activeAutoCompleteWindow();
    void* getIDispatch(bool addReference);
    ZrApApplicationStatusBar* applicationStatusBar();
    void setCoordinatesStr(const ZrString& text, bool isCoordinates); // else the user's own line
    ZrApToolTipService* getToolTipService();

    void watchXref(const wchar_t* path);
    void ignoreXref(const wchar_t* path);
    void showXrefNotification(const ZrXrefNotificationInfo& info);

private:
    explicit ZrApApp(ZrApAppImp* imp) : m_imp(imp) {}
    ZrApAppImp* m_imp;
};

void zredSetProductName(const wchar_t* name); // at most 20 characters are kept
void SetEnableFileMRUList(bool enable);
