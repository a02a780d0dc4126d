#include "application/alerts.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/lock_modes.h"
#include "database/ZorvAppInfo.h"
#include "documents/DocumentActivity.h"
#include "documents/DocumentCommands.h"
#include "registry/command_flags.h"
#include "registry/command_iterators.h"
#include "registry/command_registry.h"
#include "registry/ZrPgpManager.h"
#include "requests/DocumentInput.h"
#include "settings/preference_block.h"
#include "throat/CCmdThroat.h"
#include "throat/Command.h"
#include "throat/command_processors.h"
#include "throat/command_state.h"
#include "throat/CommandProcessor.h"
#include "throat/context_menu.h"
#include "throat/lisp_requests.h"
#include "throat/private/completion.h"
#include "variables/system_variables.h"

namespace
{

constexpr int MostDemandLoads = 99; // in one search

bool isExpression(const ZrString& text)
{
    return text.empty() || text[0] == L'!' || text[0] == L'(';
}

// Nearly all are the program's own, whose group comes first.
NamedCommand ownCommand(const FindCommandParams& params)
{
    ZrEdImpCommandStack* const registry = commandRegistry();
    if (!registry || !params.group.empty() || params.requiredFlags & CommandFlag::LispDefined)
        return {};
    CommandGroup* const own = registry->zorvGroup();
    return {registry->findCommandInGroup(params.name.c_str(), own,
                                         params.options & CommandSearchOption::GlobalFirst, false,
                                         params.requiredFlags, params.excludedFlags),
            own};
}

// The groups as they are, then with an alias, a loaded module, a completed name.
class CommandSearch
{
public:
    CommandSearch(const FindCommandParams& params, FindCommandResults& results)
        : m_params(params), m_typed(params.name),
          m_aliasesAllowed(params.options & CommandSearchOption::Aliases), m_results(results)
    {
        // Whoever names a group, or speaks of undefined commands, knows what it wants.
        m_takesUndefined =
            !params.group.empty() || (params.requiredFlags | params.excludedFlags) & CommandFlag::Undefined;
    }

    ZrEdCommand* run()
    {
        do {
            if (const NamedCommand found = bestMatch(); found.command)
                return accept(found);
        } while (resolveAlias() || loadOnDemand() || complete());
        return m_undefined.command ? accept(m_undefined) : nullptr;
    }

private:
    FindCommandParams m_params;
    const ZrString m_typed;
    const bool m_aliasesAllowed;
    FindCommandResults& m_results;
    bool m_takesUndefined;
    int m_loads = 0;
    NamedCommand m_undefined; // the first one met, when there is nothing better

    NamedCommand bestMatch()
    {
        const auto isGood = [this](const NamedCommand& candidate) {
            const bool undefined = candidate.command->commandFlags() & CommandFlag::Undefined;
            return !undefined || m_takesUndefined ||
                   candidate.group->name().compare(CommandGroups::Main) == 0;
        };
        if (const NamedCommand own = ownCommand(m_params); own.command && isGood(own))
            return own;
        for (const NamedCommand& candidate : commandsNamed(m_params, isGood)) {
            if (isGood(candidate))
                return candidate;
            if (!m_undefined.command)
                m_undefined = candidate;
        }
        return {};
    }

    ZrEdCommand* accept(const NamedCommand& found)
    {
        if (!(m_params.options & CommandSearchOption::KeepGroupOrder))
            commandRegistry()->popGroupToTop(found.group);
        m_results.group = found.group;
        return found.command;
    }

    bool take(unsigned option)
    {
        const bool has = m_params.options & option;
        m_params.options &= ~option;
        return has;
    }

    bool resolveAlias()
    {
        if (!take(CommandSearchOption::Aliases) || !Command::pgpalias(m_params.name))
            return false;
        m_results.resolved |= CommandResolved::ByAlias;
        return true;
    }

