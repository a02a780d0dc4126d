/*
 * Passes pointer messages on a gizmo to it and opens its menu on a right click. A left press that
 * makes the gizmo hot also takes the capture and notes the place, so that the release can tell a
 * click from a drag. The end of a drag picks at the pointer, while a click leaves the gizmo hot
 * and gives no answer yet.
 */
#include "gizmos/private/gizmo_input.h"

#include <cstdlib>

#include "application/current_drawing.h"
#include "application/pointer_position.h"
#include "documents/ZrApDocManager.h"
#include "gizmos/gizmo_queries.h"
#include "gizmos/ZrGzTransform.h"
#include "pal/messages.h"
#include "requests/DrawingView.h"
#include "throat/CCmdThroat.h"

namespace WindowMessage = zr::WindowMessage;

constinit Notice<ZrPoint<int>, bool&> gizmoIsPointedAt;

static bool isOnSquare(ZrPoint<int> pointer)
{
    bool isSquare = false;
    // Listeners set the flag; if none does, the pixel is free.
    gizmoIsPointedAt.tell(pointer, isSquare);
    return isSquare;
}

void GizmoInput::attach()
{
    static GizmoInput input;
    // Further calls find a processor registered and leave it there.
    if (!ZrGzTransform::desc()->getX(desc()))
        ZrGzTransform::desc()->addX(desc(), &input);
}

void DragPress::run(const wchar_t* command)
{
    zrDocManagerPtr()->sendStringToExecute(zrDocManagerPtr()->curDocument(), command, true, false, false);
}

void GizmoInput::answer()
{
    if (DrawingView* const view = currentWindow())
        view->pickAtPointer();
}

void DragPress::begin(ZrGiDrawable* drawable, ZrPoint<int> place)
{
    m_place = place;
    ZrEdInputProcessorExtension::setCapture(drawable);
}

void DragPress::end(ZrPoint<int> place)
{
    constexpr int leastDrag = 4; // pixels; a hand isn't steady
    // The capture ends after a click as well as after a drag.
    ZrEdInputProcessorExtension::releaseCapture();
    // Each direction is judged alone: 3 pixels across and 3 down are still a click, 4 across are a
    // drag.
    if (std::abs(place.x - m_place.x) >= leastDrag || std::abs(place.y - m_place.y) >= leastDrag)
        GizmoInput::answer();
}

bool GizmoInput::onDeviceInput(ZrGiDrawable* drawable, long long part, unsigned message, unsigned long long,
                               long long place)
{
    auto& gizmo = static_cast<ZrGzTransform&>(*drawable);
    const ZrPoint<int> pixel = zr::pointerAt(place);
    const bool isAxisOrPlane = part > ZrGzTransform::kNone && part <= ZrGzTransform::kAll;
    // An axis or plane gives way to a square at the same pixel and counts as not pointed at; parts
    // beyond kAll don't.
    if (isAxisOrPlane && isOnSquare(pixel))
        part = ZrGzTransform::kNone;
    switch (message) {
    case WindowMessage::MouseMove:
    case WindowMessage::MouseLeave: gizmo.pointerIsOn(part); return false;
    case WindowMessage::LeftDown: {
        // The old state must be read before press, which can make the gizmo hot. A gizmo that was
        // hot already begins no new capture.
        const bool wasHot = gizmo.isHot(), isUsed = gizmo.press(part);
        if (gizmo.isHot() && !wasHot)
            m_press.begin(&gizmo, pixel);
        return isUsed;
    }
    case WindowMessage::LeftUp:
        // Only a release that ends a press begun on this gizmo counts.
        if (getCapture() == drawable)
            m_press.end(pixel);
        return false;
    case WindowMessage::RightDown: return part && gizmo.isContextMenuEnabled();
    case WindowMessage::RightUp:
        if (part && gizmo.isContextMenuEnabled())
            showGizmoMenu(gizmo);
        return part && gizmo.isContextMenuEnabled();
    default: return false;
    }
}
