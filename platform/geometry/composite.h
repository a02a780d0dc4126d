// Chains of curves, and curves at a distance from others.
#pragma once

#include "geometry/curves3d.h"

#include <memory>
#include <vector>

// Owns copies of its pieces, which join end to start.
class ZrGeCompositeCurve3d : public ZrGeCurve3d
{
public:
    ZrGeCompositeCurve3d() = default;
    explicit ZrGeCompositeCurve3d(std::vector<std::unique_ptr<ZrGeCurve3d>> pieces)
        : m_pieces(std::move(pieces))
    {
    }
    ZrGeCompositeCurve3d(const ZrGeCompositeCurve3d& other);
    ZrGeCompositeCurve3d& operator=(const ZrGeCompositeCurve3d& other);

    void setCurveList(const ZrArray<ZrGeCurve3d*>& curves); // copies them
    void getCurveList(ZrArray<const ZrGeCurve3d*>& curves) const;
    int count() const { return static_cast<int>(m_pieces.size()); }
    const ZrGeCurve3d& piece(int i) const { return *m_pieces[static_cast<std::size_t>(i)]; }

    ZrGe::EntityId type() const override { return ZrGe::kCompositeCrv3d; }
    ZrGeCurve3d* copy() const override { return new ZrGeCompositeCurve3d(*this); }
    ZrGeCurve3d& transformBy(const ZrGeMatrix3d& m) override;
    ZrGeCurve3d* transformedCopy(const ZrGeMatrix3d& m) const override;
    ZrGeCurve3d& reverse() override;
    ZrGeInterval interval() const override { return {0, static_cast<double>(m_pieces.size())}; }
    bool setInterval(const ZrGeInterval& interval) override;
    ZrGePoint3d evalPoint(double t) const override;
    using ZrGeCurve3d::evalPoint;
    ZrGeVector3d derivative(double t, int order) const override;
    std::vector<zr::Span> spans() const override;
    double parameterOf(const zr::Span& span, double place) const override;
    double placeOf(const zr::Span& span, double t) const override;

private:
    int indexAt(double t, double& own) const; // the piece, and its own parameter

    std::vector<std::unique_ptr<ZrGeCurve3d>> m_pieces;
};

// At a distance to the left of the direction of travel, seen against the normal. Same parameters as its base.
class ZrGeOffsetCurve3d : public ZrGeCurve3d
{
public:
    ZrGeOffsetCurve3d(const ZrGeCurve3d& base, const ZrGeVector3d& normal, double distance);
    ZrGeOffsetCurve3d(const ZrGeOffsetCurve3d& other);
    ZrGeOffsetCurve3d& operator=(const ZrGeOffsetCurve3d& other);

    const ZrGeCurve3d* curve() const { return m_base.get(); }
    double offsetDistance() const { return m_distance; }
    const ZrGeVector3d& normal() const { return m_normal; }

    ZrGe::EntityId type() const override { return ZrGe::kOffsetCurve3d; }
    ZrGeCurve3d* copy() const override { return new ZrGeOffsetCurve3d(*this); }
    ZrGeCurve3d& transformBy(const ZrGeMatrix3d& m) override;
    ZrGeCurve3d& reverse() override;
    ZrGeInterval interval() const override { return m_base->interval(); }
    bool setInterval(const ZrGeInterval& interval) override { return m_base->setInterval(interval); }
    ZrGePoint3d evalPoint(double t) const override;
    using ZrGeCurve3d::evalPoint;
    ZrGeVector3d derivative(double t, int order) const override;
    std::vector<zr::Span> spans() const override; // close, not exact: such a curve has no rational form

private:
    std::unique_ptr<ZrGeCurve3d> m_base;
    ZrGeVector3d m_normal;
    double m_distance;
};