    bool loadOnDemand()
    {
        if (!(m_params.options & CommandSearchOption::DemandLoad) || m_loads == MostDemandLoads)
            return false;
        CCmdThroat* throat = GetActiveCmdThroat();
        const int result =
            throat ? Command::demandLoadedCmd(m_params.name, *throat, false) : int{ZorvAppInfo::kNotLoaded};
        if (result == ZorvAppInfo::kFailed)
            m_results.resolved |= CommandResolved::NotLoaded;
        if (result != ZorvAppInfo::kLoaded)
            return false;
        ++m_loads;
        m_results.resolved |= CommandResolved::ByDemandLoad;
        return true;
    }

    bool complete()
    {
        if (!take(CommandSearchOption::Complete) || m_results.resolved & CommandResolved::NotLoaded)
            return false;
        m_params.name = m_typed;
        m_results.resolved &= ~CommandResolved::ByAlias;
        if (namesACommand())
            return false;

        ZrEdCommandPrefixFlags prefix;
        const ZrString completed = onlyCompletion(m_params);
        if (parseCommandName(completed.c_str(), prefix, m_params.group, m_params.name) != Zorv::eOk)
            return false;
        m_results.resolved |= CommandResolved::ByCompletion;
        if (m_aliasesAllowed)
            m_params.options |= CommandSearchOption::Aliases;
        return true;
    }

    // A whole name isn't the beginning of another: LINE that is undefined, or can't run here, is not
    // LINETYPE.
    bool namesACommand() const
    {
        FindCommandParams any = m_params;
        any.requiredFlags = any.excludedFlags = 0;
        return !commandsNamed(any).empty();
    }
};

} // namespace

std::vector<NamedCommand> commandsNamed(const FindCommandParams& params,
                                        const std::function<bool(const NamedCommand&)>& endsWith)
{
    std::vector<NamedCommand> found, foundByOther; // by the wanted kind of name, and by the other one
    const bool global = params.options & CommandSearchOption::GlobalFirst;
    ZrEdImpCommandStack* const registry = commandRegistry();
    const ZrString lispName = L"C:" + params.name;

    ZrEdCommandGroupIteratorImp groups(params.group.c_str(), params.requiredFlags, params.excludedFlags);
    for (CommandGroup* group; groups.moveNext(group);) {
        const bool lisp = groups.currentItemIsLispGroup();
        const unsigned required =
            lisp ? params.requiredFlags & ~CommandFlag::Transparent : params.requiredFlags;
        const auto find = [&](bool byGlobalName, std::vector<NamedCommand>& commands) {
            if (ZrEdCommand* const command =
                    registry->findCommandInGroup(lisp ? lispName.c_str() : params.name.c_str(), group,
                                                 byGlobalName, false, required, params.excludedFlags))
                commands.push_back({command, group});
        };
        const bool globalOnly = groups.currentItemIsGlobalOnly();
        const std::size_t before = found.size();
        find(globalOnly || global, found);
        if (endsWith && found.size() > before && endsWith(found.back()))
            return found;
        if (!globalOnly && group->name().compare(CommandGroups::Main) != 0)
            find(!global, foundByOther);
    }
    found.insert(found.end(), foundByOther.begin(), foundByOther.end());
    return found;
}

ZrEdCommand* findCommand(const FindCommandParams& params, FindCommandResults& results)
{
    results = {};
    if (isExpression(params.name) || params.name.size() > MaxCommandName ||
        params.requiredFlags & params.excludedFlags || !commandRegistry())
        return nullptr;
    return CommandSearch(params, results).run();
}

ZrEdCommand* findCommand(const FindCommandParams& params)
{
    FindCommandResults results;
    return findCommand(params, results);
}

// ---- What to search

Zorv::ErrorStatus FindCommandParams::init(const wchar_t* text, bool useCurrentState)
{
    ZrEdCommandPrefixFlags prefix;
    ZrString groupName, commandName;
    if (const auto status = parseCommandName(text, prefix, groupName, commandName); status != Zorv::eOk) {
        clear();
        return status;
    }
    return init(prefix, groupName.c_str(), commandName.c_str(), useCurrentState);
}

