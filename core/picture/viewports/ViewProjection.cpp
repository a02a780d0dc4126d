/*
 * Sets up the axes, distances and depth limits of a view once, so that converting points takes
 * only arithmetic. The conversions here go back from the picture to the world; to undo
 * perspective, depthBefore has to recover the depth first, and unprojected then uses it.
 */
#include "viewports/ViewProjection.h"

#include <cmath>

namespace
{
constexpr double kShortestDirection = 1e-10;
constexpr double kFilmHeight = 42; // millimetres: what a lens length refers to
} // namespace

// The diagonal of the view times lens length / 42: a view 4 wide and 3 high with a lens of 42
// gives 5. The lower limit for the lens keeps the result above 0 for a view with some height.
double eyeDistance(const pview& view, double aspectRatio)
{
    return std::hypot(aspectRatio, 1) * std::max(view.lensLength, kShortestDirection) * view.height /
           kFilmHeight;
}

ViewProjection::ViewProjection(const pview& view, double aspectRatio) : m_target(view.target)
{
    m_cameraDistance = view.direction.length();
    // Without a usable direction the axes stay those of the world.
    if (m_cameraDistance > kShortestDirection) {
        m_towardsEye = view.direction / m_cameraDistance;
        const ZrGeVector3d right = m_towardsEye.perpVector();
        const ZrGeVector3d up = m_towardsEye.crossProduct(right);
        const double cosine = std::cos(view.twist);
        const double sine = std::sin(view.twist);
        // The axes turn clockwise, so the picture turns counterclockwise: at 90 degrees, what
        // pointed right points up.
        m_right = right * cosine - up * sine;
        m_up = right * sine + up * cosine;
    }
    m_isPerspective = view.mode & ViewMode::Perspective;
    m_focalDistance = eyeDistance(view, aspectRatio);
    constexpr double besideEye = 1e-6; // still far enough that places there can be told apart
    if (m_isPerspective)
        m_nearest = m_cameraDistance * (1 - besideEye);
    // What lies in a clipping plane is seen, however its depth is rounded.
    constexpr double inPlane = 1e-9, inPlaneFarAway = 1e-13;
    const double room = inPlane * view.height + inPlaneFarAway * view.target.asVector().length();
    // In perspective the front plane counts only if it is not at the eye, and the smaller value
    // wins, so it never moves the limit behind the eye.
    if (view.mode & ViewMode::FrontClipping && (!m_isPerspective || view.mode & ViewMode::FrontClipNotAtEye))
        m_nearest = std::min(m_nearest, view.frontClip + room);
    if (view.mode & ViewMode::BackClipping)
        m_farthest = view.backClip - room;
    m_clipsDepth = view.mode & (ViewMode::Perspective | ViewMode::FrontClipping | ViewMode::BackClipping);
}

ZrGeVector3d ViewProjection::toWorld(const ZrGeVector3d& display) const
{
    return m_right * display.x + m_up * display.y + m_towardsEye * display.z;
}

ZrGePoint3d ViewProjection::toWorld(const ZrGePoint3d& display) const
{
    return m_target + toWorld(display.asVector());
}

// Expects x and y after perspective but z from before it, and leaves z alone.
ZrGePoint3d ViewProjection::unprojected(const ZrGePoint3d& display) const
{
    if (!m_isPerspective || display.z >= m_cameraDistance)
        return display;
    const double scale = m_focalDistance / (m_cameraDistance - display.z);
    return {display.x / scale, display.y / scale, display.z};
}

// Solves the depth formula of projected for z. With camera distance 10 and focal distance 5 the
// shift is 5; depth 0 is projected to 2.5, and (25 - 25) / 2.5 leads back to 0.
double ViewProjection::depthBefore(double projected) const
{
    const double shift = m_cameraDistance - m_focalDistance;
    return m_isPerspective
               ? (projected * m_cameraDistance - shift * shift) / (projected - shift + m_focalDistance)
               : projected;
}

// Compared exactly: the axes have length 1, so a component of 1 leaves nothing for the others.
bool ViewProjection::isPlan() const
{
    return !m_isPerspective && m_right.x == 1 && m_up.y == 1;
}
