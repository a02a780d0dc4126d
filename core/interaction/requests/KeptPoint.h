// A local point for later. By then the user may work in a viewport with another system: it stays where it is.
#pragma once

#include "database/local_points.h"
#include "viewports/viewport_ucs.h"

class KeptPoint
{
public:
    explicit KeptPoint(const LocalPoint& point) : m_point(point), m_place(inWorld(point)), m_plane(*csps) {}

    // With all digits as long as the system is the same.
    LocalPoint now() const { return hasLeft() ? LocalPoint::fromWorld(m_place) : m_point; }
    bool hasLeft() const { return !areAlike(m_plane, *csps); }
    const ZrDbUcsPlane& plane() const { return m_plane; }

private:
    LocalPoint m_point;
    ZrGePoint3d m_place;
    ZrDbUcsPlane m_plane;
};
