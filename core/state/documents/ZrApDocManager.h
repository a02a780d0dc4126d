// All open drawings: which one is current, who is told what happens to them, and how code of one context
// gets work done in another.
#pragma once

#include "base/forward.h"
#include "database/lock_modes.h"
#include "documents/ZrApDocument.h"
#include "runtime/veto.h"

class IZrApDocManagerCloseActionHost;
class IZrApDocManagerHost;

class ZrApDocumentIterator : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrApDocumentIterator)

public:
    virtual bool done() const = 0;
    virtual void step() = 0;
    virtual ZrApDocument* document() const = 0;
};

// "Current": its state is installed and its commands run. "Active": the host shows its window in front.
class ZrApDocManager : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrApDocManager)

public:
    using Status = Zorv::ErrorStatus;

    struct DocOpenParams {
        enum Kind : unsigned char {
            kUnknown = 0,
            kFileNameOnly = 1,
            kLayout = 2,
            kViewName = 3,
            kLayoutHandle = 4
        };
        enum Option : unsigned {
            kDefaultWriteOnly = 0x1,
            kReadOnly = 0x2,
            kAsksQuestions = 0x10,
            kOwnerControlled = 0x20,
            kInteractive = 0x40
        };

        Kind kind = kUnknown;
        unsigned options = 0;
        const wchar_t* fileName = nullptr;
        const wchar_t* view = nullptr; // a layout, a view or a handle, as the kind says
        const wchar_t* documentName = nullptr;
        long long ownerData = 0;
    };

    virtual ZrApDocument* curDocument() const = 0;
    virtual ZrApDocument* mdiActiveDocument() const = 0;
    virtual bool isApplicationContext() const = 0;
    virtual ZrApDocument* document(const ZrDbDatabase* database) const = 0;
    // The command names appear in notices and as the name of the undo step.
    virtual Status lockDocument(ZrApDocument* document, ZrAp::DocLockMode mode = ZrAp::kWrite,
                                const wchar_t* globalCommandName = nullptr,
                                const wchar_t* localCommandName = nullptr, bool prompt = true) = 0;
    virtual Status unlockDocument(ZrApDocument* document) = 0;
    virtual ZrApDocumentIterator* newZrApDocumentIterator() = 0; // owned by the caller
    virtual void addReactor(ZrApDocManagerReactor* reactor) = 0;
    virtual void removeReactor(ZrApDocManagerReactor* reactor) = 0;
    virtual Status setDefaultFormatForSave(ZrApDocument::SaveFormat format) = 0;
    virtual ZrApDocument::SaveFormat defaultFormatForSave() const = 0;
    virtual Status setCurDocument(ZrApDocument* document, ZrAp::DocLockMode mode = ZrAp::kNone,
                                  bool activate = false) = 0;
    virtual Status activateDocument(ZrApDocument* document, bool saveScript = false) = 0;
    virtual Status sendStringToExecute(ZrApDocument* document, const wchar_t* text, bool activate = true,
                                       bool wrapUpInactiveDoc = false, bool echo = true) = 0;

    // Only in the application context; eNotApplicable elsewhere.
    virtual Status appContextNewDocument(const wchar_t* templateName) = 0;
    virtual Status appContextOpenDocument(const wchar_t* fileName) = 0;
    virtual Status appContextRecoverDocument(const wchar_t* fileName) = 0;
    virtual Status appContextOpenDocument(const DocOpenParams* params) = 0;

    virtual Status newDocument() = 0; // both ask the host
    virtual Status openDocument() = 0;
    virtual Status closeDocument(ZrApDocument* document) = 0; // as soon as nothing runs in it
    virtual int inputPending(ZrApDocument* document) = 0;
    virtual Status disableDocumentActivation() = 0; // counted
    virtual Status enableDocumentActivation() = 0;
    virtual bool isDocumentActivationEnabled() = 0;
    virtual void executeInApplicationContext(void (*function)(void*), void* data) const = 0;
    virtual int documentCount() const = 0;
    virtual void pushZorvResourceHandle() = 0;
    virtual void popResourceHandle() = 0;
    virtual Status sendModelessInterrupt(ZrApDocument* document) = 0;

    static void setHost(IZrApDocManagerHost* host);
    static Status appContextCloseDocument(ZrApDocument* document);
    static Status appContextPromptNewDocument();
    static Status appContextPromptOpenDocument();
    static Status beginExecuteInCommandContext(void (*function)(void*), void* data);
    static Status beginExecuteInApplicationContext(void (*function)(void*), void* data);
};

