/*
 * Asks for the corners of a fence or polygon one after another, and searches with them. The
 * corners stay points of the drawing until the search turns them into coordinates of the current
 * viewport.
 */
#include "selection/private/outline_input.h"

#include "application/current_drawing.h"
#include "application/messages.h"
#include "input/last_point.h"
#include "input/prompts.h"
#include "selection/message_names.h"
#include "selection/private/selection_run.h"
#include "viewports/ZrViewport.h"

int askOutline(CZrGetUserInput& input, const DestroyedDocWatcher& watcher, std::vector<ZrGePoint3d>& corners)
{
    constexpr int undo = 1;
    const ZrGePoint3d lastPoint = lastInputPoint();
    int status = UDStatus::Value;
    while (status == UDStatus::Value || status == undo) {
        const bool begins = corners.empty();
        // The next segment is stretched from here, also after an undo, when this is the corner
        // before.
        if (!begins)
            setLastInputPoint(corners.back());
        input.packet() = {};
        // Undo is offered only while there is a corner, as pop_back needs one to take.
        preparePick(input.packet(), begins ? 0 : InputControl::RubberBand,
                    begins ? ZrString() : rcCoreMsg(Message::UndoPoint));
        prompt(rcCoreMsg(begins ? Message::FirstPointOfShape : Message::NextPointOfShape));
        ZrGePoint3d next;
        status = input.GetPoint(next.data());
        // The drawing may be closed while the user is asked; then not even the last point is put
        // back.
        if (watcher.isDestroyed())
            return UDStatus::Cancelled;
        if (status == UDStatus::Value)
            corners.push_back(next);
        else if (status == undo)
            corners.pop_back();
    }
    setLastInputPoint(lastPoint);
    return status;
}

SSet& searchOutline(ZrQueryEntity& query, SelectionWay way, const std::vector<ZrGePoint3d>& corners,
                    int flags, int rejectMask)
{
    std::vector<ZrGePoint2d> seen;
    for (const ZrGePoint3d& corner : corners) {
        const ZrGePoint3d place = GetCurVP()->cvltd(corner);
        seen.emplace_back(place.x, place.y);
    }
    if (way == SelectionWay::Fence)
        return query.DoFence(seen, flags, rejectMask);
    return way == SelectionWay::WindowPolygon ? query.DoWPolygon(seen, flags, rejectMask)
                                              : query.DoCPolygon(seen, flags, rejectMask);
}
