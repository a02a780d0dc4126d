/*
 * Lays the user's alias file over the product's and keeps the two apart when writing. Lookups ask
 * both files and let topmost decide, so a user's record replaces the product's and a "[NONE]"
 * record hides it. The lists apply the same rule name by name. load must succeed before anything
 * can be written, because m_isLoaded guards each writing method.
 */
#include "registry/ZrSplitPgpDoc.h"

#include <algorithm>

#include "pal/FileSystem.h"
#include "pal/folders.h"
#include "pal/Settings.h"
#include "settings/search_path.h"

namespace
{
constexpr const wchar_t* kRemoved = L"[NONE]";

template <class Record> bool isRemoved(const Record& record)
{
    return record.command == kRemoved;
}

template <class Record> const Record* topmost(const Record* users, const Record* products)
{
    // A user's record wins even when it only says "[NONE]", and the answer is then null although
    // the product has the name.
    if (!users)
        return products;
    return isRemoved(*users) ? nullptr : users;
}

// Where the user's file is, or where it is to be made.
ZrString userFilePath(const ZrString& name)
{
    using namespace Quenlark::Zorvexa::PAL;
    ZrString path;
    if (MainSearchPath::FindExactName(name, path, 0))
        return path;
    // The name was not on the search path: the file belongs in the folder from the settings, or in
    // the roaming folder if none is set.
    const ZrString folder = Settings::read().roaming(L"").getString(L"UserPGPLocation", L"");
    return (folder.empty() ? zrudGetSpecialFolder(zr::Folder::Roaming) : folder) +
           FileSystem::path_separator() + name;
}
} // namespace

void ZrSplitPgpDoc::reset()
{
    m_user.reset();
    m_main.reset();
}

bool ZrSplitPgpDoc::load(bool acceptShellCommands)
{
    const ZrString path = userFilePath(m_user.fileName());
    m_isLoaded = false;
    // The product's file decides the result. Without it m_isLoaded stays false, and the user's
    // file is neither read nor written.
    if (!m_main.loadEach(acceptShellCommands))
        return false;
    m_isLoaded = true;
    m_user = ZrPgpDoc(path);
    m_user.load(acceptShellCommands); // it may be still to make
    return true;
}

const ZrPgpShellCommand* ZrSplitPgpDoc::findShellCommand(const wchar_t* name) const
{
    return topmost(m_user.findShellCommand(name), m_main.findShellCommand(name));
}

const ZrPgpCommandAlias* ZrSplitPgpDoc::findCommandAlias(const wchar_t* name) const
{
    return topmost(m_user.findCommandAlias(name), m_main.findCommandAlias(name));
}

void ZrSplitPgpDoc::getShellCommandNames(ZrArray<ZrString>& names) const
{
    ZrArray<ZrString> all;
    m_main.getShellCommandNames(all);
    // Product names that the user's file mentions are skipped here, whether replaced or removed.
    // The second pass adds the replaced ones, so they appear once, and findShellCommand keeps the
    // removed ones out.
    for (const ZrString& name : all)
        if (!m_user.findShellCommand(name))
            names.append(name);
    all = {};
    m_user.getShellCommandNames(all);
    for (const ZrString& name : all)
        if (findShellCommand(name))
            names.append(name);
}

void ZrSplitPgpDoc::getCommandsAliases(PgpAliases& aliases) const
{
    getUserCommandsAliases(aliases);
    PgpAliases products;
    m_main.getCommandsAliases(products);
    for (const ZrPgpCommandAlias* const alias : products)
        if (!m_user.findCommandAlias(alias->name))
            aliases.append(alias);
}

void ZrSplitPgpDoc::getUserCommandsAliases(PgpAliases& aliases) const
{
    PgpAliases users;
    m_user.getCommandsAliases(users);
    // Comparing addresses keeps just the record that a lookup would return. A "[NONE]" record
    // drops out too, as the lookup gives null for it.
    for (const ZrPgpCommandAlias* const alias : users)
        if (alias == findCommandAlias(alias->name)) // not hidden by a later line
            aliases.append(alias);
}

bool ZrSplitPgpDoc::addCommandAlias(const ZrPgpCommandAlias& alias)
{
    return m_isLoaded && m_user.addCommandAlias(alias);
}

// Turns the whole wanted set into the differences from the product's file. With C for CIRCLE and L
// for LINE in the product and L for LINE and M for MOVE wanted, C is written as "[NONE]" and M as
// it is, while L is left out if findAlias finds it among the products.
bool ZrSplitPgpDoc::setCommandsAliases(const std::vector<ZrPgpCommandAlias>& aliases)
{
    if (!m_isLoaded)
        return false;
    PgpAliases products;
    m_main.getCommandsAliases(products);
    uniqueCommandsAliases(products);

    std::vector<ZrPgpCommandAlias> users;
    for (const ZrPgpCommandAlias* const product : products)
        if (std::ranges::none_of(aliases,
                                 [&](const auto& each) { return each.name.equalsNoCase(product->name); }))
            users.push_back({product->name, kRemoved});
    for (auto alias = aliases.begin(); alias != aliases.end(); ++alias) {
        const auto hasItsName = [&](const auto& each) { return each.name.equalsNoCase(alias->name); };
        // Of several wanted aliases with one name, in whatever case, the first counts.
        if (std::none_of(aliases.begin(), alias, hasItsName) && !findAlias(*alias, products))
            users.push_back(*alias);
    }
    m_user.reset();
    return m_user.setCommandsAliases(users);
}

bool ZrSplitPgpDoc::resetToDefault()
{
    // An empty user's file differs in nothing, so the product's aliases show through again.
    return m_isLoaded && (m_user.reset(), m_user.setCommandsAliases({}));
}

void ZrSplitPgpDoc::mergeAliasFile(const wchar_t* fileName, std::vector<ZrPgpCommandAlias>& aliases)
{
    ZrPgpDoc file(fileName);
    file.load(false);
    PgpAliases others;
    file.getCommandsAliases(others);
    uniqueCommandsAliases(others);
    for (const ZrPgpCommandAlias* const other : others) {
        // The old alias goes first in either case, so "[NONE]" just removes it and any other
        // command takes its place at the end of the list.
        std::erase_if(aliases, [other](const auto& each) { return each.name.equalsNoCase(other->name); });
        if (!isRemoved(*other))
            aliases.push_back(*other);
    }
}
