/*
 * Guides one hatch through its command, from the first pick to the finished object. The picked
 * areas and the selected objects are kept as lists; pick(), select() and remove() change them and
 * call show(), which builds a whole hatch from them and copies it into the one in the drawing, or
 * appends it if there is none. For a hatch that existed before, a clone serves as the base of each
 * rebuild and as what hide() puts back. Runs are stacked for each document, so the one begun last
 * has to end first. finish() comes last and settles the hatch.
 */
#include "hatch/HatchRun.h"

#include <algorithm>
#include <functional>
#include <set>

#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbImpHatch.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocManager.h"
#include "drawing/new_curves.h"
#include "geometry/plane.h"
#include "hatch/compared_areas.h"
#include "hatch/hatch_command.h"
#include "hatch/hatch_maker.h"
#include "hatch/message_names.h"
#include "hatch/SelectionWatcher.h"
#include "hatch/united_islands.h"
#include "hatch/whole_outlines.h"
#include "hatch/ZrHatchTALLY.h"
#include "modeler/region.h"
#include "properties/layer_names.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "regeneration/draw_order.h"
#include "requests/drawing_face.h"
#include "requests/selection_filters.h"
#include "selected/document_selections.h"
#include "selected/picking_record.h"
#include "selection/ZrEdSelectionSetService.h"
#include "selection/ZrEidSelHandler.h"
#include "selection/ZrQueryEntity.h"
#include "spaceviews/ShadedCopies.h"
#include "throat/LongChange.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

// What was traced, and how it lies beside other areas: with hundreds of them that is worked out once, not at
// each further click.
class PickedLoops
{
public:
    PickedLoops(std::vector<ZrDbHatchLoop> loops) : m_loops(std::move(loops)) {}

    const std::vector<ZrDbHatchLoop>& all() const { return m_loops; }
    // The result is kept for one style and worked out again when another is asked for. The
    // reference holds until then, or until toChange() is called.
    const std::vector<ZrDbHatchLoop>& besideOthers(ZrDbHatch::HatchStyle style)
    {
        if (!m_besideOthers || m_besideOthers->style != style)
            m_besideOthers = {style, loopsBesideOthers(m_loops, style)};
        return m_besideOthers->loops;
    }
    std::vector<ZrDbHatchLoop>& toChange()
    {
        // Whoever gets the loops may change them, so the derived ones go first. Take this
        // reference anew for each change: one kept across besideOthers() would alter the loops
        // behind its stored result.
        m_besideOthers.reset();
        return m_loops;
    }

private:
    struct BesideOthers {
        ZrDbHatch::HatchStyle style;
        std::vector<ZrDbHatchLoop> loops;
    };
    std::vector<ZrDbHatchLoop> m_loops;
    std::optional<BesideOthers> m_besideOthers;
};

struct HatchRun::Pick {
    std::vector<ZrGePoint2d> seeds;
    AreaMark area;
    bool hasGap;
    PickedLoops loops;
};

static ZrGePoint3d originOf(const ZrDbHatch& hatch)
{
    const ZrGePoint2d inPlane = hatch.originPoint();
    return hatch.impHatch()->toWorld() * ZrGePoint3d(inPlane.x, inPlane.y, 0);
}

static void takeLookOf(const ZrDbHatch& hatch, fb0data& settings)
{
    settings.pattern.color = hatch.color();
    settings.pattern.background = hatch.backgroundColor();
    settings.originMode = 0;
}

// The one that runs in each drawing.
struct RunningHatch {
    const HatchRun* run = nullptr;
    HatchRun* selecting = nullptr; // objects, and the user may go on changing how it looks
};

// What lies below the hatch that grows can be clicked nevertheless.
[[maybe_unused]] static const bool isClickedThrough = [] {
    growingObject = [] {
        const HatchRun* const run = HatchRun::current();
        return run ? run->hatch() : ZrDbObjectId();
    };
    return true;
}();

