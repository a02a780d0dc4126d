/*
 * Reads alias files into one list of records, looks names up in it and writes it back. Each record
 * goes to the front and searches start there, so a later line hides an earlier one of its name.
 * Reading and saving run through the list in opposite directions, which keeps that order in the
 * file. Edits change the list first, then tell the manager, then save.
 */
#include "registry/ZrPgpDoc.h"

#include <algorithm>
#include <ranges>
#include <sstream>

#include "base/text_file.h"
#include "pal/FileSystem.h"
#include "registry/private/alias_line.h"
#include "registry/ZrPgpManager.h"
#include "runtime/utf8.h"
#include "settings/search_path.h"

ZrString ZrPgpCommandAlias::toString() const
{
    return name + L", *" + command;
}

ZrString ZrPgpShellCommand::toString() const
{
    ZrString text = ZrString::format(L"%ls, %ls, %d", name, command, runMode);
    // Flags without a prompt still need the prompt's empty field before them: "EDIT, open, 1,, 2".
    if (!prompt.empty() || commandFlags != 0)
        text += L"," + prompt;
    if (commandFlags != 0)
        text += ZrString::format(L", %d", commandFlags);
    return text;
}

bool ZrPgpDoc::load(bool acceptShellCommands)
{
    // Cleared before the search, so a load that fails leaves the document empty.
    reset();
    ZrString path;
    return MainSearchPath::FindOnly(MainSearchPath::kExactName, m_fileName, nullptr, &path, 0) &&
           read(path, acceptShellCommands);
}

bool ZrPgpDoc::loadEach(bool acceptShellCommands)
{
    reset();
    bool isThere = false;
    // Backwards, so the file that is found first is read last and its records end up in front.
    for (const ZrString& path : std::views::reverse(MainSearchPath::FindEach(m_fileName, 0)))
        isThere |= read(path, acceptShellCommands);
    m_records.remove_if([this](const Record& record) { // what lies beneath another of its name
        // The search returns the frontmost alias of a name; another address means that this one is
        // hidden.
        const auto* const alias = std::get_if<ZrPgpCommandAlias>(&record);
        return alias && findCommandAlias(alias->name) != alias;
    });
    return isThere;
}

// Adds to what is there, so callers reset first. The file name changes only when the file could be
// read, and save then writes to that path.
bool ZrPgpDoc::read(const ZrString& path, bool acceptShellCommands)
{
    ZrString text;
    if (!readTextFile(path, text))
        return false;
    m_fileName = path;
    std::wistringstream lines{std::wstring(text)};
    std::wstring each;
    for (int number = 1; std::getline(lines, each); ++number) {
        auto line = readAliasLine(each);
        // Shell commands that aren't accepted match no branch here and are passed over without a
        // report, as are faults in such lines.
        if (auto* const alias = std::get_if<ZrPgpCommandAlias>(&line))
            add(std::move(*alias));
        else if (auto* const command = std::get_if<ZrPgpShellCommand>(&line); command && acceptShellCommands)
            add(std::move(*command));
        else if (const auto* const fault = std::get_if<AliasLineFault>(&line);
                 fault && (acceptShellCommands || !fault->isShellCommand))
            reportAliasLine(m_fileName, number, *fault);
    }
    return true;
}

bool ZrPgpDoc::save()
{
    std::string text;
    // Oldest first, since reading puts each line in front of those before it: the list LL, L is
    // saved as L, LL and loads as LL, L again.
    for (auto record = m_records.rbegin(); record != m_records.rend(); ++record)
        text += zr::toUtf8(std::visit([](const auto& each) { return each.toString(); }, *record)) + "\n";
    return zr::replaceFile(m_fileName, text);
}

namespace
{
template <class Kind, class Records> const Kind* find(const Records& records, const wchar_t* name)
{
    // The first match is the newest record of that kind. Aliases and shell commands don't hide
    // each other, as the other kind is skipped.
    for (const auto& record : records)
        if (const Kind* const found = std::get_if<Kind>(&record); found && found->name.equalsNoCase(name))
            return found;
    return nullptr;
}
} // namespace

