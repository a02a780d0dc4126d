/*
 * Keeps the program's alias files in one table indexed by type and answers what a short name means
 * by them. init fills the table through loadPgpDocuments; a main or synonyms file that fails to
 * load leaves an empty place, which the lookups skip. A lookup asks the documents in kSearchOrder
 * and stops at the first answer, while the lists gather from all of them. The usage functions at
 * the end read the same table through getDoc.
 */
#include "registry/ZrPgpManager.h"

#include <algorithm>
#include <utility>

#include "application/script_host.h"
#include "documents/DocumentActivity.h"
#include "pal/FileSystem.h"
#include "pal/folders.h"
#include "pal/Settings.h"
#include "registry/private/alias_line.h"
#include "registry/ZrSplitPgpDoc.h"
#include "reporting/usage_record.h"
#include "settings/product_texts.h"

namespace
{
// Order of rank, not of the enum: by number kSynonyms (1) would come before kCorrections (2), and
// a synonym would hide the user's correction.
constexpr ZrPgpManager::ZrPgpDocType kSearchOrder[] = {ZrPgpManager::kMain, ZrPgpManager::kCorrections,
                                                       ZrPgpManager::kSynonyms};

bool isSwitchedOn(const wchar_t* setting)
{
    // Just 1 means on: a missing setting reads as 0, and a 2 counts as off too.
    return Quenlark::Zorvexa::PAL::Settings::getProductSettingsUInt32(L"", setting, 0) == 1;
}
} // namespace

bool ZrPgpManager::init()
{
    return instance()->loadPgpDocuments();
}

void ZrPgpManager::tellFaults()
{
    tellAliasReports();
}

ZrPgpManager* ZrPgpManager::instance()
{
    static ZrPgpManager manager;
    return &manager;
}

void ZrPgpManager::destroy()
{
    instance()->clearPgpDocuments();
}

bool ZrPgpManager::loadPgpDocuments()
{
    using namespace Quenlark::Zorvexa::PAL;
    // The table owns the documents, so pointers from an earlier getDoc end here.
    clearPgpDocuments();
    const ZrString program = thisProgram();
    const ZrString main = program + L".pgp";
    // For a program X the split document lays XUser.pgp over X.pgp; otherwise X.pgp stands alone.
    if (isUseSplitProdPGP())
        m_documents[kMain] = std::make_unique<ZrSplitPgpDoc>(program + L"User.pgp", main);
    else
        m_documents[kMain] = std::make_unique<ZrPgpDoc>(main);
    m_documents[kSynonyms] = std::make_unique<ZrPgpDoc>(program + L"SynonymsGlobalDB.pgp");
    const wchar_t* const corrections = L"AutoCorrectUserDb.pgp";
    m_documents[kCorrections] = std::make_unique<ZrPgpDoc>(corrections);
    const bool acceptShellCommands = !isAspInstalled();
    for (auto& document : m_documents)
        if (!document->load(acceptShellCommands))
            document.reset();
    // The new document gets a full path in the roaming folder and is not loaded, so the place for
    // corrections is filled even without a file.
    if (!m_documents[kCorrections]) // the first one that is remembered makes the file
        m_documents[kCorrections] = std::make_unique<ZrPgpDoc>(zrudGetSpecialFolder(zr::Folder::Roaming) +
                                                               FileSystem::path_separator() + corrections);
    notifyDocumentsLoaded();
    return true;
}

void ZrPgpManager::clearPgpDocuments()
{
    for (auto& document : m_documents)
        document.reset();
}

template <class Function> auto ZrPgpManager::firstAnswer(const Function& ask) const
{
    for (const ZrPgpDocType type : kSearchOrder)
        if (const IZrPgpDoc* const document = m_documents[type].get())
            if (const auto answer = ask(*document))
                return answer;
    // decltype does not evaluate its operand, so an empty kMain is not dereferenced. The
    // value-initialized answer is a null pointer for both callers.
    return decltype(ask(*m_documents[kMain]))();
}

const ZrPgpCommandAlias* ZrPgpManager::findCommandAlias(const wchar_t* name) const
{
    // An answer that a script or a program gives too many must start nothing that looks like it.
    const IZrPgpDoc* const synonyms = m_documents[kSynonyms].get();
    const bool isTyped = !scriptHost() && activity().userAnswers();
    return firstAnswer([&](const IZrPgpDoc& document) {
        // Without a synonyms file the pointer is null and equals no document, so nothing is held
        // back.
        return &document == synonyms && !isTyped ? nullptr : document.findCommandAlias(name);
    });
}

const ZrPgpShellCommand* ZrPgpManager::findShellCommand(const wchar_t* name) const
{
    return firstAnswer([name](const IZrPgpDoc& document) { return document.findShellCommand(name); });
}

bool ZrPgpManager::getShellCommandNames(ZrArray<ZrString>& names) const
{
    // Emptied once before the loop, because the documents add to the list one after the other.
    names = {};
    for (const ZrPgpDocType type : kSearchOrder)
        if (m_documents[type])
            m_documents[type]->getShellCommandNames(names);
    return !names.isEmpty();
}

bool ZrPgpManager::getCommandsAliases(PgpAliases& aliases) const
{
    aliases = {};
    for (const ZrPgpDocType type : kSearchOrder)
        if (m_documents[type])
            m_documents[type]->getCommandsAliases(aliases);
    return !aliases.isEmpty();
}

IZrPgpDoc* ZrPgpManager::getDoc(ZrPgpDocType type) const
{
    // The range check keeps a number cast to the type from reading outside the three places.
    return type >= kMain && type <= kCorrections ? m_documents[type].get() : nullptr;
}

void ZrPgpManager::addReactor(ZrPgpDocReactor* reactor)
{
    m_reactors.push_back(reactor);
}

void ZrPgpManager::removeReactor(ZrPgpDocReactor* reactor)
{
    // Takes out every entry of this reactor, so one that was added twice is gone after one call.
    std::erase(m_reactors, reactor);
}

void ZrPgpManager::notifyNewRecordAdded(const ZrPgpDoc* document, const ZrPgpCommandAlias* alias) const
{
    // The loop runs over a copy, since a reactor may add or remove reactors while it is told,
    // which would invalidate iterators into m_reactors. One added meanwhile is first told the next
    // time.
    for (ZrPgpDocReactor* const reactor : std::vector(m_reactors))
        reactor->newRecordAdded(document, alias);
}

void ZrPgpManager::notifyDocumentsLoaded() const
{
    for (ZrPgpDocReactor* const reactor : std::vector(m_reactors))
        reactor->documentsLoaded(this);
}

bool ZrPgpManager::isUseSplitProdPGP()
{
    return isSwitchedOn(L"UseSplitPGP");
}

bool ZrPgpManager::isAspInstalled()
{
    return isSwitchedOn(L"ASPInstall");
}

void pgpLogSettings()
{
    if (!zrtallyUtil()->isOperational())
        return;
    logPgpDoc(L"WPGP::ZORV", ZrPgpManager::kMain);
    logPgpDoc(L"WPGP::AUTOCORRECTUSERDB", ZrPgpManager::kCorrections);
}

void logPgpDoc(const wchar_t* key, ZrPgpManager::ZrPgpDocType type)
{
    PgpAliases aliases;
    if (const IZrPgpDoc* const document = ZrPgpManager::instance()->getDoc(type))
        document->getCommandsAliases(aliases);
    if (aliases.isEmpty())
        return;
    UsageRecord record(key, L"SPGP");
    for (const ZrPgpCommandAlias* const alias : aliases)
        record.add(alias->name, alias->command);
}
