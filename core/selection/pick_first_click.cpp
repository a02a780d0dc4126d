// The user clicks, or draws a window, while no command runs.
#include "application/document_region.h"
#include "application/messages.h"
#include "input/CZrGetUserInput.h"
#include "input/DocumentInput.h"
#include "input/last_point.h"
#include "selection/message_names.h"
#include "selection/pick_first.h"
#include "selection/private/outline_input.h"
#include "selection/private/ZrPickFirstHandler.h"
#include "selection/ZrQueryEntity.h"
#include "snapping/grid_and_ortho.h"
#include "transform/edit_requests.h"
#include "variables/system_variables.h"

namespace
{

// Both the query at the pointer and the search by a window get this mask, so a click and a window
// refuse the same objects.
constexpr int refused = RejectBit::OtherSpace | RejectBit::SheetViewport;

// PICKAUTO
constexpr int windowsBegin = 1;  // where nothing lies
// Tested as a bit, while windowsBegin is a threshold. PICKAUTO 2 therefore passes both tests:
// windows begin in empty places and on objects.
constexpr int alsoOnObjects = 2; // when the pointer is drawn away with its button down

} // namespace

// Looks under the pointer first and decides by the result whether a window may begin. Only a text
// typed during the window makes it return false.
bool ZrPickFirstHandler::pick(const upacket& packet)
{
    ZrGePoint3d place = documentInput()->drawingPoint;
    if (!snapgridlegacy())
        getRawPoint(place.data());
    const bool parts = packet.resultBits & PickKey::Part;
    const int flags = parts ? QueryFlag::Parts : QueryFlag::TopLevel;
    const int automatic = getSysVarInt(L"PICKAUTO", windowsBegin);
    const PickMerge how = mergeOfPick(packet);
    ZrQueryEntity query;
    SSet& found = query.DoPick(place, flags, refused, packet.resultBits & InputResult::Touch);
    const bool isHit = !found.is_empty();
    // A miss with PICKAUTO 0 ends before merge(), so the selection stays even where a pick would
    // replace it.
    if (!isHit && automatic < windowsBegin)
        return true;
    // A hit whose objects are all picked already never starts a window. After a miss, window()
    // can't answer Click, so the merge below is reached only with a hit.
    if (!isHit || (automatic & alsoOnObjects && !found.isContainedIn(m_picked)))
        if (const Drawn drawn = window(place, how, isHit, flags); drawn != Drawn::Click)
            return drawn != Drawn::Text;
    merge(found, how, LNSEL_PICK_ALL, {inWorld(place)});
    return true;
}

void ZrPickFirstHandler::merge(SSet& found, PickMerge how, LNSEL_TYP method,
                               const std::vector<ZrGePoint3d>& points)
{
    // Toggle has to become Add or Remove first, as the branches below ask only for Remove and
    // Replace.
    how = settled(how, found, m_picked);
    const SelectionFilters filters(0);
    if (filters.areAny()) {
        const int more =
            SelectionFilterFlag::PickedFirst | (found.has_subents() ? SelectionFilterFlag::Parts : 0);
        // Filters may put objects into an empty set, so the test for emptiness has to come after
        // them.
        if (found.is_empty())
            filters.failed(how != PickMerge::Remove, method, points, m_picked, found);
        else if (how == PickMerge::Remove)
            filters.beforeRemoving(m_picked, found, more);
        else
            filters.beforeAdding(m_picked, found, more);
    }
    // An empty result still counts when it replaces: it clears what was picked, unless nothing
    // was.
    if (found.is_empty() && (how != PickMerge::Replace || m_picked.is_empty()))
        return;
    show(true);
    if (how == PickMerge::Replace)
        m_picked.wipe(true);
    if (how == PickMerge::Remove)
        kOpRemoveSelection(found, m_picked, {});
    else
        kOpAddSelection(found, m_picked, {});
    pickFirstState()->isShown = !m_picked.is_empty();
    changed();
}

ZrPickFirstHandler::Drawn ZrPickFirstHandler::window(const ZrGePoint3d& from, PickMerge how,
                                                     bool startedOnObject, int flags)
{
    DestroyedDocWatcher watcher;
    // The document may be closed while the user is asked. Its state mustn't be touched then, so
    // the watcher is asked before anything is put back.
    watcher.setDocToWatch(zrDocManagerPtr()->curDocument(), true);
    const ZrGePoint3d lastPoint = lastInputPoint();
    // openWindow() takes the last point as first corner, so it is lent to the request and restored
    // afterwards.
    setLastInputPoint(from);
    pickFirstState()->isSelecting = true;
    CZrGetUserInput input;
    upacket packet;
    packet.controlBits = openWindow() | InputControl::ArbitraryText;
    PickedWindow corners;
    const ZrString text = rcCoreMsg(Message::OtherCornerOrOutline);
    corners.secondPrompt = text.c_str();
    corners.secondKeywords = SelectionWays::outlines().keywords().c_str();
    corners.takesLasso = true;
    corners.takesClick = startedOnObject;
    int status = input.GetWindowWithTransparency(&packet, corners);
    std::vector<ZrGePoint3d> outline{from};
    // A positive status is the number of a keyword, from 1: the user chose an outline in place of
    // the second corner.
    const bool drawsOutline = !watcher.isDestroyed() && status > 0;
    const SelectionWay way = drawsOutline ? SelectionWays::outlines().at(status) : SelectionWay::Box;
    // Enter completes an outline with Null. It becomes Value here, so that one test below serves
    // boxes and outlines.
    if (drawsOutline)
        status = askOutline(input, watcher, way, outline) == UDStatus::Null ? UDStatus::Value
                                                                            : UDStatus::Cancelled;
    if (watcher.isDestroyed())
        return Drawn::Nothing;
    pickFirstState()->isSelecting = false;
    setLastInputPoint(lastPoint);
    if (startedOnObject && corners.isClick)
        return Drawn::Click;
    if (status != UDStatus::Value)
        return status == UDStatus::Text ? Drawn::Text : Drawn::Nothing;

    ZrQueryEntity query;
    SSet& found = drawsOutline ? searchOutline(query, way, outline, flags, refused)
                               : searchDrawn(query, corners, flags, refused);
    // Only after the search, which takes the corners as they were entered; filters get world
    // coordinates.
    std::ranges::transform(outline, outline.begin(),
                           [](const ZrGePoint3d& corner) { return inWorld(corner); });
    merge(found, how, LNSEL_BOX, outline);
    return Drawn::Nothing;
}
