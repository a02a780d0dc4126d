// Realtime zoom, pan and orbit: the view follows the pointer for as long as a button is held.
#include <algorithm>
#include <optional>

#include "application/coordinate_notices.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "display/display_queue.h"
#include "documents/DocumentCommands.h"
#include "dragging/CDraggerTool.h"
#include "dragging/view_navigation.h"
#include "hostui/menu_at_pointer.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "regeneration/regenerate.h"
#include "regeneration/regeneration_state.h"
#include "registry/command_flags.h"
#include "reporting/command_telemetry.h"
#include "runtime/modules.h"
#include "throat/CCmdThroat.h"
#include "throat/command_state.h"
#include "throat/exported_lookup.h"
#include "ui/QnHostMenu.h"
#include "variables/system_variables.h"
#include "viewaids/OverlayPicture.h"
#include "viewports/view_history.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_lock.h"
#include "viewports/ZrViewport.h"
#include "views/Orbit.h"
#include "views/zoom.h"
#include "window/gestures.h"
#include "window/locked_viewport.h"
#include "window/message_names.h"
#include "window/view_change.h"
#include "window/ZrApViewImp.h"

namespace Gestures = Quenlark::Zorvexa::ZrApGesture;

namespace
{
enum class Mode { Zoom, Pan, Window, Orbit };
enum class ViewBefore { Kept, Forgotten }; // for ZOOM Previous

// Commands of the tool's menu; hosts may send them, too.
namespace MenuItem
{
constexpr unsigned Exit = 32794, Pan = 32796, Zoom = 32798, Window = 32799, FirstView = 32800, Orbit = 32879,
                   Extents = 41417;
}
constexpr int transparentRuns = 2; // of CMDACTIVE

// How large the view gets, by the share of the window's height that the pointer went down, doubled. Through
// the whole window it shows three times as much; upwards a quarter.
double heightFactor(double way)
{
    // The pieces meet without a jump: at 0 the factor is 1, and at -1 both lower formulas give one
    // half. At 2 it is 3 and at -2 a quarter. The last formula approaches zero without reaching
    // it, so the height stays positive however far the pointer goes up.
    return way > 0 ? 1 + way : way > -1 ? 1 + way / 2 : -1 / (2 * way);
}

// BeginDrag() remembers the view, Drag() works out a new one from it for the pointer's present
// place, and EndDrag() tidies up. The tool stays active over several drags until setFinished(),
// and the menu can change m_mode between them.
class RealtimeView : public CDraggerTool
{
public:
    // Needs a current viewport, whose view is copied here; run() returns early when there is none.
    RealtimeView(Mode mode, ViewBefore before)
        : m_mode(mode), m_mustKeepFirst(before == ViewBefore::Kept), m_first(GetCurVP()->to_pview())
    {
    }
    void letGo() { StopDragging(); }
    void beginWithButton(ZrPoint<int> pointer,
                         void* window) // that is held already; its release ends the tool
    {
        // Set before the button is passed on: MButtonDown() reads it to keep the mode instead of
        // changing to Pan, and EndDrag() reads it to finish the tool.
        m_endsWithButton = true;
        MButtonDown(zr::KeyFlag::Middle, pointer, window);
    }

private:
    bool BeginDrag(unsigned, ZrPoint<int>, void*) override
    {
        const ZrViewport* const viewport = GetCurVP();
        if (viewport)
            m_before = viewport->to_pview();
        // The exchange clears the flag, so the view is pushed at the first drag and not again.
        // Later drags of the same run add nothing here, and ZOOM Previous goes back to the view
        // before the tool.
        if (viewport && std::exchange(m_mustKeepFirst, false)) // who moves nothing has nothing to take back
            pushview();
        if (viewport && m_mode == Mode::Orbit)
            m_orbit.emplace();
        return viewport;
    }

