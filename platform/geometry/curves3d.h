// Curves in space, with the questions asked of them. They own all they hold; a function that returns a
// pointer gives a new object, which the caller deletes.
#pragma once

#include "geometry/boxes.h"
#include "geometry/forward.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"
#include "runtime/ZrArray.h"

#include <memory>
#include <vector>

namespace zr
{
struct Span;
}

// Parameters: line segment 0 to 1, line and ray lengths of the direction given, circle and ellipse the
// angle, polyline and composite number of the piece and a fraction, splines their knots.
class ZrGeCurve3d
{
public:
    virtual ~ZrGeCurve3d() = default;

    virtual ZrGe::EntityId type() const = 0;
    bool isKindOf(ZrGe::EntityId family) const;
    virtual ZrGeCurve3d* copy() const = 0;

    virtual ZrGeCurve3d& transformBy(const ZrGeMatrix3d& m) = 0;       // for maps that keep the class
    virtual ZrGeCurve3d* transformedCopy(const ZrGeMatrix3d& m) const; // picks the class
    virtual ZrGeCurve3d& reverse() = 0;
    virtual ZrGeCurve3d* extendedCopy() const; // the endless line, full circle … that it lies on

    virtual ZrGeInterval interval() const = 0;
    void getInterval(ZrGeInterval& interval) const { interval = this->interval(); }
    void getInterval(ZrGeInterval& interval, ZrGePoint3d& start, ZrGePoint3d& end) const;
    virtual bool setInterval(const ZrGeInterval& interval) = 0; // cuts the curve; false when not inside
    bool hasStartPoint(ZrGePoint3d& p) const;                   // false for an endless end
    bool hasEndPoint(ZrGePoint3d& p) const;
    ZrGePoint3d startPoint() const { return evalPoint(interval().lowerBound()); }
    ZrGePoint3d endPoint() const { return evalPoint(interval().upperBound()); }

    virtual ZrGePoint3d evalPoint(double t) const = 0;
    virtual ZrGeVector3d derivative(double t, int order) const = 0; // order 1 or 2
    ZrGePoint3d evalPoint(double t, int order, ZrArray<ZrGeVector3d>& derivatives) const;
    bool tangent(const ZrGePoint3d& p, ZrGeLine3d& line, const ZrGeTol& tol = ZrGeContext::gTol) const;

    // Of equal distances the lower parameter.
    virtual ZrGePoint3d closestPointTo(const ZrGePoint3d& p, double& t) const;
    ZrGePoint3d closestPointTo(const ZrGePoint3d& p) const;
    double distanceTo(const ZrGePoint3d& p) const { return closestPointTo(p).distanceTo(p); }
    // The point that is nearest when seen along the direction.
    virtual ZrGePoint3d projClosestPointTo(const ZrGePoint3d& p, const ZrGeVector3d& direction) const;
    bool isOn(const ZrGePoint3d& p, const ZrGeTol& tol = ZrGeContext::gTol) const;
    bool isOn(const ZrGePoint3d& p, double& t, const ZrGeTol& tol = ZrGeContext::gTol) const;
    double paramOf(const ZrGePoint3d& p) const;

    virtual double length(double from, double to) const;
    double length() const { return length(interval().lowerBound(), interval().upperBound()); }
    virtual double paramAtLength(double from, double length, bool forward = true) const;
    // From the start. The lengths ascend, so that a long curve is measured only once.
    std::vector<double> paramsAtLengths(const std::vector<double>& lengths) const;
    virtual double area(double from, double to,
                        const ZrGePlane& plane) const; // between curve and chord, signed

    bool isClosed(const ZrGeTol& tol = ZrGeContext::gTol) const;
    virtual bool isPlanar(ZrGePlane& plane, const ZrGeTol& tol = ZrGeContext::gTol) const;
    virtual bool isLinear(ZrGeLine3d& line, const ZrGeTol& tol = ZrGeContext::gTol) const;
    bool isCoplanarWith(const ZrGeCurve3d& curve, ZrGePlane& plane,
                        const ZrGeTol& tol = ZrGeContext::gTol) const;

    virtual ZrGeBoundBlock3d orthoBoundBlock() const;
    ZrGeBoundBlock3d orthoBoundBlock(const ZrGeInterval& interval) const;
    ZrGeBoundBlock3d boundBlock() const { return orthoBoundBlock(); }

    // Both ends included; no chord is farther from the curve than the tolerance.
    void getSamplePoints(double from, double to, double tolerance, ZrArray<ZrGePoint3d>& points,
                         ZrArray<double>& params) const;
    // Evenly spaced parameters; a closed curve leaves out the repeated end.
    void getSamplePoints(int count, ZrArray<ZrGePoint3d>& points) const;

