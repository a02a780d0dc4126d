/*
 * Asks for the corners of a fence or polygon and searches with them. The way to select is turned
 * into a shape for the input and back again, since the user may change it while drawing. The
 * corners stay in space between the two steps, and only the search turns them into places in the
 * current viewport.
 */
#include "selection/private/outline_input.h"

#include "application/current_drawing.h"
#include "application/document_region.h"
#include "reporting/command_telemetry.h"
#include "requests/DocumentInput.h"
#include "selected/selection_codes.h"
#include "selection/ZrQueryEntity.h"
#include "viewports/ZrViewport.h"

int askOutline(CZrGetUserInput& input, const DestroyedDocWatcher& watcher, SelectionWay way,
               std::vector<ZrGePoint3d>& corners, const WhileDrawn& whileDrawn, SelectionWay* changed,
               int most)
{
    // The request points to the first of these, so the copy has to last until the input is over.
    const std::vector<ZrGePoint3d> known = corners;
    PickedShape wanted;
    wanted.shape = way == SelectionWay::Fence           ? PickedWindow::Fence
                   : way == SelectionWay::WindowPolygon ? PickedWindow::Inside
                                                        : PickedWindow::Crossing;
    wanted.whileDrawn = whileDrawn;
    wanted.first = known.empty() ? nullptr : &known.front();
    wanted.mayChange = changed;
    wanted.most = most;
    const int status = input.GetPolygonOrFence(wanted);
    corners = wanted.corners;
    // Written after a cancelled input too, and also when the user changed nothing.
    if (changed)
        *changed = wanted.shape == PickedWindow::Fence    ? SelectionWay::Fence
                   : wanted.shape == PickedWindow::Inside ? SelectionWay::WindowPolygon
                                                          : SelectionWay::CrossingPolygon;
    // Callers see only two results. A drawing that was closed meanwhile counts as cancelled, so
    // that nobody goes on working with it.
    return watcher.isDestroyed() || status == UDStatus::Cancelled ? UDStatus::Cancelled : UDStatus::Null;
}

SSet& searchOutline(ZrQueryEntity& query, SelectionWay way, const std::vector<ZrGePoint3d>& corners,
                    int flags, int rejectMask)
{
    std::vector<ZrGePoint2d> seen;
    for (const ZrGePoint3d& corner : corners) {
        // The height is dropped, as the search compares what is seen in the current viewport.
        const ZrGePoint3d place = GetCurVP()->cvltd(corner);
        seen.emplace_back(place.x, place.y);
    }
    // The last corner decides for the whole outline, even if others were picked.
    if (documentInput()->lastPointSource == PointSource::Keyboard)
        flags |= QueryFlag::Exact;
    if (way == SelectionWay::Fence)
        return query.DoFence(seen, flags, rejectMask);
    return way == SelectionWay::WindowPolygon ? query.DoWPolygon(seen, flags, rejectMask)
                                              : query.DoCPolygon(seen, flags, rejectMask);
}
