#include <algorithm>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/pointer_position.h"
#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbGripMenuContext.h"
#include "documents/ZrApDocManager.h"
#include "grips/message_names.h"
#include "grips/private/GripModes.h"
#include "grips/ZrEdGripCommandModeServices.h"
#include "hostui/ZrApContextMenu.h"
#include "pal/messages.h"
#include "requests/DrawingView.h"
#include "ui/QnHostMenu.h"
#include "variables/system_variables.h"

namespace
{
constexpr int firstItem = 9876;
constexpr auto control = static_cast<IZrEdDraggerKeyHandler::Key>(zr::Key::Control);

const ZrDbMultiModesGripPE* modesOf(const ZrDbEntity& entity)
{
    return ZrDbMultiModesGripPE::cast(entity.isA()->queryX(ZrDbMultiModesGripPE::desc()));
}

} // namespace

Zorv::ErrorStatus ZrEdGripCommandModeServices::sendStringToExecute(const ZrString& command)
{
    return zrDocManagerPtr()->sendStringToExecute(zrDocManagerPtr()->curDocument(), L"\x03" + command, true,
                                                  false, false);
}

bool ZrEdGripCommandModeServices::isCtrlCycleEnabled()
{
    return getSysVarInt(L"GRIPMULTIFUNCTIONAL") & 1;
}

GripModes::~GripModes()
{
    listen(false);
}

void GripModes::take(const grip& held)
{
    m_modes.clear();
    m_grip = {};
    m_chosen = 0;
    const std::vector<grip*> all = allGrips();
    const auto isHot = [](const grip* each) { return each->mode == grip::kHot; };
    if (held.gripees.size() != 1 || std::ranges::count_if(all, isHot) != 1)
        return;
    const gripee& claim = held.gripees.front();
    const ZrDbObjectPointer<ZrDbEntity> entity(claim.ent);
    const ZrDbMultiModesGripPE* const modes = entity ? modesOf(*entity) : nullptr;
    m_object = claim.ent;
    m_grip = claim.data ? *claim.data : ZrDbGripData();
    if (!modes || !claim.part.isNull() || claim.index == gripee::wholeObject)
        return;
    m_grip.point = held.pt;
    m_grip.index = claim.index;
    m_modes = modes->gripModes(*entity, m_grip);
    if (m_modes.size() < 2)
        m_modes.clear();
}

void GripModes::listen(bool on)
{
    if (ZrDocGlobals* const globals = GetDocGlobals()) {
        auto& menu = globals->part<ZrApContextMenuController>();
        menu.UnRegisterAddOnProvider(this);
        if (on && (m_grip.menu || (!m_modes.empty() && getSysVarInt(L"GRIPMULTIFUNCTIONAL") != 0)))
            menu.RegisterAddOnProvider(this);
    }
    zredUnregDraggerKeyHandler(this);
    if (on && !m_modes.empty() && ZrEdGripCommandModeServices::isCtrlCycleEnabled())
        zredRegDraggerKeyHandler(control, this);
}

bool GripModes::change(ZrDbEntity& object, ZrDbObjectId original, const ZrGeVector3d& way) const
{
    const ZrDbMultiModesGripPE* const modes = m_chosen && original == m_object ? modesOf(object) : nullptr;
    if (modes)
        modes->moveGrip(object, m_grip, m_modes[m_chosen].id, way);
    return modes;
}

bool GripModes::choose(std::size_t mode)
{
    if (mode >= m_modes.size())
        return false;
    if (const ZrString& command = m_modes[mode].command; !command.empty()) {
        ZrEdGripCommandModeServices::sendStringToExecute(command);
        return false;
    }
    m_chosen = mode;
    m_changed();
    return true;
}

bool GripModes::KeyCountChanged(Key, int)
{
    return choose((m_chosen + 1) % m_modes.size());
}

bool GripModes::ProcessPromptStrForDynInput(Key, ZrString& prompt)
{
    prompt += L"\n" + rcCoreMsg(Message::ControlChanges);
    for (const GripMode& each : m_modes)
        prompt += L"\n  - " + each.name;
    return true;
}

void showGripMenu(const ZrDbGripData& data, ZrDbObjectId object)
{
    using GripStatus = ZrDbGripOperations::GripStatus;
    const ZrDbGripData grip = data; // the menu may change the object, and its grips
    const auto content = grip.menu ? grip.menu(grip, object) : nullptr;
    const DrawingView* const view = currentWindow();
    if (!content || !view)
        return;
    const auto tell = [&](GripStatus status) {
        if (grip.onStatus)
            grip.onStatus(grip, object, status);
    };
    tell(GripStatus::Starts);
    tell(GripStatus::Menu);
    const ZrPoint<int> place = zredGetCurrentCursorPos();
    ZrApContextMenu(content.get()).show(place.x, place.y, view->deviceDependentView()->windowHandle());
    tell(GripStatus::Ends);
}

bool GripModes::ShowOwnMenu()
{
    if (m_grip.menu)
        showGripMenu(m_grip, m_object);
    return m_grip.menu != nullptr;
}

bool GripModes::PrepareContextMenu(QnHostMenu& menu)
{
    menu.appendItem(QnHostMenuSeparator());
    for (std::size_t i = 0; i < m_modes.size(); ++i)
        menu.appendItem(
            QnHostMenuItem(firstItem + static_cast<unsigned>(i), m_modes[i].name, i == m_chosen, true));
    return true;
}

bool GripModes::ProcessContextMenuSelection(int& id)
{
    if (id < firstItem || !choose(static_cast<std::size_t>(id - firstItem)))
        return false;
    if (DrawingView* const view = currentWindow(); view && m_modes[m_chosen].actsAtOnce)
        view->pickAtPointer();
    return true;
}
