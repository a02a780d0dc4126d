/*
 * Draws the rectangle or lasso that the user spans with the pointer, and hands the shape over.
 * From construction to destruction it is a monitor of the input point manager: each move is
 * converted, added to the path while the left button is still held, and drawn. A press that lasts
 * long enough turns the path into a lasso; otherwise the first point and the pointer are opposite
 * corners.
 */
#include "database/coordinates.h"
#include "input/private/WindowFollower.h"
#include "input/private/ZrFenceService.h"
#include "pal/clock.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "runtime/ZrPoint.h"
#include "variables/system_variables.h"
#include "viewaids/ZrCursor.h"
#include "viewports/view_transforms.h"

namespace
{

bool isPressed()
{
    return Quenlark::Zorvexa::PAL::Operation::isKeyPressed(zr::Key::LeftButton);
}

bool picksByLasso()
{
    constexpr int lasso = 0x4, never = 0x8000;
    // True for 0x4 and false for 0x8004: the higher bit overrules the lasso bit.
    return (getSysVarInt(L"PICKAUTO", 0) & (lasso | never)) == lasso;
}

ZrGePoint2d inPicture(ZrGePoint3d local)
{
    cvltd(local.data());
    return {local.x, local.y};
}

} // namespace

int pixelsBetween(const ZrGePoint3d& a, const ZrGePoint3d& b)
{
    ZrPoint<int> from, to;
    cvltp(a.data(), &from.x, &from.y);
    cvltp(b.data(), &to.x, &to.y);
    // The larger of the two differences: 3 across and 8 down make 8.
    return std::max(std::abs(from.x - to.x), std::abs(from.y - to.y));
}

WindowFollower::WindowFollower(const ZrGePoint3d& first, const PickedWindow& window, bool isSelection)
    : m_first(first), m_isSelection(isSelection),
      m_mayBeLasso(window.takesLasso && isPressed() && picksByLasso()), m_start(zr::clockNow()), m_way{first},
      m_manager(currentInputPointManager())
{
    m_document.setDocToWatch(m_manager->document(), true);
    m_manager->addPointMonitor(this);
}

WindowFollower::~WindowFollower()
{
    // The document may have been closed meanwhile; then the manager and the cursor are left alone.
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
    // Once the button is seen released this stays false, so a later press can't extend the path.
    m_mayBeLasso &= isPressed();
    if (m_mayBeLasso)
        follow(point);
    draw(point);
    return Zorv::eOk;
}

void WindowFollower::follow(const ZrGePoint3d& point)
{
    constexpr int step = 4; // pixels
    if (pixelsBetween(m_way.back(), point) < step)
        return;
    // The direction at the moment the lasso begins decides: to the right is Inside, to the left or
    // straight up is Crossing.
    if (!isLasso() && becomesLasso(point))
        m_shape = inPicture(point).x > inPicture(m_first).x ? PickedWindow::Inside : PickedWindow::Crossing;
    // Points are kept before there is a lasso too, so its outline includes the beginning of the
    // movement.
    m_way.push_back(point);
}

// A short press is a click, whatever the hand does; a long one draws at once.
bool WindowFollower::becomesLasso(const ZrGePoint3d& point) const
{
    constexpr std::uint64_t shortest = 200, longEnough = 500; // milliseconds
    constexpr int farEnough = 16;                             // pixels
    const std::uint64_t time = zr::clockNow() - m_start;
    // At 300 milliseconds a distance of 20 pixels is enough and 10 is not; from 500 on, this
    // distance no longer counts.
    return time >= longEnough || (time >= shortest && pixelsBetween(m_first, point) >= farEnough);
}

void WindowFollower::changeShape()
{
    m_shape = m_shape == PickedWindow::Inside  ? PickedWindow::Fence
              : m_shape == PickedWindow::Fence ? PickedWindow::Crossing
                                               : PickedWindow::Inside;
}

void WindowFollower::giveTo(PickedWindow& window) const
{
    window.shape = m_shape;
    window.outline.clear();
    if (isLasso())
        for (const ZrGePoint3d& point : m_way)
            window.outline.push_back(inPicture(point));
}

void WindowFollower::draw(const ZrGePoint3d& point)
{
    const ZrGePoint2d a = inPicture(m_first), b = inPicture(point);
    // The corners go around the rectangle, or its sides would cross: (0,0) and (4,3) give (0,0),
    // (4,0), (4,3), (0,3).
    std::vector<ZrGePoint2d> corners{a, {b.x, a.y}, b, {a.x, b.y}};
    if (isLasso()) {
        corners.clear();
        std::ranges::transform(m_way, std::back_inserter(corners), inPicture);
    }
    if (!m_isSelection) {
        OverlayPicture::Area area;
        area.corners = std::move(corners);
        area.colour = ComplexColor::index(7);
        return m_picture.show({area});
    }
    // Equal x counts as Crossing, as it does in follow.
    const PickedWindow::Shape shape = isLasso()    ? m_shape
                                      : b.x <= a.x ? PickedWindow::Crossing
                                                   : PickedWindow::Inside;
    m_picture.show({selectionArea(std::move(corners), shape)});
    if (ZrCursor* const cursor = currentCursor())
        cursor->setSelectionCursorBadge(shape == PickedWindow::Inside);
}
