/*
 * Sweeps areas, lines and circles along a path, lofts skins through sections, and parts a shape by
 * curves. For a sweep the path becomes one wire measured by its length, and the section is set at
 * its start where the wishes ask for it. The kernel's own pipe is tried first where nothing
 * twists, grows or tapers; otherwise, or when its result fails the checks, sections are computed
 * at stations along the path and skins are laid through them. The stations are found by walking
 * along the path with a frame that is carried on from place to place, so they have to be asked for
 * in order. Closed paths need extra work, because the last section must meet the first.
 */
#include "kernel/sweeps.h"

#include <algorithm>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_CompCurve.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_Splitter.hxx>
#include <BRepBuilderAPI_GTransform.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepGProp.hxx>
#include <BRepOffsetAPI_MakeOffset.hxx>
#include <BRepOffsetAPI_MakePipeShell.hxx>
#include <BRepOffsetAPI_ThruSections.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepTools.hxx>
#include <BRepTools_WireExplorer.hxx>
#include <cmath>
#include <GC_MakeArcOfCircle.hxx>
#include <GC_MakeSegment.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <GeomConvert.hxx>
#include <gp.hxx>
#include <gp_Ax3.hxx>
#include <gp_GTrsf.hxx>
#include <gp_Lin.hxx>
#include <gp_Pln.hxx>
#include <GProp_GProps.hxx>
#include <numbers>
#include <optional>
#include <Precision.hxx>
#include <Standard_DomainError.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Shell.hxx>
#include <TopTools_ListOfShape.hxx>

#include "geometry/curves3d.h"
#include "kernel/areas.h"
#include "kernel/booleans.h"
#include "kernel/checks.h"
#include "kernel/guarded.h"
#include "kernel/lofts.h"
#include "kernel/points.h"
#include "kernel/skins.h"

namespace zr::kernel
{
// All edges must join into a single wire. Several wires, or none, make it throw.
static TopoDS_Wire onlyWire(const std::vector<TopoDS_Edge>& edges)
{
    const std::vector<TopoDS_Wire> wires = wiresOf(edges);
    if (wires.size() != 1)
        throw Standard_DomainError("the path has gaps");
    return wires.front();
}

TopoDS_Wire wireOf(const Curves& curves)
{
    return onlyWire(edgesOf(curves));
}

namespace
{
// --- The path ---

// Null: this piece of a spline, which has no knot within, is neither a line nor an arc.
Handle(Geom_TrimmedCurve) plainForm(const Geom_BSplineCurve& spline, double from, double to)
{
    constexpr int samples = 8;
    constexpr double near = 1e-8;
    const gp_Pnt start = spline.Value(from), end = spline.Value(to);
    // A piece that comes back to its start, such as a full circle, gives neither a segment nor an
    // arc through three points, and stays a spline.
    if (start.Distance(end) < near)
        return nullptr;
    const gp_Pnt middle = spline.Value((from + to) / 2);
    // Through three points in one line, but for the last digits, the kernel fails to lay a circle.
    const bool isStraight = gp_Lin(start, gp_Dir(gp_Vec(start, end))).Distance(middle) < near;
    const Handle(Geom_TrimmedCurve) plain =
        isStraight ? GC_MakeSegment(start, end).Value() : GC_MakeArcOfCircle(start, middle, end).Value();
    // Three points fix the line or arc, so these samples prove that the rest of the piece follows
    // it. Both ends lie on it by construction and are left out.
    for (int i = 1; i < samples; ++i) {
        const gp_Pnt place = spline.Value(from + (to - from) * i / samples);
        // No foot means that the place has no perpendicular onto the trimmed curve, which counts
        // as being off it.
        if (GeomAPI_ProjectPointOnCurve foot(place, plain);
            foot.NbPoints() == 0 || foot.LowerDistance() > near)
            return nullptr;
    }
    return plain;
}

// Lines and arcs that were joined to a spline, such as the middle of a pipe, lead to cylinders and bends:
// walls and roundings need these.
std::vector<TopoDS_Edge> plainPieces(const TopoDS_Edge& edge)
{
    double first = 0, last = 0;
    const auto spline = Handle(Geom_BSplineCurve)::DownCast(BRep_Tool::Curve(edge, first, last));
    if (spline.IsNull())
        return {edge};
    std::vector<TopoDS_Edge> pieces;
    // The parameter up to which the edge has been replaced. With knots 0, 1, 2, 3 and an arc only
    // from 1 to 2, the result is the spline from 0 to 1, the arc, and the spline from 2 to 3.
    // Neighbouring pieces that aren't plain stay together in one edge.
    double done = first;
    const auto addUntil = [&](double end) {
        // Two plain pieces in a row leave nothing between them, and an edge without length can't
        // be made.
        if (end - done > Precision::PConfusion())
            pieces.push_back(BRepBuilderAPI_MakeEdge(spline, done, end).Edge());
    };
    for (int knot = 1; knot < spline->NbKnots(); ++knot) {
        const double from = spline->Knot(knot), to = spline->Knot(knot + 1);
        // A knot span that the edge covers only in part is left as spline.
        const Handle(Geom_TrimmedCurve) plain =
            from >= first && to <= last ? plainForm(*spline, from, to) : nullptr;
        if (plain.IsNull())
            continue;
        addUntil(from);
        pieces.push_back(BRepBuilderAPI_MakeEdge(plain).Edge());
        done = to;
    }
    addUntil(last);
    return pieces;
}

// Each edge is broken up by itself, and the pieces must still join into one wire.
TopoDS_Wire pathOf(const Curves& curves)
{
    std::vector<TopoDS_Edge> pieces;
    for (const TopoDS_Edge& edge : edgesOf(curves))
        std::ranges::copy(plainPieces(edge), std::back_inserter(pieces));
    return onlyWire(pieces);
}

TopoDS_Shape transformed(const TopoDS_Shape& shape, const gp_Trsf& move)
{
    // The last argument copies the geometry, so the shape that was handed in keeps its own.
    return BRepBuilderAPI_Transform(shape, move, true).Shape();
}

// By how little it turns in its plane for a side to stand square to the path, or to run along it. Where the
// path runs along an axis of the plane, all stays as it was drawn: a square on its corner, too.
double turnOf(const TopoDS_Shape& body, const gp_Vec& normal, const gp_Vec& along)
{
    constexpr double square = 1e-9;
    const auto turnFrom = [&](const gp_Vec& side) {
        // Folded to between -45 and 45 degrees, as any of four quarter turns will do: a side at
        // 100 degrees needs 10, one at 50 needs -40.
        return std::remainder(side.AngleWithRef(along, normal), std::numbers::pi / 2);
    };
    double least = turnFrom(gp_Ax3(gp_Pnt(), gp_Dir(normal)).XDirection());
    // Decided before the sides are looked at, so that a square drawn on its corner isn't turned.
    if (std::abs(least) < square)
        return 0;
    bool hasSide = false; // ellipses go by the axes
    for (TopExp_Explorer edge(body, TopAbs_EDGE); edge.More(); edge.Next()) {
        const BRepAdaptor_Curve line(TopoDS::Edge(edge.Current()));
        if (line.GetType() != GeomAbs_Line)
            continue;
        const double turn =
            turnFrom(gp_Vec(line.Value(line.FirstParameter()), line.Value(line.LastParameter())));
        // The first straight side replaces the value of the axis even where that was smaller; from
        // then on the smallest turn wins.
        if (!hasSide || std::abs(turn) < std::abs(least))
            least = turn;
        hasSide = true;
    }
    return least;
}

// Compared with the upward part of a direction divided by its length, which is the sine of the
// slope.
constexpr double steepestUpright = 0.7071; // 45 degrees: steeper paths have no upright

// Square to the path's beginning, with the base on the path.
gp_Trsf placing(const TopoDS_Shape& body, gp_Vec normal, const gp_Pnt& base,
                const BRepAdaptor_CompCurve& path)
{
    gp_Pnt start;
    gp_Vec along;
    path.D1(path.FirstParameter(), start, along);
    // The section may face either way. Reversing its normal keeps the tilt below to 90 degrees at
    // most.
    if (normal.Dot(along) < 0)
        normal.Reverse();
    gp_Trsf move;
    if (const double angle = normal.Angle(along); angle > 1e-9) {
        gp_Vec axis = normal.Crossed(along);
        // So short a product gives no usable axis. Any direction square to the normal serves then.
        if (axis.Magnitude() < 1e-9)
            axis = gp_Ax3(base, gp_Dir(normal)).XDirection();
        move.SetRotation(gp_Ax1(base, gp_Dir(axis)), angle);
        // Drawn flat beside a path that runs askew, it stands upright all the same. So it does where that
        // climbs from the ground on which it was drawn.
        const double rise = std::abs(normal.Dot(along)) / (normal.Magnitude() * along.Magnitude());
        const bool isOnGround = normal.IsParallel(gp::DZ(), 1e-6);
        if (rise < (isOnGround ? steepestUpright : 1e-6)) {
            // The part of the path's direction that lies in the section's plane. It is what the
            // sides are lined up with.
            const gp_Vec flat = along - normal * (normal.Dot(along) / normal.SquareMagnitude());
            gp_Trsf turn;
            turn.SetRotation(gp_Ax1(base, gp_Dir(normal)), turnOf(body, normal, flat));
            // The right-hand one acts first: the section turns in its own plane and is tilted onto
            // the path afterwards.
            move = move * turn;
        }
    }
    gp_Trsf shift;
    shift.SetTranslation(base, start);
    // Both rotations leave the base where it is, so the shift takes exactly that point to the
    // start of the path.
    return shift * move;
}

TopoDS_Shape placed(const Shape& area, const BRepAdaptor_CompCurve& path, const SweepWishes& wishes)
{
    constexpr double flat = 1e-6;
    const TopoDS_Shape body = bodyOf(area);
    const AreaProperties properties = areaOf(body);
    const gp_Vec normal = vectorOf(properties.normal);
    if (wishes.aligns) {
        const gp_Pnt base = pointOf(wishes.base ? *wishes.base : properties.centroid);
        // Another body may decide the turn, so that a section can be turned just as that one is.
        const TopoDS_Shape turning = wishes.turnsWith ? bodyOf(*wishes.turnsWith) : body;
        return transformed(body, placing(turning, normal, base, path));
    }
    gp_Pnt start;
    gp_Vec along;
    path.D1(path.FirstParameter(), start, along);
    // Without aligning, the area stays where it was drawn. A path that starts within its plane
    // would sweep no volume.
    if (std::abs(normal.Dot(along)) < flat * along.Magnitude())
        throw Refusal(Zorv::eNothingThere);
    return body;
}

// --- Sections that turn and grow along the path ---

struct Course { // at a place of the path; at a corner both directions
    gp_Pnt point;
    gp_Vec before, after;

