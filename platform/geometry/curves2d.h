// Curves in the plane. Each keeps its twin at height 0 in space, which answers for it.
#pragma once

#include "geometry/curves3d.h"
#include "geometry/nurbs.h"

#include <memory>
#include <optional>
#include <vector>

class ZrGeCurve2d
{
public:
    virtual ~ZrGeCurve2d() = default;

    virtual ZrGe::EntityId type() const = 0;
    virtual ZrGeCurve2d* copy() const = 0;
    virtual const ZrGeCurve3d& inSpace() const = 0;

    ZrGeCurve2d& transformBy(const ZrGeMatrix2d& m); // for maps that keep the class
    ZrGeCurve2d& reverse();
    ZrGeInterval interval() const { return inSpace().interval(); }
    void getInterval(ZrGeInterval& interval) const { interval = this->interval(); }
    bool setInterval(const ZrGeInterval& interval); // cuts the curve; false when not inside

    ZrGePoint2d evalPoint(double t) const { return flat(inSpace().evalPoint(t)); }
    ZrGeVector2d derivative(double t, int order) const;
    ZrGePoint2d startPoint() const { return flat(inSpace().startPoint()); }
    ZrGePoint2d endPoint() const { return flat(inSpace().endPoint()); }
    ZrGePoint2d closestPointTo(ZrGePoint2d p, double& t) const;
    double distanceTo(ZrGePoint2d p) const { return inSpace().distanceTo({p.x, p.y, 0}); }
    bool isOn(ZrGePoint2d p, const ZrGeTol& tol = ZrGeContext::gTol) const;
    double paramOf(ZrGePoint2d p) const { return inSpace().paramOf({p.x, p.y, 0}); }
    double length(double from, double to) const { return inSpace().length(from, to); }
    double area(double from, double to) const { return inSpace().area(from, to, ZrGePlane()); }
    bool isClosed(const ZrGeTol& tol = ZrGeContext::gTol) const { return inSpace().isClosed(tol); }
    ZrGeBoundBlock2d boundBlock() const;
    void getSamplePoints(double from, double to, double tolerance, ZrArray<ZrGePoint2d>& points,
                         ZrArray<double>& params) const;
    void getSamplePoints(int count, ZrArray<ZrGePoint2d>& points) const;

protected:
    static ZrGePoint2d flat(const ZrGePoint3d& p) { return {p.x, p.y}; }
    virtual ZrGeCurve3d& twin() = 0;
};

class ZrGeLine2d : public ZrGeCurve2d
{
public:
    ZrGeLine2d() = default;
    ZrGeLine2d(ZrGePoint2d p, ZrGePoint2d q) : m_twin(ZrGePoint3d(p.x, p.y, 0), ZrGePoint3d(q.x, q.y, 0)) {}

    ZrGePoint2d pointOnLine() const { return flat(m_twin.pointOnLine()); }
    ZrGeVector2d direction() const;

    ZrGe::EntityId type() const override { return ZrGe::kLine2d; }
    ZrGeCurve2d* copy() const override { return new ZrGeLine2d(*this); }
    const ZrGeCurve3d& inSpace() const override { return m_twin; }

private:
    ZrGeCurve3d& twin() override { return m_twin; }
    ZrGeLine3d m_twin;
};

class ZrGeLineSeg2d : public ZrGeCurve2d
{
public:
    ZrGeLineSeg2d() = default;
    ZrGeLineSeg2d(ZrGePoint2d p, ZrGePoint2d q) : m_twin(ZrGePoint3d(p.x, p.y, 0), ZrGePoint3d(q.x, q.y, 0))
    {
    }
    ZrGeLineSeg2d& set(ZrGePoint2d p, ZrGePoint2d q) { return *this = {p, q}; }

    ZrGe::EntityId type() const override { return ZrGe::kLineSeg2d; }
    ZrGeCurve2d* copy() const override { return new ZrGeLineSeg2d(*this); }
    const ZrGeCurve3d& inSpace() const override { return m_twin; }

private:
    ZrGeCurve3d& twin() override { return m_twin; }
    ZrGeLineSeg3d m_twin;
};

