/*
 * Moves a sheet by giving its faces, edges and corners new geometry while their connections stay.
 * BRepTools_Modifier asks a StraightMove for each of these, and its constructor has worked the
 * corners and edges out beforehand: first a Side with the moved surface of each face, then corners
 * from the sides, then edges between the corners. Later calls look these up or express them in a
 * face's parameters. For a solid, the part, its moved copy and walls along its border are sewn
 * together. What can't be followed ends in a Standard_DomainError.
 */
#include "kernel/walls/straight_sheets.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <optional>
#include <vector>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepFill.hxx>
#include <BRepGProp_Face.hxx>
#include <BRepTools.hxx>
#include <BRepTools_Modification.hxx>
#include <BRepTools_Modifier.hxx>
#include <ElSLib.hxx>
#include <Geom2d_BSplineCurve.hxx>
#include <Geom2d_Line.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <GeomAPI.hxx>
#include <GeomLib_IsPlanarSurface.hxx>
#include <gp_Lin.hxx>
#include <ShapeFix_Face.hxx>
#include <Standard_DomainError.hxx>
#include <TColgp_Array1OfPnt2d.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Vertex.hxx>
#include <TopoDS_Wire.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_IndexedMapOfShape.hxx>

#include "kernel/edits/demanded_move.h"
#include "kernel/forms/form_exchange.h"
#include "kernel/forms/grid_spline.h"
#include "kernel/measures/measures.h"
#include "kernel/measures/probes.h"
#include "kernel/sheets/face_border.h"
#include "kernel/sheets/sheets.h"

namespace zr::kernel
{
namespace
{
// Serves for lengths, for angles in radians and for flatness alike, so a change shifts many tests
// at once.
constexpr double near = 1e-6;

[[noreturn]] void refuse()
{
    throw Standard_DomainError("not bent along straight lines");
}

// Maps count from 1 and vectors from 0, so key 1 is entry 0. FindIndex gives 0 for an unknown key,
// which has no entry: only ask for keys that are in the map.
std::size_t at(int number) // of the kernel's maps
{
    return static_cast<std::size_t>(number - 1);
}

// The points come by value because makePoles turns them into the poles in place. They count as
// spread evenly from first to last, so callers must sample at equal steps of the parameter.
Handle(Geom_BSplineCurve) lineThrough(TColgp_Array1OfPnt points, double first, double last)
{
    constexpr int degree = 5; // round edges stay within a millionth
    const SplineAxis axis(points.Length(), degree, first, last);
    axis.makePoles(points);
    return new Geom_BSplineCurve(points, axis.knots(), axis.repetitions(), degree);
}

// Null: the points aren't spread evenly on a circle about the same axis.
Handle(Geom_Curve) circleThrough(const TColgp_Array1OfPnt& points, const BRepAdaptor_Curve& before)
{
    if (before.GetType() != GeomAbs_Circle)
        return {};
    const gp_Ax2 place = before.Circle().Position();
    const gp_Vec axis = place.Direction(), out(place.Location(), points.First());
    // The centre slides along the old axis to the height of the first point, whose distance from
    // the axis becomes the radius. With the centre in the origin and the axis along z, a first
    // point (12, 0, 3) gives the centre (0, 0, 3) and the radius 12.
    const Handle(Geom_Curve) circle =
        new Geom_Circle(place.Translated(axis * out.Dot(axis)), out.Crossed(axis).Magnitude());
    // Lying on the circle isn't enough: the edge keeps its range of parameters, so each point must
    // also sit at the angle that it had.
    for (int i = points.Lower(); i <= points.Upper(); ++i) {
        const double share = double(i - points.Lower()) / (points.Length() - 1);
        if (circle->Value(std::lerp(before.FirstParameter(), before.LastParameter(), share))
                .Distance(points(i)) > near / 10)
            return {};
    }
    return circle;
}

// Null: the places aren't spread as evenly as the parameters.
Handle(Geom2d_Curve) straightThrough(const TColgp_Array1OfPnt& places, double first, double last)
{
    // A Geom2d_Line advances by one unit per parameter and the edge keeps its range, so only a
    // step of length 1 fits. From (2, 0) to (5, 0) over the range 2 to 5 the step is (1, 0), and
    // the line has its origin at (0, 0).
    const gp_XY from(places.First().X(), places.First().Y()), to(places.Last().X(), places.Last().Y()),
        step = (to - from) / (last - first);
    constexpr double exact = 1e-9;
    if (std::abs(step.Modulus() - 1) > exact)
        return {};
    const Handle(Geom2d_Curve) line = new Geom2d_Line(from - step * first, gp_Dir2d(step));
    for (int i = places.Lower(); i <= places.Upper(); ++i) {
        const double share = double(i - places.Lower()) / (places.Length() - 1);
        if (line->Value(std::lerp(first, last, share)).Distance(gp_Pnt2d(places(i).X(), places(i).Y())) >
            exact)
            return {};
    }
    return line;
}

// The same without heights.
Handle(Geom2d_Curve) flatOf(const Handle(Geom_BSplineCurve) & line)
{
    // Knots and multiplicities are kept, so each parameter still gives the same place.
    TColgp_Array1OfPnt2d poles(1, line->NbPoles());
    for (int i = 1; i <= poles.Length(); ++i)
        poles(i) = gp_Pnt2d(line->Pole(i).X(), line->Pole(i).Y());
    return new Geom2d_BSplineCurve(poles, line->Knots(), line->Multiplicities(), line->Degree());
}

// A flat face, or one that is bent about straight lines in one direction, at its place and where it is moved.
class Side
{
public:
    // Sorts the face into one of three kinds: flat, cylinder, or extrusion of a circle or an
    // ellipse; others are refused. Only a flat face gets m_plane, and by its presence the other
    // methods tell flat from bent.
    Side(const TopoDS_Face& face, double distance) : m_face(face)
    {
        const SkinPoint middle = middleOfFace(face);
        const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
        if (const GeomLib_IsPlanarSurface flat(surface, near); flat.IsPlanar()) {
            // A reversed face turns the normal of its surface round. The modified face keeps its
            // orientation, so the plane must have the unturned normal, or the face would look the
            // wrong way.
            m_plane = gp_Pln(gp_Ax3(middle.point.Translated(middle.normal * distance),
                                    gp_Dir(isReversed() ? -middle.normal : middle.normal),
                                    flat.Plan().XAxis().Direction()));
            m_moved = new Geom_Plane(*m_plane);
            return;
        }
        const BRepAdaptor_Surface known(face);
        if (known.GetType() == GeomAbs_Cylinder) {
            const gp_Cylinder round = known.Cylinder();
            m_ruling = round.Axis().Direction();
            const gp_Vec out(gp_Lin(round.Axis()).Location(), middle.point);
            // A normal that leads away from the axis makes the cylinder grow, one towards the axis
            // makes it shrink. With radius 5 and distance 2 that gives 7 or 3; with distance 5
            // towards the axis nothing is left, and it refuses.
            const double radius = round.Radius() + std::copysign(distance, distance * out.Dot(middle.normal));
            if (radius < near)
                refuse();
            m_moved = new Geom_CylindricalSurface(round.Position(), radius);
        } else if (known.GetType() == GeomAbs_SurfaceOfExtrusion && isEvenlyBent(known)) {
            m_ruling = known.Direction();
            m_moved = new Geom_SurfaceOfLinearExtrusion(movedProfile(distance), known.Direction());
        } else {
            refuse();
        }
    }