static void showChangedLook()
{
    ZrDocGlobals* const document = GetDocGlobals();
    // Only select() sets this pointer, so at other times a changed variable touches no hatch. A
    // missing document counts as no run.
    if (HatchRun* const run = document ? document->part<RunningHatch>().selecting : nullptr)
        run->takeVariables();
}
[[maybe_unused]] static const bool showsChangedLook = std::ranges::all_of(
    std::initializer_list<const wchar_t*>{
        L"HATCHTYPE", L"HPNAME", L"HPANG", L"HPSCALE", L"HPSPACE", L"HPDOUBLE", L"HPCOLOR",
        L"HPBACKGROUNDCOLOR", L"HPLAYER", L"HPTRANSPARENCY", L"HPISLANDDETECTION", L"GFNAME", L"GFANG",
        L"GFSHIFT", L"GFCLR1", L"GFCLR2", L"GFCLRSTATE", L"GFCLRLUM", L"HPORIGINMODE"},
    [](const wchar_t* variable) { return whenVariableChanges(variable, showChangedLook); });

const HatchRun* HatchRun::current()
{
    ZrDocGlobals* const document = GetDocGlobals();
    return document ? document->part<RunningHatch>().run : nullptr;
}

// The new run puts itself in front and remembers the one it replaced; the destructor puts that one
// back. Both go through the current document, so the same one must be current at both times.
HatchRun::HatchRun() : m_outer(std::exchange(GetDocGlobals()->part<RunningHatch>().run, this))
{
    ZrBoundaryHatchCmd::getHatchInfoFromSysvar(settings);
    m_chosenOriginMode = settings.originMode;
}
HatchRun::HatchRun(ZrDbObjectId id)
    : settings(settingsOf(id)), m_hatch(id),
      m_outer(std::exchange(GetDocGlobals()->part<RunningHatch>().run, this))
{
    const ZrDbObjectPointer<ZrDbHatch> hatch(id);
    m_before.reset(static_cast<ZrDbHatch*>(hatch->clone()));
    takeAreaOf(*hatch);
    takeLookOf(*hatch, settings);
    settings.origin = originOf(*hatch);
    settings.associative = hatch->associative(); // its boundary may be gone
    // Kept apart from settings.originMode, which takeLookOf() has set to 0: takeVariables() needs
    // the variable's value to see whether the user changes it.
    m_chosenOriginMode = static_cast<short>(getSysVarInt(L"HPORIGINMODE"));
}

HatchRun::~HatchRun()
{
    GetDocGlobals()->part<RunningHatch>().run = m_outer;
}

void HatchRun::takeAreaOf(const ZrDbHatch& hatch)
{
    const ZrDbImpHatch& data = *hatch.impHatch();
    m_picks.clear();
    // The old outline becomes a single pick, whatever number of loops it has, so undo() would take
    // it back as a whole.
    m_picks.push_back({data.seedPoints, {}, false, data.loops});
}

std::unique_ptr<ZrDbHatch> HatchRun::bare() const
{
    if (!m_before)
        return newHatch();
    std::unique_ptr<ZrDbHatch> hatch(static_cast<ZrDbHatch*>(m_before->clone()));
    hatch->impHatch()->loops.clear();
    hatch->impHatch()->seedPoints.clear();
    return hatch;
}

// An origin that was set for this hatch alone is in no variable, until the user chooses another one there.
void HatchRun::takeVariables()
{
    const fb0data before = settings;
    ZrBoundaryHatchCmd::getHatchInfoFromSysvar(settings);
    settings.origin = before.origin;
    // With HPORIGINMODE at 1 and the hatch's own mode at 0, a change of HPANG finds 1 again and
    // puts the 0 back. Once the variable goes to 2, the 2 stays.
    if (std::exchange(m_chosenOriginMode, settings.originMode) == settings.originMode)
        settings.originMode = before.originMode;
    settings.keepsOrigin = before.keepsOrigin;
    if (settings != before)
        show();
}