    // Null when the curve shrinks to a point.
    virtual ZrGeCurve3d* project(const ZrGePlane& plane, const ZrGeVector3d& direction) const;
    ZrGeCurve3d* orthoProject(const ZrGePlane& plane) const { return project(plane, plane.normal()); }

    // Everything at that distance on one side and nothing nearer: new curves, none when nothing is left.
    void getTrimmedOffset(double distance, const ZrGeVector3d& normal, ZrArray<ZrGeCurve3d*>& curves,
                          ZrGe::OffsetCrvExtType corners, const ZrGeTol& tol = ZrGeContext::gTol) const;
    // The pieces of a chain or polyline, or of the part between two parameters; false for all others. Those
    // marked with 1 are the caller's.
    bool explode(ZrArray<ZrGeCurve3d*>& pieces, ZrArray<int>& isNew,
                 const ZrGeInterval* range = nullptr) const;

    // The same curve in rational pieces, for what works on all kinds alike.
    virtual std::vector<zr::Span> spans() const = 0;
    virtual std::shared_ptr<const std::vector<zr::Span>> keptSpans() const; // for curves that are asked often
    virtual double parameterOf(const zr::Span& span, double place) const;   // place from 0 to 1 in the piece
    virtual double placeOf(const zr::Span& span, double t) const;           // the other way
};

// Lines, rays and segments: a point and a direction with bounds in its lengths.
class ZrGeLinearEnt3d : public ZrGeCurve3d
{
public:
    const ZrGePoint3d& pointOnLine() const { return m_point; }
    ZrGeVector3d direction() const { return m_direction.normal(ZrGeTol()); }
    const ZrGeVector3d& givenDirection() const { return m_direction; }
    void getLine(ZrGeLine3d& line) const;

    // Bounded ones count as bounded. Lines that pass each other don't meet.
    bool intersectWith(const ZrGeLinearEnt3d& line, ZrGePoint3d& point,
                       const ZrGeTol& tol = ZrGeContext::gTol) const;
    bool intersectWith(const ZrGePlane& plane, ZrGePoint3d& point,
                       const ZrGeTol& tol = ZrGeContext::gTol) const;
    bool projIntersectWith(const ZrGeLinearEnt3d& line, const ZrGeVector3d& direction, ZrGePoint3d& onThis,
                           ZrGePoint3d& onLine, const ZrGeTol& tol = ZrGeContext::gTol) const;
    bool overlap(const ZrGeLinearEnt3d& line, ZrGeLineSeg3d& part,
                 const ZrGeTol& tol = ZrGeContext::gTol) const;
    bool isParallelTo(const ZrGeLinearEnt3d& line, const ZrGeTol& tol = ZrGeContext::gTol) const;
    bool isParallelTo(const ZrGePlane& plane, const ZrGeTol& tol = ZrGeContext::gTol) const;
    bool isPerpendicularTo(const ZrGeLinearEnt3d& line, const ZrGeTol& tol = ZrGeContext::gTol) const;
    bool isColinearTo(const ZrGeLinearEnt3d& line, const ZrGeTol& tol = ZrGeContext::gTol) const;

    ZrGeCurve3d& transformBy(const ZrGeMatrix3d& m) override;
    ZrGeCurve3d* extendedCopy() const override;
    ZrGePoint3d evalPoint(double t) const override { return m_point + m_direction * t; }
    using ZrGeCurve3d::evalPoint;
    ZrGeVector3d derivative(double, int order) const override
    {
        return order == 1 ? m_direction : ZrGeVector3d();
    }
    ZrGePoint3d closestPointTo(const ZrGePoint3d& p, double& t) const override;
    using ZrGeCurve3d::closestPointTo;
    ZrGePoint3d projClosestPointTo(const ZrGePoint3d& p, const ZrGeVector3d& direction) const override;
    double length(double from, double to) const override;
    using ZrGeCurve3d::length;
    double paramAtLength(double from, double length, bool forward) const override;
    bool isPlanar(ZrGePlane& plane, const ZrGeTol& tol) const override;
    bool isLinear(ZrGeLine3d& line, const ZrGeTol& tol) const override;
    ZrGeBoundBlock3d orthoBoundBlock() const override;
    using ZrGeCurve3d::orthoBoundBlock;
    ZrGeCurve3d* project(const ZrGePlane& plane, const ZrGeVector3d& direction) const override;
    std::vector<zr::Span> spans() const override;

protected:
    ZrGeLinearEnt3d() = default;
    ZrGeLinearEnt3d(const ZrGePoint3d& point, const ZrGeVector3d& direction)
        : m_point(point), m_direction(direction)
    {
    }

