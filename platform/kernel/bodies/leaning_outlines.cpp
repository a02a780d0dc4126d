/*
 * Moves a flat line sideways, to widen an outline in its plane or to build sides that lean with
 * the height. The line is split into smooth sides, each is moved to its left by the same distance,
 * and the ends of neighbours are shifted along their curves until they meet again. A leaning body
 * repeats this at nine heights, with the shifted ends of one height as the start for the next,
 * spans a face over each side and sews the faces together. Sides that vanish or bend too sharply
 * on the way end it with Standard_DomainError.
 */
#include "kernel/bodies/leaning_outlines.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include <BRep_Tool.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepOffsetAPI_ThruSections.hxx>
#include <BRepTools_WireExplorer.hxx>
#include <GC_MakeArcOfCircle.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Line.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <gp_Lin.hxx>
#include <gp_Pln.hxx>
#include <Standard_DomainError.hxx>
#include <TColgp_HArray1OfPnt.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Wire.hxx>

#include "kernel/bodies/skins.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/checks.h"
#include "kernel/sheets/sheets.h"

namespace zr::kernel
{
namespace
{
constexpr double nearness = 1e-9;

// A part of the line without corners, in the direction of the line. Its curve goes on beyond its ends.
class Side
{
public:
    // The length of along counts, too: it's how far the point moves for each unit of the
    // parameter, and join and Level::edge reckon with it.
    struct Place {
        gp_Pnt point;
        gp_Vec along;
    };

    Side(const Handle(Geom_Curve) & curve, double first, double last, bool isReversed, const gp_Dir& up)
        : start(first), end(last), m_curve(curve), m_sum(first + last), m_isReversed(isReversed), m_up(up)
    {
    }

    // To its left.
    Place beside(double at, double distance) const
    {
        gp_Pnt point;
        gp_Vec along, bend;
        // A reversed side is read from the other end, so its parameter still grows from start to
        // end: with 2 to 5, 2 reads the curve at 5 and 3 reads it at 4. The first derivative
        // changes its sign by that, the second doesn't.
        m_curve->D2(m_isReversed ? m_sum - at : at, point, along, bend);
        if (m_isReversed)
            along.Reverse();
        const double speed = along.Magnitude();
        // The moved point is slower or faster by 1 - distance * curvature. On a circle of radius 5
        // that turns to the left, a distance of 2 leaves 0.6 of the speed; at 5 nothing is left,
        // and beyond it the curve would run backwards.
        const double shorter = 1 - distance * along.Crossed(bend).Dot(m_up) / (speed * speed * speed);
        if (shorter <= 0)
            throw Standard_DomainError("the sides meet below the top");
        return {point.Translated(gp_Vec(m_up).Crossed(along) * (distance / speed)), along * shorter};
    }

    bool isStraight() const { return GeomAdaptor_Curve(m_curve).GetType() == GeomAbs_Line; }
    bool isRound() const { return GeomAdaptor_Curve(m_curve).GetType() == GeomAbs_Circle; }
    // So many points describe it well.
    int steps() const
    {
        constexpr int least = 60, most = 1000, perSpan = 8;
        const auto spline = Handle(Geom_BSplineCurve)::DownCast(m_curve);
        return spline.IsNull() ? least : std::clamp(perSpan * spline->NbKnots(), least, most);
    }

