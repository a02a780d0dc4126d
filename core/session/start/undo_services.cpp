/*
 * Connects the undo code with the rest of the program by filling the object that undoServices()
 * returns with callbacks. serveUndo only stores them; their work is done when they are called
 * later. The queries judge from a document's command throat and input sources what is running,
 * while refresh and layoutsChange act on viewports, the coordinate system, regeneration and the
 * layout manager.
 */
#include "undo/undo_services.h"

#include "application/ZrDocGlobals.h"
#include "documents/ZrApDocImpDocument.h"
#include "layouts/CZrLayoutManager.h"
#include "regeneration/regenerate.h"
#include "registry/command_flags.h"
#include "registry/command_registry.h"
#include "requests/DocumentInput.h"
#include "start/private/undo_services.h"
#include "throat/CCmdThroat.h"
#include "throat/command_lookup.h"
#include "throat/command_state.h"
#include "throat/lisp_requests.h"
#include "throat/script_stack.h"
#include "throat/ZrImpTransactionManager.h"
#include "undo/undo_records.h"
#include "viewports/current_ucs.h"
#include "viewports/layout_viewports.h"
#include "viewports/view_setup.h"
#include "viewports/viewport_records.h"

namespace
{

// True as soon as one of the given source bits is set; not all of them are needed.
bool comesFrom(const ZrApDocImpDocument& document, unsigned char sources)
{
    return document.globals()->part<DocumentInput>().sources & sources;
}

bool moduleCommandRuns(const ZrApDocImpDocument& document)
{
    constexpr unsigned stepOfItsOwn = CommandFlag::ActionMacro | 0x1000; // whoever runs it
    // This test comes first, so a command with one of these flags gives false even while a modal
    // command is in progress.
    if (zredGetActiveCommandFlags(-1) & stepOfItsOwn)
        return false;
    const CCmdThroat* throat = document.GetCmdThroat();
    return zrxModalCmdInProgress() || (throat && throat->ZrxAppIsDoingZDSCommand());
}

// Once for a whole walk. Changed objects wait in the display's queue already.
void refresh(unsigned short modes)
{
    orderLateViewports();
    keepChangedViews();
    // The mode bits are tested one by one, so a walk may ask for both steps. The coordinate system
    // is set up first, and the regeneration then runs with it in place.
    if (modes & UndoMode::EstablishUcs) {
        writeUcsAfterUndo();
        establishUcs(false);
    }
    // Either bit leads to the same regeneration of everything.
    if (modes & (UndoMode::RegenerateAll | UndoMode::Regenerate)) {
        followViewportEntities(); // afterwards nothing waits that tells of them
        noteRegenIsNeeded();
        regenerate(What::AllAsTheyAre);
    }
    // Sent whatever the modes are, and last, after any regeneration has been done.
    CZrLayoutManager::instance()->signalEndUndoCode();
}

} // namespace

void serveUndo()
{
    UndoServices& services = undoServices();
    services.moduleCommandRuns = moduleCommandRuns;
    services.listProgramRuns = [](const ZrApDocImpDocument& document) {
        const CCmdThroat* throat = document.GetCmdThroat();
        // A document without a throat or a bag counts as running no list program.
        return throat && throat->bag() && throat->bag()->depth() > 0;
    };
    services.macroRuns = [](const ZrApDocImpDocument& document) {
        const CCmdThroat* const throat = document.GetCmdThroat();
        // Input from a program or menu is enough by itself; the throat is asked only when no such
        // source is set.
        return comesFrom(document, InputSource::Program | InputSource::MenuWaits | InputSource::Menu) ||
               (throat && throat->scriptControl()->isStep());
    };
    services.menuWaits = [](const ZrApDocImpDocument& document) {
        return comesFrom(document, InputSource::MenuWaits);
    };
    services.makeTransactions = [](ZrDbImpUndoController* history) -> ZrDbTransactionManager* {
        // Each call makes a new manager and keeps no pointer to it here, so the caller has to take
        // charge of it.
        return new ZrImpTransactionManager(history);
    };
    services.placeInViewport = placeInViewport;
    services.shownSpace = recordedSpace;
    services.layoutsChange = [](int code) {
        forgetLateOrder();
        CZrLayoutManager::instance()->processUndoCode(code);
    };
    services.refresh = refresh;
}
