/*
 * Keeps, for each document, the filters, monitors, reactors and message handlers that take part in
 * input and selection, together with switches that are counted rather than set. The lists hold
 * plain pointers and removal deletes nothing, so the objects stay with whoever registered them.
 * The destructors of filters, monitors and reactors therefore go through the managers of all open
 * documents and take the dying object out. The free functions at the end take a document, find its
 * manager and answer eBadArgument where there is none. Switches must be turned off as often as
 * they were turned on.
 */
#include "requests/ZrEdImpInputPointManager.h"

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/ZrDbEntity.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "pal/clock.h"
#include "requests/pointer_moves.h"
#include "runtime/ZrPoint.h"

#include <bit>

using Status = Zorv::ErrorStatus;

ZR_RX_QUEUED_CLASS(ZrEdInputPointFilter, L"ZrRxObject", nullptr)
ZR_RX_QUEUED_CLASS(ZrEdInputPointMonitor, L"ZrRxObject", nullptr)
ZR_RX_QUEUED_CLASS(ZrEdInputPointMonitor2, L"ZrEdInputPointMonitor", nullptr)

namespace
{

// Takes one level off a nested switch. Two calls that turn it on and one that turns it off leave
// 1, so it is still on. At 0 the count stays there and the caller's own error comes back, so a
// surplus call can't make a later one ineffective.
Status lower(int& count, Status whenZero)
{
    if (!count)
        return whenZero;
    --count;
    return Zorv::eOk;
}

template <class Item> bool contains(const std::vector<Item>& list, Item item)
{
    return std::find(list.begin(), list.end(), item) != list.end();
}

// Takes out one occurrence only. That is enough because the lists filled in this file refuse or
// skip an item they already hold.
template <class Item> bool removeFirst(std::vector<Item>& list, Item item)
{
    const auto found = std::find(list.begin(), list.end(), item);
    if (found == list.end())
        return false;
    list.erase(found);
    return true;
}

template <class Entries, class Filter> auto findFilter(Entries& entries, const Filter* filter)
{
    return std::find_if(entries.begin(), entries.end(),
                        [&](const auto& entry) { return entry.filter == filter; });
}

// The filter is asked for its classes here, once, and the answer is kept beside it: classes it
// would name later have no effect until it is removed and added again. Adding it twice keeps the
// first entry and its place. The filter must not be null.
template <class Entries, class Filter> void addFilter(Entries& entries, Filter* filter)
{
    if (findFilter(entries, filter) != entries.end())
        return;
    RxClasses classes;
    filter->subSelectClassList(classes);
    entries.push_back({filter, classes});
}

template <class Entries, class Filter> bool removeFilter(Entries& entries, const Filter* filter)
{
    const auto found = findFilter(entries, filter);
    if (found == entries.end())
        return false;
    entries.erase(found);
    return true;
}

// A class also covers those derived from it, as isKindOf does. Null classes are passed over, and a
// filter that named none serves no entity.
template <class Entry> bool serves(const Entry& entry, const ZrDbEntity& entity)
{
    return std::ranges::any_of(entry.classes,
                               [&](const ZrRxClass* kind) { return kind && entity.isKindOf(kind); });
}

// Adds up what the visitor returns for each document's manager. A bool counts as 0 or 1, so with
// three documents and an object registered in two of them the result is 2. Without a document
// manager it is 0, which lets destructors call this when there is none.
template <class Visitor> int countManagers(Visitor visitor)
{
    const ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    int count = 0;
    if (documents)
        for (const ZrApDocImpDocument* document : documents->documents())
            count += visitor(*document->inputPointManagerImp());
    return count;
}

// The document manager must know the pointer before it is cast and used; a null or unknown
// document gives null.
ZrEdImpInputPointManager* managerOf(ZrApDocument* document)
{
    const ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    if (!document || !documents || !documents->isValidDocument(document))
        return nullptr;
    return static_cast<ZrApDocImpDocument*>(document)->inputPointManagerImp();
}

// Calls the member on the document's manager.
template <class Member, class... Arguments>
Status forDocument(ZrApDocument* document, Member member, Arguments... arguments)
{
    ZrEdImpInputPointManager* manager = managerOf(document);
    // With no arguments the fold is true, so calls such as enableSpacePicking need only a manager.
    // Otherwise each argument must be non-null. A false or 0 would be refused in the same way, so
    // this suits pointers but not flags or numbers.
    return manager && (... && arguments) ? (manager->*member)(arguments...) : Zorv::eBadArgument;
}

// The coordinates hold the place of the previous look. They go in through a ZrPoint and are
// written back whatever the answer, so each filter or monitor compares with its own last place.
bool hasMovedFrom(int& x, int& y)
{
    ZrPoint<int> point{x, y};
    const bool moved = mouseHasMovedInCurrentView(point);
    x = point.x;
    y = point.y;
    return moved;
}

} // namespace