    // These move when corners are joined. m_sum keeps the sum of the first ones, so that a
    // reversed side still reads the same places.
    double start = 0, end = 0;

private:
    Handle(Geom_Curve) m_curve;
    double m_sum;
    bool m_isReversed;
    gp_Dir m_up;
};

bool isStraight(const Handle(Geom_BSplineCurve) & spline)
{
    const gp_Vec chord(spline->StartPoint(), spline->EndPoint());
    if (chord.Magnitude() < nearness)
        return false;
    const gp_Lin line(spline->StartPoint(), chord);
    return std::ranges::all_of(spline->Poles(),
                               [&](const gp_Pnt& pole) { return line.Distance(pole) < nearness; });
}

void addSides(const TopoDS_Edge& edge, const gp_Dir& up, std::vector<Side>& sides)
{
    double first = 0, last = 0;
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
    const bool isReversed = edge.Orientation() == TopAbs_REVERSED;
    const GeomAdaptor_Curve whole(curve, first, last);
    if (whole.GetType() != GeomAbs_BSplineCurve)
        return void(sides.emplace_back(curve, first, last, isReversed, up));
    const int count = whole.NbIntervals(GeomAbs_C1);
    TColStd_Array1OfReal ends(1, count + 1);
    whole.Intervals(ends, GeomAbs_C1);
    for (int i = 1; i <= count; ++i) {
        // A reversed edge is walked backwards: of three parts the third comes first.
        const int part = isReversed ? count + 1 - i : i;
        // Segment changes the spline it's called on, and the edge still needs its own.
        const Handle(Geom_BSplineCurve) spline = Handle(Geom_BSplineCurve)::DownCast(whole.BSpline()->Copy());
        spline->Segment(ends(part), ends(part + 1));
        const gp_Pnt start = spline->StartPoint(), end = spline->EndPoint();
        // A line can be prolonged as far as a corner needs, and its face can be a plane. Its
        // parameter is the length from the start.
        if (isStraight(spline))
            sides.emplace_back(new Geom_Line(start, gp_Vec(start, end)), 0, start.Distance(end), isReversed,
                               up);
        else
            sides.emplace_back(spline, spline->FirstParameter(), spline->LastParameter(), isReversed, up);
    }
}

// Moves the ends of both to where they meet beside the line. Without a corner they stay.
void join(Side& one, Side& next, double distance, const gp_Dir& up)
{
    constexpr int mostSteps = 30;
    constexpr double near = 1e-8, smooth = 1e-6;
    for (int i = 0; i < mostSteps; ++i) {
        const Side::Place here = one.beside(one.end, distance), there = next.beside(next.start, distance);
        const gp_Vec gap(here.point, there.point);
        const double turn = here.along.Crossed(there.along).Dot(up);
        // Nearly parallel sides have no useful crossing, and dividing by the turn would send the
        // ends far away.
        if (gap.Magnitude() < near ||
            std::abs(turn) < smooth * here.along.Magnitude() * there.along.Magnitude())
            return;
        // Each end moves to where the two tangents cross. Straight sides meet after one step: on a
        // square of 10 with distance 1, the gap is (-1, -1), the end goes from 10 to 9 and the
        // next start from 0 to 1. Curves need further steps.
        one.end += gap.Crossed(there.along).Dot(up) / turn;
        next.start += gap.Crossed(here.along).Dot(up) / turn;
    }
    throw Standard_DomainError("the sides don't meet");
}

// Above 0: its ends would be joined to its left.
double areaLeftOf(const std::vector<Side>& sides, const gp_Dir& up)
{
    constexpr int steps = 20;
    // The sum is twice the area, but the callers use its sign alone. An open line counts as closed
    // by the chord to its first point, which adds nothing.
    const gp_Pnt first = sides.front().beside(sides.front().start, 0).point;
    gp_Vec before, area;
    for (const Side& side : sides)
        for (int i = 0; i <= steps; ++i) {
            const gp_Vec here(first, side.beside(side.start + (side.end - side.start) * i / steps, 0).point);
            area += before.Crossed(here);
            before = here;
        }
    return area.Dot(up);
}

// The line as it lies at some height.
struct Level {
    std::vector<Side> sides;
    double distance = 0; // to their left
    gp_Vec higher;

    gp_Pnt point(std::size_t side, double share) const
    {
        const Side& own = sides[side];
        return own.beside(own.start + (own.end - own.start) * share, distance).point.Translated(higher);
    }

    TopoDS_Edge edge(std::size_t side) const
    {
        const Side& own = sides[side];
        const int steps = own.steps();
        const double length = own.end - own.start;
        // Its corners have met or passed each other: the side is used up at this height.
        if (length <= 0)
            throw Standard_DomainError("the sides meet below the top");
        if (own.isStraight())
            return BRepBuilderAPI_MakeEdge(point(side, 0), point(side, 1));
        // The same share has the same parameter at each height, so face can join the edges without
        // matching them first.
        const Handle(TColgp_HArray1OfPnt) points = new TColgp_HArray1OfPnt(1, steps + 1);
        const Handle(TColStd_HArray1OfReal) places = new TColStd_HArray1OfReal(1, steps + 1);
        for (int i = 0; i <= steps; ++i) {
            points->SetValue(i + 1, point(side, double(i) / steps));
            places->SetValue(i + 1, double(i) / steps);
        }
        GeomAPI_Interpolate curve(points, places, false, nearness);
        // The new parameter runs from 0 to 1 instead of start to end, so the tangents grow by the
        // length: 2 over a range of 3 becomes 6.
        curve.Load(own.beside(own.start, distance).along * length,
                   own.beside(own.end, distance).along * length, false);
        curve.Perform();
        return BRepBuilderAPI_MakeEdge(curve.Curve());
    }

