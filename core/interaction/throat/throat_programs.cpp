// What a throat does for scripts and for programs that ask for commands.
#include <algorithm>
#include <functional>
#include <iterator>

#include "application/ZrApAppImp.h"
#include "base/old_globals.h"
#include "database/classic_lists.h"
#include "documents/ZrApDocImpManager.h"
#include "registry/command_flags.h"
#include "registry/ZrEdCommand.h"
#include "throat/command_lookup.h"
#include "throat/CommandLoop.h"
#include "throat/list_evaluator.h"
#include "throat/private/throat_state.h"
#include "throat/script_stack.h"

namespace
{

// A script on its way from a closing document to the next one.
CZrScriptControlStack& heldScript()
{
    static CZrScriptControlStack scripts;
    return scripts;
}

bool heldForNewOpen = false;

} // namespace

// A script that goes on with NEW or OPEN outlives its document.
void CCmdThroat::HandleScriptContinuation()
{
    CZrScriptControlStack* scripts = scriptControl();
    if (!scripts || ZrApAppImp::theApp()->GetSDIMode())
        return;
    scripts->blockScript(false);
    ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj();
    const struct {
        const wchar_t* command;
        std::function<void()> run;
    } ways[] = {{L"NEW", [=] { manager->newDocumentImp(false); }},
                {L"QNEW", [=] { manager->newDocumentQuickImp(); }},
                {L"OPEN", [=] { manager->openDocumentImp(false); }},
                {L"RECOVER", [=] {
                     manager->recoverNextDocument();
                     manager->openDocumentImp(false);
                 }}};
    for (ZrString token; scripts->getNextToken(token); token.clear()) {
        if (token.empty()) // blank lines set off one drawing from the next
            continue;
        FindCommandParams search(token, true);
        search.options &= ~CommandSearchOption::DemandLoad;
        const ZrEdCommand* const command = findCommand(search);
        const ZrString name = command ? command->globalName() : L"";
        const auto* const way =
            std::ranges::find_if(ways, [&](const auto& each) { return name.equalsNoCase(each.command); });
        if (way == std::end(ways))
            return;
        saveScript();
        setHoldScriptForNewOpen(true);
        return way->run();
    }
}

void CCmdThroat::saveScript()
{
    if (CZrScriptControlStack* scripts = scriptControl())
        scripts->moveScripts(&heldScript());
}

void CCmdThroat::restoreSavedScript()
{
    if (CZrScriptControlStack* scripts = scriptControl())
        heldScript().moveScripts(scripts);
}

bool CCmdThroat::savedScriptIsActive()
{
    return heldScript().isScriptActive();
}

bool CCmdThroat::holdScriptForNewOpen()
{
    return heldForNewOpen;
}

void CCmdThroat::setHoldScriptForNewOpen(bool hold)
{
    heldForNewOpen = hold;
}

void CCmdThroat::CompleteAPIStartup(bool firstDocument)
{
    CCmdThroat* throat = GetActiveCmdThroat();
    ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj();
    if (!throat || !manager)
        return;
    dragret = 0;
    throat->bag()->setStartupDone(true);
    throat->Run(false);
    manager->sendDocumentCreated(manager->curDocument());
    manager->sendDocumentActivated(manager->curDocument());
    if (firstDocument)
        commandLoop.prompt();
    const bool isSingle = ZrApAppImp::theApp()->GetSDIMode() != 0;
    ZrApAppImp::theApp()->endInitializing();
    throat->setEditorReady(true); // programs that begin with the drawing may ask the user
    GetActiveCmdThroat()->bag()->olrequest(isSingle ? ListRequest::StartSingle : ListRequest::Start, true);
}

bool CCmdThroat::CheckAndQueueBagCmd(const wchar_t* prefix, const wchar_t* name, BCEcho echo, bool passName)
{
    const ZrString function = ZrString(prefix) + name;
    if (!listPrograms.hasFunction(function))
        return false;
    m->bag.QueueBagCommand(ZrString::format(L"(%s)", function), echo, passName ? name : nullptr);
    return true;
}

bool CCmdThroat::QueueBagCmd(ZrEdCommand* command, const wchar_t* prefixToDrop, BCEcho echo, bool passName)
{
    if (!command || !(command->commandFlags() & CommandFlag::LispDefined) || !*command->globalName())
        return false;
    const ZrString name = command->globalName();
    const ZrString shown = name.substr(ZrString(prefixToDrop).size());
    m->bag.QueueBagCommand(ZrString::format(L"(%s)", name), echo, passName ? shown.c_str() : nullptr);
    return true;
}

void CCmdThroat::FixZRXRetVal()
{
    RelZRXRetVal();
    m->result = zrutNewRb(RTVOID);
}

void CCmdThroat::RelZRXRetVal()
{
    zrutRelRb(m->result);
    m->result = nullptr;
}
