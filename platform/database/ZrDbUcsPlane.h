// A coordinate system that the user draws in, as a space of the drawing or a viewport keeps it.
#pragma once

#include "geometry/points.h"
#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"

class ZrGeMatrix3d;

namespace ZrDb
{

enum OrthographicView : int {
    kNotOrthographic = 0,
    kViewTop = 1,
    kViewBottom = 2,
    kViewFront = 3,
    kViewBack = 4,
    kViewLeft = 5,
    kViewRight = 6
};

} // namespace ZrDb

class ZrDbUcsPlane
{
public:
    ZrDbUcsPlane() = default; // the world's

    const ZrGePoint3d& origin() const { return m_origin; }
    const ZrGeVector3d& xAxis() const { return m_xAxis; }
    const ZrGeVector3d& yAxis() const { return m_yAxis; }
    ZrGeVector3d zAxis() const { return m_xAxis.crossProduct(m_yAxis); }
    void setOrigin(const ZrGePoint3d& origin) { m_origin = origin; }
    void setXAxis(const ZrGeVector3d& axis) { m_xAxis = axis; }
    void setYAxis(const ZrGeVector3d& axis) { m_yAxis = axis; }
    void getUcs(ZrGePoint3d& origin, ZrGeVector3d& xAxis, ZrGeVector3d& yAxis) const;
    // Y is made perpendicular. eBadArgument: the axes span no plane, and nothing changed.
    Zorv::ErrorStatus setUcs(const ZrGePoint3d& origin, const ZrGeVector3d& xAxis, const ZrGeVector3d& yAxis);

    // A named one of the drawing's table.
    ZrDbObjectId getUcs() const { return m_named; }
    Zorv::ErrorStatus setUcs(ZrDbObjectId record);

    // Height of new points, in local coordinates: along Z, from the plane through the world's origin.
    double localElevation() const { return m_elevation; }
    void setLocalElevation(double elevation) { m_elevation = elevation; }

    // One of the six views of the world. Any other change of the axes ends that.
    bool isOrthographic(bool paperSpace, ZrDb::OrthographicView& view) const;
    void setOrthographic(bool paperSpace, ZrDb::OrthographicView view);
    ZrDb::OrthographicView orthoView() const { return m_view; }
    void setOrthoView(ZrDb::OrthographicView view) { m_view = view; }
    ZrDbObjectId orthoRefId() const { return m_base; }
    void setOrthoRefId(ZrDbObjectId base) { m_base = base; }

    void moveOrigin(const ZrGePoint3d& origin, bool paperSpace); // it is no named one any more
    bool isLocked() const { return m_locked; }
    void setLocked(bool locked) { m_locked = locked; }
    void setUnlocked() { m_locked = false; }

    ZrGeMatrix3d toWorld() const;
    bool isWorld() const;

private:
    ZrGePoint3d m_origin;
    ZrGeVector3d m_xAxis{1, 0, 0}, m_yAxis{0, 1, 0};
    double m_elevation = 0;
    ZrDbObjectId m_named, m_base;
    ZrDb::OrthographicView m_view = ZrDb::kNotOrthographic;
    bool m_locked = false;
};
