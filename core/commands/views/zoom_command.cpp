/*
 * Changes what the current viewport shows, either in a dialogue with the user or by a mode number
 * from a program. Both ways end in the same helpers, which typically start a ViewChange from the
 * present view, alter its centre or height and show it. A scale relative to the paper is also
 * passed on to the annotations once the view has changed. Going back reads the viewport's history,
 * shows the view without recording it and then takes it off the history. The helpers use the
 * current viewport without a test, so their callers must make sure that there is one.
 */
#include <algorithm>
#include <cmath>
#include <memory>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/script_host.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "cursor/ZrSupplementalCursorBadge.h"
#include "database/classic_print.h"
#include "documents/DocumentActivity.h"
#include "input/message_names.h"
#include "questions/questions.h"
#include "questions/Reading.h"
#include "regeneration/regenerate.h"
#include "requests/last_point.h"
#include "requests/request_bits.h"
#include "selected/document_selections.h"
#include "selection/ZrEidSelHandler.h"
#include "undo/undo_records.h"
#include "viewports/view_transforms.h"
#include "viewports/viewport_records.h"
#include "viewports/ZrApViewStateImp.h"
#include "viewports/ZrViewport.h"
#include "views/viewport_edits.h"
#include "views/zoom.h"
#include "window/dynamic_input_pause.h"
#include "window/locked_viewport.h"
#include "window/message_names.h"
#include "window/view_change.h"
#include "window/view_extents.h"
#include "window/viewport_services.h"

