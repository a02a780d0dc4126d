// What stands behind the document manager: its list, its locks and notices, the switch that is pending.
// Opening, closing and running commands are left to whoever knows how.
#pragma once

#include <memory>
#include <optional>

#include "documents/ZrApDocManager.h"
#include "runtime/ZrMemLocker.h"

class IZrApSDIAppLauncher;
class ZrApActiveXDocManagerReactor;
class ZrApPlotReactor;
class ZrApVpMaximizeReactor;
class ZrRxIterator;
enum ZrDwgValidationStatus : int;

class ZrApDocImpManager : public ZrApDocManager, public IZrApDocManagerHost, public IZrApZorvDocManager
{
    ZR_RX_MEMBERS(ZrApDocImpManager)

public:
    using Status = Zorv::ErrorStatus;
    using Function = void (*)(void*);

    enum CloseAllOrQuit : unsigned char { kNoClose = 0, kClosingAll = 1, kQuitting = 2 };
    enum PartialOpenType : int { kFullOpen = 0, kPartialFromCommandLine = 1, kPartial = 2 };
    enum class NextDocument { None, BecomesCurrent, BecomesActive };

    ZrApDocImpManager();
    ~ZrApDocImpManager() override;

    static ZrApDocImpManager* zrDocMgrObj() { return sm_pZrDocMgrObj; }
    static void setZrDocMgrObj(ZrApDocImpManager* manager);
    static void initRxClasses();
    using Factory = ZrApDocImpDocument* (*)();
    static void setFactoryFunc(Factory factory); // null: plain documents

    // The documents.
    ZrApDocument* curDocument() const override;
    ZrApDocImpDocument* curDocumentImp() const;
    ZrApDocument* document(const ZrDbDatabase* database) const override;
    ZrApDocumentIterator* newZrApDocumentIterator() override;
    const std::vector<ZrApDocImpDocument*>& documents() const;
    int documentCount() const override;
    int oldDocCount() const override;
    bool isValidDocument(const ZrApDocument* document) const;
    void addDoc(ZrApDocImpDocument* document);
    virtual void removeDoc(ZrApDocImpDocument* document);
    ZrApDocImpDocument* GetStartupDoc() const; // null also once it is gone
    static ZrApDocument* staticCurDocument();
    static Status staticSetCurDocument(ZrApDocument* document, ZrAp::DocLockMode mode, bool activate);

    Status createDocView(const wchar_t* fileName) override;
    Status deleteDocView() override; // of the current document, which is deleted
    bool isDocumentCloseInProgress() const;
    void updateOpenedFileCount(ZrApDocImpDocument* document, bool opening);

    Status setDefaultFormatForSave(ZrApDocument::SaveFormat format) override;
    ZrApDocument::SaveFormat defaultFormatForSave() const override;
    static bool isValidFormatForSave(int format);

    // Hosts.
    void setHostImp(IZrApDocManagerHost* host);
    IZrApDocManagerHost* hostImp() const;
    void setZorvHost(IZrApZorvDocManager* host);
    void setCloseActionHostImp(IZrApDocManagerCloseActionHost* host);
    void setVpMaximizeReactor(ZrApVpMaximizeReactor* reactor);
    Status newDocument() override { return newDocument(false); }
    Status newDocument(bool flag) override;
    Status openDocument() override { return openDocument(false); }
    Status openDocument(bool flag) override;
    Status newDocumentImp(bool flag) { return newDocument(flag); }
    Status openDocumentImp(bool flag) { return openDocument(flag); }
    Status newDocumentQuick() override;
    Status newDocumentQuickImp() { return newDocumentQuick(); }
    Status finishedOpenFirstDocument() override;
    Status setMdiActiveDocument(ZrApDocument* document) override;
    void switchContext(ZrApDocument* document, int kind) override;

    // Listeners.
    void addReactor(ZrApDocManagerReactor* reactor) override;
    void removeReactor(ZrApDocManagerReactor* reactor) override;
    void addReactor(ZrApPlotReactor* reactor);
    void removeReactor(ZrApPlotReactor* reactor);
    void addReactor(ZrApActiveXDocManagerReactor* reactor);
    void removeReactor(ZrApActiveXDocManagerReactor* reactor);
    const std::vector<ZrApPlotReactor*>& plotReactors() const;