    // At a corner the curve has one derivative only, so the directions are read a little before
    // and a little behind. At the ends both places are held within the path and nearly coincide,
    // so an end isn't taken for a corner.
    Course(const BRepAdaptor_CompCurve& path, double at)
    {
        constexpr double beside = 1e-6;
        gp_Pnt other;
        path.D1(std::max(at - beside, path.FirstParameter()), other, before);
        path.D1(std::min(at + beside, path.LastParameter()), other, after);
        point = path.Value(at);
    }
    double bend() const // 0 where it goes on smoothly
    {
        // In radians, a little more than half a degree. Smaller kinks are treated as smooth.
        constexpr double least = 0.01;
        const double angle = before.Angle(after);
        return angle > least ? angle : 0;
    }
    bool isSeenFromAbove() const // else it only climbs otherwise from there on
    {
        constexpr double least = 0.01;
        const double turn = std::atan2(after.Y(), after.X()) - std::atan2(before.Y(), before.X());
        // The remainder takes out the jump at half a turn: headings of 179 and -179 degrees differ
        // by 358, but count as 2.
        return std::fabs(std::remainder(turn, 2 * std::numbers::pi)) > least;
    }
};

// Ends and corners of the path.
std::vector<double> cornersOf(const BRepAdaptor_CompCurve& path)
{
    // Pieces may also end where the direction goes on unchanged, so the bend is asked at every
    // inner end. The ends of the path are added without asking.
    const int pieces = path.NbIntervals(GeomAbs_C1);
    TColStd_Array1OfReal ends(1, pieces + 1);
    path.Intervals(ends, GeomAbs_C1);
    std::vector<double> corners{ends(1)};
    for (int i = 2; i <= pieces; ++i)
        if (Course(path, ends(i)).bend() > 0)
            corners.push_back(ends(i));
    corners.push_back(ends(pieces + 1));
    return corners;
}

// Tracks, gutters and handrails keep level where they climb and turn: a frame that only follows the path
// would lean over after some bends. Flat paths have a plane of their own, and steep ones no upright. Nor can
// it stay level round a corner, but where only the slope changes, as between a flight and a landing.
bool keepsUpright(const BRepAdaptor_CompCurve& path)
{
    constexpr int samples = 64;
    constexpr double flat = 1e-4; // of the path's length
    const std::vector<double> corners = cornersOf(path);
    // Starts and stops one short of the ends, since the list holds the path's beginning and end
    // besides its corners.
    for (std::size_t i = 1; i + 1 < corners.size(); ++i)
        if (Course(path, corners[i]).isSeenFromAbove())
            return false;
    const gp_Pnt start = path.Value(path.FirstParameter());
    gp_Vec normal, first;
    // The plane of the path is laid through its start, by the first direction that differs clearly
    // from the one there (a sine above 0.1). A path that hardly bends gives no such plane, stays
    // flat here, and the function returns false.
    bool isFlat = true;
    for (int i = 0; i <= samples; ++i) {
        gp_Pnt point;
        gp_Vec along;
        path.D1(std::lerp(path.FirstParameter(), path.LastParameter(), double(i) / samples), point, along);
        if (std::abs(along.Z()) > steepestUpright * along.Magnitude())
            return false;
        along.Normalize();
        if (i == 0)
            first = along;
        else if (const gp_Vec across = first.Crossed(along);
                 normal.Magnitude() == 0 && across.Magnitude() > 0.1)
            normal = across.Normalized();
    }
    for (int i = 0; i <= samples && isFlat && normal.Magnitude() > 0; ++i) {
        const gp_Vec way(
            start, path.Value(std::lerp(path.FirstParameter(), path.LastParameter(), double(i) / samples)));
        // Measured against the length: a path of 10000 may leave its plane by 1 and still counts
        // as flat.
        isFlat = std::abs(way.Dot(normal)) <= flat * (path.LastParameter() - path.FirstParameter());
    }
    return !isFlat;
}

// Circles around the path look the same however the frame turns about it, so such a section needs
// no guide to stay upright.
bool isRoundAbout(const gp_Pnt& place, const TopoDS_Wire& section)
{
    constexpr double near = 1e-6;
    const auto isAround = [&](const TopoDS_Shape& edge) {
        const BRepAdaptor_Curve line(TopoDS::Edge(edge));
        return line.GetType() == GeomAbs_Circle && line.Circle().Location().Distance(place) < near;
    };
    for (TopExp_Explorer edge(section, TopAbs_EDGE); edge.More(); edge.Next())
        if (!isAround(edge.Current()))
            return false;
    return true;
}

bool hasSeveralPieces(const TopoDS_Wire& path)
{
    TopExp_Explorer edge(path, TopAbs_EDGE);
    edge.Next();
    return edge.More();
}

// Makes the kernel's pipe, in one of three ways: banking with the bends, upright by a wall, or by
// the kernel's default frame. It throws rather than return a doubtful result; bodyAlong then goes
// on with turningBody.
TopoDS_Shape straightBody(const TopoDS_Wire& path, const BRepAdaptor_CompCurve& curve,
                          const TopoDS_Wire& section, const SweepWishes& wishes, bool isSolid)
{
    BRepOffsetAPI_MakePipeShell pipe(path);
    if (wishes.banks) {
        pipe.SetMode(true); // as the path bends in space
    } else if (!isRoundAbout(curve.Value(curve.FirstParameter()), section) && keepsUpright(curve)) {
        if (hasSeveralPieces(path)) // beyond the first one the kernel leaves the path
            throw Standard_DomainError("no exact way");
        // Any height would do for the wall's direction; the path's length keeps it in proportion.
        // Its normal is level, and that holds the section upright.
        const gp_Vec up(0, 0, curve.LastParameter() - curve.FirstParameter());
        pipe.SetMode(BRepPrimAPI_MakePrism(path, up).Shape()); // square to a wall on the path
    }
    pipe.SetTransitionMode(BRepBuilderAPI_RightCorner);
    pipe.Add(section);
    pipe.Build();
    // A solid is asked for only after the pipe is done, and fails where the skin can't be closed.
    if (!pipe.IsDone() || (isSolid && !pipe.MakeSolid()))
        throw Standard_DomainError("no result");
    return pipe.Shape();
}

// Along its way until it lies in the plane that halves the corner: there both sides meet.
gp_GTrsf mitreAt(const Course& corner)
{
    const gp_XYZ way = corner.before.Normalized().XYZ(),
                 normal = (corner.before.Normalized() + corner.after.Normalized()).XYZ();
    // Equals 1 plus the cosine of the bend, so it shrinks to 0 as the path turns right back, and
    // the projection needs it above 0.
    const double share = way.Dot(normal);
    gp_Mat project;
    for (int row = 1; row <= 3; ++row)
        for (int column = 1; column <= 3; ++column)
            project.SetValue(row, column,
                             (row == column ? 1 : 0) - way.Coord(row) * normal.Coord(column) / share);
    const gp_XYZ at = corner.point.XYZ();
    // The translation is chosen so that the corner itself stays in place.
    return gp_GTrsf(project, at - project * at);
}

TopoDS_Wire narrowed(const TopoDS_Wire& section, double distance)
{
    // Besides saving work, this keeps the very edges of the section, with their order and start,
    // which an offset doesn't.
    if (distance == 0)
        return section;
    BRepOffsetAPI_MakeOffset offset(section, GeomAbs_Intersection);
    // Negative is inwards, so a distance below 0 makes the section wider.
    offset.Perform(-distance);
    const TopoDS_Shape result = offset.IsDone() ? offset.Shape() : TopoDS_Shape();
    // An outline that falls apart as it narrows comes back as several wires in a compound, and one
    // that vanishes comes back null.
    if (result.IsNull() || result.ShapeType() != TopAbs_WIRE)
        throw Refusal(Zorv::eNoRadiusLeft);
    return TopoDS::Wire(result);
}

// Where a section comes to lie, and how much narrower it is then.
struct Station {
    // Left as it is made, this is the identity: such a station is the first section itself.
    gp_GTrsf place;
    double inwards = 0;
};

// Walks along the path and tells where the section lies at each place. The frame and the length
// covered are carried from one call of at() to the next, so places must ascend. A copy walks on by
// itself from the same state. Path and wishes are held by reference and must outlive it.
class TurningSections
{
public:
    TurningSections(const BRepAdaptor_CompCurve& path, const TopoDS_Wire& section, const SweepWishes& wishes)
        : m_path(path), m_wishes(wishes), m_start(path, path.FirstParameter()), m_point(m_start.point),
          m_along(m_start.after), m_isUpright(!wishes.banks && keepsUpright(path))
    {
        // The farthest corner of the section from the start of the path. It tells how far the
        // section can lean over at a mitre.
        for (TopExp_Explorer corner(section, TopAbs_VERTEX); corner.More(); corner.Next())
            m_width = std::max(m_width, BRep_Tool::Pnt(TopoDS::Vertex(corner.Current())).Distance(m_point));
    }

