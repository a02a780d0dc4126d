// The way between the world and the picture of one view. Display coordinates have the target at their origin,
// x to the right, y up, z towards the eye.
#pragma once

#include "viewports/pview.h"

class ViewProjection
{
public:
    ViewProjection() = default;
    ViewProjection(const pview& view, double aspectRatio);

    ZrGePoint3d toDisplay(const ZrGePoint3d& world, bool perspective = true) const;
    ZrGeVector3d toDisplay(const ZrGeVector3d& world) const;
    // The point at that depth as it lies in the world: perspective is not undone.
    ZrGePoint3d toWorld(const ZrGePoint3d& display) const;
    ZrGeVector3d toWorld(const ZrGeVector3d& display) const;

    // Undoes the perspective of a point that was projected.
    ZrGePoint3d unprojected(const ZrGePoint3d& display) const;
    bool isPerspective() const { return m_isPerspective; }
    double cameraDistance() const { return m_cameraDistance; }
    bool isPlan() const; // seen from above, nothing turned

private:
    ZrGePoint3d m_target;
    ZrGeVector3d m_right{1, 0, 0};
    ZrGeVector3d m_up{0, 1, 0};
    ZrGeVector3d m_towardsEye{0, 0, 1};
    bool m_isPerspective = false;
    double m_cameraDistance = 1;
    double m_focalDistance = 1;
};