    void sendDocumentCreateStarted(ZrApDocument* document);
    void sendDocumentCreated(ZrApDocument* document);
    void sendDocumentToBeDestroyed(ZrApDocument* document);
    void sendDocumentDestroyed(ZrApDocument* document, bool keepActive, const wchar_t* fileName);
    void sendDocumentCreateCanceled(ZrApDocument* document);
    void sendDocumentLockModeWillChange(ZrApDocument* document, ZrAp::DocLockMode myCurrent,
                                        ZrAp::DocLockMode myNew, ZrAp::DocLockMode current,
                                        const wchar_t* globalCommandName);
    void sendDocumentLockModeChangeVetoed(ZrApDocument* document, const wchar_t* globalCommandName);
    // eVetoed: a listener refuses. Names that begin with "#" can't be refused.
    Status sendDocumentLockModeChanged(ZrApDocument* document, ZrAp::DocLockMode myPrevious,
                                       ZrAp::DocLockMode myCurrent, ZrAp::DocLockMode current,
                                       const wchar_t* globalCommandName);
    void sendDocumentBecameCurrent(ZrApDocument* document);
    void sendDocumentToBeActivated(ZrApDocument* document);
    void sendDocumentToBeDeactivated(ZrApDocument* document);
    void sendDocumentActivationModified(bool enabled);
    void sendDocumentActivated(ZrApDocument* document);
    void sendDocumentBecomingNonCurrent(ZrApDocument* document);
    void sendDocumentTitleUpdated(ZrApDocument* document);
    void sendNewDocument();
    void sendBeginFileDrop(const wchar_t* fileName, bool& veto);

    // Locks.
    Status lockDocument(ZrApDocument* document, ZrAp::DocLockMode mode, const wchar_t* globalCommandName,
                        const wchar_t* localCommandName, bool prompt) override;
    Status unlockDocument(ZrApDocument* document) override;
    Status lockCurDocument(const wchar_t* commandName, int mode, bool prompt, bool lockFlag);
    Status unlockCurDocument();
    static Status getIsMyLock(ZrDocImpLock* lock, bool& isMine);
    static void resetLockDisable();

    // Which document is in front, and which one runs.
    ZrApDocument* mdiActiveDocument() const override;
    Status activateDocument(ZrApDocument* document, bool saveScript) override;
    void onActivateDocument(ZrApDocument* document, bool activating); // the host's window came or went
    Status setCurDocument(ZrApDocument* document, ZrAp::DocLockMode mode, bool activate) override;
    void setCurDocumentWorker(ZrApDocument* document);
    void setCurDocumentImp(ZrApDocImpDocument* document); // only the context switch calls it
    void activateNextDocument();

    // A switch waits until the running command has ended. Each answers whether one does.
    bool DocSwitchPending(ZrApDocument** target = nullptr) const;
    virtual bool returnForDocSwitchPending(ZrApDocument** target = nullptr) const; // true: unwind
    void FinishMdiDocSwitch();
    void ClearPendingDocSwitch();
    void SetNextDocumentToBeActive(ZrApDocument* document);
    void SetNextDocumentToBeCurrent(ZrApDocument* document);
    virtual void useDisplayOf(const ZrApDocImpDocument* document) = 0; // null: there is none
    virtual void saveScriptOf(const ZrApDocImpDocument& document) = 0; // for the document that comes next
    virtual void resumeCommandsOf(const ZrApDocImpDocument& document) = 0;

    Status disableDocumentActivation() override;
    Status enableDocumentActivation() override;
    bool isDocumentActivationEnabled() override;
    unsigned activationNoticeSuppression() const;
    void setActivationNoticeSuppression(unsigned suppression);

    // Between the application's context and those of commands.
    bool isApplicationContext() const override;
    void setApplicationContext(bool isApplicationContext);
    Status beginExecuteInApplicationContext(Function function, void* data, bool moduleCommand);
    void executeInApplicationContext(Function function, void* data) const override;
    void processSessionQueue();
    Status beginExecuteInCommandContext(Function function, void* data);
    static void processCommandQueue();
    virtual Status sendCommandToExecute(ZrApDocument* document, const wchar_t* text, bool activate,
                                        bool wrapUpInactiveDoc, bool echo) = 0;
    virtual void forgetQuiescence(const ZrApDocument* document) = 0; // nothing waits there any more
    virtual bool onIdle() = 0; // does what waits; false: there is no time for it now