    const TopoDS_Face& face() const { return m_face; }
    const Handle(Geom_Surface) & moved() const { return m_moved; }
    const std::optional<gp_Pln>& plane() const { return m_plane; } // the moved one of a flat face
    const gp_Vec& ruling() const { return m_ruling; }

    // Heeds the orientation of the face, so it is the direction in which the sheet moves; the
    // normal in under comes from the bare surface.
    gp_Vec normalAt(const gp_Pnt2d& place) const
    {
        gp_Pnt point;
        gp_Vec normal;
        BRepGProp_Face(m_face).Normal(place.X(), place.Y(), point, normal);
        return normal.Normalized();
    }

    // The parameters on the moved bend, near to those that it had.
    gp_Pnt2d placeOf(const gp_Pnt& point, const gp_Pnt2d& before) const
    {
        constexpr double whole = 2 * std::numbers::pi;
        const GeomAdaptor_Surface moved(m_moved);
        double u = before.X(), v = 0;
        if (moved.GetType() == GeomAbs_Cylinder) {
            ElSLib::Parameters(moved.Cylinder(), point, u, v);
            // ElSLib gives an angle within one turn, but an edge may run past that. With 6.4
            // before and 0.2 found, one whole turn is added and 6.483 comes out; without it a
            // curve across the seam would jump.
            return {u + whole * std::round((before.X() - u) / whole), v};
        }
        gp_Pnt foot;
        gp_Vec along, ruling;
        // Each turn steps along the profile by what is missing in its direction. The part along
        // the ruling is taken out first, since height has no say in u.
        for (int turn = 0; turn < 20; ++turn) {
            m_moved->D1(u, 0, foot, along, ruling);
            const gp_Vec across = along - m_ruling * along.Dot(m_ruling);
            u += gp_Vec(foot, point).Dot(across) / across.SquareMagnitude();
            if (u < moved.FirstUParameter() - near || u > moved.LastUParameter() + near)
                refuse(); // farther beyond a crease nobody knows how it goes on
            // Takes back an overshoot within the tolerance, as the profile ends there.
            u = std::clamp(u, moved.FirstUParameter(), moved.LastUParameter());
        }
        // The ruling has length 1, so v is a length: the way from the profile to the point along
        // the ruling.
        return {u, gp_Vec(m_moved->Value(u, 0), point).Dot(m_ruling)};
    }

