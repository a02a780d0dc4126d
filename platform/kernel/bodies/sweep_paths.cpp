/*
 * Joins curves to wires and tells how such a path runs. pathOf smooths the joint of a lone ring,
 * shortens long parameter ranges, replaces pieces of splines by lines and arcs, and joins the
 * result to one wire. The ring comes first, as it can be recognized only while it is a single
 * edge. The functions that measure take an adaptor of the wire and work on its intervals or on
 * samples: places and distances, corners, joints, the upright and the amount of turning. Wires
 * with gaps end in Standard_DomainError.
 */
#include "kernel/bodies/sweep_paths.h"

#include <algorithm>
#include <cmath>

#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_CompCurve.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_FindPlane.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <GC_MakeArcOfCircle.hxx>
#include <GC_MakeSegment.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <gp.hxx>
#include <gp_Lin.hxx>
#include <Precision.hxx>
#include <Standard_DomainError.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include "kernel/bodies/areas.h"

namespace zr::kernel
{
// Where the nearest ends are joined first, the last digits tell at which corner a ring begins.
static TopoDS_Wire beginningWith(const TopoDS_Edge& first, const TopoDS_Wire& ring)
{
    constexpr double near = 1e-6;
    const auto middleOf = [](const TopoDS_Shape& edge) {
        const BRepAdaptor_Curve curve(TopoDS::Edge(edge));
        return curve.Value((curve.FirstParameter() + curve.LastParameter()) / 2);
    };
    std::vector<TopoDS_Shape> sides;
    for (TopoDS_Iterator side(ring); side.More(); side.Next())
        sides.push_back(side.Value());
    // The side is found by its middle, not by identity, so it needn't be the same edge object. If
    // it is first already, or none matches, the ring stays as it is.
    const auto start = std::ranges::find_if(sides, [&, middle = middleOf(first)](const TopoDS_Shape& side) {
        return middleOf(side).Distance(middle) < near;
    });
    if (start == sides.begin() || start == sides.end())
        return ring;
    // Rotation keeps the neighbours of a ring: C D A B with A wanted becomes A B C D.
    std::ranges::rotate(sides, start);
    TopoDS_Wire turned;
    BRep_Builder builder;
    builder.MakeWire(turned);
    for (const TopoDS_Shape& side : sides)
        builder.Add(turned, side);
    // The builder only collects edges and doesn't set this flag. Without it the turned ring would
    // pass for an open line wherever Closed is asked.
    turned.Closed(true);
    return turned;
}

static TopoDS_Wire onlyWire(const std::vector<TopoDS_Edge>& edges)
{
    const std::vector<TopoDS_Wire> wires = wiresOf(edges);
    if (wires.size() != 1)
        throw Standard_DomainError("the path has gaps");
    return wires.front().Closed() ? beginningWith(edges.front(), wires.front()) : wires.front();
}

TopoDS_Wire wireOf(const Curves& curves)
{
    return onlyWire(edgesOf(curves));
}

std::vector<TopoDS_Wire> outlinesOf(const Curves& curves)
{
    std::vector<TopoDS_Wire> outlines = wiresOf(edgesOf(curves));
    const bool areClosed =
        std::ranges::all_of(outlines, [](const TopoDS_Wire& outline) { return outline.Closed(); });
    if (outlines.empty() || (outlines.size() > 1 && !areClosed))
        throw Standard_DomainError("the line has gaps");
    return outlines;
}

namespace
{
// Null: this piece of a spline, which has no knot within, is neither a line nor an arc.
Handle(Geom_TrimmedCurve) plainForm(const Geom_BSplineCurve& spline, double from, double to)
{
    constexpr int samples = 8;
    constexpr double near = 1e-8;
    const gp_Pnt start = spline.Value(from), end = spline.Value(to);
    // Ends in one place, as those of a full circle in a single piece, give no direction, and
    // gp_Dir throws on a vector without length.
    if (start.Distance(end) < near)
        return nullptr;
    const gp_Pnt middle = spline.Value((from + to) / 2);
    // Through three points in one line, but for the last digits, the kernel fails to lay a circle.
    const bool isStraight = gp_Lin(start, gp_Dir(gp_Vec(start, end))).Distance(middle) < near;
    Handle(Geom_TrimmedCurve) plain;
    if (isStraight)
        plain = GC_MakeSegment(start, end).Value();
    else if (const GC_MakeArcOfCircle arc(start, middle, end); arc.IsDone())
        plain = arc.Value();
    if (plain.IsNull()) // nearly straight, as where a wave turns to its other side
        return nullptr;
    // Three points always fit some line or arc, so seven places at the eighths of the range decide
    // whether the spline really follows it. A place without a foot on the trimmed curve counts as
    // a miss.
    for (int i = 1; i < samples; ++i) {
        const gp_Pnt place = spline.Value(from + (to - from) * i / samples);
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
    // Up to here the edge is covered by pieces. What lies between this and the next plain piece
    // stays a spline: with knots 0, 1, 2, 3 and an arc from 1 to 2, the pieces are the spline from
    // 0 to 1, the arc, and the spline from 2 to 3.
    double done = first;
    const auto addUntil = [&](double end) {
        if (end - done > Precision::PConfusion())
            pieces.push_back(BRepBuilderAPI_MakeEdge(spline, done, end).Edge());
    };
    for (int knot = 1; knot < spline->NbKnots(); ++knot) {
        const double from = spline->Knot(knot), to = spline->Knot(knot + 1);
        // A knot span that reaches beyond the edge's own range isn't tested, as its line or arc
        // would stick out of the edge.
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
} // namespace

static TopoDS_Wire inPlainPieces(const std::vector<TopoDS_Edge>& edges)
{
    std::vector<TopoDS_Edge> pieces;
    for (const TopoDS_Edge& edge : edges)
        std::ranges::copy(plainPieces(edge), std::back_inserter(pieces));
    return onlyWire(pieces);
}

TopoDS_Wire inPlainPieces(const TopoDS_Wire& wire)
{
    std::vector<TopoDS_Edge> edges;
    for (TopExp_Explorer edge(wire, TopAbs_EDGE); edge.More(); edge.Next())
        edges.push_back(TopoDS::Edge(edge.Current()));
    return inPlainPieces(edges);
}

// The kernel steps along splines by their parameter, and hardly arrives where that counts the millimeters of
// a long road.
static TopoDS_Edge withShortRange(const TopoDS_Edge& edge)
{
    constexpr double longest = 1e5;
    double first = 0, last = 0;
    const auto spline = Handle(Geom_BSplineCurve)::DownCast(BRep_Tool::Curve(edge, first, last));
    if (spline.IsNull() || last - first <= longest)
        return edge;
    const auto shorter = Handle(Geom_BSplineCurve)::DownCast(spline->Copy());
    // All knots go through the same linear map, so the shape stays and only the parameter changes.
    // A range from 0 to 400000 gets the scale 0.25, and a knot at 100000 moves to 25000. The work
    // is done on a copy, as the edge still holds its spline.
    const double scale = longest / (last - first);
    TColStd_Array1OfReal knots = spline->Knots();
    for (double& knot : knots)
        knot = (knot - first) * scale;
    shorter->SetKnots(knots);
    return BRepBuilderAPI_MakeEdge(shorter, 0, longest).Edge();
}

// A ring may close with a kink that nobody sees, such as the edge of a loft: its last section would lie askew
// on the first one, and leave a slit there.
static TopoDS_Edge closedSmoothly(const TopoDS_Edge& edge)
{
    constexpr double near = 1e-6, least = 1e-7, seen = 0.01; // radians
    constexpr double share = 3e-3;                           // of the ring, at both ends
    double first = 0, last = 0;
    const auto spline = Handle(Geom_BSplineCurve)::DownCast(BRep_Tool::Curve(edge, first, last));
    if (spline.IsNull() || spline->IsPeriodic() || spline->Value(first).Distance(spline->Value(last)) > near)
        return edge;
    const gp_Vec start = spline->DN(first, 1), end = spline->DN(last, 1);
    // A derivative that nearly vanishes has no direction to compare.
    if (std::min(start.Magnitude(), end.Magnitude()) < near)
        return edge;
    // Below the least angle there is nothing to smooth. Beyond 0.01, about 0.57 degrees, it is a
    // real corner and stays.
    if (const double kink = start.Angle(end); kink < least || kink > seen)
        return edge;
    const auto smooth = Handle(Geom_BSplineCurve)::DownCast(spline->Copy());
    smooth->Segment(first, last);
    // A pole moves only the few knot spans near it, so knots close to the ends keep the change
    // there. In a range from 0 to 1000 they come at 1.5, 3, 997 and 998.5.
    for (const double part : {share / 2, share, 1 - share, 1 - share / 2}) // so that little else moves
        smooth->InsertKnot(std::lerp(first, last, part));
    const gp_Vec way = (start.Normalized() + end.Normalized()).Normalized();
    // Counted after the knots went in, since each of them may add poles.
    const int count = smooth->NbPoles();
    const gp_Pnt joint = smooth->Pole(1);
    // The first two poles give the direction at the start, the last two that at the end. Both
    // pairs are laid along the mean of the old directions, each neighbour at its old distance from
    // the joint, so that the speed there stays. The last pole moves onto the first one, which also
    // closes a gap within the tolerance.
    smooth->SetPole(2, joint.Translated(way * joint.Distance(smooth->Pole(2))));
    smooth->SetPole(count, joint);
    smooth->SetPole(count - 1, joint.Translated(way * -joint.Distance(smooth->Pole(count - 1))));
    return BRepBuilderAPI_MakeEdge(smooth).Edge();
}

TopoDS_Wire pathOf(const Curves& curves)
{
    std::vector<TopoDS_Edge> edges = edgesOf(curves);
    // Among several edges a kink between two of them is left to the path as a corner.
    if (edges.size() == 1)
        edges.front() = closedSmoothly(edges.front());
    std::ranges::transform(edges, edges.begin(), withShortRange);
    return inPlainPieces(edges);
}

// From there on to where the path comes nearest, within the range.
static double nearestFrom(double place, const BRepAdaptor_CompCurve& path, const gp_Pnt& point, double from,
                          double to)
{
    constexpr int steps = 20;
    for (int i = 0; i < steps; ++i) {
        gp_Pnt here;
        gp_Vec along;
        path.D1(place, here, along);
        // One step goes as far as the gap to the point reaches along the path, divided by the
        // squared speed to get a parameter. On a straight piece with even speed it arrives at
        // once; on bends the repetitions close in. The clamp keeps it on its piece, where the path
        // has no sudden change.
        place = std::clamp(place + gp_Vec(here, point).Dot(along) / along.SquareMagnitude(), from, to);
    }
    return place;
}

double nearestOn(const BRepAdaptor_CompCurve& path, const gp_Pnt& point)
{
    constexpr int samples = 32; // of each piece
    constexpr double nearer = 1e-7;
    const std::vector<double> joints = jointsOf(path);
    // The beginning is the first candidate, so there is an answer even if nothing else comes
    // nearer.
    double nearest = path.FirstParameter(), least = path.Value(nearest).Distance(point);
    for (std::size_t piece = 1; piece < joints.size(); ++piece) {
        const double from = joints[piece - 1], to = joints[piece];
        const auto distanceAt = [&](int sample) {
            return path.Value(std::lerp(from, to, double(std::clamp(sample, 0, samples)) / samples))
                .Distance(point);
        };
        for (int i = 0; i <= samples; ++i) {
            // Only samples with no nearer neighbour are refined, each on its own, so several dips
            // in one piece are all followed. At the ends the clamped index compares a sample with
            // itself, which lets it pass.
            if (const double here = distanceAt(i); here > distanceAt(i - 1) || here > distanceAt(i + 1))
                continue;
            const double place = nearestFrom(std::lerp(from, to, double(i) / samples), path, point, from, to);
            // A later place must be nearer by more than the last digits. On a ring, whose start
            // and end are one point, the start therefore wins.
            if (const double distance = path.Value(place).Distance(point); distance < least - nearer) {
                nearest = place;
                least = distance;
            }
        }
    }
    return nearest;
}

std::vector<double> cornersOf(const BRepAdaptor_CompCurve& path)
{
    const int pieces = path.NbIntervals(GeomAbs_C1);
    TColStd_Array1OfReal ends(1, pieces + 1);
    path.Intervals(ends, GeomAbs_C1);
    // Intervals may also end where only the speed jumps, or where the direction changes by too
    // little to count. bend() sorts these out, while both ends of the path always belong to the
    // result.
    std::vector<double> corners{ends(1)};
    for (int i = 2; i <= pieces; ++i)
        if (Course(path, ends(i)).bend() > 0)
            corners.push_back(ends(i));
    corners.push_back(ends(pieces + 1));
    return corners;
}

std::vector<double> jointsOf(const BRepAdaptor_CompCurve& path)
{
    // Where a line runs smoothly into an arc the direction holds but the curvature jumps, so
    // intervals of C2 end there and those of C1 don't.
    const int pieces = path.NbIntervals(GeomAbs_C2);
    TColStd_Array1OfReal ends(1, pieces + 1);
    path.Intervals(ends, GeomAbs_C2);
    return {ends.begin(), ends.end()};
}

// About which the path winds with the same slope all along, as round a bolt that leans.
static std::optional<gp_Dir> axisOfHelix(const BRepAdaptor_CompCurve& path)
{
    constexpr int samples = 64;
    constexpr double least = 1, near = 1e-3; // radians; of the directions
    // A corner rules out a helix, and with less than one radian of turning the directions lie too
    // close together to tell an axis.
    if (path.NbIntervals(GeomAbs_C1) > 1 ||
        turnBetween(path, path.FirstParameter(), path.LastParameter()) < least)
        return {};
    std::vector<gp_Vec> ways;
    for (int i = 0; i <= samples; ++i) {
        gp_Pnt point;
        path.D1(std::lerp(path.FirstParameter(), path.LastParameter(), double(i) / samples), point,
                ways.emplace_back());
        ways.back().Normalize();
    }
    gp_Vec axis;
    // The unit directions of a helix run round a circle whose normal is its axis. Adding the cross
    // products of neighbouring ones, seen from the first, gives twice the area they enclose as a
    // vector along that normal. Where they swing out and back the same way the sum vanishes, and
    // there is no axis.
    for (std::size_t i = 1; i < ways.size(); ++i)
        axis += (ways[i - 1] - ways.front()) ^ (ways[i] - ways.front());
    if (axis.Magnitude() < near)
        return {};
    axis.Normalize();
    // The part of the direction along the axis: 0.5 or -0.5 for a climb of 30 degrees, depending
    // on the sense of winding. It must be the same in all samples. Near 0 the path is flat, like a
    // circle, and gives no axis.
    const double slope = ways.front() * axis;
    const bool isEven =
        std::ranges::all_of(ways, [&](const gp_Vec& way) { return std::abs(way * axis - slope) < near; });
    const bool isFlat = std::abs(slope) < near;
    return isEven && !isFlat && std::abs(slope) < steepestUpright ? std::optional(gp_Dir(axis))
                                                                  : std::nullopt;
}

bool isHelix(const BRepAdaptor_CompCurve& path)
{
    constexpr int samples = 64;
    constexpr double near = 1e-3; // of how much it bends
    double least = INFINITY, most = 0;
    for (int i = 0; i <= samples; ++i) {
        gp_Pnt point;
        gp_Vec along, change;
        path.D2(std::lerp(path.FirstParameter(), path.LastParameter(), double(i) / samples), point, along,
                change);
        // The curvature, which doesn't depend on the speed. An even slope alone also fits a spiral
        // round a cone; only together with an even curvature does it make a helix round a
        // cylinder.
        const double bend = along.Crossed(change).Magnitude() / std::pow(along.Magnitude(), 3);
        least = std::min(least, bend);
        most = std::max(most, bend);
    }
    // A straight path fails the strict comparison, as both sides are 0.
    return most - least < near * most && axisOfHelix(path);
}

std::optional<gp_Dir> uprightOf(const BRepAdaptor_CompCurve& path)
{
    constexpr int samples = 64;
    // The axis of a helix comes before the vertical, so a thread that leans, or lies flat on its
    // side, keeps its own upright.
    if (const std::optional<gp_Dir> axis = axisOfHelix(path))
        return axis;
    for (int i = 0; i <= samples; ++i) {
        gp_Pnt point;
        gp_Vec along;
        path.D1(std::lerp(path.FirstParameter(), path.LastParameter(), double(i) / samples), point, along);
        // One sample that is too steep is enough to refuse the vertical for the whole path.
        if (std::abs(along.Z()) > steepestUpright * along.Magnitude())
            return {};
    }
    return BRepBuilderAPI_FindPlane(path.Wire()).Found() ? std::nullopt : std::optional(gp::DZ());
}

bool bendsSteadily(const BRepAdaptor_CompCurve& path)
{
    constexpr int samples = 64;
    constexpr double straight = 1e-3, least = 0.5; // radians on its whole way; of the axis in the one before
    const double length = path.LastParameter() - path.FirstParameter();
    gp_Vec before;
    for (int i = 0; i <= samples; ++i) {
        gp_Pnt point;
        gp_Vec along, change;
        path.D2(path.FirstParameter() + length * i / samples, point, along, change);
        gp_Vec axis = along.Crossed(change);
        // Curvature times length is the angle the path would turn if it bent like this all along.
        // A radius of 2000000 on a length of 1000 gives 0.0005 and counts as straight, since the
        // axis of so slight a bend is unreliable. The axis before it is kept, so a straight
        // stretch doesn't hide a change of side.
        if (axis.Magnitude() * length < straight * std::pow(along.Magnitude(), 3))
            continue;
        axis.Normalize();
        // Less than 0.5 means that the axes are more than 60 degrees apart. In a flat S they are
        // opposite and give -1.
        if (before.Magnitude() > 0 && axis.Dot(before) < least)
            return false;
        before = axis;
    }
    return true;
}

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
        // Each piece is cut to the wanted range. One that lies outside ends up with start not
        // below end, and the inner loop skips it.
        const double start = std::max(ends(i), from), end = std::min(ends(i + 1), to);
        for (int k = 1; start < end && k <= samples; ++k, before = after) {
            path.D1(std::lerp(start, end, double(k) / samples), point, after);
            // Angles add up without a sign: a quarter to the left and a quarter to the right make
            // half a turn, not none. The last direction of a piece is carried into the next, so a
            // corner between them is counted as well.
            turn += before.Angle(after);
        }
    }
    return turn;
}
} // namespace zr::kernel
