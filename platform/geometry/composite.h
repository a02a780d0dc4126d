// Curves joined end to start to one.
#pragma once

#include "geometry/curves3d.h"

#include <memory>
#include <vector>

class ZrGeCompositeCurve3d : public ZrGeCurve3d
{
public:
    ZrGeCompositeCurve3d() = default;
    ZrGeCompositeCurve3d(const ZrGeCompositeCurve3d& other);
    ZrGeCompositeCurve3d(ZrGeCompositeCurve3d&&) noexcept = default;
    ZrGeCompositeCurve3d& operator=(const ZrGeCompositeCurve3d& other);
    ZrGeCompositeCurve3d& operator=(ZrGeCompositeCurve3d&&) noexcept = default;

    // Bounded pieces only. The lists are copied, the answers are borrowed.
    ZrGeCompositeCurve3d& setCurveList(const ZrArray<const ZrGeCurve3d*>& pieces);
    void getCurveList(ZrArray<const ZrGeCurve3d*>& pieces) const;
    void append(std::unique_ptr<ZrGeCurve3d> piece)
    {
        m_pieces.push_back(std::move(piece));
        m_spans.reset();
    }
    int numCurves() const { return static_cast<int>(m_pieces.size()); }
    const ZrGeCurve3d& curveAt(int i) const { return *m_pieces[static_cast<std::size_t>(i)]; }

    ZrGe::EntityId type() const override { return ZrGe::kCompositeCrv3d; }
    ZrGeCurve3d* copy() const override { return new ZrGeCompositeCurve3d(*this); }
    ZrGeCurve3d& transformBy(const ZrGeMatrix3d& m) override; // arcs become elliptical where they must
    ZrGeCurve3d& reverse() override;
    ZrGeInterval interval() const override { return {0, static_cast<double>(m_pieces.size())}; }
    bool setInterval(const ZrGeInterval& interval) override; // its parameters begin with 0 again
    ZrGePoint3d evalPoint(double t) const override;
    using ZrGeCurve3d::evalPoint;
    ZrGeVector3d derivative(double t, int order) const override;
    ZrGePoint3d closestPointTo(const ZrGePoint3d& p, double& t) const override;
    using ZrGeCurve3d::closestPointTo;
    double length(double from, double to) const override;
    using ZrGeCurve3d::length;
    std::vector<zr::Span> spans() const override;
    std::shared_ptr<const std::vector<zr::Span>> keptSpans() const override;
    double parameterOf(const zr::Span& span, double place) const override;
    double placeOf(const zr::Span& span, double t) const override;

private:
    struct Place {
        std::size_t piece;
        double t;
    };
    Place pieceAt(double t) const; // beyond the ends on the first or last piece
    double ownParameter(std::size_t piece, double t) const;
    zr::Span pieceSpan(const zr::Span& span, std::size_t& piece) const; // in the piece's own parameters

    std::vector<std::unique_ptr<ZrGeCurve3d>> m_pieces;
    mutable std::shared_ptr<const std::vector<zr::Span>> m_spans; // once somebody has asked
};

// The lines, arcs and splines that a chain or a polyline is made of; of any other curve a copy.
std::vector<std::unique_ptr<ZrGeCurve3d>> piecesOf(const ZrGeCurve3d& curve);
// Where lines and arcs were joined with others to one spline, and run on into them smoothly. Empty: nowhere.
std::vector<std::unique_ptr<ZrGeCurve3d>> joinedPiecesOf(const ZrGeNurbCurve3d& spline);
