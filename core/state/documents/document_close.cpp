// How a document ends, and how it lets go of one drawing to take the next.
#include "application/current_drawing.h"
#include "application/CZrUiPathname.h"
#include "application/ZrRegenGlobals.h"
#include "base/old_globals.h"
#include "database/ZrDbTransactionManager.h"
#include "documents/CContextSwitch.h"
#include "documents/current_database.h"
#include "documents/drawing_input.h"
#include "documents/private/document_state.h"
#include "documents/recent_documents.h"
#include "documents/ZrApDocImpManager.h"
#include "geometry/classic_transforms.h"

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
    tellForgetters(this);
    m->undo->forgetSteps(); // a command is running, whose group is open
    zrdbReleaseCurDwg();
    SetCurDb(nullptr);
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
    while (mp_pop()) { // by what was drawing when it was stopped
    }
}

void ZrApDocImpDocument::docgfree()
{
    stpurge();
}