// Whoever ends without leaving first is taken out, so that no notice reaches a dead object.
ZrEdInputPointFilter::~ZrEdInputPointFilter()
{
    countManagers([&](ZrEdImpInputPointManager& manager) { return manager.forget(this); });
}

Status ZrEdInputPointFilter::processInputPoint(const ZrEdInputPoint&, ZrEdInputPointFilterResult&)
{
    return Zorv::eOk;
}

// Returning the filter itself means that nothing follows it; revokePointFilter then leaves the
// document without one. An override may return another filter, which takes its place.
ZrEdInputPointFilter* ZrEdInputPointFilter::revokeInputFilter(ZrEdInputPointFilter* filter)
{
    return filter;
}

bool ZrEdInputPointFilter::mouseHasMoved()
{
    return hasMovedFrom(m_x, m_y);
}

ZrEdInputPointMonitor::~ZrEdInputPointMonitor()
{
    countManagers(
        [&](ZrEdImpInputPointManager& manager) { return manager.removePointMonitor(this) == Zorv::eOk; });
}

Status ZrEdInputPointMonitor::monitorInputPoint(const ZrEdInputPoint&, ZrEdInputPointMonitorResult&)
{
    return Zorv::eOk;
}

bool ZrEdInputPointMonitor::excludeFromOsnapCalculation(const ZrArray<ZrDbObjectId>&, long long)
{
    return false;
}

bool ZrEdInputPointMonitor::mouseHasMoved()
{
    // At most one look in 100 ms, shared by all monitors: after a look at 1000, calls up to 1099
    // return false and the one at 1100 looks again. A refused call leaves m_x and m_y alone, so
    // the movement shows up at a later look.
    constexpr std::uint64_t millisecondsBetweenLooks = 100;
    static std::uint64_t lastLook = 0; // of all monitors
    const std::uint64_t now = zr::clockNow();
    if (now < lastLook + millisecondsBetweenLooks)
        return false;
    lastLook = now;
    return hasMovedFrom(m_x, m_y);
}

ZrEdInputContextReactor::~ZrEdInputContextReactor()
{
    ZrEdImpInputPointManager::removeFromAllMgrs(this);
}

ZrEdInputContextReactorExtended::~ZrEdInputContextReactorExtended()
{
    ZrEdImpInputPointManager::removeFromAllMgrs(this);
}

ZrEdSSGetFilter::~ZrEdSSGetFilter()
{
    ZrEdImpInputPointManager::removeFromAllMgrs(this);
}

ZrEdSSGetSubSelectFilter::~ZrEdSSGetSubSelectFilter()
{
    ZrEdImpInputPointManager::removeFromAllMgrs(this);
}

// By default the entity itself answers, and its status is passed on. The flag and the paths found
// so far are ignored; an override can use them.
Status ZrEdSSGetSubSelectFilter::getSubentPathsAtGsMarker(const ZrDbEntity& entity, bool, const Paths&,
                                                          ZrDb::SubentType type, long long marker,
                                                          const ZrGePoint3d& pick, const ZrGeMatrix3d& view,
                                                          Paths& paths)
{
    return entity.getSubentPathsAtGsMarker(type, marker, pick, view, paths);
}

ZrEdSubSelectFilter::~ZrEdSubSelectFilter()
{
    ZrEdImpInputPointManager::removeFromAllMgrs(this);
}

