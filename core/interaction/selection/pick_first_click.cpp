// The user clicks, or draws a window, while no command runs.
#include "application/document_region.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocManager.h"
#include "input/CZrGetUserInput.h"
#include "input/temporary_variable.h"
#include "requests/DocumentInput.h"
#include "requests/edit_requests.h"
#include "requests/keyword_text.h"
#include "requests/last_point.h"
#include "requests/pointer_questions.h"
#include "requests/typed_text.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "selection/message_names.h"
#include "selection/pick_first.h"
#include "selection/private/outline_input.h"
#include "selection/private/part_hints.h"
#include "selection/private/ZrPickFirstHandler.h"
#include "selection/sub_selection.h"
#include "selection/ZrQueryEntity.h"
#include "selection/ZrSelectionPreview.h"
#include "settings/preferences.h"
#include "snapping/grid_and_ortho.h"
#include "throat/exported_lookup.h"
#include "variables/system_variables.h"
#include "viewports/view_transforms.h"

namespace
{

// The reject mask for the searches of this file and for the preview in window(), so that what
// stands out while the user draws follows the same mask as the search after it.
constexpr int refused = RejectBit::OtherSpace | RejectBit::SheetViewport;

// Drawn with the button down, from a place to where it comes up. A cancelled one ends where it began.
ZrGePoint3d drawTo(const ZrGePoint3d& from)
{
    // PICKDRAG 1 means press, drag and release. It is lent for this one drawing, because the
    // button is already down when the drawing begins.
    constexpr int drawn = 1;
    const TemporaryVariable pickDrag(L"PICKDRAG", drawn);
    const ZrGePoint3d lastPoint = lastInputPoint();
    setLastInputPoint(from);
    CZrGetUserInput input;
    upacket packet;
    packet.controlBits = openWindow();
    PickedWindow corners;
    // from comes in local coordinates and the result is in world coordinates. Both ways convert:
    // here for a drawing without a value, and by cvdtw() in place for the drawn corner.
    ZrGePoint3d to = inWorld(LocalPoint::ofNumbers(from));
    if (input.GetWindow(&packet, corners) == UDStatus::Value) {
        to = {corners.to.x, corners.to.y, 0};
        cvdtw(to.data());
    }
    setLastInputPoint(lastPoint);
    return to;
}

LNSEL_TYP methodOf(SelectionWay way)
{
    // Whatever isn't one of the three outlines counts as a box. window() relies on it: its way
    // stays Box for a plain rectangle and for a lasso.
    return way == SelectionWay::Fence             ? LNSEL_FENCE
           : way == SelectionWay::WindowPolygon   ? LNSEL_WPOLYGON
           : way == SelectionWay::CrossingPolygon ? LNSEL_CPOLYGON
                                                  : LNSEL_BOX;
}

} // namespace

// PICKADD 3 keeps what is picked when nothing lies where the user clicks with Shift.
ZrPickFirstHandler::Click::Click(const upacket& packet)
    : how(mergeOfPick(packet)), isShifted(packet.resultBits & PickKey::Other),
      isByFinger(packet.resultBits & InputResult::Touch),
      isToggling(packet.resultBits & (InputResult::Touch | InputResult::Stylus)),
      takesParts(packet.resultBits & PickKey::Part), takesAnyPart(packet.resultBits & PickKey::AnyPart),
      asksWhich(packet.resultBits & PickKey::Which), drawsNoWindow(packet.resultBits & PickKey::NoWindow),
      drawsOnlyWindows(packet.resultBits & PickKey::OnlyWindow),
      clearsWhereNothingLies(!isPickaddSSetAddMode() && activity().userAnswers() &&
                             !(isShifted && getSysVarInt(L"PICKADD") == 3))
{
}

