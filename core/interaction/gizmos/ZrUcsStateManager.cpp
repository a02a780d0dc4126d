#include "gizmos/ZrUcsStateManager.h"

#include "application/ZrDocGlobals.h"
#include "display/display_services.h"
#include "documents/ZrApDocImpManager.h"
#include "documents/ZrApDocument.h"
#include "gizmos/private/ucs_menus.h"
#include "input/ZrEdImpInputPointManager.h"
#include "notices/ZrEditorImp.h"
#include "notices/ZrEditorReactor.h"
#include "pal/messages.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "selection/pick_first.h"
#include "variables/system_variables.h"
#include "viewports/viewport_list.h"

namespace WindowMessage = zr::WindowMessage;

namespace
{
class ZrUcsIconInputProcessor : public ZrEdInputProcessorExtension
{
    bool onDeviceInput(ZrGiDrawable*, long long part, unsigned message, unsigned long long,
                       long long) override
    {
        ZrUcsStateManager* const state = currentUcsStateManager();
        return state && state->onDeviceInput(part, message);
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
        const ZrString command = name;
        ZrUcsStateManager* const state = currentUcsStateManager();
        if (state && (command == L"PAN" || command == L"-PAN"))
            state->staysSelected();
    }
};

void attachToIcons()
{
    static ZrUcsIconInputProcessor* const processor = [] {
        auto* const made = new ZrUcsIconInputProcessor; // the class keeps it
        ZrUcsCompoundTransient::desc()->addX(ZrEdInputProcessorExtension::desc(), made);
        static PickWatcher watcher;
        ZrEditorImp::zrEditorObj()->addReactor(&watcher);
        return made;
    }();
    (void)processor;
}

bool isSelectable()
{
    const bool isOnSheet = !isTileModeOn() && getSysVarInt(L"CVPORT", 2) == 1;
    return ZrRxVariablesDictionary::getBool(L"UCSSELECTMODE", true) && !isOnSheet && !hasPickedFirst() &&
           !getSysVarInt(L"BLOCKEDITOR", 0);
}
} // namespace

ZrUcsStateManager::ZrUcsStateManager()
{
    attachToIcons();
    if (ZrEdImpInputPointManager* const manager = currentInputPointManager())
        manager->addInputContextReactor(this);
}

void ZrUcsStateManager::setState(State state)
{
    if (std::exchange(m_state, state) != state)
        zredUpdateDisplay();
}

void ZrUcsStateManager::setHandle(long long handle)
{
    if (std::exchange(m_underPointer, handle) != handle)
        zredUpdateDisplay();
}

void ZrUcsStateManager::beginQuiescentState()
{
    setHandle(UcsHandle::None);
    setState(m_pending);
}

void ZrUcsStateManager::endQuiescentState()
{
    m_pending = Normal;
    m_wasSelected = m_state == Selected;
    if (m_wasSelected)
        setState(Busy);
    else
        m_state = Busy; // it looks the same, so the window need not be painted for it
}

bool ZrUcsStateManager::onDeviceInput(long long part, unsigned message)
{
    if (m_state == Busy || !isSelectable())
        return false;
    switch (message) {
    case WindowMessage::MouseMove:
        if (m_state == Normal)
            setState(Hover);
        else if (m_state == Selected)
            setHandle(part);
        return false; // the cursor follows
    case WindowMessage::LeftDown:
        m_state == Selected&& part != UcsHandle::None ? startEdit(part) : setState(Selected);
        return true;
    case WindowMessage::LeftUp: return m_state == Selected;
    case WindowMessage::RightDown: return true;
    case WindowMessage::RightUp:
        if (m_state != Selected || part == UcsHandle::None)
            showUcsIconMenu();
        else if (const std::optional<int> way = askUcsWay(part))
            startEdit(part, *way);
        return true;
    case WindowMessage::MouseLeave:
        setHandle(UcsHandle::None);
        if (m_state == Hover)
            setState(Normal);
        return false;
    default: return false;
    }
}

void ZrUcsStateManager::startEdit(long long handle, int way)
{
    m_edit = {handle, way};
    setState(Busy);
    zredSendCommandToExecute(zrDocManagerPtr()->curDocument(), L"_.ZRUCSEDITACTION ", true, false, false);
}

void ZrUcsStateManager::endEdit(bool isDone)
{
    m_isEditing = false;
    if (isDone)
        m_pending = Selected;
}

void ZrUcsStateManager::deselect()
{
    if (m_state != Selected)
        return;
    setHandle(UcsHandle::None);
    setState(Normal);
}

ZrUcsStateManager* currentUcsStateManager()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals && globals->document() ? &globals->part<ZrUcsStateManager>() : nullptr;
}
