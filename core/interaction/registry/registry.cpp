/*
 * Keeps commands in groups, finds them by typed name and tells listeners what happens to them. A
 * group maps global and local names to the same objects and owns them through the global map. The
 * order of the groups is shared state: adding, removing or looking up a command brings its group
 * to the front, where the next lookup begins. Removal takes a command out of the maps, announces
 * it and only then deletes it, and its destructor empties the weak references that iterators hold.
 * The editor's registry is reached through one pointer, null until it is set.
 */
#include "runtime/registry.h"

#include "base/command_prefix.h"
#include "registry/application_entry.h"
#include "registry/command_flags.h"
#include "registry/command_iterators.h"
#include "registry/command_names.h"
#include "registry/command_registry.h"
#include "registry/ZrEdCommandReactor.h"
#include "runtime/ZrRxDictionary.h"
#include "settings/preferences.h"

ZR_RX_CLASS(ZrEdCommand, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrEdCommandStack, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrEdImpCommand, L"ZrEdCommand", nullptr)
ZR_RX_CLASS(ZrEdImpCommandStack, L"ZrEdCommandStack", zrrxInstantiateClass<ZrEdImpCommandStack>)

namespace
{

bool isEmpty(const wchar_t* text)
{
    return !text || !*text;
}

ZrString inCapitals(const wchar_t* text)
{
    ZrString result(text);
    result.makeUpper();
    return result;
}

ZrString withoutPrefixes(const ZrString& name)
{
    bool global, transparent, builtIn;
    return eat_prefix(global, transparent, builtIn, name.c_str());
}

bool isLispExpression(const wchar_t* text)
{
    return *text == L'!' || *text == L'(';
}

// The required flags must all be there, while a single excluded one is enough to fail: flags 5
// pass with 1 required and 2 excluded, but not with 4 excluded.
bool flagsPass(unsigned flags, unsigned required, unsigned excluded)
{
    return (flags & required) == required && (flags & excluded) == 0;
}

unsigned usualVersion(const ZrString& name)
{
    constexpr struct {
        const wchar_t* name;
        unsigned version;
    } versions[] = {
#define ZR_COMMAND_VERSION(name, version) {name, version},
#include "registry/command_versions.inc"
#undef ZR_COMMAND_VERSION
    };
    // Names are compared exactly, so they must be in capitals as addCommand stores them. A command
    // without a row has version 1.
    for (const auto& row : versions)
        if (name == row.name)
            return row.version;
    return 1;
}

// Finds a command by the beginning of its name, provided that only one fits. With LINE and LIST in
// the group, "LIN" gives LINE and "LI" gives null because both fit.
ZrEdCommand* onlyCommandThatBeginsWith(const CommandGroup::Names& names, const ZrString& beginning)
{
    ZrEdCommand* found = nullptr;
    for (auto i = names.lower_bound(beginning); i != names.end(); ++i) {
        // A full name wins even if longer ones begin with it: "LINE" is found beside "LINETYPE".
        // lower_bound reaches the full name first, so this is settled before a second match can
        // spoil it.
        if (i->first.compare(beginning) == 0)
            return i->second;
        // The names are sorted, so those with the same beginning stand together and the first that
        // differs ends the search.
        if (ZrString(i->first.substr(0, beginning.size())).compare(beginning) != 0)
            break;
        if (found)
            return nullptr;
        found = i->second;
    }
    return found;
}

} // namespace

// The reference holds a shared cell with the command's address, not the command. It keeps no
// command alive; a null command gets no cell at all.
ZrEdCommandReference::ZrEdCommandReference(ZrEdCommand* command)
    : m_cell(command ? std::make_shared<ZrEdCommand*>(command) : nullptr)
{
}

void ZrEdCommandReference::commandIsGone()
{
    // Emptying the cell, not dropping it, is what lets the other holders of the same cell see that
    // the command went.
    if (m_cell)
        *m_cell = nullptr;
}

// ---- One command

unsigned char ZrEdCommand::defaultCommandVersion() const
{
    // The base class has no version of its own: it asks the implementation, and a command of
    // another kind counts as version 1.
    const auto* own = ZrEdImpCommand::cast(this);
    return own ? own->defaultCommandVersion() : 1;
}

void ZrEdCommand::addReactor(ZrEdCommandReactor* reactor)
{
    if (auto* own = ZrEdImpCommand::cast(this))
        own->addReactor(reactor);
}

void ZrEdCommand::removeReactor(ZrEdCommandReactor* reactor)
{
    if (auto* own = ZrEdImpCommand::cast(this))
        own->removeReactor(reactor);
}