// Searches at the pointer first, then lets a window begin, then asks for parts, and at last merges
// what was found. Steps that wait for the user can outlive the document, so m_picked is touched
// after them only if the document still exists.
bool ZrPickFirstHandler::pick(const Click& click)
{
    const ZrGePoint3d place =
        snapgridlegacy() ? documentInput()->drawingPoint.numbers() : documentInput()->pointerPoint.numbers();
    DestroyedDocWatcher watcher;
    watcher.setDocToWatch(zrDocManagerPtr()->curDocument(), true);
    const int flags = (click.takesParts ? QueryFlag::Parts : QueryFlag::TopLevel) | QueryFlag::InSpace |
                      (click.takesAnyPart ? QueryFlag::AnyPart : 0);
    const int automatic = getSysVarInt(L"PICKAUTO");
    ZrQueryEntity query;
    query.SetSelected(&m_picked, click.how != PickMerge::Remove);
    if (click.asksWhich) {
        SSet& chosen = query.DoWhichPick(place, flags, refused);
        if (!watcher.isDestroyed() && !chosen.is_empty())
            merge({query, describeAnswer(LNSEL_PICK_ALL, query, {inWorld(LocalPoint::ofNumbers(place))})},
                  click.how, click);
        return true;
    }
    // With OnlyWindow no search is made at the pointer. The query's set, still unfilled, stands in
    // for the result, and the click goes on as one that hit nothing.
    SSet& found = click.drawsOnlyWindows
                      ? query.GetSelectionSet()
                      : query.DoPick(LocalPoint::ofNumbers(place), flags, refused, click.isByFinger);
    const bool isHit = !found.is_empty();
    if (!isHit) {
        // A click for parts may miss every part and still lie on an object. Unless PICKAUTO has
        // AlsoOnObjects, such a click begins no window; the second search, without flags, finds
        // that out.
        const bool liesOnObject =
            click.takesParts && !(automatic & PickAuto::AlsoOnObjects) &&
            !ZrQueryEntity().DoPick(LocalPoint::ofNumbers(place), 0, refused).is_empty();
        // pickParts() stands last because it can run a drawing of its own and change m_picked. The
        // tests before it must have let the click through first.
        if (automatic < PickAuto::WindowsBegin || click.drawsNoWindow || liesOnObject ||
            pickParts(place, click, m_picked) != PartPick::Nothing)
            return true;
        letGoOfParts(found);
    }
    // On a hit a window may begin only over something not yet picked: with A picked, pressing on A
    // goes on to its parts, while pressing on B may draw. NoWindow also gets in here, and window()
    // then drops what was drawn.
    const bool mayDraw = automatic & PickAuto::AlsoOnObjects || click.drawsNoWindow;
    // window() returns Click only if it started on an object, so after a miss this always leaves.
    // Below this line found isn't empty.
    if (!isHit || (mayDraw && !found.isContainedIn(m_picked)))
        if (const Drawn drawn = window(place, click, isHit, flags); drawn != Drawn::Click)
            return drawn != Drawn::Text;

    if (click.takesParts) {
        showBalloonForSubobjFilter();
        noteCtrlPick(found, m_picked);
    }
    PickMerge how = click.how;
    if (!found.has_subents()) {
        // What is already picked is asked before what was just found. Removes turns the merge into
        // a removal: a click with Shift on a picked object without selected parts takes it out.
        // Only for the found set makes the merge a replacement.
        const PartPick already = pickParts(place, click, m_picked);
        if (already == PartPick::Only)
            keepOnly(found);
        if (already == PartPick::Only || already == PartPick::Changed)
            return true;
        if (already == PartPick::Removes)
            how = PickMerge::Remove;
        else if (pickParts(place, click, found) == PartPick::Only)
            how = PickMerge::Replace;
    }
    // A document that closes during the first pickParts() comes back as Changed and has left
    // above. If it closes during the second, the code arrives here, and merge() must not run.
    if (!watcher.isDestroyed())
        merge({query, describeAnswer(LNSEL_PICK, query, {inWorld(LocalPoint::ofNumbers(place))})}, how,
              click);
    return true;
}

// Parts in the way of an application

ZrPickFirstHandler::PartPick ZrPickFirstHandler::subSelect(const SubSelectHit& hit, const ZrGePoint3d& from,
                                                           const ZrGePoint3d& to, bool adds, SSet& set)
{
    using Answer = ZrEdSubSelectFilter::Answer;
    const bool isPicked = &set == &m_picked;
    // Marks are on the screen only for the picked set while it is shown; otherwise the place stays
    // -1. The mark comes off before the filter answers and goes back on afterwards, so that it
    // doesn't cover the marks of the parts.
    const int place = isPicked && pickFirstState()->isShown ? set.find(hit.entity) : -1;
    set.highlight(place, false);
    const Answer answer = ::subSelect(hit, from, to, {adds, isPicked, false}, set);
    set.highlight(place, true);
    if (answer == Answer::Nothing)
        return PartPick::Nothing;
    // Remembers the object whose parts alone are meant, or null after another answer. merge()
    // reads it to decide whether the next object replaces this one. The answer Nothing has
    // returned before and leaves the former value.
    pickFirstState()->onlyForParts = answer == Answer::Only ? hit.entity : ZrDbObjectId();
    if (isPicked)
        changed();
    return answer == Answer::Only ? PartPick::Only : PartPick::Changed;
}