    // How far from a corner sections lean over those beside it.
    double reachAt(const Course& corner) const
    {
        // With a width of 100, no growth and a corner of 90 degrees this is 1.1 * 100 * tan 45 =
        // 110: the lean itself and a tenth to spare. It is 0 where there is no corner.
        return 1.1 * m_width * std::max(1., m_wishes.scale) * std::tan(corner.bend() / 2);
    }

    // Turned besides, evenly from begin to end.
    void setTurn(double angle) { m_turn = angle; }

    // The frame turns no more than the path does.
    Station at(double place)
    {
        const Course course(m_path, place);
        // Up to the incoming direction only: the mitre below starts from a section that stands
        // square to it.
        follow(course.point, course.before);
        // Banking and upright frames are set anew from the start, so no error adds up. The frame
        // from follow() remains where neither applies.
        if (m_wishes.banks)
            bank(place);
        else if (m_isUpright)
            m_frame.SetDisplacement(uprightAt(m_start), uprightAt(course));
        // Only the ends of its pieces are measured by length: within one, a scroll goes faster outside.
        m_length += GCPnts_AbscissaPoint::Length(m_path, m_place, place);
        m_place = place;
        // The end counts as 1 whatever the sums of lengths give, so the last section gets the full
        // twist and growth. Halfway, a twist of 90 degrees is 45 and a scale of 3 is 2.
        const double whole = m_path.LastParameter() - m_path.FirstParameter(),
                     share = place < m_path.LastParameter() ? m_length / whole : 1;
        gp_Trsf twist, growth;
        twist.SetRotation(gp_Ax1(m_start.point, gp_Dir(m_start.after)), (m_wishes.twist + m_turn) * share);
        growth.SetScale(m_start.point, 1 + (m_wishes.scale - 1) * share);
        // Read from the right: the section grows and twists at the start of the path, and is then
        // carried to its place.
        const gp_Trsf rigid = m_frame * twist * growth;
        gp_GTrsf now(rigid.VectorialPart(), rigid.TranslationPart());
        // Now past the corner, for the next place. It mustn't come before the section is computed.
        follow(course.point, course.after);
        // Put in front, so the projection acts on the section that already stands at the corner.
        if (course.bend() > 0)
            now.PreMultiply(mitreAt(course));
        // The narrowing is in the measure of the section as drawn, because wireAt offsets it
        // before the growth is applied.
        return {now, std::tan(m_wishes.taper) * share * whole};
    }

    // How far the frame has turned about the path, which runs there as at its start.
    double turnSinceStart() const
    {
        const gp_Vec before = gp_Ax3(m_start.point, gp_Dir(m_start.after)).XDirection();
        return before.AngleWithRef(before.Transformed(m_frame), m_start.after);
    }

private:
    // Turns the frame by the smallest rotation from the last direction to the new one, about the
    // last point, and then moves it on. Parallel directions have no axis and need no turn.
    void follow(const gp_Pnt& point, const gp_Vec& along)
    {
        gp_Trsf turn, shift;
        if (const gp_Vec axis = m_along.Crossed(along); axis.Magnitude() > 1e-12)
            turn.SetRotation(gp_Ax1(m_point, gp_Dir(axis)), m_along.Angle(along));
        shift.SetTranslation(m_point, point);
        m_frame = shift * turn * m_frame;
        m_point = point;
        m_along = along;
    }

