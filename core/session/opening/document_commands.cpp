// What documents are sent for their commands, and what becomes of these when another document comes.
#include "application/document_region.h"
#include "application/ZrManageResource.h"
#include "commandline/ZrApCommandLineEditorImp.h"
#include "display/ZrDisplay.h"
#include "documents/low_memory.h"
#include "documents/ZrApDocImpDocument.h"
#include "opening/ZrEdDocManager.h"
#include "registry/command_flags.h"
#include "throat/CCmdThroat.h"
#include "throat/command_processors.h"
#include "throat/command_state.h"
#include "throat/CommandProcessor.h"
#include "throat/script_stack.h"
#include "window/ZrApViewImp.h"

using Zorv::ErrorStatus;

// The function may close the document it started from, so the watcher is set before it runs, and
// afterwards the pointer counts only if the watcher has seen no destruction. Without a current
// document the function still runs, but no input is set going after it.
void ZrEdDocManager::ExecuteZRXSessionCommand(Function function, void* data)
{
    ZrApDocImpDocument* document = curDocumentImp();
    DestroyedDocWatcher watcher;
    watcher.setDocToWatch(document, true);
    if (document)
        document->SetProcessInputInMainUI();

    // The memory check lives through both branches, so it also covers the function while that
    // runs. When it says cancelled, the function isn't called at all, and the document, if there
    // is one, is marked as having had its command cancelled.
    if (ZrLowMemCheckHelper memory; memory.isCmdCancelled()) {
        if (document)
            GetCommandProcessor(document->globals())->setCommandWasCancelled(true);
    } else {
        function(data);
    }

    CCmdThroat* throat = document && !watcher.isDestroyed() ? document->GetCmdThroat() : nullptr;
    if (!throat)
        return;
    document->SetProcessInputInMainUI();
    throat->setAppContextCommand(false);
    throat->RunWhenIdle();
}

// Without an active throat the function is dropped without a sign to the caller. OpenDocumentFile
// lives with that: the result in its request then stays null.
void ZrEdDocManager::executeInApplicationContext(Function function, void* data) const
{
    if (GetActiveCmdThroat())
        ZrApDocImpManager::executeInApplicationContext(function, data);
}

// --- Text for them ---

namespace
{

enum class Typed { AsKeys, AsCommand };

// All checks come before the text goes into the throat, and the first that fails decides which
// error is returned. An eOk means that the text is queued, not that it has been carried out.
ErrorStatus sendText(ZrEdDocManager& manager, ZrApDocument* document, const wchar_t* text, bool activate,
                     bool wrapUpInactiveDoc, bool echo, Typed typed)
{
    const ZrManageResource ownTexts;
    // While an action macro runs, text from elsewhere would get between its steps. It is let in
    // when the macro is paused for manual input.
    if (manager.curDocument() && !zredIsPausedForManualInput() &&
        zredIsInCommandStack(CommandFlag::ActionMacro))
        return Zorv::eNothingThere;
    // This has to come before the cast below, which relies on the document being one that the
    // manager knows.
    if (!manager.isValidDocument(document) || !zrediIsEditorReady())
        return Zorv::eNoDocument;
    if (!text || !*text)
        return Zorv::eBadArgument;
    // This holds even if the caller didn't ask for activation: while activation is disabled, the
    // active document is the one document that takes text.
    if (!manager.isDocumentActivationEnabled() && document != manager.mdiActiveDocument())
        return Zorv::eActivationDisabled;
    CCmdThroat* throat = static_cast<ZrApDocImpDocument*>(document)->GetCmdThroat();
    if (!throat)
        return Zorv::eNoDocument;

    // Both calls take the reverse of echo: an echo of true is passed on as false.
    if (typed == Typed::AsCommand)
        throat->stuff_dynamic_rkbd(text, 0, false, !echo);
    else
        throat->stuff_dynamic_kbd(text, 0, false, !echo);

    if (wrapUpInactiveDoc) {
        if (activate)
            return Zorv::eBadArgument;
        // This just puts the document in a list. Its commands run from onIdle, through
        // runQueuedDocuments, while another document stays in front.
        manager.runToQuiescence(document);
        return Zorv::eOk;
    }
    if (activate && document != manager.mdiActiveDocument()) {
        if (const ErrorStatus status = manager.activateDocument(document, false); status != Zorv::eOk)
            return status;
    }
    throat->RunWhenIdle();
    return Zorv::eOk;
}

} // namespace

