// A plane with an origin and two axes of its own.
#pragma once

#include "geometry/points.h"

class ZrGeLine3d;

class ZrGePlane
{
public:
    static const ZrGePlane kXYPlane, kYZPlane, kZXPlane;

    ZrGePlane() = default;                                           // the XY plane
    ZrGePlane(const ZrGePoint3d& point, const ZrGeVector3d& normal); // X axis by the rule for normals
    ZrGePlane(double a, double b, double c, double d);               // a x + b y + c z + d = 0
    ZrGePlane(const ZrGePoint3d& uPoint, const ZrGePoint3d& origin, const ZrGePoint3d& vPoint);
    // The second axis is made perpendicular to the first.
    ZrGePlane(const ZrGePoint3d& origin, const ZrGeVector3d& u, const ZrGeVector3d& v);

    void getCoordSystem(ZrGePoint3d& origin, ZrGeVector3d& x, ZrGeVector3d& y) const;
    const ZrGePoint3d& pointOnPlane() const { return m_origin; }
    const ZrGeVector3d& normal() const { return m_normal; }
    const ZrGeVector3d& xAxis() const { return m_x; }
    const ZrGeVector3d& yAxis() const { return m_y; }
    ZrGePlane& reverseNormal(); // Y turns round with it

    double signedDistanceTo(const ZrGePoint3d& p) const { return (p - m_origin).dotProduct(m_normal); }
    double distanceTo(const ZrGePoint3d& p) const;
    ZrGePoint3d closestPointTo(const ZrGePoint3d& p) const { return p - m_normal * signedDistanceTo(p); }
    bool isOn(const ZrGePoint3d& p, const ZrGeTol& tol = ZrGeContext::gTol) const;
    bool isParallelTo(const ZrGePlane& plane, const ZrGeTol& tol = ZrGeContext::gTol) const;
    bool isPerpendicularTo(const ZrGePlane& plane, const ZrGeTol& tol = ZrGeContext::gTol) const;
    bool isCoplanarTo(const ZrGePlane& plane, const ZrGeTol& tol = ZrGeContext::gTol) const;

    // False and unchanged when parallel.
    bool intersectLine(const ZrGePoint3d& onLine, const ZrGeVector3d& along, ZrGePoint3d& point,
                       const ZrGeTol& tol = ZrGeContext::gTol) const;
    bool intersectPlane(const ZrGePlane& plane, ZrGePoint3d& onLine, ZrGeVector3d& along,
                        const ZrGeTol& tol = ZrGeContext::gTol) const;

private:
    ZrGePoint3d m_origin;
    ZrGeVector3d m_x{1, 0, 0}, m_y{0, 1, 0}, m_normal{0, 0, 1};
};