    // With the path's bend on the same side as at its start; where it runs straight, the frame stays.
    void bank(double place)
    {
        const auto start = bendAt(m_path.FirstParameter()), here = bendAt(place);
        // Both places must have a bend, otherwise there is no side to compare and the frame of
        // follow() holds.
        if (start && here)
            m_frame.SetDisplacement(*start, *here);
    }

    std::optional<gp_Ax3> bendAt(double place) const
    {
        gp_Pnt point;
        gp_Vec along, change;
        m_path.D2(place, point, along, change);
        // Relative to the speed, since the change counts for nothing where it only runs along the
        // path. A straight piece has no side to which it bends.
        if (along.Crossed(change).Magnitude() < 1e-9 * along.SquareMagnitude())
            return {};
        return gp_Ax3(point, gp_Dir(along), gp_Dir(change));
    }

    static gp_Ax3 uprightAt(const Course& course)
    {
        // The x axis of this system is the vertical, made square to the path. It needs a path that
        // isn't vertical, which keepsUpright has made sure of.
        return gp_Ax3(course.point, gp_Dir(course.before), gp::DZ());
    }

    // Must stay the first member: the start and the current place are initialised from it, and
    // members are initialised in the order in which they are declared.
    const BRepAdaptor_CompCurve& m_path;
    const SweepWishes& m_wishes;
    const Course m_start;
    gp_Pnt m_point;
    gp_Vec m_along;
    const bool m_isUpright;
    gp_Trsf m_frame; // from the first section to the one before
    double m_width = 0, m_turn = 0, m_place = m_path.FirstParameter(), m_length = 0;
};

// How far the path turns altogether, however often it winds.
double turnBetween(const BRepAdaptor_CompCurve& path, double from, double to)
{
    constexpr int samples = 8; // of each piece of a spline
    const int pieces = path.NbIntervals(GeomAbs_CN);
    TColStd_Array1OfReal ends(1, pieces + 1);
    path.Intervals(ends, GeomAbs_CN);
    double turn = 0;
    gp_Pnt point;
    gp_Vec before, after;
    path.D1(from, point, before);
    for (int i = 1; i <= pieces; ++i) {
        // Pieces outside the wanted range end up with start not below end, and are skipped.
        const double start = std::max(ends(i), from), end = std::min(ends(i + 1), to);
        for (int k = 1; start < end && k <= samples; ++k, before = after) {
            path.D1(std::lerp(start, end, double(k) / samples), point, after);
            turn += before.Angle(after);
        }
    }
    return turn;
}

// The edges of a section as splines, one after the other.
std::vector<Spline> linesOf(const TopoDS_Wire& wire)
{
    std::vector<Spline> lines;
    for (BRepTools_WireExplorer each(wire); each.More(); each.Next()) {
        double first = 0, last = 0;
        const Handle(Geom_Curve) curve = BRep_Tool::Curve(each.Current(), first, last);
        const Spline line = GeomConvert::CurveToBSplineCurve(new Geom_TrimmedCurve(curve, first, last));
        // Turned into the direction of the wire, so that the end of one spline is the start of the
        // next.
        if (each.Orientation() == TopAbs_REVERSED)
            line->Reverse();
        lines.push_back(line);
    }
    return lines;
}

// Poles are paired by their index when a patch is laid through several splines, so degree, counts,
// weights and multiplicities must agree. The values of the knots aren't compared.
bool haveSameForm(const Spline& a, const Spline& b)
{
    constexpr double near = 1e-6;
    if (a->Degree() != b->Degree() || a->NbPoles() != b->NbPoles() || a->NbKnots() != b->NbKnots())
        return false;
    for (int i = 1; i <= a->NbPoles(); ++i)
        if (std::fabs(a->Weight(i) - b->Weight(i)) > near)
            return false;
    for (int i = 1; i <= a->NbKnots(); ++i)
        if (a->Multiplicity(i) != b->Multiplicity(i))
            return false;
    return true;
}

// Those of an offset begin anywhere. None: they have other forms.
std::optional<std::vector<Spline>> facing(const std::vector<Spline>& given, const std::vector<Spline>& before)
{
    if (given.size() != before.size())
        return {};
    // Every starting edge is tried in both directions, 8 ways for a rectangle, and the one whose
    // starts and middles lie closest overall is kept.
    std::vector<Spline> lines = given, nearest;
    double least = INFINITY;
    for (const bool isReversed : {false, true}) {
        if (isReversed) {
            std::ranges::reverse(lines);
            for (Spline& line : lines) {
                // The handles share their splines with the given list and with the nearest one so
                // far, so a copy is reversed.
                line = Spline::DownCast(line->Copy());
                line->Reverse();
            }
        }
        for (std::size_t turn = 0; turn < lines.size(); ++turn) {
            double gap = 0;
            for (std::size_t i = 0; i < lines.size(); ++i)
                gap += lines[i]->StartPoint().Distance(before[i]->StartPoint()) +
                       lines[i]
                           ->Value((lines[i]->FirstParameter() + lines[i]->LastParameter()) / 2)
                           .Distance(before[i]->Value(
                               (before[i]->FirstParameter() + before[i]->LastParameter()) / 2));
            if (gap < least) {
                least = gap;
                nearest = lines;
            }
            // After as many turns as there are edges the order is the first one again, from which
            // the reversed round begins.
            std::ranges::rotate(lines, lines.begin() + 1);
        }
    }
    return std::ranges::equal(nearest, before, haveSameForm) ? std::optional(nearest) : std::nullopt;
}

// Sections at their stations, and the skins between them.
class Skins
{
public:
    explicit Skins(const TopoDS_Wire& section) : m_section(section), m_lines(linesOf(section)) {}

    // Narrowing comes before placing: an offset needs the flat section as drawn, which a mitre or
    // growth would have distorted.
    TopoDS_Wire wireAt(const Station& station) const
    {
        return TopoDS::Wire(
            BRepBuilderAPI_GTransform(narrowed(m_section, station.inwards), station.place, true).Shape());
    }

    void add(const std::vector<Station>& stations, const std::vector<double>& places, bool isRing)
    {
        // One row for each edge of the section. It holds that edge at all stations, in order, and
        // becomes one patch.
        std::vector<std::vector<Spline>> rows(m_lines.size());
        for (const Station& station : stations) {
            const auto own = station.inwards == 0
                                 ? std::optional(m_lines)
                                 : facing(linesOf(narrowed(m_section, station.inwards)), m_lines);
            // A single station whose edges don't match is enough: all stations of this skin then
            // go through wires, and the rows are dropped.
            if (!own)
                return addThroughWires(stations);
            for (std::size_t i = 0; i < rows.size(); ++i)
                rows[i].push_back(moved((*own)[i], station.place));
        }
        BRepBuilderAPI_MakeWire first, last;
        for (const std::vector<Spline>& row : rows) {
            const Handle(Geom_BSplineSurface) patch = patchThrough(row, places, isRing);
            m_faces.push_back(BRepBuilderAPI_MakeFace(patch, 1e-6).Face());
            // The ends are taken from the patches themselves, so that lids and steps share their
            // exact border. That relies on the places running from 0 to 1.
            first.Add(BRepBuilderAPI_MakeEdge(patch->UIso(0)).Edge());
            last.Add(BRepBuilderAPI_MakeEdge(patch->UIso(1)).Edge());
        }
        setEnds(first.Wire(), last.Wire());
    }

