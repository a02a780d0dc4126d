/*
 * Finds lines, circles and ellipses in rows of points and in spline edges. In space a line is
 * tried first, then a circle and, for edges, an ellipse; a null curve means no match and sends the
 * caller on to the next kind. Edges are sampled, fitted and made anew between their own vertices,
 * so a section stays connected; where a plane is given, they are laid into it first. The functions
 * that take points fall back on a spline and throw Standard_DomainError if there is none. They
 * read the first and the last point at once, so there must be some.
 */
#include "kernel/forms/fitted_curves.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepTools_ReShape.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom2d_Line.hxx>
#include <Geom2dAPI_Interpolate.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <GeomProjLib.hxx>
#include <gp_Circ.hxx>
#include <Standard_DomainError.hxx>
#include <TColgp_HArray1OfPnt.hxx>
#include <TColgp_HArray1OfPnt2d.hxx>
#include <TColStd_HArray1OfReal.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "geometry/ellipse_fitting.h"
#include "kernel/forms/points.h"

namespace zr::kernel
{
namespace
{
constexpr double near = 1e-7;

bool isLine(const std::vector<gp_Pnt>& points, double allowed = near)
{
    const gp_Vec whole(points.front(), points.back());
    const double length = whole.Magnitude();
    return length > near && std::ranges::all_of(points, [&](const gp_Pnt& point) {
               // The cross product is the point's distance from the line times the length, so
               // nothing is divided. With ends 10 apart, a point 0.001 aside gives 0.01, far above
               // 1e-7 * 10. The check on the length keeps closed rows out.
               return gp_Vec(points.front(), point).Crossed(whole).Magnitude() < allowed * length;
           });
}

// Null: they lie on none.
Handle(Geom_Circle) circleThrough(const std::vector<gp_Pnt>& points, double least = near)
{
    // Points a third of the row apart lie well away from each other, and the last one isn't used,
    // as it is the first again in a closed row. Of 25 points these are 0, 8 and 16.
    const std::size_t third = points.size() / 3;
    const gp_Vec a(points[0], points[third]), b(points[0], points[2 * third]);
    const gp_Vec normal = a.Crossed(b);
    const double square = normal.SquareMagnitude();
    // Any three points that aren't in line have a circle, so a short row would prove little. A
    // tiny cross product means that the three are in line or nearly coincide, and the division
    // below would blow up.
    if (points.size() < 5 || square < near * near)
        return nullptr;
    // The centre of the circle through three points, as seen from the first. For a = (1, 1, 0) and
    // b = (2, 0, 0) the normal is (0, 0, -2) and the sum (8, 0, 0) / 8, so the centre lies at (1,
    // 0, 0) and the radius is 1.
    const gp_Vec toCentre =
        (normal.Crossed(a) * b.SquareMagnitude() + b.Crossed(normal) * a.SquareMagnitude()) / (2 * square);
    const gp_Pnt centre = points[0].Translated(toCentre);
    // Rounding grows with the radius: at 1000 a point may be off by 1e-4, even if less was asked
    // for.
    const double radius = toCentre.Magnitude(), allowed = std::max(least, near * radius);
    const gp_Dir axis(normal);
    for (const gp_Pnt& point : points)
        if (std::fabs(centre.Distance(point) - radius) > allowed ||
            std::fabs(gp_Vec(centre, point).Dot(gp_Vec(axis))) > allowed)
            return nullptr;
    // The X axis points to the first point, so the angle there is 0 and the range can begin with
    // it.
    return new Geom_Circle(gp_Ax2(centre, axis, gp_Dir(gp_Vec(centre, points[0]))), radius);
}

// Null: neither a line nor a circle.
FittedCurve plainCurveThrough(const std::vector<gp_Pnt>& points, double allowed = near)
{
    const bool isClosed = points.front().Distance(points.back()) < near;
    if (!isClosed && isLine(points, allowed)) {
        const gp_Vec whole(points.front(), points.back());
        return {new Geom_Line(points.front(), gp_Dir(whole)), {0, whole.Magnitude()}};
    }
    // Three of the points run as the circle's angles do.
    if (const Handle(Geom_Circle) circle = circleThrough(points, allowed); !circle.IsNull()) {
        const gp_Ax2 axes = circle->Position();
        const gp_Vec last(axes.Location(), points.back());
        const double angle =
            std::atan2(last.Dot(gp_Vec(axes.YDirection())), last.Dot(gp_Vec(axes.XDirection())));
        constexpr double turn = 2 * std::numbers::pi;
        // atan2 gives -pi to pi, but the arc runs on from 0: an end at -pi / 2 means three
        // quarters of a turn, 3 * pi / 2. A closed row ends where it began and would give no turn
        // at all.
        return {Handle(Geom_Curve)(circle), {0, isClosed ? turn : angle > 0 ? angle : angle + turn}};
    }
    return {};
}

FittedCurve ellipseThrough(const std::vector<gp_Pnt>& points, double allowed)
{
    std::vector<ZrGePoint3d> places;
    for (const gp_Pnt& point : points)
        places.emplace_back(point.X(), point.Y(), point.Z());
    const std::optional<ZrGeEllipArc3d> found = zr::ellipseThrough(places, allowed);
    if (!found)
        return {};
    const gp_Ax2 axes(pointOf(found->center()), directionOf(found->normal()),
                      directionOf(found->majorAxis()));
    return {new Geom_Ellipse(axes, found->majorRadius(), found->minorRadius()),
            {found->startAng(), found->endAng()}};
}

std::vector<gp_Pnt> pointsAlong(const TopoDS_Edge& edge)
{
    constexpr int steps = 24;
    // The edge's orientation plays no part here: the points follow the curve's own parameters.
    // Those who make a new edge of them have to put the orientation back.
    const BRepAdaptor_Curve curve(edge);
    const double first = curve.FirstParameter(), step = (curve.LastParameter() - first) / steps;
    std::vector<gp_Pnt> points;
    for (int i = 0; i <= steps; ++i)
        points.push_back(curve.Value(first + i * step));
    return points;
}

// On a bent face the kernel lets a cut leave its plane by a hair, which arcs that are made of it would do by
// far.
TopoDS_Edge laidInto(const Handle(Geom_Plane) & plane, const TopoDS_Edge& edge)
{
    if (BRep_Tool::Degenerated(edge))
        return edge;
    double from = 0, to = 0;
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, from, to);
    // The last argument keeps the parameters, so from and to still mark the ends on the projected
    // curve.
    const Handle(Geom_Curve) flat =
        GeomProjLib::ProjectOnPlane(curve, plane, plane->Pln().Axis().Direction(), true);
    TopoDS_Vertex first, last;
    TopExp::Vertices(edge, first, last);
    BRepBuilderAPI_MakeEdge maker(flat, first, last, from, to);
    // If the ends no longer meet the vertices, the maker gives up and the edge stays as it was.
    return maker.IsDone() ? TopoDS::Edge(maker.Edge().Oriented(edge.Orientation())) : edge;
}

// Null: it is one already, or can't be one.
TopoDS_Edge plainEdge(const TopoDS_Edge& edge)
{
    // The kernel lists its curve types from lines to parabolas before Bezier curves and splines,
    // so what comes before is plain already.
    if (BRep_Tool::Degenerated(edge) || BRepAdaptor_Curve(edge).GetType() < GeomAbs_BezierCurve)
        return {};
    constexpr double most = 1e-5, straight = 1e-6; // of its length: such an arc would be as wide as the globe
    const std::vector<gp_Pnt> points = pointsAlong(edge);
    // The edge's own tolerance is what may be lost, but a very loose edge must not pass for
    // whatever is roughly round.
    const double allowed = std::min(BRep_Tool::Tolerance(edge), most),
                 bend = straight * points.front().Distance(points.back());
    // Long edges that bow by less than a millionth of their length become lines, not arcs: at a
    // length of 1000 that is 0.001, which as an arc would have a radius of 125 million. For the
    // rest the narrower limit holds.
    FittedCurve plain = plainCurveThrough(points, isLine(points, bend) ? std::max(allowed, bend) : allowed);
    if (plain.curve.IsNull())
        plain = ellipseThrough(points, allowed);
    if (plain.curve.IsNull())
        return {};
    TopoDS_Vertex first, last;
    // Without regard to the orientation, first is the vertex where the parameters begin, as in the
    // sampled points.
    TopExp::Vertices(edge, first, last);
    BRepBuilderAPI_MakeEdge maker(plain.curve, first, last, plain.range.first, plain.range.last);
    return maker.IsDone() ? TopoDS::Edge(maker.Edge().Oriented(edge.Orientation())) : TopoDS_Edge();
}
} // namespace

