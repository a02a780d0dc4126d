/*
 * Takes in the gestures of a window and finds out what each one means at that moment. Processor
 * hands an event to its Imp, which notes the device and the contacts, drops a second device, asks
 * the handlers that overrule, and then tries the ingredients of the current meaning until one
 * takes it. The meaning is worked out from m_asked, which begin and end keep up to date as
 * commands ask for input. The same notes about device and contacts decide whether the cursor is
 * hidden and where it waits when a command starts.
 */
#include "window/gestures.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "display/display_services.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocManager.h"
#include "notices/ZrEditorImp.h"
#include "pal/Operation.h"
#include "reporting/command_telemetry.h"
#include "runtime/ZrString.h"
#include "throat/command_state.h"
#include "variables/system_variables.h"
#include "window/private/GestureInput.h"
#include "window/ZrApViewImp.h"

namespace Quenlark::Zorvexa::ZrApGesture
{

Processor::Processor(ZrApViewImp& view) : m_imp(std::make_unique<Imp>(view)) {}

Processor::~Processor() = default;

bool Processor::handleEvent(const GestureData& data)
{
    return m_imp->handle(data);
}

void Processor::pointerIsMouse(bool hasMoved)
{
    // Each gesture sets echoes to 3, so three moves after it are ignored and the fourth counts as
    // the mouse. Anything but a move counts at once.
    if (hasMoved && m_imp->echoes-- > 0)
        return;
    // The count has gone to -1, or is left over when there was no move. Without a device, both
    // input modes are off.
    m_imp->echoes = 0;
    m_imp->device.reset();
}

void Processor::addOverruleHandler(EventHandler* handler)
{
    // The depth of this moment is kept with the handler: in handle it is asked only at the same
    // depth, not while a nested command runs. Only the pointer is kept, so a handler has to be
    // removed before it is destroyed.
    m_imp->overrules.push_back({handler, activity().commandDepth});
}

void Processor::removeOverruleHandler(const EventHandler* handler)
{
    std::erase_if(m_imp->overrules, [=](const auto& each) { return each.handler == handler; });
}

bool Processor::panAndZoom(const GestureData& data, unsigned button, bool alsoOneFinger)
{
    const bool begins = data.phase == kPhaseBegan &&
                        (data.kind == kGesturePanZoom || (data.kind == kGestureDrag && alsoOneFinger));
    const bool isOfTwo = data.kind == kGesturePanZoom || data.kind == kGestureDrag;
    // Once the view is being dragged, one finger may go on with it even where it couldn't have
    // begun.
    return isOfTwo && (begins || m_imp->isPanning()) && m_imp->panAndZoom(data, button);
}

bool Processor::isPointerInContact() const
{
    return m_imp->contacts > 0;
}

bool Processor::isPointerInRange() const
{
    return isPointerInContact() || m_imp->isPenNear;
}

bool Processor::touchInputMode() const
{
    // After the mouse was used, device is empty, which equals neither kind.
    return getSysVarInt(L"TOUCHINPUTMODE") && m_imp->device == kDeviceTouch;
}

bool Processor::stylusInputMode() const
{
    return m_imp->device == kDevicePen;
}

bool Processor::hideCursorForGestureInput() const
{
    // Within a command the cursor shows the place that a tap would take, so it stays visible.
    if (touchInputMode())
        return m_imp->isIdle();
    // A hovering pen shows the cursor, as nothing else tells where it points. It is hidden when
    // the tip touches or the pen is away.
    return stylusInputMode() && m_imp->isIdle() && (isPointerInContact() || !m_imp->isPenNear);
}

PointOverruleSetter::PointOverruleSetter(const Processor* processor)
    : m_isOn(processor ? processor->m_imp->tapsAlways : std::make_shared<bool>())
{
    *m_isOn = true;
}

PointOverruleSetter::~PointOverruleSetter()
{
    *m_isOn = false;
}

StylusPressureHolder& StylusPressureHolder::instance()
{
    static StylusPressureHolder holder;
    return holder;
}

void StylusPressureHolder::setStylusNativePressureThresholds(unsigned light, unsigned medium, unsigned heavy)
{
    m_light = light;
    m_medium = medium;
    m_heavy = heavy;
}

unsigned StylusPressureHolder::stylusPressureThreshold() const
{
    // With 2 and the initial values this gives 450. Other values give 0, which clickByPressure
    // takes as off.
    switch (getSysVarInt(L"STYLUSFORCETHRESHOLD")) {
    case 1: return m_light;
    case 2: return m_medium;
    case 3: return m_heavy;
    default: return 0;
    }
}

// --- What is asked for

using Imp = Processor::Imp;

Imp::Imp(ZrApViewImp& view) : m_view(view)
{
    view.document()->inputPointManager()->addInputContextReactor(this);
    ZrEditorImp::zrEditorObj()->addReactor(this);
}

Imp::~Imp()
{
    ZrEditorImp::zrEditorObj()->removeReactor(this);
}

bool Imp::isIdle() const
{
    return zredCommandActive() == 0;
}

// A drag asks for many points one after the other: what one meant goes on until it asks for something else.
void Imp::begin(Asked asked)
{
    const bool isInDrag = std::ranges::count(m_asked, Asked::Drag) > 0;
    // A drag is reported as one acquisition, so the points within it don't begin new ones.
    if (asked == Asked::Drag || (asked == Asked::Point && !isInDrag))
        ZrTouchPointAcquisitionReporter::instance().begin();
    // Within a drag the last request is replaced: Drag, Point becomes Drag, Entity when an entity
    // is asked for. Right after Drag itself the request is added, so that the drag stays in the
    // list.
    if (isInDrag && m_asked.back() != Asked::Drag)
        m_asked.back() = asked;
    else
        m_asked.push_back(asked);
}

void Imp::end(Asked asked)
{
    const auto drag = std::ranges::find(m_asked, Asked::Drag);
    // The end of a single point within a drag leaves the tap's place alone.
    if (drag == m_asked.end() || asked == Asked::Drag)
        letTapTake({});
    // Without a drag the innermost request goes. Within one, the end of a point changes nothing,
    // and the end of the drag removes it with all that came after it.
    if (drag == m_asked.end() && !m_asked.empty())
        m_asked.pop_back();
    else if (asked == Asked::Drag)
        m_asked.erase(drag, m_asked.end());
}

void Imp::end(Asked asked, Status status)
{
    end(asked);
    // This comes after end(asked), so the end of the drag itself is reported, but no point within
    // it.
    if (std::ranges::count(m_asked, Asked::Drag) == 0)
        ZrTouchPointAcquisitionReporter::instance().end(status == Zorv::eNormal);
}

// On the cursor, or beside it.
void Imp::countForPoint(const GestureData& data) const
{
    constexpr double reach = 20; // pixels
    if (data.phase != kPhaseBegan || data.kind == kGestureInAirMove || data.kind == kGesturePanZoom)
        return;
    const ZrPoint<int> cursor = m_view.lastPointer();
    // At a scaling of 1.5 the reach is 30 pixels: 24 across and 10 down are 26 and count as on the
    // cursor. This goes only into the report.
    const double away =
        std::hypot(data.x - static_cast<float>(cursor.x), data.y - static_cast<float>(cursor.y));
    ZrTouchPointAcquisitionReporter::instance().reportGesture(
        data.kind == kGestureTap, away < reach * zredGetDpiScalingValue(), data.device == kDevicePen);
}

Imp::Meaning Imp::within(Meaning outer, Asked asked)
{
    const bool isPlace = asked == Asked::Point || asked == Asked::Corner;
    // Corners of a selection end with the drag, so they have a meaning apart from other points.
    if (asked == Asked::Corner && (outer == Meaning::Selection || outer == Meaning::PickFirst))
        return Meaning::Corner;
    // A selection or an entity is itself asked for by way of points, so such a point keeps the
    // outer meaning. Entity followed by Point stays Entity, and a tap still picks.
    if ((asked == Asked::Point && (outer == Meaning::Selection || outer == Meaning::Corner)) ||
        (isPlace && outer == Meaning::Entity))
        return outer;
    switch (asked) {
    case Asked::Point:
    case Asked::Measure:
    case Asked::Corner: return Meaning::Point;
    case Asked::Selection: return Meaning::Selection;
    case Asked::Entity: return Meaning::Entity;
    default: return Meaning::Else;
    }
}

Imp::Meaning Imp::meaning() const
{
    Meaning result = getSysVarInt(L"PICKFIRST") ? Meaning::PickFirst : Meaning::Else;
    // The requests are applied from the outermost inward: PickFirst, then Selection, then Corner
    // gives Corner. With none, the starting value stands.
    for (const Asked asked : m_asked)
        result = within(result, asked);
    return result;
}

// --- A gesture

bool Imp::handle(const GestureData& data)
{
    // The device can change only when nothing touches and no pen is near, so the first to arrive
    // keeps its right until it has left.
    if (contacts == 0 && !isPenNear)
        device = data.device;
    echoes = 3;
    const bool isHover = data.kind == kGestureInAirMove;
    if (data.phase == kPhaseBegan)
        isHover ? static_cast<void>(isPenNear = true) : static_cast<void>(++contacts);
    else if (data.phase == kPhaseEnded)
        isHover ? static_cast<void>(isPenNear = false)
                : static_cast<void>(contacts = std::max(0, contacts - 1));
    if (device != data.device)
        return true; // the hand that holds a pen lies on the screen

    constexpr int allFingers = 2; // of TOUCHINPUTMODE
    // The list is copied, because a handler may remove itself or others while it is called.
    // Fingers get this far only in mode 2, a pen in each mode.
    if (data.device == kDevicePen || getSysVarInt(L"TOUCHINPUTMODE") == allFingers)
        for (const Overrule& each : std::vector(overrules))
            if (each.depth == activity().commandDepth && each.handler->handleEvent(data))
                return true;
    const bool isTap = data.kind == kGestureTap || data.kind == kGestureDoubleTap ||
                       data.kind == kGestureTwoFingerTap || data.kind == kGestureTwoFingerDoubleTap;
    if (isTap && data.phase == kPhaseEnded && std::exchange(m_tapped, {}) == data.kind)
        return true; // it has counted when it began
    // This is noted before the ingredients run, as their clicks can change the meaning before the
    // end arrives. A plain tap for a point isn't noted, and its end goes on to the ingredients.
    if (isTap && data.phase == kPhaseBegan && (data.kind != kGestureTap || meaning() != Meaning::Point))
        m_tapped = data.kind;
    if (meaning() == Meaning::Point)
        countForPoint(data);
    return std::ranges::any_of(ingredientsOf(meaning()),
                               [&](Ingredient each) { return (this->*each)(data); });
}

// --- A finger hides what it points at: in a command the cursor waits in the middle until it is dragged.

std::set<ZrString>& commandsWithOwnCursor()
{
    static std::set<ZrString> names = {L"PAN", L"3DORBIT", L"3DCORBIT", L"3DFORBIT", L"3DZOOM"};
    return names;
}

void Imp::commandWillStart(const wchar_t* name)
{
    const bool isOutermost = activity().commandDepth <= 1;
    // The cursor is moved only if a finger or pen was used last and is now gone; one that is still
    // there already shows a place.
    if (!isOutermost || !device || contacts > 0 || isPenNear)
        return;
    m_wantsCursorInMiddle = true;
    // These commands get the cursor at once; for the others it waits until beginGetPoint.
    if (commandsWithOwnCursor().contains(name))
        placeCursorInMiddle();
}

void Imp::commandEnded(const wchar_t*)
{
    letTapTake({});
    // The end of a nested command removes the tap's mark but leaves the cursor to the outer one.
    if (activity().commandDepth > 1)
        return;
    m_wantsCursorInMiddle = false;
    if (device == kDeviceTouch)
        m_view.drop_crosshairs();
}

void Imp::beginGetPoint(Point, Text, int, Text)
{
    // The flag is cleared when this is done, so only the first point of a command starts in the
    // middle.
    if (m_wantsCursorInMiddle)
        placeCursorInMiddle();
    begin(Asked::Point);
}

void Imp::placeCursorInMiddle()
{
    m_wantsCursorInMiddle = false;
    const ZrSize<int> size = m_view.clientAreaSize();
    const ZrPoint<int> middle{size.cx / 2, size.cy / 2};
    // The move is given the source of the device used last, so the view doesn't take it for the
    // mouse.
    move(middle, device == kDeviceTouch ? PointerSource::Touch : PointerSource::Pen);
    placePointer(middle);
}

} // namespace Quenlark::Zorvexa::ZrApGesture

using Quenlark::Zorvexa::ZrApGesture::Processor;

Processor* currentGestures()
{
    const ZrApViewImp* const view = ZrApViewImp::getImp(curView());
    return view ? view->gestureProcessor() : nullptr;
}

bool shouldDrawJigWithOffset()
{
    constexpr int atFinger = 8;
    // The bit switches the offset off: 8 and 9 leave the cursor under the finger, 0 and 1 put it
    // beside.
    return !(getSysVarInt(L"TOUCHPROTOTYPES") & atFinger);
}

bool ZrApViewImp::isPointerInContact() const
{
    const Quenlark::Zorvexa::ZrApGesture::Processor* const gestures = gestureProcessor();
    return gestures && gestures->isPointerInContact();
}