    bool Drag(unsigned keys, ZrPoint<int> point, void*) override
    {
        constexpr unsigned shift = 4;
        const ZrViewport* const viewport = GetCurVP();
        if (!viewport)
            return false;
        if (m_mode == Mode::Window) {
            showBox(point);
            return true;
        }
        if (m_orbit) {
            // Given as shares of the viewport's size: 100 pixels to the right in a viewport 400
            // wide are 0.25. Pixels count downwards, so y is taken the other way round.
            m_orbit->turn({static_cast<double>(point.x - startPoint().x) / viewport->pixelWidth(),
                           static_cast<double>(startPoint().y - point.y) / viewport->pixelHeight()});
            return true;
        }
        ViewChange change;
        // Starts from the view at the button press, not from the last one shown. The whole way of
        // the pointer is applied anew, so rounding doesn't add up and going back to the start
        // gives back the first view.
        change.view = m_before;
        ZrGeVector2d way(point.x - startPoint().x, startPoint().y - point.y);
        if (m_mode == Mode::Zoom) {
            // 200 pixels down in a viewport 800 high make way.y -200 and the argument 0.5, so the
            // view gets 1.5 times as high.
            change.view.height *= heightFactor(-2 * way.y / viewport->pixelHeight());
        } else {
            // The smaller part is dropped: 30 across and 8 up become 30 across. When both are
            // equal, the move goes up or down.
            if (keys & shift)
                (std::abs(way.x) > std::abs(way.y) ? way.y : way.x) = 0; // along an axis
            // The centre goes against the pointer, so the drawing follows it. The scale turns
            // pixels into display units.
            change.view.centre -= way * viewport->scale().displayPerPixel;
        }
        change.stayInReach();
        change.showUnrecorded();
        return true;
    }

    // A window is drawn once; then the button does what it did before.
    void EndDrag(unsigned, ZrPoint<int> point, void*) override
    {
        // The orbit has to settle while it still exists; the reset after it makes the next Drag()
        // depend on m_mode again.
        if (m_orbit)
            m_orbit->settle();
        m_orbit.reset();
        if (m_endsWithButton)
            setFinished(true);
        if (m_mode == Mode::Pan)
            CanvasActionTelemetryReporter::reportPanFinished(PointSource::Other);
        if (m_mode != Mode::Window)
            return;
        m_box.reset();
        const ZrGePoint2d a = placeAt(startPoint()), b = placeAt(point);
        // A click without a move, or a line along one axis, encloses no area and leaves the view
        // alone. The tool returns to the earlier mode even so.
        if (a.x != b.x && a.y != b.y) {
            ViewChange change;
            // The corners are sorted, so the window may be drawn in any direction.
            change.fit({std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)});
            change.showUnrecorded();
        }
        m_mode = m_chosenMode;
    }

    static ZrGePoint2d placeAt(ZrPoint<int> point)
    {
        const ZrApViewImp* const window = ZrApViewImp::getImp(curView());
        // Pointer rows count from the top and the viewport's from the bottom. In a client area 600
        // high, row 0 becomes 599.
        return GetCurVP()->pixelToDisplay({point.x, window->clientAreaSize().cy - 1 - point.y});
    }

    void showBox(ZrPoint<int> point)
    {
        const ZrGePoint2d a = placeAt(startPoint()), b = placeAt(point);
        // One picture serves the whole drag and gets new corners at each move; EndDrag() discards
        // it.
        if (!m_box)
            m_box.emplace();
        m_box->show({{.corners = {a, {b.x, a.y}, b, {a.x, b.y}}, .colour = ComplexColor::index(7)}});
    }

    // The middle button always pans, but for the one that began an orbit.
    void MButtonDown(unsigned keys, ZrPoint<int> point, void* window) override
    {
        // The mode changes before the base class sees the button, so that a drag it begins already
        // finds Pan.
        m_chosenMode = std::exchange(m_mode, m_endsWithButton ? m_mode : Mode::Pan);
        CDraggerTool::MButtonDown(keys, point, window);
    }
    void MButtonUp(unsigned keys, ZrPoint<int> point, void* window) override
    {
        CDraggerTool::MButtonUp(keys, point, window);
        // Put back after the base class has handled the release, so that an EndDrag() called from
        // there still sees the mode of the drag.
        m_mode = m_chosenMode;
    }

    void RButtonDown(unsigned, ZrPoint<int> point, void*) override
    {
        // A menu during a drag could change m_mode halfway through it.
        if (isDragging())
            return;
        QnHostMenu menu;
        menu.createContextMenu();
        const auto add = [&](unsigned item, unsigned text, bool isChecked = false, bool isEnabled = true) {
            menu.appendItem(QnHostMenuItem(item, rcCoreMsg(text), isChecked, isEnabled));
        };
        add(MenuItem::Exit, Message::ExitRealtime);
        menu.appendItem(QnHostMenuSeparator());
        add(MenuItem::Pan, Message::RealtimePan, m_mode == Mode::Pan);
        add(MenuItem::Zoom, Message::RealtimeZoom, m_mode == Mode::Zoom);
        // Choosing Orbit ends this tool and types another command, so the item is greyed while a
        // transparent command runs. In Orbit mode it stays enabled, since choosing it then changes
        // nothing.
        add(MenuItem::Orbit, Message::RealtimeOrbit, m_mode == Mode::Orbit,
            m_mode == Mode::Orbit || !(zredCommandActive() & transparentRuns));
        menu.appendItem(QnHostMenuSeparator());
        add(MenuItem::Window, Message::ZoomWindow, m_mode == Mode::Window);
        add(MenuItem::FirstView, Message::ZoomOriginal);
        add(MenuItem::Extents, Message::ZoomExtents);
        // Zero means that nothing was chosen. Any other number takes the same path as a command
        // sent by a host.
        if (const int chosen = showMenuAt(point, menu))
            OnCommand(static_cast<unsigned>(chosen));
    }

