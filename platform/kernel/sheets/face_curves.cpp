/*
 * Draws curves on the faces of a body: lines of one fixed surface parameter, curves through given
 * points, sections, crossings and projections. Edges that the modelling library makes pass through
 * addCurve, which turns them into the program's own curves. IsolineWalk instead takes its lines
 * straight from the surfaces and carries them from face to face, with the faces not yet visited as
 * its state. Projected pieces are joined into one lighter spline where they have too many points
 * but go on smoothly. When a section or an interpolation reports failure, the list comes back
 * empty.
 */
#include "kernel/sheets/face_curves.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAlgoAPI_Section.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepLib.hxx>
#include <BRepProj_Projection.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom2dAPI_Interpolate.hxx>
#include <gp_Pln.hxx>
#include <ShapeAnalysis_Curve.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <TColgp_HArray1OfPnt2d.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "geometry/nurbs.h"
#include "kernel/bodies/areas.h"
#include "kernel/facets/isolines.h"
#include "kernel/forms/fitted_curves.h"
#include "kernel/forms/forms.h"
#include "kernel/forms/points.h"

namespace zr::kernel
{
namespace
{
constexpr double tolerance = 1e-6;

// An edge without a curve in space adds nothing, nor does one that ownCurve gives no curve for.
void addCurve(const TopoDS_Edge& edge, FaceCurves& curves)
{
    double first = 0, last = 0;
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
    if (auto own = curve.IsNull() ? nullptr : ownCurve(curve, first, last))
        curves.push_back(std::move(own));
}

// The surface's parameters nearest to the point, U in X and V in Y. A point a little off the
// surface is projected onto it.
gp_Pnt2d placeOn(const TopoDS_Face& face, const gp_Pnt& point)
{
    ShapeAnalysis_Surface surface(BRep_Tool::Surface(face));
    return surface.ValueOfUV(point, tolerance);
}

// U means that U keeps its value, so the edge itself runs along V, and the other way round.
enum class Fixed { None, U, V };

// Which parameter of the face stays the same all along its edge.
Fixed fixedAlong(const TopoDS_Edge& edge, const TopoDS_Face& face)
{
    double first = 0, last = 0;
    const Handle(Geom2d_Curve) curve = BRep_Tool::CurveOnSurface(edge, face, first, last);
    // Without a curve in the face's parameters both start as false, the loop is skipped and the
    // answer is None.
    bool isUFixed = !curve.IsNull(), isVFixed = isUFixed;
    constexpr int samples = 4;
    const gp_Pnt2d start = curve.IsNull() ? gp_Pnt2d() : curve->Value(first);
    // The places at 1/4, 2/4, 3/4 and the end are held against the start. Where neither parameter
    // changes, the answer is U.
    for (int i = 1; i <= samples && !curve.IsNull(); ++i) {
        const gp_Pnt2d place = curve->Value(first + (last - first) * i / samples);
        isUFixed = isUFixed && std::abs(place.X() - start.X()) < tolerance;
        isVFixed = isVFixed && std::abs(place.Y() - start.Y()) < tolerance;
    }
    return isUFixed ? Fixed::U : isVFixed ? Fixed::V : Fixed::None;
}

// Follows one isoline over several faces. enter draws it on a face and tries both ends of each
// part, leave picks the edge it crosses there, and goOver finds an open face behind that edge and
// calls enter again.
class IsolineWalk
{
public:
    IsolineWalk(const TopoDS_Shape& body, const std::vector<int>& faces)
    {
        const std::vector<TopoDS_Face> all = facesOf(body);
        // The numbers count in the order of facesOf. One out of range throws, one given twice is
        // kept once.
        for (const int face : faces) // as the surface lies, as in the tables
            m_open.emplace(face,
                           TopoDS::Face(all.at(static_cast<std::size_t>(face)).Oriented(TopAbs_FORWARD)));
    }