namespace
{
void showObjects()
{
    ZrEidSelHandler selector;
    // An empty selection leaves the view alone. The objects just selected are read back from the
    // document's previous selection.
    if (selector.MakeEntitySelection(SelectionFlag::InSpace, RejectBit::ForReading) > 0)
        showAll(extentsOf(documentSelections()->previous));
}

// How high the view gets; the factor is above 0.
double heightFor(short kind, double factor, const ViewChange& change)
{
    const ZrViewport& viewport = *GetCurVP();
    const ViewportSettings& settings = viewport.settings();
    // A floating viewport that is 10 high on its sheet shows 10 / 2 = 5 units at "2xp". In a
    // viewport that doesn't float the kind has no paper to refer to and is treated like "2x"
    // below.
    if (kind == ZoomScale::OfPaper && viewport.isFloating())
        return (settings.upperRight.y - settings.lowerLeft.y) / factor;
    // Relative to the height in change, so it must not have been altered yet: 100 at "2x" becomes
    // 50.
    if (kind != ZoomScale::OfLimits)
        return change.view.height / factor;
    const DisplayRect limits = limitsInView();
    // The larger height lets the limits fit both ways. Limits 12 wide and 9 high need 9 at an
    // aspect ratio of 2, but 12 at a ratio of 1; the factor then divides that.
    return std::max(limits.height(), limits.width() / change.aspectRatio()) / factor;
}

// Its scale on the sheet was typed, but it is the sheet that changes: it would shrink to a dot.
bool refusesScaleOnSheet(short kind)
{
    const bool refuses = kind == ZoomScale::OfPaper && isTemporarilyInPspace();
    if (refuses)
        refuseAnswer(Message::ViewCannotChange);
    return refuses;
}

// Who sets the scale of a view on its sheet sets that of its texts and dimensions, too.
void followScaleOnPaper(short kind, double factor)
{
    if (kind != ZoomScale::OfPaper || !GetCurVP()->isFloating())
        return;
    // The typed factor is the scale itself, since heightFor() divided the viewport's height on the
    // sheet by it.
    annotateAtScale(factor);
}

// Of the current view on its sheet; 0: it lies on none.
double scaleOnSheet()
{
    // The reverse of heightFor() for the paper: a viewport 10 high on its sheet that shows 20
    // units has the scale 0.5.
    const ViewportSettings& settings = GetCurVP()->settings();
    return GetCurVP()->isFloating() ? (settings.upperRight.y - settings.lowerLeft.y) / settings.view.height
                                    : 0;
}

// The centre stays and only the height changes. The factor must be above 0, because heightFor()
// divides by it; the callers see to that. The annotations follow after the view is shown.
void scale(short kind, double factor)
{
    if (refusesScaleOnSheet(kind))
        return;
    ViewChange change;
    change.view.height = heightFor(kind, factor, change);
    change.show();
    followScaleOnPaper(kind, factor);
}

// A bare number refers to the limits, so "2" and "2x" give different views.
short scaleKind(LengthUnit unit)
{
    return unit == LengthUnit::Times          ? ZoomScale::OfView
           : unit == LengthUnit::TimesOnPaper ? ZoomScale::OfPaper
                                              : ZoomScale::OfLimits;
}

// Zero and negative numbers are kept out by the question, as the factor becomes a divisor.
void askScale()
{
    double factor = 0;
    LengthUnit unit = LengthUnit::Drawing;
    if (askDistance(Message::AskScale, factor,
                    {.notZero = true, .notNegative = true, .unit = &unit, .isFactor = true})
            .isGiven())
        scale(scaleKind(unit), factor);
}

// With true the point that zoomc() has just read serves as the first corner, and only the other
// one is asked for. Without an area the view stays as it is.
void showWindow(bool firstCornerIsGiven)
{
    const CursorBadgeScope badge(CursorBadge::ZoomWindow, BadgePriority::View);
    const std::optional<DisplayRect> area = askSeenArea(firstCornerIsGiven);
    if (!area)
        return;
    ViewChange change;
    change.fit(*area);
    change.show();
}

// Four numbers. The corner is kept, not the middle; more of the drawing may be drawn for it.
void showCorners(int scalingFlag)
{
    double x1 = 0, y1 = 0, x2 = 0, y2 = 0;
    const auto ask = [](unsigned question, double& edge) {
        return askNumber(question, edge, {.isNeeded = true}).isGiven();
    };
    if (!ask(Message::AskLeftEdge, x1) || !ask(Message::AskLowerEdge, y1) ||
        !ask(Message::AskRightEdge, x2) || !ask(Message::AskUpperEdge, y2))
        return;
    // Only two equal points are refused.
    if (x1 == x2 && y1 == y2)
        return refuseAnswer(Message::GiveOppositeCorners);
    // The edges may be typed in either order: 10, 8, 2, 3 becomes the area from (2, 3) to (10, 8).
    const DisplayRect area{std::min(x1, x2), std::min(y1, y2), std::max(x1, x2), std::max(y1, y2)};
    ViewChange change;
    change.fit(area);
    // Puts the lower left corner of the area into that of the view, whatever shape the area has.
    // For a corner at (0, 0), a height of 4 and an aspect ratio of 2 the centre becomes (4, 2).
    change.view.centre = {area.xMin + change.aspectRatio() * change.view.height / 2,
                          area.yMin + change.view.height / 2};
    // A flag of 0, as FOur passes it, ends here with the plain view; FIt and FUll go on to a new
    // scaling and a regeneration.
    if (!change.show() || !scalingFlag)
        return;
    GetCurVP()->RecalculateScaling(ScalingFlag::Sheet | scalingFlag);
    regenerate(What::View);
}

// A place, then the height there. Enter keeps what is seen.
void showPlace(bool isCentre)
{
    ViewChange change;
    // Leads from the centre to the lower left corner of the present view, and has to be taken
    // before the height changes. At a height of 10 and an aspect ratio of 2 it is (-10, -5).
    const ZrGeVector2d toCorner(-change.aspectRatio() * change.view.height / 2, -change.view.height / 2);
    ZrGePoint2d place = isCentre ? change.view.centre : change.view.centre + toCorner;

    LocalPoint point;
    const Answer where = askPoint(isCentre ? Message::AskCentre : Message::AskLowerLeft, point);
    if (where.isCancelled())
        return;
    // Enter stands for the centre or corner seen now, which thus is the last point when the height
    // is asked for.
    if (!where.isGiven())
        setLastInputPoint(GetCurVP()->cvuvtl(place));

    double height = 0;
    LengthUnit unit = LengthUnit::Drawing;
    const Answer size = askDistance({Message::AskHeight, change.view.height}, height,
                                    {.notZero = true, .notNegative = true, .unit = &unit});
    if (size.isCancelled() || (size.isGiven() && refusesScaleOnSheet(scaleKind(unit))))
        return;
    // A bare number is the height itself; with "x" or "xp" it is a factor. In a view 100 high both
    // "50" and "2x" give 50. Enter leaves the height alone.
    if (size.isGiven())
        change.view.height =
            unit == LengthUnit::Drawing ? height : heightFor(scaleKind(unit), height, change);
    if (where.isGiven())
        place = change.placeThen(inWorld(point));
    // Worked out from the new height, because a lower left corner that stays in place needs
    // another centre for each height. With the corner at (0, 0), a height of 10 and an aspect
    // ratio of 2 the centre is (10, 5).
    const ZrGeVector2d half(change.aspectRatio() * change.view.height / 2, change.view.height / 2);
    change.view.centre = isCentre ? place : place + half;
    change.show();
    if (size.isGiven())
        followScaleOnPaper(scaleKind(unit), height);
}

// Views with names come back with what belongs to them, such as their coordinate system.
bool showNamed(ZrDbObjectId name)
{
    // Restoring a named view may change the history, which showPrevious() is about to shorten by
    // itself. The copy is put back, also after a failure, so that popView() finds the entries it
    // expects.
    ViewHistory& history = GetCurVP()->settings().history;
    const auto before = std::make_unique<ViewHistory>(history);
    const bool isShown = zredRestoreCurrentView(name) == Zorv::eOk;
    history = *before;
    return isShown;
}

void showPrevious(bool withNames)
{
    ZrViewport* const viewport = GetCurVP();
    ViewHistory& history = viewport->settings().history;
    if (history.count < 1) {
        refuseAnswer(Message::NoEarlierView);
        return;
    }
    // The slot before next holds the latest view, in a ring. Adding the capacity avoids a negative
    // index: with 10 slots and next at 0 the result is 9. The view is copied, since the history
    // changes further down.
    const pview earlier = history.views[(history.next + ViewHistory::capacity - 1) % ViewHistory::capacity];
    const ZrDbObjectId name = earlier.namedView;
    // The named view may have been erased since it was seen; then only its plain view comes back.
    const bool isNamed = withNames && name.isValid() && !name.isErased();
    // Measured before the view changes, for the comparison at the end.
    const double scaleBefore = scaleOnSheet();
    ViewChange change;
    const pview before = change.view;
    change.view = earlier;
    // If the named view can't be restored, the plain one is shown instead. It is shown unrecorded,
    // or going back would itself become an earlier view; for that reason the undo record is
    // written here by hand.
    if (!isNamed || !showNamed(name)) {
        if (!change.showUnrecorded())
            return;
        keepViewForUndo(&before);
    }
    // These fields are noted for undo before popView() changes them.
    for (const short* const place : {&history.count, &history.next, &history.stored, &history.browse})
        umode(*place);
    viewport->popView();
    // The annotation scale follows only if it matched the scale of the view before; one that was
    // set apart from it stays.
    if (isAnnotatedAtScale(scaleBefore))
        annotateAtListedScale(scaleOnSheet());
}

// As much as can be seen without drawing anew.
void showLargest()
{
    constexpr double justInside = 0.99999999;
    ViewChange change;
    const DisplayRect sheet = GetCurVP()->scale().sheet;
    // The smaller height keeps both sides within the sheet: for 100 by 100 and an aspect ratio of
    // 2 it is 50, which makes the view 100 wide. The factor just below 1 keeps rounding from
    // reaching past the edge.
    change.view.height = std::min(sheet.height(), sheet.width() / change.aspectRatio()) * justInside;
    change.view.centre = sheet.centre();
    change.show();
}

// The words of the question with what they run. The lambdas fix the argument for helpers that
// serve two or three options.
constexpr std::pair<const wchar_t*, void (*)()> options[] = {
    {L"All", [] { showDrawing(true); }},
    {L"Center", [] { showPlace(true); }},
    {L"Extents", [] { showDrawing(false); }},
    {L"Left", [] { showPlace(false); }},
    {L"Previous", [] { showPrevious(false); }},
    {L"Vmax", showLargest},
    {L"Window", [] { showWindow(false); }},
    {L"FOur", [] { showCorners(0); }},
    {L"FIt", [] { showCorners(ScalingFlag::LikeView); }},
    {L"FUll", [] { showCorners(ScalingFlag::Widest); }},
    {L"Scale", askScale},
    {L"Dynamic", zoomd},
    {L"Object", showObjects}};

} // namespace

