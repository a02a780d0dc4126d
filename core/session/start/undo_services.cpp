#include "undo/undo_services.h"

#include "application/ZrDocGlobals.h"
#include "commandloop/CCmdThroat.h"
#include "commandloop/command_flags.h"
#include "commandloop/command_lookup.h"
#include "commandloop/command_registry.h"
#include "commandloop/command_state.h"
#include "commandloop/ZrImpTransactionManager.h"
#include "documents/ZrApDocImpDocument.h"
#include "input/DocumentInput.h"
#include "layouts/CZrLayoutManager.h"
#include "regeneration/regenerate.h"
#include "scripting/lisp_requests.h"
#include "start/private/undo_services.h"
#include "undo/undo_records.h"
#include "viewports/view_setup.h"

namespace
{

bool comesFrom(const ZrApDocImpDocument& document, unsigned char sources)
{
    return document.globals()->part<DocumentInput>().sources & sources;
}

bool moduleCommandRuns(const ZrApDocImpDocument& document)
{
    constexpr unsigned stepOfItsOwn = CommandFlag::ActionMacro | 0x1000; // whoever runs it
    if (zredGetActiveCommandFlags(-1) & stepOfItsOwn)
        return false;
    const CCmdThroat* throat = document.GetCmdThroat();
    return zrxModalCmdInProgress() || (throat && throat->ZrxAppIsDoingZDSCommand());
}

// Once for a whole walk. Changed objects wait in the display's queue already.
void refresh(unsigned short modes)
{
    if (modes & UndoMode::EstablishUcs)
        estcs(false);
    const bool all = modes & UndoMode::RegenerateAll;
    if (all || modes & UndoMode::Regenerate)
        tregenall(all, false, false);
    CZrLayoutManager::instance()->signalEndUndoCode();
}

} // namespace

void serveUndo()
{
    UndoServices& services = undoServices();
    services.moduleCommandRuns = moduleCommandRuns;
    services.listProgramRuns = [](const ZrApDocImpDocument& document) {
        const CCmdThroat* throat = document.GetCmdThroat();
        return throat && throat->bag() && throat->bag()->depth() > 0;
    };
    services.macroRuns = [](const ZrApDocImpDocument& document) {
        return comesFrom(document, InputSource::Program | InputSource::MenuWaits | InputSource::Menu);
    };
    services.menuWaits = [](const ZrApDocImpDocument& document) {
        return comesFrom(document, InputSource::MenuWaits);
    };
    services.scriptRuns = zredIsScriptActive;
    services.makeTransactions = [](ZrDbImpUndoController* history) -> ZrDbTransactionManager* {
        return new ZrImpTransactionManager(history);
    };
    services.layoutsChange = [](int code) { CZrLayoutManager::instance()->processUndoCode(code); };
    services.refresh = refresh;
}
