/*
 * Integrates the area of a face, and the volume and moments of the cone from the origin to it, by
 * walking along the face's border in u and v. Along each border line a Gauss rule calls stepAt,
 * which runs a second rule across, from a fixed line to the border; patchAt gives the values at
 * one point. sumsOf turns the face forward, asks isShut whether the border closes, and takes the
 * kernel's sums if not. The signs follow the face's orientation, so that RoomWithin can add up the
 * faces of a closed body and, after finish, tell its centre.
 */
#include "kernel/measures/face_sums.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include <Bnd_Box.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <BRepGProp.hxx>
#include <BRepGProp_Domain.hxx>
#include <BRepGProp_Face.hxx>
#include <BRepGProp_Vinert.hxx>
#include <BRepTools.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom2d_Line.hxx>
#include <GProp.hxx>
#include <math.hxx>
#include <math_Vector.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "kernel/forms/smooth_pieces.h"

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
        // The rule's places lie between -1 and 1. From 2 to 6, half is 2 and middle 4, so place
        // 0.5 is read at 5. With to below from, half turns negative and so do the sums, which
        // stepAt relies on.
        const double half = (to - from) / 2, middle = from + half;
        Sums sums{};
        for (int i = 1; i <= m_places.Length(); ++i)
            add(sums, function(middle + half * m_places(i)), half * m_weights(i));
        return sums;
    }

private:
    math_Vector m_places, m_weights;
};

bool isSpline(GeomAbs_SurfaceType type)
{
    return type == GeomAbs_BSplineSurface || type == GeomAbs_BezierSurface;
}

// The sum over a face is one along its border (Green), of what lies across between that and a fixed line.
// There all is a polynomial, or one of sines, so that a rule of few places is exact. Those of splines hold
// from knot to knot.
class Border
{
public:
    // Members are set in the order of their declaration, and later ones read earlier ones:
    // runsAcrossV and knots need m_surface and m_isSpline, the rules need m_isAcrossV. Three
    // places are exact up to the fifth power; across a cone the second moments reach the fourth.
    explicit Border(const TopoDS_Face& face)
        : m_face(face), m_surface(face), m_isSpline(isSpline(m_surface.GetType())),
          m_isAcrossV(runsAcrossV()), m_knots(knots(m_isAcrossV)), m_across(m_isSpline ? placesOf(m_isAcrossV)
                                                                            : m_isAcrossV ? 3
                                                                                          : 16),
          m_along(m_isSpline ? placesOf(!m_isAcrossV) : 12)
    {
        if (m_isSpline)
            m_knotsAlong = knots(!m_isAcrossV);
        setAccuracy();
    }

    Sums sum() const
    {
        const bool isPolynomial = m_isSpline && !isQuotient();
        return sumOf([&](const auto& step, double first, double last, bool isStraight) {
            const Sums whole = m_along.sum(first, last, step);
            return isPolynomial && isStraight ? whole : refined(step, first, last, whole, 0);
        });
    }

    // Some faces of the kernel have edges that end before the next one begins. Else what depends on a place
    // alone is at all ends together as much as at all beginnings.
    bool isShut() const
    {
        constexpr double share = 1e-5;
        const auto shareOf = [](double at, double low, double high) { return (at - low) / (high - low); };
        gp_XYZ more;
        forEachEdge([&](const Geom2d_Curve& line, double first, double last, double sign) {
            for (const double end : {first, last}) {
                const gp_Pnt2d at = line.Value(end);
                const double u = shareOf(at.X(), m_surface.FirstUParameter(), m_surface.LastUParameter()),
                             v = shareOf(at.Y(), m_surface.FirstVParameter(), m_surface.LastVParameter());
                // Ends count plus and beginnings minus, so a closed border leaves 0. The product
                // catches gaps that make up for each other: one from (0, 0) to (0.1, 0) and one
                // from (1, 1) to (0.9, 1) leave 0 in u and in v, but 0.1 in u * v.
                more += gp_XYZ(u, v, u * v) * (end == first ? -sign : sign);
            }
        });
        return more.Modulus() <= share;
    }

private:
    bool runsAcrossV() const
    {
        // stepAt goes over the knots across anew for each place along the border, so fewer of them
        // mean less work.
        if (m_isSpline) // where there are fewer knots
            return knots(true).size() < knots(false).size();
        const GeomAbs_SurfaceType type = m_surface.GetType();
        return type == GeomAbs_Plane || type == GeomAbs_Cylinder || type == GeomAbs_Cone ||
               type == GeomAbs_SurfaceOfExtrusion;
    }

