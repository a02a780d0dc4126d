// How a document ends, and how it lets go of one drawing to take the next.
#include "application/current_drawing.h"
#include "application/CZrUiPathname.h"
#include "application/tray_items.h"
#include "application/ZrRegenGlobals.h"
#include "base/old_globals.h"
#include "commandloop/ZrEdCommandStack.h"
#include "database/ZrDbTransactionManager.h"
#include "documents/CContextSwitch.h"
#include "documents/current_database.h"
#include "documents/drawing_input.h"
#include "documents/load_messages.h"
#include "documents/private/document_state.h"
#include "documents/recent_documents.h"
#include "documents/ZrApDocImpManager.h"
#include "notices/editor_notices.h"
#include "notices/ZrEditorImp.h"
#include "references/engine_questions.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "scripting/lisp_requests.h"
#include "scripting/selection_sets.h"
#include "window/ZrApViewImp.h"

namespace
{

std::vector<ForgetDrawing>& forgetters()
{
    static std::vector<ForgetDrawing> functions;
    return functions;
}

ZrApDocImpManager* manager()
{
    return ZrApDocImpManager::zrDocMgrObj();
}

} // namespace

bool onForgetDrawing(ForgetDrawing forget)
{
    forgetters().push_back(forget);
    return true;
}

static void tellForgetters(ZrApDocImpDocument* document)
{
    for (const ForgetDrawing forget : forgetters())
        forget(document);
}

void forgetDrawing(ZrApDocImpDocument* document)
{
    tellForgetters(document);
    document->documentUndoController()->disable();
}

void ZrApDocImpDocument::letGoOfDrawing()
{
    if (ZrEditorImp* editor = ZrEditorImp::zrEditorObj())
        editor->sendDocCloseWillStart(curDwg);
    stpurge();
    if (m->database)
        psterm(*m->database);
    tellForgetters(this);
    m->undo->forgetSteps(); // a command is running, whose group is open
    end_xscan();
    zrdbReleaseCurDwg();
    SetCurDb(nullptr);
}

Zorv::ErrorStatus ZrApDocImpDocument::OnCloseDocument()
{
    if (ZrApViewImp* view = viewImp())
        view->RemoveActiveTool();
    ZrContext context;
    context.SetCurrent(this);
    if (zredSendBeginDocCloseAndAbort(curDwg) == Zorv::eVetoed)
        return Zorv::eVetoed;

    if (ZrEditorImp* editor = ZrEditorImp::zrEditorObj())
        editor->sendDocCloseWillStart(curDwg);
    context.SetCurrent(this); // a listener may have looked at another one

    // Whoever else works on the drawing has had its chance to refuse.
    manager()->lockCurDocument(L"", ZrAp::kWrite, false, true);
    if (m->database)
        psterm(*m->database);
    forgetDrawing(this);
    if (*fileName())
        end_xscan();
    m->modified = true;
    manager()->forgetQuiescence(this);
    if (m->database) {
        manager()->sendDocumentToBeDestroyed(this);
        sendMsgToAllApps(ZrRx::DrawingClosing);
    }
    manager()->updateOpenedFileCount(this, false);
    if (auto* commands = zr::registered<ZrEdCommandStack>(L"ZORV_REGISTERED_COMMANDS"))
        commands->removeGroup(m->commandGroup);
    if (ZrApViewImp* view = viewImp())
        view->terminate();
    closeDocument();
    return Zorv::eOk;
}

void ZrApDocImpDocument::ResetDocForNextDrawing()
{
    if (ZrApViewImp* view = viewImp())
        view->RemoveActiveTool();
    if (ZrEditorImp* editor = ZrEditorImp::zrEditorObj())
        editor->sendDocCloseWillStart(curDwg);

    stpurge();
    if (m->database)
        psterm(*m->database);
    forgetDrawing(this);
    end_xscan();
    if (!m->previousDrawing.empty())
        sendAllRXZDSAppsDocClosing(this);
    closeDocument();
    zrdbReleaseCurDwg();
    SetCurDb(nullptr);
    if (!m->previousDrawing.empty())
        manager()->sendDocumentDestroyed(this, true, m->previousDrawing);
    m->globals->resetForNextDrawing();
    RemoveDwgIconFromStatusBar(*m->globals);
    m->undo->setDbMod(0);
    manager()->sendDocumentCreateStarted(this);
}

ZrApDocImpDocument::~ZrApDocImpDocument()
{
    const bool hadDrawing = m->database != nullptr;
    if (!hadDrawing && GetCmdThroat())
        manager()->sendDocumentCreateCanceled(this);
    const ZrString name = *fileName() ? fileName() : docTitle();
    const ZrString recentName = GetDrawingNameFullPath();

    m->moduleWatch.reset();
    CloseInputDrawingFile();
    zrdbReleaseCurDwg();
    SetCurDb(nullptr);
    m->parts->endView();

    m->transactions.reset();
    m->undo.reset();
    m->lock->removeReactor(m->lockReactor.get());
    m->lock.reset();
    if (!m->temporaryFile.empty())
        CZrUiPathname(m->temporaryFile).Remove();

    DeleteCmdThroat();
    m->parts->endCommandLine();
    if (hadDrawing)
        manager()->sendDocumentDestroyed(this, false, name);
    ZrApRecentDocument::onClose(recentName);

    // Its state is still installed, and must not be saved into an object that is gone.
    ZrContext().ClearDocumentGlobals();
    manager()->removeDoc(this);
}

void ZrApDocImpDocument::CloseInputDrawingFile()
{
    m->globals->part<DrawingInput>().close();
}

void stpurge()
{
    ZrApDocImpDocument::stpurge();
}

void ZrApDocImpDocument::stpurge()
{
    bdepth = 0;
    if (vtailp)
        vtailp(VHEADTAIL_VALUES{}); // whatever was being drawn is complete as it is
}

void ZrApDocImpDocument::docgfree()
{
    stpurge();
}
