#include "window/wheel_zoom.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "commandloop/view_navigation.h"
#include "display/CiRect.h"
#include "documents/CContextSwitch.h"
#include "documents/current_document.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "runtime/ZrPoint.h"
#include "settings/preference_block.h"
#include "undo/undo_records.h"
#include "variables/system_variables.h"
#include "viewports/viewport_info.h"
#include "viewports/ZrViewport.h"
#include "views/scale_zoom.h"
#include "views/zoom.h"
#include "window/locked_viewport.h"
#include "window/view_change.h"
#include "window/ZrApViewImp.h"

namespace
{
// The open group. At most one: only the current drawing's window zooms.
struct Gesture {
    ZrApDocument* document = nullptr; // null: none is open
    unsigned long long timer = 0;
    bool isUndoStep = false; // within a command it belongs to that
};
Gesture gesture;
ZrGePoint2d placeAt(const ZrApViewImp& view, const ZrPoint<int>& pointer)
{
    return GetCurVP()->pixelToDisplay({pointer.x, view.clientAreaSize().cy - 1 - pointer.y});
}

// The place of the picture that the middle button holds; on the sheet where the viewport is locked.
struct Held {
    Held(const ZrApViewImp& view, const ZrPoint<int>& pointer) : place(placeAt(view, pointer)) {}
    const LockedViewportScope sheet{false};
    const ZrGePoint2d place;
    const NavToolENOverride tools{NavigationScope::CurrentViewport};
};
std::optional<Held> held;

bool endGesture(void* context, unsigned long long timer)
{
    if (timer == gesture.timer) {
        gesture.timer = 0;
        const CContextSwitch current(static_cast<ZrApViewImp*>(context)->document());
        killIntelliTimer();
    }
    return false;
}

void beginGesture(const wchar_t* name)
{
    if (gesture.document == currentDocument())
        return;
    killIntelliTimer();
    gesture.document = currentDocument();
    gesture.isUndoStep = GetDocGlobals()->commandInProgress() == 0;
    if (gesture.isUndoStep)
        uscan(true, name, nullptr);
    pushview();
}

void waitForNext(ZrApViewImp& view)
{
    constexpr int milliseconds = 1000;
    if (gesture.timer)
        view.removeTimer(gesture.timer);
    gesture.timer = view.addTimer(milliseconds, endGesture, &view, false);
}

// Beside the viewport its border counts.
ZrPoint<int> insideViewport(const ZrPoint<int>& pointer)
{
    const CiRect shown = CVPorts::GdiViewport();
    return {std::clamp(pointer.x, shown.left, shown.right), std::clamp(pointer.y, shown.top, shown.bottom)};
}
} // namespace

void killIntelliTimer()
{
    const Gesture ended = std::exchange(gesture, {});
    if (ended.isUndoStep && ended.document == currentDocument())
        uscan(false, nullptr, nullptr);
}

bool getQnlZoomInProgress()
{
    return gesture.document;
}

// By how much a step makes the view larger: a notch always by the same, a finger by how far it went.
static double stepOf(WheelDevice device, int delta)
{
    const double wanted = prefs().ZOOMFACTOR;
    if (device == WheelDevice::Notched)
        return wanted / 100;
    const int way =
        device == WheelDevice::Trackpad ? static_cast<int>((wanted * 0.1946 + 0.79) * delta) : delta;
    return (wanted * 0.016 + 0.052) * std::min(std::abs(way), 100) / 100;
}

void zoomByWheel(ZrApViewImp& view, int delta, const ZrPoint<int>& pointer, WheelDevice device)
{
    if (!GetCurVP() || delta == 0 || held)
        return;
    const bool isCloser = (delta > 0) == (getSysVarInt(L"ZOOMWHEEL", 0) == 0);
    if (GetCurVP()->isFloating() && !activeViewportIsLocked() && getSysVarInt(L"ANNOSCALEZOOM", 0))
        return zoomToNextScale(isCloser);
    const double step = 1 + stepOf(device, delta);
    zoomAbout(view, isCloser ? 1 / step : step, pointer);
}

void panByPixels(ZrApViewImp& view, int right, int down)
{
    if (!GetCurVP() || held)
        return;
    const LockedViewportScope sheet{false};
    beginGesture(L"INTELLIPAN");
    ViewChange change;
    change.view.centre += ZrGeVector2d(right, -down) * GetCurVP()->scale().displayPerPixel;
    change.stayInReach();
    change.showUnrecorded();
    waitForNext(view);
    view.fakeMouseMove();
}

// What lies under the pointer stays there.
void zoomAbout(ZrApViewImp& view, double factor, const ZrPoint<int>& pointer)
{
    if (!GetCurVP())
        return;
    const LockedViewportScope sheet{false};
    const ZrGePoint2d fixed = placeAt(view, insideViewport(pointer));
    beginGesture(L"VORERUZIVOZ");
    ViewChange change;
    change.view.height *= factor;
    change.view.centre = fixed + (change.view.centre - fixed) * factor;
    change.stayInReach();
    change.showUnrecorded();
    waitForNext(view);
    view.fakeMouseMove();
}

bool beginPan(ZrApViewImp& view, const ZrPoint<int>& pointer)
{
    if (!GetCurVP() || prefs().MBUTTONPAN == 0 ||
        Quenlark::Zorvexa::PAL::Operation::isKeyPressed(zr::Key::Shift))
        return false;
    held.emplace(view, pointer);
    return true;
}

bool panTo(ZrApViewImp& view, const ZrPoint<int>& pointer)
{
    if (!held || !GetCurVP())
        return false;
    const ZrGeVector2d way = held->place - placeAt(view, pointer);
    if (way.isZeroLength())
        return true;
    beginGesture(L"INTELLIPAN");
    ViewChange change;
    change.view.centre += way;
    change.stayInReach();
    change.showUnrecorded();
    return true;
}

bool endPan(ZrApViewImp& view)
{
    if (!held)
        return false;
    held.reset();
    if (gesture.document)
        waitForNext(view);
    view.fakeMouseMove();
    return true;
}

void zoomExtentsByButton()
{
    killIntelliTimer();
    const bool isUndoStep = GetDocGlobals() && GetDocGlobals()->commandInProgress() == 0;
    if (isUndoStep)
        uscan(true, L"ZOOM", nullptr);
    zredZoomAuto(ZoomAuto::Extents);
    if (isUndoStep)
        uscan(false, nullptr, nullptr);
}