ZrEdImpInputPointManager::ZrEdImpInputPointManager() = default;
ZrEdImpInputPointManager::~ZrEdImpInputPointManager() = default;

// Each word that is typed asks for it a dozen times.
struct FoundInputPointManager {
    // Globals without a document give a null manager, which callers of currentInputPointManager
    // must expect just as they do when there are no globals.
    explicit FoundInputPointManager(const ZrDocGlobals& globals)
        : manager(globals.document() ? globals.document()->inputPointManagerImp() : nullptr)
    {
    }
    ZrEdImpInputPointManager* const manager;
};

ZrEdImpInputPointManager* currentInputPointManager()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? globals->part<FoundInputPointManager>().manager : nullptr;
}

Status ZrEdImpInputPointManager::registerPointFilter(ZrEdInputPointFilter* filter)
{
    if (!filter)
        return Zorv::eBadArgument;
    // There is one point filter to a document. A second is refused, even if it is the same one,
    // until the first is revoked.
    if (m_pointFilter)
        return Zorv::eEmptyStack;
    m_pointFilter = filter;
    return Zorv::eOk;
}

Status ZrEdImpInputPointManager::revokePointFilter()
{
    if (!m_pointFilter)
        return Zorv::eNullObject;
    // The filter decides what comes after it. Getting itself back, or null, leaves none; anything
    // else becomes the current filter and can be revoked in turn.
    ZrEdInputPointFilter* next = m_pointFilter->revokeInputFilter(m_pointFilter);
    m_pointFilter = next == m_pointFilter ? nullptr : next;
    clearDragGraphics();
    return Zorv::eOk;
}

// Used by the filter's destructor. Unlike revokePointFilter it doesn't ask for a successor, since
// the object is already ending, and it leaves the slot alone if another filter holds it.
bool ZrEdImpInputPointManager::forget(const ZrEdInputPointFilter* filter)
{
    if (m_pointFilter != filter)
        return false;
    m_pointFilter = nullptr;
    return true;
}

Status ZrEdImpInputPointManager::addPointMonitor(ZrEdInputPointMonitor* monitor)
{
    return !monitor ? Zorv::eBadArgument : m_monitors.addReactor(monitor) ? Zorv::eOk : Zorv::eKeyExists;
}

Status ZrEdImpInputPointManager::removePointMonitor(ZrEdInputPointMonitor* monitor)
{
    const bool wasThere = m_monitors.removeReactor(monitor);
    // Graphics are cleared only if the monitor was really registered, so that the destructor's
    // round through all documents doesn't disturb those that never had it.
    if (wasThere)
        clearDragGraphics();
    return wasThere ? Zorv::eOk : Zorv::eBadKey;
}

Status ZrEdImpInputPointManager::addInputContextReactor(ZrEdInputContextReactor* reactor)
{
    return !reactor                                ? Zorv::eBadArgument
           : m_contextReactors.addReactor(reactor) ? Zorv::eOk
                                                   : Zorv::eKeyExists;
}

Status ZrEdImpInputPointManager::removeInputContextReactor(ZrEdInputContextReactor* reactor)
{
    return m_contextReactors.removeReactor(reactor) ? Zorv::eOk : Zorv::eBadKey;
}

int ZrEdImpInputPointManager::removeFromAllMgrs(ZrEdInputContextReactor* reactor)
{
    return countManagers(
        [&](ZrEdImpInputPointManager& manager) { return manager.m_contextReactors.removeReactor(reactor); });
}

// Counts managers, not lists: a filter with several roles in one document still adds 1.
int ZrEdImpInputPointManager::removeFromAllMgrs(ZrEdSSGetFilter* filter)
{
    return countManagers([=](ZrEdImpInputPointManager& manager) {
        return manager.removeSSgetFilterInputContextReactor(filter) == Zorv::eOk;
    });
}

Status ZrEdImpInputPointManager::addExtendedInputContextReactor(ZrEdInputContextReactorExtended* reactor)
{
    return !reactor                                 ? Zorv::eBadArgument
           : m_extendedReactors.addReactor(reactor) ? Zorv::eOk
                                                    : Zorv::eKeyExists;
}

