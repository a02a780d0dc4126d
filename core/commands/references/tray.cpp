/*
 * Holds the menu texts and notices of a tray item, and gives access to what is known of a
 * drawing's references. The manager has no data of its own: reactor and state are kept in the
 * watch data of the drawing, which is looked up anew at each call. A drawing must therefore be
 * watched before either can be set. Reference data is handed out as copies of the watch records.
 */
#include "references/tray.h"

#include <algorithm>

#include "database/symbol_names.h"
#include "database/ZrDwgFileHandle.h"
#include "references/watch_data.h"

using Status = Zorv::ErrorStatus;

const ZrString ZrEdXrefTrayItemState::usualManager = L"^C^C_.externalreferences ";
const ZrString ZrEdXrefTrayItemState::usualReload = L"^C^C_.-xref _reload * ";
// Built from the reload text, so it must stay below it: statics of one file are initialised in the
// order of their definitions.
const ZrString ZrEdXrefTrayItemState::usualCompare = usualReload + L"\n ^C^C_.xcompare ";

// The names of the new state are empty. After setTrayItemState they have to be set on the state
// that getTrayItemState returns, not on the one passed in.
ZrEdXrefTrayItemState::ZrEdXrefTrayItemState(const ZrEdXrefTrayItemState& other)
    : m_icon(other.m_icon), m_title(other.m_title), m_text(other.m_text), m_manager(other.m_manager),
      m_reload(other.m_reload), m_compare(other.m_compare), m_notifies(other.m_notifies)
{
}

Status ZrEdXrefTrayItemState::getBubbleTextOverride(const wchar_t*& title, const wchar_t*& text) const
{
    // The pointers lead into this state's own strings and end with the next override or with the
    // state.
    title = m_title ? m_title->c_str() : nullptr;
    text = m_text ? m_text->c_str() : nullptr;
    return m_title || m_text ? Zorv::eOk : Zorv::eNotApplicable;
}

void ZrEdXrefTrayItemState::setBubbleTextOverride(const wchar_t* title, const wchar_t* text)
{
    // Null and empty differ: L"" is an override with no characters, and makes the getter return
    // eOk.
    m_title = title ? std::optional<ZrString>(title) : std::nullopt;
    m_text = text ? std::optional<ZrString>(text) : std::nullopt;
}

void ZrEdXrefTrayItemState::setXrefCommand(const wchar_t* command)
{
    m_manager = command ? ZrString(command) : usualManager;
}
void ZrEdXrefTrayItemState::setXrefReloadCommand(const wchar_t* command)
{
    m_reload = command ? ZrString(command) : usualReload;
}
void ZrEdXrefTrayItemState::setXrefReloadAndCompareCommand(const wchar_t* command)
{
    m_compare = command ? ZrString(command) : usualCompare;
}

// Names come from drawings of others. In a menu a blank is an Enter, and what follows it a command.
static bool isPlainInMenus(const ZrString& name)
{
    return zrdbIsValidSymbolName(name) && name.find_first_of(L" ^$+~'@&\\;") == ZrString::npos;
}

// The names A, "B 1" and C add "A,C" and one line end to the command, as the blank keeps "B 1"
// out; a single name A adds "A" and two line ends. The result is the caller's own string, whose
// former content is replaced.
const ZrString& ZrEdXrefTrayItemState::xrefReloadAllAndCompareCommand(ZrString& command) const
{
    command = m_compare;
    const wchar_t* separator = L"";
    for (const ZrString& name : m_names)
        if (isPlainInMenus(name)) {
            command += separator + name;
            separator = L",";
        }
    return command += m_names.size() < 2 ? L"\n\n" : L"\n";
}

// References

