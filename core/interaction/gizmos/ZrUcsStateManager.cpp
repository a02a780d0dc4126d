/*
 * Turns pointer messages at the coordinate system icon into states of that icon, menus and an edit
 * command. A processor registered for the icon hands the messages to the current document's
 * manager, which keeps the look in the document's shared UcsIconState. When the quiescent state
 * ends, the icon goes busy and ignores the pointer; when it returns, the icon takes the pending
 * state, which a finished edit or a pan can set to selected in the meantime.
 */
#include "gizmos/ZrUcsStateManager.h"

#include "application/ZrDocGlobals.h"
#include "display/display_services.h"
#include "display/pixel_conversions.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "documents/ZrApDocument.h"
#include "gizmos/private/ucs_menus.h"
#include "notices/ZrEditorImp.h"
#include "notices/ZrEditorReactor.h"
#include "pal/messages.h"
#include "requests/DrawingView.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "selection/pick_first.h"
#include "selection/ZrQueryEntity.h"
#include "variables/system_variables.h"
#include "viewports/view_transforms.h"
#include "viewports/viewport_list.h"

namespace WindowMessage = zr::WindowMessage;

namespace
{
class ZrUcsIconInputProcessor : public ZrEdInputProcessorExtension
{
    // A click at the icon of another viewport goes there, as any other click would.
    bool onDeviceInput(ZrGiDrawable* icon, long long part, unsigned message, unsigned long long,
                       long long place) override
    {
        ZrUcsStateManager* const state = currentUcsStateManager();
        // A leave message passes even if the icon isn't the current viewport's, so that a hover or
        // a handle doesn't stay lit when the viewport has changed.
        return state && (message == WindowMessage::MouseLeave || isUcsIconOfCurrentViewport(icon)) &&
               state->onDeviceInput(part, message, zr::pointerAt(place));
    }
};

// The handles of the icon and grips of objects don't show together.
class PickWatcher : public ZrEditorReactor
{
    void pickfirstModified() override
    {
        ZrUcsStateManager* const state = hasPickedFirst() ? currentUcsStateManager() : nullptr;
        if (state)
            state->deselect();
    }
    // The view moves, and the icon with it.
    void commandWillStart(const wchar_t* name) override
    {
        const std::wstring_view command = name;
        if (command != L"PAN" && command != L"-PAN")
            return;
        // This works only after endQuiescentState: that call notes whether the icon was selected,
        // and it resets the pending state, which would wipe out an earlier answer.
        if (ZrUcsStateManager* const state = currentUcsStateManager())
            state->staysSelected();
    }
};

bool isSelectable()
{
    // With tiled viewports off, CVPORT 1 is the sheet itself and not a viewport on it.
    const bool isOnSheet = !isTileModeOn() && getSysVarInt(L"CVPORT") == 1;
    return ZrRxVariablesDictionary::getBool(L"UCSSELECTMODE", true) && !isOnSheet && !hasPickedFirst() &&
           !getSysVarInt(L"BLOCKEDITOR");
}

// Many drawings begin at the origin: their first corner lies under the icon.
bool isObjectAt(ZrPoint<int> pixel)
{
    ZrGePoint3d place;
    // A pixel that has no local point counts as a place without objects.
    if (!pixelToLocal(pixel.x, WinNormalizeY(pixel.y), place.data()))
        return false;
    ZrQueryEntity query;
    query.GiveUpWhen([] { return false; }); // nobody has picked it yet
    return !query
                .DoPick(LocalPoint::ofNumbers(place), QueryFlag::TopLevel | QueryFlag::InSpace,
                        RejectBit::OtherSpace)
                .is_empty();
}
} // namespace

void initUcsIconInput()
{
    // Both are static because the class descriptor and the editor go on using their addresses
    // after this function has returned.
    static PickWatcher watcher;
    static ZrUcsIconInputProcessor processor;
    ZrUcsCompoundTransient::desc()->addX(ZrEdInputProcessorExtension::desc(), &processor);
    ZrEditorImp::zrEditorObj()->addReactor(&watcher);
}

ZrUcsStateManager::ZrUcsStateManager(ZrDocGlobals& drawing) : m_icon(drawing.part<UcsIconState>())
{
    ZrEdImpInputPointManager* const input = drawing.document()->inputPointManagerImp();
    input->addInputContextReactor(this);
    // The reactor hears only of changes, so the state at the start must be asked for: a manager
    // made during a command begins busy.
    m_icon.state = input->isQuiescent() ? State::Normal : State::Busy;
}

// A busy one looks as one that nobody points at: the window need not be painted for that.
void ZrUcsStateManager::setState(State state)
{
    const auto look = [](State of) { return of == State::Busy ? State::Normal : of; };
    // From Selected to Busy this compares Selected with Normal and repaints; from Normal to Busy
    // both sides are Normal and nothing is painted.
    if (look(std::exchange(m_icon.state, state)) != look(state))
        zredUpdateDisplay();
}

// Its menu comes once for each time that the pointer gets there: who has closed it is left alone.
void ZrUcsStateManager::setHandle(long long handle)
{
    // Moves within the same handle end here, so the timer keeps counting from the pointer's
    // arrival and isn't started anew by each of them.
    if (std::exchange(m_icon.handleUnderPointer, handle) == handle)
        return;
    stopWaiting();
    constexpr int milliseconds = 250;
    if (DrawingView* const view = handle != UcsHandle::None ? currentWindow() : nullptr)
        m_timer = view->addTimer(milliseconds, pointerRests, this, false);
    zredUpdateDisplay();
}