std::optional<DisplayRect> askSeenArea(bool hasFirst)
{
    ZrGePoint2d low, high;
    if (!askWindow(low, high, {.hasFirst = hasFirst, .snaps = false}).isGiven())
        return {};
    return DisplayRect{low.x, low.y, high.x, high.y};
}

// One answer decides: a point is the first corner of a window, Enter starts zooming by the
// pointer, a word runs its option and a number is a scale. Other text is refused and asked for
// again; anything else, such as cancelling, ends the command.
void zoomc()
{
    using namespace InputControl;
    const CursorBadgeScope badge(CursorBadge::Zoom, BadgePriority::View);
    // Lasts until the chosen option has returned, as do the badge and the pause below, because the
    // call in a return statement is finished before they are destroyed.
    const LockedViewportScope sheet;
    ZrApViewStateImp::current()->clear();
    while (GetCurVP()) {
        LocalPoint point;
        const auto read = [&](Reading& input) { input.point(point); };
        ZrString typed;
        const Answer answer =
            askByReading(Message::AskZoom, read,
                         {.control = NoLimitsCheck | ThreeDimensionalPoint | KeepDragLine | NoRunningSnap,
                          .extended = InputExtended::NumberIsAnswer,
                          .text = &typed});
        if (answer.isGiven())
            return showWindow(true);
        if (answer.isNothing()) {
            const DynamicInputPause pause;
            return DoQnlZoom();
        }
        if (const auto* const option = answer.rowIn(options))
            return option->second();
        double factor = 0;
        LengthUnit unit = LengthUnit::Drawing;
        // The factor must be above 0 for scale(); "0" goes on to the refusal, as does text that
        // isn't a number.
        if (answer.isText() && readFactor(typed, factor, unit) && factor > 0)
            return scale(scaleKind(unit), factor);
        if (!answer.isText())
            return;
        refuseAnswer(Message::NoScale);
    }
}