    // Where both ends lie in one plane, one within the other. False: they cross.
    bool closeBetweenEnds()
    {
        constexpr double near = 1e-6;
        // Ends that touch are refused along with those that cross, as no proper face lies between
        // them.
        if (BRepExtrema_DistShapeShape(m_start, m_end).Value() < near)
            return false;
        const auto areaWithin = [](const TopoDS_Wire& end) {
            return areaOf(BRepBuilderAPI_MakeFace(end, true).Face()).area;
        };
        const bool isStartLarger = areaWithin(m_start) > areaWithin(m_end);
        BRepBuilderAPI_MakeFace step(isStartLarger ? m_start : m_end, true);
        // The smaller outline is reversed to bound a hole in the larger one. The check below also
        // rejects ends that lie side by side.
        step.Add(TopoDS::Wire((isStartLarger ? m_end : m_start).Reversed()));
        if (!step.IsDone() || !isSound(step.Face()))
            return false;
        m_faces.push_back(step.Face());
        return true;
    }

    // Both ends must be flat, because only planes are tried for the lids.
    void close()
    {
        for (const TopoDS_Wire& end : {m_start, m_end})
            m_faces.push_back(BRepBuilderAPI_MakeFace(end, true).Face());
    }

    bool isAtStart(const Station& station) const
    {
        constexpr double near = 1e-6;
        // Compares pole by pole, so edges must come back to themselves. A square that has turned
        // by 90 degrees covers its first place but fails here; liesOn recognises that.
        return station.inwards == 0 && std::ranges::all_of(m_lines, [&](const Spline& line) {
                   const Spline now = moved(line, station.place);
                   for (int i = 1; i <= line->NbPoles(); ++i)
                       if (now->Pole(i).Distance(line->Pole(i)) > near)
                           return false;
                   return true;
               });
    }

    const std::vector<TopoDS_Shape>& faces() const { return m_faces; }

private:
    static Spline moved(const Spline& line, const gp_GTrsf& place)
    {
        // A copy, because the lines of the section serve for all stations. Moving the poles moves
        // the whole curve exactly, mitres and growth included, and keeps its form.
        const Spline now = Spline::DownCast(line->Copy());
        for (int i = 1; i <= now->NbPoles(); ++i) {
            gp_XYZ pole = now->Pole(i).XYZ();
            place.Transforms(pole);
            now->SetPole(i, pole);
        }
        return now;
    }

    void setEnds(const TopoDS_Wire& first, const TopoDS_Wire& last)
    {
        // The first skin fixes the start, and each later one moves the end on. Skins must
        // therefore be added in the order of the path.
        if (m_start.IsNull())
            m_start = first;
        m_end = last;
    }

    // Such as splines that have lost a corner as they became narrower.
    void addThroughWires(const std::vector<Station>& stations)
    {
        // Not closed to a solid, and ruled when there are just two sections, as beside a corner.
        BRepOffsetAPI_ThruSections skin(false, stations.size() == 2);
        for (const Station& station : stations)
            skin.AddWire(wireAt(station));
        skin.Build();
        if (!skin.IsDone())
            throw Standard_DomainError("no result");
        m_faces.push_back(skin.Shape());
        setEnds(wireAt(stations.front()), wireAt(stations.back()));
    }