ZrEdImpCommand::ZrEdImpCommand(CommandFunction function, unsigned flags)
    : ZrEdImpCommand(function, flags, {}, {}, nullptr, -1, {})
{
}

ZrEdImpCommand::ZrEdImpCommand(CommandFunction function, unsigned flags, ZrString globalName,
                               ZrString localName, ZrEdUIContext* context, int functionCode,
                               const ZrRxResourceInstance& resources)
    : m_function(function), m_flags(flags), m_globalName(std::move(globalName)),
      m_localName(std::move(localName)), m_context(context), m_resources(resources), m_application(getGApp()),
      m_functionCode(functionCode), m_self(this)
{
    // Commands flagged for the main module, and those made while getGApp() gives nothing, belong
    // to the core application.
    if (!m_application || flags & CommandFlag::MainModule)
        m_application = coreApplication();
}

constinit Notice<const ZrEdCommand*> commandGoes;

ZrEdImpCommand::~ZrEdImpCommand()
{
    ZrEdCommandEventArgs arguments{ZrString()};
    // Reactors hear of the end while the members still exist. Only after that is the weak
    // reference emptied, and commandGoes comes last, when iterators already pass over this
    // command.
    m_reactors.notify2(&ZrEdCommandReactor::goodbye, this, &arguments);
    m_self.commandIsGone();
    commandGoes.tell(this);
}

void ZrEdImpCommand::commandUndef(bool undefine)
{
    // Only this one bit changes. The command stays in its group, and lookups that exclude
    // Undefined no longer find it.
    m_flags = undefine ? m_flags | CommandFlag::Undefined : m_flags & ~CommandFlag::Undefined;
}

unsigned char ZrEdImpCommand::defaultCommandVersion() const
{
    // A negative value means "not read yet", so the profile is asked once, on first use. The mask
    // keeps the result between 0 and 255, which also keeps it from looking unread: 257 becomes 1.
    if (m_defaultVersion < 0)
        m_defaultVersion = GetRegistryProfileInt(L"Commands\\" + m_globalName, L"DefaultVersion",
                                                 usualVersion(m_globalName), false) &
                           0xFF;
    return static_cast<unsigned char>(m_defaultVersion);
}

void ZrEdImpCommand::notifyCommandWillStart(ZrEdCommandEventArgs* arguments)
{
    m_reactors.notify2(&ZrEdCommandReactor::commandWillStart, this, arguments);
}

void ZrEdImpCommand::notifyCommandEnded(ZrEdCommandEventArgs* arguments)
{
    m_reactors.notify2(&ZrEdCommandReactor::commandEnded, this, arguments);
}

void ZrEdImpCommand::notifyOnCommandKeyword(ZrEdCommandKeywordEventArgs* arguments)
{
    m_reactors.notify([this, arguments](ZrEdCommandReactor* reactor) {
        // Keywords are known only to the second kind of reactor, so older ones on the same list
        // are passed over.
        if (auto* listener = ZrEdCommandReactor2::cast(reactor))
            listener->onCommandKeyword(this, arguments);
    });
}

// ---- Groups

bool CommandGroup::isLisp() const
{
    // The prefix must stand at the very start; a name that has it further on is not a Lisp group.
    return m_name.find(CommandGroups::LispPrefix) == 0;
}

ZrEdCommand* CommandGroup::find(const ZrString& name, bool global) const
{
    const auto found = names(global).find(name);
    return found == names(global).end() ? nullptr : found->second;
}

CommandGroup* ZrEdImpCommandStack::findGroup(const wchar_t* name) const
{
    if (isEmpty(name))
        return nullptr;
    for (const auto& group : m_groups)
        if (group->name().compareNoCase(name) == 0) // typed names arrive in capitals
            return group.get();
    return nullptr;
}

CommandGroup* ZrEdImpCommandStack::getOrAddGroup(const wchar_t* name)
{
    if (CommandGroup* group = findGroup(name))
        return group;
    // A null or empty name also comes here, since findGroup finds nothing for it, and must not
    // make a group.
    if (isEmpty(name))
        return nullptr;
    // A new group goes to the front, so its commands are found before those of the same name in
    // older groups.
    m_groups.insert(m_groups.begin(), std::make_unique<CommandGroup>(name));
    return m_groups.front().get();
}

bool ZrEdImpCommandStack::isInternalGroup(const CommandGroup* group)
{
    // Matched by name, without regard to case, so it holds for whichever group bears one of these
    // names.
    const wchar_t* const names[] = {CommandGroups::Main, CommandGroups::VectorStream, CommandGroups::Shell,
                                    CommandGroups::SystemVariables};
    return std::any_of(std::begin(names), std::end(names),
                       [group](const wchar_t* name) { return group->name().compareNoCase(name) == 0; });
}