    struct Under { // a point: how far the moved face is from there, along its normal
        gp_Vec normal;
        double distance;
    };
    // The place before only matters on a bend, where it says near which parameters to look. If the
    // surface's normal points the other way, the distance changes its sign too, so both together
    // still demand the same step.
    Under under(const gp_Pnt& point, const gp_Pnt2d& before) const
    {
        gp_Pnt2d place;
        if (m_plane)
            ElSLib::Parameters(*m_plane, point, place.ChangeCoord().ChangeCoord(1),
                               place.ChangeCoord().ChangeCoord(2));
        else
            place = placeOf(point, before);
        gp_Pnt foot;
        gp_Vec u, v;
        m_moved->D1(place.X(), place.Y(), foot, u, v);
        const gp_Vec normal = u.Crossed(v).Normalized();
        return {normal, gp_Vec(point, foot).Dot(normal)};
    }

private:
    bool isReversed() const { return m_face.Orientation() == TopAbs_REVERSED; }

    // One spline through points doesn't follow another closely enough.
    static bool isEvenlyBent(const BRepAdaptor_Surface& surface)
    {
        const GeomAbs_CurveType kind = surface.BasisCurve()->GetType();
        return kind == GeomAbs_Circle || kind == GeomAbs_Ellipse;
    }

    // It goes on for a while as it bends at its ends: beyond a crease others meet it there.
    Handle(Geom_Curve) movedProfile(double distance) const
    {
        constexpr int count = 129;
        constexpr double beyond = 4; // times the distance
        double first = 0, last = 0, low = 0, high = 0;
        BRepTools::UVBounds(m_face, first, last, low, high);
        const Handle(Geom_Surface) surface = BRep_Tool::Surface(m_face);
        // Turns a length into parameters by the speed of the profile. On an arc of radius 10 one
        // radian is 10 long, so a distance of 2 adds 4 * 2 / 10 = 0.8 radians at each end.
        const auto reachAt = [&](double u) {
            return beyond * std::abs(distance) / surface->DN(u, 0, 1, 0).Magnitude();
        };
        const double from = first - reachAt(first), to = last + reachAt(last);
        TColgp_Array1OfPnt points(1, count);
        for (int i = 0; i < count; ++i) {
            // Within the face more is 0, and the point just moves along its normal. Beyond an end
            // the profile is continued from there by its first and second derivatives, and the
            // normal is taken from the continued tangent, so the moved profile has no kink at the
            // end.
            const double u = std::lerp(from, to, double(i) / (count - 1)),
                         inside = std::clamp(u, first, last), more = u - inside;
            gp_Pnt point;
            gp_Vec along, ruling, bend, none, twist;
            surface->D2(inside, 0, point, along, ruling, bend, none, twist);
            const gp_Vec out = (along + bend * more).Crossed(ruling).Normalized() * (isReversed() ? -1 : 1);
            points(i + 1) = point.Translated(along * more + bend * (more * more / 2) + out * distance);
        }
        // As the range is that of the samples, u means the same place on the moved surface as on
        // the old one, which gives placeOf its start.
        return lineThrough(points, from, to);
    }

