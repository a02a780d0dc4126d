/*
 * Shows the two menus of the icon. One sends a choice on as a command macro, the other waits for
 * the answer and returns its position in the list. That position is the way of UcsEdit, so the
 * order of the texts must match the table of ways that the drag uses.
 */
#include "gizmos/private/ucs_menus.h"

#include "application/messages.h"
#include "application/pointer_position.h"
#include "gizmos/message_names.h"
#include "gizmos/ZrUcsStateManager.h"
#include "hostui/MacroMenu.h"
#include "pal/View.h"
#include "requests/DrawingView.h"
#include "runtime/ZrPoint.h"
#include "ui/QnHostMenu.h"
#include "variables/system_variables.h"
#include "viewports/viewport_names.h"

void showUcsIconMenu()
{
    MacroMenu menu;
    menu.addWritten(L"OBJECT_UCS_ICON", {L"PM_UIM_7777", namedUcs(), L"\x03\x03_UCS _R "});
    menu.show(currentWindow()->lastPointer());
}

std::optional<int> askUcsWay(long long handle)
{
    // By handle from X on, in the order in which Ctrl goes through them.
    static constexpr unsigned ways[][UcsEdit::ways] = {
        {Message::DirectionOfX, Message::AroundZ, Message::AroundY},
        {Message::DirectionOfY, Message::AroundZ, Message::AroundX},
        {Message::DirectionOfZ, Message::AroundX, Message::AroundY},
        {Message::MoveAndAlign, Message::MoveOriginOnly, Message::BackToWorld},
    };
    constexpr int byMenu = 2;
    // Without this bit no menu appears and the caller gets the same answer as for a dismissed one:
    // a value of 1 gives none, 2 or 3 ask.
    if (!(getSysVarInt(L"GRIPMULTIFUNCTIONAL") & byMenu))
        return {};
    std::vector<ZrString> texts;
    for (const unsigned text : ways[handle - UcsHandle::X])
        texts.push_back(rcCoreMsg(text));
    const int size = getSysVarInt(L"GRIPSIZE");
    const ZrPoint<int> pointer = zredGetCurrentCursorPos();
    // Stays negative when nothing is chosen, as 0 is already the first way.
    int chosen = -1;
    qnTrackHoverMenu(currentWindow()->deviceDependentView()->windowHandle(), texts, 0, pointer.x,
                     pointer.y + size, size, chosen);
    return chosen >= 0 ? std::optional(chosen) : std::nullopt;
}