Zorv::ErrorStatus ZrEdImpCommandStack::getCommandGroupNames(std::vector<ZrString>& names) const
{
    names.clear();
    for (const auto& group : m_groups)
        names.push_back(group->name());
    return names.empty() ? Zorv::eNoGroups : Zorv::eOk;
}

void ZrEdImpCommandStack::popGroupToTop(const CommandGroup* group)
{
    const auto place =
        std::find_if(m_groups.begin(), m_groups.end(), [group](auto& g) { return g.get() == group; });
    // Rotating moves one group and keeps the others in their order: from A, B, C, bringing up C
    // gives C, A, B. A group that is not in the list changes nothing.
    if (place != m_groups.end())
        std::rotate(m_groups.begin(), place, place + 1);
}

Zorv::ErrorStatus ZrEdImpCommandStack::popGroupToTop(const wchar_t* groupName)
{
    const CommandGroup* group = findGroup(groupName);
    if (!group)
        return Zorv::eKeyNotFound;
    popGroupToTop(group);
    return Zorv::eOk;
}

// ---- Adding

Zorv::ErrorStatus ZrEdCommandStack::addCommand(const wchar_t* groupName, const wchar_t* globalName,
                                               const wchar_t* localName, unsigned flags,
                                               CommandFunction function, ZrEdCommand** out)
{
    return addCommand(groupName, globalName, localName, flags, function, nullptr, -1, ZrRxResourceInstance(),
                      out);
}

Zorv::ErrorStatus ZrEdImpCommandStack::addCommand(const wchar_t* groupName, const wchar_t* globalName,
                                                  const wchar_t* localName, unsigned flags,
                                                  CommandFunction function, ZrEdUIContext* context,
                                                  int functionCode, const ZrRxResourceInstance& resources,
                                                  ZrEdCommand** out)
{
    if (out)
        *out = nullptr;
    if (isEmpty(groupName) || isEmpty(globalName) || isEmpty(localName))
        return Zorv::eBadArgument;

    // Names are stored in capitals because lookups turn the typed text into capitals before they
    // compare.
    ZrString global = inCapitals(globalName);
    ZrString local = inCapitals(localName);
    // The length is checked with the prefixes still on, so they count towards the limit.
    if (global.size() > MaxCommandName || local.size() > MaxCommandName)
        return Zorv::eBadArgument;
    // Names defined by Lisp keep their prefix characters as part of the name. This is why
    // removeCmd tries a name as given before it strips it.
    if (!(flags & CommandFlag::LispDefined)) {
        global = withoutPrefixes(global);
        local = withoutPrefixes(local);
    }
    // Stripping may leave nothing of a name that was not empty before, so this is checked a second
    // time.
    if (global.empty() || local.empty())
        return Zorv::eBadArgument;

    // The group is made only after the names have passed, so a refused name leaves no empty group
    // behind.
    CommandGroup* group = getOrAddGroup(groupName);
    popGroupToTop(group);
    return addCommand(group, global.c_str(), local.c_str(), flags, function, context, functionCode, resources,
                      out);
}

Zorv::ErrorStatus ZrEdImpCommandStack::addCommand(CommandGroup* group, const wchar_t* globalName,
                                                  const wchar_t* localName, unsigned flags,
                                                  CommandFunction function, ZrEdUIContext* context,
                                                  int functionCode, const ZrRxResourceInstance& resources,
                                                  ZrEdCommand** out)
{
    if (out)
        *out = nullptr;
    if (!group || isEmpty(globalName) || isEmpty(localName))
        return Zorv::eBadArgument;

    // A command in one map only would belong to nobody.
    ZrEdCommand* taken = group->find(globalName, true);
    if (!taken)
        taken = group->find(localName, false);
    // Either name being taken refuses the command. The caller gets the one that is there, together
    // with eKeyExists, and must not take it for a new one.
    if (taken) {
        if (out)
            *out = taken;
        return Zorv::eKeyExists;
    }

    auto* command =
        new ZrEdImpCommand(function, flags, globalName, localName, context, functionCode, resources);
    // Both maps point to the same object. Removal deletes it through m_global, and the entry in
    // m_local must go with it.
    group->m_global[globalName] = command;
    group->m_local[localName] = command;
    if (out)
        *out = command;
    // Listeners are told last, so they can already find the command by either name.
    ZrEdCommandEventArgs arguments(group->name());
    m_reactors.notify2(&ZrEdCommandStackReactor::commandAdded, command, &arguments);
    return Zorv::eOk;
}