    bool OnCommand(unsigned item) override
    {
        switch (item) {
        case MenuItem::Exit: setFinished(true); return true;
        case MenuItem::Pan: m_mode = Mode::Pan; return true;
        case MenuItem::Zoom: m_mode = Mode::Zoom; return true;
        case MenuItem::Window:
            // A second choice of Window must not store Window as the mode to return to, or the
            // tool would stay in it after the box is drawn.
            if (m_mode != Mode::Window)
                m_chosenMode = std::exchange(m_mode, Mode::Window);
            return true;
        case MenuItem::Orbit:
            if (m_mode == Mode::Orbit)
                return true;
            // The tool has to end first: the text waits in the command input and starts the orbit
            // as a command of its own.
            setFinished(true);
            if (CCmdThroat* const throat = GetActiveCmdThroat())
                throat->stuff_keyboard(L"_3DORBIT ", true, false);
            return true;
        case MenuItem::Extents: zredZoomAuto(ZoomAuto::Extents); return true;
        case MenuItem::FirstView: {
            ViewChange change;
            // Goes back to the view from the tool's start, however many drags came since; m_before
            // would undo just the last one.
            change.view = m_first;
            change.showUnrecorded();
            return true;
        }
        default: return false;
        }
    }

    Mode m_mode;
    // Takes its start value from m_mode and so must be declared after it, as members are
    // initialised in the order of declaration.
    Mode m_chosenMode = m_mode; // while the middle button is held, or a window is drawn
    std::optional<OverlayPicture> m_box;
    std::optional<Orbit> m_orbit; // while the button is held
    bool m_endsWithButton = false;
    bool m_mustKeepFirst;
    const pview m_first;
    pview m_before; // when the button went down
};

// Fingers do here what the left button does; two of them also zoom. A long press is the right button, and two
// taps end it all.
class ToolGestures : public Gestures::EventHandler
{
public:
    // Registers its own address with the window's gesture processor, which is why copying is ruled
    // out and why the object must live as long as the tool waits.
    explicit ToolGestures(ZrApViewImp& window) : m_window(window)
    {
        m_window.gestureProcessor()->addOverruleHandler(this);
    }
    ~ToolGestures() override
    {
        // The processor is asked for again and may be null by now; then there is nothing to leave.
        if (Gestures::Processor* const gestures = m_window.gestureProcessor())
            gestures->removeOverruleHandler(this);
    }
    ToolGestures(const ToolGestures&) = delete;
    ToolGestures& operator=(const ToolGestures&) = delete;

    bool handleEvent(const Gestures::GestureData& data) override
    {
        const ZrPoint<int> point{static_cast<int>(data.x), static_cast<int>(data.y)};
        // A long press acts at its first phase. The later phases are swallowed, so one press opens
        // one menu and doesn't pan as well.
        const bool isLongPress = data.kind == Gestures::kGesturePressAndHold;
        if (data.kind == Gestures::kGestureDoubleTap)
            m_window.onCommandMessage(MenuItem::Exit, nullptr, nullptr);
        else if (isLongPress && data.phase == Gestures::kPhaseBegan)
            m_window.OnRButtonDown(zr::KeyFlag::Right, point, PointerSource::Touch);
        else if (!isLongPress)
            m_window.gestureProcessor()->panAndZoom(data, zr::KeyFlag::Left, true);
        return true;
    }

private:
    ZrApViewImp& m_window;
};

// Set for as long as run() waits, and null otherwise. zredMonitorQnlDragging() reaches the tool
// through it.
RealtimeView* running = nullptr;

enum class Start { AsTyped, AtOnce };

// The module that turns views in space moves them, too.
void runInSpace(Mode mode, Start start)
{
    CCmdThroat* const throat = GetActiveCmdThroat();
    // Typed text would go to the command that is already running, so in that case the module's
    // function is called directly. Otherwise the command is typed, and without a command throat
    // nothing happens.
    const bool isBusy = zredCommandActive() & transparentRuns || (throat && throat->GetRxCommand());
    const bool pans = mode == Mode::Pan;
    if (isBusy || start == Start::AtOnce)
        invokeCommandFuncInNavkit(pans ? L"3DPANTRANSPARENT" : L"3DZOOMTRANSPARENT");
    else if (throat)
        throat->stuff_keyboard(pans ? L"'_.3DPAN2 " : L"'_.3DZOOM2 ", true, false);
}

