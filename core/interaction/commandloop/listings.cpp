/*
 * Prints on the command line what the program has registered: modules, command groups, commands,
 * classes, objects and services. Most lists hold a Paged for as long as they run, so that the
 * throat stops after each page. The functions at the top filter and print parts of a list, and the
 * public ones fetch the registry, walk over it and add headings and closing lines.
 */
#include "commandloop/listings.h"

#include "application/say.h"
#include "commandloop/message_names.h"
#include "registry/command_flags.h"
#include "registry/command_registry.h"
#include "registry/what_commands_do.h"
#include "registry/ZrEdCommand.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "runtime/ZrRxDictionary.h"
#include "throat/CCmdThroat.h"

namespace
{

// Long lists stop after a page until the user has read it.
class Paged
{
public:
    Paged() : m_throat(GetActiveCmdThroat())
    {
        // Paging is on while this object lives. The throat is remembered, so that the destructor
        // resets the same one even if another has become active meanwhile.
        if (m_throat)
            m_throat->more(20);
    }
    ~Paged()
    {
        if (m_throat)
            m_throat->more(0);
    }
    // A copy would switch paging off when it is destroyed, while the list is still running.
    Paged(const Paged&) = delete;
    Paged& operator=(const Paged&) = delete;

private:
    CCmdThroat* m_throat;
};

// Commands that only set a variable would hide all others.
bool isListed(const CommandGroup& group)
{
    return group.name() != CommandGroups::SystemVariables;
}

// A pattern is tried on the bare name and then on the name with its group. In a group TOOLS, the
// command LINE is found by "L*" as well as by "TOOLS.L*". An empty pattern fits all names.
bool matches(const ZrString& pattern, const CommandGroup& group, const ZrString& name)
{
    return pattern.empty() || pattern == L"*" || zrutWcMatchEx(name, pattern, true) ||
           zrutWcMatchEx(group.name() + L"." + name, pattern, true);
}

void listCommandsOf(const CommandGroup& group, const ZrString& pattern)
{
    bool hasHeading = false;
    for (const auto& [name, command] : group.names(true)) {
        if (!matches(pattern, group, name))
            continue;
        // The exchange is false just once, so the heading appears before the first match and a
        // group without a match prints nothing.
        if (!std::exchange(hasHeading, true))
            say(Message::ListedGroup, group.name());
        zrutPrintf(L"    %s, %s\n", command->globalName(), command->localName());
    }
    if (hasHeading)
        zrutPrintf(L"\n");
}

// A null dictionary gives no iterator, and the loop then prints nothing.
void listKeysOf(const ZrRxDictionary* dictionary)
{
    const std::unique_ptr<ZrRxDictionaryIterator> entries(dictionary ? dictionary->newIterator() : nullptr);
    for (; entries && !entries->done(); entries->next())
        zrutPrintf(L"    %s\n", entries->key());
}

using Children = std::multimap<const ZrRxClass*, const ZrRxClass*>;

// Prints a subtree depth first: each child comes directly before its own children. The map is
// keyed by parent, so a class without children has an empty range, and the recursion ends there.
void listClassesBelow(const ZrRxClass* parent, const Children& children, int level)
{
    const auto [first, last] = children.equal_range(parent);
    for (auto child = first; child != last; ++child) {
        printNodeOn(child->second, static_cast<unsigned>(level));
        listClassesBelow(child->second, children, level + 1);
    }
}

} // namespace

void zredListLoadedModules()
{
    const Paged paged;
    say(Message::ListedModules);
    bool any = false;
    for (const ZrRxGenHand* module : zr::registered<ZrRxImpDynamicLinker>(L"DynamicLinker")->modules())
        if (module->isLoaded()) {
            say(module->knowsSeveralDrawings ? Message::ModuleKnowsDrawings : Message::ModuleKnowsOneDrawing,
                module->logicalName());
            any = true;
        }
    say(any ? Message::EndOfModules : Message::NoModules);
}

void zredListRegisteredCmdGroups()
{
    bool any = false;
    if (const ZrEdImpCommandStack* registry = commandRegistry())
        for (const auto& group : registry->getCommandGroups())
            if (isListed(*group)) {
                zrutPrintf(L"\n %ls", group->name());
                any = true;
            }
    say(any ? Message::EndOfList : Message::NothingListed);
}

// Prints the described commands under their purposes, then the others. The second part leaves out
// the Main and VectorStream groups and the one for system variables.
void listCommandsByPurpose()
{
    const Paged paged;
    for (const CommandsForPurpose& purpose : commandsByPurpose()) {
        zrutPrintf(L"\n%s\n", purpose.title);
        for (const DescribedCommand& each : purpose.commands)
            zrutPrintf(L"    %-18s%s\n", each.name, each.does);
    }
    bool any = false;
    for (const auto& group : commandRegistry()->getCommandGroups()) {
        if (group->name() == CommandGroups::Main || group->name() == CommandGroups::VectorStream ||
            !isListed(*group))
            continue;
        for (const auto& [name, command] : group->names(true)) { // of list programs and modules
            // Commands of Lisp programs carry the prefix "C:", which is cut off for printing:
            // "C:FOO" is shown as "FOO".
            const bool isProgramCommand = name.starts_with(L"C:");
            if (!isProgramCommand && (command->commandFlags() & CommandFlag::LispDefined))
                continue; // a function that only programs call
            if (!std::exchange(any, true))
                say(Message::OtherCommands);
            zrutPrintf(L"    %s\n", isProgramCommand ? name.substr(2) : name);
        }
    }
}

void zredListRegisteredCmds(const wchar_t* pattern)
{
    const Paged paged;
    say(Message::ListedCommands);
    bool any = false;
    if (const ZrEdImpCommandStack* registry = commandRegistry())
        for (const auto& group : registry->getCommandGroups())
            if (isListed(*group)) {
                listCommandsOf(*group, pattern);
                any = true;
            }
    say(any ? Message::EndOfList : Message::NothingListed);
}

void printNodeOn(const ZrRxClass* aClass, unsigned depth)
{
    // Four spaces for each level, so a class at depth 2 starts after eight.
    zrutPrintf(L"%s%s\n", ZrString(4 * depth, L' '), aClass->name());
}

void zredListRegisteredClasses()
{
    const Paged paged;
    // The dictionary is flat and classes know only their parent, so the relation is turned round
    // first. Siblings keep the order in which the dictionary gives them.
    Children children;
    const std::unique_ptr<ZrRxDictionaryIterator> classes(
        zr::registered<ZrRxDictionary>(L"ClassDictionary")->newIterator());
    for (; !classes->done(); classes->next())
        if (const ZrRxClass* aClass = ZrRxClass::cast(classes->object()))
            children.emplace(aClass->myParent(), aClass);
    zrutPrintf(L"\nClass Hierarchy for:  '%s'\n\n", ZrRxObject::desc()->name());
    // The root is printed here because listClassesBelow prints only what lies under its argument.
    // A class whose parents don't lead up to ZrRxObject isn't reached.
    printNodeOn(ZrRxObject::desc(), 0);
    listClassesBelow(ZrRxObject::desc(), children, 1);
    zrutPrintf(L"\nEnd of List\n");
}

void zredListRegisteredObjects()
{
    const Paged paged;
    say(Message::ListedObjects);
    listKeysOf(zrrxSysRegistry());
    say(Message::EndOfObjects);
}

void zredListRegisteredServices()
{
    const Paged paged;
    say(Message::ListedServices);
    listKeysOf(zr::registered<ZrRxDictionary>(L"ServiceDictionary"));
    say(Message::EndOfServices);
}