    // Each face once: a ring of them ends where it began.
    void enter(int number, const gp_Pnt& point, bool isUFixed)
    {
        // Taken out before going on, so that the recursion can't come back to this face, while the
        // node keeps it alive. A number that is no longer open, or was never given, ends this
        // branch.
        const auto node = m_open.extract(number);
        if (node.empty())
            return;
        const TopoDS_Face& face = node.mapped();
        const gp_Pnt2d place = placeOn(face, point);
        const double at = isUFixed ? place.X() : place.Y();
        const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
        const Handle(Geom_Curve) line = isUFixed ? surface->UIso(at) : surface->VIso(at);
        // The line may come in several parts, and both ends of each are tried as ways out.
        for (const IsolinePart& part : isolineWithin(face, isUFixed, at)) {
            if (auto curve = ownCurve(line, part.from, part.to))
                curves.push_back(std::move(curve));
            for (const double end : {part.from, part.to})
                if (!m_open.empty())
                    leave(face, *line, end);
        }
    }

    FaceCurves curves;

private:
    // Over the edge that lies most squarely there.
    void leave(const TopoDS_Face& face, const Geom_Curve& line, double end)
    {
        gp_Pnt point;
        gp_Vec direction;
        line.D1(end, point, direction);
        TopoDS_Edge crossed;
        // The slant is the cosine between edge and line without its sign: 0 when square, 1 when
        // parallel. Starting from 2, an edge that is near enough is taken even at 1 if there is no
        // better one.
        double least = 2;
        for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next()) {
            // Has no curve in space to measure against.
            if (BRep_Tool::Degenerated(TopoDS::Edge(edge.Current())))
                continue;
            const BRepAdaptor_Curve curve(TopoDS::Edge(edge.Current()));
            gp_Pnt nearest;
            gp_Vec tangent;
            double param = 0;
            // Project returns the distance, so edges more than 1e-5 away from the end are passed
            // over.
            if (ShapeAnalysis_Curve().Project(curve, point, tolerance, nearest, param) > 10 * tolerance)
                continue;
            curve.D1(param, nearest, tangent);
            const double lengths = tangent.Magnitude() * direction.Magnitude();
            // A tangent without length gives no angle and counts as parallel, the worst choice.
            const double slant = lengths > 0 ? std::abs(tangent.Dot(direction)) / lengths : 1;
            if (slant < least) {
                least = slant;
                crossed = TopoDS::Edge(edge.Current());
            }
        }
        // An edge that is no isoline of this face, such as a slanting cut, ends the walk here.
        if (!crossed.IsNull() && fixedAlong(crossed, face) != Fixed::None)
            goOver(crossed, point);
    }

    void goOver(const TopoDS_Edge& edge, const gp_Pnt& point)
    {
        // IsSame ignores orientation, so the edge is found even if the neighbour runs along it the
        // other way. The return below is needed: enter takes faces out of m_open, and this loop
        // must not go on over it.
        for (const auto& [number, face] : m_open)
            for (TopExp_Explorer own(face, TopAbs_EDGE); own.More(); own.Next())
                if (own.Current().IsSame(edge)) {
                    const Fixed fixed = fixedAlong(TopoDS::Edge(own.Current()), face);
                    // The line crosses the edge, so it keeps the parameter that the edge changes:
                    // over an edge with V fixed it goes on with U fixed. This is asked of the next
                    // face, whose U and V may lie the other way.
                    return fixed == Fixed::None ? void() : enter(number, point, fixed == Fixed::V);
                }
    }

    // Faces not yet visited, by number.
    std::map<int, TopoDS_Face> m_open;
};
} // namespace

FaceCurves isolinesThrough(const TopoDS_Shape& body, int face, const ZrGePoint3d& point, bool isUFixed,
                           const std::vector<int>& onwards)
{
    // The walk draws only on faces it was given, so the first one has to be among them.
    std::vector<int> faces = onwards;
    faces.push_back(face);
    IsolineWalk walk(body, faces);
    walk.enter(face, pointOf(point), isUFixed);
    // A member is copied on return unless it is moved.
    return std::move(walk.curves);
}

