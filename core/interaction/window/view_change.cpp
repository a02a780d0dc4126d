/*
 * Prepares a new view for the current viewport and shows it. A ViewChange starts as a copy of the
 * present view; fit(), zoomAbout() and the like alter only that copy, and stayInReach() limits it
 * to what is regenerated already. show() or showUnrecorded() then puts it into the viewport, the
 * former also into the view history. The rest decides whether zooming may regenerate by itself.
 */
#include "window/view_change.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "application/current_drawing.h"
#include "application/host_hooks.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "base/old_globals.h"
#include "cursor/RecalledPointMark.h"
#include "cursor/SnapMarker.h"
#include "cursor/ZrCursor.h"
#include "database/classic_print.h"
#include "display/display_services.h"
#include "display/ZrRgDisplay.h"
#include "documents/DocumentActivity.h"
#include "dragging/dragger.h"
#include "dragging/ZrDragger.h"
#include "regeneration/new_views.h"
#include "regeneration/regenerate.h"
#include "variables/system_variables.h"
#include "viewports/current_viewport.h"
#include "viewports/space_switch.h"
#include "viewports/view_notice.h"
#include "viewports/view_state.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"
#include "window/message_names.h"
#include "window/view_transition.h"

// Copies from the viewport that is current now, so a caller who wants another one has to switch
// first. Without a viewport, showing fails later.
ViewChange::ViewChange()
{
    if (const ZrViewport* const viewport = GetCurVP()) {
        view = viewport->to_pview();
        m_aspectRatio = viewport->settings().aspectRatio;
    }
}

void ViewChange::fit(const DisplayRect& area)
{
    // The height has to hold the width too: an area of 200 by 50 at an aspect ratio of 2 needs
    // max(50, 200 / 2) = 100.
    view.height = std::max(area.height(), area.width() / m_aspectRatio);
    view.centre = area.centre();
}

void ViewChange::fitWithMargin(const DisplayRect& area)
{
    constexpr double pixels = 3;
    const ZrViewport* const viewport = GetCurVP();
    fit(area);
    // The first fit gives the scale for turning pixels into units: a height of 100 on 600 pixels
    // makes 3 * 100 / 600 = 0.5 on each side.
    const double margin = viewport ? pixels * view.height / viewport->pixelHeight() : 0;
    fit({area.xMin - margin, area.yMin - margin, area.xMax + margin, area.yMax + margin});
    if (view.height <= 0)
        view.height = 1; // a single point
}

void ViewChange::zoomAbout(const ZrGePoint2d& fixed, double factor)
{
    view.height *= factor;
    // The fixed point keeps its place on the screen. With it at x = 10, the centre at 30 and a
    // factor of 0.5, the centre moves to 20 while the height halves.
    view.centre = fixed + (view.centre - fixed) * factor;
}

void ViewChange::stayInReach()
{
    const ZrViewport* const viewport = GetCurVP();
    // Where a regeneration may follow by itself, no limit is needed.
    if (!viewport || (!transparentRegen() && rtRegenAutoOK()))
        return;
    const ViewScale& scale = viewport->scale();
    const double least = viewport->pixelHeight() / scale.unitsPerDisplay;
    const double most = std::min(scale.sheet.height(), scale.sheet.width() / m_aspectRatio);
    unsigned limit = view.height < least  ? Message::NoCloserNow
                     : view.height > most ? Message::NoFartherNow
                                          : 0;
    // If the limits cross, the upper one wins, so that the view still fits into the sheet for
    // keptInside().
    view.height = std::min(std::max(view.height, least), most);
    const DisplayRect wanted = DisplayRect::around(view.centre, m_aspectRatio * view.height, view.height);
    const ZrGePoint2d centre = keptInside(wanted, scale.sheet).centre();
    // A message about zooming goes before one about panning, and a shift of up to one pixel is not
    // reported.
    if (!limit && (centre - view.centre).length() > scale.displayPerPixel)
        limit = Message::NoPanNow;
    view.centre = centre;
    if (limit)
        SetStatusBarProgressMeter(rcCoreMsg(limit), 0, 0);
    else
        RestoreStatusBar();
}

// In perspective a view gets larger when the eye comes nearer.
static void moveEye(pview& view, const pview& before)
{
    // Only a plain change of height counts. If the target, direction or lens differs, the eye is
    // left where the new view puts it.
    const bool isZoomed = view.mode & before.mode & ViewMode::Perspective && view.target == before.target &&
                          view.direction == before.direction && view.lensLength == before.lensLength;
    // From a height of 10 to 5 the direction is halved, which brings the eye to half the distance
    // from the target.
    if (isZoomed)
        view.direction *= view.height / before.height;
}

