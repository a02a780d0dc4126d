/*
 * Shows which objects a click or a drawn window would select, before the user commits to it. A
 * pointer move, a change of Shift or a timer leads to a search; its result goes into a set that
 * the command is asked about, and then onto the screen. What the command answers while it is asked
 * is gathered in maps and lists, which the next drawing uses up. Previews nest: they stand on one
 * common stack, and only the last, at the command depth where it started, follows the pointer.
 * Starts and ends must come in pairs.
 */
#include <algorithm>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbPolyline.h"
#include "display/ZrDisplay.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocManager.h"
#include "dynamicinput/CZrDynInput.h"
#include "pal/clock.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "requests/DrawingView.h"
#include "requests/input_records.h"
#include "requests/pointer_moves.h"
#include "requests/prompts.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "selection/private/ZrSelectionPreviewManager.h"
#include "selection/ZrEdSelectionSetService.h"
#include "throat/named_sets.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

using Manager = ZrSelectionPreviewManager;
using Style = ZrEdDragStyle;

namespace
{
// The innermost one is the last.
std::vector<Manager*>& startedPreviews()
{
    static std::vector<Manager*> previews;
    return previews;
}

bool areTheSame(const SSet& a, const SSet& b)
{
    // With equal counts, containment one way is enough. {A, B} and {A, C} both count 2, but B
    // isn't in the second.
    return (a.is_empty() && b.is_empty()) ||
           (a.countWithSubents() == b.countWithSubents() && a.isContainedIn(b));
}

void tell(ZrDbObjectId id, ZrDb::DragStat status)
{
    if (const ZrDbObjectPointer<ZrDbEntity> entity(id); entity)
        entity->dragStatus(status);
}

} // namespace

Manager::ZrSelectionPreviewManager(ZrSelectionPreview& owner) : m_owner(owner)
{
    // The preview can outlive its document. The destructor and end() ask this watcher before they
    // touch what belongs to the document.
    m_document.setDocToWatch(zrDocManagerPtr()->curDocument(), true);
    newSelectionSet(m_set);
    m_highlighted.shown.setPlace(kTransientHighlight, 2);
}

Manager::~ZrSelectionPreviewManager()
{
    // Removes each entry of this preview, also those of starts that were never ended. It comes
    // before the test of the document because the stack is common to all documents and must not
    // keep a dead pointer.
    std::erase(startedPreviews(), this);
    if (m_document.isDestroyed())
        return;
    // The timer holds a bare pointer to this preview, so it must stop before the memory goes. The
    // named set is freed last, since reset() still looks it up.
    stopTimer();
    reset();
    tellObjects(SSet());
    zredSSFree(&m_set);
}

void Manager::start()
{
    // Each start adds an entry, though only the first one hooks the preview up. After two starts
    // and one end an entry is left, and the preview still follows.
    startedPreviews().push_back(this);
    if (m_starts++)
        return;
    m_depth = activity().commandDepth;
    // Forgets the last place, so that the first move is searched even if the pointer hasn't moved
    // since an earlier run.
    m_isKnown = false;
    if (ZrEdImpInputPointManager* const watchers = currentInputPointManager())
        watchers->addPointMonitor(this);
    // Paths that are highlighted already are left alone. end() makes the same test and so takes
    // back just what was lit here, provided the options haven't changed in between.
    for (const ZrSelectionPreviewOptions::InitialEntity& each : options.initialEntities())
        if (each.highlight && !each.isHighlighted)
            highlightPath(each.path, true);
    if (options.forceInitialUpdateMode())
        update();
}

void Manager::end()
{
    std::vector<Manager*>& started = startedPreviews();
    // Takes away the latest entry of this preview. A reverse iterator's base() lies one place
    // further on, hence the step with next() before it.
    if (const auto own = std::find(started.rbegin(), started.rend(), this); own != started.rend())
        started.erase(std::next(own).base());
    if (m_document.isDestroyed())
        return;
    stopTimer();
    if (--m_starts)
        return;
    if (ZrEdImpInputPointManager* const watchers = currentInputPointManager())
        watchers->removePointMonitor(this);
    for (const ZrSelectionPreviewOptions::InitialEntity& each : options.initialEntities())
        if (each.highlight && !each.isHighlighted)
            highlightPath(each.path, false);
}

