/*
 * Turns curves and surfaces of Open CASCADE into plain lists of numbers, and such lists back into
 * curves and surfaces. On the way out, the formOf overloads peel off trimmings, turn Beziers into
 * splines, cut periodic splines open and put the numbers down through a Writer. On the way back,
 * curveOf, flatCurveOf and surfaceOf take them up one after the other through Numbers. Nothing in
 * a list names its entries, so the order of writing and the order of reading are one agreement:
 * change both together. ownCurve goes one way only, from a kernel curve to a curve of the program.
 */
#include "kernel/forms/forms.h"

#include <algorithm>

#include <Geom2d_BezierCurve.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom2d_Circle.hxx>
#include <Geom2d_Ellipse.hxx>
#include <Geom2d_Line.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <Geom2dConvert.hxx>
#include <Geom_BezierCurve.hxx>
#include <Geom_BezierSurface.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Conic.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_SphericalSurface.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <Geom_SurfaceOfRevolution.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <GeomConvert.hxx>
#include <TColgp_Array1OfPnt.hxx>
#include <TColgp_Array1OfPnt2d.hxx>
#include <TColgp_Array2OfPnt.hxx>
#include <TColStd_Array1OfInteger.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TColStd_Array2OfReal.hxx>

#include "geometry/curves3d.h"
#include "kernel/forms/grid_spline.h"
#include "modeler/shape/numbers.h"

namespace zr::kernel
{
namespace
{

// Collects the numbers of one form in the order in which they are streamed in. Compound values
// break down into single doubles, and flags and counts are stored as doubles too, so a list has
// one type throughout.
class Writer
{
public:
    explicit Writer(Form::Kind kind) { form.kind = kind; }

    Writer& operator<<(double value)
    {
        form.numbers.push_back(value);
        return *this;
    }
    Writer& operator<<(int value) { return *this << static_cast<double>(value); }
    Writer& operator<<(const gp_Pnt& p) { return *this << p.X() << p.Y() << p.Z(); }
    Writer& operator<<(const gp_Dir& d) { return *this << d.X() << d.Y() << d.Z(); }
    Writer& operator<<(const gp_Pnt2d& p) { return *this << p.X() << p.Y(); }
    Writer& operator<<(const gp_Dir2d& d) { return *this << d.X() << d.Y(); }
    // Nine numbers. The Y direction is left out because a gp_Ax2 is right-handed, so normal and X
    // settle it.
    Writer& operator<<(const gp_Ax2& axes)
    {
        return *this << axes.Location() << axes.Direction() << axes.XDirection();
    }
    // Flat axes may turn either way, and a circle on left-handed ones runs clockwise. So both
    // directions are written, where X alone would lose the sense.
    Writer& operator<<(const gp_Ax22d& axes)
    {
        return *this << axes.Location() << axes.XDirection() << axes.YDirection();
    }
    // Ten numbers. The last is 1 for a left-handed frame, which a gp_Ax3 may be; toFrame turns Y
    // round again for it. Without it the parameters would run the other way on the surface read
    // back.
    Writer& operator<<(const gp_Ax3& axes)
    {
        return *this << axes.Location() << axes.Direction() << axes.XDirection() << (axes.Direct() ? 0 : 1);
    }
    Writer& operator<<(const TColStd_Array1OfReal& values)
    {
        for (const double value : values)
            *this << value;
        return *this;
    }