// The points become places in the surface's parameters and a spline runs through those, so the
// curve lies on the surface between the points too.
FaceCurves curveOnFace(const TopoDS_Shape& body, int number, const std::vector<ZrGePoint3d>& points)
{
    const TopoDS_Face face = facesOf(body).at(static_cast<std::size_t>(number));
    const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
    // 0 stands for a direction that doesn't repeat.
    const double turns[2] = {surface->IsUPeriodic() ? surface->UPeriod() : 0,
                             surface->IsVPeriodic() ? surface->VPeriod() : 0};
    const Handle(TColgp_HArray1OfPnt2d) places =
        new TColgp_HArray1OfPnt2d(1, static_cast<int>(points.size()));
    for (int i = 1; i <= places->Length(); ++i) {
        const ZrGePoint3d& point = points[static_cast<std::size_t>(i) - 1];
        // In a periodic direction a place is moved by whole periods until it is within half a
        // period of the one before. With a period of 6.28, 0.1 after 6.2 gives round(-6.1 / 6.28)
        // = -1 and becomes 6.38, so the curve doesn't run back round the whole surface.
        gp_Pnt2d place = placeOn(face, pointOf(point));
        // The short way round.
        for (int axis = 1; i > 1 && axis <= 2; ++axis)
            if (const double turn = turns[axis - 1]; turn > 0)
                place.SetCoord(
                    axis,
                    place.Coord(axis) -
                        turn * std::round((place.Coord(axis) - places->Value(i - 1).Coord(axis)) / turn));
        places->SetValue(i, place);
    }
    Geom2dAPI_Interpolate through(places, false, 1e-9);
    through.Perform();
    FaceCurves curves;
    if (through.IsDone()) {
        const TopoDS_Edge edge = BRepBuilderAPI_MakeEdge(through.Curve(), surface);
        // The edge was made from a curve in the parameters alone. Without this addCurve would find
        // no curve in space and drop it.
        BRepLib::BuildCurve3d(edge);
        addCurve(edge, curves);
    }
    return curves;
}

// Where a face stands along the direction, a single point of the curve draws a line on it.
static bool runsAlong(const ZrGeCurve3d& curve, const ZrGeVector3d& direction)
{
    ZrGeLine3d line;
    return curve.isLinear(line) && line.direction().isParallelTo(direction);
}

// Takes a section that isn't built yet, since Approximation has to be set before Build.
static FaceCurves linesOf(BRepAlgoAPI_Section section)
{
    section.Approximation(true);
    section.Build();
    FaceCurves curves;
    if (!section.IsDone())
        return curves;
    for (TopExp_Explorer edge(withPlainEdges(section.Shape()), TopAbs_EDGE); edge.More(); edge.Next())
        addCurve(TopoDS::Edge(edge.Current()), curves);
    return curves;
}

FaceCurves sectionLines(const TopoDS_Shape& sheet, const ZrGePlane& plane)
{
    const gp_Pln flat(pointOf(plane.pointOnPlane()), directionOf(plane.normal()));
    return linesOf(BRepAlgoAPI_Section(sheet, flat, false));
}

FaceCurves crossings(const TopoDS_Shape& sheet, const TopoDS_Shape& other)
{
    return linesOf(BRepAlgoAPI_Section(sheet, other, false));
}

static bool haveMorePointsThanNeeded(const FaceCurves& pieces)
{
    constexpr std::size_t enough = 1000;
    std::size_t points = 0;
    // Only splines count, lines and arcs add nothing.
    for (const auto& piece : pieces)
        if (const auto* const spline = dynamic_cast<const ZrGeNurbCurve3d*>(piece.get()))
            points += spline->points().size();
    return points > enough;
}

