/*
 * Redraws the flat curves of elliptic edges on cylinders where they stray too far from the ellipse
 * in space. For each such edge the gap is measured, a new curve is projected at unit size and
 * scaled back, and it replaces the old one only if it comes closer. The edges are updated in
 * place, so the body passed in is itself changed.
 */
#include "kernel/forms/slanting_ends.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Ellipse.hxx>
#include <GeomProjLib.hxx>
#include <gp_Trsf.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "kernel/forms/forms.h"

namespace zr::kernel
{
namespace
{
using FlatSpline = Handle(Geom2d_BSplineCurve);

class SlantingEnd
{
public:
    SlantingEnd(const Handle(Geom_Ellipse) & ellipse, const Span& used,
                const Handle(Geom_CylindricalSurface) & cylinder)
        : m_ellipse(ellipse), m_used(used), m_cylinder(cylinder), m_radius(cylinder->Radius())
    {
    }

    double missedBy(const FlatSpline& drawn) const
    {
        constexpr int steps = 24;
        double farthest = 0;
        for (int i = 0; i <= steps; ++i) {
            const double at = m_used.first + (m_used.last - m_used.first) * i / steps;
            const gp_Pnt2d place = drawn->Value(at);
            // Curve and ellipse are compared at the same parameter, so a curve of the right shape
            // that runs at another pace counts as off too. Squares are compared, and one root is
            // taken at the end.
            farthest = std::max(farthest,
                                m_cylinder->Value(place.X(), place.Y()).SquareDistance(m_ellipse->Value(at)));
        }
        return std::sqrt(farthest);
    }

    // On a cylinder of radius 1 about the origin, where the kernel's lengths are small enough, and laid back
    // beside the one before.
    FlatSpline drawnLarge(const FlatSpline& before) const
    {
        gp_Trsf toOrigin, toUnit;
        toOrigin.SetTranslation(m_cylinder->Location(), gp_Pnt());
        toUnit.SetScaleFactor(1 / m_radius);
        // The right-hand factor works first: the axis is moved to the origin, then everything
        // shrinks. The ellipse's parameter is an angle, which scaling leaves alone, so the used
        // span still holds.
        const gp_Trsf change = toUnit * toOrigin;
        // Counted on the unit cylinder: at radius 50 it means 5e-6 in the body's own lengths.
        double reached = 1e-7;
        const FlatSpline drawn = FlatSpline::DownCast(GeomProjLib::Curve2d(
            Handle(Geom_Curve)::DownCast(m_ellipse->Transformed(change)), m_used.first, m_used.last,
            Handle(Geom_Surface)::DownCast(m_cylinder->Transformed(change)), reached));
        if (drawn.IsNull())
            return drawn;
        constexpr double turn = 2 * std::numbers::pi;
        // The projection may come out whole turns away from the old curve, which would tear the
        // border apart in U. If the old middle is at 6.5 and the new one at 0.22, the difference
        // of 6.28 rounds to one turn.
        const double middle = (m_used.first + m_used.last) / 2,
                     turns = std::round((before->Value(middle).X() - drawn->Value(middle).X()) / turn);
        for (int i = 1; i <= drawn->NbPoles(); ++i) {
            const gp_Pnt2d pole = drawn->Pole(i);
            // U is an angle and only shifts by the turns, while V is a length that was divided by
            // the radius and must be multiplied back. Moving the poles so moves the whole spline
            // exactly.
            drawn->SetPole(i, {pole.X() + turns * turn, pole.Y() * m_radius});
        }
        return drawn;
    }

private:
    const Handle(Geom_Ellipse) m_ellipse;
    const Span m_used;
    const Handle(Geom_CylindricalSurface) m_cylinder;
    const double m_radius;
};

void refine(const TopoDS_Edge& edge, const TopoDS_Face& face,
            const Handle(Geom_CylindricalSurface) & cylinder)
{
    constexpr double fine = 1e-6; // radii
    Span used;
    const auto ellipse = Handle(Geom_Ellipse)::DownCast(BRep_Tool::Curve(edge, used.first, used.last));
    const auto drawn = FlatSpline::DownCast(BRep_Tool::CurveOnSurface(edge, face, used.first, used.last));
    if (ellipse.IsNull() || drawn.IsNull())
        return;
    const SlantingEnd end(ellipse, used, cylinder);
    const double missedBy = end.missedBy(drawn), tolerance = BRep_Tool::Tolerance(edge);
    // What lies further off than it tells is a fault of the whole body, which the checks must see.
    if (missedBy < fine * cylinder->Radius() || missedBy > 2 * tolerance)
        return;
    if (const FlatSpline finer = end.drawnLarge(drawn); !finer.IsNull() && end.missedBy(finer) < missedBy)
        BRep_Builder().UpdateEdge(edge, finer, face, tolerance);
}
} // namespace

void refineSlantingEnds(const TopoDS_Shape& body)
{
    for (TopExp_Explorer faces(body, TopAbs_FACE); faces.More(); faces.Next()) {
        const TopoDS_Face& face = TopoDS::Face(faces.Current());
        const auto cylinder = Handle(Geom_CylindricalSurface)::DownCast(BRep_Tool::Surface(face));
        if (cylinder.IsNull())
            continue;
        for (TopExp_Explorer edges(face, TopAbs_EDGE); edges.More(); edges.Next())
            refine(TopoDS::Edge(edges.Current()), face, cylinder);
    }
}
} // namespace zr::kernel