    bool isQuotient() const { return m_surface.IsURational() || m_surface.IsVRational(); }

    // The moments are products of five such polynomials.
    int placesOf(bool alongV) const
    {
        constexpr int ofQuotients = 20;
        // With the other parameter fixed, the second moments reach the power 5 * degree - 1: the
        // normal brings 2 * degree - 1, the point three times the degree. Degree 3 gives 14, and 8
        // places are exact up to 15.
        const int degree = alongV ? m_surface.VDegree() : m_surface.UDegree(), exact = (5 * degree + 1) / 2;
        return isQuotient() ? std::max(exact, ofQuotients) : exact;
    }

    // With the ends of the face.
    std::vector<double> knots(bool ofV) const
    {
        if (!m_isSpline) {
            double uLow = 0, uHigh = 0, vLow = 0, vHigh = 0;
            BRepTools::UVBounds(m_face, uLow, uHigh, vLow, vHigh);
            return ofV ? std::vector{vLow, vHigh} : std::vector{uLow, uHigh};
        }
        return endsOfSmoothPieces(m_surface, ofV, GeomAbs_CN);
    }

    template <class Work> void forEachEdge(const Work& work) const
    {
        for (TopExp_Explorer each(m_face, TopAbs_EDGE); each.More(); each.Next()) {
            const TopAbs_Orientation way = each.Current().Orientation();
            if (way != TopAbs_FORWARD && way != TopAbs_REVERSED) // it lies within the face
                continue;
            double first = 0, last = 0;
            // A seam comes up twice, once each way, and the orientation of the edge picks which of
            // its two lines is meant. So the edge is passed on just as the explorer gives it.
            const Handle(Geom2d_Curve) line =
                BRep_Tool::CurveOnSurface(TopoDS::Edge(each.Current()), m_face, first, last);
            work(*line, first, last, way == TopAbs_REVERSED ? -1 : 1);
        }
    }

    template <class OfPiece> Sums sumOf(const OfPiece& ofPiece) const
    {
        Sums sums{};
        forEachEdge([&](const Geom2d_Curve& line, double first, double last, double sign) {
            const auto step = [&](double at) { return stepAt(line, at); };
            const std::vector<double> ends = piecesOf(line, first, last);
            for (std::size_t i = 1; i < ends.size(); ++i)
                add(sums, ofPiece(step, ends[i - 1], ends[i], line.IsKind(STANDARD_TYPE(Geom2d_Line))), sign);
        });
        return sums;
    }

    double alongOf(const gp_Pnt2d& place) const { return m_isAcrossV ? place.X() : place.Y(); }
    double acrossOf(const gp_Pnt2d& place) const { return m_isAcrossV ? place.Y() : place.X(); }