    // Closing.
    Status closeDocument(ZrApDocument* document) override;
    Status closeAllDocuments(bool quit) override;
    Status closeAndSaveAllDocuments();
    Status closeAndNotSaveAllDocuments();
    virtual Status appContextCloseDocumentImp(ZrApDocument* document) = 0;
    void setCloseAllIsImminent(CloseAllOrQuit state);
    CloseAllOrQuit closeAllIsImminent() const;
    // What the user wants for the changes of all that close now, once he has said so.
    void setAnswerForAll(bool saves);
    std::optional<bool> answerForAll() const;
    void setFileTabCloseInProcess(bool closing);
    bool getFileTabCloseInProcess() const;

    // Opening. Null: nothing was opened.
    struct WantedDocument {
        const wchar_t* fileName = nullptr;     // null: a new drawing, or the user is asked
        const wchar_t* templateName = nullptr; // of a new one
        bool isQuick = false;                  // a new one without a question, if there is a usual template
        bool isInteractive = false;
        bool isReadOnly = false;
        PartialOpenType partial = kFullOpen;
        ZrDwgValidationStatus* validation = nullptr; // why it can't be opened
        const wchar_t* password = nullptr;
        const DocOpenParams* params = nullptr; // say the file themselves
    };
    virtual ZrApDocImpDocument* OpenDocumentFile(WantedDocument wanted) = 0;
    ZrApDocImpDocument* OpenNewDocument();
    ZrApDocImpDocument* OpenNewDocumentQuick();
    virtual ZrApDocImpDocument* OpenExistDocument(PartialOpenType partial) = 0;
    virtual void
    recoverNextDocument() = 0; // the one that OpenExistDocument asks for next, whatever its state
    bool isOpenGuardHeld() const;
    virtual bool isRecoverInProgress() const = 0; // for an application, which asks nothing
    // Opened one by one when nothing else is to do.
    virtual void addDropOpenFile(const wchar_t* fileName, bool readOnly, bool openTemplateAsDrawing) = 0;

    void pushZorvResourceHandle() override;
    void popResourceHandle() override;
    unsigned OEMcntr3() const;
    void incOEMcntr3();

protected:
    ZrApDocImpDocument* find(const ZrApDocument* document) const; // null unless it lives
    void setOpenGuardHeld(bool held);                             // nobody switches documents meanwhile
    virtual void ExecuteZRXSessionCommand(Function function, void* data) = 0;
    virtual void closeDocumentsThatWait() = 0;
    virtual Status OnCloseDocument(ZrApDocImpDocument& document) = 0; // eVetoed: nothing has changed

private:
    static inline ZrMemLocker::Ptr<ZrApDocImpManager*> sm_pZrDocMgrObj;
    struct State;
    std::unique_ptr<State> m;
};

// True while a document switch waits; the target goes to the pointer.
bool returnForDocSwitchPending(ZrApDocument** target = nullptr);
bool isDocumentCloseInProgress();
bool inSingleDocumentMode(); // one document at a time
void ZorvProcessSessionQueue();
void zrCoreImpExecuteFunction(); // the built-in command that runs what waits for a command's context

bool zrediIsEditorReady(); // a drawing is set up
void zredisetIsEditorReady(bool ready);

Zorv::ErrorStatus zredSendCommandToExecute(ZrApDocument* document, const wchar_t* text, bool activate,
                                           bool wrapUpInactiveDoc, bool echo);

// Locks the current document, unless it is locked well enough already.
class ZrLockDoc
{
public:
    ZrLockDoc() = default;
    ~ZrLockDoc() { Unlock(); }
    ZrLockDoc(const ZrLockDoc&) = delete;
    ZrLockDoc& operator=(const ZrLockDoc&) = delete;

    bool Lock(const wchar_t* globalName, const wchar_t* localName, ZrAp::DocLockMode mode);
    void Unlock();

private:
    ZrApDocument* m_document = nullptr; // what was locked here
};

class ZrCrashSaveCurDocLocker
{
public:
    ZrCrashSaveCurDocLocker();
    ~ZrCrashSaveCurDocLocker();
    ZrCrashSaveCurDocLocker(const ZrCrashSaveCurDocLocker&) = delete;
    ZrCrashSaveCurDocLocker& operator=(const ZrCrashSaveCurDocLocker&) = delete;

private:
    bool m_locked = false;
};