// What was traced across a gap can't be found again: it follows nobody.
fb0data HatchRun::effectiveSettings() const
{
    fb0data wanted = settings;
    // Worked out on a copy, so the user's wish survives: when the pick with the gap is undone, an
    // associative hatch is possible again.
    wanted.associative =
        wanted.associative && std::ranges::none_of(m_picks, [](const Pick& pick) { return pick.hasGap; });
    return wanted;
}

std::unique_ptr<ZrDbEntity> HatchRun::previewAt(const ZrGePoint3d& point)
{
    return m_preview.at(point, settings, choice);
}

// The look of a hatch that is there; its origin only if HPINHERIT wants that.
void HatchRun::match()
{
    EntityPick pick;
    while (askObject(Message::AskHatchToMatch, pick, {.isChanged = false}).isGiven()) {
        const ZrDbObjectPointer<ZrDbHatch> hatch(pick.entry.entity);
        if (!hatch) {
            say(Message::NoHatch);
            continue;
        }
        const ZrGePoint3d origin = settings.origin;
        settings = settingsOf(pick.entry.entity);
        takeLookOf(*hatch, settings);
        settings.origin = getSysVarInt(L"HPINHERIT") ? originOf(*hatch) : origin;
        ZrBoundaryHatchCmd::setHatchInfoToSysvar(settings, false);
        // Read back only after the settings went into the variables; before that, HPNAME would
        // still hold the former pattern.
        settings.pattern.own.variable = getSysVarString(L"HPNAME");
        return;
    }
}

// An area that was found is recorded too if it has a gap, so this has to be called before pick()
// turns the failures away.
static void recordFailure(const TracedArea& area)
{
    using Error = ZrHatchTALLY::ErrorType;
    if (area.result == TraceResult::OnObject)
        ZrHatchTALLY::logHatchCommandError(Error::PointOnObject);
    else if (area.result == TraceResult::Beside)
        ZrHatchTALLY::logHatchCommandError(Error::PointBeside);
    else if (area.result == TraceResult::Open)
        ZrHatchTALLY::logHatchCommandError(area.openEnds.empty() ? Error::NoBoundary : Error::NotClosed);
    else if (area.hasGap())
        ZrHatchTALLY::logHatchCommandError(Error::OpenBoundary);
    if (!area.openEnds.empty())
        ZrHatchTALLY::logSubsequentCommands();
}

// Also by what was selected, or hatched before: what counts twice would be left out.
bool HatchRun::isKnown(const Pick& picked) const
{
    const ZrDbObjectPointer<ZrDbHatch> hatch(m_hatch);
    return (hatch && isHatched(picked.loops.all(), *HatchByPlace(*hatch).around(picked.loops.all()))) ||
           std::ranges::any_of(m_picks, [&](const Pick& other) { return other.area == picked.area; });
}

void HatchRun::pick(const ZrGePoint3d& point)
{
    TracedArea area = traceAreaOrTell(point, choice);
    recordFailure(area);
    if (area.result != TraceResult::Found)
        return;
    // Braces evaluate from left to right: the mark and the gap are read before the loops are moved
    // out of the area. Another order of the members would break that.
    Pick picked{{{point.x, point.y}}, area.mark(), area.hasGap(), hatchLoops(std::move(area.loops))};
    if (isKnown(picked)) {
        ZrHatchTALLY::logHatchCommandError(ZrHatchTALLY::ErrorType::Known);
        say(Message::PickedTwice);
        return;
    }
    m_picks.push_back(std::move(picked));
    if (!show())
        m_picks.pop_back();
}