bool Manager::isInnermost() const
{
    // The depth matters too: if a command runs within this one without a preview of its own, this
    // preview is still last on the stack but has to rest.
    return !startedPreviews().empty() && startedPreviews().back() == this &&
           activity().commandDepth == m_depth;
}

bool Manager::isInterrupted()
{
    const std::uint32_t now = Quenlark::Zorvexa::PAL::TickCount::getTickCount();
    const auto interval = static_cast<std::uint32_t>(getSysVarInt(L"SELECTPREVIEWDRAGTIME"));
    // Once interrupted, it stays so until process() resets the sample. The pointer is looked at no
    // more often than the interval allows, and the unsigned difference stays right when the tick
    // count wraps: from 0xFFFFFFF0 to 0x10 is 32.
    if (m_sample.isInterrupted || !getSysVarInt(L"INTERRUPTPREVIEW") || now - m_sample.lastLook < interval)
        return m_sample.isInterrupted;
    m_sample.lastLook = now;
    return m_sample.isInterrupted = mouseHasMovedInCurrentView();
}

// Where the user is

Zorv::ErrorStatus Manager::monitorInputPoint(const ZrEdInputPoint& input, ZrEdInputPointMonitorResult&)
{
    const bool followsPointer = mode.selectionType() == LNSEL_PICK || options.pointMode();
    if (!isInnermost() || !followsPointer || options.clientUpdateMode())
        return Zorv::eOk;
    // In point mode the place that the prompt would take counts, otherwise the one right under the
    // pointer.
    const ZrGePoint3d& point = options.pointMode() ? input.computedPoint() : input.rawPoint();
    const bool isShifted = Quenlark::Zorvexa::PAL::Operation::isKeyPressed(zr::Key::Shift);
    const double scale = GetCurVP()->scale().displayPerPixel;
    // Shift and scale belong to the test: after a zoom the pick box covers another piece of the
    // drawing, though the pointer rests on the same point.
    if (m_isKnown && point == m_seen && isShifted == m_isShifted && scale == m_scale)
        return Zorv::eOk; // nothing moved
    m_isKnown = true;
    m_scale = scale;
    m_seen = m_place = point;
    m_isShifted = isShifted;
    // In point mode search() gives an empty set each time, so without the force process() would
    // see no change and the command wouldn't hear of the move.
    if (const std::optional<SSet> found = search())
        process(*found, options.pointMode());
    return Zorv::eOk;
}

// With Shift a click does something else.
void Manager::keysHaveChanged()
{
    const bool isShifted = Quenlark::Zorvexa::PAL::Operation::isKeyPressed(zr::Key::Shift);
    // Without a known place there is nothing to search at. The next move of the pointer reads
    // Shift itself.
    if (!isInnermost() || !m_isKnown || mode.selectionType() != LNSEL_PICK || isShifted == m_isShifted)
        return;
    m_isShifted = isShifted;
    update();
    ZrDisplay::curDisplay()->UpdateDisplay();
}

void Manager::pointerHasLeft()
{
    if (mode.selectionType() != LNSEL_PICK)
        return;
    // If the pointer comes back to the very same point, it has to be searched again, since the
    // empty set below takes the picture away.
    m_isKnown = false;
    process(SSet(), false);
    ZrDisplay::curDisplay()->UpdateDisplay();
}

void tellPreviewOfLeave()
{
    if (!startedPreviews().empty())
        startedPreviews().back()->pointerHasLeft();
}

void tellPreviewOfKeys()
{
    if (!startedPreviews().empty())
        startedPreviews().back()->keysHaveChanged();
}

