// Ways through the command registry. All are safe when commands go meanwhile.
#pragma once

#include <functional>
#include <vector>

#include "base/ZrEdCommandReference.h"
#include "registry/ZrEdCommandStack.h"
#include "runtime/ZrString.h"

class CommandGroup;
class ZrEdImpCommandStack;

// The order in which a typed name is searched: the core's commands, modules from the one used last,
// then the core's other groups with the LISP commands of the current document among them.
class ZrEdCommandGroupIteratorImp
{
public:
    ZrEdCommandGroupIteratorImp(const wchar_t* groupName, unsigned requiredFlags, unsigned excludedFlags);

    bool moveNext(CommandGroup*& group); // null and false at the end
    CommandGroup* currentGroup() const;
    bool done() const;
    void reset() { m_next = 0; }
    bool currentItemIsGlobalOnly() const;
    bool currentItemIsLispGroup() const;

    static ZrString getLispGroupName(); // of the current document; empty without one

private:
    struct Entry {
        ZrString name;
        bool globalOnly;
        bool lisp;
    };
    ZrEdImpCommandStack* m_registry;
    std::vector<Entry> m_entries;
    std::size_t m_next = 0;
};

class ZrEdImpCommandIterator : public ZrEdCommandIterator
{
    ZR_RX_MEMBERS(ZrEdImpCommandIterator)

public:
    ZrEdImpCommandIterator() = default;
    explicit ZrEdImpCommandIterator(const ZrEdImpCommandStack& registry);

    bool done() const override;
    bool next() override;
    ZrEdCommand* command() const override;
    const wchar_t* commandGroup() const override;

protected:
    using Wanted = std::function<bool(ZrEdCommand*, const CommandGroup&)>;
    void add(const CommandGroup& group, const Wanted& wanted = {});

private:
    struct Entry {
        ZrEdCommandReference command;
        ZrString group;
    };
    std::vector<Entry> m_entries;
    mutable std::size_t m_current = 0;

    std::size_t place() const;
};

// Only commands with all required flags and none of the excluded ones, in the order of the search.
class ZrEdCommandIteratorInternal : public ZrEdImpCommandIterator
{
public:
    using ZrEdImpCommandIterator::Wanted;

    ZrEdCommandIteratorInternal(const wchar_t* groupName, unsigned requiredFlags, unsigned excludedFlags,
                                const Wanted& accept = {});
};