void ZrEdXrefData::setFileTime(const ZrDbDate& time)
{
    // Compared before the new value is stored. The flag is only ever added to here, so setting the
    // same time again doesn't clear an earlier change; setIsModified(false) does.
    m_isModified |= time != m_fileTime;
    m_fileTime = time;
}
void ZrEdXrefData::setFileSize(std::uint64_t size)
{
    m_isModified |= size != m_fileSize;
    m_fileSize = size;
}
void ZrEdXrefData::setBubbleTextOverride(const wchar_t* text)
{
    // Set without a comparison, so even the same text counts as a change.
    m_isModified = true;
    m_bubbleText = text;
}

// The manager

static ZrEdXrefPollingDatabaseData* watchedIn(ZrDbDatabase* database)
{
    // Null as long as there is no watch data at all, so each caller has to test the result.
    ZrEdXrefNotificationTaskData* const watched = xrefNotificationTaskData();
    return watched ? watched->getPollingDatabaseData(database) : nullptr;
}

Status ZrEdXrefTrayItemManager::addReactor(ZrDbDatabase* database, ZrEdXrefTrayItemReactor* reactor)
{
    ZrEdXrefPollingDatabaseData* const drawing = watchedIn(database);
    if (!drawing || !reactor)
        return Zorv::eBadArgument;
    // If another reactor already has the place, eOk is returned all the same; the result doesn't
    // tell whether this one was taken.
    if (!drawing->trayReactor)
        drawing->trayReactor = reactor;
    return Zorv::eOk;
}

bool ZrEdXrefTrayItemManager::hasReactor(ZrDbDatabase* database) const
{
    const ZrEdXrefPollingDatabaseData* const drawing = watchedIn(database);
    return drawing && drawing->trayReactor;
}

Status ZrEdXrefTrayItemManager::removeReactor(ZrDbDatabase* database, ZrEdXrefTrayItemReactor* reactor)
{
    ZrEdXrefPollingDatabaseData* const drawing = watchedIn(database);
    if (!drawing || !reactor)
        return Zorv::eBadArgument;
    drawing->trayReactor = nullptr;
    return Zorv::eOk;
}

ZrEdXrefTrayItemState* ZrEdXrefTrayItemManager::getTrayItemState(ZrDbDatabase* database) const
{
    const ZrEdXrefPollingDatabaseData* const drawing = watchedIn(database);
    return drawing ? drawing->trayState.get() : nullptr;
}

Status ZrEdXrefTrayItemManager::setTrayItemState(ZrDbDatabase* database, const ZrEdXrefTrayItemState* state)
{
    ZrEdXrefPollingDatabaseData* const drawing = watchedIn(database);
    if (!drawing || !state)
        return Zorv::eBadArgument;
    // The copy is complete before the former state is freed, so the kept state may itself be
    // passed in. Pointers got from getTrayItemState before this end here.
    drawing->trayState = std::make_unique<ZrEdXrefTrayItemState>(*state);
    return Zorv::eOk;
}

Status ZrEdXrefTrayItemManager::getXrefData(ZrDbDatabase* database, std::vector<ZrEdXrefData>& references,
                                            bool all) const
{
    // Emptied before the checks, so that a failing call leaves no old entries either.
    references.clear();
    if (!database || !xrefNotificationTaskData())
        return Zorv::eBadArgument;
    // If other drawings are watched but not this one, the list stays empty and the result is eOk.
    // Removed references are left out even when all are asked for.
    if (const ZrEdXrefPollingDatabaseData* const drawing = watchedIn(database))
        for (const ZrEdXrefPollingData& each : drawing->records)
            if (!each.isRemoved && (all || each.isModified()))
                references.emplace_back(each.blockId, each.name, each.fullFilename, each.resolutionTime,
                                        each.fileTime, each.resolvedSize, each.fileSize);
    return Zorv::eOk;
}

bool ZrEdXrefTrayItemManager::isValidDwgFile(const wchar_t* path)
{
    Zorv::ErrorStatus status = Zorv::eOk;
    // Read from left to right: null and empty paths never reach the open call, and the status is
    // looked at only after that call has set it.
    return path && *path && ZrDwgFileHandle::open(path, 0, status) && status == Zorv::eOk;
}
