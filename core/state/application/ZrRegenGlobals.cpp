#include "application/ZrRegenGlobals.h"

#include "application/current_drawing.h"
#include "application/document_variables.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "commandline/script_stack.h"
#include "commandloop/CCmdThroat.h"
#include "commandloop/CommandProcessor.h"
#include "database/ZrDbUcsPlane.h"
#include "documents/ZrApDocImpDocument.h"
#include "notices/editor_notices.h"
#include "runtime/abort.h"
#include "scripting/lisp_requests.h"
#include "viewports/ZrViewport.h"

struct ZrRegenGlobals::State {
    ZrDocGlobals* globals;
    ZrViewport viewport;
    CommandProcessor* processor = nullptr; // the innermost one
    short maximizedViewport = 0;
    bool orbitEnabled = true;
    bool restoreUcs = false;
    ZrDbUcsPlane originalUcs;
    bool initialDynamicUcsPick = false;
};

ZrRegenGlobals* GetRegenGlobals()
{
    ZrDocGlobals* globals = GetDocGlobals();
    return globals ? globals->regenGlobals() : nullptr;
}
bool IsRegenGlobalsNull()
{
    return IsDocGlobalsNull();
}

ZrRegenGlobals::ZrRegenGlobals(ZrDocGlobals* globals) : m(std::make_unique<State>())
{
    m->globals = globals;
    m->processor = new CommandProcessor;
}

ZrRegenGlobals::~ZrRegenGlobals()
{
    m->processor->commandStack().clear();
    while (m->processor)
        m->processor = m->processor->popProcessor();
}

ZrApDocument* ZrRegenGlobals::document() const
{
    return m->globals->document();
}
ZrDocGlobals* ZrRegenGlobals::docGlobals() const
{
    return m->globals;
}

// Command processors

CommandProcessor* ZrRegenGlobals::GetCommandProcessor() const
{
    return m->processor;
}

int ZrRegenGlobals::CommandProcessorCount() const
{
    int count = 0;
    for (const CommandProcessor* processor = m->processor; processor;
         processor = processor->nextCommandProcessor())
        ++count;
    return count;
}

void ZrRegenGlobals::PushCommandProcessor()
{
    m->processor = m->processor->pushProcessor(document());
}

void ZrRegenGlobals::PopCommandProcessor()
{
    if (!m->processor->nextCommandProcessor())
        zrrx_abort(L"The first command processor of a document was taken away");
    m->processor = m->processor->popProcessor();
}

CommandStack* ZrRegenGlobals::GetCommandStack() const
{
    return m->processor ? &m->processor->commandStack() : nullptr;
}

int ZrRegenGlobals::GetCommandNestedDepth() const
{
    const CommandStack* stack = GetCommandStack();
    return stack ? stack->depth() : 0;
}

CommandStackItem* ZrRegenGlobals::GetCurrentCommand() const
{
    const CommandStack* stack = GetCommandStack();
    return stack ? stack->current() : nullptr;
}

namespace
{
// The bits of CMDACTIVE.
constexpr int scriptRuns = 4;
constexpr int dialogIsOpen = 8;
constexpr int programDrives = 32;

constexpr unsigned runsLikeTheUser = 0x1000; // a command inside an action macro

// A macro that plays a user's commands is not seen by them.
bool isPlayedByMacro(const CommandStack& stack)
{
    return stack.depth() == 2 && stack.item(1)->flags() & CommandFlag::ActionMacro &&
           stack.item(2)->flags() & runsLikeTheUser;
}
} // namespace

int ZrRegenGlobals::commandActive() const
{
    const CCmdThroat* throat = GetActiveCmdThroat();
    if (!throat)
        return 0;
    constexpr int fromCommands = 0x83;
    int active = m->globals->commandInProgress() & fromCommands;
    if (isPlayedByMacro(*GetCommandStack()))
        active = 0;
    if (const CZrScriptControlStack* scripts = throat->scriptControl(); scripts && scripts->isScriptActive())
        active |= scriptRuns;
    if (ZrApAppImp::theApp()->isDialogActive())
        active |= dialogIsOpen;
    if (m->globals->programInput() || throat->bag()->depth() > 0)
        active |= programDrives;
    return active;
}

// Viewports

ZrViewport* ZrRegenGlobals::viewport() const
{
    return &m->viewport;
}
ZrViewport* ZrRegenGlobals::GetViewportWindowList() const
{
    return m->globals->GetViewportWindowList();
}
void ZrRegenGlobals::SetViewportWindowList(ZrViewport* list)
{
    m->globals->SetViewportWindowList(list);
}
ZrViewport* ZrRegenGlobals::GetViewportWindowDataPtr() const
{
    return m->globals->GetViewportWindowDataPtr();
}
short ZrRegenGlobals::maximizedViewport() const
{
    return m->maximizedViewport;
}
void ZrRegenGlobals::setMaximizedViewport(short number)
{
    m->maximizedViewport = number;
}
bool ZrRegenGlobals::is3dOrbitEnabled() const
{
    return m->orbitEnabled;
}
void ZrRegenGlobals::set3dOrbitEnabled(bool enabled)
{
    m->orbitEnabled = enabled;
}
// UCS

bool ZrRegenGlobals::getRestoreUCS() const
{
    return m->restoreUcs;
}
void ZrRegenGlobals::setRestoreUCS(bool restore)
{
    m->restoreUcs = restore;
    m->initialDynamicUcsPick &= restore;
}
const ZrDbUcsPlane& ZrRegenGlobals::getOrigUCSPlane() const
{
    return m->originalUcs;
}
void ZrRegenGlobals::setOrigUCSPlane(const ZrDbUcsPlane& plane)
{
    m->originalUcs = plane;
}
bool ZrRegenGlobals::getInitialDUCSPick() const
{
    return m->initialDynamicUcsPick;
}
void ZrRegenGlobals::setInitialDUCSPick(bool pick)
{
    m->initialDynamicUcsPick = pick;
}
Zorv::ErrorStatus zredSetIsViewportMaximized(bool maximized, bool)
{
    ZrRegenGlobals* regen = GetRegenGlobals();
    if (!regen)
        return Zorv::eNoDocument;
    const Zorv::ErrorStatus status = regen->docGlobals()->setViewportMaximized(maximized, SetVariable::Undo);
    const ZrViewport* current = regen->docGlobals()->currentViewport();
    regen->setMaximizedViewport(maximized && current ? current->windowNumber() : 0);
    zredSendSysVarChanged(L"VPMAXIMIZEDSTATE", true);
    return status;
}