// ---- Finding

ZrEdCommand* ZrEdCommandStack::lookupCmd(const wchar_t* name, bool global, bool allGroups, bool skipUndefined)
{
    return lookupCmd2(name, global, allGroups, skipUndefined ? CommandFlag::Undefined : 0, false);
}

ZrEdCommand* ZrEdImpCommandStack::lookupCmd2(const wchar_t* text, bool global, bool allGroups,
                                             unsigned excludedFlags, bool prefixMatch)
{
    if (isEmpty(text) || isLispExpression(text))
        return nullptr;

    ZrString name = inCapitals(text);
    // A group may be named before the command: "DRAW.LINE" brings DRAW to the front and goes on
    // with "LINE". The search starts at 1, so a point at the very beginning belongs to the name.
    // An unknown group ends the lookup.
    if (const auto point = name.find(L'.', 1); point != ZrString::npos) {
        if (popGroupToTop(ZrString(name.substr(0, point)).c_str()) != Zorv::eOk)
            return nullptr;
        name = name.substr(point + 1);
    }
    // Names that begin with a point are refused, apart from these two.
    if (name.find(L'.') == 0 && name.compare(L".ZORVSTATUS") != 0 && name.compare(L".SYSSTATUS") != 0)
        return nullptr;

    // The front group is searched first, and it is the only one unless allGroups is set. A group
    // named in the text was just brought there, yet with allGroups the others still follow if it
    // has no match.
    for (const auto& group : m_groups) {
        if (ZrEdCommand* command =
                findCommandInGroup(name.c_str(), group.get(), global, prefixMatch, 0, excludedFlags)) {
            // Moving the group shifts what the loop's reference stands for, so the loop must end
            // right here.
            popGroupToTop(group.get());
            return command;
        }
        if (!allGroups)
            break;
    }
    return nullptr;
}

ZrEdCommand* ZrEdImpCommandStack::findCommandInGroup(const wchar_t* name, const CommandGroup* group,
                                                     bool global, bool prefixMatch, unsigned requiredFlags,
                                                     unsigned excludedFlags) const
{
    // A flag that is both required and excluded can fit no command, so there is no need to search.
    if (isEmpty(name) || !group || requiredFlags & excludedFlags)
        return nullptr;
    ZrEdCommand* command =
        prefixMatch ? onlyCommandThatBeginsWith(group->names(global), name) : group->find(name, global);
    // The flags are tested after the name is settled. An excluded command therefore still makes a
    // beginning ambiguous for the others.
    return command && flagsPass(command->commandFlags(), requiredFlags, excludedFlags) ? command : nullptr;
}

Zorv::ErrorStatus ZrEdImpCommandStack::findCommandInAllGroups(std::vector<ZrEdCommand*>& found,
                                                              const wchar_t* text, bool global,
                                                              unsigned requiredFlags, unsigned excludedFlags)
{
    found.clear();
    ZrEdCommandPrefixFlags prefix;
    ZrString groupName, name;
    if (const auto status = parseCommandName(text, prefix, groupName, name); status != Zorv::eOk)
        return status;

    // Unlike lookupCmd2, this loop brings no group to the front. A group gives one command at
    // most, so the result follows the order of the group walk.
    ZrEdCommandGroupIteratorImp groups(nullptr, requiredFlags, excludedFlags);
    for (CommandGroup* group; groups.moveNext(group);)
        if (ZrEdCommand* command =
                findCommandInGroup(name.c_str(), group, global, false, requiredFlags, excludedFlags))
            found.push_back(command);
    return found.empty() ? Zorv::eKeyNotFound : Zorv::eOk;
}

// ---- Removing. Listeners may remove more, so the registry has forgotten the command before they hear of it.

Zorv::ErrorStatus ZrEdImpCommandStack::removeCmd(const wchar_t* groupName, const wchar_t* commandName)
{
    CommandGroup* group = findGroup(groupName);
    if (!group)
        return Zorv::eKeyNotFound;
    if (!commandName)
        return Zorv::eBadArgument;
    // The group comes to the front even if the command is then not found in it.
    popGroupToTop(group);

    const ZrString name = inCapitals(commandName);
    if (removeFrom(group, name) == Zorv::eOk)
        return Zorv::eOk;
    const ZrString bare = withoutPrefixes(name);
    return bare.empty() ? Zorv::eBadArgument : removeFrom(group, bare);
}