    TopoDS_Face m_face;
    Handle(Geom_Surface) m_moved;
    std::optional<gp_Pln> m_plane;
    gp_Vec m_ruling; // none of a flat one
};

// Judged by the shape and not by the kind of curve, so a spline that runs straight counts too. A
// closed edge has no chord to compare with and counts as bent.
bool isStraight(const TopoDS_Edge& edge)
{
    const gp_Pnt from = BRep_Tool::Pnt(TopExp::FirstVertex(edge)),
                 to = BRep_Tool::Pnt(TopExp::LastVertex(edge));
    const gp_Vec whole(from, to);
    if (whole.Magnitude() < near)
        return false;
    const BRepAdaptor_Curve curve(edge);
    return std::ranges::all_of(std::array{0.25, 0.5, 0.75}, [&](double share) {
        const gp_Pnt place = curve.Value(std::lerp(curve.FirstParameter(), curve.LastParameter(), share));
        return gp_Vec(from, place).Crossed(whole.Normalized()).Magnitude() < near;
    });
}

// Everything stays beside what it was beside.
class StraightMove final : public BRepTools_Modification
{
public:
    // Of a part of the sheet; the rest only tells where its mitres are. Where a crease leaves the border
    // askew, its end can't be square to both sides: it may miss that by so much of the distance.
    StraightMove(const TopoDS_Shape& part, const TopoDS_Shape& sheet, double distance, double askew)
        : m_distance(distance), m_askew(askew)
    {
        for (const TopoDS_Face& face : facesOf(sheet))
            m_sides.emplace_back(face, distance);
        TopExp::MapShapesAndUniqueAncestors(sheet, TopAbs_EDGE, TopAbs_FACE, m_facesOfEdge);
        TopExp::MapShapesAndUniqueAncestors(sheet, TopAbs_VERTEX, TopAbs_FACE, m_facesOfCorner);
        TopExp::MapShapesAndUniqueAncestors(part, TopAbs_VERTEX, TopAbs_EDGE, m_edgesOfCorner);
        // Corners must be ready before the edges, because movedEdge starts and ends at them. Both
        // vectors follow the order of their map, by which they are looked up later.
        for (int corner = 1; corner <= m_edgesOfCorner.Extent(); ++corner)
            m_corners.push_back(movedCorner(TopoDS::Vertex(m_edgesOfCorner.FindKey(corner))));
        TopExp::MapShapes(part, TopAbs_EDGE, m_ownEdges);
        // Run forwards, so that the first point belongs to the first parameter, whichever way a
        // face uses the edge.
        for (int edge = 1; edge <= m_ownEdges.Extent(); ++edge)
            m_edges.push_back(movedEdge(TopoDS::Edge(m_ownEdges(edge).Oriented(TopAbs_FORWARD))));
    }

    bool NewSurface(const TopoDS_Face& face, Handle(Geom_Surface) & surface, TopLoc_Location& location,
                    double& tolerance, bool& turnsWires, bool& turnsFace) override
    {
        surface = sideOf(face).moved();
        // The moved surface was made from the face at its place; the old location on top would
        // shift it twice.
        location = TopLoc_Location();
        tolerance = near;
        turnsWires = turnsFace = false;
        return true;
    }
    bool NewCurve(const TopoDS_Edge& edge, Handle(Geom_Curve) & curve, TopLoc_Location& location,
                  double& tolerance) override
    {
        curve = movedOf(edge).line;
        location = TopLoc_Location();
        tolerance = 10 * near;
        return true;
    }
    bool NewPoint(const TopoDS_Vertex& corner, gp_Pnt& point, double& tolerance) override
    {
        point = moved(corner);
        tolerance = 10 * near;
        return true;
    }
    bool NewCurve2d(const TopoDS_Edge& edge, const TopoDS_Face& face, const TopoDS_Edge&, const TopoDS_Face&,
                    Handle(Geom2d_Curve) & curve, double& tolerance) override
    {
        const Side& side = sideOf(face);
        // The line in space is fixed already, so the one in the face's parameters is derived from
        // it and must reach each place at the same parameter.
        curve = side.plane() ? onPlane(*side.plane(), movedOf(edge)) : onBend(side, edge, movedOf(edge));
        tolerance = 10 * near;
        return true;
    }
    bool NewParameter(const TopoDS_Vertex& corner, const TopoDS_Edge& edge, double& place,
                      double& tolerance) override
    {
        place = BRep_Tool::Parameter(corner, edge);
        // A straight edge becomes a Geom_Line, which counts lengths from its first corner. An edge
        // that ran from 3 to 8 and is now 7 long gets 0 and 7; the old end nearer to the corner
        // decides which. Other edges keep their range.
        if (const MovedEdge& own = movedOf(edge); own.isStraight()) {
            double first = 0, last = 0;
            BRep_Tool::Range(edge, first, last);
            place = std::abs(place - first) < std::abs(place - last) ? 0 : own.length();
        }
        tolerance = 10 * near;
        return true;
    }
    GeomAbs_Shape Continuity(const TopoDS_Edge& edge, const TopoDS_Face& face, const TopoDS_Face& other,
                             const TopoDS_Edge&, const TopoDS_Face&, const TopoDS_Face&) override
    {
        return BRep_Tool::Continuity(edge, face, other);
    }

private:
    struct MovedEdge {
        Handle(Geom_Curve) line;
        std::vector<gp_Pnt> points = {}; // evenly by parameter; of a straight one both ends
        // Curved edges carry 65 points, so two are a sure mark of a straight one.
        bool isStraight() const { return points.size() == 2; }
        double length() const { return points.front().Distance(points.back()); }
    };

    bool isFree(const TopoDS_Edge& edge) const
    {
        const TopTools_ListOfShape& faces = m_facesOfEdge.FindFromKey(edge);
        // A face is listed once even if the edge lies in it twice, as the seam of a pipe does.
        // Without the second test such a seam would pass for a border.
        return faces.Extent() == 1 && !BRep_Tool::IsClosed(edge, TopoDS::Face(faces.First()));
    }