// Where a world point would appear if this view were shown, with the same move of the eye as in
// showUnrecorded(). A point behind that eye is projected with the present view instead. Needs a
// current viewport.
ZrGePoint2d ViewChange::placeThen(const ZrGePoint3d& world) const
{
    pview then = view;
    moveEye(then, GetCurVP()->to_pview());
    ViewProjection projection(then, m_aspectRatio);
    if (projection.isBehindEye(world))
        projection = GetCurVP()->projection();
    const ZrGePoint3d seen = projection.toDisplay(world);
    return {seen.x, seen.y};
}

namespace
{
struct SeenChange {
    bool isNews = false;
};
} // namespace

bool zredViewHasChanged()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    // Reading clears the flag, so each change is reported once; several changes between two calls
    // count as one.
    return globals && std::exchange(globals->part<SeenChange>().isNews, false);
}

bool ViewChange::showUnrecorded(Pace pace, WithinCommands within)
{
    ZrViewport* const viewport = GetCurVP();
    // Refuses NaN, infinity and heights of zero or less before anything in the viewport is
    // touched.
    const bool isView = std::isfinite(view.height) && view.height > 0 && std::isfinite(view.centre.x) &&
                        std::isfinite(view.centre.y);
    if (!viewport || !isView)
        return false;
    if (pace == Pace::Gliding)
        glideTo(view);
    ViewState before;
    viewport->SaveView(before);
    const ViewDirectionNotice notice(before.view, view);
    pview& now = viewport->settings().view;
    // UcsFollow belongs to the viewport and not to the view: its bit is kept, and the one in the
    // new view is ignored.
    const short follow = now.mode & ViewMode::UcsFollow;
    now = view;
    moveEye(now, before.view);
    now.mode = static_cast<short>((view.mode & ~ViewMode::UcsFollow) | follow);
    viewport->EstablishViewTransform();
    viewport->ClipViewport();
    // On failure the saved state goes back in, and no mark or cursor is refreshed.
    if (!estnewview(&before.view, within == WithinCommands::Kept)) {
        viewport->RestoreView(before);
        return false;
    }
    GetDocGlobals()->part<SeenChange>().isNews = true;
    if (ZrCursor* cursor = currentCursor())
        cursor->refresh();
    if (SnapMarker* marker = currentSnapMarker())
        marker->refresh();
    if (RecalledPointMark* const recalled = recalledPointMark())
        recalled->refresh();
    if (ZrDragger* dragger = curDragger())
        dragger->refresh();
    zredUpdateDisplayNoForce();
    return true;
}

bool ViewChange::show()
{
    ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return false;
    // Taken before the change and pushed only once it has worked, so that a failed one leaves no
    // entry in the history.
    const pview before = viewport->to_pview();
    if (!showUnrecorded(Pace::Gliding))
        return false;
    viewport->pushView(before, isViewChangeUndoing());
    return true;
}

static void showOnSheet(const DisplayRect& area)
{
    // Must come before the ViewChange, whose constructor reads the current viewport.
    const OverrideCurrentVp sheet(swinddata);
    ViewChange change;
    change.fitWithMargin(area);
    change.show();
}

[[maybe_unused]] static const bool showsViewportsToEnter = showOnSheetBy(showOnSheet);

// Moves the box without changing its size: -2 to 3 within 0 to 10 becomes 0 to 5. The lower edge
// is tested first, so a box larger than the whole sticks out on one side.
DisplayRect keptInside(const DisplayRect& box, const DisplayRect& all)
{
    const auto shift = [](double from, double to, double least, double most) {
        return from < least ? least - from : to > most ? most - to : 0;
    };
    const double dx = shift(box.xMin, box.xMax, all.xMin, all.xMax);
    const double dy = shift(box.yMin, box.yMax, all.yMin, all.yMax);
    return {box.xMin + dx, box.yMin + dy, box.xMax + dx, box.yMax + dy};
}

// Objects that are being selected may lie outside of what is seen, if the user wants it so.
bool rtRegenAutoOK()
{
    return getSysVarInt(L"RTREGENAUTO") &&
           !(getSysVarInt(L"SELECTIONOFFSCREEN") == 1 && activity().picksByWindow);
}

int doAutoRegen()
{
    constexpr int notAllowed = 2, busy = 142;
    constexpr int command = 1, transparent = 2; // of what runs
    const ZrRegenGlobals* const regen = GetRegenGlobals();
    const ZrRgDoc* const document = curZrRgDoc();
    if (!regen || !document || !rtRegenAutoOK())
        return notAllowed;
    const bool changesView = document->zorvDocument()->isCurrentCommandPanOrZoom();
    // During a pan or zoom only the transparent bit means busy, otherwise only the command bit
    // does; a pan thus doesn't block its own regeneration.
    if (regen->docGlobals()->commandInProgress() & (changesView ? transparent : command))
        return busy;
    regenerate(What::Viewport);
    return 0;
}