    const TopoDS_Wire m_section;
    const std::vector<Spline> m_lines;
    std::vector<TopoDS_Shape> m_faces;
    TopoDS_Wire m_start, m_end; // as the faces have them
};

// How the path's end meets its start.
bool isSmoothRing(const BRepAdaptor_CompCurve& path)
{
    // The direction counts as well as the place. A closed path with a corner at its start isn't
    // smooth, and turningBody treats it like an open one.
    constexpr double near = 1e-6, bend = 0.01;
    gp_Pnt start, end;
    gp_Vec first, last;
    path.D1(path.FirstParameter(), start, first);
    path.D1(path.LastParameter(), end, last);
    return start.Distance(end) < near && first.Angle(last) < bend;
}

// Tests six places on each edge of the first wire. It asks only whether that one lies on the
// other, not the reverse.
bool liesOn(const TopoDS_Wire& wire, const TopoDS_Wire& other)
{
    constexpr int places = 5;
    const double near = 1e-6;
    for (const Spline& line : linesOf(wire))
        for (int i = 0; i <= places; ++i) {
            const gp_Pnt place =
                line->Value(std::lerp(line->FirstParameter(), line->LastParameter(), double(i) / places));
            if (BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(place).Vertex(), other).Value() > near)
                return false;
        }
    return true;
}

// From corner to corner, or a part of it.
struct Stretch {
    // A station belongs to each place, by index, once setStations has run. At a corner the
    // outermost place is the corner, and the next one lies as far off as the sections lean.
    std::vector<double> places; // along the path
    bool leavesCorner = false, meetsCorner = false;
    std::vector<Station> stations = {};
};
using Stretches = std::vector<Stretch>;

// Where one piece of the path ends and another begins, such as a bend behind a straight one. Corners are
// among them.
std::vector<double> jointsOf(const BRepAdaptor_CompCurve& path)
{
    // Where a line runs smoothly into an arc, the direction goes on but the curvature jumps. Such
    // places part the path here, though cornersOf passes over them.
    const int pieces = path.NbIntervals(GeomAbs_C2);
    TColStd_Array1OfReal ends(1, pieces + 1);
    path.Intervals(ends, GeomAbs_C2);
    return {ends.begin(), ends.end()};
}

// A skin that goes on smoothly over a joint swings on both sides of it: by less than is seen where its
// sections stand close to each other.
struct Pace {
    double step, bend; // from section to section; by the length
};
void standCloserAt(double joint, const Pace& before, const Pace& after, std::vector<double>& places)
{
    constexpr double unseen = 0.02;
    const double least = std::min(before.step, after.step), closest = least / 4;
    // Difference in bend by length, times a step, is an angle in radians. Below this the joint
    // needs no further sections.
    if (std::fabs(before.bend - after.bend) * least < unseen)
        return;
    for (const auto& [step, side] : {std::pair(before.step, -1), {after.step, 1}})
        for (double away = closest; away * 1.5 < step; away *= 2)
            places.push_back(joint + side * away);
    std::ranges::sort(places);
}

// Spreads the places over the path. Corners part it into stretches; at smooth joints the stretch
// goes on. Where sections lean at a corner, the evenly spaced ones keep clear of it.
Stretches stretchesOf(const BRepAdaptor_CompCurve& path, const TurningSections& sections, double twist)
{
    constexpr double eighth = std::numbers::pi / 4, unbent = 0.02;
    const double length = path.LastParameter() - path.FirstParameter();
    const std::vector<double> joints = jointsOf(path);
    Stretches all;
    Pace last{};
    for (std::size_t i = 1; i < joints.size(); ++i) {
        const double before = joints[i - 1], end = joints[i],
                     from = before + sections.reachAt(Course(path, before)),
                     to = end - sections.reachAt(Course(path, end));
        // The leaning sections at both ends of a piece would overlap, so the piece is too short
        // for its corners.
        if (from >= to)
            throw Refusal(Zorv::eBlendTooLarge);
        const bool begins = i == 1 || Course(path, before).bend() > 0;
        if (begins)
            all.push_back({{before}, from > before});
        // A new stretch only at the start or behind a corner; otherwise the places are added to
        // the one that is still open.
        Stretch& stretch = all.back();
        stretch.meetsCorner = to < end;
        const double share = (to - from) / length, bend = turnBetween(path, before, end);
        // Twelve sections for the whole path and three for each eighth of a turn, by bend or
        // twist. Half the path with a bend of 1 radian gets 6 + 3 = 9. Straight pieces between
        // smooth joints may do with one step, others get at least three.
        const int least = bend > unbent || joints.size() == 2 || from > before || to < end ? 3 : 1,
                  count = std::max(static_cast<int>(12 * share) +
                                       static_cast<int>((twist * share + bend) / eighth * 3),
                                   least);
        // Starts at 0 only beside a corner, since otherwise that place is already in the list.
        // Before a corner the last place is included, because the corner itself follows. With
        // three steps and no corner, two places and the end are added.
        for (int part = from > before ? 0 : 1; part < count + stretch.meetsCorner; ++part)
            stretch.places.push_back(std::lerp(from, to, double(part) / count));
        stretch.places.push_back(end);
        const Pace pace{(to - from) / count, bend / (end - before)};
        // The places beside the joint can be added only now, when the steps on both sides are
        // known.
        if (!begins)
            standCloserAt(before, last, pace, stretch.places);
        last = pace;
    }
    return all;
}

// The walk is taken by value and so begins at the path's start. The places of all stretches are
// visited once and in order.
void setStations(Stretches& stretches, TurningSections sections)
{
    Station last{};
    for (Stretch& each : stretches) {
        // A stretch begins with the last section of the one before, so both share the mitred
        // section at the corner. The first begins with the section as it was placed.
        each.stations = {last};
        for (std::size_t i = 1; i < each.places.size(); ++i)
            each.stations.push_back(sections.at(each.places[i]));
        last = each.stations.back();
    }
}

// The first and last of them share a section in the middle of the path.
std::pair<Stretches, Stretches> halves(Stretches whole)
{
    // The stretch in the middle is itself cut in two. With five places, the first part keeps 0, 1
    // and 2 and the second 2, 3 and 4. The corner marks at the cut are cleared, as neither part
    // has a corner there.
    const auto cut = whole.begin() + static_cast<std::ptrdiff_t>(whole.size() / 2);
    Stretches second(cut, whole.end());
    whole.erase(cut, whole.end());
    Stretch before = second.front();
    const auto middle = static_cast<std::ptrdiff_t>(before.places.size() / 2);
    Stretch& after = second.front();
    after.leavesCorner = false;
    after.places.erase(after.places.begin(), after.places.begin() + middle);
    after.stations.erase(after.stations.begin(), after.stations.begin() + middle);
    before.meetsCorner = false;
    before.places.resize(static_cast<std::size_t>(middle) + 1);
    before.stations.resize(static_cast<std::size_t>(middle) + 1);
    whole.push_back(std::move(before));
    return {std::move(whole), std::move(second)};
}

// Beside a corner the sides run straight; a smooth skin would swing out there.
void addSkins(const Stretch& stretch, bool isRing, Skins& skins)
{
    const auto add = [&](std::size_t first, std::size_t behind) {
        const auto part = [&](const auto& all) {
            return std::vector(all.begin() + static_cast<std::ptrdiff_t>(first),
                               all.begin() + static_cast<std::ptrdiff_t>(behind));
        };
        std::vector<double> places = part(stretch.places);
        const double start = places.front(), length = places.back() - start;
        // Scaled to 0 to 1, which the patches need for their ends to lie at these parameters.
        for (double& place : places)
            place = (place - start) / length;
        skins.add(part(stretch.stations), places, isRing);
    };
    // With six places and a corner at both ends the skins cover places 0 to 1, 1 to 4 and 4 to 5.
    // Neighbours share a section, so they can be sewn.
    const std::size_t count = stretch.places.size(), first = stretch.leavesCorner ? 1 : 0,
                      last = stretch.meetsCorner ? count - 2 : count - 1;
    if (stretch.leavesCorner)
        add(0, 2);
    add(first, last + 1);
    if (stretch.meetsCorner)
        add(last, count);
}

// How both ends of the skins are treated: left open, covered, joined by a flat face between two
// outlines of different size, joined because they coincide, or closed by one skin that runs round
// smoothly.
enum class Ends { Open, Lids, Step, Meet, MeetSmoothly };
TopoDS_Shape bodyOf(const Stretches& stretches, const TopoDS_Wire& section, Ends ends, bool isSolid)
{
    Skins skins(section);
    for (const Stretch& each : stretches)
        addSkins(each, ends == Ends::MeetSmoothly, skins);
    if (ends == Ends::Lids)
        skins.close();
    // A null shape tells the caller that the ends cross, so that it can try another way.
    if (ends == Ends::Step && !skins.closeBetweenEnds())
        return {};
    return sewn(skins.faces(), isSolid);
}

TopoDS_Shape turningBody(const BRepAdaptor_CompCurve& path, const TopoDS_Wire& section,
                         const SweepWishes& wishes, bool isSolid)
{
    TurningSections sections(path, section, wishes);
    Stretches stretches = stretchesOf(path, sections, std::abs(wishes.twist));
    const bool isRing = isSmoothRing(path);
    if (isRing) { // that doesn't lie in one plane: the section would come back turned
        // A trial walk on a copy finds by how much the frame has turned on its return. The real
        // walk then takes that back evenly along the path, and must still be at its start.
        TurningSections once = sections;
        for (const Stretch& each : stretches)
            for (const double place : each.places)
                once.at(place);
        sections.setTurn(-once.turnSinceStart());
    }
    setStations(stretches, sections);
    if (!isRing)
        return bodyOf(stretches, section, isSolid ? Ends::Lids : Ends::Open, isSolid);
    const Skins skins(section);
    // The last section is replaced by the first one itself, which leaves no rounding between them.
    // A single stretch can then close smoothly; with corners, several skins meet there.
    if (const Station& end = stretches.back().stations.back(); skins.isAtStart(end)) {
        stretches.back().stations.back() = {};
        return bodyOf(stretches, section, stretches.size() == 1 ? Ends::MeetSmoothly : Ends::Meet, isSolid);
    } else if (!isSolid || liesOn(skins.wireAt(end), section)) {
        return bodyOf(stretches, section, Ends::Meet, isSolid);
    }
    const auto withStep = [&] { return bodyOf(stretches, section, Ends::Step, isSolid); };
    if (const TopoDS_Shape body = guarded(withStep, TopoDS_Shape()); !body.IsNull() && isSound(body))
        return body;
    // The ends cross.
    const auto [first, second] = halves(std::move(stretches));
    const ShapeResult whole = combine(Combination::Unite, bodyOf(first, section, Ends::Lids, true),
                                      bodyOf(second, section, Ends::Lids, true));
    if (!whole.shape)
        throw Refusal(whole.status);
    // The qualified name picks the bodyOf outside the unnamed namespace, not the one for
    // stretches.
    return kernel::bodyOf(*whole.shape);
}

// The section times the way of its middle, which is longer or shorter than the path where that bends beside
// it.
Promise promiseOf(const BRepAdaptor_CompCurve& path, const TopoDS_Wire& section, const SweepWishes& wishes)
{
    constexpr double accuracy = 0.1;
    // The area isn't known in advance for a section that narrows, so nothing is promised.
    if (wishes.taper != 0)
        return {};
    const AreaProperties area = areaOf(BRepBuilderAPI_MakeFace(section, true).Face());
    const Course start(path, path.FirstParameter());
    double turn = turnBetween(path, path.FirstParameter(), path.LastParameter());
    for (const double corner : cornersOf(path))
        turn += 2 * std::tan(Course(path, corner).bend() / 2);
    // The area as seen along the path: a section that leans against it sweeps less than it
    // measures.
    const double across = std::fabs(vectorOf(area.normal).Dot(start.after.Normalized())) * area.area,
                 aside = pointOf(area.centroid).Distance(start.point), scale = wishes.scale,
                 whole = across * (path.LastParameter() - path.FirstParameter()) *
                         (1 + scale + scale * scale) / 3,
                 slack = accuracy * whole + across * aside * turn * std::max(1., scale * scale * scale);
    return {whole - slack, whole + slack};
}

// The kernel may lose a part of the line in which two sides meet: an edge ends there before the next begins.
bool isBorderWhole(const TopoDS_Face& face)
{
    constexpr double near = 1e-3; // of its parameters' range
    double uLow = 0, uHigh = 0, vLow = 0, vHigh = 0;
    BRepTools::UVBounds(face, uLow, uHigh, vLow, vHigh);
    // The steps of all edges in the face's parameters, added up. A closed border comes back to 0,
    // and a gap leaves its own width over.
    gp_XY way;
    for (TopExp_Explorer each(face, TopAbs_EDGE); each.More(); each.Next()) {
        double first = 0, last = 0;
        const Handle(Geom2d_Curve) line =
            BRep_Tool::CurveOnSurface(TopoDS::Edge(each.Current()), face, first, last);
        const gp_XY own = line->Value(last).XY() - line->Value(first).XY();
        // Edges used backwards count backwards. The two passes along a seam run opposite ways and
        // so cancel their length.
        way += each.Current().Orientation() == TopAbs_REVERSED ? -own : own;
    }
    return std::fabs(way.X()) < near * (uHigh - uLow) && std::fabs(way.Y()) < near * (vHigh - vLow);
}

// Tries the exact pipe where it can apply, and otherwise the computed sections. Solids are checked
// by soundness and expected volume, sheets by soundness and whole borders, and the same checks
// hold for both ways.
TopoDS_Shape bodyAlong(const TopoDS_Wire& path, const BRepAdaptor_CompCurve& curve,
                       const TopoDS_Wire& section, const SweepWishes& wishes, bool isSolid)
{
    const Promise promise = isSolid ? promiseOf(curve, section, wishes) : Promise();
    const auto isRight = [&](const TopoDS_Shape& body) {
        return !body.IsNull() && isSound(body) &&
               (isSolid ? keeps(promise, body) : std::ranges::all_of(facesOf(body), isBorderWhole));
    };
    if (wishes.twist == 0 && wishes.scale == 1 && wishes.taper == 0) {
        // Faces beside bends don't always meet at corners, and rings that aren't flat don't close.
        const auto exact = [&] { return straightBody(path, curve, section, wishes, isSolid); };
        // An exception or a result that fails the checks isn't final here; the second way follows.
        // Exceptions from that one reach the caller.
        if (const TopoDS_Shape body = guarded(exact, TopoDS_Shape()); isRight(body))
            return body;
    }
    const TopoDS_Shape body = turningBody(curve, section, wishes, isSolid);
    // A body that is sound but has the wrong measure is taken for one that runs through itself,
    // and gets a status of its own.
    if (!isRight(body))
        throw Refusal(isSound(body) ? Zorv::eOutlineCrosses : Zorv::eNoSuchShape);
    return body;
}
} // namespace

