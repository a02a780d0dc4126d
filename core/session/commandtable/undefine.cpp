/*
 * Hides commands and brings them back by setting or clearing their Undefined flag; they stay
 * registered all the time. The name is first turned into a list of commands, one of these is
 * chosen by direction, and it's changed only if its state differs from the wanted one. Both the
 * typed commands and the silent calls for old built-in commands take this way.
 */
#include "commandtable/undefine.h"

#include "application/say.h"
#include "base/old_globals.h"
#include "commandloop/message_names.h"
#include "questions/questions.h"
#include "registry/command_flags.h"
#include "registry/command_registry.h"
#include "registry/ZrEdCommand.h"
#include "throat/Command.h"
#include "throat/command_lookup.h"

namespace
{

constexpr const wchar_t* inDimensioningMode = L"ZrDmDimCmd"; // whose names are those of other commands too

bool isUndefined(const ZrEdCommand* command)
{
    return command->commandFlags() & CommandFlag::Undefined;
}

std::vector<ZrEdCommand*> commandsOfThatName(const wchar_t* name)
{
    FindCommandParams params(name, false);
    std::vector<ZrEdCommand*> found;
    if (params.name.empty())
        return found;
    const bool namesGroup = !params.group.empty();
    // Neither required nor excluded, so hidden and visible commands are both found: REDEFINE needs
    // the hidden ones.
    params.requiredFlags &= ~CommandFlag::Undefined;
    params.excludedFlags &= ~CommandFlag::Undefined;
    if (!namesGroup)
        params.excludedFlags |= CommandFlag::LispDefined;
    // A command can turn up more than once, so it's kept only at its first place. The order must
    // stay, as commandToChange searches from both ends.
    for (const NamedCommand& candidate : commandsNamed(params))
        if ((namesGroup || candidate.group->name() != inDimensioningMode) &&
            std::find(found.begin(), found.end(), candidate.command) == found.end())
            found.push_back(candidate.command);
    return found;
}

// UNDEFINE hides the one that a plain name runs now, REDEFINE brings back the one that was hidden last.
ZrEdCommand* commandToChange(const std::vector<ZrEdCommand*>& commands, bool redefine)
{
    if (commands.empty())
        return nullptr;
    if (redefine) {
        // With A visible and B and C hidden, this takes C. If none is hidden, the visible one
        // returned makes the caller report false.
        const auto hidden = std::find_if(commands.rbegin(), commands.rend(), isUndefined);
        return hidden == commands.rend() ? commands.front() : *hidden;
    }
    const auto shown = std::find_if_not(commands.begin(), commands.end(), isUndefined);
    return shown == commands.end() ? commands.back() : *shown;
}

} // namespace

bool Command::doUndefineRedefineCmd(const wchar_t* name, bool redefine, bool report)
{
    ZrEdCommand* command = commandToChange(commandsOfThatName(name), redefine);
    if (!command) {
        if (report)
            say(Message::NoSuchCommand);
        return false;
    }
    // Already in the wanted state: UNDEFINE on a hidden command gives true != false and ends here,
    // unchanged.
    if (isUndefined(command) != redefine)
        return false;
    command->commandUndef(!redefine);
    return true;
}

void Command::cmdefine(bool redefine)
{
    ZrString name;
    if (!askText(Message::AskCommandName, name, {.kind = TextKind::Word}).isCancelled())
        doUndefineRedefineCmd(name.makeUpper(), redefine, true);
}

void deprecateBuiltInCommands()
{
    for (const wchar_t* name : {L"TRACE", L"BLIPMODE"})
        Command::doUndefineRedefineCmd(name, false, false);
}
