// Whether a command may start now, and what else is known about a throat.
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "registry/command_flags.h"
#include "throat/command_processors.h"
#include "throat/CommandProcessor.h"
#include "throat/private/throat_state.h"
#include "throat/script_stack.h"

namespace
{

ZrDocGlobals* globalsOf(const ZrApDocImpDocument* document)
{
    return document ? document->globals() : nullptr;
}

} // namespace

// What both tests below ask.
bool CCmdThroat::nothingDrivesInput() const
{
    const CZrScriptControlStack* scripts = scriptControl();
    return globalsOf(m->document) && !(scripts && scripts->isScriptActive()) && !m->menu.isRunning() &&
           !m->bag.pending() && m->editorReady && !activity().picksByWindow &&
           !ZrApDocImpManager::zrDocMgrObj()->isOpenGuardHeld();
}

bool CCmdThroat::IsCmdThroatQuiescent() const
{
    const bool programAsks = m->bag.depth() > 0;
    return nothingDrivesInput() && !globalsOf(m->document)->commandInProgress() && !programAsks &&
           !globalsOf(m->document)->GetIsDragging();
}

bool CCmdThroat::IsQuiescent()
{
    const CCmdThroat* throat = GetActiveCmdThroat();
    return !throat || throat->IsCmdThroatQuiescent();
}

bool CCmdThroat::IsCmdThroatQuiescentForTransparentCommand() const
{
    return nothingDrivesInput() && globalsOf(m->document)->commandInProgress() <= 1 && m->inputRequest;
}

bool CCmdThroat::AllowModelessSignal() const
{
    const CommandStackItem* command = GetCurrentCommand();
    const CZrScriptControlStack* scripts = scriptControl();
    return command && m->inputRequest && (command->flags() & CommandFlag::ModelessMayInterrupt) &&
           GetDocGlobals()->commandInProgress() && !(scripts && scripts->isScriptActive()) &&
           !activity().zoomsByWheel;
}

bool CCmdThroat::IsACommandInProgressInAnyDoc()
{
    const ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj();
    if (!manager)
        return false;
    const auto& documents = manager->documents();
    return std::any_of(documents.begin(), documents.end(), [](const ZrApDocImpDocument* document) {
        return document->globals()->commandInProgress() != 0;
    });
}

bool CCmdThroat::HasFocus() const
{
    return ZrApDocImpManager::zrDocMgrObj()->mdiActiveDocument() == m->document;
}

ZrApDocImpDocument* CCmdThroat::GetZrDocument() const
{
    return m->document;
}

CommandStack* CCmdThroat::commandStack() const
{
    return m->document ? GetCommandStack(m->document->globals()) : nullptr;
}

CZrScriptControlStack* CCmdThroat::scriptControl() const
{
    ZrDocGlobals* globals = globalsOf(m->document);
    return globals ? &globals->part<CZrScriptControlStack>() : nullptr;
}

CZrMenuData& CCmdThroat::menuData()
{
    return m->menu;
}

const CZrMenuData& CCmdThroat::menuData() const
{
    return m->menu;
}

CZrUserInputDocumentData& CCmdThroat::inputData()
{
    return m->inputData;
}

InputRequestRecord& CCmdThroat::requestRecord()
{
    return m->request;
}

ZrBag* CCmdThroat::bag() const
{
    return &m->bag;
}

ZrCretinState& CCmdThroat::programs() const
{
    return m->programs;
}

resbuf*& CCmdThroat::result()
{
    return m->result;
}

short CCmdThroat::waitState() const
{
    return m->waitState;
}

bool CCmdThroat::editorReady() const
{
    return m->editorReady;
}

void CCmdThroat::setEditorReady(bool ready)
{
    m->editorReady = ready;
}

bool CCmdThroat::appContextCommand() const
{
    return m->appContextCommand;
}

void CCmdThroat::setAppContextCommand(bool running)
{
    m->appContextCommand = running;
}

bool CCmdThroat::inputRequest() const
{
    return m->inputRequest;
}

void CCmdThroat::setInputRequest(bool open)
{
    m->inputRequest = open;
}

void CCmdThroat::requestModelessInterrupt()
{
    m->modelessInterrupt = true;
}

bool CCmdThroat::charsStuffed() const
{
    return m->charsStuffed;
}

void CCmdThroat::setCharsStuffed(bool stuffed)
{
    m->charsStuffed = stuffed;
}