Zorv::ErrorStatus FindCommandParams::init(ZrEdCommandPrefixFlags prefix, const wchar_t* groupName,
                                          const wchar_t* commandName, bool useCurrentState)
{
    return useCurrentState ? initUsingCurrentZorvexaState(prefix, groupName, commandName)
                           : initUsingDefaults(prefix, groupName, commandName);
}

Zorv::ErrorStatus FindCommandParams::initUsingDefaults(ZrEdCommandPrefixFlags prefix,
                                                       const wchar_t* groupName, const wchar_t* commandName)
{
    clear();
    name = commandName;
    group = groupName;
    if (isExpression(name))
        return Zorv::eBadArgument;
    if (prefix & CommandPrefix::Global)
        options |= CommandSearchOption::GlobalFirst;
    if (!(prefix & CommandPrefix::BuiltIn))
        excludedFlags |= CommandFlag::Undefined;
    if (prefix & CommandPrefix::Transparent)
        requiredFlags |= CommandFlag::Transparent;
    return Zorv::eOk;
}

Zorv::ErrorStatus FindCommandParams::initUsingCurrentZorvexaState(ZrEdCommandPrefixFlags prefix,
                                                                  const wchar_t* groupName,
                                                                  const wchar_t* commandName)
{
    constexpr int OnInvocation = 0x2;
    CommandProcessor* processor = GetCommandProcessor();
    const DocumentInput* input = documentInput();
    if (!processor || !input) {
        clear();
        return Zorv::eNoDocument;
    }
    if (processor->fromKeyboard() & FromKeyboard::Program)
        prefix &= ~CommandPrefix::BuiltIn;
    if (const auto status = initUsingDefaults(prefix, groupName, commandName); status != Zorv::eOk)
        return status;

    if (prefs().ZRXDemandLoad & OnInvocation && !(processor->fromKeyboard() & FromKeyboard::Quiet))
        options |= CommandSearchOption::DemandLoad;
    const bool byProgram =
        (input->sources & (InputSource::Program | InputSource::ProgramSuspended)) == InputSource::Program;
    if (!activity().scriptAnswers && !byProgram) {
        options |= CommandSearchOption::Aliases;
        if (activity().userAnswers())
            options |= CommandSearchOption::Complete;
    }
    if (zredCommandActive() & 0x20)
        excludedFlags |= CommandFlag::LispDefined;
    return Zorv::eOk;
}

bool Command::pgpalias(ZrString& name)
{
    const ZrPgpManager* aliases = ZrPgpManager::instance();
    const ZrPgpCommandAlias* alias = aliases ? aliases->findCommandAlias(name) : nullptr;
    if (alias)
        name = alias->command;
    return alias;
}

// ---- The name that the loop has read

namespace
{

// A command that can't run inside another is found all the same, and refused with its own message.
ZrEdCommand* findTyped(FindCommandParams params, FindCommandResults& results)
{
    ZrEdCommand* command = findCommand(params, results);
    const bool isKnown = command || results.resolved & CommandResolved::NotLoaded;
    if (!isKnown && params.requiredFlags & CommandFlag::Transparent) {
        params.requiredFlags &= ~CommandFlag::Transparent;
        command = findCommand(params, results);
    }
    return command;
}

bool queueLispCommand(ZrEdCommand* command, const ZrString& name, DocumentCommands& names)
{
    if (GetCommandStack()->depth() == 0) { // else Enter repeats the command that waits
        Command::savecmd();
        names.pendingName = name;
    }
    return GetActiveCmdThroat()->QueueBagCmd(command, L"C:", BCEcho::Shown, true);
}

} // namespace

