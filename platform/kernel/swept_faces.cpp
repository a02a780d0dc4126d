/*
 * Finds the area of a pushed or turned face, and the volume, center and inertia of what lies
 * between it and the origin, by sums along its edges instead of over its surface. SweptFace has
 * Border add these up for the face laid forward, then signs them by orientation and hands them to
 * the fields it inherits from GProp_GProps. Border goes round the edges twice: first roughly, to
 * set how exact each sum must be, then halving each edge until it is. For each place on an edge it
 * sums across the face, patch by patch.
 */
#include "kernel/swept_faces.h"

#include <array>
#include <cmath>

#include <Bnd_Box.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <BRepTools.hxx>
#include <Geom2d_Curve.hxx>
#include <math.hxx>
#include <math_Vector.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

namespace zr::kernel
{
namespace
{
// Of a patch of a face: its area, and of the cone from the origin to it the volume with the moments of first
// and second order.
enum { Area, Volume, X, Y, Z, XX, YY, ZZ, XY, YZ, ZX, Count };
using Sums = std::array<double, Count>;

void add(Sums& sums, const Sums& more, double share = 1)
{
    for (std::size_t i = 0; i < Count; ++i)
        sums[i] += share * more[i];
}

// Exact for polynomials up to twice as many powers as it has places.
class GaussRule
{
public:
    explicit GaussRule(int places) : m_places(1, places), m_weights(1, places)
    {
        math::OrderedGaussPointsAndWeights(places, m_places, m_weights);
    }
    template <class Function> Sums sum(double from, double to, const Function& function) const
    {
        // The rule is made for -1 to 1, so its places and weights are stretched by half the range.
        // From 2 to 6 the half is 2 and the middle 4, so place 0.5 falls on 5. A range that runs
        // backwards gives the opposite sum.
        const double half = (to - from) / 2, middle = from + half;
        Sums sums{};
        for (int i = 1; i <= m_places.Length(); ++i)
            add(sums, function(middle + half * m_places(i)), half * m_weights(i));
        return sums;
    }

private:
    math_Vector m_places, m_weights;
};

// The sum over a face is one along its border (Green), of what lies across between that and a fixed line.
// There all is a polynomial, or one of sines, so that a rule of few places is exact.
class Border
{
public:
    // Along a push the normal stays the same and the point moves evenly, so the values are at most
    // square there and 3 places do. A turn brings in products of sines and gets 16.
    explicit Border(const TopoDS_Face& face)
        : m_face(face), m_surface(face), m_isPushed(m_surface.GetType() == GeomAbs_SurfaceOfExtrusion),
          m_across(m_isPushed ? 3 : 16)
    {
        double uLow = 0, uHigh = 0, vLow = 0, vHigh = 0;
        BRepTools::UVBounds(face, uLow, uHigh, vLow, vHigh);
        // The fixed line that the sums across start from. It has to be set before setAccuracy(),
        // which already sums with it.
        m_start = m_isPushed ? vLow : uLow;
        setAccuracy();
    }

    Sums sum() const
    {
        return sumOf([&](const auto& step, double first, double last) {
            return refined(step, first, last, m_along.sum(first, last, step), 0);
        });
    }

private:
    template <class OfEdge> Sums sumOf(const OfEdge& ofEdge) const
    {
        Sums sums{};
        // As the face lies forward, the orientation of an edge tells which way the border runs,
        // and reversed ones count negative. A seam comes up twice, once each way, with the curve
        // of that side.
        for (TopExp_Explorer each(m_face, TopAbs_EDGE); each.More(); each.Next()) {
            double first = 0, last = 0;
            const Handle(Geom2d_Curve) line =
                BRep_Tool::CurveOnSurface(TopoDS::Edge(each.Current()), m_face, first, last);
            const auto step = [&](double at) { return stepAt(*line, at); };
            add(sums, ofEdge(step, first, last), each.Current().Orientation() == TopAbs_REVERSED ? -1 : 1);
        }
        return sums;
    }

    // In relation to how large the face is, and how far away.
    void setAccuracy()
    {
        constexpr double share = 1e-12;
        Bnd_Box room;
        BRepBndLib::Add(m_face, room, false);
        const double reach = std::sqrt(room.SquareExtent()) + room.Distance(Bnd_Box(gp_Pnt(), gp_Pnt()));
        const Sums rough = sumOf(
            [&](const auto& step, double first, double last) { return m_along.sum(first, last, step); });
        // The powers follow the units of the sums and rely on the order of the enum. With a reach
        // of 100 a volume may be off by 100 times the figure for the area, a second moment by a
        // million times.
        for (std::size_t i = 0; i < Count; ++i)
            m_accuracy[i] = share * std::fabs(rough[Area]) *
                            std::pow(reach, i == Area     ? 0
                                            : i == Volume ? 1
                                            : i < XX      ? 2
                                                          : 3);
    }