    Form form;
};

// The kernel cuts a spline that runs round and round within its first round; edges and faces count on.
void moveKnots(TColStd_Array1OfReal& knots, double first)
{
    // All knots shift by the same amount, which leaves the shape alone and moves only the
    // parameters: with knots 1, 2, 4 and first 7, 6 is added and they become 7, 8, 10.
    const double missing = first - knots.First();
    for (double& knot : knots)
        knot += missing;
}

// One that runs round and round is cut open: our splines have ends.
template <class Spline>
std::optional<Form> splineForm(const Handle(Spline) & given, double first, double last)
{
    // Cutting and opening change the spline in place, and the given one may be in use by other
    // edges, so the work is done on a copy.
    const Handle(Spline) spline = Handle(Spline)::DownCast(given->Copy());
    if (spline->IsPeriodic()) {
        // Only a periodic spline is cut to first and last. One that has ends already is written
        // whole, even where the edge uses just a part of it.
        spline->Segment(first, last);
        TColStd_Array1OfReal knots = spline->Knots();
        moveKnots(knots, first);
        spline->SetKnots(knots);
    }
    if (spline->IsPeriodic())
        spline->SetNotPeriodic();
    Writer out(Form::Spline);
    // The knot sequence names each knot as often as it counts, so for a spline with ends it has
    // poles + degree + 1 entries. A cubic with 4 poles in space gives 3, 0, 4, then 8 knots, then
    // 12 coordinates.
    out << spline->Degree() << (spline->IsRational() ? 1 : 0) << spline->NbPoles() << spline->KnotSequence();
    for (int i = 1; i <= spline->NbPoles(); ++i)
        out << spline->Pole(i);
    // Weights follow only when the second number of the list is 1; otherwise the list ends with
    // the poles.
    for (int i = 1; spline->IsRational() && i <= spline->NbPoles(); ++i)
        out << spline->Weight(i);
    return out.form;
}

// Each next() uses up a number, so the order of the calls decides which coordinate gets which.
// That holds for all the readers below, which is why they take their parts in separate steps.
gp_Pnt toPoint(Numbers& in)
{
    const double x = in.next(), y = in.next();
    return {x, y, in.next()};
}
gp_Dir toDirection(Numbers& in)
{
    return gp_Dir(toPoint(in).XYZ());
}
gp_Pnt2d toFlatPoint(Numbers& in)
{
    const double x = in.next();
    return {x, in.next()};
}
gp_Dir2d toFlatDirection(Numbers& in)
{
    return gp_Dir2d(toFlatPoint(in).XY());
}
gp_Ax2 toAxes(Numbers& in)
{
    const gp_Pnt origin = toPoint(in);
    const gp_Dir normal = toDirection(in);
    return {origin, normal, toDirection(in)};
}
gp_Ax22d toFlatAxes(Numbers& in)
{
    const gp_Pnt2d origin = toFlatPoint(in);
    const gp_Dir2d x = toFlatDirection(in);
    return {origin, x, toFlatDirection(in)};
}
gp_Ax3 toFrame(Numbers& in)
{
    const gp_Pnt origin = toPoint(in);
    const gp_Dir normal = toDirection(in);
    gp_Ax3 frame(origin, normal, toDirection(in));
    // The counterpart of the flag written for a gp_Ax3. It has to be read even for a right-handed
    // frame, as the radii come after it.
    if (in.next() != 0)
        frame.YReverse();
    return frame;
}

// The kernel keeps each knot once, with how often it stands there.
struct Knots {
    // Folds a sorted list: 0 0 0 0 1 1 1 1 becomes the values 0, 1 with the counts 4, 4. Knots are
    // compared exactly, so two that differ by rounding stay two knots. The list must not be empty,
    // since values() and repetitions() take its front.
    explicit Knots(const std::vector<double>& all)
    {
        for (const double knot : all) {
            if (different.empty() || different.back() != knot) {
                different.push_back(knot);
                times.push_back(0);
            }
            ++times.back();
        }
    }
    // The array is laid over the vector's own memory and copies nothing, so it may be used only as
    // long as this Knots lives and its vectors stay unchanged.
    TColStd_Array1OfReal values() const { return {different.front(), 1, static_cast<int>(different.size())}; }
    TColStd_Array1OfInteger repetitions() const { return {times.front(), 1, static_cast<int>(times.size())}; }

