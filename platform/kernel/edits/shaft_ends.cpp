/*
 * Finds how far a rounding or chamfer round a flat shaft end goes on where flats have cut the
 * outline away, and builds the material that such a blend takes off. The basis is the whole
 * outline as a closed curve: points are projected onto it and become a place (a share of one turn)
 * and a depth inwards. The borders of the end are sampled that way and sorted into arcs of the
 * outline and flats, and the gaps between the arcs give the spans. Spans may begin below 0 or end
 * above one turn, so places are compared modulo a turn.
 */
#include "kernel/edits/shaft_ends.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <numbers>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepFilletAPI_MakeChamfer.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepTools.hxx>
#include <Geom_Circle.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <GeomAPI_ProjectPointOnSurf.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_Curve.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Wire.hxx>

#include "kernel/bodies/booleans.h"
#include "kernel/edits/edits.h"
#include "kernel/sheets/face_border.h"

namespace zr::kernel
{
namespace
{
// Serves for lengths as well as for angles and shares of a turn.
constexpr double tolerance = 1e-6;

constexpr double wholeTurn = 2 * std::numbers::pi;

// Round the outline, and never nothing.
double angleBetween(double from, double to)
{
    // std::fmod keeps the sign of its first argument, so going from 6 to 1 gives -5 and then about
    // 1.28. Equal places give a whole turn instead of 0, which the callers rely on.
    const double angle = std::fmod(to - from, wholeTurn);
    return angle > tolerance ? angle : angle + wholeTurn;
}

bool isSamePlace(double one, double other)
{
    // Equal places are a whole turn apart here. One that lies slightly behind gives a little less
    // and one slightly ahead a little more, so this one comparison catches both.
    return angleBetween(one, other) > wholeTurn - tolerance;
}

// Null: the side doesn't go all round, or not straight on from there.
Handle(Geom_Curve) lineRoundSide(const FlatRim& rim, double depth)
{
    // A circular rim needs no look at the side: its circle is complete even if the edge is only an
    // arc of it.
    const BRepAdaptor_Curve edge(rim.edge);
    if (edge.GetType() == GeomAbs_Circle)
        return new Geom_Circle(edge.Circle());
    const FaceBorder border(rim.edge, rim.side);
    const Handle(Geom_Surface) side = BRep_Tool::Surface(rim.side);
    const gp_Pnt2d first = border.flatAt(0), last = border.flatAt(1);
    // The rim should run along one parameter of the side while the other stays constant. From (0,
    // 5) to (2, 5) only u changes, so the line is the one at v = 5.
    const bool isAlongU = std::fabs(last.X() - first.X()) > std::fabs(last.Y() - first.Y());
    const Handle(Geom_Curve) line = isAlongU ? side->VIso(first.Y()) : side->UIso(first.X());
    const gp_Vec down = rim.start.intoOther * depth;
    // The rim has to lie on that line, and the point straight below it, as deep as the blend goes,
    // still on the side. A side that leans or bends away before that depth fails here.
    const auto goesOn = [&](double share) {
        const gp_Pnt place = border.at(share).point;
        return GeomAPI_ProjectPointOnCurve(place, line).LowerDistance() < tolerance &&
               GeomAPI_ProjectPointOnSurf(place.Translated(down), side).LowerDistance() < tolerance;
    };
    // An open line would have no place for each share of a turn, so it is refused before the
    // samples are taken.
    const bool isPrism = line->IsClosed() && down.IsParallel(rim.up, tolerance) &&
                         std::ranges::all_of(std::array{0.1, 0.5, 0.9}, goesOn);
    return isPrism ? line : Handle(Geom_Curve)();
}

// Of a flat end, as it was without flats.
class WholeOutline
{
public:
    // The line has to be closed, and up has to be the normal of its plane, as depths are measured
    // square to it.
    WholeOutline(const Handle(Geom_Curve) & line, const gp_Vec& up) : m_line(line), m_up(up)
    {
        // Adds up the triangles that fan out from the first point. Their sum points along up if
        // the line runs counter-clockwise seen from there, and against it otherwise; only this
        // sign is kept.
        constexpr int steps = 60;
        gp_Vec area;
        for (int i = 0; i < steps; ++i)
            area += gp_Vec(at(0), at(wholeTurn * i / steps))
                        .Crossed(gp_Vec(at(0), at(wholeTurn * (i + 1) / steps)));
        m_turn = std::copysign(1, area.Dot(up));
    }