// The hatch is seen while it grows; it can't bound itself.
void HatchRun::select()
{
    const ZrDbObjectIdArray before = m_objects;
    const int many = getSysVarInt(L"HPOBJWARNING");
    // Each call starts from the objects known before the selection, so what the user deselects
    // drops out again. The set keeps duplicates and the hatch itself from being added.
    const auto take = [&](const ZrDbObjectIdArray& objects, Failure failure) {
        std::set<ZrDbObjectId> known(before.begin(), before.end());
        known.insert(m_hatch);
        m_objects = before;
        for (const ZrDbObjectId each : objects)
            if (known.insert(each).second)
                m_objects.append(each);
        return show(failure);
    };
    int status = 0;
    {
        HatchRun*& selecting = GetDocGlobals()->part<RunningHatch>().selecting;
        // The guard restores the former pointer however the block is left, so variables changed
        // later don't redraw this run.
        const ZrScopeGuard putBack([&, before = std::exchange(selecting, this)] { selecting = before; });
        const SelectionWatcher watcher(zrDocManagerPtr()->curDocument(), m_hatch,
                                       [&](const ZrDbObjectIdArray& selected) {
                                           // Each change of the selection is drawn at once, up to
                                           // the number in HPOBJWARNING: with 100, a selection of
                                           // 101 objects waits until it is done and confirmed.
                                           if (selected.length() <= many)
                                               take(selected, Failure::Silent);
                                       });
        ZrEntitySelectorPrompts prompts;
        status =
            ZrEidSelHandler().MakeEntitySelection(SelectionFlag::InSpace, RejectBit::ForReading, prompts);
    }
    const ZrDbObjectIdArray objects = documentSelections()->previous.ids();
    // The question comes only when something was selected, there is too much of it and no script
    // answers. A No counts as an empty selection, which leaves the former objects.
    const bool isWanted = status > 0 && (objects.length() <= many || activity().scriptAnswers ||
                                         askYesNo({Message::AskWhetherToTakeSoMany, many}, false).is(L"Yes"));
    const LongChange all;
    if (!take(isWanted ? objects : ZrDbObjectIdArray(), Failure::IsTold) && !zr::isStopped()) {
        // The failed selection is taken back and the hatch built again from what bounded it
        // before.
        m_objects = before;
        show();
    } else if (const ZrDbObjectPointer<ZrDbHatch> hatch(m_hatch); hatch) {
        tellOfThoseLeftOut(m_objects, *hatch);
    }
}

void HatchRun::undo()
{
    // Only the list gets shorter; the hatch in the drawing follows with the next show().
    if (m_picks.empty())
        say(Message::NoPickToUndo);
    else
        m_picks.pop_back();
}

// Loops of the objects that the user picks bound nothing then. False: he cancelled that.
bool HatchRun::remove()
{
    if (m_picks.empty() && m_objects.isEmpty()) {
        say(Message::NothingToRemove);
        return true;
    }
    std::vector<std::pair<std::vector<Pick>, ZrDbObjectIdArray>> before;
    for (;;) {
        EntityPick pick;
        // Undo is offered only once there is a state to go back to, since before.back() needs one.
        const Answer answer = askObject(before.empty() ? Message::AskIsland : Message::AskIslandOrUndo, pick,
                                        {.isChanged = false});
        if (answer.isNothing() || answer.isCancelled())
            return answer.isNothing();
        if (answer.is(L"Undo")) {
            std::tie(m_picks, m_objects) = before.back();
            before.pop_back();
        } else if (answer.isGiven()) {
            // The state is kept before the removal changes it, and dropped again if nothing was
            // removed, so each Undo takes back one real removal.
            before.emplace_back(m_picks, m_objects);
            if (!(pick.place ? removeLoopsAt(*pick.place) : removeLoopsOf(pick.entry.entity))) {
                before.pop_back();
                say(Message::BoundsNothing);
            }
        }
        show();
    }
}

ZrDbObjectIdArray HatchRun::boundary() const
{
    ZrDbObjectIdArray objects = m_objects;
    for (const Pick& pick : m_picks)
        for (const ZrDbHatchLoop& loop : pick.loops.all())
            for (const ZrDbObjectId source : loop.sources)
                if (!objects.contains(source))
                    objects.append(source);
    return objects;
}