// Escape ends the tool, also while the view is still drawn as it was let go.
void waitFor(RealtimeView& tool, ZrApViewImp& window)
{
    DrsubsState& drawing = regenerationState();
    // The earlier state is kept so that an interruption from before the tool doesn't cause a
    // regeneration after it.
    const bool wasInterrupted = drawing.wasInterrupted;
    {
        // Ends together with the inner block, so that the regenerations below run with the flag
        // false again.
        const ZrScopeGuard finishes([&] { drawing.isFinishedLater = true; },
                                    [&] { drawing.isFinishedLater = false; });
        window.SetActiveToolAndWait(&tool);
    }
    const ManageUserBreak isWhole(true); // the same Escape would leave the view half drawn
    // An interruption during the tool calls for a full regeneration of the viewport. Without one,
    // the delayed regenerations are caught up on, unless transparentRegen() holds.
    if (drawing.wasInterrupted && !wasInterrupted)
        regenerate(What::Viewport);
    else if (!transparentRegen())
        doDelayedRegens();
}

enum class Button { Free, Held };

void run(Mode mode, ViewBefore before = ViewBefore::Kept, Start start = Start::AsTyped,
         Button button = Button::Free)
{
    const LockedViewportScope sheet;
    ZrApViewImp* const window = ZrApViewImp::getImp(curView());
    ZrViewport* const viewport = GetCurVP();
    if (!viewport || !window)
        return;
    const short number = viewport->windowNumber(); // it may be closed meanwhile
    // The guard keeps the number and looks the viewport up again at each end, because a pointer
    // could outlive its viewport.
    const ZrScopeGuard cube([=] { ZrEdViewNavServices::enableOrbitron(findvport(number), false); },
                            [=] { ZrEdViewNavServices::enableOrbitron(findvport(number), true); });
    if (viewport->isCoveredByView() && before == ViewBefore::Kept)
        return runInSpace(mode, start);
    if (button == Button::Free)
        sayLine(Message::HowToEndRealtime);
    // The pointer moves over the window now, whatever a tablet says.
    const bool usesTablet = getSysVarInt(L"TABMODE");
    RealtimeView tool(mode, before);
    const ViewportLockScope stays;
    // Declared after the tool and therefore undone before it is destroyed, so running doesn't
    // point to a dead object. TABMODE is set back to 1 only if it was on before.
    const ZrScopeGuard scope(
        [&] {
            running = &tool;
            window->scrolling().isZoomedByProgram = true;
            if (usesTablet)
                setSysVarInt(L"TABMODE", 0);
        },
        [&] {
            running = nullptr;
            window->scrolling().isZoomedByProgram = false;
            if (usesTablet)
                setSysVarInt(L"TABMODE", 1);
        });
    const ToolGestures gestures(*window);
    // The press happened before the tool existed, so it is replayed from the last pointer
    // position. Otherwise the release would end a drag that hadn't begun.
    if (button == Button::Held)
        tool.beginWithButton(window->lastPointer(), window->windowHandle());
    waitFor(tool, *window);
}
} // namespace

void cc3DORBIT();
void cc3DORBITTRANSPARENT();

void cc3DORBIT()
{
    if (activeViewportIsLocked())
        return sayLine(Message::ViewCannotChange);
    const bool isHeld = Quenlark::Zorvexa::PAL::Operation::isKeyPressed(zr::Key::MiddleButton);
    run(Mode::Orbit, ViewBefore::Kept, Start::AsTyped, isHeld ? Button::Held : Button::Free);
}

// The middle button with Shift.
void cc3DORBITTRANSPARENT()
{
    cc3DORBIT();
}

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
    // The second lookup comes after loading the module, which may have registered the command. If
    // the module doesn't load or the name is still unknown, the caller gets false and nothing has
    // run.
    if (!isKnown() && (!zrrxLoadModule(L"ZrNavkit.zrx", false, true) || !isKnown()))
        return false;
    synchZorvDisplay(true);
    found.function();
    return true;
}

void zredZoomToolHook(int mode, signed char keepsView, bool)
{
    run(mode ? Mode::Pan : Mode::Zoom, keepsView ? ViewBefore::Kept : ViewBefore::Forgotten);
}

bool zredMonitorQnlDragging(bool stop)
{
    // Read before the tool lets go, so the result tells whether a drag was going on even when this
    // call ends it.
    const bool isDragging = running && running->isDragging();
    if (isDragging && stop)
        running->letGo();
    return isDragging;
}