int getCmdIndexFromCommandNameInTbfr(ZrString& text, ZrEdCommand*& command, ZrString& groupFound,
                                     ZrString& name, bool& handled, bool aliasRetry, bool repeat)
{
    handled = false;
    command = nullptr;
    DocumentCommands* names = documentCommands();
    CommandProcessor* processor = GetCommandProcessor();
    if (!names || !processor || !GetActiveCmdThroat())
        return LookupResult::Nothing;

    text.makeUpper();
    name = text;
    names->pendingName = text.substr(0, MaxCommandName);
    processor->setPreviousCommand(names->previousName);
    processor->setNextCommand(names->pendingName);

    ZrEdCommandPrefixFlags prefix;
    ZrString group, bareName;
    if (parseCommandName(text.c_str(), prefix, group, bareName) != Zorv::eOk)
        return LookupResult::Nothing;
    FindCommandParams params(prefix, group.c_str(), bareName.c_str(), true);
    if (aliasRetry)
        params.options &= ~CommandSearchOption::Aliases;
    FindCommandResults results;
    command = findTyped(params, results);
    handled = results.resolved & CommandResolved::NotLoaded;
    if (!command)
        return LookupResult::Nothing;
    groupFound = results.group->name();

    const bool isLisp = command->commandFlags() & CommandFlag::LispDefined;
    const bool otherName = results.resolved & (CommandResolved::ByAlias | CommandResolved::ByCompletion);
    if (otherName && prefix & CommandPrefix::Transparent)
        processor->setFromKeyboard(processor->fromKeyboard() | FromKeyboard::Program);
    if (!isLisp) {
        Command::record_cmd(command, prefix);
        name = command->localName();
    }
    if (otherName && muttering())
        aprintf(L"%s ", names->pendingName);
    if (isLisp) {
        queueLispCommand(command, stripLispCmdPrefix(command->globalName()), *names);
        return LookupResult::LispQueued;
    }

    const auto status = processor->commandStack().initWillStartItem(command, prefix, group.c_str(), repeat);
    if (status == Zorv::eOk)
        return LookupResult::Prepared;
    command = nullptr;
    handled = status == Zorv::eNotApplicable;
    return LookupResult::Nothing;
}

// ---- Questions

const wchar_t* cmdname(const wchar_t* text, bool local, bool complete)
{
    FindCommandParams params(text, false);
    if (!local)
        params.options |= CommandSearchOption::GlobalFirst;
    if (complete)
        params.options |= CommandSearchOption::Complete;
    params.excludedFlags = CommandFlag::LispDefined;
    const ZrEdCommand* command = findCommand(params);
    return !command ? nullptr : local ? command->globalName() : command->localName();
}

unsigned zrxCurrentCmdFlags()
{
    const CommandStackItem* running = GetCurrentCommand();
    return running && running->isInUse() ? running->flags() : 0;
}

bool zrxModalCmdInProgress()
{
    return (zrxCurrentCmdFlags() & (CommandFlag::ModalModule | CommandFlag::Transparent)) ==
           CommandFlag::ModalModule;
}

ZrAp::DocLockMode Command::getLockModeFromCommandFlags(unsigned flags)
{
    const bool exclusive = flags & CommandFlag::DocumentExclusiveLock;
    if (flags & (CommandFlag::DocumentReadLock | CommandFlag::ApplicationContext))
        return exclusive ? ZrAp::kRead : ZrAp::kNotLocked;
    return exclusive ? ZrAp::kExclusiveWrite : ZrAp::kWrite;
}

void Command::record_cmd(ZrEdCommand* command, ZrEdCommandPrefixFlags prefix)
{
    ZrString name;
    if (prefix & CommandPrefix::Transparent)
        name += L'\'';
    if (prefix & CommandPrefix::BuiltIn)
        name += L'.';
    documentCommands()->pendingName = ZrString(name + command->localName()).substr(0, MaxCommandName);
}

void Command::savecmd()
{
    DocumentCommands* commands = documentCommands();
    if (GetDocGlobals()->programInput() || !commands->recordsNames)
        return;
    const ZrString& pending = commands->pendingName;
    commands->isNotDefault = false;
    commands->nameBefore = commands->previousName;
    if (!std::exchange(commands->keepPreviousName, false))
        commands->previousName = pending.starts_with(L"+") ? pending.substr(1) : pending;
    if (commands->multiple == MultipleCommand::WaitsForName)
        commands->multiple = MultipleCommand::Repeats;
    GetDocGlobals()->part<ZrApContextMenuController>().AddCommandToMRU(commands->previousName);
}
