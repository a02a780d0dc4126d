#include "commandloop/help.h"
#include "application/ZrApApp.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "base/codes.h"
#include "commandline/command_line.h"
#include "commandline/ZrApInputBufferImp.h"
#include "commandloop/CCmdThroat.h"
#include "commandloop/Command.h"
#include "commandloop/command_processors.h"
#include "commandloop/command_state.h"
#include "commandloop/CommandStack.h"
#include "commandloop/external_help.h"
#include "commandloop/ZrEdCommand.h"
#include "documents/DocumentCommands.h"
#include "scripting/lisp_requests.h"
#include "variables/system_variables.h"

namespace
{

// A command that runs, else what the user has begun to type.
ZrString topicOfTheMoment(const CCmdThroat& throat)
{
    DocumentCommands& commands = *documentCommands();
    if (GetDocGlobals()->commandInProgress() || throat.bag()->depth() > 0) {
        const CommandStackItem* running = GetCurrentCommand();
        const bool isHelp = running && ZrString(running->globalName()) == L"HELP";
        const int outer = zredGetCommandNestedDepth() - 1;
        if (isHelp && outer > 0)
            return GetCommandStack()->item(outer)->globalName();
        if (running && !isHelp)
            return running->globalName();
    }
    if (commands.multiple == MultipleCommand::Repeats) {
        commands.multiple = MultipleCommand::Off;
        return L"multiple";
    }
    const ZrApCommandLineEditor* editor = throat.commandLineEditor();
    const ZrApPromptAndInput* line = editor ? editor->promptAndInput() : nullptr;
    return line ? line->inputBuffer()->text() : ZrString();
}

ZrString withoutMarks(const ZrString& name)
{
    const auto start = name.find_first_not_of(L"._-'");
    const ZrString bare = start == ZrString::npos ? ZrString() : name.substr(start);
    return bare.starts_with(L"*") ? bare.substr(1) : bare;
}

} // namespace

void helpCmd()
{
    const CCmdThroat* throat = GetActiveCmdThroat();
    if (!throat || !GetRegenGlobals())
        return;
    ZrApApp::theApp()->setHelpContext(zredMenuInputProvided() ? L"Menu" : L"CmdLine", L"");
    doHelpForCommand(topicOfTheMoment(*throat));
}

void doHelpForCommand(const wchar_t* name)
{
    FindCommandParams params(name, false);
    params.options |= CommandSearchOption::Aliases | CommandSearchOption::DemandLoad;
    const ZrEdCommand* command = findCommand(params);
    ZrString topic = withoutMarks(command ? ZrString(command->globalName()) : ZrString(name));
    const bool isLisp = command && command->commandFlags() & CommandFlag::LispDefined;
    if (isLisp && topic.size() >= 3)
        topic = topic.substr(2);
    const bool isBuiltIn = command && command->commandFlags() & CommandFlag::CoreTable;
    if (isBuiltIn && (topic == L"HELP" || topic == L"?"))
        topic.clear();
    // Where a command has the name of a variable, the variable has the plain topic.
    const bool isAlsoVariable = !topic.empty() && !Command::isSetvarCommand(command) && setvarc(topic, false);
    if ((!isBuiltIn || isAlsoVariable) && !topic.empty() && DoHelpForExternal(topic) == 0)
        return;
    if (isAlsoVariable)
        topic += L"_CMD";
    ZrApApp::theApp()->doHelp(nullptr, topic.empty() ? nullptr : topic.c_str(), 0);
}