TopoDS_Shape roundBar(const TopoDS_Wire& path, double radius)
{
    const BRepAdaptor_CompCurve curve(path, true);
    gp_Pnt start;
    gp_Vec along;
    curve.D1(curve.FirstParameter(), start, along);
    // The circle is drawn square to the path and around its start, so it needs no placing.
    const gp_Circ round(gp_Ax2(start, gp_Dir(along)), radius);
    const TopoDS_Wire section = BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(round));
    return bodyAlong(path, curve, section, {}, true);
}

TopoDS_Shape sweep(const Shape& area, const Curves& path, const SweepWishes& wishes)
{
    const TopoDS_Wire line = pathOf(path);
    const BRepAdaptor_CompCurve curve(line, true); // by its length
    const auto bodyOfFace = [&](const TopoDS_Face& face) {
        const TopoDS_Wire outline = BRepTools::OuterWire(face);
        TopoDS_Shape body = bodyAlong(line, curve, outline, wishes, true);
        // Holes are swept as bodies of their own and cut out. They get the same wishes and the
        // same path, so they follow the outer skin.
        for (TopExp_Explorer loop(face, TopAbs_WIRE); loop.More(); loop.Next())
            if (!loop.Current().IsSame(outline))
                body = combined(Combination::Subtract, body,
                                bodyAlong(line, curve, TopoDS::Wire(loop.Current()), wishes, true));
        return body;
    };
    TopoDS_Shape whole;
    // Faces are swept one by one and united, so bodies that run into each other become one.
    for (const TopoDS_Face& face : facesOf(placed(area, curve, wishes)))
        whole = whole.IsNull() ? bodyOfFace(face) : combined(Combination::Unite, whole, bodyOfFace(face));
    return whole;
}

// Closed flat lines are placed as areas are. Others stay where they are.
TopoDS_Shape sweepLine(const Curves& line, const Curves& path, const SweepWishes& wishes)
{
    const TopoDS_Wire way = pathOf(path);
    const BRepAdaptor_CompCurve curve(way, true);
    TopoDS_Wire section = wireOf(line);
    // Placing needs a plane to turn and an inside for the middle, so it is done only for closed
    // lines that give a flat face.
    if (BRepBuilderAPI_MakeFace flat(section, true); wishes.aligns && flat.IsDone() && section.Closed()) {
        const AreaProperties properties = areaOf(flat.Shape());
        const gp_Pnt base = pointOf(wishes.base ? *wishes.base : properties.centroid);
        section =
            TopoDS::Wire(transformed(section, placing(section, vectorOf(properties.normal), base, curve)));
    }
    return bodyAlong(way, curve, section, wishes, false);
}

// Rounding may make that the end of a ring, and then the kernel finds no section at its start.
static bool liesAtStart(const TopoDS_Wire& section, const TopoDS_Wire& path)
{
    constexpr double near = 1e-7;
    GProp_GProps line;
    BRepGProp::LinearProperties(section, line);
    const gp_Pnt middle = line.CentreOfMass();
    const BRepAdaptor_CompCurve curve(path);
    gp_Pnt start;
    gp_Vec along;
    curve.D1(curve.FirstParameter(), start, along);
    // The middle must lie in the plane through the path's start and square to it. The direction is
    // normalised, as this curve isn't measured by length.
    if (std::fabs(gp_Vec(start, middle).Dot(along.Normalized())) > near)
        return false;
    const BRepExtrema_DistShapeShape gap(BRepBuilderAPI_MakeVertex(middle).Vertex(), path);
    // That plane may cut the path elsewhere too, so the start must also be the place of the path
    // nearest to the middle, but for rounding.
    return start.Distance(middle) < gap.Value() + near;
}