PreviewedStayFound::PreviewedStayFound()
    : m_preview(startedPreviews().empty() ? nullptr : startedPreviews().back())
{
    if (m_preview)
        m_preview->showHidden(true);
}

PreviewedStayFound::~PreviewedStayFound()
{
    if (m_preview)
        m_preview->showHidden(false);
}

void Manager::follow(PickedWindow::Shape shape, const std::vector<ZrGePoint2d>& corners)
{
    constexpr int milliseconds = 100;
    m_shape = shape;
    m_corners = corners;
    // While a timer runs, new corners merely replace the old ones. A quick drag thus leads to one
    // search per 100 milliseconds, with the latest corners.
    DrawingView* const view = m_timer ? nullptr : currentWindow();
    if (view)
        m_timer = view->addTimer(milliseconds, timerIsDue, this, false);
}

bool Manager::timerIsDue(void* manager, unsigned long long)
{
    auto* const self = static_cast<Manager*>(manager);
    // Cleared before the search, so that follow() can set the next timer. A search that gave up
    // has no result, and the picture then stays as it is.
    self->m_timer = 0;
    if (const std::optional<SSet> found = self->search()) {
        self->process(*found, false);
        ZrDisplay::curDisplay()->UpdateDisplay();
    }
    return false;
}

void Manager::stopTimer()
{
    if (DrawingView* const view = m_timer ? currentWindow() : nullptr)
        view->removeTimer(m_timer);
    // Forgotten even if there is no window left to remove it from, so that follow() can start a
    // new one.
    m_timer = 0;
}

std::vector<ZrGePoint3d> Manager::outline() const
{
    std::vector<ZrGePoint3d> world;
    for (const ZrGePoint2d& corner : m_corners)
        world.push_back(GetCurVP()->cvdtw({corner.x, corner.y, 0}));
    return world;
}

// What would be selected

std::optional<SSet> Manager::search()
{
    int flags = 0, mask = 0;
    // An empty set and no set differ: the empty one makes process() take the present picture away,
    // while no set means that the search gave up and the picture stays.
    if (!mode.getQueryFlags(flags, mask) || options.pointMode() || options.clientUpdateMode())
        return SSet();
    SSet found;
    if (mode.selectionType() == LNSEL_PICK) {
        if (!m_isKnown)
            return SSet();
        ZrGePoint3d local;
        cvwtl(m_seen.data(), local.data());
        // The query is used again and again, and may still have the stop function from a drawn
        // outline. A search at one point runs to its end.
        m_query.GiveUpWhen(nullptr);
        found = m_query.DoPick(LocalPoint::ofNumbers(local), flags, mask);
    } else if (!m_corners.empty()) {
        // The pointer may have gone on: the next rest brings the next try.
        m_query.SetMaxWindowOrPolygonSelection(getSysVarInt(L"SELECTIONPREVIEWLIMIT"));
        m_query.GiveUpWhen(mouseHasMovedInCurrentView);
        found = searchOutline(flags, mask);
        if (m_query.HasGivenUp())
            return {};
    }
    const SSet* const selected = mode.runningSelectionSet();
    // Lets the filters take out beforehand what they would refuse after the click, at the price of
    // asking them on each search.
    if (selected && getSysVarInt(L"PRESELECTIONNOTIFICATION"))
        filterBeforehand(*selected, found);
    // What is selected already is taken out of the result: with A in the running set and A and B
    // found, B alone remains.
    if (selected)
        for (SSet::Walk entry = found.begin(); entry != found.end(); ++entry)
            if (selected->find(*entry) >= 0)
                found.del_ind(entry.place(), false);
    return found;
}

