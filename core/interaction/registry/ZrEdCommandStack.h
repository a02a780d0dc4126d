// All commands that can be started by name, in named groups. The group used last is searched first.
#pragma once

#include <memory>

#include "registry/ZrEdCommand.h"
#include "runtime/status.h"

class ZrEdCommandStackReactor;

// Walks the commands of several groups: while (!done()) { … command() …; next(); }
class ZrEdCommandIterator : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrEdCommandIterator)

public:
    virtual bool done() const = 0;
    virtual bool next() = 0; // true when it moved to a command
    virtual ZrEdCommand* command() const = 0;
    virtual const wchar_t* commandGroup() const = 0;
};

class ZrEdCommandStack : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrEdCommandStack)

public:
    // Names get upper case and lose leading "'", "." and "_". A group that is missing is made, on top.
    // eKeyExists: the name is taken; `out` gives the command that has it.
    virtual Zorv::ErrorStatus addCommand(const wchar_t* groupName, const wchar_t* globalName,
                                         const wchar_t* localName, unsigned flags, CommandFunction function,
                                         ZrEdUIContext* context, int functionCode,
                                         const ZrRxResourceInstance& resources,
                                         ZrEdCommand** out = nullptr) = 0;
    Zorv::ErrorStatus addCommand(const wchar_t* groupName, const wchar_t* globalName,
                                 const wchar_t* localName, unsigned flags, CommandFunction function,
                                 ZrEdCommand** out = nullptr);

    virtual std::unique_ptr<ZrEdCommandIterator> iterator() = 0;

    ZrEdCommand* lookupGlobalCmd(const wchar_t* name) { return lookupCmd(name, true); }
    ZrEdCommand* lookupLocalCmd(const wchar_t* name) { return lookupCmd(name, false); }
    ZrEdCommand* lookupCmd(const wchar_t* name, bool global, bool allGroups = true,
                           bool skipUndefined = false);
    // `prefixMatch`: the beginning of a name is enough when only one command of the group has it.
    virtual ZrEdCommand* lookupCmd2(const wchar_t* name, bool global, bool allGroups, unsigned excludedFlags,
                                    bool prefixMatch) = 0;

    virtual Zorv::ErrorStatus popGroupToTop(const wchar_t* groupName) = 0;
    virtual Zorv::ErrorStatus removeCmd(const wchar_t* groupName, const wchar_t* commandName) = 0;
    virtual Zorv::ErrorStatus removeGroup(const wchar_t* groupName) = 0;

    void addReactor(ZrEdCommandStackReactor* reactor);
    void removeReactor(ZrEdCommandStackReactor* reactor);
};