    const Side& sideOf(const TopoDS_Shape& face) const
    {
        // IsSame leaves orientation aside, as a face may turn up either way round. The face must
        // be one of the sheet, since a match is taken for granted.
        return *std::ranges::find_if(m_sides, [&](const Side& each) { return each.face().IsSame(face); });
    }
    const gp_Pnt& moved(const TopoDS_Vertex& corner) const
    {
        return m_corners[at(m_edgesOfCorner.FindIndex(corner))];
    }
    const MovedEdge& movedOf(const TopoDS_Edge& edge) const
    {
        return m_edges[at(m_ownEdges.FindIndex(edge))];
    }

    // Each face has gone on to its new place there.
    gp_Pnt movedCorner(const TopoDS_Vertex& corner) const
    {
        // Starts at the old corner and collects what is still missing: the way to each moved side
        // round it, and the way back to where its borders want it. After each step it measures
        // anew, as the normal of a bend changes with the place. Between two flat sides at a right
        // angle, moved by 2, the corner has to go 2 along both normals, so 2.83 in all.
        constexpr int most = 20;
        const gp_Pnt before = BRep_Tool::Pnt(corner);
        gp_Pnt now = before;
        for (int turn = 0; turn < most; ++turn) {
            DemandedMove move;
            for (const TopoDS_Shape& face : m_facesOfCorner.FindFromKey(corner)) {
                const Side::Under under =
                    sideOf(face).under(now, BRep_Tool::Parameters(corner, TopoDS::Face(face)));
                move.demand(under.normal, under.distance);
            }
            for (const TopoDS_Shape& each : m_edgesOfCorner.FindFromKey(corner))
                demandAlong(TopoDS::Edge(each), corner, now, move);
            const gp_Vec way = move.way();
            now.Translate(way);
            // Misses are judged only when the corner has come to rest; before that they include
            // what is still to go.
            if (way.Magnitude() > near / 100)
                continue;
            // The second limit grows with the distance: for a thickness of 2, an askew of 0.02
            // allows a miss of 0.04, and an askew of 1 allows 2.
            if (move.worstMiss(way, 1) > near ||
                move.worstMiss(way) > std::max(near, m_askew * std::abs(m_distance)))
                break;
            return now;
        }
        // Reached after too large a miss, and also if the corner hasn't come to rest within twenty
        // turns.
        refuse();
    }

    gp_Vec normalAtCorner(const TopoDS_Shape& face, const TopoDS_Vertex& corner) const
    {
        return sideOf(face).normalAt(BRep_Tool::Parameters(corner, TopoDS::Face(face)));
    }

    // Borders move square to the sheet, and so do lines in a bend.
    void demandAlong(const TopoDS_Edge& edge, const TopoDS_Vertex& corner, const gp_Pnt& now,
                     DemandedMove& move) const
    {
        const TopTools_ListOfShape& faces = m_facesOfEdge.FindFromKey(edge);
        const gp_Vec normal = normalAtCorner(faces.First(), corner);
        const bool isSmooth = std::ranges::all_of(faces, [&](const TopoDS_Shape& face) {
            return normalAtCorner(face, corner).Angle(normal) < near;
        });
        const bool isBent =
            std::ranges::any_of(faces, [&](const TopoDS_Shape& face) { return !sideOf(face).plane(); });
        // Folds and joints between flat sides demand nothing here. A smooth joint with a bend
        // needs it, because the sides on both sides of it share one normal and leave the corner
        // free to slip round the bend.
        if (!isFree(edge) && !(isSmooth && isBent))
            return;
        // The foot is the place on the old edge beside the corner as it is now, so a curved border
        // is followed while the corner slides along it. The corner is to stay in the plane through
        // the foot that lies across outwards.
        const FaceBorder::Place foot =
            FaceBorder(edge, TopoDS::Face(faces.First()))
                .at(shareBeside(edge, now, corner.IsSame(TopExp::FirstVertex(edge)) ? 0 : 1));
        move.demand(foot.outwards, gp_Vec(now, foot.point).Dot(foot.outwards), isFree(edge) ? ofBorder : 1);
    }

    // Lines go on beyond their ends.
    static double shareBeside(const TopoDS_Edge& edge, const gp_Pnt& place, double start)
    {
        const BRepAdaptor_Curve curve(edge);
        const double whole = curve.LastParameter() - curve.FirstParameter();
        double share = start;
        for (int turn = 0; turn < 20; ++turn) {
            gp_Pnt point;
            gp_Vec along;
            curve.D1(curve.FirstParameter() + share * whole, point, along);
            share += gp_Vec(point, place).Dot(along) / (along.SquareMagnitude() * whole);
        }
        return share;
    }

