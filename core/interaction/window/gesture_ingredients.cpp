// Each turns one kind of gesture into what a mouse or a keyboard would say.
#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "database/local_points.h"
#include "display/display_services.h"
#include "display/pixel_conversions.h"
#include "documents/ZrApDocManager.h"
#include "dynamicinput/CZrDynInput.h"
#include "grips/grip_edit.h"
#include "grips/grips.h"
#include "input/CZrGetUserInput.h"
#include "input/text_editing.h"
#include "pal/messages.h"
#include "reporting/command_telemetry.h"
#include "selected/document_selections.h"
#include "selection/ZrQueryEntity.h"
#include "throat/command_state.h"
#include "variables/system_variables.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"
#include "window/private/GestureInput.h"
#include "window/tap_feedback.h"
#include "window/wheel_zoom.h"
#include "winemu/messages.h"

namespace Quenlark::Zorvexa::ZrApGesture
{

using Imp = Processor::Imp;

namespace
{
// Whatever isn't a pen counts as touch, so the view is told one of these two sources and not a
// mouse.
unsigned sourceOf(const GestureData& data)
{
    return data.device == kDevicePen ? PointerSource::Pen : PointerSource::Touch;
}

bool isHold(const GestureData& data)
{
    return data.kind == kGesturePressAndHold;
}

bool ends(const GestureData& data)
{
    return data.phase == kPhaseEnded;
}

// A double click on a sheet goes into a viewport, or out of it.
bool entersOtherSpace(ZrPoint<int> up)
{
    // Points here count rows upward. With TILEMODE 0, someone on the sheet with a viewport under
    // the finger gets true == true and would go in; someone inside a viewport with bare sheet
    // under the finger gets false == false and would go out. windlocked() rules out both.
    const ZrViewport* const under = whichwind(up.x, up.y);
    const bool isOverViewport = under && !under->isPaperspace();
    return !getSysVarInt(L"TILEMODE") && !windlocked() && workingInPaperSpace() == isOverViewport;
}
} // namespace

// The first that takes a gesture has it alone.
std::span<const Imp::Ingredient> Imp::ingredientsOf(Meaning meaning)
{
// The order is part of the behaviour. blockTouch comes first so that blocked fingers reach nothing
// else. followHold takes nothing, but it has to see a hold before those that ask m_hasLeftHold.
// doubleClick gets only the double taps that leaveByDoubleTap has refused.
#define ZR_BEFORE                                                                                            \
    &Imp::blockTouch, &Imp::editText, &Imp::followHold, &Imp::holdOnGrip, &Imp::panOrZoom,                   \
        &Imp::leaveByDoubleTap, &Imp::doubleClick
// openMenu is near the end so that a meaning can use holds itself: in `point` and `entity` an
// earlier entry takes every hold, and no menu opens by this way.
#define ZR_AFTER &Imp::hover, &Imp::doubleClickMiddle, &Imp::openMenu
    static constexpr Ingredient anything[] = {ZR_BEFORE, ZR_AFTER};
    // moveByDrag takes every drag, so those that only look at a drag or act on its begin stand
    // before it and return false. endGripEdit has to see a tap before clickAtCursor, which takes
    // it even where it gives no point.
    static constexpr Ingredient point[] = {ZR_BEFORE,           &Imp::endGripEdit, &Imp::clickByPressure,
                                           &Imp::clickAtCursor, &Imp::drawByDrag,  &Imp::moveByDrag,
                                           &Imp::moveByHold,    ZR_AFTER};
    // drawOutline has to be asked first, as clickWhereDragBegins takes every drag.
    static constexpr Ingredient selection[] = {ZR_BEFORE, &Imp::drawOutline, &Imp::clickByTap,
                                               &Imp::clickWhereDragBegins, ZR_AFTER};
    static constexpr Ingredient corner[] = {ZR_BEFORE, &Imp::clickWhereDragEnds, &Imp::clickByTap, ZR_AFTER};
    static constexpr Ingredient entity[] = {ZR_BEFORE, &Imp::clickByTap, &Imp::clickWhereHoldEnds,
                                            &Imp::clickAwayWhereDragEnds, ZR_AFTER};
    // warmGrip stands before clickByTap, so that a tap on a grip doesn't also click it. coolGrips
    // returns false, and the same drag goes on to clickWhereDragBegins.
    static constexpr Ingredient pickFirst[] = {
        ZR_BEFORE,        &Imp::undoByTwoFingers,     &Imp::warmGrip, &Imp::coolGrips,
        &Imp::clickByTap, &Imp::clickWhereDragBegins, ZR_AFTER};
#undef ZR_BEFORE
#undef ZR_AFTER
    switch (meaning) {
    case Meaning::PickFirst: return pickFirst;
    case Meaning::Point: return point;
    case Meaning::Selection: return selection;
    case Meaning::Corner: return corner;
    case Meaning::Entity: return entity;
    default: return anything;
    }
}

// --- Tools

ZrPoint<int> Imp::pointOf(const GestureData& data)
{
    return {static_cast<int>(data.x), static_cast<int>(data.y)};
}

ZrPoint<int> Imp::besideFinger(const GestureData& data) const
{
    // Only a finger gets the offset; a pen keeps its point. With an offset of 40 and a scaling of
    // 1.5 the cursor stands 60 pixels higher: a finger at row 200 gives 140, and one at row 30
    // gives 1, since the result is kept from leaving the window at the top.
    ZrPoint<int> point = pointOf(data);
    const int away = data.device == kDeviceTouch && shouldDrawJigWithOffset()
                         ? static_cast<int>(getSysVarInt(L"TOUCHCURSOROFFSET") * zredGetDpiScalingValue())
                         : 0;
    if (away)
        point.y = std::max(1, point.y - away);
    return point;
}

void Imp::move(ZrPoint<int> point, unsigned source)
{
    m_view.OnMouseMove(0, point, source);
}

void Imp::click(ZrPoint<int> point, unsigned source)
{
    // The view first sees the pointer arrive without a button, then the press and the release at
    // the same point.
    move(point, source);
    m_view.OnLButtonDown(zr::KeyFlag::Left, point, source);
    m_view.OnLButtonUp(0, point, source);
}

void Imp::placePointer(ZrPoint<int> point) const
{
    // This moves the cursor of the system, which wants screen coordinates. Windows answers with
    // mouse moves of its own; Processor::pointerIsMouse lets a few of them pass for that reason.
    const ZrPoint<int> onScreen = m_view.clientToScreen(point);
    SetCursorPos(onScreen.x, onScreen.y);
}

bool Imp::follow(const GestureData& data, ZrPoint<int> point, bool clicksAtEnd)
{
    // Until the end, only the view hears of the moves. The system's cursor follows once, at the
    // end, whether or not there is a click.
    ends(data) && clicksAtEnd ? click(point, sourceOf(data)) : move(point, sourceOf(data));
    if (ends(data))
        placePointer(point);
    // The result is always true, so that callers can write their condition and this call as one
    // expression.
    return true;
}

void Imp::cancelInput(int times) const
{
    constexpr wchar_t cancel = 3;
    const std::wstring keys(static_cast<std::size_t>(times), cancel);
    m_view.StuffKeyboardInput(keys.c_str(), times);
}

grip* Imp::gripAt(ZrPoint<int> point) const
{
    ZrGePoint3d world;
    // A point that has no place in the world counts as one without a grip.
    return CCvPixel::pixelToWorld(point, world, 0) ? gripUnder(world) : nullptr;
}

bool Imp::isObjectAt(ZrPoint<int> point, bool& isSelected) const
{
    ZrGePoint3d world;
    // On this way out isSelected isn't written, so callers set it to false beforehand.
    if (!CCvPixel::pixelToWorld(point, world, 0))
        return false;
    ZrQueryEntity query;
    const SSet& found =
        query.DoPick(LocalPoint::fromWorld(world), QueryFlag::TopLevel, RejectBit::ForEditing, true);
    int place = -1;
    const ent_id* const first = found.next(place);
    // Only the first object found is looked up among the selected ones; if nothing is found,
    // isSelected becomes false.
    isSelected = first && documentSelections()->picked.find(first->entity) >= 0;
    return first;
}

// --- For everything

// TOUCHINPUTMODE: no fingers at all, only those that move the view, or all.
bool Imp::blockTouch(const GestureData& data)
{
    enum { None, View, All };
    const int mode = getSysVarInt(L"TOUCHINPUTMODE");
    const bool isForView = data.kind == kGesturePanZoom || data.kind == kGestureDrag;
    // True swallows the gesture. In mode 1 a tap of a finger ends here, while a drag passes and
    // pansWithOneFinger lets it move the view. A pen passes in each mode.
    return data.device == kDeviceTouch && (mode == None || (mode == View && !isForView));
}

// While a text is edited they do what the mouse does there: a drag selects, and a hold opens the menu.
bool Imp::editText(const GestureData& data)
{
    // Two fingers still move the view and a hovering pen still moves the pointer, through
    // panOrZoom and hover.
    if (!TextEditingScope::isActive() || data.kind == kGesturePanZoom || data.kind == kGestureInAirMove)
        return false;
    const ZrPoint<int> point = pointOf(data);
    const unsigned source = sourceOf(data);
    // Taps are handed on directly, because the rest of the list would treat them otherwise:
    // clickAtCursor would ignore where the finger is, and leaveByDoubleTap could cancel the input.
    if (data.kind == kGestureTap || data.kind == kGestureDoubleTap)
        return data.kind == kGestureTap ? clickByTap(data) : doubleClick(data);
    if (isHold(data)) {
        if (ends(data))
            m_view.OnContextMenu(point);
    } else if (data.phase == kPhaseBegan) {
        // The left button stays down from here to the end of the drag, and the moves between carry
        // its flag; that is what makes the view select.
        move(point, source);
        m_view.OnLButtonDown(zr::KeyFlag::Left, point, source);
    } else if (ends(data)) {
        m_view.OnLButtonUp(0, point, source);
        placePointer(point);
    } else {
        m_view.OnMouseMove(zr::KeyFlag::Left, point, source);
    }
    return true;
}

bool Imp::followHold(const GestureData& data)
{
    constexpr int steady = 6; // pixels
    if (isHold(data) && data.phase == kPhaseBegan) {
        m_held = pointOf(data);
        m_hasLeftHold = false;
    } else if (isHold(data)) {
        const ZrPoint<int> now = pointOf(data);
        // Once set, this stays set until the next hold begins, even if the finger comes back. At a
        // scaling of 1.5 the limit is 9 pixels: 6 across and 6 down are about 8.5 and still
        // steady, 10 across are not.
        m_hasLeftHold |= std::hypot(now.x - m_held.x, now.y - m_held.y) > steady * zredGetDpiScalingValue();
    }
    // This only takes notes; the hold goes on to the others.
    return false;
}

// The menu of a grip comes where it was held.
bool Imp::holdOnGrip(const GestureData& data)
{
    if (!isHold(data))
        return false;
    if (data.phase == kPhaseBegan) {
        // This is decided once, at the begin, and kept for the rest of the hold. A grip that is
        // being edited counts too, wherever the finger is.
        m_holdsGrip = gripAt(pointOf(data)) || heldGrip();
        if (!m_holdsGrip)
            return false;
        // The edit under way has to be cancelled first, or the click below would give it a point.
        if (heldGrip())
            cancelInput(1);
        coolAllGrips();
        click(pointOf(data), sourceOf(data));
        m_view.OnContextMenu(pointOf(data));
    }
    // The flag is copied before it is cleared, so that the end of the hold is still taken and
    // doesn't reach the others.
    const bool isMine = m_holdsGrip;
    if (ends(data) && isMine) {
        placePointer(m_held);
        m_holdsGrip = false;
    }
    return isMine;
}

bool Imp::pansWithOneFinger(const GestureData& data) const
{
    constexpr int onlyView = 1;
    const int automatic = getSysVarInt(L"PICKAUTO");
    // In this mode one finger always moves the view, also within a command and over a selection.
    if (data.device == kDeviceTouch && getSysVarInt(L"TOUCHINPUTMODE") == onlyView)
        return true;
    // From here on it matters that no command runs. A pen moves the view only with PICKAUTO at 0
    // or less, since otherwise its drags select.
    if ((data.device == kDevicePen && automatic > 0) || !isIdle())
        return false;
    if (documentSelections()->picked.is_empty() && getSysVarInt(L"SINGLEFINGERPAN"))
        return true;
    // For example, with PICKAUTO 0 and something selected, a drag off the grips moves the view,
    // and one that starts on a grip is left to the others.
    return automatic == 0 && !gripAt(pointOf(data));
}

bool Imp::panOrZoom(const GestureData& data)
{
    const bool isForView = data.kind == kGesturePanZoom || data.kind == kGestureDrag;
    // Whether one finger may move the view is asked only when it begins. After that m_panned
    // carries the gesture to its end, even if the selection or a variable changes.
    const bool begins =
        data.phase == kPhaseBegan && (data.kind == kGesturePanZoom || (isForView && pansWithOneFinger(data)));
    return isForView && (m_panned || begins) && panAndZoom(data, zr::KeyFlag::Middle);
}

// Another finger that comes or goes is another gesture: the view goes on from there without a jump.
bool Imp::panAndZoom(const GestureData& data, unsigned button)
{
    const ZrPoint<int> point = pointOf(data);
    const bool isMiddle = button == zr::KeyFlag::Middle;
    const auto press = [&](bool down) {
        if (isMiddle)
            down ? m_view.OnMButtonDown(button, point, PointerSource::Touch)
                 : m_view.OnMButtonUp(0, point, PointerSource::Touch);
        else
            down ? m_view.OnLButtonDown(button, point, PointerSource::Touch)
                 : m_view.OnLButtonUp(0, point, PointerSource::Touch);
    };
    // The scale is divided by below, so zero or less is replaced by 1.
    const double scale = data.scale > 0 ? data.scale : 1;
    // The button is released at the new point and, unless the gesture ends, pressed again there
    // below. The distance between the two kinds' points is therefore never dragged.
    if (m_panned && (data.phase == kPhaseBegan || data.kind != m_panned->kind)) {
        press(false);
        m_panned.reset();
    }
    if (!m_panned) {
        // Nothing is pressed at this point, so an end has nothing to release.
        if (ends(data))
            return true;
        std::optional<ZrGePoint3d> chosen;
        // If a tap could have taken the place under the cursor, that place is kept in world
        // coordinates, since its pixel changes with the view. It has to be read before move()
        // takes the pointer to the fingers.
        if (ZrGePoint3d world; m_isTapReady && CCvPixel::pixelToWorld(m_view.lastPointer(), world, 0))
            chosen = world;
        move(point, PointerSource::Touch);
        press(true);
        m_panned = {data.kind, scale, chosen};
        return true;
    }
    if (ends(data)) {
        press(false);
        // m_panned is emptied and its kept place taken out in one step; the cursor, the system's
        // pointer and the mark for the tap then return to that place, at its new pixel.
        const std::optional<ZrGePoint3d> chosen = std::exchange(m_panned, {})->chosen;
        if (ZrPoint<int> cursor; chosen && CCvPixel::worldToGdi(*chosen, cursor)) {
            move(cursor, PointerSource::Touch);
            placePointer(cursor);
            letTapTake(cursor);
        }
        return true;
    }
    m_view.OnMouseMove(button, point, PointerSource::Touch);
    // Views in space are drawn anew each time.
    constexpr double leastInSpace = 0.1;
    // The stored scale changes only when a zoom happens, so small steps add up. From 1 to 1.05
    // gives about 0.05, too little in space; going on to 1.12 gives about 0.11 and zooms by 1 /
    // 1.12, about 0.89. Fingers moving apart thus give a factor below 1.
    const double grown = std::abs(m_panned->scale / scale - 1);
    if (data.kind == kGesturePanZoom && grown > 0 && (!GetCurVP()->is3dZrGsView() || grown >= leastInSpace))
        zoomAbout(m_view, std::exchange(m_panned->scale, scale) / scale, point);
    return true;
}

// Beside the current viewport it enters another; in a command it is Escape.
bool Imp::leaveByDoubleTap(const GestureData& data)
{
    if (data.kind != kGestureDoubleTap)
        return false;
    const ZrPoint<int> point = pointOf(data);
    // Gestures count rows downward, viewports upward: in a window 600 high, row 0 becomes 599.
    const ZrPoint<int> up{point.x, m_view.clientAreaSize().cy - 1 - point.y};
    const ZrViewport* const viewport = GetCurVP();
    // A click is enough to enter another viewport, and what was being asked for is not cancelled.
    if ((!viewport || !viewport->PointInViewport(up.x, up.y)) && whichwind(up.x, up.y)) {
        click(point, sourceOf(data));
        placePointer(point);
        return true;
    }
    bool isSelected = false;
    // Without a command, an object or a change of space needs a real double click, so this leaves
    // it to doubleClick, next in the list.
    if (isIdle() && (isObjectAt(point, isSelected) || entersOtherSpace(up)))
        return false;
    cancelInput(3);
    return true;
}

bool Imp::doubleClick(const GestureData& data)
{
    if (data.kind != kGestureDoubleTap)
        return false;
    const ZrPoint<int> point = pointOf(data);
    const unsigned source = sourceOf(data);
    // The view gets what Windows sends for a double click: down, up, double click, up.
    click(point, source);
    m_view.OnLButtonDblClk(zr::KeyFlag::Left, point, source);
    m_view.OnLButtonUp(0, point, source);
    placePointer(point);
    return true;
}

bool Imp::hover(const GestureData& data)
{
    if (data.kind != kGestureInAirMove)
        return false;
    move(pointOf(data), sourceOf(data));
    // The pen doesn't touch, so the system's cursor goes along with every move and not just at the
    // end, as it does in follow.
    placePointer(pointOf(data));
    return true;
}

bool Imp::doubleClickMiddle(const GestureData& data)
{
    if (data.kind != kGestureTwoFingerDoubleTap)
        return false;
    // The zoom is called directly; no middle button is sent to the view.
    zoomExtentsByButton();
    placePointer(pointOf(data));
    return true;
}

bool Imp::openMenu(const GestureData& data)
{
    if (!isHold(data) || data.phase != kPhaseBegan)
        return false;
    const ZrPoint<int> point = pointOf(data);
    bool isSelected = false;
    if (isObjectAt(point, isSelected)) {
        coolAllGrips();
        // The click selects the object before the menu opens. One that is already selected isn't
        // clicked, and on empty ground the menu opens without any click.
        if (!isSelected)
            click(point, sourceOf(data));
    }
    placePointer(point);
    m_view.OnContextMenu(point);
    return true;
}

// --- For points

bool Imp::endGripEdit(const GestureData& data)
{
    // This is a tap that clickAtCursor would have no ready place for: no drag has prepared one and
    // no PointOverruleSetter is on. While a grip is held, it ends the edit instead.
    if (data.kind != kGestureTap || m_isTapReady || *tapsAlways || !heldGrip())
        return false;
    cancelInput(1);
    return true;
}

// STYLUSFORCETHRESHOLD: how hard one has to press. Between two clicks the pen has to get a little lighter.
bool Imp::clickByPressure(const GestureData& data)
{
    constexpr double lighter = 0.9;
    if (data.device != kDevicePen || (data.kind != kGestureDrag && !isHold(data)))
        return false;
    // Each stroke starts unready, so a pen that lands hard doesn't click until it has been
    // lighter.
    if (data.phase == kPhaseBegan)
        m_isPressReady = false;
    const unsigned least = StylusPressureHolder::instance().stylusPressureThreshold();
    // A threshold of 0 switches this off, and the pen then only drags.
    if (least == 0)
        return false;
    // With a threshold of 450 the pen has to fall below 405 to become ready. The pressures 400,
    // 460, 440, 460 click once, at the first 460, because 440 isn't light enough. Without the gap
    // a trembling hand would click again and again.
    if (data.pressure < lighter * least) {
        m_isPressReady = true;
    } else if (data.pressure >= least && std::exchange(m_isPressReady, false)) {
        ZrTouchPointAcquisitionReporter::instance().reportClick(true);
        click(pointOf(data), PointerSource::Pen);
        placePointer(pointOf(data));
        return true;
    }
    return false;
}

void Imp::letTapTake(std::optional<ZrPoint<int>> place)
{
    // The flag and the mark on the screen change together here, so that what users see agrees with
    // what a tap will do. No place means that a tap takes nothing.
    m_isTapReady = place.has_value();
    if (place)
        TouchPointFeedbackHandler::instance().showTapAvailableIndication(m_view, *place);
    else
        TouchPointFeedbackHandler::instance().hideTapAvailableIndication();
}

// Drags bring the cursor to the place, a tap anywhere takes it.
bool Imp::clickAtCursor(const GestureData& data)
{
    if (data.kind == kGestureTap && !ends(data)) {
        const CZrDynInput* const boxes = m_view.getCurDynInputManager();
        // Besides a finished drag, two things let a tap through: a PointOverruleSetter, or dynamic
        // input that holds constraints.
        if (m_isTapReady || *tapsAlways || (boxes && boxes->hasConstraints())) {
            const ZrPoint<int> cursor = m_view.lastPointer();
            // The readiness is used up before the click, which may already lead to the next
            // request. The place comes from the cursor; where the finger tapped plays no part.
            letTapTake({});
            ZrTouchPointAcquisitionReporter::instance().reportClick(false);
            click(cursor, sourceOf(data));
            placePointer(cursor);
        } else {
            TouchPointFeedbackHandler::instance().showIllegalTapIndication(m_view.lastPointer());
        }
        return true;
    }
    if (ends(data)) {
        const ZrPoint<int> cursor = besideFinger(data);
        const ZrViewport* const viewport = GetCurVP();
        // A place outside the current viewport can't be taken. The viewport counts rows upward,
        // hence the turned row.
        if (viewport && viewport->PointInViewport(cursor.x, m_view.clientAreaSize().cy - 1 - cursor.y))
            letTapTake(cursor);
        else
            letTapTake({});
    }
    // The end of a drag is only noted here; moveByDrag, later in the list, brings the cursor
    // there.
    return false;
}

// TOUCHPROTOTYPES 1: a drag leads from point to point.
bool Imp::drawByDrag(const GestureData& data)
{
    constexpr const wchar_t* drawn[] = {L"LINE", L"COPY", L"ROTATE", L"SCALE"};
    // Only the lowest bit counts, so 9 switches this on as well as 1.
    if (data.kind == kGestureDrag && data.phase == kPhaseBegan && getSysVarInt(L"TOUCHPROTOTYPES") & 1 &&
        std::ranges::any_of(drawn, [](const wchar_t* each) { return zredIsCommandActive(each); })) {
        letTapTake({});
        click(pointOf(data), sourceOf(data));
    }
    // The drag goes on to moveByDrag, which moves the cursor away from the point just clicked.
    return false;
}

bool Imp::moveByDrag(const GestureData& data)
{
    // The end doesn't click: the cursor waits there until a tap takes the place.
    return data.kind == kGestureDrag && follow(data, besideFinger(data), false);
}

bool Imp::moveByHold(const GestureData& data)
{
    // A steady finger means the very point it is on. The offset begins only once it has left that
    // point, so that trembling doesn't make the cursor jump.
    return isHold(data) && follow(data, m_hasLeftHold ? besideFinger(data) : pointOf(data), false);
}

// --- For objects

// Each drag sets a corner of a fence or polygon, the first one two; a lasso ends with the drag.
bool Imp::drawOutline(const GestureData& data)
{
    // This is asked anew at each event, because the press below can itself change the progress.
    const OutlineProgress progress = outlineProgress();
    if (data.kind != kGestureDrag || progress == OutlineProgress::None)
        return false;
    const ZrPoint<int> point = pointOf(data);
    if (data.phase == kPhaseBegan && progress == OutlineProgress::Wanted) {
        move(point, sourceOf(data));
        // The button stays down. A lasso is released at the end of the drag; otherwise the end
        // comes through follow as a whole click and sets the second corner.
        m_view.OnLButtonDown(zr::KeyFlag::Left, point, sourceOf(data));
    } else if (ends(data) && progress == OutlineProgress::Lasso) {
        m_view.OnLButtonUp(0, point, sourceOf(data));
        placePointer(point);
    } else {
        follow(data, point, true);
    }
    return true;
}

bool Imp::clickByTap(const GestureData& data)
{
    if (data.kind != kGestureTap)
        return false;
    // The phase isn't looked at. Outside Meaning::Point, Imp::handle drops the end of a tap that
    // counted at its begin, so one tap is one click.
    click(pointOf(data), sourceOf(data));
    placePointer(pointOf(data));
    return true;
}

bool Imp::clickWhereDragBegins(const GestureData& data)
{
    if (data.kind != kGestureDrag)
        return false;
    if (data.phase != kPhaseBegan)
        return follow(data, pointOf(data), false);
    // If this click makes the command ask for the opposite corner, the meaning becomes Corner, and
    // the same drag is finished by clickWhereDragEnds. If not, the rest of the drag only moves the
    // cursor.
    click(pointOf(data), sourceOf(data));
    return true;
}

bool Imp::clickWhereDragEnds(const GestureData& data)
{
    // The corner is set under the finger, without the offset, as the first one was.
    return data.kind == kGestureDrag && follow(data, pointOf(data), true);
}

bool Imp::clickAwayWhereDragEnds(const GestureData& data)
{
    // Here the click falls where the cursor was seen, beside the finger, so that users can aim at
    // a small object.
    return data.kind == kGestureDrag && follow(data, besideFinger(data), true);
}

bool Imp::clickWhereHoldEnds(const GestureData& data)
{
    // A hold that stayed steady picks under the finger; one that moved picks beside it, where the
    // cursor was shown.
    return isHold(data) && follow(data, m_hasLeftHold ? besideFinger(data) : pointOf(data), true);
}

// --- Without a command

bool Imp::undoByTwoFingers(const GestureData& data)
{
    if (data.kind != kGestureTwoFingerTap)
        return false;
    // The cancels at the front end whatever is still waiting for input, so that the command's name
    // isn't taken as an answer.
    zrDocManagerPtr()->sendStringToExecute(m_view.document(), L"\x03\x03\x03_.UNDO 1\n", true, false, false);
    return true;
}

bool Imp::warmGrip(const GestureData& data)
{
    if (data.kind != kGestureTap || !gripAt(pointOf(data)))
        return false;
    // Only the pointer goes to the grip. Taking the tap here keeps clickByTap from clicking it.
    move(pointOf(data), sourceOf(data));
    placePointer(pointOf(data));
    return true;
}

bool Imp::coolGrips(const GestureData& data)
{
    // This happens before the drag's first click, which comes from clickWhereDragBegins in the
    // same pass.
    if (data.kind == kGestureDrag && data.phase == kPhaseBegan)
        coolAllGrips();
    return false;
}

} // namespace Quenlark::Zorvexa::ZrApGesture