Status ZrEdImpInputPointManager::removeExtendedInputContextReactor(ZrEdInputContextReactorExtended* reactor)
{
    return !reactor                                    ? Zorv::eBadArgument
           : m_extendedReactors.removeReactor(reactor) ? Zorv::eOk
                                                       : Zorv::eBadKey;
}

int ZrEdImpInputPointManager::removeFromAllMgrs(ZrEdInputContextReactorExtended* reactor)
{
    return countManagers(
        [&](ZrEdImpInputPointManager& manager) { return manager.m_extendedReactors.removeReactor(reactor); });
}

int ZrEdImpInputPointManager::removeFromAllMgrs(ZrEdSSGetSubSelectFilter* filter)
{
    return countManagers([&](ZrEdImpInputPointManager& manager) {
        return removeFilter(manager.m_ssgetSubSelectFilters, filter);
    });
}

int ZrEdImpInputPointManager::removeFromAllMgrs(ZrEdSubSelectFilter* filter)
{
    return countManagers([&](ZrEdImpInputPointManager& manager) {
        // Looked up beforehand because removeSubSelectFilter returns eOk whether or not the filter
        // was there. Its status could not give the count.
        const bool wasThere =
            findFilter(manager.m_subSelectFilters, filter) != manager.m_subSelectFilters.end();
        manager.removeSubSelectFilter(filter);
        return wasThere;
    });
}

Status ZrEdImpInputPointManager::disableSystemCursorGraphics()
{
    // Counted, so that nested callers can each disable and enable: the system's cursor graphics
    // stay disabled until the last of them has enabled them again.
    ++m_cursorGraphicsDisabled;
    return Zorv::eOk;
}

Status ZrEdImpInputPointManager::enableSystemCursorGraphics()
{
    return lower(m_cursorGraphicsDisabled, Zorv::eNothingThere);
}

Status ZrEdImpInputPointManager::turnOnForcedPick()
{
    ++m_forcedPicks;
    return Zorv::eOk;
}

Status ZrEdImpInputPointManager::turnOffForcedPick()
{
    return lower(m_forcedPicks, Zorv::eNothingThere);
}

bool ZrEdImpInputPointManager::mouseHasMoved() const
{
    return mouseHasMovedInCurrentView();
}

Status ZrEdImpInputPointManager::turnOnSubentityWindowSelection()
{
    ++m_subentWindowSelection;
    return Zorv::eOk;
}

Status ZrEdImpInputPointManager::turnOffSubentityWindowSelection()
{
    return lower(m_subentWindowSelection, Zorv::eNothingThere);
}

Status ZrEdImpInputPointManager::addSubSelectFilter(ZrEdSubSelectFilter* filter)
{
    addFilter(m_subSelectFilters, filter);
    return Zorv::eOk;
}

// Takes the filter out of the active list too; otherwise a pointer to it would remain there after
// it had gone. Removing an unknown filter is no error.
Status ZrEdImpInputPointManager::removeSubSelectFilter(ZrEdSubSelectFilter* filter)
{
    removeFilter(m_subSelectFilters, filter);
    removeFirst(m_activeSubSelectFilters, filter);
    return Zorv::eOk;
}

// The first one added that serves the entity wins, so the order of registration matters. Null if
// none does.
ZrEdSubSelectFilter* ZrEdImpInputPointManager::getSubSelectFilter(const ZrDbEntity& entity) const
{
    const auto found =
        std::ranges::find_if(m_subSelectFilters, [&](const auto& entry) { return serves(entry, entity); });
    return found == m_subSelectFilters.end() ? nullptr : found->filter;
}

// A copy of the list, so the caller may add or remove filters while going through it.
std::vector<ZrEdSubSelectFilter*> ZrEdImpInputPointManager::subSelectFilters() const
{
    std::vector<ZrEdSubSelectFilter*> filters;
    for (const auto& entry : m_subSelectFilters)
        filters.push_back(entry.filter);
    return filters;
}

// A count and not a flag: after allowing twice, one refusal still leaves duplicates allowed. A
// refusal at 0 gives eNothingThere.
Status ZrEdImpInputPointManager::setAllowDuplicateSelection(bool allow)
{
    if (!allow)
        return lower(m_duplicateSelections, Zorv::eNothingThere);
    ++m_duplicateSelections;
    return Zorv::eOk;
}