    MovedEdge movedEdge(const TopoDS_Edge& edge) const
    {
        constexpr int steps = 64;
        const TopoDS_Vertex from = TopExp::FirstVertex(edge), to = TopExp::LastVertex(edge);
        if (isStraight(edge)) {
            const gp_Vec whole(moved(from), moved(to));
            if (whole.Dot(gp_Vec(BRep_Tool::Pnt(from), BRep_Tool::Pnt(to))) <= 0)
                refuse(); // where it is thicker than a side is wide, that would turn over
            return {new Geom_Line(moved(from), gp_Dir(whole)), {moved(from), moved(to)}};
        }
        const BRepAdaptor_Curve curve(edge);
        const bool isRim = isFree(edge);
        // Mitres may lengthen or shorten a rim, and these tell by which share of it at either end.
        // Inner edges need none, as movedPoint follows the moved corners itself.
        const double atStart = isRim ? shareBeside(edge, moved(from), 0) : 0,
                     atEnd = isRim ? shareBeside(edge, moved(to), 1) - 1 : 0;
        // Away from its mitres a rim has no part in what they take or add, and lies square to the sheet.
        const double fading = std::clamp(0.5 / std::max(std::abs(atStart), std::abs(atEnd)), 1., 16.);
        MovedEdge made;
        TColgp_Array1OfPnt points(1, steps + 1);
        for (int i = 0; i <= steps; ++i) {
            // Each shift is full at its own end and fades towards the other. With atEnd 0.1 the
            // power is 0.5 / 0.1 = 5, so the middle gets 0.5 + 0.1 * 0.5^5 = 0.503. For shifts up
            // to half the edge this power keeps the slope of each at 0.5 or less, so the shares
            // don't run backwards.
            const double even = double(i) / steps,
                         share = even + atStart * std::pow(1 - even, fading) + atEnd * std::pow(even, fading);
            // The ends are the moved corners themselves, so that all edges of a corner meet in one
            // point.
            points(i + 1) = i == 0       ? moved(from)
                            : i == steps ? moved(to)
                            : isRim      ? movedRim(edge, share)
                                         : movedPoint(edge, share);
            made.points.push_back(points(i + 1));
            const auto at = [&](int step) {
                return curve.Value(
                    std::lerp(curve.FirstParameter(), curve.LastParameter(), double(step) / steps));
            };
            // Each piece must still run the way it did before; one that turns back would fold the
            // edge over itself.
            if (i > 0 && gp_Vec(points(i), points(i + 1)).Dot(gp_Vec(at(i - 1), at(i))) <= 0)
                refuse();
        }
        // Circle or spline, the line keeps the old range of parameters, on which NewParameter
        // relies for curved edges.
        made.line = circleThrough(points, curve);
        if (made.line.IsNull())
            made.line = lineThrough(points, curve.FirstParameter(), curve.LastParameter());
        return made;
    }

    gp_Pnt movedRim(const TopoDS_Edge& edge, double share) const
    {
        // Goes from the old surface along its normal and asks no neighbour. Near a mitre the share
        // may lie outside 0 to 1, where the edge's line on the face is simply followed further.
        const Side& side = sideOf(m_facesOfEdge.FindFromKey(edge).First());
        const gp_Pnt2d place = placeOn(side, edge, share);
        return BRep_Tool::Surface(side.face())
            ->Value(place.X(), place.Y())
            .Translated(side.normalAt(place) * m_distance);
    }

    // Of a curve, at that share of it. On a bend all of it follows where its ends go round, and then runs
    // along the bend's lines up to the face behind it.
    gp_Pnt movedPoint(const TopoDS_Edge& edge, double share) const
    {
        const TopTools_ListOfShape& faces = m_facesOfEdge.FindFromKey(edge);
        // Takes a bent face as side if there is one. If side is flat nevertheless, both faces are,
        // and two planes that share a curved edge are the same plane, so going square to either is
        // right.
        const bool startsFlat = sideOf(faces.First()).plane().has_value();
        const Side &side = sideOf(startsFlat ? faces.Last() : faces.First()),
                   &other = sideOf(startsFlat ? faces.First() : faces.Last());
        if (side.plane())
            return movedRim(edge, share);
        const gp_Pnt2d place = placeOn(side, edge, share);
        const gp_Pnt2d first = placeOn(side, edge, 0), last = placeOn(side, edge, 1);
        // The shifts of both ends, in the bend's parameters, are spread over the edge by share:
        // 0.2 at the end and none at the start make 0.1 in the middle. The result is a point on
        // the moved bend.
        const gp_XY atFirst = side.placeOf(moved(TopExp::FirstVertex(edge)), first).XY() - first.XY(),
                    atLast = side.placeOf(moved(TopExp::LastVertex(edge)), last).XY() - last.XY(),
                    now = place.XY() + atFirst * (1 - share) + atLast * share;
        gp_Pnt point = side.moved()->Value(now.X(), now.Y());
        for (int turn = 0; turn < 20; ++turn) {
            const Side::Under under = other.under(point, placeOn(other, edge, share));
            // Along its ruling a point stays on the moved bend, so only the other side is left to
            // reach. Each unit brings it nearer by ahead: with 1 to go and ahead 0.5 the step is
            // 2. A ruling that runs beside the other side gets no nearer, hence the refusal.
            const double ahead = side.ruling().Dot(under.normal);
            if (std::abs(ahead) < near)
                refuse();
            point.Translate(side.ruling() * (under.distance / ahead));
        }
        return point;
    }

