/*
 * Draws the pointer's figure as an overlay picture in the current viewport. Pixel, type, band end
 * and badge are kept between calls, so that refresh can draw the same state again through show.
 * While there is no picture, refresh does nothing, and new widths wait for the next drawing.
 */
#include "viewaids/ZrCursor.h"

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "commands/command_state.h"
#include "input/upacket.h"
#include "runtime/ZrPoint.h"
#include "viewaids/private/cursor_shapes.h"
#include "viewports/ZrViewport.h"

void ZrCursor::show(int x, int y, int type)
{
    // Unchanged keeps the band's end, so a refresh after a zoom doesn't lose the point from
    // leadBandTo. Any other type, even the same one again, lets the band follow the pointer.
    if (type != CursorType::Unchanged) {
        m_type = type;
        m_bandEnd.reset();
    }
    m_x = x;
    m_y = y;
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || !viewport->PointInViewport(x, y) || m_type == CursorType::SystemPointer ||
        m_type == CursorType::Nothing) {
        m_picture.reset();
        return;
    }
    if (!m_picture || m_window != viewport->windowNumber())
        m_picture = std::make_unique<OverlayPicture>();
    m_window = viewport->windowNumber();
    const ZrGePoint2d pointer = viewport->pixelToDisplay({x, y});
    m_picture->show(
        cursorAreas(*viewport, {m_type, pointer, m_bandEnd, m_startWidth, m_endWidth, m_snaps, m_badge}));
}

void ZrCursor::leadBandTo(const ZrGePoint3d& local)
{
    if (m_type != CursorType::RubberBand && m_type != CursorType::UcsRectangle)
        return;
    m_bandEnd = local;
    refresh();
}

void ZrCursor::clear()
{
    m_picture.reset();
}

void ZrCursor::refresh()
{
    if (m_picture)
        show(m_x, m_y, CursorType::Unchanged);
}

void ZrCursor::setRubberbandWidth(double start, double end)
{
    m_startWidth = start;
    m_endWidth = end;
}

void ZrCursor::setSelectionCursorBadge(bool window)
{
    setBadge(window ? SelectionBadge::Window : SelectionBadge::Crossing);
}

void ZrCursor::clearSelectionCursorBadge()
{
    setBadge({});
}

void ZrCursor::setBadge(std::optional<SelectionBadge> badge)
{
    // exchange hands back the former badge, so setting the same badge twice draws nothing.
    if (std::exchange(m_badge, badge) != badge)
        refresh();
}

ZrCursor* currentCursor()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? &globals->part<ZrCursor>() : nullptr;
}

int cursorTypeFor(const upacket* packet)
{
    // Crosshair is 0, so a packet that asks for it is treated like no packet: the running command
    // decides.
    return packet && packet->dragKind ? packet->dragKind
           : zredCommandActive()      ? CursorType::Crosshair
                                      : CursorType::Idle;
}
