// The one registry of commands, for the code that fills it and searches it.
#pragma once

#include <map>
#include <vector>

#include "base/Notice.h"
#include "base/ZrEdCommandReference.h"
#include "base/ZrReactorList.h"
#include "registry/ZrEdCommandStack.h"
#include "runtime/ZrRxResourceInstance.h"
#include "runtime/ZrString.h"

class ZrEdCommandEventArgs;
class ZrEdCommandKeywordEventArgs;

// Groups that the core fills itself.
namespace CommandGroups
{
// Group names are in upper case, since parseCommandName turns a typed group into upper case before
// it is looked up.
inline constexpr const wchar_t* Main = L"ZORV_MAIN";
inline constexpr const wchar_t* VectorStream = L"ZORV_VREL";
inline constexpr const wchar_t* Shell = L"ZORV_PGP_SHELL";
inline constexpr const wchar_t* SystemVariables = L"ZORV_SETVAR";
inline constexpr const wchar_t* LispPrefix = L"*DOC("; // one group for each document
} // namespace CommandGroups

// parseCommandName takes a name of 63 characters and refuses one of 64. The group before the point
// does not count.
inline constexpr std::size_t MaxCommandName = 63;

// One registered command: the function to call, its flags, its two names and the entry of the
// application it belongs to. Function and function code can be replaced later through their
// setters.
class ZrEdImpCommand : public ZrEdCommand
{
    ZR_RX_MEMBERS(ZrEdImpCommand)

public:
    ZrEdImpCommand(CommandFunction function, unsigned flags);
    ZrEdImpCommand(CommandFunction function, unsigned flags, ZrString globalName, ZrString localName,
                   ZrEdUIContext* context, int functionCode, const ZrRxResourceInstance& resources);
    ~ZrEdImpCommand() override;

    void commandUndef(bool undefine) override;
    unsigned commandFlags() const override { return m_flags; }
    CommandFunction functionAddr() const override { return m_function; }
    void functionAddr(CommandFunction function) override { m_function = function; }
    RxZDSAppTableEntryType* commandApp() const override { return m_application; }
    ZrEdUIContext* UIContext() const override { return m_context; }
    int functionCode() const override { return m_functionCode; }
    void functionCode(int code) override { m_functionCode = code; }
    // Points into the command's own string, so it must not be kept longer than the command. The
    // same goes for localName.
    const wchar_t* globalName() const override { return m_globalName.c_str(); }
    const wchar_t* localName() const override { return m_localName.c_str(); }
    const ZrRxResourceInstance& resourceInstance() const override { return m_resources; }

    unsigned char defaultCommandVersion() const;
    // For code that holds on to a command while others may remove it, as the command iterators do,
    // instead of a bare pointer.
    ZrEdCommandReference getWeakReference() const { return m_self; }

    // These reactors belong to this one command. Those of the registry are kept in a list of their
    // own.
    void addReactor(ZrEdCommandReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(ZrEdCommandReactor* reactor) { m_reactors.remove(reactor); }
    void notifyCommandWillStart(ZrEdCommandEventArgs* arguments);
    void notifyCommandEnded(ZrEdCommandEventArgs* arguments);
    void notifyOnCommandKeyword(ZrEdCommandKeywordEventArgs* arguments);

private:
    CommandFunction m_function;
    unsigned m_flags;
    ZrString m_globalName;
    ZrString m_localName;
    ZrEdUIContext* m_context = nullptr;
    ZrRxResourceInstance m_resources;
    // Has no default, as the function and the flags have none, so each constructor must set it.
    RxZDSAppTableEntryType* m_application;
    int m_functionCode = -1;
    ZrReactorList<ZrEdCommandReactor, ZrEdCommand, ZrEdCommandEventArgs> m_reactors;
    ZrEdCommandReference m_self;
    // An int, because -1 must lie outside the values of an unsigned char. It is mutable so that
    // the const defaultCommandVersion can fill it when first asked.
    mutable int m_defaultVersion = -1; // not read yet
};

// One group: each command stands in both maps, and belongs to the first.
class CommandGroup
{
public:
    using Names = std::map<ZrString, ZrEdCommand*>;

    explicit CommandGroup(ZrString name) : m_name(std::move(name)) {}

    const ZrString& name() const { return m_name; }
    bool isLisp() const;
    // Hands out the map itself and not a copy, so adding or removing commands shows in it at once,
    // and removing one ends iterators that stand on it.
    const Names& names(bool global) const { return global ? m_global : m_local; }
    ZrEdCommand* find(const ZrString& name, bool global) const;

private:
    ZrString m_name;
    // Bare pointers: destroying a group frees no command. Each has to be deleted once, through
    // this map, and its entry in m_local must go with it.
    Names m_global;
    Names m_local;
    // Others see the maps as const. Just the registry may change them, which keeps the two in
    // step.
    friend class ZrEdImpCommandStack;
};

// Owns the groups and, through them, the commands. Filling, searching and removing all work on
// m_groups, whose order matters to the search.
class ZrEdImpCommandStack : public ZrEdCommandStack
{
    ZR_RX_MEMBERS(ZrEdImpCommandStack)

public:
    ZrEdImpCommandStack();
    ~ZrEdImpCommandStack() override;