Zorv::ErrorStatus ZrEdImpCommandStack::removeFrom(CommandGroup* group, const ZrString& name)
{
    const auto place = group->m_global.find(name);
    if (place == group->m_global.end())
        return Zorv::eKeyNotFound;

    // Takes over the command until the end of this method, so it is still alive when its removal
    // is announced and is deleted right after, whatever listeners do to the maps.
    const std::unique_ptr<ZrEdCommand> command(place->second);
    group->m_global.erase(place);
    // Local entries are found by the command, not by the name, since the local name may differ
    // from the global one.
    std::erase_if(group->m_local, [&command](const auto& entry) { return entry.second == command.get(); });
    // The name is copied because takeOut below destroys an emptied group, and the announcement
    // still needs it.
    const ZrString groupName = group->name();
    if (group->m_global.empty())
        takeOut(group);
    announceRemoval(groupName, command.get());
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrEdImpCommandStack::removeGroup(const wchar_t* groupName)
{
    const CommandGroup* group = findGroup(groupName);
    if (!group)
        return Zorv::eKeyNotFound;
    // The group returned by takeOut lives until this statement ends, long enough to give its name
    // to each announcement.
    deleteCommands(*takeOut(group));
    return Zorv::eOk;
}

// Hands the group over to the caller; dropping the result destroys it. The group must be in the
// list, since the place found is used without a check.
std::unique_ptr<CommandGroup> ZrEdImpCommandStack::takeOut(const CommandGroup* group)
{
    const auto place =
        std::find_if(m_groups.begin(), m_groups.end(), [group](auto& g) { return g.get() == group; });
    std::unique_ptr<CommandGroup> taken = std::move(*place);
    m_groups.erase(place);
    return taken;
}

void ZrEdImpCommandStack::deleteCommands(CommandGroup& group)
{
    // The map is emptied before the first command is announced, so the loop runs over its own
    // copy, and what listeners do to the group cannot disturb it. Each command is deleted at the
    // end of its turn.
    for (const auto& [name, command] : std::exchange(group.m_global, {})) {
        const std::unique_ptr<ZrEdCommand> owner(command);
        announceRemoval(group.name(), command);
    }
}

void ZrEdImpCommandStack::announceRemoval(const ZrString& groupName, ZrEdCommand* command)
{
    ZrEdCommandEventArgs arguments(groupName);
    m_reactors.notify2(&ZrEdCommandStackReactor::commandRemoved, command, &arguments);
}

// ---- The registry itself

ZrEdImpCommandStack::ZrEdImpCommandStack() = default;

ZrEdImpCommandStack::~ZrEdImpCommandStack()
{
    // Begins anew at the front each time, because listeners may remove further groups while one is
    // being deleted.
    while (!m_groups.empty())
        deleteCommands(*takeOut(m_groups.front().get()));
}

std::unique_ptr<ZrEdCommandIterator> ZrEdImpCommandStack::iterator()
{
    return std::make_unique<ZrEdImpCommandIterator>(*this);
}

void ZrEdImpCommandStack::notifyCommandWillStart(ZrEdCommand* command, ZrEdCommandEventArgs* arguments)
{
    m_reactors.notify2(&ZrEdCommandStackReactor::commandWillStart, command, arguments);
}

void ZrEdImpCommandStack::notifyCommandEnded(ZrEdCommand* command, ZrEdCommandEventArgs* arguments)
{
    m_reactors.notify2(&ZrEdCommandStackReactor::commandEnded, command, arguments);
}

void ZrEdCommandStack::addReactor(ZrEdCommandStackReactor* reactor)
{
    // Only the editor's own kind of registry keeps reactors; with another kind nothing happens.
    if (auto* own = ZrEdImpCommandStack::cast(this))
        own->addReactor(reactor);
}

void ZrEdCommandStack::removeReactor(ZrEdCommandStackReactor* reactor)
{
    if (auto* own = ZrEdImpCommandStack::cast(this))
        own->removeReactor(reactor);
}

static constinit ZrEdImpCommandStack* registryOfEditor = nullptr;

ZrEdImpCommandStack* commandRegistry()
{
    return registryOfEditor;
}

void setCommandRegistry(ZrEdImpCommandStack* registry)
{
    // Only the address is kept: the caller still owns the registry and must set null here before
    // deleting it.
    registryOfEditor = registry;
}

const wchar_t* stripLispCmdPrefix(const wchar_t* name)
{
    // Something must follow the prefix: "C:BOX" gives "BOX", but "C:" stays as it is. The result
    // points into the given text and lasts no longer than that.
    const bool prefixed = name && (name[0] == L'C' || name[0] == L'c') && name[1] == L':' && name[2];
    return prefixed ? name + 2 : name;
}
