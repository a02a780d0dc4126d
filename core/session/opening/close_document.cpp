// How a document ends. One whose command still runs waits for it.
#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "documents/CContextSwitch.h"
#include "documents/closes_later.h"
#include "documents/load_messages.h"
#include "documents/ZrApDocImpDocument.h"
#include "notices/editor_notices.h"
#include "notices/ZrEditorImp.h"
#include "opening/ZrEdDocManager.h"
#include "registry/ZrEdCommandStack.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "scripting/selection_sets.h"
#include "throat/CCmdThroat.h"
#include "throat/lisp_requests.h"
#include "window/ZrApViewImp.h"

using Zorv::ErrorStatus;

namespace
{

// Both must be true: the throat runs, and either a command is in progress or the document is held
// to close later. Only the two lowest bits count as a command, so a value of 4 alone doesn't,
// while 1, 2 and 3 do.
bool hasRunningCommand(const ZrApDocImpDocument& document)
{
    constexpr int anyCommand = 0x3;
    const CCmdThroat* throat = document.GetCmdThroat();
    return throat && throat->IsCmdThroatRunning() &&
           (document.globals()->commandInProgress() & anyCommand || ClosesLater::holds(*document.globals()));
}

} // namespace

void ZrEdDocManager::closeDocumentsThatWait()
{
    // Goes through a copy, since the body erases from the list and closing may add to it again.
    for (ZrApDocImpDocument* document : std::vector(m_waitToClose)) {
        if (find(document) && hasRunningCommand(*document))
            continue;
        // Erased before closing, so that a document that turns out to be busy can enter itself
        // anew. One that no longer exists also comes here: it leaves the list, and closing returns
        // eNoDocument.
        std::erase(m_waitToClose, document);
        appContextCloseDocumentImp(document);
    }
}

ErrorStatus ZrEdDocManager::appContextCloseDocumentImp(ZrApDocument* anyDocument)
{
    ZrApDocImpDocument* document = find(anyDocument);
    if (!document)
        return Zorv::eNoDocument;
    if (!isApplicationContext())
        return Zorv::eNothingThere;
    if (hasRunningCommand(*document)) {
        // It stands on the stack below and needs its document: that closes once it has ended.
        if (std::find(m_waitToClose.begin(), m_waitToClose.end(), document) == m_waitToClose.end())
            m_waitToClose.push_back(document);
        // Two Ctrl+C characters are sent to cancel the running command. eBusy tells the caller
        // that the document is still open and closes later.
        document->GetCmdThroat()->stuff_dynamic_kbd(L"\x3\x3", 0, false, true);
        return Zorv::eBusy;
    }
    // deleteDocView has no parameter and closes the current document, so this one must be made
    // current first.
    ZrContext().SetCurrent(document);
    return deleteDocView();
}

ErrorStatus ZrEdDocManager::deleteDocView()
{
    const ZrApDocImpDocument* document = curDocumentImp();
    const CCmdThroat* throat = document ? document->GetCmdThroat() : nullptr;
    // A program that waits for input, or is nested, is cancelled while its throat still exists.
    if (throat && (document->globals()->programInput() || throat->bag()->depth() > 0))
        throat->bag()->olrequest(ListRequest::Cancel, false);
    return ZrApDocImpManager::deleteDocView();
}

ErrorStatus ZrEdDocManager::OnCloseDocument(ZrApDocImpDocument& document)
{
    if (ZrApViewImp* view = document.viewImp())
        view->RemoveActiveTool();
    ZrContext context;
    context.SetCurrent(&document);
    // Asked before anything of the drawing is given up: after a veto it must go on working.
    if (zredSendBeginDocCloseAndAbort(curDwg) == Zorv::eVetoed) {
        setCloseAllIsImminent(kNoClose); // the others stay open, too
        return Zorv::eVetoed;
    }

    if (ZrEditorImp* editor = ZrEditorImp::zrEditorObj())
        editor->sendDocCloseWillStart(curDwg);
    context.SetCurrent(&document); // a listener may have looked at another one

    // Whoever else works on the drawing has had its chance to refuse.
    lockCurDocument(L"", ZrAp::kWrite, false, true);
    // Needs the database, so it comes before closeDocument.
    if (const ZrDbDatabase* database = document.database())
        freeSelectionSets(*database);
    forgetDrawing(&document);
    document.setModified(true);
    // Otherwise idle time would still try to run commands of this document.
    forgetQuiescence(&document);
    // Listeners are told while the document and its database can still be looked at. Without a
    // database there is no drawing to announce.
    if (document.database()) {
        sendDocumentToBeDestroyed(&document);
        sendMsgToAllApps(ZrRx::DrawingClosing);
    }
    updateOpenedFileCount(&document, false);
    if (auto* commands = zr::registered<ZrEdCommandStack>(L"ZORV_REGISTERED_COMMANDS"))
        commands->removeGroup(document.commandGroupName());
    if (ZrApViewImp* view = document.viewImp())
        view->terminate();
    document.closeDocument();
    return Zorv::eOk;
}

void ZrEdDocManager::removeDoc(ZrApDocImpDocument* document)
{
    // Both lists hold plain pointers, so they must let go before the base class removes the
    // document.
    forgetQuiescence(document);
    std::erase(m_waitToClose, document);
    ZrApDocImpManager::removeDoc(document);
}