    std::vector<double> different;
    std::vector<int> times;
};

// One body for splines in space and flat ones: dimensions says how many numbers make a pole, and
// toPoint reads one. It starts a reader of its own at the front of the form, whatever the caller
// has read before.
template <class Spline, class Points, class ToPoint>
Handle(Spline) splineOf(const Form& form, int dimensions, const ToPoint& toPoint)
{
    Numbers in(form.numbers);
    const SplineNumbers numbers(in, dimensions);
    const Knots knots(numbers.knots);
    const int count = static_cast<int>(numbers.count);
    Points poles(1, count);
    Numbers points(numbers.poles);
    for (int i = 1; i <= count; ++i)
        poles(i) = toPoint(points);
    if (numbers.weights.empty())
        return new Spline(poles, knots.values(), knots.repetitions(), static_cast<int>(numbers.degree));
    // Laid over the vector as well, so it needs one weight for each pole.
    const TColStd_Array1OfReal weights(numbers.weights.front(), 1, count);
    return new Spline(poles, weights, knots.values(), knots.repetitions(), static_cast<int>(numbers.degree));
}

} // namespace

// Where planes cut cones. Its places keep their parameters: what lies on the faces beside it counts on them.
static std::optional<Form> openConic(const Geom_Conic& conic, double first, double last)
{
    constexpr double longest = 50; // beyond that the numbers run out
    constexpr int degree = 5, fewest = 16;
    // Without a form here, ownCurve falls back on the kernel's own conversion.
    if (last - first > longest)
        return {};
    // Twelve stretches for each unit of the parameter, but at least 16, and one point more than
    // stretches: a span of 0.5 gives 17 points, a span of 10 gives 121, and the longest gives 601.
    const SplineAxis axis(std::max(static_cast<int>((last - first) * 12), fewest) + 1, degree, first, last);
    TColgp_Array1OfPnt poles(1, axis.count());
    // Each point is taken at the very parameter where the spline will pass through it; this is
    // what keeps places on the curve at their parameters. The array holds points until makePoles
    // turns them into poles.
    for (int i = 1; i <= axis.count(); ++i)
        poles(i) = conic.Value(axis.parameter(i));
    axis.makePoles(poles);
    const Handle(Geom_BSplineCurve) spline =
        new Geom_BSplineCurve(poles, axis.knots(), axis.repetitions(), axis.degree());
    return splineForm<Geom_BSplineCurve>(spline, first, last);
}

// Lines, circles and ellipses are stored whole, without first and last, so whoever keeps the form
// must keep the ends beside it. The two matter only for periodic splines, which are cut there, and
// for open conics, which are sampled between them.
std::optional<Form> formOf(const Handle(Geom_Curve) & curve, double first, double last)
{
    // A trimmed curve has the parameters of the curve beneath it, so first and last hold there
    // unchanged.
    if (const auto trimmed = Handle(Geom_TrimmedCurve)::DownCast(curve))
        return formOf(trimmed->BasisCurve(), first, last);
    if (const auto line = Handle(Geom_Line)::DownCast(curve))
        return (Writer(Form::Line) << line->Position().Location() << line->Position().Direction()).form;
    if (const auto circle = Handle(Geom_Circle)::DownCast(curve))
        return (Writer(Form::Circle) << circle->Position() << circle->Radius()).form;
    if (const auto ellipse = Handle(Geom_Ellipse)::DownCast(curve))
        return (Writer(Form::Ellipse)
                << ellipse->Position() << ellipse->MajorRadius() << ellipse->MinorRadius())
            .form;
    if (const auto bezier = Handle(Geom_BezierCurve)::DownCast(curve))
        return formOf(GeomConvert::CurveToBSplineCurve(bezier), first, last);
    if (const auto spline = Handle(Geom_BSplineCurve)::DownCast(curve))
        return splineForm<Geom_BSplineCurve>(spline, first, last);
    // Circles and ellipses are conics for the kernel as well, so this test must come after theirs,
    // or they would be sampled too.
    if (const auto conic = Handle(Geom_Conic)::DownCast(curve)) // a hyperbola or a parabola
        return openConic(*conic, first, last);
    return {};
}

// Goes like the one for curves in space, except that hyperbolas and parabolas are not sampled here
// and have no form.
std::optional<Form> formOf(const Handle(Geom2d_Curve) & curve, double first, double last)
{
    if (const auto trimmed = Handle(Geom2d_TrimmedCurve)::DownCast(curve))
        return formOf(trimmed->BasisCurve(), first, last);
    if (const auto line = Handle(Geom2d_Line)::DownCast(curve))
        return (Writer(Form::Line) << line->Location() << line->Direction()).form;
    if (const auto circle = Handle(Geom2d_Circle)::DownCast(curve))
        return (Writer(Form::Circle) << circle->Position() << circle->Radius()).form;
    if (const auto ellipse = Handle(Geom2d_Ellipse)::DownCast(curve))
        return (Writer(Form::Ellipse)
                << ellipse->Position() << ellipse->MajorRadius() << ellipse->MinorRadius())
            .form;
    if (const auto bezier = Handle(Geom2d_BezierCurve)::DownCast(curve))
        return formOf(Geom2dConvert::CurveToBSplineCurve(bezier), first, last);
    if (const auto spline = Handle(Geom2d_BSplineCurve)::DownCast(curve))
        return splineForm<Geom2d_BSplineCurve>(spline, first, last);
    return {};
}

// The round that a face lies in, where it crosses the seam of a surface that runs round.
static Span roundOf(Span whole, Span used)
{
    constexpr double touching = 1e-9;
    // The small allowance keeps a face that ends right at the seam, give or take rounding, from
    // having its surface cut anew.
    if (used.first >= whole.first - touching && used.last <= whole.last + touching)
        return whole;
    // A span of one full round with the used part in its middle. With a whole of 0 to 10 and a
    // face from 8 to 13, the middle is 10.5 and the round runs from 5.5 to 15.5, so the seam stays
    // clear of the face.
    const double middle = (used.first + used.last) / 2, half = (whole.last - whole.first) / 2;
    return {middle - half, middle + half};
}

static void cutOpen(Geom_BSplineSurface& net, const FaceSpan& used)
{
    Span u, v;
    net.Bounds(u.first, u.last, v.first, v.last);
    const Span uRound = net.IsUPeriodic() ? roundOf(u, used.u) : u,
               vRound = net.IsVPeriodic() ? roundOf(v, used.v) : v;
    // Comparing exactly is right here, because roundOf hands back the same numbers when nothing
    // has to move. The net may still be periodic then, and formOf opens it at its own seam.
    if (uRound.first == u.first && vRound.first == v.first)
        return;
    net.Segment(uRound.first, uRound.last, vRound.first, vRound.last);
    TColStd_Array1OfReal uKnots = net.UKnots(), vKnots = net.VKnots();
    // In a direction that kept its bounds the shift comes to zero, so both can be treated alike.
    moveKnots(uKnots, uRound.first);
    moveKnots(vKnots, vRound.first);
    net.SetUKnots(uKnots);
    net.SetVKnots(vKnots);
}

static std::optional<Form> withProfile(Writer& out, const Handle(Geom_Curve) & curve, Span used)
{
    // The profile is taken whole, or for one full round, and not just as far as the face reaches.
    // A plain line has endless bounds, which does no harm as its form stores none; an untrimmed
    // parabola goes beyond the limit of openConic, and then the surface has no form either.
    const Span whole{curve->FirstParameter(), curve->LastParameter()},
        round = curve->IsPeriodic() ? roundOf(whole, used) : whole;
    const auto profile = formOf(curve, round.first, round.last);
    if (!profile)
        return {};
    // The kind of the profile goes in as a number, followed by the profile's own numbers, all
    // behind what the caller has written for the surface.
    out << static_cast<int>(profile->kind);
    for (const double number : profile->numbers)
        out << number;
    return out.form;
}

std::optional<Form> formOf(const Handle(Geom_Surface) & surface, const FaceSpan& used)
{
    if (const auto trimmed = Handle(Geom_RectangularTrimmedSurface)::DownCast(surface))
        return formOf(trimmed->BasisSurface(), used);
    if (const auto plane = Handle(Geom_Plane)::DownCast(surface))
        return (Writer(Form::Plane) << plane->Position()).form;
    if (const auto round = Handle(Geom_CylindricalSurface)::DownCast(surface))
        return (Writer(Form::Cylinder) << round->Position() << round->Radius()).form;
    if (const auto cone = Handle(Geom_ConicalSurface)::DownCast(surface))
        return (Writer(Form::Cone) << cone->Position() << cone->RefRadius() << cone->SemiAngle()).form;
    if (const auto sphere = Handle(Geom_SphericalSurface)::DownCast(surface))
        return (Writer(Form::Sphere) << sphere->Position() << sphere->Radius()).form;
    if (const auto torus = Handle(Geom_ToroidalSurface)::DownCast(surface))
        return (Writer(Form::Torus) << torus->Position() << torus->MajorRadius() << torus->MinorRadius())
            .form;
    if (const auto bezier = Handle(Geom_BezierSurface)::DownCast(surface))
        return formOf(GeomConvert::SurfaceToBSplineSurface(bezier), used);
    // On an extruded surface u runs along the profile, on a revolved one v does; hence the
    // different spans. The Writer is a temporary, but it lives until the whole return expression
    // is done, so withProfile can go on writing to it.
    if (const auto extruded = Handle(Geom_SurfaceOfLinearExtrusion)::DownCast(surface))
        return withProfile(Writer(Form::Extruded) << extruded->Direction(), extruded->BasisCurve(), used.u);
    if (const auto revolved = Handle(Geom_SurfaceOfRevolution)::DownCast(surface))
        return withProfile(Writer(Form::Revolved) << revolved->Location() << revolved->Axis().Direction(),
                           revolved->BasisCurve(), used.v);
    const auto given = Handle(Geom_BSplineSurface)::DownCast(surface);
    if (!given)
        return {};
    // A copy for the same reason as with curves: other faces may lie on the given surface.
    const auto net = Handle(Geom_BSplineSurface)::DownCast(given->Copy());
    cutOpen(*net, used);
    if (net->IsUPeriodic())
        net->SetUNotPeriodic();
    if (net->IsVPeriodic())
        net->SetVNotPeriodic();
    // One flag for both directions: if either is rational, every pole gets its weight written.
    const bool isRational = net->IsURational() || net->IsVRational();
    Writer out(Form::SplineNet);
    out << net->UDegree() << net->VDegree() << (isRational ? 1 : 0) << net->NbUPoles() << net->NbVPoles()
        << net->UKnotSequence() << net->VKnotSequence();
    // v runs fastest: for 2 by 3 poles the order is (1,1), (1,2), (1,3), (2,1) and so on. The
    // weights below and the loops in netOf keep to the same order.
    for (int u = 1; u <= net->NbUPoles(); ++u)
        for (int v = 1; v <= net->NbVPoles(); ++v)
            out << net->Pole(u, v);
    for (int u = 1; isRational && u <= net->NbUPoles(); ++u)
        for (int v = 1; v <= net->NbVPoles(); ++v)
            out << net->Weight(u, v);
    return out.form;
}

Handle(Geom_Curve) curveOf(const Form& form)
{
    Numbers in(form.numbers);
    switch (form.kind) {
    case Form::Line: {
        // The point gets a line of its own because C++ leaves open which argument in parentheses
        // is worked out first, and the direction could otherwise take the point's numbers. The
        // other cases do likewise.
        const gp_Pnt point = toPoint(in);
        return new Geom_Line(point, toDirection(in));
    }
    case Form::Circle: {
        const gp_Ax2 axes = toAxes(in);
        return new Geom_Circle(axes, in.next());
    }
    case Form::Ellipse: {
        const gp_Ax2 axes = toAxes(in);
        const double major = in.next();
        return new Geom_Ellipse(axes, major, in.next());
    }
    // Whatever is not a line, circle or ellipse is read as a spline, so a form of another kind
    // must not get here.
    default: return splineOf<Geom_BSplineCurve, TColgp_Array1OfPnt>(form, 3, toPoint);
    }
}

Handle(Geom2d_Curve) flatCurveOf(const Form& form)
{
    Numbers in(form.numbers);
    switch (form.kind) {
    case Form::Line: {
        const gp_Pnt2d point = toFlatPoint(in);
        return new Geom2d_Line(point, toFlatDirection(in));
    }
    case Form::Circle: {
        const gp_Ax22d axes = toFlatAxes(in);
        return new Geom2d_Circle(axes, in.next());
    }
    case Form::Ellipse: {
        const gp_Ax22d axes = toFlatAxes(in);
        const double major = in.next();
        return new Geom2d_Ellipse(axes, major, in.next());
    }
    default: return splineOf<Geom2d_BSplineCurve, TColgp_Array1OfPnt2d>(form, 2, toFlatPoint);
    }
}

static Handle(Geom_Surface) netOf(const Form& form)
{
    Numbers in(form.numbers);
    const NetNumbers numbers(in);
    const Knots u(numbers.uKnots), v(numbers.vKnots);
    const int uCount = static_cast<int>(numbers.uCount), vCount = static_cast<int>(numbers.vCount);
    const int uDegree = static_cast<int>(numbers.uDegree), vDegree = static_cast<int>(numbers.vDegree);
    TColgp_Array2OfPnt poles(1, uCount, 1, vCount);
    TColStd_Array2OfReal weights(1, uCount, 1, vCount);
    // With all weights at one a net without weights keeps its shape, so a single constructor
    // serves both sorts.
    weights.Init(1);
    Numbers points(numbers.poles), factors(numbers.weights);
    for (int i = 1; i <= uCount; ++i)
        for (int k = 1; k <= vCount; ++k) {
            poles(i, k) = toPoint(points);
            if (!numbers.weights.empty())
                weights(i, k) = factors.next();
        }
    return new Geom_BSplineSurface(poles, weights, u.values(), v.values(), u.repetitions(), v.repetitions(),
                                   uDegree, vDegree);
}

Handle(Geom_Surface) surfaceOf(const Form& form)
{
    if (form.kind == Form::SplineNet)
        return netOf(form);
    Numbers in(form.numbers);
    // profileOf works from the form and not from this reader, so the order of the two arguments
    // doesn't matter here.
    if (form.kind == Form::Extruded)
        return new Geom_SurfaceOfLinearExtrusion(curveOf(profileOf(form)), toDirection(in));
    if (form.kind == Form::Revolved) {
        const gp_Pnt point = toPoint(in);
        return new Geom_SurfaceOfRevolution(curveOf(profileOf(form)), gp_Ax1(point, toDirection(in)));
    }
    const gp_Ax3 frame = toFrame(in);
    // Both are read for all kinds, though a plane has written neither and a cylinder or sphere
    // only the first. This relies on next() bearing a list that has run out.
    const double first = in.next(), second = in.next();
    switch (form.kind) {
    case Form::Cylinder: return new Geom_CylindricalSurface(frame, first);
    // The radius was written before the angle, but the kernel wants the angle first.
    case Form::Cone: return new Geom_ConicalSurface(frame, second, first);
    case Form::Sphere: return new Geom_SphericalSurface(frame, first);
    case Form::Torus: return new Geom_ToroidalSurface(frame, first, second);
    default: return new Geom_Plane(frame);
    }
}

std::unique_ptr<ZrGeCurve3d> ownCurve(Handle(Geom_Curve) curve, double first, double last)
{
    auto form = formOf(curve, first, last);
    if (!form) {
        // Only the used piece is converted, and the new spline may count its parameters
        // differently, so first and last are taken from it before the second try.
        curve = GeomConvert::CurveToBSplineCurve(new Geom_TrimmedCurve(curve, first, last));
        first = curve->FirstParameter();
        last = curve->LastParameter();
        form = formOf(curve, first, last);
    }
    if (!form)
        return nullptr;
    ShapeTables tables;
    tables.curves.push_back(std::move(*form));
    // The edge refers to the curve by its place, 0, and carries the ends that a line or circle
    // doesn't store itself.
    tables.edges.push_back({0, first, last});
    return Shape(std::move(tables)).edgeCurve(0);
}

} // namespace zr::kernel