SSet& Manager::searchOutline(int flags, int mask)
{
    if (mode.selectionType() == LNSEL_QUICKFENCE) {
        if (m_shape == PickedWindow::Fence)
            return m_query.DoFence(m_corners, flags | QueryFlag::SortsFence, mask);
        // A box comes as its corners in turn, so 0 and 2 lie opposite each other. The same holds
        // for DoBox() below, where going from corner 0 to corner 2 also decides between window and
        // crossing.
        return m_shape == PickedWindow::Box ? m_query.DoBorder(m_corners[0], m_corners[2], flags, mask)
                                            : m_query.DoBorder(m_corners, flags, mask);
    }
    switch (m_shape) {
    case PickedWindow::Inside: return m_query.DoWPolygon(m_corners, flags, mask);
    case PickedWindow::Crossing: return m_query.DoCPolygon(m_corners, flags, mask);
    case PickedWindow::Fence: return m_query.DoFence(m_corners, flags, mask);
    default: return m_query.DoBox(m_corners[0], m_corners[2], flags, mask);
    }
}

void Manager::update()
{
    // Forced, because Shift or the options may have changed what the command would do with the
    // same objects.
    if (const std::optional<SSet> found = search())
        process(*found, true);
}

void Manager::process(SSet found, bool isForced)
{
    SSet* const now = findSelectionSet(&m_set);
    if (!now)
        return; // programs hold too many sets
    const bool isOther = !areTheSame(found, *now);
    const bool isWanted =
        options.processEachMouseMovement() || (options.forceProcesswithSSet() && !found.is_empty());
    // The same objects needn't be shown twice, unless the options or the caller insist, or the
    // last round was interrupted and left some marks out.
    if (!isOther && !isWanted && !isForced && !m_sample.isInterrupted)
        return;
    m_sample = {};
    const OnePicture all;
    tellObjects(found);
    *now = std::move(found);
    // Emptied before the command is asked, since its calls of openEntity(), add(), setStyle() and
    // highlight() fill them for this round. The set must be filled by then too, as the command
    // reads it by its name.
    m_objects.clear();
    m_added.clear();
    m_wanted.clear();
    const bool isSuspended = !askCommand();
    show(*now, isSuspended);
}

bool Manager::askCommand()
{
    if (options.processEntitiesAsGroup())
        return m_owner.processSelection(m_set);
    SSet& set = *findSelectionSet(&m_set);
    const SSet all = set;
    // The command sees only the named set, so that set is narrowed to one entry at a time and made
    // whole again afterwards. A refused entry is hidden on its own, which is why the answer here
    // is true even if all were refused.
    for (const ent_id& entry : all) {
        set = SSet();
        set.grow(entry);
        if (!m_owner.processSelection(m_set))
            setStyle(entry.entity, {Style::Normal, Style::Hidden});
    }
    set = all;
    return true;
}

void Manager::tellObjects(const SSet& now)
{
    std::vector<ZrDbObjectId> told;
    // Without notifications the list stays empty, and whatever was told of a start before now
    // hears of its end.
    if (options.enableDragNotifications())
        for (const ent_id& entry : now)
            told.push_back(entry.entity);
    // Sorted because the searches below are binary, and without repeats so that no object hears
    // twice. From {A, B} to {B, C}, A hears the end, C the start and B nothing.
    std::ranges::sort(told);
    told.erase(std::unique(told.begin(), told.end()), told.end());
    for (const ZrDbObjectId id : m_told)
        if (!std::ranges::binary_search(told, id))
            tell(id, ZrDb::kDragEnd);
    for (const ZrDbObjectId id : told)
        if (!std::ranges::binary_search(m_told, id))
            tell(id, ZrDb::kDragStart);
    m_told = std::move(told);
}

// What the command makes of it

Zorv::ErrorStatus Manager::openEntity(ZrDbEntity*& entity, ZrDbObjectId id, bool openErased)
{
    // One copy per object and round: a second call gets the same one. It belongs to the map, so
    // the caller must not delete it. The entry remains even if no copy can be made, and show()
    // then styles the original.
    Copy& copy = m_objects[id];
    if (!copy.entity) {
        const ZrDbObjectPointer<ZrDbEntity> original(id, ZrDb::kForRead, openErased);
        if (!original)
            return original.openStatus();
        if (!original->cloneMeForDragging())
            return Zorv::eNotApplicable;
        copy.entity.reset(ZrDbEntity::cast(original->clone()));
        if (!copy.entity)
            return Zorv::eNull;
        if (const auto* old = ZrDb2dPolyline::cast(copy.entity.get());
            old && options.convertOldStylePolylines())
            copy.entity = old->drawnPolyline();
    }
    entity = copy.entity.get();
    return Zorv::eOk;
}