ZrPickFirstHandler::PartPick ZrPickFirstHandler::pickParts(const ZrGePoint3d& place, const Click& click,
                                                           SSet& set)
{
    const SubSelectHit hit =
        hitTest(inWorld(LocalPoint::ofNumbers(place)), set, SelectionFilterFlag::PickedFirst);
    if (!hit)
        return PartPick::Nothing;
    // Shift toggles in both sets, finger and stylus only among the picked. So a tap on a picked
    // object removes it, while a tap on a newly found one goes on to its parts.
    const bool toggles = click.isShifted || (click.isToggling && &set == &m_picked);
    if (toggles && !isSubSelected(hit.entity))
        return PartPick::Removes;
    DestroyedDocWatcher watcher;
    watcher.setDocToWatch(zrDocManagerPtr()->curDocument(), true);
    const ZrGePoint3d to = drawTo(place);
    // Changed tells the caller that nothing is left to do, which also fits a document that closed
    // during the drawing. place is local for drawTo(), but subSelect() wants both ends in world
    // coordinates.
    return watcher.isDestroyed()
               ? PartPick::Changed
               : subSelect(hit, inWorld(LocalPoint::ofNumbers(place)), to, click.isShifted, set);
}

void ZrPickFirstHandler::keepOnly(const SSet& staying)
{
    // The entries that go are gathered first and culled together, since m_picked can't shrink
    // while the loop walks it. With A, B and C picked and B staying, gone holds A and C.
    SSet gone;
    for (const ent_id& entry : m_picked)
        if (staying.find(entry) < 0)
            gone.grow(entry);
    if (cull(std::move(gone)))
        changed();
}

void ZrPickFirstHandler::letGoOfParts(const SSet& staying)
{
    SSet gone;
    // Parts are selected by sub-select filters, so without an active filter no entry is gathered.
    // An empty staying, as after a click on nothing, gives up each picked object with selected
    // parts.
    if (!currentInputPointManager()->activeSubSelectFilters().empty())
        for (const ent_id& entry : m_picked)
            if (staying.find(entry) < 0 && isSubSelected(entry.entity))
                gone.grow(entry);
    if (cull(std::move(gone)))
        changed();
}

// What was found

void ZrPickFirstHandler::merge(const Found& given, PickMerge how, const Click& click)
{
    SSet& found = given.query.GetSelectionSet();
    how = settled(how, found, m_picked);
    SSet none;
    // For a replacement the filters are shown an empty selection, because what is picked now is
    // about to go.
    SSet& selected = how == PickMerge::Replace ? none : m_picked;
    SelectionAnswer answer = given.answer;
    answer.flags |= SelectionFilterFlag::PickedFirst;
    const SelectionFilters filters(0);
    if (found.is_empty())
        filters.failed(how != PickMerge::Remove, selected, found, answer);
    else if (filters.areAny() && how == PickMerge::Remove)
        filters.beforeRemoving(selected, found, answer);
    else if (filters.areAny())
        filters.beforeAdding(selected, found, answer);
    // Asked again after the filters, which get found to change and may have emptied it. With
    // nothing found the picked objects stay, unless the click clears; then the code goes on to the
    // wipe below.
    if (found.is_empty() && (m_picked.is_empty() || !click.clearsWhereNothingLies))
        return;

    show(true);
    const ZrDbObjectId onlyForParts = pickFirstState()->onlyForParts;
    // Adding turns into replacing when the one picked object is there for its parts only, still
    // has some selected, and isn't among the found. The click has then moved on to another object.
    const bool letsGo = !onlyForParts.isNull() && how == PickMerge::Add && m_picked.count() == 1 &&
                        m_picked.find(onlyForParts) >= 0 && found.find(onlyForParts) < 0 &&
                        isSubSelected(onlyForParts);
    if (how == PickMerge::Replace || found.is_empty() || letsGo) {
        // Parts have to be given up while their objects are still in m_picked, so this comes
        // before the wipe.
        letGoOfParts(found);
        m_picked.wipe(true);
    }
    const ZrEdImpInputPointManager* const manager = currentInputPointManager();
    const bool isPlain = !click.isShifted && !click.takesParts;
    const MergeOptions options{true, isPlain && manager && manager->duplicateSelectionsAllowed(), nullptr,
                               answer.flags | SelectionFilterFlag::Parts};
    // Gathered before the set operation, which gets found as well; the count in the report is
    // taken after it.
    const auto objects = pickedObjects(found, answer.subMode, how != PickMerge::Remove);
    if (how == PickMerge::Remove)
        kOpRemoveSelection(found, m_picked, options);
    else
        kOpAddSelection(found, m_picked, options);
    CanvasActionTelemetryReporter::reportPicked(objects, m_picked.count());
    pickFirstState()->isShown = !m_picked.is_empty();
    changed();
}