// The pieces have to come in order and run the same way, as each end is held against the next
// start. The direction may turn by 0.05 there, nearly 3 degrees. A single piece passes.
static bool goOnSmoothly(const FaceCurves& pieces)
{
    constexpr double gap = 1e-4, bend = 0.05; // radians
    for (std::size_t i = 1; i < pieces.size(); ++i) {
        const ZrGeCurve3d &before = *pieces[i - 1], &next = *pieces[i];
        if (before.endPoint().distanceTo(next.startPoint()) > gap ||
            before.derivative(before.interval().upperBound(), 1)
                    .angleTo(next.derivative(next.interval().lowerBound(), 1)) > bend)
            return false;
    }
    return true;
}

// Along a seam of the body a curve falls on either side in turn: in many pieces with a thousand points each.
static FaceCurves madeOne(FaceCurves pieces)
{
    constexpr int count = 400;
    double length = 0;
    for (const auto& piece : pieces)
        length += piece->length();
    // Points are shared out by length: a piece of 3 in a total of 10 gets 1 + 120 steps. A piece's
    // own end is left out, as the next one starts there.
    std::vector<ZrGePoint3d> points;
    for (const auto& piece : pieces) {
        const ZrGeInterval range = piece->interval();
        const int steps = 1 + static_cast<int>(piece->length() / length * count);
        for (int i = 0; i < steps; ++i) {
            const ZrGePoint3d point = piece->evalPoint(range.lowerBound() + range.length() * i / steps);
            // Keeps points from crowding where pieces meet: with a total length of 8, those nearer
            // than 0.005 to the last one are dropped.
            if (points.empty() || point.distanceTo(points.back()) > length / count / 4)
                points.push_back(point);
        }
    }
    points.push_back(pieces.back()->endPoint());
    auto whole = std::make_unique<ZrGeNurbCurve3d>();
    // If the interpolation fails, the pieces go back as they came.
    if (whole->interpolate(points, SplineParameters::Chord)) {
        pieces.clear();
        pieces.push_back(std::move(whole));
    }
    return pieces;
}

static std::vector<TopoDS_Edge> edgesIn(const TopoDS_Shape& line)
{
    std::vector<TopoDS_Edge> edges;
    for (TopExp_Explorer each(line, TopAbs_EDGE); each.More(); each.Next())
        edges.push_back(TopoDS::Edge(each.Current()));
    return edges;
}

// Over uneven ground a piece that happens to be plain stays as it is, so that it goes on meeting the next
// one.
static std::vector<TopoDS_Edge> edgesAlong(const TopoDS_Shape& line)
{
    const std::vector<TopoDS_Edge> plain = edgesIn(withPlainEdges(line));
    // The types up to the ellipse are line, circle and ellipse.
    const bool isFlat = std::ranges::all_of(
        plain, [](const TopoDS_Edge& edge) { return BRepAdaptor_Curve(edge).GetType() <= GeomAbs_Ellipse; });
    return isFlat ? plain : edgesIn(line);
}

FaceCurves projectOn(const TopoDS_Shape& body, const Curves& given, const ZrGeVector3d& direction)
{
    FaceCurves curves;
    // Each given edge is handled by itself, so pieces of two edges are not joined. Where one edge
    // falls on places that lie apart, goOnSmoothly sees the gap and the pieces stay as they are.
    for (const TopoDS_Edge& edge : edgesOf(given)) {
        BRepProj_Projection projection(edge, body, directionOf(direction));
        FaceCurves pieces;
        for (; projection.IsDone() && projection.More(); projection.Next())
            for (const TopoDS_Edge& each : edgesAlong(projection.Current()))
                addCurve(each, pieces);
        if (haveMorePointsThanNeeded(pieces) && goOnSmoothly(pieces))
            pieces = madeOne(std::move(pieces));
        std::ranges::move(pieces, std::back_inserter(curves));
    }
    std::erase_if(curves, [&](const auto& curve) { return runsAlong(*curve, direction); });
    return curves;
}

} // namespace zr::kernel