TopoDS_Shape withPlainEdges(const TopoDS_Shape& section)
{
    const Handle(BRepTools_ReShape) changes = new BRepTools_ReShape;
    for (TopExp_Explorer edge(section, TopAbs_EDGE); edge.More(); edge.Next())
        if (const TopoDS_Edge plain = plainEdge(TopoDS::Edge(edge.Current())); !plain.IsNull())
            changes->Replace(edge.Current(), plain);
    return changes->Apply(section);
}

TopoDS_Shape withPlainEdges(const TopoDS_Shape& section, const gp_Pln& plane)
{
    const Handle(Geom_Plane) flat = new Geom_Plane(plane);
    const Handle(BRepTools_ReShape) changes = new BRepTools_ReShape;
    // This has to come before the fitting, which takes the plane of an arc from the points
    // themselves. Edges that come back as they were need no entry.
    for (TopExp_Explorer edge(section, TopAbs_EDGE); edge.More(); edge.Next())
        if (const TopoDS_Edge laid = laidInto(flat, TopoDS::Edge(edge.Current()));
            !laid.IsSame(edge.Current()))
            changes->Replace(edge.Current(), laid);
    return withPlainEdges(changes->Apply(section));
}

FittedCurve curveThrough(const std::vector<gp_Pnt>& points)
{
    if (const FittedCurve plain = plainCurveThrough(points); !plain.curve.IsNull())
        return plain;
    const bool isClosed = points.front().Distance(points.back()) < near;
    // A periodic spline closes by itself, so the repeated point is left out: 9 points with the
    // last on the first give 8. Two points in one place leave 1, which makes no curve.
    const int count = static_cast<int>(points.size()) - (isClosed ? 1 : 0);
    if (count < 2)
        throw Standard_DomainError("no curve");
    const Handle(TColgp_HArray1OfPnt) all = new TColgp_HArray1OfPnt(1, count);
    for (int i = 1; i <= count; ++i)
        all->SetValue(i, points[static_cast<std::size_t>(i - 1)]);
    GeomAPI_Interpolate maker(all, isClosed, near / 10);
    maker.Perform();
    if (!maker.IsDone())
        throw Standard_DomainError("no curve");
    const Handle(Geom_BSplineCurve) curve = maker.Curve();
    // The shape stays, but the spline gets a true beginning and end, which the range is read from.
    if (isClosed)
        curve->SetNotPeriodic();
    return {Handle(Geom_Curve)(curve), {curve->FirstParameter(), curve->LastParameter()}};
}