    static gp_Pnt2d placeOn(const Side& side, const TopoDS_Edge& edge, double share) // before
    {
        double first = 0, last = 0;
        const Handle(Geom2d_Curve) line = BRep_Tool::CurveOnSurface(edge, side.face(), first, last);
        return line->Value(std::lerp(first, last, share));
    }

    static Handle(Geom2d_Curve) onPlane(const gp_Pln& plane, const MovedEdge& edge)
    {
        const auto flat = [&](const gp_Pnt& point) {
            double u = 0, v = 0;
            ElSLib::Parameters(plane, point, u, v);
            return gp_Pnt(u, v, 0);
        };
        if (edge.line->IsKind(STANDARD_TYPE(Geom_Circle)))
            return GeomAPI::To2d(edge.line, plane);
        // Copied because SetPole would otherwise change the edge's line in space as well. The cast
        // gives null for a Geom_Line, which becomes a line in the plane that counts lengths from
        // the same corner.
        const auto line = Handle(Geom_BSplineCurve)::DownCast(edge.line->Copy());
        if (line.IsNull()) {
            const gp_Pnt from = flat(edge.points.front()), to = flat(edge.points.back());
            return new Geom2d_Line(gp_Pnt2d(from.X(), from.Y()),
                                   gp_Dir2d(to.X() - from.X(), to.Y() - from.Y()));
        }
        // A spline follows its poles through such a change of coordinates, so converting them
        // converts the whole line and leaves its parameters alone.
        for (int i = 1; i <= line->NbPoles(); ++i)
            line->SetPole(i, flat(line->Pole(i)));
        return flatOf(line);
    }

    static Handle(Geom2d_Curve) onBend(const Side& side, const TopoDS_Edge& edge, const MovedEdge& own)
    {
        double first = 0, last = 0;
        const Handle(Geom2d_Curve) before = BRep_Tool::CurveOnSurface(edge, side.face(), first, last);
        const int steps = static_cast<int>(own.points.size()) - 1;
        TColgp_Array1OfPnt places(1, steps + 1);
        for (int i = 0; i <= steps; ++i) {
            // Looks near the place where the old edge had this point, so that placeOf finds the
            // right turn of a cylinder.
            const gp_Pnt2d place = side.placeOf(own.points[static_cast<std::size_t>(i)],
                                                before->Value(std::lerp(first, last, double(i) / steps)));
            places(i + 1) = gp_Pnt(place.X(), place.Y(), 0);
        }
        if (!own.isStraight()) {
            // A circle round a cylinder, for one, is straight in these parameters and can stay a
            // plain line; otherwise a spline goes through the places.
            const Handle(Geom2d_Curve) line = straightThrough(places, first, last);
            return line.IsNull() ? flatOf(lineThrough(places, first, last)) : line;
        }
        // A straight line on a bend has to be one of its rulings, with a single u. As v is a
        // length, the line then counts like the Geom_Line in space.
        if (std::abs(places(1).X() - places(2).X()) > near)
            refuse();
        return new Geom2d_Line(gp_Pnt2d(places(1).X(), places(1).Y()),
                               gp_Dir2d(0, places(2).Y() - places(1).Y()));
    }

    static constexpr double ofBorder = 1e-6; // weighs a demand that may have to yield