    using ZrEdCommandStack::addCommand;
    Zorv::ErrorStatus addCommand(const wchar_t* groupName, const wchar_t* globalName,
                                 const wchar_t* localName, unsigned flags, CommandFunction function,
                                 ZrEdUIContext* context, int functionCode,
                                 const ZrRxResourceInstance& resources, ZrEdCommand** out) override;
    // Names as they are given.
    Zorv::ErrorStatus addCommand(CommandGroup* group, const wchar_t* globalName, const wchar_t* localName,
                                 unsigned flags, CommandFunction function, ZrEdUIContext* context,
                                 int functionCode, const ZrRxResourceInstance& resources, ZrEdCommand** out);

    std::unique_ptr<ZrEdCommandIterator> iterator() override;
    ZrEdCommand* lookupCmd2(const wchar_t* name, bool global, bool allGroups, unsigned excludedFlags,
                            bool prefixMatch) override;
    // Looks in one given group, whereas findCommandInAllGroups gathers its finds from all groups
    // in a vector.
    ZrEdCommand* findCommandInGroup(const wchar_t* name, const CommandGroup* group, bool global,
                                    bool prefixMatch, unsigned requiredFlags, unsigned excludedFlags) const;
    Zorv::ErrorStatus findCommandInAllGroups(std::vector<ZrEdCommand*>& found, const wchar_t* name,
                                             bool global, unsigned requiredFlags, unsigned excludedFlags);

    // Modules are searched from the one used last, so moving a group can change which command a
    // name finds when two modules define it.
    Zorv::ErrorStatus popGroupToTop(const wchar_t* groupName) override;
    void popGroupToTop(const CommandGroup* group);
    Zorv::ErrorStatus removeCmd(const wchar_t* groupName, const wchar_t* commandName) override;
    Zorv::ErrorStatus removeGroup(const wchar_t* groupName) override;

    // Gives the owning vector for reading. Adding or removing a group during a loop over it
    // invalidates the loop's iterators.
    const std::vector<std::unique_ptr<CommandGroup>>& getCommandGroups() const { return m_groups; }
    Zorv::ErrorStatus getCommandGroupNames(std::vector<ZrString>& names) const;
    CommandGroup* findGroup(const wchar_t* name) const; // null: none
    // Makes the group when there is none. The four methods below rely on this, so merely asking
    // for one of them can add an empty group; findGroup asks without that effect.
    CommandGroup* getOrAddGroup(const wchar_t* name);
    CommandGroup* zorvGroup() { return getOrAddGroup(CommandGroups::Main); }
    CommandGroup* vrelGroup() { return getOrAddGroup(CommandGroups::VectorStream); }
    CommandGroup* pgpShellGroup() { return getOrAddGroup(CommandGroups::Shell); }
    CommandGroup* setvarGroup() { return getOrAddGroup(CommandGroups::SystemVariables); }
    static bool isInternalGroup(const CommandGroup* group);

    // Reactors here are told about commands of the whole registry, which is why the two notify
    // methods below take the command as well.
    void addReactor(ZrEdCommandStackReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(ZrEdCommandStackReactor* reactor) { m_reactors.remove(reactor); }
    void notifyCommandWillStart(ZrEdCommand* command, ZrEdCommandEventArgs* arguments);
    void notifyCommandEnded(ZrEdCommand* command, ZrEdCommandEventArgs* arguments);

private:
    // Groups are held by pointer, so a CommandGroup* stays valid when the vector grows or its
    // order changes, until the group itself is removed.
    std::vector<std::unique_ptr<CommandGroup>> m_groups; // the first is searched first
    ZrReactorList<ZrEdCommandStackReactor, ZrEdCommand, ZrEdCommandEventArgs> m_reactors;

    Zorv::ErrorStatus removeFrom(CommandGroup* group, const ZrString& name);
    // The caller owns the group afterwards. Its commands do not go with it by themselves, so
    // deleteCommands has to run before the pointer is dropped.
    std::unique_ptr<CommandGroup> takeOut(const CommandGroup* group);
    void announceRemoval(const ZrString& groupName, ZrEdCommand* command);
    void deleteCommands(CommandGroup& group);
};

// Null before the editor starts and after it ended.
ZrEdImpCommandStack* commandRegistry();
void setCommandRegistry(ZrEdImpCommandStack* registry); // only the editor's start and end call it

// The name of a function that a LISP program defines as a command, without "C:".
const wchar_t* stripLispCmdPrefix(const wchar_t* name);

// Tells listeners which command goes, so that code with a bare pointer to it can forget it. The
// pointer is const: a listener may look at the command but not change it.
extern Notice<const ZrEdCommand*> commandGoes;