void zoomauto(short mode, double a, double b, double c, double d)
{
    // Tested before the scope below is set up, while the locked viewport can still be recognised.
    // The other modes carry no coordinates and go on.
    const bool isPlace = mode == ZoomAuto::Centre || mode == ZoomAuto::Window;
    if (isPlace && activeViewportIsLocked()) { // it means nothing on the sheet
        sayLine(Message::ViewCannotChange);
        return;
    }
    const LockedViewportScope sheet;
    if (!GetCurVP())
        return;
    ViewChange change;
    switch (mode) {
    case ZoomAuto::Centre:
        // Only a and b count for the centre; c isn't used.
        change.view.centre = {a, b};
        change.view.height = d;
        change.show();
        break;
    case ZoomAuto::Extents: showDrawing(false); break;
    case ZoomAuto::All: showDrawing(true); break;
    case ZoomAuto::Scale:
        // A factor of 0 or less is passed over without a message. The kind comes as a number in b:
        // a = 2 with b = 1 halves the height of the view.
        if (a > 0)
            scale(static_cast<short>(b), a);
        break;
    case ZoomAuto::Ask: showWindow(false); break;
    case ZoomAuto::Window:
        // The corners may come in either order.
        change.fit({std::min(a, c), std::min(b, d), std::max(a, c), std::max(b, d)});
        change.show();
        break;
    case ZoomAuto::Previous: showPrevious(false); break;
    default: break;
    }
}

void zredZoomAuto(short mode, double a, double b, double c, double d)
{
    zoomauto(mode, a, b, c, d);
}

// For modes that need no numbers. Scale does nothing this way, as its factor is 0.
void zredZoomAuto(short mode)
{
    zoomauto(mode, 0, 0, 0, 0);
}

// Unlike the option Previous and the mode of the same name, this brings a named view back as such,
// through showNamed().
void zrInternalZoomPrevious()
{
    if (GetCurVP())
        showPrevious(true);
}
