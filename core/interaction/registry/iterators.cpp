/*
 * Walks groups of commands, and the commands in them, over lists taken when a walk is made. The
 * group walk chooses its names by a group name and flags, then looks each one up again when it
 * gets there, so a group removed meanwhile is passed over. The command walks collect weak
 * references at construction, either from the whole registry or through the group walk with a
 * filter on flags. Commands that go later are skipped.
 */
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "registry/command_flags.h"
#include "registry/command_iterators.h"
#include "registry/command_registry.h"

ZR_RX_CLASS(ZrEdCommandIterator, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrEdImpCommandIterator, L"ZrEdCommandIterator", zrrxInstantiateClass<ZrEdImpCommandIterator>)

ZrString ZrEdCommandGroupIteratorImp::getLispGroupName()
{
    const ZrApDocImpManager* const documents = ZrApDocImpManager::zrDocMgrObj();
    const ZrApDocImpDocument* const document = documents ? documents->curDocumentImp() : nullptr;
    return document ? document->commandGroupName() : nullptr;
}

ZrEdCommandGroupIteratorImp::ZrEdCommandGroupIteratorImp(const wchar_t* groupName, unsigned requiredFlags,
                                                         unsigned excludedFlags)
    : m_registry(commandRegistry())
{
    // Without a registry the list stays empty, and the first moveNext returns false.
    if (!m_registry)
        return;
    const bool onlyLisp = requiredFlags & CommandFlag::LispDefined;
    const ZrString wanted = groupName && *groupName ? ZrString(groupName)
                            : onlyLisp              ? getLispGroupName()
                                                    : ZrString();
    // A given name, or the current document's group when only Lisp commands are wanted, makes a
    // list of one. An unknown name leaves the list empty rather than falling back to the other
    // groups.
    if (onlyLisp || !wanted.empty()) {
        if (const CommandGroup* group = m_registry->findGroup(wanted.c_str()))
            m_entries.push_back({group->name(), group->isLisp(), group->isLisp()});
        return;
    }

    m_entries.push_back({m_registry->zorvGroup()->name(), false, false});
    // Internal groups have fixed places around this loop, and of the Lisp groups only that of the
    // current document is listed, further down.
    for (const auto& group : m_registry->getCommandGroups())
        if (!ZrEdImpCommandStack::isInternalGroup(group.get()) && !group->isLisp())
            m_entries.push_back({group->name(), false, false});
    m_entries.push_back({m_registry->vrelGroup()->name(), true, false});
    m_entries.push_back({m_registry->pgpShellGroup()->name(), true, false});
    if (!(excludedFlags & CommandFlag::LispDefined))
        m_entries.push_back({getLispGroupName(), true, true});
    m_entries.push_back({m_registry->setvarGroup()->name(), true, false});
}

bool ZrEdCommandGroupIteratorImp::moveNext(CommandGroup*& group)
{
    group = nullptr;
    while (!group && m_next < m_entries.size())
        group = m_registry->findGroup(m_entries[m_next++].name.c_str()); // null: it went meanwhile
    // Past the end m_next is size + 1, not size: with three entries, 3 means that the last one is
    // current and 4 that the walk is over.
    if (!group)
        m_next = m_entries.size() + 1;
    return group;
}

bool ZrEdCommandGroupIteratorImp::done() const
{
    // Zero means that moveNext was not called yet, so there is no current group before the first
    // step.
    return m_next == 0 || m_next > m_entries.size();
}

CommandGroup* ZrEdCommandGroupIteratorImp::currentGroup() const
{
    return done() ? nullptr : m_registry->findGroup(m_entries[m_next - 1].name.c_str());
}

bool ZrEdCommandGroupIteratorImp::currentItemIsGlobalOnly() const
{
    return !done() && m_entries[m_next - 1].globalOnly;
}

bool ZrEdCommandGroupIteratorImp::currentItemIsLispGroup() const
{
    return !done() && m_entries[m_next - 1].lisp;
}

ZrEdImpCommandIterator::ZrEdImpCommandIterator(const ZrEdImpCommandStack& registry)
{
    for (const auto& group : registry.getCommandGroups())
        add(*group);
}

void ZrEdImpCommandIterator::add(const CommandGroup& group, const Wanted& wanted)
{
    // Walking the global names lists a command once, even if its local name differs.
    for (const auto& [name, command] : group.names(true)) {
        auto* own = ZrEdImpCommand::cast(command);
        if (own && (!wanted || wanted(command, group)))
            m_entries.push_back({own->getWeakReference(), group.name()});
    }
}

// Passes over commands that went since the walk began.
std::size_t ZrEdImpCommandIterator::place() const
{
    // This moves m_current even from const methods, so a command that goes between two calls is
    // passed over by the second.
    while (m_current < m_entries.size() && !m_entries[m_current].command.command())
        ++m_current;
    return m_current;
}

bool ZrEdImpCommandIterator::done() const
{
    return place() == m_entries.size();
}

bool ZrEdImpCommandIterator::next()
{
    // A new walk already stands on its first command, so this step leaves that one.
    if (m_current < m_entries.size())
        ++m_current;
    return !done();
}

ZrEdCommand* ZrEdImpCommandIterator::command() const
{
    return done() ? nullptr : m_entries[m_current].command.command();
}

const wchar_t* ZrEdImpCommandIterator::commandGroup() const
{
    return done() ? nullptr : m_entries[m_current].group.c_str();
}

ZrEdCommandIteratorInternal::ZrEdCommandIteratorInternal(const wchar_t* groupName, unsigned requiredFlags,
                                                         unsigned excludedFlags, const Wanted& accept)
{
    ZrEdCommandGroupIteratorImp groups(groupName, requiredFlags, excludedFlags);
    for (CommandGroup* group; groups.moveNext(group);)
        add(*group, [&](ZrEdCommand* command, const CommandGroup& from) {
            // Every required flag must be set and no excluded one: with 6 required, flags of 7
            // pass and 4 do not.
            const unsigned flags = command->commandFlags();
            return (flags & requiredFlags) == requiredFlags && !(flags & excludedFlags) &&
                   (!accept || accept(command, from));
        });
}