const ZrPgpShellCommand* ZrPgpDoc::findShellCommand(const wchar_t* name) const
{
    return find<ZrPgpShellCommand>(m_records, name);
}

const ZrPgpCommandAlias* ZrPgpDoc::findCommandAlias(const wchar_t* name) const
{
    return find<ZrPgpCommandAlias>(m_records, name);
}

void ZrPgpDoc::getShellCommandNames(ZrArray<ZrString>& names) const
{
    for (const Record& record : m_records)
        if (const auto* const command = std::get_if<ZrPgpShellCommand>(&record))
            names.append(command->name);
}

// Hands out pointers into the list, also to hidden aliases. List nodes stay where they are, so a
// pointer holds until its own record is removed.
void ZrPgpDoc::getCommandsAliases(PgpAliases& aliases) const
{
    for (const Record& record : m_records)
        if (const auto* const alias = std::get_if<ZrPgpCommandAlias>(&record))
            aliases.append(alias);
}

void ZrPgpDoc::removeCommandAlias(const wchar_t* name)
{
    // Takes the hidden ones too, else an older alias of that name would come to light.
    m_records.remove_if([name](const Record& record) {
        const auto* const alias = std::get_if<ZrPgpCommandAlias>(&record);
        return alias && alias->name.equalsNoCase(name);
    });
}

void ZrPgpDoc::add(ZrPgpCommandAlias alias)
{
    m_records.emplace_front(std::move(alias));
}

void ZrPgpDoc::add(ZrPgpShellCommand command)
{
    // Must come before the move below, as the comparison reads the command's name.
    m_records.remove_if([&command](const Record& record) {
        const auto* const other = std::get_if<ZrPgpShellCommand>(&record);
        return other && other->name == command.name;
    });
    m_records.emplace_front(std::move(command));
}

bool ZrPgpDoc::addCommandAlias(const ZrPgpCommandAlias& alias)
{
    add(alias);
    // Reactors get the record in the list, not the caller's alias; the search finds it because it
    // was just put in front. Older aliases of the name stay beneath it.
    ZrPgpManager::instance()->notifyNewRecordAdded(this, findCommandAlias(alias.name));
    return save();
}

bool ZrPgpDoc::setCommandsAliases(const std::vector<ZrPgpCommandAlias>& aliases)
{
    PgpAliases known;
    getCommandsAliases(known);
    // Only visible aliases count as known. With L for LINE over an older L for LIST, asking for L
    // as LIST is a change, though such a record exists.
    uniqueCommandsAliases(known);
    std::vector<ZrPgpCommandAlias> changed;
    // Chosen before the first removal, because the known pointers lead into the list that the loop
    // edits. If a name comes twice among the changes, the last one stays.
    std::ranges::copy_if(aliases, std::back_inserter(changed),
                         [&known](const auto& alias) { return !findAlias(alias, known); });
    for (const ZrPgpCommandAlias& alias : changed) {
        removeCommandAlias(alias.name);
        add(alias);
    }
    ZrPgpManager::instance()->notifyDocumentsLoaded();
    return save();
}

void uniqueCommandsAliases(PgpAliases& aliases)
{
    // Has to be stable: equal names keep their order, newest first, and unique keeps the first of
    // each. L for LIST, C for COPY, L for LINE becomes C for COPY, L for LIST.
    std::stable_sort(aliases.begin(), aliases.end(),
                     [](const auto* a, const auto* b) { return a->name.compareNoCase(b->name) < 0; });
    const auto end = std::unique(aliases.begin(), aliases.end(),
                                 [](const auto* a, const auto* b) { return a->name.equalsNoCase(b->name); });
    aliases = PgpAliases(aliases.begin(), end);
}

const ZrPgpCommandAlias* findAlias(const ZrPgpCommandAlias& alias, const PgpAliases& aliases)
{
    const auto found = std::ranges::find_if(aliases, [&alias](const ZrPgpCommandAlias* each) {
        return each->name.equalsNoCase(alias.name) && each->command.equalsNoCase(alias.command);
    });
    return found == aliases.end() ? nullptr : *found;
}