ErrorStatus ZrEdDocManager::sendStringToExecute(ZrApDocument* document, const wchar_t* text, bool activate,
                                                bool wrapUpInactiveDoc, bool echo)
{
    return sendText(*this, document, text, activate, wrapUpInactiveDoc, echo, Typed::AsKeys);
}

ErrorStatus ZrEdDocManager::sendCommandToExecute(ZrApDocument* document, const wchar_t* text, bool activate,
                                                 bool wrapUpInactiveDoc, bool echo)
{
    return sendText(*this, document, text, activate, wrapUpInactiveDoc, echo, Typed::AsCommand);
}

ErrorStatus ZrEdDocManager::sendModelessInterrupt(ZrApDocument* document)
{
    const ZrApDocImpDocument* known = curDocumentImp() ? find(document) : nullptr;
    CCmdThroat* throat = known ? known->GetCmdThroat() : nullptr;
    if (!throat)
        return Zorv::eNoDocument;
    // A throat that doesn't allow the signal now is no error, so the caller gets eOk in both
    // cases.
    if (throat->AllowModelessSignal())
        throat->requestModelessInterrupt();
    return Zorv::eOk;
}

int ZrEdDocManager::inputPending(ZrApDocument* document)
{
    const ZrApDocImpDocument* known = curDocumentImp() ? find(document) : nullptr;
    const CCmdThroat* throat = known ? known->GetCmdThroat() : nullptr;
    // The -1 stands for no current document, a document the manager doesn't know, or one without a
    // throat. It keeps these apart from an answer of 0.
    return throat ? throat->GetKeyBuffSpace() : -1;
}

// --- When the user goes to another document ---

bool ZrEdDocManager::returnForDocSwitchPending(ZrApDocument** target) const
{
    if (!ZrApDocImpManager::returnForDocSwitchPending(target))
        return false;
    // A list program that ends because of an error does so in its own document.
    const CCmdThroat* throat = GetActiveCmdThroat();
    // Without an active throat the answer of the base class stands.
    return !(throat && throat->lispFailing());
}

void ZrEdDocManager::switchContext(ZrApDocument* document, int kind)
{
    // Kind 1 goes straight to the base class. For other kinds the command line hears of the new
    // document before the switch takes place.
    if (kind != 1) {
        if (ZrApCommandLineManagerImp* commandLine = ZrApCommandLineManagerImp::impCurrent())
            commandLine->notifyActiveEditorChanged(document);
    }
    ZrApDocImpManager::switchContext(document, kind);
}

// A null document clears the current display, but a document without a view leaves the one before
// in place.
void ZrEdDocManager::useDisplayOf(const ZrApDocImpDocument* document)
{
    if (!document)
        ZrDisplay::m_pCurDisplay = nullptr;
    else if (const ZrApViewImp* view = document->viewImp())
        ZrDisplay::m_pCurDisplay = view->display();
}

// This is the first half of a switch; resumeCommandsOf takes up in the next document what is put
// aside here.
void ZrEdDocManager::saveScriptOf(const ZrApDocImpDocument& document)
{
    if (CCmdThroat* throat = document.GetCmdThroat())
        throat->saveScript();
}

// A script that was interrupted by the switch goes on, and so does everything that was typed meanwhile.
void ZrEdDocManager::resumeCommandsOf(const ZrApDocImpDocument& document)
{
    CCmdThroat* throat = document.GetCmdThroat();
    // While the hold is set, the saved script belongs to a drawing that is still being opened, and
    // CarriedScript fetches it there and ends the hold. Restoring it here would let it go on in
    // the wrong drawing.
    if (!throat || CCmdThroat::holdScriptForNewOpen())
        return;
    // A script that the throat is already reading has precedence, and the saved one stays saved.
    if (CCmdThroat::savedScriptIsActive() && !throat->scriptControl()->isScriptActive())
        throat->restoreSavedScript();
    if (throat->scriptControl()->isScriptActive() && throat->scriptControl()->atEndOfScript())
        throat->scriptControl()->close(); // nobody reads on before the user types
    throat->RunWhenIdle();
}