    // Places are shares of the parameter range, which are true angles on a circle only. The added
    // turn allows for places down to minus one turn: -π/2 becomes 3π/2, three quarters along the
    // line.
    gp_Pnt at(double place) const
    {
        return m_line->Value(m_line->FirstParameter() +
                             std::fmod(place + wholeTurn, wholeTurn) / wholeTurn * length());
    }

    struct Foot {
        double place, depth; // below 0: it lies outside
    };
    // Up crossed with the direction of the line points inwards on a counter-clockwise line, and
    // m_turn corrects the other case. On a circle of radius 10 a point 8 from the centre has depth
    // 2. Height along up doesn't count, so a point straight below the outline has depth 0.
    Foot footOf(const gp_Pnt& point) const
    {
        gp_Pnt foot;
        gp_Vec along;
        double parameter = 0;
        ShapeAnalysis_Curve().Project(m_line, point, Precision::Confusion(), foot, parameter);
        m_line->D1(parameter, foot, along);
        return {(parameter - m_line->FirstParameter()) / length() * wholeTurn,
                gp_Vec(foot, point).Dot(m_up.Crossed(along).Normalized()) * m_turn};
    }

private:
    // In parameters, not in millimetres or other units of length.
    double length() const { return m_line->LastParameter() - m_line->FirstParameter(); }

    Handle(Geom_Curve) m_line;
    gp_Vec m_up;
    double m_turn = 1;
};

// Of a border of the flat end. A part of the outline lies at no depth.
struct Course {
    std::vector<WholeOutline::Foot> feet;

    Course(const WholeOutline& outline, const TopoDS_Edge& border)
    {
        // An even number of steps, so that one foot lies exactly in the middle of the parameters;
        // span() needs it.
        constexpr int steps = 8;
        const BRepAdaptor_Curve curve(border);
        for (int i = 0; i <= steps; ++i)
            feet.push_back(outline.footOf(
                curve.Value(std::lerp(curve.FirstParameter(), curve.LastParameter(), double(i) / steps))));
    }
    double least() const { return std::ranges::min(feet, {}, &WholeOutline::Foot::depth).depth; }
    double most() const { return std::ranges::max(feet, {}, &WholeOutline::Foot::depth).depth; }
    // An edge may run against the outline, and its two ends alone don't tell which way round it
    // goes; the middle decides. Places 3, 2, 1 become the span from 1 to 3. An arc over the start
    // of the line, from 6 to 0.5, ends at about 6.78, so that to stays above from. A closed edge
    // gets a whole turn.
    RimSpan span() const
    {
        const double first = feet.front().place, middle = feet[feet.size() / 2].place,
                     last = feet.back().place;
        const bool isSameWay = angleBetween(first, middle) < angleBetween(first, last);
        const double from = isSameWay ? first : last;
        return {from, from + angleBetween(from, isSameWay ? last : first)};
    }
};

// From the borders of the flat end.
struct Borders {
    std::vector<RimSpan> arcs; // of the whole outline, also where they were blended before
    // Tells whether the blend needs the special treatment past the flats at all; without it
    // spanPastFlats gives nothing.
    bool areReached = false;   // more than the sides that begin at the arcs, or a post that stands there
};

// Where a blend has taken the outline, it still has a border straight below that.
std::vector<RimSpan> arcsBelow(const TopoDS_Shape& side, const WholeOutline& outline)
{
    // Depth leaves height out, so borders lower down on the side are found just like those in the
    // plane of the end.
    std::vector<RimSpan> arcs;
    for (TopExp_Explorer each(side, TopAbs_EDGE); each.More(); each.Next())
        if (const Course course(outline, TopoDS::Edge(each.Current())); course.most() < tolerance)
            arcs.push_back(course.span());
    return arcs;
}

// Tells a side that goes straight down from a blend, whose normal leans towards up. It is measured
// at the middle of the border only.
bool isUpright(const TopoDS_Edge& border, const TopoDS_Shape& side, const gp_Vec& up)
{
    return std::fabs(FaceBorder(border, TopoDS::Face(side)).at(0.5).normal.Dot(up)) < tolerance;
}

// None: it isn't the end of a shaft.
std::optional<Borders> bordersOf(const FlatRim& rim, const ChosenLines& lines, const WholeOutline& outline,
                                 double reach)
{
    // Only the outer wire counts; holes in the end have no influence on the arcs.
    Borders borders;
    for (TopExp_Explorer each(BRepTools::OuterWire(rim.flat), TopAbs_EDGE); each.More(); each.Next()) {
        const TopoDS_Edge& border = TopoDS::Edge(each.Current());
        const Course course(outline, border);
        // Something sticks out beyond the outline, so the outline can't be the whole shaft.
        if (course.least() < -tolerance)
            return {};
        if (course.most() < tolerance) {
            borders.arcs.push_back(course.span());
            continue;
        }
        // A flat that touches the outline is judged by its deepest point, one that stays inside by
        // its nearest. With a reach of 2, depths from 0 to 1.5 are reached and from 0 to 3 aren't,
        // but from 1 to 5 they are, because the blend gets to the near part.
        const bool isPostThere = rim.beyond(border, rim.flat, lines) == FlatRim::Border::Gap;
        if (isPostThere || (course.least() < tolerance ? course.most() : course.least()) < reach + tolerance)
            borders.areReached = true;
        // A leaning neighbour is an earlier blend, which has moved the border of the end inwards.
        // The arc is then taken from its lower border, or the gap there would seem to be a flat.
        for (const TopoDS_Shape& side : lines.facesAt(border))
            if (!side.IsSame(rim.flat) && !isUpright(border, side, rim.up))
                std::ranges::copy(arcsBelow(side, outline), std::back_inserter(borders.arcs));
    }
    return borders;
}

// A seam may part it.
RimSpan wholeArcAt(RimSpan arc, const std::vector<RimSpan>& all)
{
    // The list isn't sorted along the outline, so one pass may miss a piece that only fits after a
    // later one was joined; hence the repetition. An arc from 0 to 1 joined with one from 5.28 to
    // 6.28 begins at about -1.
    for (std::size_t i = 1; i < all.size(); ++i)
        for (const RimSpan& other : all) {
            if (isSamePlace(other.to, arc.from))
                arc.from -= other.to - other.from;
            if (isSamePlace(arc.to, other.from))
                arc.to += other.to - other.from;
        }
    return arc;
}

// Reaches out beyond the outline, and that far to both sides of its plane.
TopoDS_Shape sectorOf(const WholeOutline& outline, const RimSpan& span, const gp_Vec& height)
{
    // The mean of the samples serves as the tip of the sector. The border runs at twice the
    // distance from there, so that its straight pieces stay clear of the outline instead of
    // cutting into it.
    constexpr int steps = 60;
    gp_XYZ middle;
    for (int i = 0; i < steps; ++i)
        middle += outline.at(wholeTurn * i / steps).XYZ() / steps;
    BRepBuilderAPI_MakePolygon border;
    border.Add(gp_Pnt(middle).Translated(-height));
    for (int i = 0; i <= steps; ++i) {
        const gp_Vec out(middle, outline.at(std::lerp(span.from, span.to, double(i) / steps)));
        border.Add(gp_Pnt(middle).Translated(out * 2 - height));
    }
    border.Close();
    return BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(border.Wire(), true).Face(), height * 2).Shape();
}
} // namespace

