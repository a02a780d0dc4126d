/*
 * Turns a fixed starting view by the whole way of the pointer since the drag began, so rounding
 * doesn't add up from step to step. turn shows each result as a moving picture; settle gives the
 * last one to the drawing.
 */
#include "views/Orbit.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "viewports/perspective.h"
#include "viewports/view_setup.h"
#include "viewports/ViewProjection.h"

// m_start is made from m_change and m_moving, so it must stay declared after them.
Orbit::Orbit() : m_start(aboutItsTarget(m_change.view, m_change.aspectRatio(), m_moving.depthInWindow()))
{
    m_change.view = m_start;
}

void Orbit::turn(const ZrGeVector2d& way)
{
    constexpr double half = std::numbers::pi; // a turn for the whole height; twice as much for the width
    const ViewProjection seen(m_start, m_change.aspectRatio());
    // Rounding may carry z just past 1, where asin gives no number.
    const double height = std::asin(std::clamp(m_start.direction.normal().z, -1., 1.));
    // Over the pole everything would stand on its head.
    const double upwards = std::clamp(height - way.y * half, -half / 2, half / 2) - height;
    // Tilts about the level axis of the picture first, then about the world's Z. A way of 0.25 to
    // the right turns by -2 * pi * 0.25, a quarter turn.
    const auto turned = [&, right = seen.toWorld(ZrGeVector3d(1, 0, 0))](ZrGeVector3d vector) {
        return vector.rotateBy(-upwards, right).rotateBy(-2 * half * way.x, ZrGeVector3d::kZAxis);
    };
    m_change.view.direction = turned(m_start.direction);
    m_change.view.twist = calcviewtwist(turned(seen.toWorld(ZrGeVector3d(0, 1, 0))), m_change.view.direction);
    m_moving.show(m_change.view);
}

void Orbit::settle()
{
    m_change.showUnrecorded(ViewChange::Pace::AtOnce, ViewChange::WithinCommands::DrawnAnew);
    m_moving.hide();
}
