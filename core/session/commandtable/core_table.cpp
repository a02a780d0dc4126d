#include "commandtable/core_table.h"
#include "application/messages.h"
#include "application/ZrRegenGlobals.h"
#include "commandloop/Command.h"
#include "commandloop/command_registry.h"
#include "commandloop/CommandProcessor.h"
#include "variables/system_variables.h"

#define ZR_COMMAND(name, localName, entry, leaveOut, flags) void entry();
#include "commandtable/command_rows.inc"
#undef ZR_COMMAND

namespace
{

using namespace CommandFlag;

constexpr unsigned SetvarMessage = 52814;

// Processes that may not touch other files can't insert or reference them by name.
bool isSandboxed()
{
    return false;
}

constexpr CoreCommand coreCommands[] = {
#define ZR_COMMAND(name, localName, entry, leaveOut, flags) {name, localName, entry, leaveOut, flags},
#include "commandtable/command_rows.inc"
#undef ZR_COMMAND
};

// Typing the name of a variable sets it. "*" marks variables that lists leave out.
std::vector<ZrString> commandNamesOf(const ZrString& variable)
{
    if (variable.compareNoCase(L"*_VERNUM") == 0)
        return {variable, variable.substr(1)};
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
    const unsigned flags = findCoreCommand(SetvarMessage)->flags | CoreTable | BuiltIn;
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

const CoreCommand* findCoreCommand(unsigned localNameMessage)
{
    const auto row =
        std::find_if(std::begin(coreCommands), std::end(coreCommands),
                     [=](const CoreCommand& c) { return c.localNameMessage == localNameMessage; });
    return row == std::end(coreCommands) ? nullptr : row;
}

Zorv::ErrorStatus addCoreCommand(const CoreCommand& row)
{
    ZrEdImpCommandStack* registry = commandRegistry();
    if (!registry)
        return Zorv::eNull;
    const ZrString localName =
        row.localNameMessage ? rcCoreMsg(row.localNameMessage, row.name) : ZrString(row.name);
    return registry->addCommand(registry->zorvGroup(), row.name, localName, row.flags | CoreTable | BuiltIn,
                                row.entry, nullptr, -1, *zredGetCoreResourceInstance(), nullptr);
}

void initCoreCommandsCanvasUI()
{
    ZrEdImpCommandStack* registry = commandRegistry();
    if (!registry)
        return;
    for (const CoreCommand& row : coreCommands)
        if (!row.leaveOut || !row.leaveOut())
            addCoreCommand(row);
    addVariableCommands(*registry);
}

bool zrediNewSetVar(const wchar_t* name)
{
    ZrEdImpCommandStack* registry = commandRegistry();
    const ZrString given(name);
    const auto start = given.find_first_not_of(L"*");
    return registry && start != ZrString::npos &&
           addVariableCommand(*registry, given.substr(start),
                              findCoreCommand(SetvarMessage)->flags | CoreTable | BuiltIn | MainModule);
}