ZrDbObjectId Manager::originalOf(const ZrDbEntity* copy) const
{
    // Null for an entity that isn't a copy from openEntity(), such as one that the command added
    // itself.
    for (const auto& [id, each] : m_objects)
        if (each.entity && each.entity.get() == copy)
            return id;
    return {};
}

Zorv::ErrorStatus Manager::add(std::unique_ptr<ZrDbEntity> entity, const ZrDbEntity* original)
{
    if (!original) {
        m_added.push_back({std::move(entity), {}});
        return Zorv::eOk;
    }
    // An object can be named by its copy or by the original. The former copy is deleted here, so a
    // caller's pointer to it is dead afterwards; a style set before stays.
    for (auto& [id, each] : m_objects)
        if (each.entity.get() == original || id == original->objectId()) {
            each.entity = std::move(entity);
            return Zorv::eOk;
        }
    for (Copy& each : m_added)
        if (each.entity.get() == original) {
            each.entity = std::move(entity);
            return Zorv::eOk;
        }
    return Zorv::eBadArgument;
}

Zorv::ErrorStatus Manager::setStyle(const ZrDbEntity* entity, const Style& style)
{
    // Copies of objects come first, then added entities. A pointer that came from neither is
    // refused.
    if (const ZrDbObjectId id = originalOf(entity); !id.isNull())
        return setStyle(id, style), Zorv::eOk;
    for (Copy& each : m_added)
        if (each.entity.get() == entity) {
            each.style = style;
            return Zorv::eOk;
        }
    return Zorv::eBadArgument;
}

Zorv::ErrorStatus Manager::highlight(const ZrDbFullSubentPath& path, bool on)
{
    if (path.objectIds().isEmpty())
        return Zorv::eBadArgument;
    const ZrDbObjectId object = path.objectIds().first();
    const ZrDbSubentId& part = path.subentId();
    // Only the outermost object counts: edge 3 of a line within an insert is kept as edge 3 of the
    // insert. The key also makes repeated wishes one. Nothing is drawn until mark().
    const Part key(object, part.type(), part.index());
    if (on)
        m_wanted.emplace(key, ZrDbFullSubentPath(object, part));
    else
        m_wanted.erase(key);
    return Zorv::eOk;
}

// On the screen

void Manager::Picture::show(std::vector<std::unique_ptr<ZrDbEntity>> made)
{
    // The old picture comes off the screen before its entities are replaced, because it refers to
    // them by a bare pointer.
    shown.reset();
    entities = shownTogether(std::move(made));
    if (entities)
        shown.updateEmployee(entities.get());
}