    TopoDS_Wire line() const
    {
        BRepBuilderAPI_MakeWire line;
        for (std::size_t i = 0; i < sides.size(); ++i)
            line.Add(edge(i));
        return line;
    }
};

// From the bottom to the top.
TopoDS_Edge corner(const std::vector<Level>& levels, std::size_t side, double share)
{
    const gp_Pnt bottom = levels.front().point(side, share), top = levels.back().point(side, share);
    const gp_Lin straight(bottom, gp_Vec(bottom, top));
    const Handle(TColgp_HArray1OfPnt) points = new TColgp_HArray1OfPnt(1, static_cast<int>(levels.size()));
    double farthest = 0;
    for (std::size_t i = 0; i < levels.size(); ++i) {
        const gp_Pnt point = levels[i].point(side, share);
        farthest = std::max(farthest, straight.Distance(point));
        points->SetValue(static_cast<int>(i) + 1, point);
    }
    // Between two straight sides the corner is straight. A bent neighbour moves it off that line.
    if (farthest < nearness)
        return BRepBuilderAPI_MakeEdge(bottom, top);
    GeomAPI_Interpolate curve(points, false, nearness);
    curve.Perform();
    return BRepBuilderAPI_MakeEdge(curve.Curve());
}

TopoDS_Shape face(const std::vector<Level>& levels, std::size_t side)
{
    // A straight side moves evenly with the height, so its face is flat even where the corners
    // beside it are bent. The border goes up at the end of the side and comes back down at its
    // start.
    if (levels.front().sides[side].isStraight()) {
        BRepBuilderAPI_MakeWire border(levels.front().edge(side), corner(levels, side, 1),
                                       levels.back().edge(side), corner(levels, side, 0));
        return BRepBuilderAPI_MakeFace(border.Wire(), true);
    }
    BRepOffsetAPI_ThruSections bent(false, false);
    bent.CheckCompatibility(false);
    for (const Level& level : levels)
        bent.AddWire(BRepBuilderAPI_MakeWire(level.edge(side)));
    return bent.Shape();
}
} // namespace

static std::vector<Side> sidesOf(const TopoDS_Wire& line, const gp_Dir& up)
{
    std::vector<Side> sides;
    for (BRepTools_WireExplorer edge(line); edge.More(); edge.Next())
        addSides(edge.Current(), up, sides);
    return sides;
}

static void joinAll(std::vector<Side>& sides, bool areClosed, double distance, const gp_Dir& up)
{
    // A closed line joins its last side to its first, an open one keeps its free ends. With a
    // single closed side both are the same object, and its own end and start move.
    for (std::size_t i = areClosed ? 0 : 1; i < sides.size(); ++i)
        join(sides[i > 0 ? i - 1 : sides.size() - 1], sides[i], distance, up);
}

TopoDS_Wire widenedOutline(const TopoDS_Wire& line, const gp_Pln& plane, double outwards)
{
    const gp_Dir up = plane.Axis().Direction();
    std::vector<Side> sides = sidesOf(line, up);
    const double toLeft = outwards * (areaLeftOf(sides, up) < 0 ? 1 : -1);
    joinAll(sides, true, toLeft, up);
    const Level level{sides, toLeft, {}};
    BRepBuilderAPI_MakeWire wider;
    for (std::size_t i = 0; i < sides.size(); ++i) {
        // Three points keep an arc round, where edge would interpolate it. A side that is used up
        // goes to edge as well, which throws.
        if (sides[i].isRound() && sides[i].end > sides[i].start)
            wider.Add(BRepBuilderAPI_MakeEdge(
                GC_MakeArcOfCircle(level.point(i, 0), level.point(i, 0.5), level.point(i, 1)).Value()));
        else
            wider.Add(level.edge(i));
    }
    return wider;
}

TopoDS_Shape leaningAlong(const TopoDS_Wire& line, const gp_Pln& plane, const gp_Vec& way, double taper,
                          bool isSolid)
{
    constexpr int steps = 8; // the corners between bent sides are bent, too
    constexpr double gap = 1e-5;
    const gp_Dir normal = plane.Axis().Direction(), up = way.Dot(normal) < 0 ? normal.Reversed() : normal;
    std::vector<Side> sides = sidesOf(line, up);
    // The area is asked for before any ends move. With a height of 10 and a tangent of 0.1 the top
    // lies 1 inwards; a negative taper leans outwards.
    const double inwards = way.Dot(up) * std::tan(taper) * (areaLeftOf(sides, up) < 0 ? -1 : 1);
    std::vector<Level> levels;
    for (int step = 0; step <= steps; ++step) {
        const double share = double(step) / steps;
        // The sides keep their ends from the height below, so each search starts near its goal.
        // The level takes a copy, which later steps don't touch.
        joinAll(sides, line.Closed(), inwards * share, up);
        levels.push_back({sides, inwards * share, way * share});
    }
    // Neighbouring faces each bring their own edge for the corner between them; sewing makes these
    // one.
    BRepBuilderAPI_Sewing body(gap);
    for (std::size_t i = 0; i < sides.size(); ++i)
        body.Add(face(levels, i));
    // The line has to be closed here, as the bottom and the top are flat faces within it.
    if (isSolid)
        for (const Level* const end : {&levels.front(), &levels.back()})
            body.Add(BRepBuilderAPI_MakeFace(end->line(), true));
    body.Perform();
    return isSolid ? solidIn(body.SewedShape()) : body.SewedShape();
}
} // namespace zr::kernel
