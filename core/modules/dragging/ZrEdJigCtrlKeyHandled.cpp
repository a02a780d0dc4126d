/*
 * Takes over the Ctrl key for as long as the jig lives, and gives it back to the handler that had
 * it before. As each jig remembers only its predecessor, nested ones must end in reverse order.
 */
#include "modules/dragging/ZrEdJigCtrlKeyHandled.h"

#include "dragging/dragger.h"
#include "dragging/ZrDragger.h"
#include "pal/messages.h"
#include "runtime/ZrRxClass.h"

ZR_RX_QUEUED_CLASS(ZrEdJigCtrlKeyHandled, L"ZrEdJig", zrrxInstantiateClass<ZrEdJigCtrlKeyHandled>)

static constexpr auto control = static_cast<IZrEdDraggerKeyHandler::Key>(zr::Key::Control);

ZrEdJigCtrlKeyHandled::ZrEdJigCtrlKeyHandled()
{
    m_before = zredUnregDraggerKeyHandler(control);
    zredRegDraggerKeyHandler(control, this);
}

ZrEdJigCtrlKeyHandled::~ZrEdJigCtrlKeyHandled()
{
    // Its own entry goes first, so that the key is free for the earlier handler.
    zredUnregDraggerKeyHandler(this);
    if (m_before)
        zredRegDraggerKeyHandler(control, m_before);
}