std::optional<RimSpan> spanPastFlats(const std::vector<FlatRim>& rims, const ChosenLines& lines,
                                     const CornerBlend& blend)
{
    // There has to be at least one rim. The first one gives the outline, and the others must lie
    // on it too.
    const FlatRim& first = rims.front();
    const Handle(Geom_Curve) line = lineRoundSide(first, blend.inOther);
    if (line.IsNull())
        return {};
    const WholeOutline outline(line, first.up);
    const auto isOther = [&](const FlatRim& rim) { return Course(outline, rim.edge).most() > tolerance; };
    const std::optional<Borders> borders = bordersOf(first, lines, outline, blend.inOne);
    if (!borders || !borders->areReached || std::ranges::any_of(rims, isOther))
        return {};
    const RimSpan own = wholeArcAt(Course(outline, first.edge).span(), borders->arcs);
    // Half of the gap on each side belongs to this arc, the other half to its neighbour. The arc
    // itself is in the list, so a single flat works as well: an arc from 1 to 5 leaves a gap of
    // 2.28 and gets the span from -0.14 to 6.14, a whole turn.
    double before = wholeTurn, behind = wholeTurn;
    for (const RimSpan& arc : borders->arcs) {
        before = std::min(before, angleBetween(arc.to, own.from));
        behind = std::min(behind, angleBetween(own.to, arc.from));
    }
    return RimSpan{own.from - before / 2, own.to + behind / 2};
}