    ZrGePoint3d m_point;
    ZrGeVector3d m_direction{1, 0, 0};
};

class ZrGeLine3d : public ZrGeLinearEnt3d
{
public:
    ZrGeLine3d() = default;
    ZrGeLine3d(const ZrGePoint3d& point, const ZrGeVector3d& direction) : ZrGeLinearEnt3d(point, direction) {}
    ZrGeLine3d(const ZrGePoint3d& p, const ZrGePoint3d& q) : ZrGeLinearEnt3d(p, q - p) {}
    ZrGeLine3d& set(const ZrGePoint3d& point, const ZrGeVector3d& direction)
    {
        return *this = {point, direction};
    }
    ZrGeLine3d& set(const ZrGePoint3d& p, const ZrGePoint3d& q) { return *this = {p, q}; }

    ZrGe::EntityId type() const override { return ZrGe::kLine3d; }
    ZrGeCurve3d* copy() const override { return new ZrGeLine3d(*this); }
    ZrGeCurve3d& reverse() override;
    ZrGeInterval interval() const override { return ZrGeInterval(); }
    bool setInterval(const ZrGeInterval& interval) override { return !interval.isBounded(); }
};

class ZrGeRay3d : public ZrGeLinearEnt3d
{
public:
    ZrGeRay3d() = default;
    ZrGeRay3d(const ZrGePoint3d& point, const ZrGeVector3d& direction) : ZrGeLinearEnt3d(point, direction) {}
    ZrGeRay3d(const ZrGePoint3d& p, const ZrGePoint3d& q) : ZrGeLinearEnt3d(p, q - p) {}

    ZrGe::EntityId type() const override { return ZrGe::kRay3d; }
    ZrGeCurve3d* copy() const override { return new ZrGeRay3d(*this); }
    ZrGeCurve3d& reverse() override;
    ZrGeInterval interval() const override { return {0, __builtin_inf()}; }
    bool setInterval(const ZrGeInterval& interval) override;
};

class ZrGeLineSeg3d : public ZrGeLinearEnt3d
{
public:
    ZrGeLineSeg3d() = default;
    ZrGeLineSeg3d(const ZrGePoint3d& point, const ZrGeVector3d& all) : ZrGeLinearEnt3d(point, all) {}
    ZrGeLineSeg3d(const ZrGePoint3d& p, const ZrGePoint3d& q) : ZrGeLinearEnt3d(p, q - p) {}
    ZrGeLineSeg3d& set(const ZrGePoint3d& p, const ZrGePoint3d& q) { return *this = {p, q}; }
    ZrGePoint3d midPoint() const { return m_point + m_direction / 2; }

    ZrGe::EntityId type() const override { return ZrGe::kLineSeg3d; }
    ZrGeCurve3d* copy() const override { return new ZrGeLineSeg3d(*this); }
    ZrGeCurve3d& reverse() override;
    ZrGeInterval interval() const override { return {0, 1}; }
    bool setInterval(const ZrGeInterval& interval) override; // its parameters are 0 to 1 again
};

class ZrGeCircArc3d : public ZrGeCurve3d
{
public:
    ZrGeCircArc3d() = default; // unit circle
    ZrGeCircArc3d(const ZrGePoint3d& centre, const ZrGeVector3d& normal, double radius);
    ZrGeCircArc3d(const ZrGePoint3d& centre, const ZrGeVector3d& normal, const ZrGeVector3d& reference,
                  double radius, double start, double end);
    ZrGeCircArc3d(const ZrGePoint3d& start, const ZrGePoint3d& middle, const ZrGePoint3d& end);
    bool set(const ZrGePoint3d& start, const ZrGePoint3d& middle,
             const ZrGePoint3d& end); // false when in line

    const ZrGePoint3d& center() const { return m_centre; }
    const ZrGeVector3d& normal() const { return m_normal; }
    const ZrGeVector3d& refVec() const { return m_reference; } // angle 0, a unit vector
    double radius() const { return m_radius; }
    double startAng() const { return m_start; } // less than the end, by a full turn at most
    double endAng() const { return m_end; }
    ZrGeCircArc3d& setCenter(const ZrGePoint3d& centre);
    ZrGeCircArc3d& setRadius(double radius);
    ZrGeCircArc3d& setAngles(double start, double end);
    bool isInside(const ZrGePoint3d& p) const; // of the circle
    ZrGeBoundBlock3d orthoBoundBlock() const override;
    using ZrGeCurve3d::orthoBoundBlock;

