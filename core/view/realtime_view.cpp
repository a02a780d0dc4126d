// Realtime zoom and pan: the view follows the pointer for as long as a button is held.
#include <algorithm>

#include "application/coordinate_notices.h"
#include "application/current_drawing.h"
#include "application/messages.h"
#include "base/codes.h"
#include "base/ZrScopeGuard.h"
#include "commands/CCmdThroat.h"
#include "commands/command_state.h"
#include "commands/exported_lookup.h"
#include "commands/view_navigation.h"
#include "database/classic_print.h"
#include "display/display_queue.h"
#include "dragging/CDraggerTool.h"
#include "hostui/gestures.h"
#include "pal/messages.h"
#include "runtime/modules.h"
#include "variables/system_variables.h"
#include "view/locked_viewport.h"
#include "view/message_names.h"
#include "view/view_change.h"
#include "view/zoom.h"
#include "view/ZrApViewImp.h"
#include "viewports/view_history.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace Gestures = Quenlark::Zorvexa::ZrApGesture;

namespace
{
enum class Mode { Zoom, Pan };

// Commands of the tool's menu, for hosts that show one.
namespace MenuItem
{
constexpr unsigned Exit = 32794, Pan = 32796, Zoom = 32798, FirstView = 32800, Extents = 41417;
}

// How large the view gets, by the share of the window's height that the pointer went down, doubled. Through
// the whole window it shows three times as much; upwards a quarter.
double heightFactor(double way)
{
    return way > 0 ? 1 + way : way > -1 ? 1 + way / 2 : -1 / (2 * way);
}

class RealtimeView : public CDraggerTool
{
public:
    explicit RealtimeView(Mode mode) : m_mode(mode), m_first(GetCurVP()->to_pview()) {}
    void letGo() { StopDragging(); }

private:
    bool BeginDrag(unsigned, ZrPoint<int>, void*) override
    {
        const ZrViewport* const viewport = GetCurVP();
        if (viewport)
            m_before = viewport->to_pview();
        return viewport;
    }

    bool Drag(unsigned keys, ZrPoint<int> point, void*) override
    {
        constexpr unsigned shift = 4;
        const ZrViewport* const viewport = GetCurVP();
        if (!viewport)
            return false;
        ViewChange change;
        change.view = m_before;
        ZrGeVector2d way(point.x - startPoint().x, startPoint().y - point.y);
        if (m_mode == Mode::Zoom) {
            change.view.height *= heightFactor(-2 * way.y / viewport->pixelHeight());
        } else {
            if (keys & shift)
                (std::abs(way.x) > std::abs(way.y) ? way.y : way.x) = 0; // along an axis
            change.view.centre -= way * viewport->scale().displayPerPixel;
        }
        change.stayInReach();
        change.showUnrecorded();
        return true;
    }

    void EndDrag(unsigned, ZrPoint<int>, void*) override {}

    // The middle button always pans.
    void MButtonDown(unsigned keys, ZrPoint<int> point, void* window) override
    {
        m_chosenMode = std::exchange(m_mode, Mode::Pan);
        CDraggerTool::MButtonDown(keys, point, window);
    }
    void MButtonUp(unsigned keys, ZrPoint<int> point, void* window) override
    {
        CDraggerTool::MButtonUp(keys, point, window);
        m_mode = m_chosenMode;
    }

    void RButtonDown(unsigned, ZrPoint<int>, void*) override
    {
        if (!isDragging())
            setFinished(true);
    }

    bool OnCommand(unsigned item) override
    {
        switch (item) {
        case MenuItem::Exit: setFinished(true); return true;
        case MenuItem::Pan: m_mode = Mode::Pan; return true;
        case MenuItem::Zoom: m_mode = Mode::Zoom; return true;
        case MenuItem::Extents: zredZoomAuto(ZoomAuto::Extents); return true;
        case MenuItem::FirstView: {
            ViewChange change;
            change.view = m_first;
            change.showUnrecorded();
            return true;
        }
        default: return false;
        }
    }

    Mode m_mode;
    Mode m_chosenMode = m_mode; // while the middle button is held
    const pview m_first;
    pview m_before; // when the button went down
};

// Fingers do here what the left button does; two of them also zoom. A long press is the right button.
class ToolGestures : public Gestures::EventHandler
{
public:
    explicit ToolGestures(ZrApViewImp& window) : m_window(window)
    {
        m_window.gestureProcessor()->addOverruleHandler(this);
    }
    ~ToolGestures() override
    {
        if (Gestures::Processor* const gestures = m_window.gestureProcessor())
            gestures->removeOverruleHandler(this);
    }
    ToolGestures(const ToolGestures&) = delete;
    ToolGestures& operator=(const ToolGestures&) = delete;

