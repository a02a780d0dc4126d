// Splines with any degree from 1 to 25, and chains of points.
#pragma once

#include "geometry/curves3d.h"

#include <vector>

class ZrGeKnotVector
{
public:
    ZrGeKnotVector() = default;
    explicit ZrGeKnotVector(std::vector<double> knots) : m_knots(std::move(knots)) {}

    int length() const { return static_cast<int>(m_knots.size()); }
    double operator[](int i) const { return m_knots[static_cast<std::size_t>(i)]; }
    const std::vector<double>& values() const { return m_knots; }
    int multiplicityAt(double u, double tolerance = ZrGeContext::gKnotTol) const;

private:
    std::vector<double> m_knots;
};

enum class SplineParameters { Chord, SquareRootOfChord, Uniform };

class ZrGeNurbCurve3d : public ZrGeCurve3d
{
public:
    static constexpr int highestDegree = 25;

    ZrGeNurbCurve3d();
    // Clamped: points + degree + 1 knots. Periodic: points + 1 knots over one period. No weights: all 1.
    ZrGeNurbCurve3d(int degree, ZrGeKnotVector knots, std::vector<ZrGePoint3d> points,
                    std::vector<double> weights = {}, bool periodic = false);
    static bool isValid(int degree, const ZrGeKnotVector& knots, const std::vector<ZrGePoint3d>& points,
                        const std::vector<double>& weights, bool periodic);

    // Through the points. A null tangent is estimated; a tolerance above 0 takes the fewest knots that stay
    // within it. False when the points don't make a curve.
    bool interpolate(const std::vector<ZrGePoint3d>& points, SplineParameters parameters,
                     ZrGeVector3d startTangent = {}, ZrGeVector3d endTangent = {}, double tolerance = 0);
    bool interpolateClosed(const std::vector<ZrGePoint3d>& points,
                           SplineParameters parameters);        // smooth all round
    static ZrGeNurbCurve3d fromCurve(const ZrGeCurve3d& curve); // exact for lines, conics and polylines

    int degree() const { return m_degree; }
    const ZrGeKnotVector& knots() const { return m_knots; }
    const std::vector<ZrGePoint3d>& points() const { return m_points; }
    const std::vector<double>& weights() const { return m_weights; } // empty: all 1
    bool isRational() const { return !m_weights.empty(); }
    bool isPeriodic() const { return m_isPeriodic; }

    bool insertKnot(double u); // keeps the shape
    // On the lines between the control points, which stay: the curve comes a little nearer to them.
    bool insertFramePoint(double u);
    bool insertControlPoint(double u, const ZrGePoint3d& point, double weight);
    bool removeControlPoint(int i);
    void setControlPoint(int i, const ZrGePoint3d& p)
    {
        m_pieces.reset();
        m_points[static_cast<std::size_t>(i)] = p;
    }
    bool setWeight(int i, double weight);
    bool elevateDegree(int degree); // keeps the shape
    void makeNonPeriodic();
    bool isC1() const;                                        // no corner inside
    bool join(const ZrGeNurbCurve3d& next, double tolerance); // whose start is this end
    double rebuild(int degree, int count);                    // answers how far it moved
    ZrGePolyline3d toPolyline(double tolerance) const;

    ZrGe::EntityId type() const override { return ZrGe::kNurbCurve3d; }
    ZrGeCurve3d* copy() const override { return new ZrGeNurbCurve3d(*this); }
    ZrGeCurve3d& transformBy(const ZrGeMatrix3d& m) override;
    ZrGeCurve3d& reverse() override;
    ZrGeInterval interval() const override;
    bool setInterval(const ZrGeInterval& interval) override;
    ZrGePoint3d evalPoint(double t) const override;
    using ZrGeCurve3d::evalPoint;
    ZrGeVector3d derivative(double t, int order) const override;
    std::vector<zr::Span> spans() const override;
    std::shared_ptr<const std::vector<zr::Span>> keptSpans() const override;

private:
    mutable std::shared_ptr<const std::vector<zr::Span>> m_pieces; // of the present shape, once asked for
    int m_degree = 1;
    ZrGeKnotVector m_knots;
    std::vector<ZrGePoint3d> m_points;
    std::vector<double> m_weights;
    bool m_isPeriodic = false;
};

class ZrGePolyline3d : public ZrGeCurve3d
{
public:
    ZrGePolyline3d() = default;
    explicit ZrGePolyline3d(std::vector<ZrGePoint3d> points) : m_points(std::move(points)) {}

    int numFitPoints() const { return static_cast<int>(m_points.size()); }
    const ZrGePoint3d& fitPointAt(int i) const { return m_points[static_cast<std::size_t>(i)]; }
    const std::vector<ZrGePoint3d>& points() const { return m_points; }

    ZrGe::EntityId type() const override { return ZrGe::kPolyline3d; }
    ZrGeCurve3d* copy() const override { return new ZrGePolyline3d(*this); }
    ZrGeCurve3d& transformBy(const ZrGeMatrix3d& m) override;
    ZrGeCurve3d& reverse() override;
    ZrGeInterval interval() const override { return {0, static_cast<double>(m_points.size()) - 1}; }
    bool setInterval(const ZrGeInterval& interval) override;
    ZrGePoint3d evalPoint(double t) const override;
    using ZrGeCurve3d::evalPoint;
    ZrGeVector3d derivative(double t, int order) const override;
    ZrGePoint3d closestPointTo(const ZrGePoint3d& p, double& t) const override;
    using ZrGeCurve3d::closestPointTo;
    std::vector<zr::Span> spans() const override;
    std::shared_ptr<const std::vector<zr::Span>> keptSpans() const override;

private:
    std::vector<ZrGePoint3d> m_points;
    mutable std::shared_ptr<const std::vector<zr::Span>> m_spans; // once somebody has asked
};