Handle(Geom2d_Curve)
    flatCurveThrough(const std::vector<gp_Pnt2d>& points, const std::vector<double>& parameters)
{
    const double range = parameters.back() - parameters.front();
    const gp_Vec2d way(points.front(), points.back());
    // True where the points lie on the straight way between the ends, and as far along it as their
    // parameters are within the range. The parameters must therefore span more than 0.
    const bool isEven = [&] {
        for (std::size_t i = 0; i < points.size(); ++i)
            if (points[i].Distance(
                    points.front().Translated(way * ((parameters[i] - parameters.front()) / range))) > near)
                return false;
        return true;
    }();
    // A line's parameter is its length, so it serves only at speed 1. Its origin is moved back to
    // parameter 0: for parameters 2 to 6 and points from (0, 0) to (4, 0) it is (-2, 0), and 2
    // falls on the first point.
    if (isEven && std::fabs(way.Magnitude() / range - 1) < 1e-9) // as fast as the edge
        return new Geom2d_Line(points.front().Translated(way * (-parameters.front() / range)), gp_Dir2d(way));
    // Straight at another speed, the two ends with their parameters are enough. The second entry
    // is then the last point, not the next one.
    const int count = isEven ? 2 : static_cast<int>(points.size());
    const Handle(TColgp_HArray1OfPnt2d) all = new TColgp_HArray1OfPnt2d(1, count);
    const Handle(TColStd_HArray1OfReal) times = new TColStd_HArray1OfReal(1, count);
    for (int i = 1; i <= count; ++i) {
        const std::size_t from = isEven && i == 2 ? points.size() - 1 : static_cast<std::size_t>(i - 1);
        all->SetValue(i, points[from]);
        times->SetValue(i, parameters[from]);
    }
    Geom2dAPI_Interpolate maker(all, times, false, near / 100);
    maker.Perform();
    if (!maker.IsDone())
        throw Standard_DomainError("no curve");
    return Handle(Geom2d_Curve)(maker.Curve());
}
} // namespace zr::kernel