// Who gives the dialog up later keeps the boundary.
bool HatchRun::recreateBoundary()
{
    const bool goesOn = ::recreateBoundary(m_hatch);
    const ZrDbObjectPointer<ZrDbHatch> hatch(m_hatch);
    const ZrDbImpHatch& data = *hatch->impHatch();
    // The picks and the clone take over the new outline: otherwise hide() would put back loops
    // that the new boundary has replaced. The run must have begun with an existing hatch, since
    // only then is there an m_before.
    takeAreaOf(*hatch);
    m_objects = {};
    m_before->impHatch()->loops = data.loops;
    m_before->impHatch()->isAssociative = data.isAssociative;
    settings.associative = data.isAssociative;
    return goesOn;
}

bool HatchRun::removeLoopsAt(const LocalPoint& point)
{
    constexpr int all = QueryFlag::AllUnderTheBox | QueryFlag::WithoutGroups; // the hatch lies there too
    ZrQueryEntity query;
    const SSet& under = query.DoPick(point, all, RejectBit::ForEditing);
    bool isFound = false;
    // After the first object that bounds something the others under the box are left alone, so one
    // click removes one object's loops.
    for (const ent_id& each : under)
        isFound = isFound || removeLoopsOf(each.entity);
    return isFound || removeLostAreaAt(inWorld(point));
}

bool HatchRun::removeLostAreaAt(const ZrGePoint3d& world)
{
    const ZrDbObjectPointer<ZrDbHatch> hatch(m_hatch);
    for (Pick& pick : m_picks) {
        const std::vector<std::size_t> area =
            hatch ? lostAreaAt(pick.loops.all(), hatch->impHatch()->planePoint(world))
                  : std::vector<std::size_t>();
        if (area.empty())
            continue;
        std::vector<ZrDbHatchLoop>& loops = pick.loops.toChange();
        // Erased from the back, which needs rising indexes: of 1 and 3, loop 3 goes first. The
        // other way round, loop 3 would have moved to place 2 and a wrong one would go.
        std::for_each(area.rbegin(), area.rend(), [&](std::size_t loop) {
            loops.erase(loops.begin() + static_cast<std::ptrdiff_t>(loop));
        });
        return true;
    }
    return false;
}

bool HatchRun::removeLoopsOf(ZrDbObjectId object)
{
    bool isFound = m_objects.removeFirst(object);
    for (Pick& pick : m_picks)
        isFound |= std::erase_if(pick.loops.toChange(), [=](const ZrDbHatchLoop& loop) {
                       return loop.sources.contains(object);
                   }) > 0;
    // An emptied pick would still hand its seed points to the hatch in show() and count there as a
    // further area.
    std::erase_if(m_picks, [](const Pick& pick) { return pick.loops.all().empty(); });
    return isFound;
}

// Hatches lie in the user's plane.
static bool liesAcross(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    ZrGePlane plane;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    return entity && entity->getPlane(plane, planarity) == Zorv::eOk && planarity == ZrDb::kPlanar &&
           !plane.normal().isParallelTo(csps->zAxis());
}

// It was made of these objects alone. Regions say themselves what they fill, also in their own holes.
static bool showsRegionsWhole(const ZrDbHatch& hatch, const ZrDbObjectIdArray& objects)
{
    constexpr double little = 1e-6; // beside each other: where they lie over each other, islands have a say
    double whole = 0;
    for (const ZrDbObjectId id : objects) {
        const ZrDbObjectPointer<ZrDbRegion> region(id);
        double area = 0;
        if (!region || region->getArea(area) != Zorv::eOk)
            return false;
        whole += area;
    }
    // The tolerance grows with the area: two regions of 100 each may be off by 0.0002 together.
    return std::fabs(filledArea(hatch.impHatch()->loops) - whole) <= little * whole;
}