// Compares places only, whatever the height or depth of the border: it has to keep out of the arcs
// of all rims.
bool isBelowFlat(const TopoDS_Edge& border, const std::vector<FlatRim>& rims, const CornerBlend& blend)
{
    const Handle(Geom_Curve) line = lineRoundSide(rims.front(), blend.inOther);
    if (line.IsNull())
        return false;
    const WholeOutline outline(line, rims.front().up);
    const Course below(outline, border);
    return std::ranges::all_of(rims, [&](const FlatRim& rim) {
        const RimSpan arc = Course(outline, rim.edge).span();
        return std::ranges::all_of(below.feet, [&](const WholeOutline::Foot& foot) {
            // The ends of the arc count as outside. For an arc from 1 to 3, place 2 is 1 away and
            // inside, place 3 is 2 away and outside, and place 1 is a whole turn away, thus
            // outside too.
            return angleBetween(arc.from, foot.place) > arc.to - arc.from - tolerance;
        });
    });
}

// Of a flat: the blend of the other side has gone on up to there.
static bool endsAtMiddle(const BRepAdaptor_Curve& border, const gp_Pnt& center)
{
    const gp_Pnt first = border.Value(border.FirstParameter()), last = border.Value(border.LastParameter());
    const gp_Vec along = gp_Vec(first, last).Normalized();
    // The foot of the perpendicular from the centre is the middle of the full chord. An end there
    // has no offset from the centre along the line.
    return border.GetType() == GeomAbs_Line && (std::fabs(gp_Vec(center, first).Dot(along)) < tolerance ||
                                                std::fabs(gp_Vec(center, last).Dot(along)) < tolerance);
}

// Gives a null edge if no other border ends there. IsSame leaves orientation out, so it doesn't
// matter which way the edges run.
static TopoDS_Edge otherBorderAt(const TopoDS_Vertex& end, const TopoDS_Edge& border, const TopoDS_Wire& wire)
{
    for (TopExp_Explorer each(wire, TopAbs_EDGE); each.More(); each.Next()) {
        const TopoDS_Edge& other = TopoDS::Edge(each.Current());
        if (!other.IsSame(border) &&
            (TopExp::FirstVertex(other).IsSame(end) || TopExp::LastVertex(other).IsSame(end)))
            return other;
    }
    return {};
}

// Of one circle with another in its plane, on the side of that point. Where they don't cross: the closest
// one.
static gp_Pnt meetingOf(const gp_Circ& one, const gp_Circ& other, const gp_Pnt& beside)
{
    // The centres have to lie apart, as their distance is a divisor; angleToMeeting sees to that.
    // With two radii of 5 and a distance of 6, the meeting lies 3 along and 4 across. The clamp
    // keeps the root from going negative: where the circles don't cross, across becomes 0 and the
    // point lies on the first circle, in line with the centres.
    const gp_Vec apart(one.Location(), other.Location());
    const double distance = apart.Magnitude(), radius = one.Radius(),
                 along =
                     std::clamp((radius * radius - other.Radius() * other.Radius() + distance * distance) /
                                    (2 * distance),
                                -radius, radius);
    gp_Vec across = gp_Vec(one.Axis().Direction()).Crossed(apart / distance);
    if (across.Dot(gp_Vec(one.Location(), beside)) < 0)
        across.Reverse();
    return one.Location().Translated(apart / distance * along +
                                     across * std::sqrt(radius * radius - along * along));
}

// Between arcs with radii of their own, as of an oval, the blend goes on up to where these would meet. None:
// it ends before, at the flat, or the arcs are of one circle.
static std::optional<double> angleToMeeting(const gp_Circ& circle, const TopoDS_Vertex& end,
                                            const TopoDS_Edge& border, const TopoDS_Edge& next, double reach)
{
    if (next.IsNull() || BRepAdaptor_Curve(next).GetType() != GeomAbs_Circle)
        return {};
    const gp_Circ other = BRepAdaptor_Curve(next).Circle();
    if (other.Location().Distance(circle.Location()) < tolerance)
        return {};
    const BRepAdaptor_Curve flat(border);
    const gp_Pnt middle = flat.Value((flat.FirstParameter() + flat.LastParameter()) / 2);
    const gp_Pnt meeting = meetingOf(circle, other, middle);
    const gp_Vec out(circle.Location(), meeting);
    // How far the meeting lies outside the middle of the flat, seen from the centre. Not above 0,
    // the arcs don't meet beyond the flat; from twice the reach on, the blend ends at the flat.
    const double deep = gp_Vec(middle, meeting).Dot(out.Normalized());
    return deep > tolerance && deep < 2 * reach
               ? std::optional(out.Angle(gp_Vec(circle.Location(), BRep_Tool::Pnt(end))))
               : std::nullopt;
}

