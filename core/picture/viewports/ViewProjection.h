// The way between the world and the picture of one view. Display coordinates have the target at their origin,
// x to the right, y up, z towards the eye.
#pragma once

#include <cmath>

#include "viewports/pview.h"

// From there the target is seen in perspective as large as without it.
double eyeDistance(const pview& view, double aspectRatio);

class ViewProjection
{
public:
    ViewProjection() = default;
    ViewProjection(const pview& view, double aspectRatio);
    bool operator==(const ViewProjection&) const = default;

    // Asked for each corner of all that is drawn and pointed at, so without a call.
    ZrGePoint3d toDisplay(const ZrGePoint3d& world, bool perspective = true) const
    {
        const ZrGeVector3d display = toDisplay(world - m_target);
        const ZrGePoint3d point(display.x, display.y, display.z);
        return perspective ? projected(point) : point;
    }
    ZrGeVector3d toDisplay(const ZrGeVector3d& world) const
    {
        return {world.dotProduct(m_right), world.dotProduct(m_up), world.dotProduct(m_towardsEye)};
    }
    // The point at that depth as it lies in the world: perspective is not undone.
    ZrGePoint3d toWorld(const ZrGePoint3d& display) const;
    ZrGeVector3d toWorld(const ZrGeVector3d& display) const;

    // The perspective alone, of a point that lacks it; and back.
    ZrGePoint3d projected(const ZrGePoint3d& display) const
    {
        constexpr double nearest = 0.99999999999999; // of the distance: nearer to the eye nothing can be
        if (!m_isPerspective || display.z > m_cameraDistance * nearest)
            return display;
        const double scale = m_focalDistance / (m_cameraDistance - display.z);
        const double shift = m_cameraDistance - m_focalDistance;
        return {display.x * scale, display.y * scale, (display.z - shift) * scale + shift};
    }
    ZrGePoint3d unprojected(const ZrGePoint3d& display) const;
    double depthBefore(double projected) const; // that a point had
    // Depths between which things are seen; z of the display before perspective.
    bool clipsDepth() const { return m_clipsDepth; }
    double nearest() const { return m_nearest; }
    double farthest() const { return m_farthest; }
    bool isBehindEye(const ZrGePoint3d& world) const
    {
        return m_isPerspective && toDisplay(world, false).z > m_nearest;
    }
    bool isPerspective() const { return m_isPerspective; }
    double cameraDistance() const { return m_cameraDistance; }
    double focalDistance() const
    {
        return m_focalDistance;
    } // from there the picture has the size of the target
    ZrGePoint3d eye() const { return m_target + m_towardsEye * m_cameraDistance; }
    bool isPlan() const; // seen from above, nothing turned

private:
    ZrGePoint3d m_target;
    ZrGeVector3d m_right{1, 0, 0};
    ZrGeVector3d m_up{0, 1, 0};
    ZrGeVector3d m_towardsEye{0, 0, 1};
    bool m_isPerspective = false;
    double m_cameraDistance = 1;
    double m_focalDistance = 1;
    bool m_clipsDepth = false;
    double m_nearest = HUGE_VAL, m_farthest = -HUGE_VAL;
};