    // Ends where the line crosses a knot, or has one itself. Between some places it runs one way.
    std::vector<double> piecesOf(const Geom2d_Curve& line, double first, double last) const
    {
        if (!m_isSpline)
            return knotsOf(line, first, last);
        std::vector<double> ends{first};
        constexpr int count = 16;
        double from = first;
        for (int i = 1; i <= count; ++i) {
            const double to = std::lerp(first, last, double(i) / count), low = alongOf(line.Value(from)),
                         high = alongOf(line.Value(to));
            std::vector<double> crossings;
            // Open below and closed above, so that a knot right at a place is counted once while
            // the line goes on the same way.
            for (const double knot : m_knotsAlong)
                if (knot > std::min(low, high) && knot <= std::max(low, high))
                    crossings.push_back(crossingOf(line, from, to, knot, low < high));
            // The knots rise, but on a falling line their crossings come in the opposite order.
            std::ranges::sort(crossings);
            ends.insert(ends.end(), crossings.begin(), crossings.end());
            from = to;
        }
        ends.push_back(last);
        return ends;
    }
    // With both ends.
    static std::vector<double> knotsOf(const Geom2d_Curve& line, double first, double last)
    {
        std::vector<double> knots{first};
        if (const auto* const spline = dynamic_cast<const Geom2d_BSplineCurve*>(&line))
            for (int i = 1; i <= spline->NbKnots(); ++i)
                if (const double knot = spline->Knot(i); knot > first && knot < last)
                    knots.push_back(knot);
        knots.push_back(last);
        return knots;
    }
    double crossingOf(const Geom2d_Curve& line, double from, double to, double knot, bool isRising) const
    {
        // Fifty halvings shrink the stretch to about 1e-15 of its length.
        for (int i = 0; i < 50; ++i) {
            const double middle = (from + to) / 2;
            ((alongOf(line.Value(middle)) < knot) == isRising ? from : to) = middle;
        }
        return from;
    }

    // In relation to how large the face is, and how far away.
    void setAccuracy()
    {
        constexpr double ofExact = 1e-12, ofSplines = 1e-11;
        Bnd_Box room;
        BRepBndLib::Add(m_face, room, false);
        const double reach = std::sqrt(room.SquareExtent()) + room.Distance(Bnd_Box(gp_Pnt(), gp_Pnt()));
        // Each further order brings one more length. For a face with a diagonal of 10 and the
        // origin in its box, reach is 10: 1e-10 for the area, 1e-9 for the volume, 1e-8 and 1e-7
        // for the moments. Splines are allowed ten times as much.
        for (std::size_t i = 0; i < Count; ++i)
            m_accuracy[i] = (m_isSpline ? ofSplines : ofExact) * room.SquareExtent() *
                            std::pow(reach, i == Area     ? 0
                                            : i == Volume ? 1
                                            : i < XX      ? 2
                                                          : 3);
    }

    Sums stepAt(const Geom2d_Curve& line, double at) const
    {
        constexpr double level = 1e-14; // what is rounded leads nowhere
        gp_Pnt2d place;
        gp_Vec2d step;
        line.D1(at, place, step);
        // Green's theorem: across u the border counts with dv, across v with -du. For a unit
        // square run round counter-clockwise, across v, only the top counts: it goes from u = 1 to
        // 0, so -du adds up to 1, times the height of 1 above v = 0.
        const double share = m_isAcrossV ? -step.X() : step.Y(), along = alongOf(place),
                     end = acrossOf(place);
        Sums sums{};
        if (std::fabs(share) < level * step.Magnitude())
            return sums;
        const auto patch = [&](double across) {
            return m_isAcrossV ? patchAt(along, across) : patchAt(across, along);
        };
        // The first stretch is taken even when the border dips below the first knot, and then
        // counts negative; the last one runs on past the last knot. With knots 0, 1, 2 an end of
        // 1.5 gives 0 to 1 and 1 to 1.5, an end of -0.1 gives 0 to -0.1.
        for (std::size_t i = 1; i < m_knots.size() && (i == 1 || m_knots[i - 1] < end); ++i)
            add(sums,
                m_across.sum(m_knots[i - 1], i + 1 == m_knots.size() ? end : std::min(end, m_knots[i]),
                             patch),
                share);
        return sums;
    }

