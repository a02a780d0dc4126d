/*
 * Lets the user choose among the several edits that one grip of an entity can offer. The choice
 * comes either before the grip is taken, from a hover menu, or while it is held, by Ctrl or the
 * context menu. A choice made ahead waits in the document's globals until take picks it up. From
 * then on one index into the list of modes decides what change does to the object. Call take
 * before listen, since listen registers the handlers according to what take found.
 */
#include <algorithm>
#include <optional>
#include <utility>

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
#include "pal/Seat.h"
#include "pal/View.h"
#include "requests/DrawingView.h"
#include "throat/CCmdThroat.h"
#include "ui/QnHostMenu.h"
#include "variables/system_variables.h"

namespace
{
constexpr int firstItem = 9876;
constexpr auto control = static_cast<IZrEdDraggerKeyHandler::Key>(zr::Key::Control);

// The grip must have at least one gripee. Only the first one counts: its own data is copied if
// there is any, then point and index are overwritten from the grip.
ZrDbGripData dataOf(const grip& place)
{
    const gripee& claim = place.gripees.front();
    ZrDbGripData data = claim.data ? *claim.data : ZrDbGripData();
    data.point = place.pt;
    data.index = claim.index;
    return data;
}

const ZrDbMultiModesGripPE* modesOf(const ZrDbEntity& entity)
{
    return ZrDbMultiModesGripPE::cast(entity.isA()->queryX(ZrDbMultiModesGripPE::desc()));
}

// Empty: it is only moved, or belongs to several.
std::vector<GripMode> modesAt(const grip& place)
{
    const gripee& claim = place.gripees.front();
    const ZrDbObjectPointer<ZrDbEntity> entity(claim.ent);
    const ZrDbMultiModesGripPE* const known = entity ? modesOf(*entity) : nullptr;
    // A null entity leaves known null, so the return comes before the entity is dereferenced
    // below.
    if (place.gripees.size() != 1 || !known || !claim.part.isNull() || claim.index == gripee::wholeObject)
        return {};
    std::vector<GripMode> modes = known->gripModes(*entity, dataOf(place));
    // A single mode leaves nothing to choose, so it counts as none.
    return modes.size() < 2 ? std::vector<GripMode>() : modes;
}

// Chosen before the grip is taken.
struct ModeAhead {
    std::optional<gripee> claim;
    std::size_t mode = 0;
};

bool hasHotGrip()
{
    return std::ranges::any_of(allGrips(), [](const grip* each) { return each->mode == grip::kHot; });
}

} // namespace

// The first one is what a click on the grip does, too.
void GripModes::offer(const grip& place)
{
    constexpr int byMenu = 2;
    DrawingView* const view = currentWindow();
    CCmdThroat* const throat = GetActiveCmdThroat();
    // Bit 2 of the variable allows this menu and bit 1 the Ctrl key, so 3 allows both and 1 only
    // the key.
    if (!view || !throat || !(getSysVarInt(L"GRIPMULTIFUNCTIONAL") & byMenu) || hasHotGrip())
        return;
    const std::vector<GripMode> modes = modesAt(place);
    std::vector<ZrString> names;
    for (const GripMode& each : modes)
        names.push_back(each.name);
    if (names.empty())
        return;
    const gripee claim = place.gripees.front(); // the menu may outlive the grip
    // Taken before the menu opens: the pointer moves away to pick an item, but the click stuffed
    // below must still hit the grip.
    const ZrPoint<int> pointer = zredGetCurrentCursorPos(), pixel = view->screenToClient(pointer);
    const int size = getSysVarInt(L"GRIPSIZE");
    int chosen = -1;
    qnTrackHoverMenu(view->deviceDependentView()->windowHandle(), names, 0, pointer.x, pointer.y + size, size,
                     chosen);
    if (chosen < 0 || !GetDocGlobals())
        return;
    // The names were gathered in the order of modes, so the chosen index fits both lists.
    const GripMode& mode = modes[static_cast<std::size_t>(chosen)];
    if (!mode.command.empty()) {
        ZrEdGripCommandModeServices::sendStringToExecute(mode.command);
        return;
    }
    // Must be stored before the click is stuffed, as take reads it when that click makes the grip
    // held.
    GetDocGlobals()->part<ModeAhead>() = {claim, static_cast<std::size_t>(chosen)};
    const bool isOneOfSeveral = zr::Seat::get().isDown(zr::Key::Shift); // a click on the grip itself
    const unsigned flags = zr::KeyFlag::Left | (isOneOfSeveral ? zr::KeyFlag::Shift : 0);
    for (int click = mode.actsAtOnce ? 2 : 1; click > 0; --click)
        throat->stuff_mouse(zr::WindowMessage::LeftDown, flags, pixel.x, pixel.y, 0);
}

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
    // With several hot grips or several gripees no mode applies. The object's id then stays as it
    // was, but it is read only with a chosen mode or a grip menu, and both have just been reset.
    if (held.gripees.size() != 1 || std::ranges::count_if(all, isHot) != 1)
        return;
    m_object = held.gripees.front().ent;
    m_grip = dataOf(held);
    m_modes = modesAt(held);
    // The exchange empties the slot, so a choice serves one take only. It counts only if the same
    // gripee was taken and the index still fits its modes.
    const ModeAhead ahead = std::exchange(GetDocGlobals()->part<ModeAhead>(), {});
    if (ahead.claim == held.gripees.front() && ahead.mode < m_modes.size())
        m_chosen = ahead.mode;
}