// Where the path crosses the section's plane, as near to its middle as it does. Nothing: it doesn't, or the
// section isn't flat.
static std::optional<double> crossingOf(const BRepAdaptor_CompCurve& path, const TopoDS_Wire& section)
{
    constexpr int samples = 256, halvings = 50;
    constexpr double near = 1e-7;
    const BRepBuilderAPI_MakeFace face(section, true);
    if (!face.IsDone())
        return {};
    const gp_Pln plane = BRepAdaptor_Surface(face.Face()).Plane();
    const gp_Pnt middle = pointOf(areaOf(face.Face()).centroid);
    // Signed distance of a place on the path from the section's plane. A change of sign between
    // two samples shows a crossing.
    const auto height = [&](double at) {
        return gp_Vec(plane.Location(), path.Value(at)).Dot(gp_Vec(plane.Axis().Direction()));
    };
    std::optional<double> nearest;
    const auto take = [&](double at) {
        // Of several crossings, the one nearest to the section's middle is kept.
        if (!nearest || path.Value(at).Distance(middle) < path.Value(*nearest).Distance(middle))
            nearest = at;
    };
    double before = path.FirstParameter();
    if (std::fabs(height(before)) < near)
        take(before);
    for (int i = 1; i <= samples; ++i) {
        const double here = std::lerp(path.FirstParameter(), path.LastParameter(), double(i) / samples);
        if (std::fabs(height(here)) < near) {
            take(here);
        } else if (height(before) * height(here) < 0) {
            double low = before, high = here;
            // The half in which the sign changes is kept: with heights of 3 and -1 at the ends and
            // 1 in the middle, the lower end moves up.
            for (int k = 0; k < halvings; ++k)
                (height(low) * height((low + high) / 2) > 0 ? low : high) = (low + high) / 2;
            take(low);
        }
        before = here;
    }
    return nearest;
}

static TopoDS_Wire partOf(const TopoDS_Wire& wire, const BRepAdaptor_CompCurve& path, double from, double to)
{
    TopoDS_Edge first, last;
    double start = 0, end = 0;
    // Translates places along the path into an edge and a parameter on that edge.
    path.Edge(from, first, start);
    path.Edge(to, last, end);
    BRepBuilderAPI_MakeWire part;
    bool hasBegun = false;
    for (BRepTools_WireExplorer each(wire); each.More(); each.Next()) {
        const TopoDS_Edge& edge = each.Current();
        // Stays set once the first edge was met; edges before it are left out. IsSame ignores the
        // orientation.
        hasBegun |= edge.IsSame(first);
        if (!hasBegun)
            continue;
        const bool isReversed = edge.Orientation() == TopAbs_REVERSED;
        double low = 0, high = 0;
        const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, low, high);
        // The path runs through a reversed edge from high to low, so its start cuts off the upper
        // end: of 0 to 10 with a start at 7, 0 to 7 remains.
        if (edge.IsSame(first))
            (isReversed ? high : low) = start;
        if (edge.IsSame(last))
            (isReversed ? low : high) = end;
        // A cut right at the end of an edge leaves nothing of it, and no edge can be made of that.
        if (high - low > Precision::PConfusion()) {
            const TopoDS_Shape piece = BRepBuilderAPI_MakeEdge(curve, low, high).Edge();
            part.Add(TopoDS::Edge(isReversed ? piece.Reversed() : piece));
        }
        if (edge.IsSame(last))
            break;
    }
    return part.Wire();
}

// The kernel goes on to both ends of the path, and lets the skin grow or shrink there as it did between the
// sections: two rings become a spike.
static TopoDS_Wire betweenSections(const TopoDS_Wire& way, const std::vector<TopoDS_Wire>& sections)
{
    constexpr double little = 1e-6;
    const BRepAdaptor_CompCurve path(way, true);
    std::vector<double> places;
    for (const TopoDS_Wire& section : sections)
        if (const auto place = crossingOf(path, section))
            places.push_back(*place);
    // Closed paths are kept whole. So are those where a section doesn't cross the path, as its
    // place isn't known then.
    if (way.Closed() || places.size() < 2 || places.size() != sections.size())
        return way;
    const auto [from, to] = std::ranges::minmax(places);
    const bool reaches = from - path.FirstParameter() < little && path.LastParameter() - to < little;
    // Nothing to cut where the sections already stand at both ends, and nothing to cut out where
    // they all stand at one place.
    return reaches || to - from < little ? way : partOf(way, path, from, to);
}

TopoDS_Shape skinAlong(const Curves& path, const std::vector<TopoDS_Wire>& sections, bool isSolid)
{
    const TopoDS_Wire way = betweenSections(wireOf(path), sections);
    BRepOffsetAPI_MakePipeShell pipe(way);
    // On a closed path, a section at the start is tied to the first vertex by name, in the
    // direction of the wire, instead of leaving the kernel to find the place.
    for (const TopoDS_Wire& section : sections)
        if (way.Closed() && liesAtStart(section, way))
            pipe.Add(section, TopExp::FirstVertex(BRepTools_WireExplorer(way).Current(), true));
        else
            pipe.Add(section);
    pipe.Build();
    if (!pipe.IsDone() || (isSolid && !pipe.MakeSolid()))
        throw Standard_DomainError("no result");
    return pipe.Shape();
}

TopoDS_Shape loft(const std::vector<SharedShape>& areas, const LoftWishes& wishes)
{
    // A section is the outer border of one face; with several faces it isn't clear which belongs
    // to which in the next section.
    const auto outlineOf = [](const SharedShape& area) {
        const std::vector<TopoDS_Face> faces = facesOf(bodyOf(*area));
        if (faces.size() != 1)
            throw Standard_DomainError("which of them would go on isn't known");
        return BRepTools::OuterWire(faces.front());
    };
    if ((wishes.startTip || wishes.endTip) && !wishes.path.empty())
        throw Standard_DomainError("no such skin leads to a tip");
    std::vector<TopoDS_Wire> outlines;
    for (const SharedShape& area : areas)
        outlines.push_back(outlineOf(area));
    if (needsOwnSkin(wishes))
        return loftThrough(outlines, wishes, true);
    if (!wishes.path.empty())
        return skinAlong(wishes.path, outlines, true);
    // The kernel takes some sections the wrong way round.
    const TopoDS_Shape plain = plainSkin(outlines, wishes, true);
    // With tips or a ruled skin the plain result is final. Otherwise it must pass the checks, and
    // soundness is asked first, before its faults are looked for.
    const bool isOnlyWay = wishes.startTip || wishes.endTip || wishes.isRuled;
    if (isOnlyWay || (isSound(plain) && faultOf(*shapeOf(plain).shape) == Zorv::eOk))
        return plain;
    const TopoDS_Shape own = guarded([&] { return loftThrough(outlines, wishes, true); }, TopoDS_Shape());
    // When the second way brings nothing, the plain skin remains the answer.
    return own.IsNull() ? plain : own;
}

TopoDS_Shape imprint(const Shape& solid, const Curves& curves)
{
    TopTools_ListOfShape bodies, tools;
    bodies.Append(bodyOf(solid));
    for (const TopoDS_Edge& edge : edgesOf(curves))
        tools.Append(edge);
    BRepAlgoAPI_Splitter splitter;
    splitter.SetArguments(bodies);
    splitter.SetTools(tools);
    // The kernel may otherwise change the shapes it is given, which others may still hold.
    splitter.SetNonDestructive(true);
    splitter.Build();
    // Success is judged by the number of faces: curves that miss the body, or don't run across a
    // face, leave it as it was.
    if (splitter.HasErrors() || facesOf(splitter.Shape()).size() == facesOf(bodyOf(solid)).size())
        throw Standard_DomainError("nothing is parted");
    if (const TopExp_Explorer whole(splitter.Shape(), TopAbs_SOLID); whole.More())
        return whole.Current();
    // A sheet comes back without a solid, so its faces are gathered in a new shell.
    TopoDS_Shell sheet;
    BRep_Builder builder;
    builder.MakeShell(sheet);
    for (const TopoDS_Face& face : facesOf(splitter.Shape()))
        builder.Add(sheet, face);
    return sheet;
}
} // namespace zr::kernel