    Sums patchAt(double u, double v) const
    {
        gp_Pnt point;
        gp_Vec alongU, alongV;
        m_surface.D1(u, v, point, alongU, alongV);
        // Not made a unit vector, as its length is the area per unit of u and v. Where it looks
        // towards the origin, height is negative and the room is taken off.
        const gp_Vec normal = alongU.Crossed(alongV);
        const double x = point.X(), y = point.Y(), z = point.Z(), height = normal.XYZ().Dot(point.XYZ()),
                     first = height / 4, second = height / 5;
        // Shrunk to a share t towards the origin, a patch keeps t * t of its area, and each
        // coordinate brings one more t; summed from 0 to 1 that makes 1/3, 1/4 and 1/5. At (0, 0,
        // 2) with the normal (0, 0, 1), height is 2, the volume 2/3, Z is 1 and ZZ 1.6.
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
        for (std::size_t i = 0; i < Count; ++i)
            isExact = isExact && std::fabs(both[i] - whole[i]) <= m_accuracy[i];
        // The sums of the halves serve as wholes one level down, so that they need not be taken
        // again. The depth has a limit because rounding may keep the sums apart however short a
        // piece gets.
        if (isExact || depth == deepest)
            return both;
        both = refined(step, first, middle, left, depth + 1);
        add(both, refined(step, middle, last, right, depth + 1));
        return both;
    }

    const TopoDS_Face m_face;
    const BRepAdaptor_Surface m_surface;
    const bool m_isSpline, m_isAcrossV;
    const std::vector<double> m_knots; // across
    std::vector<double> m_knotsAlong;
    const GaussRule m_across, m_along;
    Sums m_accuracy{};
};
} // namespace

// Where the border has gaps.
static FaceSums sumsOfKernel(const TopoDS_Face& face)
{
    constexpr double accuracy = 1e-6;
    BRepGProp_Face surface(face);
    BRepGProp_Domain border(face);
    const BRepGProp_Vinert room(surface, border, gp_Pnt(), accuracy);
    const double volume = room.Mass();
    const gp_XYZ centre = room.CentreOfMass().XYZ();
    // The kernel's matrix is about the centre, but FaceSums needs it about the origin, or faces
    // could not be added. Volume 3 with its centre at (0, 0, 2) adds 12 to the first two entries
    // of the diagonal.
    gp_Mat ofCentre;
    GProp::HOperator(centre, gp_Pnt(), volume, ofCentre);
    GProp_GProps skin;
    BRepGProp::SurfaceProperties(face, skin, accuracy);
    return {skin.Mass(), volume, centre * volume, room.MatrixOfInertia() + ofCentre};
}

FaceSums sumsOf(const TopoDS_Face& face)
{
    // Turned forward, so that the edges run to suit the surface's own normal; the orientation
    // comes back as a sign below.
    const Border border(TopoDS::Face(face.Oriented(TopAbs_FORWARD)));
    if (!border.isShut())
        return sumsOfKernel(face);
    Sums sums = border.sum();
    const double area = std::fabs(sums[Area]);
    // A negative area means that the border runs the other way round in u and v, which turns the
    // other sums as well. On a reversed face both cancel, and nothing is turned.
    const bool isTurned = (face.Orientation() == TopAbs_REVERSED) != (sums[Area] < 0);
    for (double& sum : sums)
        sum *= isTurned ? -1 : 1;
    return {area,
            sums[Volume],
            {sums[X], sums[Y], sums[Z]},
            {sums[YY] + sums[ZZ], -sums[XY], -sums[ZX], -sums[XY], sums[XX] + sums[ZZ], -sums[YZ], -sums[ZX],
             -sums[YZ], sums[XX] + sums[YY]}};
}

void RoomWithin::add(const FaceSums& sums)
{
    dim += sums.volume;
    // Moments are kept rather than a centre: after volumes of 4 and -4 the sum is 0, and there
    // would be nothing to divide by.
    m_moments += sums.moments;
    inertia += sums.inertia;
}

void RoomWithin::finish()
{
    // Without volume the centre stays at the origin, where the base class puts it.
    if (dim != 0)
        g = m_moments / dim;
}
} // namespace zr::kernel
