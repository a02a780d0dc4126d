// The document manager that the editor works with: it opens and closes drawings, hands what was typed on to
// their commands, and sees to what waits while nobody types.
#pragma once

#include <deque>
#include <vector>

#include "documents/ZrApDocImpManager.h"
#include "runtime/ZrString.h"

enum ZrDwgInitType : int;

class ZrEdDocManager : public ZrApDocImpManager
{
public:
    // Opening.
    ZrApDocImpDocument* OpenDocumentFile(WantedDocument wanted) override;
    ZrApDocImpDocument* OpenExistDocument(PartialOpenType partial) override;
    void recoverNextDocument() override;
    bool isRecoverInProgress() const override;
    Status appContextNewDocument(const wchar_t* templateName) override;
    Status appContextOpenDocument(const wchar_t* fileName) override;
    Status appContextRecoverDocument(const wchar_t* fileName) override;
    Status appContextOpenDocument(const DocOpenParams* params) override;
    bool onDocInitialized(ZrApDocument* document, bool interactive, bool firstOpen) override;
    void addDropOpenFile(const wchar_t* fileName, bool readOnly, bool openTemplateAsDrawing) override;

    // Closing.
    Status appContextCloseDocumentImp(ZrApDocument* document) override;
    Status deleteDocView() override;
    void removeDoc(ZrApDocImpDocument* document) override;

    // Commands of documents.
    void executeInApplicationContext(Function function, void* data) const override;
    Status sendStringToExecute(ZrApDocument* document, const wchar_t* text, bool activate,
                               bool wrapUpInactiveDoc, bool echo) override;
    Status sendCommandToExecute(ZrApDocument* document, const wchar_t* text, bool activate,
                                bool wrapUpInactiveDoc, bool echo) override;
    Status sendModelessInterrupt(ZrApDocument* document) override;
    int inputPending(ZrApDocument* document) override;
    void runToQuiescence(ZrApDocument* document); // in idle time
    void forgetQuiescence(const ZrApDocument* document) override;
    bool onIdle() override;

    // The switch to another document.
    bool returnForDocSwitchPending(ZrApDocument** target) const override;
    void switchContext(ZrApDocument* document, int kind) override;
    void useDisplayOf(const ZrApDocImpDocument* document) override;
    void saveScriptOf(const ZrApDocImpDocument& document) override;
    void resumeCommandsOf(const ZrApDocImpDocument& document) override;

protected:
    void ExecuteZRXSessionCommand(Function function, void* data) override;
    void closeDocumentsThatWait() override;
    Status OnCloseDocument(ZrApDocImpDocument& document) override;

private:
    struct Guard;
    struct DropOpenFile {
        ZrString fileName;
        bool readOnly;
        bool openTemplateAsDrawing;
        bool operator==(const DropOpenFile&) const = default;
    };

    bool m_firstOpenPending = true;
    bool m_promptForExisting = false; // the opening asks the user for the file
    bool m_recoverInProgress = false;
    bool m_recoverNext = false; // the next drawing that the user chooses
    std::deque<DropOpenFile> m_dropOpenFiles;
    std::vector<ZrApDocImpDocument*> m_waitToClose; // until the command that runs there has ended
    std::vector<ZrApDocImpDocument*> m_quiescence;  // their commands run in idle time

    void closeUntouchedStartupDocument(const ZrApDocImpDocument* opened, bool openedFile);
    void closeReadCopiesOf(ZrApDocImpDocument& opened);
    bool closeIfQuiet(ZrApDocImpDocument& document);
    ZrApDocImpDocument* openAtOnce(const WantedDocument& wanted);
    ZrApDocImpDocument* beginOpening(const WantedDocument& wanted, bool& locked, ZrDwgInitType& type);
    bool finishOpening(ZrApDocImpDocument* document, const wchar_t* fileName, bool locked, ZrDwgInitType type,
                       bool interactive);
    void runQueuedDocuments(); // those that got input while they were not active
    void onIdleProcessOpen();
};
