/*
 * Draws a document's cursor at a window pixel and keeps enough state to draw it again without new
 * input. Pointer moves enter through show(), which updates the badge first, then the cursor's
 * areas, then the labels. leadBandTo() and refresh() come back into show() with the type
 * Unchanged, so that the type and the band's end survive.
 */
#include "cursor/ZrCursor.h"

#include "application/coordinate_notices.h"
#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "cursor/cursor_badges.h"
#include "cursor/private/cursor_shapes.h"
#include "cursor/ZrSupplementalCursorBadge.h"
#include "requests/upacket.h"
#include "runtime/ZrPoint.h"
#include "settings/preference_block.h"
#include "throat/command_state.h"
#include "viewports/ZrViewport.h"

namespace
{
class CursorPicture : public OverlayPicture
{
    bool visible() const override { return true; }
    std::unique_ptr<ZrVqInCanvasControl> newInCanvasUIControl() const override
    {
        return std::make_unique<ZrVqInCanvasControl>(this, ZrVqInCanvasControl::kCursor);
    }
};
} // namespace

void ZrCursor::show(int x, int y, int type)
{
    // A real type lets the band end at the pointer again; Unchanged keeps the end that
    // leadBandTo() has set.
    if (type != CursorType::Unchanged) {
        m_type = type;
        m_bandEnd.reset();
    }
    m_x = x;
    m_y = y;
    const ZrViewport* const viewport = GetCurVP();
    const bool isInViewport = viewport && viewport->PointInViewport(x, y);
    ZrCoordinateSystemManager::instance()->outsideOfActiveViewport(!isInViewport);
    if (ZrSupplementalCursorBadge* const badge = currentCursorBadge())
        isInViewport ? static_cast<void>(badge->draw(x, y)) : badge->hide();
    // The badge is already drawn by now, so it can stand beside the system's pointer while the
    // cursor's own picture is gone.
    if (!isInViewport || m_type == CursorType::SystemPointer || m_type == CursorType::Nothing) {
        hide();
        return;
    }
    if (m_window != viewport->windowNumber())
        hide();
    if (!m_picture)
        m_picture = std::make_unique<CursorPicture>();
    m_window = viewport->windowNumber();
    const CursorLook look{m_type, viewport->pixelToDisplay({x, y}), m_bandEnd, m_startWidth, m_endWidth,
                          m_snaps};
    m_picture->show(cursorAreas(*viewport, look));

    const std::vector<OverlayPicture::Label> labels = cursorLabels(*viewport, look);
    // Surplus labels end here, and new places are null until the loop fills them: from 3 labels to
    // 1, two are destroyed and the first is reused.
    m_labels.resize(labels.size());
    for (std::size_t i = 0; i < labels.size(); ++i) {
        if (!m_labels[i])
            m_labels[i] = std::make_unique<OverlayPicture>();
        m_labels[i]->show({}, labels[i]);
    }
}

void ZrCursor::hide()
{
    m_picture.reset();
    m_labels.clear();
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
    hide();
    ZrCoordinateSystemManager::instance()->outsideOfActiveViewport(false);
    if (ZrSupplementalCursorBadge* const badge = currentCursorBadge())
        badge->hide();
}

void ZrCursor::refresh()
{
    // Without a picture the cursor is hidden, and a changed view doesn't bring it back.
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
    setBadge(
        ZrSymbolLibrary::cursorBadge(window ? CursorBadge::SelectionWindow : CursorBadge::SelectionCrossing));
}

void ZrCursor::clearSelectionCursorBadge()
{
    setBadge(nullptr);
}

void ZrCursor::setBadge(const ZrGiImageBGRA32* badge)
{
    if (badge == m_badge)
        return;
    // Null may stand on either side, as both functions refuse it, so the first badge and the
    // clearing take the same path.
    zredRemoveSupplementalCursorImage(std::exchange(m_badge, badge));
    zredAddSupplementalCursorImage(badge, BadgePriority::Selection);
}

ZrCursor* currentCursor()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? &globals->part<ZrCursor>() : nullptr;
}

bool zredSetCrosshairLabelDisplay(bool on)
{
    ZrCursor* const cursor = currentCursor();
    if (prefs().CROSSHAIRLABEL == on || (!on && !cursor))
        return false;
    prefs().CROSSHAIRLABEL = on;
    if (cursor)
        cursor->refresh();
    return true;
}

int cursorTypeFor(const upacket* packet)
{
    // A dragKind of 0 counts like a null packet: Crosshair during a command, otherwise Idle.
    return packet && packet->dragKind ? packet->dragKind
           : zredCommandActive()      ? CursorType::Crosshair
                                      : CursorType::Idle;
}