Status ZrEdImpInputPointManager::enableSpacePicking()
{
    ++m_spacePicking;
    return Zorv::eOk;
}

Status ZrEdImpInputPointManager::disableSpacePicking()
{
    // Answers eBadArgument at 0, the same as zredDisableSpacePicking gives for an invalid
    // document.
    return lower(m_spacePicking, Zorv::eBadArgument);
}

Status ZrEdImpInputPointManager::addSSMessageHandler(ZrEdSSMessageHandler* handler)
{
    if (contains(m_messageHandlers, handler))
        return Zorv::eKeyExists;
    m_messageHandlers.push_back(handler);
    return Zorv::eOk;
}

Status ZrEdImpInputPointManager::removeSSMessageHandler(ZrEdSSMessageHandler* handler)
{
    return removeFirst(m_messageHandlers, handler) ? Zorv::eOk : Zorv::eBadKey;
}

void ZrEdImpInputPointManager::sendSSMessageResetNotification()
{
    // Goes through a copy, since a handler may add or remove handlers while it is called, which
    // would invalidate the iteration. Changes to the list take effect from the next notification.
    for (ZrEdSSMessageHandler* handler : std::vector(m_messageHandlers))
        handler->resetMessages();
}

void ZrEdImpInputPointManager::sendSSMessagePrintNotification()
{
    for (ZrEdSSMessageHandler* handler : std::vector(m_messageHandlers))
        handler->printMessages();
}

// The position in this array is the bit number of the role; selectionFilters and the adding of
// filters both rely on it. A new role needs its list at the matching place.
std::array<std::vector<ZrEdSSGetFilter*>*, 4> ZrEdImpInputPointManager::filterLists()
{
    return {&m_addRemoveFilters, &m_endFilters, &m_rolloverFilters,
            &m_previewFilters}; // in the order of the roles
}

const std::vector<ZrEdSSGetFilter*>& ZrEdImpInputPointManager::selectionFilters(int role)
{
    // The role must be exactly one of the four bits, because the lowest set bit becomes the index:
    // 4 has two zeros below it and gives list 2, the rollover filters. With 0 the index would lie
    // outside the array.
    return *filterLists()[static_cast<std::size_t>(std::countr_zero(static_cast<unsigned>(role)))];
}

Status ZrEdImpInputPointManager::addSSgetFilterInputContextReactor(ZrEdSSGetFilter* filter, int roles)
{
    if (!(roles & SelectionFilterRole::All))
        return Zorv::eBadArgument;
    const auto lists = filterLists();
    // A filter found in any list is refused, even for roles it doesn't have yet. To change its
    // roles, remove it and add it again with all of them.
    if (std::any_of(lists.begin(), lists.end(), [&](const auto* list) { return contains(*list, filter); }))
        return Zorv::eKeyExists;
    for (std::size_t role = 0; role < lists.size(); ++role)
        if (roles & 1 << role)
            lists[role]->push_back(filter);
    return Zorv::eOk;
}

Status ZrEdImpInputPointManager::removeSSgetFilterInputContextReactor(ZrEdSSGetFilter* filter)
{
    bool wasThere = false;
    // All four lists are searched without stopping at the first hit, as the filter may stand in
    // several.
    for (auto* list : filterLists())
        wasThere |= removeFirst(*list, filter);
    return wasThere ? Zorv::eOk : Zorv::eBadKey;
}

Status ZrEdImpInputPointManager::addSSgetFilterInputContextReactor(ZrEdSSGetSubSelectFilter* filter)
{
    addFilter(m_ssgetSubSelectFilters, filter);
    return Zorv::eOk;
}

Status ZrEdImpInputPointManager::removeSSgetFilterInputContextReactor(ZrEdSSGetSubSelectFilter* filter)
{
    removeFilter(m_ssgetSubSelectFilters, filter);
    return Zorv::eOk;
}