bool HatchRun::show(Failure failure)
{
    // The new hatch is built aside, and the one in the drawing is touched only when all its parts
    // have worked or when no loop is left. False means that the last change gave no hatch; pick()
    // and select() then take it back.
    std::unique_ptr<ZrDbHatch> hatch = bare();
    ZrDbImpHatch& data = *hatch->impHatch();
    const auto style = static_cast<ZrDbHatch::HatchStyle>(settings.pattern.islandStyle);
    for (Pick& pick : m_picks) {
        // For a hatch that was there before, only areas after the first go through addArea(): the
        // first one finds nothing in the hatch yet to be joined to.
        if (m_before && !data.loops.empty()) { // which may lie where nothing bounds it any more
            if (!addArea(pick.loops.all(), *hatch))
                return false;
        } else {
            const std::vector<ZrDbHatchLoop>& loops =
                m_picks.size() == 1 ? pick.loops.all() : pick.loops.besideOthers(style);
            data.loops.insert(data.loops.end(), loops.begin(), loops.end());
        }
        data.seedPoints.insert(data.seedPoints.end(), pick.seeds.begin(), pick.seeds.end());
    }
    if (!m_objects.isEmpty()) {
        data.markLoopRoles();
        addLoopsOf(m_objects, *hatch);
    }
    if (data.loops.empty()) {
        hide();
        if (!m_objects.isEmpty() && failure == Failure::IsTold && !zr::isStopped())
            say(std::any_of(m_objects.begin(), m_objects.end(), liesAcross) ? Message::BoundaryLiesAcross
                                                                            : Message::CannotHatch);
        return m_objects.isEmpty();
    }
    fb0data used = effectiveSettings();
    // Changed in the copy only: the user's island style remains in the settings for the next
    // build.
    if (m_picks.empty() && used.pattern.islandStyle == ZrDbHatch::kOuter &&
        showsRegionsWhole(*hatch, m_objects))
        used.pattern.islandStyle = ZrDbHatch::kNormal;
    if (!finishHatch(*hatch, used, failure))
        return false;
    // Another draw order or another choice about boundaries makes a new hatch start over: it is
    // deleted here and appended again below. A hatch from before stays the same object.
    const std::pair order(settings.drawOrder, settings.retainBoundaries);
    if (std::exchange(m_order, order) != order && !m_before)
        hide(); // a new one begins on top
    // Read after hide() may have cleared the id, so a hatch that starts over is placed again even
    // in a silent build.
    const bool isShown = !m_hatch.isNull();
    if (const ZrDbObjectPointer<ZrDbHatch> shown(m_hatch, ZrDb::kForWrite); shown)
        shown->copyFrom(hatch.get());
    else if (ZrDbHatch* const added = hatch.release(); apndrZrDbEntity(added) == Zorv::eOk)
        m_hatch = added->objectId();
    if (!isShown || failure == Failure::IsTold) // while a window is drawn, it would take too long
        place();
    return true;
}

// Where it will lie in the end: the user sees whether it covers something, or is covered.
void HatchRun::place()
{
    const bool isBesideBoundary = settings.drawOrder > static_cast<int>(DrawOrderPlace::Top);
    if (m_before || m_hatch.isNull() || (isBesideBoundary && settings.retainBoundaries))
        return; // new outlines lie on top
    ZrDbObjectIdArray boundary;
    if (const ZrDbObjectPointer<ZrDbHatch> hatch(m_hatch); hatch)
        hatch->getAssocObjIds(boundary);
    placeInOrder({m_hatch}, boundary, settings.drawOrder);
}

void HatchRun::hide()
{
    // A hatch from before gets its old contents back and keeps its id; a new one is deleted, and
    // the cleared id lets show() append another.
    if (const ZrDbObjectPointer<ZrDbHatch> hatch(m_hatch, ZrDb::kForWrite); hatch && m_before) {
        hatch->copyFrom(m_before.get());
        return;
    }
    if (!m_hatch.isNull())
        delent(m_hatch);
    m_hatch = {};
}

void HatchRun::finish()
{
    if (m_hatch.isNull())
        return;
    // The pointer goes out of scope before settleHatch() gets the id, so the hatch is no longer
    // held here by then.
    if (const ZrDbObjectPointer<ZrDbHatch> hatch(m_hatch, ZrDb::kForWrite); hatch)
        followWholeOutlines(*hatch);
    settleHatch(m_hatch, effectiveSettings());
    if (!m_before && !settings.layer.isNull()) // who sees nothing would make it once more
        tellIfHidden(settings.layer);
}