std::optional<double> angleOverFlat(const FlatRim& rim, const TopoDS_Vertex& end, const ChosenLines& lines,
                                    const CornerBlend& blend)
{
    const BRepAdaptor_Curve edge(rim.edge);
    if (edge.GetType() != GeomAbs_Circle)
        return {};
    const WholeOutline outline(new Geom_Circle(edge.Circle()), rim.up);
    for (TopExp_Explorer each(BRepTools::OuterWire(rim.flat), TopAbs_EDGE); each.More(); each.Next()) {
        const TopoDS_Edge& border = TopoDS::Edge(each.Current());
        // Of the borders that meet the rim at this end, the rim itself and those with a chosen
        // line of their own are left out.
        const bool isThere =
            TopExp::FirstVertex(border).IsSame(end) || TopExp::LastVertex(border).IsSame(end);
        if (!isThere || border.IsSame(rim.edge) || lines.lineOf(border))
            continue;
        const TopoDS_Vertex& far = TopExp::FirstVertex(border).IsSame(end) ? TopExp::LastVertex(border)
                                                                           : TopExp::FirstVertex(border);
        // Comes before the look at the whole circle, since on an oval the neighbouring arc has
        // another centre and the flat's far end needn't lie on this circle.
        if (const auto angle =
                angleToMeeting(edge.Circle(), end, border,
                               otherBorderAt(far, border, BRepTools::OuterWire(rim.flat)), blend.inOne))
            return angle;
        const Course course(outline, border);
        const bool isPostThere = rim.beyond(border, rim.flat, lines) == FlatRim::Border::Gap;
        // Skips what lies outside or on the circle itself, and flats deeper than the blend
        // reaches, unless a post stands there.
        if (course.least() < -tolerance || course.most() < tolerance ||
            (course.most() > blend.inOne + tolerance && !isPostThere))
            continue;
        const double angle = course.span().to - course.span().from;
        // Both ends lie on the circle, so a blend comes from each and they meet halfway. A chord
        // at distance 9 in a circle of radius 10 spans about 0.90, which gives 0.45.
        if (std::max(course.feet.front().depth, course.feet.back().depth) < tolerance)
            return angle / 2;
        // Here only the half up to the middle is left of the flat, so its whole angle is taken
        // rather than half of it.
        if (endsAtMiddle(BRepAdaptor_Curve(border), edge.Circle().Location()))
            return angle;
    }
    return {};
}

// Needs a rim for which lineRoundSide gives a line, as it isn't checked again here.
TopoDS_Shape fillAtOval(const FlatRim& rim, const RimSpan& span, const CornerBlend& blend)
{
    const Handle(Geom_Curve) line = lineRoundSide(rim, blend.inOther);
    const TopoDS_Edge edge = BRepBuilderAPI_MakeEdge(line);
    const TopoDS_Face end = BRepBuilderAPI_MakeFace(BRepBuilderAPI_MakeWire(edge).Wire(), true);
    // Twice the larger setback leaves the blend room on the side, so that it doesn't run into the
    // lower end of the prism.
    const gp_Vec height = rim.start.intoOther * (2 * std::max(blend.inOne, blend.inOther));
    // The prism is built on the edge and the face themselves, not on copies, so both can be named
    // to the makers below.
    const TopoDS_Shape sharp = BRepPrimAPI_MakePrism(end, height).Shape();
    TopoDS_Shape blended;
    if (blend.radius > 0) {
        BRepFilletAPI_MakeFillet maker(sharp);
        fitFinely(maker, blend.radius);
        maker.Add(blend.radius, edge);
        blended = maker.Shape();
    } else {
        BRepFilletAPI_MakeChamfer maker(sharp);
        // The first distance is measured on the face that is passed along, so inOne lies across
        // the end and inOther down the side.
        maker.Add(blend.inOne, blend.inOther, edge, end);
        blended = maker.Shape();
    }
    // What the blend takes off the sharp prism is left over, as a ring round the whole outline.
    // For less than a turn, the sector cuts out its part; it reaches above and below the end, so
    // that its flat faces don't coincide with those of the ring.
    const TopoDS_Shape fill = combined(Combination::Subtract, sharp, blended);
    return span.to - span.from > wholeTurn - tolerance
               ? fill
               : combined(Combination::Intersect, fill, sectorOf(WholeOutline(line, rim.up), span, height));
}
} // namespace zr::kernel
