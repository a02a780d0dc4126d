// The one application object: starts the core in order, runs it, ends what was started.
#pragma once

#include <memory>

#include "base/application_hosts.h"

struct ZrApInitParamsImp;
class CZrAppDefaults;
class CZrStdSupport;
class ColorSettingsReactor;
class CZrUiPathname;
class ZrApInitParams;
class ZrApRecentDocumentListImp;

class ZrApAppImp
{
public:
    ZrApAppImp();
    virtual ~ZrApAppImp();
    ZrApAppImp(const ZrApAppImp&) = delete;
    ZrApAppImp& operator=(const ZrApAppImp&) = delete;

    static ZrApAppImp* theApp();
    static bool smbIsInitialized; // the object exists

    // Hosts. Without one each call below gives its neutral answer.
    void setHost(IZrApAppHost* host);
    void setZorvHost(IZrApZorvApp* host);
    void setGuiHost(IZrApGuiHost* host);
    void setInputLoopHost(IZrApInputLoopHost* host);
    void setProgressIndicatorHost(IZrApProgressIndicator* host);
    IZrApProgressIndicator* getProgressIndicatorHost() const;
    void setXrefNotificationHost(IZrXrefNotificationHost* host);
    bool isZorv() const;
    bool hasGuiHost() const;
    bool hasInputLoop() const;

    // Life.
    int initialize(const ZrApInitParams* parameters);
    void run();
    void internalRun(); // one pass
    int terminate();
    void requestQuit();
    bool isQuitting() const;
    void resetQuitState();
    bool isInitializing() const; // until the first opening has ended
    void endInitializing();
    int runState() const; // 0 not running, 1 opening, 2 in the editor
    void setRunState(int state);

    // The event loop.
    IZrApInputLoopHost* inputLoopHost() const; // null: nobody turns it
    bool hasTypedAhead() const;                // IZrApInputLoopHost
    bool typeNextWord() const;
    bool onIdle();
    void OnIdleNotifyApps();
    bool notifyMessagePreviewObservers(tagMSG& message, bool hostTakesOver);
    void FireOnModal(bool entering);
    void beginModalState() { FireOnModal(true); }
    void endModalState() { FireOnModal(false); }
    void enableGUI(int instruction, const GUID* except = nullptr);
    bool isGUIEnabled();

    // What belongs to the process.
    CZrAppDefaults* getDefaults() const; // null before initialize
    ZrApColorSettings* getColorSettings();
    ColorSettingsReactor* GetColorSettingsReactor();
    ZrApRecentDocumentListImp* getRecentDocs() const;
    const ZrApInitParamsImp* initParamsImp() const; // never null
    ZrApInitParamsImp* initParamsImp();
    ZrRxResourceInstance* getResourceInstance() const; // empty when no texts are loaded
    ZrDocGlobals* getDefaultDocGlobals(bool create);
    CZrStdSupport* stdSupportManager();
    bool isMainThread() const;
    bool isOleServer() const;

    // Folders. Texts are empty when none is set.
    const CZrUiPathname& GetCurrentDirPrefix() const;
    const wchar_t* GetCurrentDirPrefixStr() const;
    const wchar_t* GetStartInFolderStr() const;
    bool SetTempFilesPrefix(const wchar_t* folder);
    const wchar_t* GetTempFilesPrefixStr() const;
    bool SetConfigPrefix(const wchar_t* folder);
    const wchar_t* GetConfigPrefixStr() const;
    bool SetExecutionPrefix(const CZrUiPathname* folder);
    const CZrUiPathname& GetExecutionPrefix() const;
    const wchar_t* GetExecutionPrefixStr() const;
    bool SetZorvPrefixList(const wchar_t* folders, bool expandVariables); // joined by ";"
    const wchar_t* GetZorvPrefixListStr() const;
    void SetLibrarySearchPathDocPrefix(const CZrUiPathname* folder);

    // Asked of the hosts.
    bool SetSDIMode(int mode, bool flag);
    int GetSDIMode();
    void UpdateColors(); // of its own windows
    void LoadDVB(const wchar_t* file);
    bool hostAllowsModalUi();
    void ShowGraphicsWindow();
    void saveUiState();
    bool isStartedMinimized();
    int getPageHeight();
    bool isDialogActive();
    bool isInStartUp();
    void beginWaitCursor();
    void endWaitCursor();
    int LoadStandardCursor(const wchar_t* name);
    int LoadCursor(unsigned id);
    void* mainWindow();
    bool previewMessage(const tagMSG& message);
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
    ZrApToolTipService* getToolTipService();
    void watchXref(const wchar_t* path);
    void ignoreXref(const wchar_t* path);
    void showXrefNotification(const ZrXrefNotificationInfo& info);

    // Tell the user about referenced files; true: there was something to tell. Without data: about those of
    // the active document.
    bool showAnyXrefNotifications(ZrEdXrefNotificationDatabaseData* data);
    bool showXrefBubbleMessage(ZrEdXrefNotificationDatabaseData* data);
    bool showOfflineXrefNotifications();
    void OnIdleUpdateXrefStatus();

protected:
    // Steps of the product.
    virtual void beforeInit() {}
    virtual void afterInit() {}
    virtual void beforeTerminate() {}
    virtual void afterTerminate() {}
    virtual bool loadResource(const ZrApInitParams* parameters);
    virtual void unloadResource();

private:
    struct State;
    std::unique_ptr<State> m_state;
    friend class ApplicationSteps;

    void findStartFolder();
};

// Hooks of modules into the event loop. Each registration is an entry of its own.
using MessageObserver = void (*)(const tagMSG*);
using MessageFilter = bool (*)(tagMSG*); // true: consumed
using IdleFunction = void (*)();
using ModalFunction = void (*)(bool entering);
bool RegisterPreTranslateApp(MessageObserver function);
bool RegisterPreTranslateApp(MessageFilter function);
bool RegisterPreTranslateApp(IdleFunction function);
bool RegisterPreTranslateApp(ModalFunction function);
bool RemovePreTranslateApp(MessageObserver function);
bool RemovePreTranslateApp(MessageFilter function);
bool RemovePreTranslateApp(IdleFunction function);
bool RemovePreTranslateApp(ModalFunction function);

void CmdReady(); // the throat is ready for commands
