/*
 * Draws the window between a fixed first corner and the pointer while the second corner is asked
 * for. Being a point monitor from construction to destruction, it gets each movement in
 * monitorInputPoint, which extends the lasso, if there is one, and then redraws. When the read is
 * over giveTo copies the shape and outline into the caller's window.
 */
#include "cursor/ZrCursor.h"
#include "database/coordinates.h"
#include "input/private/WindowFollower.h"
#include "input/private/ZrFenceService.h"
#include "requests/DrawingView.h"
#include "viewports/view_transforms.h"

WindowFollower::WindowFollower(const ZrGePoint3d& first, const PickedWindow& window, bool isSelection)
    : m_first(first), m_isSelection(isSelection), m_tell(window.whileDrawn), m_meaning(window.meaning),
      m_manager(currentInputPointManager())
{
    m_document.setDocToWatch(m_manager->document(), true);
    m_manager->addPointMonitor(this);
    const bool isFingersBox = !m_meaning && isTouched(); // it is drawn where a press finds nothing
    if (window.takesLasso && !isFingersBox && Lasso::mayBegin())
        m_lasso.emplace(first, false);
}

WindowFollower::~WindowFollower()
{
    // The manager was taken from the document, so it isn't touched once the document is gone.
    if (m_document.isDestroyed())
        return;
    m_manager->removePointMonitor(this);
    if (ZrCursor* const cursor = m_isSelection ? currentCursor() : nullptr)
        cursor->clearSelectionCursorBadge();
}

Zorv::ErrorStatus WindowFollower::monitorInputPoint(const ZrEdInputPoint& input, ZrEdInputPointMonitorResult&)
{
    ZrGePoint3d point;
    cvwtl(input.computedPoint().data(), point.data());
    if (m_lasso)
        follow(point);
    draw(point);
    return Zorv::eOk;
}

void WindowFollower::follow(const ZrGePoint3d& point)
{
    m_lasso->follow(point);
    // The direction from the first point sets the shape only until isLasso holds; moving to the
    // other side later doesn't flip it.
    if (m_lasso->isDrawn() && !isLasso())
        m_shape = inPicture(point).x > inPicture(m_first).x ? PickedWindow::Inside : PickedWindow::Crossing;
    // The shape is told once, when the outline first appears; changeShape tells its own changes.
    if (!m_isTold && hasOutline())
        tellLassoShape(m_shape);
    m_isTold |= hasOutline();
}

void WindowFollower::changeShape()
{
    m_shape = nextLassoShape(m_shape);
    m_isChosen = m_isTold = true;
    tellLassoShape(m_shape);
}

void WindowFollower::giveTo(PickedWindow& window) const
{
    window.shape = hasOutline() ? m_shape : PickedWindow::Box;
    // Cleared in any case, so a plain box doesn't keep the outline of an earlier window.
    window.outline.clear();
    if (hasOutline())
        for (const ZrGePoint3d& point : m_lasso->way())
            window.outline.push_back(inPicture(point));
}

void WindowFollower::draw(const ZrGePoint3d& point)
{
    const ZrGePoint2d a = inPicture(m_first), b = inPicture(point);
    // The corners go round the box: from (0,0) to (4,3) they are (0,0), (4,0), (4,3), (0,3). The
    // other diagonal order would cross itself.
    std::vector<ZrGePoint2d> corners{a, {b.x, a.y}, b, {a.x, b.y}};
    const bool isOutline = hasOutline();
    if (isOutline) {
        corners.clear();
        std::ranges::transform(m_lasso->way(), std::back_inserter(corners), inPicture);
    }
    // Windows that select nothing get a plain area and leave the cursor's badge alone, which is
    // why the destructor clears it only for selections.
    if (!m_isSelection) {
        OverlayPicture::Area area;
        area.corners = std::move(corners);
        area.colour = ComplexColor::index(7);
        return m_picture.show({area});
    }
    // Leftwards, or straight up or down, is a crossing window. A meaning given by the caller goes
    // before the direction, and a lasso's own shape before both.
    const PickedWindow::Shape byDirection = b.x <= a.x ? PickedWindow::Crossing : PickedWindow::Inside;
    const PickedWindow::Shape shape = isOutline ? m_shape : m_meaning.value_or(byDirection);
    // Told before the corners are moved into the picture below, which leaves the vector without
    // them.
    if (m_tell)
        m_tell(isOutline ? m_shape : PickedWindow::Box, corners);
    m_picture.show({selectionArea(std::move(corners), shape)});
    ZrCursor* const cursor = currentCursor();
    if (cursor && isOutline)
        cursor->clearSelectionCursorBadge();
    else if (cursor)
        cursor->setSelectionCursorBadge(shape == PickedWindow::Inside);
}