    const double m_distance, m_askew;
    std::vector<Side> m_sides;
    // Faces are gathered from the whole sheet, but the edges of a corner from the part. So a mitre
    // where the part ends still has two faces here and isn't free.
    TopTools_IndexedDataMapOfShapeListOfShape m_facesOfEdge, m_facesOfCorner, m_edgesOfCorner;
    TopTools_IndexedMapOfShape m_ownEdges;
    std::vector<gp_Pnt> m_corners; // moved
    std::vector<MovedEdge> m_edges;
};

// Between two closed lines in one plane. Null: they aren't.
TopoDS_Face flatRing(const TopoDS_Edge& edge, const TopoDS_Edge& other)
{
    // The lids show whether each line is closed and flat, and whether both lie in one plane; a
    // ring needs all of that.
    const std::array lines{TopoDS::Wire(BRepBuilderAPI_MakeWire(edge)),
                           TopoDS::Wire(BRepBuilderAPI_MakeWire(other))};
    std::array<TopoDS_Shape, 2> lids;
    for (std::size_t i = 0; i < lines.size(); ++i) {
        BRepBuilderAPI_MakeFace lid(lines[i], true);
        if (!BRep_Tool::IsClosed(lines[i]) || !lid.IsDone())
            return {};
        lids[i] = lid.Face();
    }
    if (!shareAPlane(lids[0], lids[1]))
        return {};
    // The larger lid gives the outline and the other line the hole. A hole must run against its
    // outline, which FixOrientation sees to.
    const std::size_t outer = skinOf(lids[0]) > skinOf(lids[1]) ? 0 : 1;
    BRepBuilderAPI_MakeFace ring(TopoDS::Face(lids[outer]));
    ring.Add(lines[1 - outer]);
    ShapeFix_Face sides(ring);
    sides.FixOrientation();
    return sides.Face();
}

// Tries a flat piece with four corners first, then a flat ring as at the end of a pipe, then a
// ruled face. Both edges must run the same way, as start is joined to start and end to end.
TopoDS_Face wallBetween(const TopoDS_Edge& edge, const TopoDS_Edge& other)
{
    if (isStraight(edge)) {
        const auto end = [](const TopoDS_Edge& own, bool isLast) {
            return BRep_Tool::Pnt(isLast ? TopExp::LastVertex(own) : TopExp::FirstVertex(own));
        };
        // The other edge is taken from its end to its start, or the outline would cross itself. If
        // the four corners aren't in one plane, no face is made and the code below takes over.
        BRepBuilderAPI_MakePolygon outline(end(edge, false), end(edge, true), end(other, true),
                                           end(other, false), true);
        if (BRepBuilderAPI_MakeFace flat(outline.Wire(), true); flat.IsDone())
            return flat;
    }
    if (const TopoDS_Face ring = flatRing(edge, other); !ring.IsNull())
        return ring;
    const TopoDS_Face wall = BRepFill::Face(edge, other);
    const GeomLib_IsPlanarSurface flat(BRep_Tool::Surface(wall), near);
    // BRepFill makes a ruled surface even of a flat wall. That one gets a true plane within the
    // same outline, or stays as it is if this fails.
    if (!flat.IsPlanar())
        return wall;
    BRepBuilderAPI_MakeFace same(flat.Plan(), BRepTools::OuterWire(wall));
    return same.IsDone() ? same.Face() : wall;
}
} // namespace

TopoDS_Shape moveStraightSides(const TopoDS_Shape& sheet, double distance)
{
    constexpr double askew = 1; // the kernel would round such corners, or let sides reach beyond each other
    // The modifier does all the work in its constructor, so a refusal comes from there, and it
    // holds the StraightMove by a handle that deletes it.
    return BRepTools_Modifier(sheet, new StraightMove(sheet, sheet, distance, askew)).ModifiedShape(sheet);
}

TopoDS_Shape thickenStraightPart(const TopoDS_Shape& part, const TopoDS_Shape& sheet, double thickness)
{
    constexpr double askew = 0.02; // others get a wall for each side, which ends square to that
    const BRepTools_Modifier other(part, new StraightMove(part, sheet, thickness, askew));
    const std::vector<TopoDS_Edge> border = freeEdgesOf(part);
    // A sheet that is closed all round, such as a box, would give two skins with no wall to join
    // them.
    if (border.empty())
        refuse();
    // As wide as the tolerance of 10 * near that StraightMove gives to edges and corners.
    BRepBuilderAPI_Sewing skin(1e-5);
    skin.Add(part);
    skin.Add(other.ModifiedShape(part));
    for (const TopoDS_Edge& edge : border) {
        // Turned forwards before its moved partner is fetched, so that both run the same way, as
        // wallBetween needs.
        const TopoDS_Edge own = TopoDS::Edge(edge.Oriented(TopAbs_FORWARD));
        skin.Add(wallBetween(own, TopoDS::Edge(other.ModifiedShape(own))));
    }
    skin.Perform();
    TopExp_Explorer shells(skin.SewedShape(), TopAbs_SHELL);
    // Exactly one shell may come out. None, or a second one, shows that the skins and walls
    // weren't joined into one.
    if (!shells.More())
        refuse();
    shells.Next();
    if (shells.More())
        refuse();
    return solidIn(skin.SewedShape());
}

TopoDS_Shape thickenStraightSides(const TopoDS_Shape& sheet, double thickness)
{
    return thickenStraightPart(sheet, sheet, thickness);
}
} // namespace zr::kernel