// All filters that serve the entity, in the order they were added, whereas getSubSelectFilter
// stops at the first.
std::vector<ZrEdSSGetSubSelectFilter*>
ZrEdImpInputPointManager::getSSGetSubSelectFilters(const ZrDbEntity& entity) const
{
    std::vector<ZrEdSSGetSubSelectFilter*> filters;
    for (const auto& entry : m_ssgetSubSelectFilters)
        if (serves(entry, entity))
            filters.push_back(entry.filter);
    return filters;
}

void ZrEdImpInputPointManager::beginQuiescentState()
{
    if (m_quiescent)
        return;
    // Set before the reactors are told, so a reactor that gets back here doesn't start a second
    // round. Repeated calls without an end between them notify once.
    m_quiescent = true;
    const ZrDocGlobals* globals = GetDocGlobals();
    // The current document's database is made current first, so that reactors already find it in
    // curDwg.
    if (globals && globals->document() && globals->document()->database() != curDwg)
        zrdbSetCurDwg(globals->document()->database());
    sendNotification(&ZrEdInputContextReactor::beginQuiescentState);
}

void ZrEdImpInputPointManager::endQuiescentState()
{
    if (!m_quiescent)
        return;
    // Cleared before the notice for the same reason as in beginQuiescentState; an end without a
    // beginning tells nobody.
    m_quiescent = false;
    sendNotification(&ZrEdInputContextReactor::endQuiescentState);
}

Status addSSgetFilterInputContextReactor(ZrApDocument* document, ZrEdSSGetFilter* filter, int roles)
{
    ZrEdImpInputPointManager* manager = managerOf(document);
    // The null filter is caught here because the manager's method doesn't check for it.
    return manager && filter ? manager->addSSgetFilterInputContextReactor(filter, roles) : Zorv::eBadArgument;
}

Status removeSSgetFilterInputContextReactor(ZrApDocument* document, ZrEdSSGetFilter* filter)
{
    // The name is overloaded, so the typed pointer picks the version for this kind of filter;
    // forDocument couldn't deduce it from the bare name.
    Status (ZrEdImpInputPointManager::*remove)(ZrEdSSGetFilter*) =
        &ZrEdImpInputPointManager::removeSSgetFilterInputContextReactor;
    return forDocument(document, remove, filter);
}

Status addSSgetFilterInputContextReactor(ZrApDocument* document, ZrEdSSGetSubSelectFilter* filter)
{
    Status (ZrEdImpInputPointManager::*add)(ZrEdSSGetSubSelectFilter*) =
        &ZrEdImpInputPointManager::addSSgetFilterInputContextReactor;
    return forDocument(document, add, filter);
}

Status removeSSgetFilterInputContextReactor(ZrApDocument* document, ZrEdSSGetSubSelectFilter* filter)
{
    Status (ZrEdImpInputPointManager::*remove)(ZrEdSSGetSubSelectFilter*) =
        &ZrEdImpInputPointManager::removeSSgetFilterInputContextReactor;
    return forDocument(document, remove, filter);
}

Status setAllowDuplicateSelection(ZrApDocument* document, bool allow)
{
    // Not done through forDocument, which would take allow == false for a missing argument and
    // refuse it.
    ZrEdImpInputPointManager* manager = managerOf(document);
    return manager ? manager->setAllowDuplicateSelection(allow) : Zorv::eBadArgument;
}

// An invalid document simply counts as not allowing duplicates.
bool duplicateSelectionsAllowed(ZrApDocument* document)
{
    const ZrEdImpInputPointManager* manager = managerOf(document);
    return manager && manager->duplicateSelectionsAllowed();
}

Status zredEnableSpacePicking(ZrApDocument* document)
{
    return forDocument(document, &ZrEdImpInputPointManager::enableSpacePicking);
}

Status zredDisableSpacePicking(ZrApDocument* document)
{
    return forDocument(document, &ZrEdImpInputPointManager::disableSpacePicking);
}

Status zredAddSSMessageHandler(ZrApDocument* document, ZrEdSSMessageHandler* handler)
{
    return forDocument(document, &ZrEdImpInputPointManager::addSSMessageHandler, handler);
}

Status zredRemoveSSMessageHandler(ZrApDocument* document, ZrEdSSMessageHandler* handler)
{
    return forDocument(document, &ZrEdImpInputPointManager::removeSSMessageHandler, handler);
}