    bool handleEvent(const Gestures::GestureData& data) override
    {
        const ZrPoint<int> point{static_cast<int>(data.x), static_cast<int>(data.y)};
        const bool isLongPress = data.kind == Gestures::kGesturePressAndHold;
        if (data.kind == Gestures::kGestureDoubleTap || (isLongPress && data.phase == Gestures::kPhaseBegan))
            m_window.OnRButtonDown(zr::KeyFlag::Right, point, PointerSource::Touch);
        else if (!isLongPress)
            m_window.gestureProcessor()->panAndZoom(data, zr::KeyFlag::Left, true);
        return true;
    }

private:
    ZrApViewImp& m_window;
};

RealtimeView* running = nullptr;

enum class ViewBefore { Kept, Forgotten }; // for ZOOM Previous
enum class Start { AsTyped, AtOnce };

// The module that turns views in space moves them, too.
void runInSpace(Mode mode, Start start)
{
    constexpr int transparentRuns = 2; // of CMDACTIVE
    CCmdThroat* const throat = GetActiveCmdThroat();
    const bool isBusy = zredCommandActive() & transparentRuns || (throat && throat->GetRxCommand());
    const bool pans = mode == Mode::Pan;
    if (isBusy || start == Start::AtOnce)
        invokeCommandFuncInNavkit(pans ? L"3DPANTRANSPARENT" : L"3DZOOMTRANSPARENT");
    else if (throat)
        throat->stuff_keyboard(pans ? L"'_.3DPAN2 " : L"'_.3DZOOM2 ", true, false);
}

void run(Mode mode, ViewBefore before = ViewBefore::Kept, Start start = Start::AsTyped)
{
    const LockedViewportScope sheet;
    ZrApViewImp* const window = ZrApViewImp::getImp(curView());
    ZrViewport* const viewport = GetCurVP();
    if (!viewport || !window)
        return;
    const short number = viewport->windowNumber(); // it may be closed meanwhile
    const ZrScopeGuard cube([=] { ZrEdViewNavServices::enableOrbitron(findvport(number), false); },
                            [=] { ZrEdViewNavServices::enableOrbitron(findvport(number), true); });
    if (VsUtil::is3DViewport(viewport, true) && before == ViewBefore::Kept)
        return runInSpace(mode, start);
    zrutPrintf(L"\n%s\n", rcCoreMsg(Message::HowToEndRealtime));
    if (before == ViewBefore::Kept)
        pushview();
    // The pointer moves over the window now, whatever a tablet says.
    const bool usesTablet = getSysVarInt(L"TABMODE", 0);
    RealtimeView tool(mode);
    const ZrScopeGuard scope(
        [&] {
            running = &tool;
            if (usesTablet)
                setSysVarInt(L"TABMODE", 0);
        },
        [&] {
            running = nullptr;
            if (usesTablet)
                setSysVarInt(L"TABMODE", 1);
        });
    const ToolGestures gestures(*window);
    window->SetActiveToolAndWait(&tool);
}
} // namespace

void DoQnlZoom()
{
    run(Mode::Zoom);
}

void DoQnlPan()
{
    run(Mode::Pan);
}

// The readouts beside the pointer go with the crosshair.
void DoQnlPanDirect()
{
    const auto hide = [](bool isHidden) { ZrCoordinateSystemManager::instance()->crosshairHidden(isHidden); };
    const ZrScopeGuard hidden([=] { hide(true); }, [=] { hide(false); });
    run(Mode::Pan, ViewBefore::Kept, Start::AtOnce);
}

bool invokeCommandFuncInNavkit(const wchar_t* name)
{
    ZrEdCommandStruc found;
    const auto isKnown = [&] {
        return zredCmdLookup2(name, true, &found, CommandFlag::Undefined | CommandFlag::LispDefined);
    };
    if (!isKnown() && (!zrrxLoadModule(L"ZrNavkit.zrx", false, true) || !isKnown()))
        return false;
    synchZorvDisplay(true);
    found.function();
    return true;
}

bool ZoomInProgress()
{
    return running;
}

void zredZoomToolHook(int mode, signed char keepsView, bool)
{
    run(mode ? Mode::Pan : Mode::Zoom, keepsView ? ViewBefore::Kept : ViewBefore::Forgotten);
}

bool zredMonitorQnlDragging(bool stop)
{
    const bool isDragging = running && running->isDragging();
    if (isDragging && stop)
        running->letGo();
    return isDragging;
}
