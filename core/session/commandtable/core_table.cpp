/*
 * Fills the command registry from two sources: the rows of coreCommands(), and the list of system
 * variables, whose names become commands that run SETVAR. initCoreCommandsCanvasUI adds the rows
 * first and the variables after them, then hides the deprecated variables, as only a registered
 * name can be hidden. Two more commands come and go with counters kept in waitingDrops(), so they
 * exist only while at least one use is open. Without a registry nothing is added.
 */
#include "commandtable/core_table.h"

#include "application/messages.h"
#include "application/ZrRegenGlobals.h"
#include "blocks/waiting_drops.h"
#include "commandtable/core_commands.h"
#include "registry/command_flags.h"
#include "registry/command_registry.h"
#include "throat/Command.h"
#include "throat/CommandProcessor.h"
#include "variables/system_variables.h"

namespace
{

using namespace CommandFlag;

// Typing the name of a variable sets it. "*" marks variables that lists leave out.
std::vector<ZrString> commandNamesOf(const ZrString& variable)
{
    if (variable.compareNoCase(L"*_VERNUM") == 0)
        return {variable, variable.substr(1)};
    // The star stays in such a name, so "*_ABC" can only be typed with it, while "*ABC" becomes
    // "ABC" below. A name of stars alone gives no command.
    if (variable.starts_with(L"*_") && variable.size() >= 3)
        return {variable};
    const auto start = variable.find_first_not_of(L"*");
    return start == ZrString::npos ? std::vector<ZrString>() : std::vector<ZrString>{variable.substr(start)};
}

bool addVariableCommand(ZrEdImpCommandStack& registry, ZrString name, unsigned flags)
{
    name.makeUpper(); // as typed names arrive; some variables have small letters
    return registry.addCommand(registry.setvarGroup(), name, name, flags, ccSETVAR, nullptr, -1, {},
                               nullptr) == Zorv::eOk;
}

void addVariableCommands(ZrEdImpCommandStack& registry)
{
    // The table must have a SETVAR row: its flags are read without a test for null.
    const unsigned flags = findCoreCommand(L"SETVAR")->flags | CoreTable | BuiltIn;
    ZrStringArray names, deprecated;
    zrediGetSysvarList(L"`**,*", names, deprecated);
    for (const auto* list : {&names, &deprecated})
        for (const ZrString& variable : *list)
            for (const ZrString& name : commandNamesOf(variable))
                addVariableCommand(registry, name, flags);
    for (const ZrString& name : deprecated)
        Command::doUndefineRedefineCmd(name, false, false);
}

} // namespace

const CoreCommand* findCoreCommand(std::wstring_view name)
{
    const auto commands = coreCommands();
    // Compares the text and not the pointers, with case: "setvar" doesn't find a row named
    // "SETVAR".
    const auto row = std::ranges::find(commands, name, &CoreCommand::name);
    return row == commands.end() ? nullptr : &*row;
}

Zorv::ErrorStatus addCoreCommand(const CoreCommand& row)
{
    ZrEdImpCommandStack* registry = commandRegistry();
    if (!registry)
        return Zorv::eNull;
    ZrString localName = row.name;
    // The key is built from the global name, as in "Command.SETVAR". localName holds that name
    // beforehand.
    zredGetCoreResourceInstance()->tryLoadText(L"Command." + localName, localName);
    return registry->addCommand(registry->zorvGroup(), row.name, localName, row.flags | CoreTable | BuiltIn,
                                row.routine, nullptr, -1, *zredGetCoreResourceInstance(), nullptr);
}

void initCoreCommandsCanvasUI()
{
    ZrEdImpCommandStack* registry = commandRegistry();
    if (!registry)
        return;
    for (const CoreCommand& row : coreCommands())
        addCoreCommand(row);
    addVariableCommands(*registry);
}

bool zrediNewSetVar(const wchar_t* name)
{
    ZrEdImpCommandStack* registry = commandRegistry();
    const ZrString given(name);
    const auto start = given.find_first_not_of(L"*");
    // The tests stand before the call because it dereferences registry and cuts at start. Here all
    // leading stars go, even those before "_": "*_ABC" is added as "_ABC". A name without any
    // other character gives false.
    return registry && start != ZrString::npos &&
           addVariableCommand(*registry, given.substr(start),
                              findCoreCommand(L"SETVAR")->flags | CoreTable | BuiltIn | MainModule);
}

// ---- Commands that exist only while something is dragged in

namespace
{

constexpr const wchar_t* DragInsertNames[] = {L"DRGINSERT", L"XDRGINSERT"};

int& dragInsertUses(int kind)
{
    return kind == 0 ? waitingDrops().blocks : waitingDrops().references;
}

bool isDragInsert(int kind)
{
    return kind == 0 || kind == 1;
}

} // namespace

void unzap_drginsert(int kind)
{
    // Counts each use but adds the command only on the step from 0 to 1. After two calls the count
    // is 2, and only the second zap_drginsert removes the command.
    if (isDragInsert(kind) && dragInsertUses(kind)++ == 0)
        addCoreCommand(*findCoreCommand(DragInsertNames[kind]));
}

void zap_drginsert(int kind)
{
    // The test for 0 comes before the decrement, so a surplus call can't make the count negative
    // and spoil the next step from 0 to 1.
    if (!isDragInsert(kind) || dragInsertUses(kind) == 0 || --dragInsertUses(kind) > 0)
        return;
    if (ZrEdImpCommandStack* registry = commandRegistry())
        registry->removeCmd(CommandGroups::Main, DragInsertNames[kind]);
}