void ZrUcsStateManager::stopWaiting()
{
    DrawingView* const view = m_timer ? currentWindow() : nullptr;
    if (view)
        view->removeTimer(m_timer);
    // Without a window the number is forgotten all the same; should that timer still fire,
    // pointerRests finds another number and does nothing.
    m_timer = 0;
}

bool ZrUcsStateManager::pointerRests(void* context, unsigned long long timer)
{
    auto& icon = *static_cast<ZrUcsStateManager*>(context);
    if (timer != icon.m_timer)
        return false;
    // The number goes before the menu opens, so that a stopWaiting during the menu finds nothing
    // to remove.
    icon.m_timer = 0;
    if (icon.m_icon.state == State::Selected && isSelectable())
        icon.chooseWay(icon.m_icon.handleUnderPointer);
    return false;
}

void ZrUcsStateManager::chooseWay(long long handle)
{
    // Way 0 is a real choice, so a menu closed without one is told by the empty optional and not
    // by a number.
    if (const std::optional<int> way = askUcsWay(handle))
        startEdit(handle, *way);
}

void ZrUcsStateManager::beginQuiescentState()
{
    setHandle(UcsHandle::None);
    setState(m_pending);
}

void ZrUcsStateManager::endQuiescentState()
{
    m_pending = State::Normal;
    // Read before setState overwrites it. After startEdit the state is already Busy, so this
    // becomes false and only endEdit can bring the selection back.
    m_wasSelected = m_icon.state == State::Selected;
    setState(State::Busy);
}

bool ZrUcsStateManager::onDeviceInput(long long part, unsigned message, ZrPoint<int> pixel)
{
    // As long as the pointer rests where it clicked the icon, it is on lines, whatever handle lies there now.
    const bool isOnHandle = part >= UcsHandle::X && part <= UcsHandle::Origin;
    if (m_icon.state == State::Busy || !isSelectable())
        return false;
    // Handles of a selected icon go before objects that lie under them. So does the release of the
    // left button, which belongs to a press that was taken already.
    const bool isInFront =
        m_icon.state == State::Selected && (isOnHandle || message == WindowMessage::LeftUp);
    // Elsewhere an object under the pointer has precedence: hover and handle go out and the
    // message is passed on, but a selected icon stays selected.
    if (!isInFront && message != WindowMessage::MouseLeave && isObjectAt(pixel)) {
        setHandle(UcsHandle::None);
        if (m_icon.state == State::Hover)
            setState(State::Normal);
        return false;
    }
    if (message == WindowMessage::LeftDown || message == WindowMessage::RightDown)
        stopWaiting(); // a button says what is wanted
    switch (message) {
    case WindowMessage::MouseMove:
        if (m_icon.state == State::Normal)
            setState(State::Hover);
        else if (m_icon.state == State::Selected)
            setHandle(isOnHandle ? part : UcsHandle::None);
        return false; // the cursor follows
    case WindowMessage::LeftDown:
        // A handle starts its edit with way 0; a press anywhere else on the icon selects it.
        m_icon.state == State::Selected&& isOnHandle ? startEdit(part) : setState(State::Selected);
        return true;
    // This takes the release that follows a selecting press. After a press that began an edit the
    // state is Busy, and the test at the top lets the release pass.
    case WindowMessage::LeftUp: return m_icon.state == State::Selected;
    // The menu waits for the release; the press is taken so that nobody else answers it.
    case WindowMessage::RightDown: return true;
    case WindowMessage::RightUp:
        if (m_icon.state == State::Selected && isOnHandle)
            chooseWay(part);
        else
            showUcsIconMenu();
        return true;
    case WindowMessage::MouseLeave:
        setHandle(UcsHandle::None);
        if (m_icon.state == State::Hover)
            setState(State::Normal);
        return false;
    default: return false;
    }
}

void ZrUcsStateManager::startEdit(long long handle, int way)
{
    // Stored before the command is sent, so that edit() holds it by the time the command runs.
    // Going busy now, and not only when the command starts, keeps another click from beginning a
    // second edit.
    m_edit = {handle, way};
    setState(State::Busy);
    zredSendCommandToExecute(zrDocManagerPtr()->curDocument(), L"_.ZRUCSEDITACTION ", true, false, false);
}

void ZrUcsStateManager::endEdit(bool isDone)
{
    m_icon.isEdited = false;
    // The pending state is used in beginQuiescentState, so this must be called before that. After
    // an abandoned edit the icon comes back unselected.
    if (isDone)
        m_pending = State::Selected;
}

void ZrUcsStateManager::deselect()
{
    // A busy icon must stay busy here, or it would answer the pointer during a command.
    if (m_icon.state != State::Selected)
        return;
    setHandle(UcsHandle::None);
    setState(State::Normal);
}

ZrUcsStateManager* currentUcsStateManager()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    // The manager's constructor reads through document(), so globals without a document must not
    // be asked for this part.
    return globals && globals->document() ? &globals->part<ZrUcsStateManager>() : nullptr;
}