    Sums stepAt(const Geom2d_Curve& line, double at) const
    {
        gp_Pnt2d place;
        gp_Vec2d step;
        line.D1(at, place, step);
        // Green's theorem: sums across U go with the step in V, those across V with the step in U
        // and the opposite sign. An edge without such a step, like a straight one along the push,
        // adds nothing.
        const double share = m_isPushed ? -step.X() : step.Y();
        Sums sums{};
        if (share != 0)
            add(sums,
                m_across.sum(m_start, m_isPushed ? place.Y() : place.X(),
                             [&](double across) {
                                 return m_isPushed ? patchAt(place.X(), across) : patchAt(across, place.Y());
                             }),
                share);
        return sums;
    }

    Sums patchAt(double u, double v) const
    {
        gp_Pnt point;
        gp_Vec alongU, alongV;
        m_surface.D1(u, v, point, alongU, alongV);
        const gp_Vec normal = alongU.Crossed(alongV);
        // The height is three times the volume of the cone over the patch. A slice at the share t
        // of the way from the origin has t² of the area, so the volume takes the integral of t²,
        // 1/3, the first moments that of t³, 1/4, and the second that of t⁴, 1/5.
        const double x = point.X(), y = point.Y(), z = point.Z(), height = normal.XYZ().Dot(point.XYZ()),
                     first = height / 4, second = height / 5;
        return {normal.Magnitude(), height / 3,     x * first,      y * first,
                z * first,          x * x * second, y * y * second, z * z * second,
                x * y * second,     y * z * second, z * x * second};
    }

    // Halved until both halves tell the same as the whole.
    template <class Step>
    Sums refined(const Step& step, double first, double last, const Sums& whole, int depth) const
    {
        constexpr int deepest = 30;
        const double middle = (first + last) / 2;
        const Sums left = m_along.sum(first, middle, step), right = m_along.sum(middle, last, step);
        Sums both = left;
        add(both, right);
        bool isExact = true;
        // All sums must agree, as one that settles early says nothing of the others.
        for (std::size_t i = 0; i < Count; ++i)
            isExact = isExact && std::fabs(both[i] - whole[i]) <= m_accuracy[i];
        if (isExact || depth == deepest)
            return both;
        // Each half passes on its own sum as the next whole, so that it isn't worked out again.
        both = refined(step, first, middle, left, depth + 1);
        add(both, refined(step, middle, last, right, depth + 1));
        return both;
    }

    const TopoDS_Face m_face;
    const BRepAdaptor_Surface m_surface;
    const bool m_isPushed;
    const GaussRule m_across, m_along{12};
    double m_start = 0;
    Sums m_accuracy{};
};
} // namespace

bool SweptFace::isOne(const TopoDS_Face& face)
{
    const GeomAbs_SurfaceType type = BRepAdaptor_Surface(face).GetType();
    return type == GeomAbs_SurfaceOfExtrusion || type == GeomAbs_SurfaceOfRevolution;
}

SweptFace::SweptFace(const TopoDS_Face& face)
{
    Sums sums = Border(TopoDS::Face(face.Oriented(TopAbs_FORWARD))).sum();
    m_area = std::fabs(sums[Area]);
    // A negative area means that the border runs the other way round in the parameters, and a
    // reversed face turns the sign once more. Both together cancel out.
    const bool isTurned = (face.Orientation() == TopAbs_REVERSED) != (sums[Area] < 0);
    for (double& sum : sums)
        sum *= isTurned ? -1 : 1;
    dim = sums[Volume];
    // A face whose plane or cone passes through the origin can enclose nothing; the center then
    // stays where the base class put it.
    if (dim != 0)
        g.SetCoord(sums[X] / dim, sums[Y] / dim, sums[Z] / dim);
    // About the origin, not about the center: squares of the distances from each axis on the
    // diagonal, negative products beside it.
    inertia = gp_Mat(sums[YY] + sums[ZZ], -sums[XY], -sums[ZX], -sums[XY], sums[XX] + sums[ZZ], -sums[YZ],
                     -sums[ZX], -sums[YZ], sums[XX] + sums[YY]);
}
} // namespace zr::kernel