    ZrGe::EntityId type() const override { return ZrGe::kCircArc3d; }
    ZrGeCurve3d* copy() const override { return new ZrGeCircArc3d(*this); }
    ZrGeCurve3d& transformBy(const ZrGeMatrix3d& m) override;
    ZrGeCurve3d* transformedCopy(const ZrGeMatrix3d& m) const override;
    ZrGeCurve3d& reverse() override;
    ZrGeCurve3d* extendedCopy() const override;
    ZrGeInterval interval() const override { return {m_start, m_end}; }
    bool setInterval(const ZrGeInterval& interval) override;
    ZrGePoint3d evalPoint(double t) const override;
    using ZrGeCurve3d::evalPoint;
    ZrGeVector3d derivative(double t, int order) const override;
    ZrGePoint3d closestPointTo(const ZrGePoint3d& p, double& t) const override;
    using ZrGeCurve3d::closestPointTo;
    double length(double from, double to) const override;
    using ZrGeCurve3d::length;
    double paramAtLength(double from, double length, bool forward) const override;
    bool isPlanar(ZrGePlane& plane, const ZrGeTol& tol) const override;
    ZrGeCurve3d* project(const ZrGePlane& plane, const ZrGeVector3d& direction) const override;
    std::vector<zr::Span> spans() const override;
    double parameterOf(const zr::Span& span, double place) const override;
    double placeOf(const zr::Span& span, double t) const override;

private:
    ZrGePoint3d m_centre;
    ZrGeVector3d m_normal{0, 0, 1}, m_reference{1, 0, 0};
    double m_radius = 1, m_start = 0, m_end = 6.28318530717958647692;
};

// Keeps true axes, which the display draws, and the parameters of the arc it came from.
class ZrGeEllipArc3d : public ZrGeCurve3d
{
public:
    ZrGeEllipArc3d() = default;
    explicit ZrGeEllipArc3d(const ZrGeCircArc3d& arc);
    ZrGeEllipArc3d(const ZrGePoint3d& centre, const ZrGeVector3d& majorAxis, const ZrGeVector3d& minorAxis,
                   double majorRadius, double minorRadius, double start = 0,
                   double end = 6.28318530717958647692);
    ZrGeEllipArc3d& set(const ZrGeCircArc3d& arc) { return *this = ZrGeEllipArc3d(arc); }

    const ZrGePoint3d& center() const { return m_centre; }
    const ZrGeVector3d& majorAxis() const { return m_major; } // unit vectors
    const ZrGeVector3d& minorAxis() const { return m_minor; }
    ZrGeVector3d normal() const { return m_major.crossProduct(m_minor); }
    double majorRadius() const { return m_majorRadius; }
    double minorRadius() const { return m_minorRadius; }
    double startAng() const { return m_start + m_shift; } // against the major axis
    double endAng() const { return m_end + m_shift; }
    // 0, 1 or 2 points, ascending along the line.
    bool intersectWith(const ZrGeLinearEnt3d& line, int& count, ZrGePoint3d& p1, ZrGePoint3d& p2,
                       const ZrGeTol& tol = ZrGeContext::gTol) const;

    ZrGe::EntityId type() const override { return ZrGe::kEllipArc3d; }
    ZrGeCurve3d* copy() const override { return new ZrGeEllipArc3d(*this); }
    ZrGeCurve3d& transformBy(const ZrGeMatrix3d& m) override;
    ZrGeCurve3d& reverse() override;
    ZrGeCurve3d* extendedCopy() const override;
    ZrGeInterval interval() const override { return {m_start, m_end}; }
    bool setInterval(const ZrGeInterval& interval) override;
    ZrGePoint3d evalPoint(double t) const override;
    using ZrGeCurve3d::evalPoint;
    ZrGeVector3d derivative(double t, int order) const override;
    bool isPlanar(ZrGePlane& plane, const ZrGeTol& tol) const override;
    ZrGeCurve3d* project(const ZrGePlane& plane, const ZrGeVector3d& direction) const override;
    std::vector<zr::Span> spans() const override;
    double parameterOf(const zr::Span& span, double place) const override;
    double placeOf(const zr::Span& span, double t) const override;

private:
    ZrGePoint3d m_centre;
    ZrGeVector3d m_major{1, 0, 0}, m_minor{0, 1, 0};
    double m_majorRadius = 1, m_minorRadius = 1, m_start = 0, m_end = 6.28318530717958647692;
    double m_shift = 0;
};