void Manager::show(const SSet& objects, bool isSuspended)
{
    std::vector<std::unique_ptr<ZrDbEntity>> plain, highlighted;
    const auto draw = [&](Copy& copy, const Style& style, ZrCommandPreviewTestAutomation::Hook hook,
                          int place) {
        ZrDbEntity& entity = *copy.entity;
        // An entity that the command has just made may have no layer yet; it gets the defaults of
        // the drawing before it is drawn.
        if (entity.layerId().isNull())
            entity.setDatabaseDefaults(curDwg);
        if (hook)
            hook(&entity, place);
        ZrDragStyleManager::makeTransparent(entity, style.styleTypeForDragged());
        const bool isLit = style.styleTypeForDragged() == Style::Highlighted;
        (isLit ? highlighted : plain).push_back(std::move(copy.entity));
    };
    m_looks.setDragSet(nullptr, {});
    // Drops the copies and styles, yet goes on to the end, since the steps below are what takes
    // the former picture away. Wishes from highlight() stay.
    if (isSuspended) {
        m_objects.clear();
        m_added.clear();
    } else if (options.previewStyle() != Style()) {
        for (const ent_id& entry : objects)
            if (!entry.hasParts()) {
                // Makes an entry for an object that the command left alone, so that it gets the
                // default style. An entry with a copy or a style isn't changed. Of an object with
                // parts only the parts are highlighted.
                m_objects.try_emplace(entry.entity);
            } else {
                ZrArray<ZrDbFullSubentPath> parts;
                extractFullSubentPath(entry, parts);
                for (const ZrDbFullSubentPath& part : parts)
                    highlight(part, true);
            }
    }
    int place = 0;
    for (auto& [id, copy] : m_objects) {
        const Style style = copy.style.value_or(options.previewStyle());
        const bool isSeen = style.styleTypeForDragged() != Style::Hidden;
        // Without a copy the original has to take the look meant for the dragged one. With Normal
        // and Highlighted, an original alone lights up, while beside a copy it stays normal and
        // the copy lights up. A refused entry, Normal and Hidden, keeps its usual look.
        const Style::StyleType look =
            copy.entity || !isSeen ? style.styleTypeForOriginal() : style.styleTypeForDragged();
        if (look == Style::Highlighted)
            highlight(ZrDbFullSubentPath(id), true);
        else if (look == Style::Deleted || look == Style::Hidden)
            m_looks.setEntityDragStyle(id, {look, Style::Normal});
        if (copy.entity && isSeen)
            draw(copy, style, ZrCommandPreviewTestAutomation::GetHookDumpSelectionEntityFunc(), place);
        ++place;
    }
    place = 0;
    for (Copy& copy : m_added) {
        const Style style = copy.style.value_or(Style());
        if (style.styleTypeForDragged() != Style::Hidden)
            draw(copy, style, ZrCommandPreviewTestAutomation::GetHookDumpPreviewEntityFunc(), place);
        ++place;
    }
    m_objects.clear();
    m_added.clear();
    m_looks.endDrawLoop();
    mark(std::exchange(m_wanted, {}));
    m_plain.show(std::move(plain));
    m_highlighted.show(std::move(highlighted));
}

void Manager::mark(std::map<Part, ZrDbFullSubentPath> wanted)
{
    // Marks that are still wanted stay untouched and don't flicker. The outdated ones go first,
    // before an interruption can end the method, so none of them lingers.
    std::erase_if(m_marked, [&](const auto& each) {
        const bool goes = !wanted.contains(each.first);
        if (goes)
            each.second.takeBack();
        return goes;
    });
    for (const auto& [part, path] : wanted) {
        if (isInterrupted())
            return; // the next rest of the pointer brings the others
        if (!m_marked.contains(part))
            m_marked.emplace(part, path);
    }
}

void Manager::reset()
{
    if (SSet* const now = findSelectionSet(&m_set))
        now->wipe(false);
    m_objects.clear();
    m_added.clear();
    m_wanted.clear();
    m_corners.clear();
    m_isKnown = false;
    // Shown as suspended and empty, which removes entities, marks and changed looks in one go. The
    // wishes were cleared above, or they would be marked here.
    show(SSet(), true);
    setError({});
}

void Manager::setError(const ZrString& message)
{
    // The same message isn't told again, otherwise each move of the pointer over a refused object
    // would write another line.
    if (message == m_shownError)
        return;
    m_shownError = message;
    m_badge.reset();
    CZrDynInput* const boxes = zredGetCurDynInputManager();
    if (!message.empty())
        m_badge.emplace(CursorBadge::Refused, BadgePriority::Problem);
    // Visible input boxes also get an empty message, which clears the old one. Without them the
    // text goes to the command line, and the prompt is written again below it.
    if (boxes && boxes->isVisible()) {
        boxes->setErrorMessage(message.c_str());
        boxes->refresh();
    } else if (!message.empty()) {
        aprintf(L"\n%s\n", message);
        prompt(nullptr);
    }
}