ZrApDocManager* zrDocManagerPtr(); // null before the start and after the end

class ZrApDocManagerReactor : public ZrRxObject, public VetoingListener
{
    ZR_RX_MEMBERS(ZrApDocManagerReactor)

public:
    ~ZrApDocManagerReactor() override; // leaves the manager's list by itself

    virtual void documentCreateStarted(ZrApDocument*) {}
    virtual void documentCreated(ZrApDocument*) {}
    virtual void documentToBeDestroyed(ZrApDocument*) {}
    virtual void documentDestroyed(const wchar_t* /*fileName*/) {}
    virtual void documentCreateCanceled(ZrApDocument*) {}
    virtual void documentLockModeWillChange(ZrApDocument*, ZrAp::DocLockMode /*myCurrent*/,
                                            ZrAp::DocLockMode /*myNew*/, ZrAp::DocLockMode /*current*/,
                                            const wchar_t* /*globalCommandName*/)
    {
    }
    virtual void documentLockModeChangeVetoed(ZrApDocument*, const wchar_t* /*globalCommandName*/) {}
    // May veto the change.
    virtual void documentLockModeChanged(ZrApDocument*, ZrAp::DocLockMode /*myPrevious*/,
                                         ZrAp::DocLockMode /*myCurrent*/, ZrAp::DocLockMode /*current*/,
                                         const wchar_t* /*globalCommandName*/)
    {
    }
    virtual void documentBecameCurrent(ZrApDocument*) {} // null: none is
    virtual void documentToBeActivated(ZrApDocument*) {}
    virtual void documentToBeDeactivated(ZrApDocument*) {}
    virtual void documentActivationModified(bool /*enabled*/) {}
    virtual void documentActivated(ZrApDocument*) {}
    virtual void documentTitleUpdated(ZrApDocument*) {}
};

// What the host does with windows for the manager. eOk: done.
class IZrApDocManagerHost
{
public:
    using Status = Zorv::ErrorStatus;

    virtual Status createDocView(const wchar_t* fullPath) = 0; // of the current document
    virtual Status deleteDocView() = 0;
    virtual Status newDocument(bool flag) = 0;
    virtual Status openDocument(bool flag) = 0;
    virtual Status closeAllDocuments(bool quit) = 0; // eNotHandled: the manager sees to it
    virtual Status newDocumentQuick() = 0;
    virtual Status finishedOpenFirstDocument() = 0;
    virtual Status setMdiActiveDocument(ZrApDocument* document) = 0;
    virtual bool onDocInitialized(ZrApDocument* document, bool interactive, bool firstOpen) = 0;

protected:
    ~IZrApDocManagerHost() = default;
};

class IZrApZorvDocManager
{
public:
    virtual ZrApDocument* mdiActiveDocument() const = 0;
    virtual void switchContext(ZrApDocument* document, int kind) = 0; // kind 1: only for a moment
    virtual int oldDocCount() const = 0;

protected:
    ~IZrApZorvDocManager() = default;
};

class IZrApDocManagerCloseActionHost
{
public:
    virtual Zorv::ErrorStatus closeAndSaveAllDocuments() = 0;
    virtual Zorv::ErrorStatus closeAndNotSaveAllDocuments() = 0;

protected:
    ~IZrApDocManagerCloseActionHost() = default;
};

// Told when a viewport that fills the window stops being the current document's.
class ZrApVpMaximizeReactor
{
public:
    virtual void documentBecomesNonCurrent(ZrApDocument* document, bool flag) = 0;

protected:
    ~ZrApVpMaximizeReactor() = default;
};

// Keeps the host from changing the active document, without notices about it.
class DisableDocumentActivation
{
public:
    DisableDocumentActivation();
    ~DisableDocumentActivation();
    DisableDocumentActivation(const DisableDocumentActivation&) = delete;
    DisableDocumentActivation& operator=(const DisableDocumentActivation&) = delete;

private:
    unsigned m_suppression = 0; // of the notices, before
};