// A clockwise arc counts its angles clockwise from the reference.
class ZrGeCircArc2d : public ZrGeCurve2d
{
public:
    ZrGeCircArc2d() = default; // unit circle
    ZrGeCircArc2d(ZrGePoint2d centre, double radius);
    ZrGeCircArc2d(ZrGePoint2d centre, double radius, double start, double end,
                  ZrGeVector2d reference = {1, 0}, bool isClockWise = false);
    ZrGeCircArc2d(ZrGePoint2d start, ZrGePoint2d middle, ZrGePoint2d end);

    // Rounds the corner between two curves: touches them near t1 and t2, which become the touching
    // parameters.
    ZrGeCircArc2d& set(const ZrGeCurve2d& curve1, const ZrGeCurve2d& curve2, double radius, double& t1,
                       double& t2, bool& success);

    ZrGePoint2d center() const { return flat(m_twin.center()); }
    double radius() const { return m_twin.radius(); }
    double startAng() const { return m_twin.startAng(); }
    double endAng() const { return m_twin.endAng(); }
    ZrGeVector2d refVec() const { return {m_twin.refVec().x, m_twin.refVec().y}; }
    bool isClockWise() const { return m_twin.normal().z < 0; }

    ZrGe::EntityId type() const override { return ZrGe::kCircArc2d; }
    ZrGeCurve2d* copy() const override { return new ZrGeCircArc2d(*this); }
    const ZrGeCurve3d& inSpace() const override { return m_twin; }

private:
    ZrGeCurve3d& twin() override { return m_twin; }
    ZrGeCircArc3d m_twin;
};

class ZrGeEllipArc2d : public ZrGeCurve2d
{
public:
    explicit ZrGeEllipArc2d(const ZrGeEllipArc3d& arc) : m_twin(arc) {} // at height 0

    ZrGePoint2d center() const { return flat(m_twin.center()); }
    ZrGeVector2d majorAxis() const { return {m_twin.majorAxis().x, m_twin.majorAxis().y}; } // a unit vector
    double majorRadius() const { return m_twin.majorRadius(); }
    double minorRadius() const { return m_twin.minorRadius(); }
    double startAng() const { return m_twin.startAng(); }
    double endAng() const { return m_twin.endAng(); }
    bool isClockWise() const { return m_twin.normal().z < 0; }

    ZrGe::EntityId type() const override { return ZrGe::kEllipArc2d; }
    ZrGeCurve2d* copy() const override { return new ZrGeEllipArc2d(*this); }
    const ZrGeCurve3d& inSpace() const override { return m_twin; }

private:
    ZrGeCurve3d& twin() override { return m_twin; }
    ZrGeEllipArc3d m_twin;
};

class ZrGeNurbCurve2d : public ZrGeCurve2d
{
public:
    explicit ZrGeNurbCurve2d(const ZrGeNurbCurve3d& curve) : m_twin(curve) {} // of points at height 0

    const ZrGeNurbCurve3d& spline() const { return m_twin; }

    ZrGe::EntityId type() const override { return ZrGe::kNurbCurve2d; }
    ZrGeCurve2d* copy() const override { return new ZrGeNurbCurve2d(*this); }
    const ZrGeCurve3d& inSpace() const override { return m_twin; }

private:
    ZrGeCurve3d& twin() override { return m_twin; }
    ZrGeNurbCurve3d m_twin;
};

namespace zr
{
// The lines, arcs and splines of a curve that lies parallel to the XY plane. Empty: it is endless, or tilted.
std::vector<std::unique_ptr<ZrGeCurve2d>> flattened(const ZrGeCurve3d& curve);
// As it is seen from above: tilted circles are ellipses, or lines where they stand upright. Empty: it is
// endless, or an upright line.
std::vector<std::unique_ptr<ZrGeCurve2d>> seenFromAbove(const ZrGeCurve3d& curve);

// What of a curve matters near a place in a plane. Straight lines, also endless ones, are followed only so
// far from it: numbers would have no digits left for what happens there.
struct PlaceInPlane {
    ZrGeMatrix3d toPlane;
    ZrGePoint2d place;
    double reach;
    std::optional<double> height = {}; // of the plane, where only what lies in it counts
    double unseen = 0;                 // how far beside it that may be
};
std::vector<std::unique_ptr<ZrGeCurve2d>> seenFromAbove(const ZrGeCurve3d& curve, const PlaceInPlane& near);
} // namespace zr