ZrPickFirstHandler::Drawn ZrPickFirstHandler::window(const ZrGePoint3d& from, const Click& click,
                                                     bool startedOnObject, int flags)
{
    DestroyedDocWatcher watcher;
    watcher.setDocToWatch(zrDocManagerPtr()->curDocument(), true);
    const ZrGePoint3d lastPoint = lastInputPoint();
    setLastInputPoint(from);
    // Lowered again below, once the document is known to exist still. A return put between the two
    // would leave it raised.
    activityOf(*GetDocGlobals()).picksByWindow = true;
    CZrGetUserInput input;
    upacket packet;
    packet.controlBits = openWindow() | InputControl::ArbitraryText;
    PickedWindow corners;
    // corners keeps a bare pointer into this string, so it has to live until the input is over.
    const ZrString text = rcCoreMsg(Message::OtherCornerOrOutline);
    corners.secondPrompt = text.c_str();
    corners.secondKeywords = SelectionWays::outlines().keywords().c_str();
    corners.takesLasso = true;
    corners.takesClick = startedOnObject;
    using Mode = ZrSelectionPreviewMode;
    const Mode shown(LNSEL_BOX, &m_picked, click.how == PickMerge::Remove ? Mode::Remove : Mode::Add, flags,
                     refused);
    // Held in an optional so that the preview can end before the results are used, and before the
    // test for a closed document.
    std::optional<ZrSelectionPreviewEnabler> preview(std::in_place, nullptr, shown);
    corners.whileDrawn = preview->follower();
    int status = input.GetWindowWithTransparency(&packet, corners);
    if (status > 0 && !keywordMeant(tbfr, corners.secondKeywords))
        status = UDStatus::Text; // half a word of an option is a command: "c" draws a circle
    std::vector<ZrGePoint3d> outline{from};
    // A positive status is the number of an outline option. A typed word that became Text just
    // above isn't taken for one.
    const bool drawsOutline = !watcher.isDestroyed() && status > 0;
    SelectionWay way = drawsOutline ? SelectionWays::outlines().at(status) : SelectionWay::Box;
    // Null, an empty answer, is how the user finishes an outline, so it counts as a value here,
    // and any other end as cancelled.
    if (drawsOutline)
        status = askOutline(input, watcher, way, outline, preview->follower(), &way) == UDStatus::Null
                     ? UDStatus::Value
                     : UDStatus::Cancelled;
    preview.reset();
    if (watcher.isDestroyed())
        return Drawn::Nothing;
    activityOf(*GetDocGlobals()).picksByWindow = false;
    setLastInputPoint(lastPoint);
    // Asked before the status, so that pick() can treat a press and release on an object as a
    // plain click.
    if (startedOnObject && corners.isClick)
        return Drawn::Click;
    if (status != UDStatus::Value)
        return status == UDStatus::Text ? Drawn::Text : Drawn::Nothing;
    bool isTaken = click.drawsNoWindow;
    // Listeners may claim a plain rectangle for themselves; a lasso or another outline isn't
    // offered to them. After NoWindow the drawing counts as taken from the start.
    if (!isTaken && !drawsOutline && corners.outline.empty())
        boxIsDrawn.tell(corners.from, corners.to, isTaken);
    if (isTaken)
        return Drawn::Nothing;

    ZrQueryEntity query;
    query.SetSelected(&m_picked, click.how != PickMerge::Remove);
    SSet& found = drawsOutline ? searchOutline(query, way, outline, flags, refused)
                               : searchDrawn(query, corners, flags, refused);
    if (click.takesParts && !found.is_empty())
        showBalloonForSubobjFilter();
    if (click.takesParts)
        noteCtrlPick(found, m_picked);
    // The search above needs the corners as they were drawn, so they become world points only now,
    // for the answer that the filters see.
    std::ranges::transform(outline, outline.begin(),
                           [](const ZrGePoint3d& corner) { return inWorld(LocalPoint::ofNumbers(corner)); });
    merge({query, describeAnswer(methodOf(way), query, outline)}, click.how, click);
    return Drawn::Nothing;
}