void GripModes::listen(bool on)
{
    if (ZrDocGlobals* const globals = GetDocGlobals()) {
        auto& menu = globals->part<ZrApContextMenuController>();
        // Unregistering first keeps a repeated call from registering twice, and lets the
        // destructor use the same path so that no pointer to this object stays behind.
        menu.UnRegisterAddOnProvider(this);
        if (on && (m_grip.menu || (!m_modes.empty() && getSysVarInt(L"GRIPMULTIFUNCTIONAL") != 0)))
            menu.RegisterAddOnProvider(this);
    }
    zredUnregDraggerKeyHandler(this);
    if (on && !m_modes.empty() && ZrEdGripCommandModeServices::isCtrlCycleEnabled())
        zredRegDraggerKeyHandler(control, this);
}

std::optional<Zorv::ErrorStatus> GripModes::change(ZrDbEntity& object, ZrDbObjectId original,
                                                   const ZrGeVector3d& way) const
{
    // Mode 0 is the plain edit and gives nullopt, as does any object other than the grip's own;
    // the caller then gets no status from here.
    const ZrDbMultiModesGripPE* const modes = m_chosen && original == m_object ? modesOf(object) : nullptr;
    return modes ? std::optional(modes->moveGrip(object, m_grip, m_modes[m_chosen].id, way)) : std::nullopt;
}

bool GripModes::choose(std::size_t mode)
{
    if (mode >= m_modes.size())
        return false;
    // A mode with a command is handed over to that command, so the chosen index stays as it was
    // and false is returned.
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
    // Wraps around: with three modes, 2 goes to (2 + 1) % 3 = 0. The divisor isn't zero because
    // listen registers the key only when there are modes.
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
    // Without content or a window no status is told, so Starts is always followed by Ends on a
    // normal return.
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
    // Until another mode is chosen, the check marks show which modes are in force, if any is;
    // otherwise they mark the chosen one.
    const bool showsState = !m_chosen && std::ranges::any_of(m_modes, &GripMode::isInForce);
    for (std::size_t i = 0; i < m_modes.size(); ++i)
        menu.appendItem(QnHostMenuItem(firstItem + static_cast<unsigned>(i), m_modes[i].name,
                                       showsState ? m_modes[i].isInForce : i == m_chosen, true));
    return true;
}

bool GripModes::ProcessContextMenuSelection(int& id)
{
    // Undoes the numbering of PrepareContextMenu: 9878 - 9876 gives mode 2. Ids past the last mode
    // are turned down by choose.
    if (id < firstItem || !choose(static_cast<std::size_t>(id - firstItem)))
        return false;
    if (DrawingView* const view = currentWindow(); view && m_modes[m_chosen].actsAtOnce)
        view->pickAtPointer();
    return true;
}
