/*
 * Sweeps a section along a flat path of lines, arcs and splines, with mitred corners. flatPathOf
 * turns the wire into pieces in plane coordinates, where a place counts along a piece and an aside
 * to its left. A Mitre finds where the side lines of two neighbours meet; Moulding sweeps each
 * piece past its mitres, cuts it with walls standing on them, keeps the faces between and sews all
 * together. Mitre and Moulding refer to the pieces of the FlatPath, which must outlive them. An
 * empty shape means that this way doesn't suit; a Refusal, that a bend is too tight.
 */
#include "kernel/bodies/mouldings.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <numbers>
#include <numeric>
#include <optional>
#include <vector>

#include <Bnd_Box.hxx>
#include <BOPTools_AlgoTools3D.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAlgoAPI_Splitter.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_FindPlane.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepOffsetAPI_MakePipeShell.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRepTools_WireExplorer.hxx>
#include <ElSLib.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <Geom_BoundedCurve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Plane.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <GeomConvert.hxx>
#include <GeomLib.hxx>
#include <gp_Pln.hxx>
#include <gp_Vec2d.hxx>
#include <IntTools_Context.hxx>
#include <Standard_DomainError.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

#include "kernel/bodies/skins.h"
#include "kernel/guard/guarded.h"

namespace zr::kernel
{
namespace
{
// A quarter turn counterclockwise: (1, 0) becomes (0, 1).
gp_Vec2d leftOf(const gp_Vec2d& way)
{
    return {-way.Y(), way.X()};
}

struct Spot {
    gp_Pnt2d point;
    gp_Vec2d way;
    double speed = 1, bend = 0; // by its place; 1 / radius, below 0 to the right
};

// A spline of the path, in its plane. It goes on a little beyond its ends, with the same bend.
class FlatSpline
{
public:
    FlatSpline(const Handle(Geom_Curve) & curve, const gp_Pln& plane)
        : m_plane(plane), m_length(GCPnts_AbscissaPoint::Length(GeomAdaptor_Curve(curve)))
    {
        const gp_Pnt start = curve->Value(curve->FirstParameter()),
                     end = curve->Value(curve->LastParameter());
        Handle(Geom_BoundedCurve) longer = GeomConvert::CurveToBSplineCurve(curve);
        prolong(longer, false);
        prolong(longer, true);
        m_curve = longer;
        // Lengthening may shift the parameters, so the old ends are looked up again on the longer
        // curve. The length was taken before it, so places 0 and length stay the ends of the
        // path's own part.
        m_first = GeomAPI_ProjectPointOnCurve(start, m_curve).LowerDistanceParameter();
        m_range = GeomAPI_ProjectPointOnCurve(end, m_curve).LowerDistanceParameter() - m_first;
    }

    double length() const { return m_length; }

    Spot at(double place) const
    {
        gp_Pnt point;
        gp_Vec along, change;
        m_curve->D2(paramOf(place), point, along, change);
        double u = 0, v = 0;
        ElSLib::Parameters(m_plane, point, u, v);
        // The derivatives are by parameter. Range over length makes the speed one by place; the
        // bend needs no such factor, as it is the same however fast the curve is run through.
        const gp_Vec2d way = flat(along);
        const double speed = way.Magnitude();
        return {
            {u, v}, way / speed, speed * m_range / m_length, way.Crossed(flat(change)) / std::pow(speed, 3)};
    }

    // Tries 129 places, the added stretches included, and closes in from the best by ten Newton
    // steps. The samples choose the right branch of a winding curve, the steps only refine it.
    double nearest(const gp_Pnt2d& point) const
    {
        constexpr int samples = 128, tries = 10;
        const double first = placeOf(m_curve->FirstParameter()), last = placeOf(m_curve->LastParameter());
        double place = 0, least = INFINITY;
        for (int i = 0; i <= samples; ++i) {
            const double other = std::lerp(first, last, double(i) / samples);
            if (const double distance = at(other).point.Distance(point); distance < least) {
                least = distance;
                place = other;
            }
        }
        for (int i = 0; i < tries; ++i) {
            const Spot spot = at(place);
            const gp_Vec2d gap(spot.point, point);
            // Beside a bend the foot moves faster than the point: with radius 10 to the left and a
            // point 5 to the left, 1 - 5 * 0.1 = 0.5 doubles the step. The floor of 0.1 keeps the
            // step finite and forward at the centre and past it.
            const double closing = std::max(0.1, 1 - gap.Dot(leftOf(spot.way)) * spot.bend);
            place = std::clamp(place + gap.Dot(spot.way) / (spot.speed * closing), first, last);
        }
        return place;
    }

    TopoDS_Edge between(double from, double to) const
    {
        return BRepBuilderAPI_MakeEdge(m_curve, paramOf(from), paramOf(to)).Edge();
    }

private:
    // The sides of a corner meet out there.
    static void prolong(Handle(Geom_BoundedCurve) & curve, bool atEnd)
    {
        constexpr double share = 0.5; // of its length and radius
        gp_Pnt point;
        gp_Vec along, change;
        curve->D2(atEnd ? curve->LastParameter() : curve->FirstParameter(), point, along, change);
        const double speed = along.Magnitude();
        // The part of the second derivative that lies across the way, over the speed squared, is
        // the bend as a vector towards the centre.
        const gp_Vec way = along / speed, bend = (change - way * change.Dot(way)) / (speed * speed);
        // Half the length or half the radius, whichever is less: length 40 and radius 10 give 0.5
        // / max(0.025, 0.1) = 5. The new end then leaves the tangent by 0.1 * 25 / 2 = 1.25.
        const double length = GCPnts_AbscissaPoint::Length(GeomAdaptor_Curve(curve)),
                     more = share / std::max(1 / length, bend.Magnitude());
        GeomLib::ExtendCurveToPoint(
            curve, point.Translated(way * (atEnd ? more : -more) + bend * (more * more / 2)), 2, atEnd);
    }

    // Places run evenly with the parameter, not with the true length: with a range of 2 and a
    // length of 100, place 25 is m_first + 0.5. Places below 0 or above the length fall in the
    // added stretches.
    double paramOf(double place) const { return m_first + m_range * place / m_length; }
    double placeOf(double param) const { return (param - m_first) / m_range * m_length; }
    gp_Vec2d flat(const gp_Vec& way) const
    {
        return {way.Dot(m_plane.XAxis().Direction()), way.Dot(m_plane.YAxis().Direction())};
    }

    gp_Pln m_plane;
    double m_length;
    Handle(Geom_Curve) m_curve;
    double m_first = 0, m_range = 0; // of the path
};

// A line, an arc or a spline of the path, in its plane. Places on it are lengths from its start (on splines
// only about), and whatever runs beside it lies that far to its left.
struct Piece {
    gp_Pnt2d start;
    gp_Vec2d way;                // at its start
    double length = 0, bend = 0; // the latter is 1 / radius, below 0 to the right
    std::shared_ptr<const FlatSpline> spline = nullptr;
    bool goesOnStraight = false; // an arc, beyond its ends

    bool isSpline() const { return spline != nullptr; }
    bool isStraight() const { return bend == 0 && !spline; }
    // A bend below 0 turns the offset round, to a centre on the right. Only for arcs, as a bend of
    // 0 would divide by zero.
    gp_Pnt2d center() const { return start.Translated(leftOf(way) / bend); }
    // 0 on the arc itself, else how far before or behind it.
    double beyond(double place) const { return goesOnStraight ? place - std::clamp(place, 0., length) : 0; }
    gp_Vec2d wayAt(double place) const
    {
        return spline ? spline->at(place).way : way.Rotated((place - beyond(place)) * bend);
    }
    Spot spotAt(double place) const
    {
        return spline ? spline->at(place) : Spot{at(place), wayAt(place), 1, bend};
    }
    gp_Pnt2d at(double place, double aside = 0) const
    {
        const gp_Vec2d left = leftOf(wayAt(place));
        if (spline)
            return spline->at(place).point.Translated(left * aside);
        // Seen from the centre, the arc lies at -1 / bend to the left. With radius 10, aside 2 is
        // 8 from the centre if it bends left and 12 if it bends right.
        return isStraight() ? start.Translated(way * place + left * aside)
                            : center().Translated(left * (aside - 1 / bend) + wayAt(place) * beyond(place));
    }
    double asideOf(const gp_Pnt2d& point) const
    {
        if (spline) {
            const Spot spot = spline->at(spline->nearest(point));
            return gp_Vec2d(spot.point, point).Dot(leftOf(spot.way));
        }
        if (isStraight())
            return gp_Vec2d(start, point).Dot(leftOf(way));
        // Only an arc that goes on straight can give a place beyond its ends; there the point lies
        // beside the tangent, not beside the circle.
        if (const double place = placeOf(point, length / 2); beyond(place) != 0)
            return gp_Vec2d(at(place), point).Dot(leftOf(wayAt(place)));
        // Undoes what at does: with radius 10, a distance of 8 gives 10 - 8 = 2 on a left bend,
        // and 12 gives -10 + 12 = 2 on a right one.
        return 1 / bend - std::copysign(center().Distance(point), bend);
    }
    // Only arcs use about: a point on a circle comes round again with each full turn, and the
    // angle, at most half a turn either way, picks the place nearest to about. With radius 10 to
    // the left, a quarter turn back from place 0 gives -15.7, not 47.1.
    double placeOf(const gp_Pnt2d& point, double about) const
    {
        if (spline)
            return spline->nearest(point);
        if (isStraight())
            return gp_Vec2d(start, point).Dot(way);
        const double turn = gp_Vec2d(center(), at(about)).Angle(gp_Vec2d(center(), point)),
                     place = about + turn / bend;
        if (beyond(place) == 0)
            return place;
        const double end = place - beyond(place);
        return end + gp_Vec2d(at(end), point).Dot(wayAt(end));
    }
};

// Where two pieces meet.
class Mitre
{
public:
    Mitre(const Piece& before, const Piece& after)
        : m_before(before), m_after(after), m_corner(after.start),
          m_turn(before.wayAt(before.length).Angle(after.way))
    {
    }

    bool isSmooth() const
    {
        constexpr double least = 1e-7; // radians
        return std::fabs(m_turn) < least;
    }
    bool isFlat() const { return m_before.isStraight() && m_after.isStraight(); }

    // Where the lines meet that run that far beside both.
    gp_Pnt2d at(double aside) const
    {
        if (isSmooth())
            return m_after.at(0, aside);
        // By this the lines beside two straight pieces meet: after a quarter turn to the left,
        // aside 2 gives 2 * tan(45°) = 2 past the corner, and aside -2 gives 2 before it.
        const double place = aside * std::tan(m_turn / 2);
        // A place below 0 is on the outer side of the corner. There arcs that go on straight have
        // left their circles and meet as lines do; on the inner side the circles still count.
        const bool meetsStraight = (m_before.goesOnStraight || m_after.goesOnStraight) && place < 0;
        if (isFlat() || meetsStraight)
            return m_after.at(place, aside);
        if (m_before.spline || m_after.spline)
            return splinesMeet(aside);
        return m_before.isStraight()  ? lineMeets(m_before, m_after, aside)
               : m_after.isStraight() ? lineMeets(m_after, m_before, aside)
                                      : arcsMeet(aside);
    }

private:
    static double halfChord(double square)
    {
        // Below 0 the lines beside the pieces no longer reach each other, so there is no mitre at
        // this aside. At 0 they just touch, which still passes.
        if (square < 0)
            throw Refusal(Zorv::eBlendTooLarge);
        return std::sqrt(square);
    }

    gp_Pnt2d lineMeets(const Piece& line, const Piece& arc, double aside) const
    {
        // Cuts the line with the circle, both moved aside. With radius 10 to the left, a centre 6
        // to the left of the line and aside 2, away is 4, radius 8 and half the root of 48, about
        // 6.9. Of the two crossings, the one on the corner's side of the centre is taken.
        const double abreast = line.placeOf(arc.center(), 0), away = line.asideOf(arc.center()) - aside,
                     radius = 1 / arc.bend - aside, half = halfChord(radius * radius - away * away);
        return line.at(abreast + std::copysign(half, line.placeOf(m_corner, 0) - abreast), aside);
    }

    // Followed from the corner on.
    gp_Pnt2d splinesMeet(double aside) const
    {
        constexpr int steps = 8, tries = 20;
        constexpr double near = 1e-10;
        // The aside grows in eight steps, each starting from the places found by the last, so that
        // the result belongs to the crossing at the corner where the curves cross more than once.
        double before = m_before.length, after = 0;
        for (int step = 1; step <= steps; ++step) {
            const double away = aside * step / steps;
            const auto speedAt = [&](const Spot& spot) {
                // How fast the point beside the curve moves with its place: slower on the inside
                // of the bend, and not at all at the centre.
                return spot.way * (spot.speed * (1 - away * spot.bend));
            };
            // Just longer than near, so that the loop is entered.
            gp_Vec2d gap(near, near);
            for (int i = 0; i < tries && gap.Magnitude() > near; ++i) {
                const gp_Vec2d one = speedAt(m_before.spotAt(before)), other = speedAt(m_after.spotAt(after));
                gap = gp_Vec2d(m_before.at(before, away), m_after.at(after, away));
                const double across = one.Crossed(other);
                // Newton's step for both places at once: the cross products solve one * x - other
                // * y = gap, with x added to before and y to after.
                before += gap.Crossed(other) / across;
                after += gap.Crossed(one) / across;
            }
            // Asked as not less, so that a gap that has become NaN is refused too.
            if (!(gap.Magnitude() < 1e3 * near))
                throw Refusal(Zorv::eBlendTooLarge);
        }
        return m_after.at(after, aside);
    }

    gp_Pnt2d arcsMeet(double aside) const
    {
        const gp_Pnt2d center = m_before.center();
        // With two arcs of radius 10 to the left, centres 12 apart and aside 2, both radii are 8,
        // along is 6 and half the root of 64 - 36, about 5.3. Radii keep the sign of their bend,
        // but only their squares count.
        const gp_Vec2d between(center, m_after.center());
        const double gap = between.Magnitude(), one = 1 / m_before.bend - aside,
                     other = 1 / m_after.bend - aside,
                     along = (one * one - other * other + gap * gap) / (2 * gap),
                     half = halfChord(one * one - along * along);
        const gp_Vec2d way = between / gap, across = leftOf(way);
        // Again the crossing on the corner's side of the line between the centres, so that the
        // mitre starts at the corner.
        return center.Translated(way * along +
                                 across * std::copysign(half, gp_Vec2d(center, m_corner).Dot(across)));
    }

    const Piece &m_before, &m_after;
    const gp_Pnt2d m_corner;
    const double m_turn;
};

struct FlatPath {
    gp_Pln plane;
    std::vector<Piece> pieces;
    bool isRing = false;
};

// Of a ring also the one at its start, which comes first.
std::vector<Mitre> mitresOf(const FlatPath& path)
{
    std::vector<Mitre> mitres;
    // In a ring, mitre i lies before piece i; in an open path, before piece i + 1. mitreBefore
    // counts on this.
    for (std::size_t i = path.isRing ? 0 : 1; i < path.pieces.size(); ++i)
        mitres.emplace_back(i == 0 ? path.pieces.back() : path.pieces[i - 1], path.pieces[i]);
    return mitres;
}

struct Range {
    // Inside out at first, so that the first value sets both ends.
    double low = INFINITY, high = -INFINITY;

    void add(double value)
    {
        low = std::min(low, value);
        high = std::max(high, value);
    }
    double size() const { return high - low; }
};

class Moulding
{
public:
    Moulding(const FlatPath& path, const TopoDS_Wire& section)
        : m_plane(path.plane), m_pieces(path.pieces), m_isRing(path.isRing), m_mitres(mitresOf(path)),
          m_section(section)
    {
        gp_Trsf own;
        own.SetTransformation(frameAt(m_pieces.front(), 0));
        Bnd_Box room;
        BRepBndLib::AddOptimal(BRepBuilderAPI_Transform(section, own, true).Shape(), room, false, false);
        double along = 0, end = 0;
        // In the frame at the path's start x is the aside, y the height and z the way along the
        // path, hence the order of these arguments.
        room.Get(m_aside.low, m_height.low, along, m_aside.high, m_height.high, end);
        // The section must stand across the start of the path. If it doesn't, m_reaches stays
        // empty although addSides reads it, so stands has to be asked before body.
        m_isSquare = std::max(std::fabs(along), std::fabs(end)) < 1e-5;
        for (std::size_t i = 0; m_isSquare && i < m_pieces.size(); ++i)
            m_reaches.push_back(reachOf(m_pieces[i], mitreBefore(i), mitreBehind(i)));
    }

    bool stands() const { return m_isSquare; }

    TopoDS_Shape body(bool isSolid) const
    {
        std::vector<TopoDS_Shape> faces;
        for (std::size_t i = 0; i < m_pieces.size(); ++i)
            addSides(i, faces);
        // A ring has no ends to shut, and a sheet keeps them open.
        if (isSolid && !m_isRing)
            for (const auto& [piece, place] :
                 {std::pair(m_pieces.front(), 0.), {m_pieces.back(), m_pieces.back().length}})
                faces.push_back(BRepBuilderAPI_MakeFace(sectionAt(piece, place), true).Face());
        return sewn(faces, isSolid);
    }

private:
    const Mitre* mitreBefore(std::size_t piece) const
    {
        const Mitre* mitre = m_isRing ? &m_mitres[piece] : piece > 0 ? &m_mitres[piece - 1] : nullptr;
        // A smooth join counts as none: both pieces end there with the same section, so nothing
        // has to be cut.
        return mitre && !mitre->isSmooth() ? mitre : nullptr;
    }
    const Mitre* mitreBehind(std::size_t piece) const
    {
        const std::size_t next = piece + 1;
        return next < m_pieces.size() ? mitreBefore(next) : m_isRing ? mitreBefore(0) : nullptr;
    }

    gp_Pnt inSpace(const gp_Pnt2d& point) const { return ElSLib::Value(point.X(), point.Y(), m_plane); }
    gp_Dir inSpace(const gp_Vec2d& way) const
    {
        return gp_Dir(gp_Vec(m_plane.XAxis().Direction()) * way.X() +
                      gp_Vec(m_plane.YAxis().Direction()) * way.Y());
    }

    // Looking back along the path, with its left side to the right.
    gp_Ax3 frameAt(const Piece& piece, double place) const
    {
        const gp_Vec2d way = piece.wayAt(place);
        return {inSpace(piece.at(place)), inSpace(way), inSpace(leftOf(way))};
    }

    TopoDS_Wire sectionAt(const Piece& piece, double place) const
    {
        gp_Trsf move;
        // The section is given where the path starts, so its move is reckoned from the first
        // piece, whatever piece it goes to.
        move.SetDisplacement(frameAt(m_pieces.front(), 0), frameAt(piece, place));
        return TopoDS::Wire(BRepBuilderAPI_Transform(m_section, move, true).Shape());
    }

    TopoDS_Shape sidesAlong(const Piece& piece, double from, double to) const
    {
        constexpr double accuracy = 1e-6, angle = 1e-4;
        BRepOffsetAPI_MakePipeShell pipe(BRepBuilderAPI_MakeWire(piece.spline->between(from, to)).Wire());
        // Keeps the section upright: the plane's normal stays fixed in its frame, which otherwise
        // could turn with the curve.
        pipe.SetMode(m_plane.Position().Direction());
        pipe.SetTolerance(accuracy, accuracy, angle);
        pipe.Add(sectionAt(piece, from));
        pipe.Build();
        if (!pipe.IsDone())
            throw Standard_DomainError("no sides");
        return pipe.Shape();
    }

    TopoDS_Shape straightSides(const Piece& piece, double from, double to) const
    {
        // Also used for the tangents past an arc, where the way at from holds for the whole
        // stretch.
        return BRepPrimAPI_MakePrism(sectionAt(piece, from), gp_Vec(inSpace(piece.wayAt(from))) * (to - from))
            .Shape();
    }

    TopoDS_Shape sidesRound(const Piece& piece, double from, double to) const
    {
        // Length over radius: 15.7 on radius 10 is a quarter turn. Past a full turn, overlap
        // included, the sides would run into themselves.
        const double turn = (to - from) * std::fabs(piece.bend);
        if (turn > 2 * std::numbers::pi)
            throw Refusal(Zorv::eBlendTooLarge);
        const gp_Dir up = m_plane.Position().Direction();
        // A revolution goes counterclockwise about its axis, so a bend to the right needs the axis
        // upside down.
        const gp_Ax1 axis(inSpace(piece.center()), piece.bend > 0 ? up : up.Reversed());
        return BRepPrimAPI_MakeRevol(sectionAt(piece, from), axis, turn).Shape();
    }

    std::vector<TopoDS_Shape> sidesBetween(const Piece& piece, double from, double to) const
    {
        if (piece.spline)
            return {sidesAlong(piece, from, to)};
        if (piece.isStraight())
            return {straightSides(piece, from, to)};
        // Take an arc of length 20 from -3 to 24. If it goes on straight, the round part is 0 to
        // 20, with straight ones of 3 and 4 at its ends; if not, beyond is 0 and the circle runs
        // on the whole way.
        const double first = from - piece.beyond(from), last = to - piece.beyond(to);
        std::vector<TopoDS_Shape> sides{sidesRound(piece, first, last)};
        if (from < first)
            sides.push_back(straightSides(piece, from, first));
        if (last < to)
            sides.push_back(straightSides(piece, last, to));
        return sides;
    }

    // From one side of the section to the other, and a little beyond. Where arcs hardly meet any more, their
    // mitre runs far for a little of the width: its points stand evenly on it.
    std::vector<gp_Pnt2d> pointsOf(const Mitre& mitre) const
    {
        constexpr std::size_t parts = 64;
        constexpr double beyond = 0.01;
        const double edge = beyond * m_aside.size();
        std::vector<double> asides{m_aside.low - edge, m_aside.high + edge};
        std::vector<gp_Pnt2d> points{mitre.at(asides[0]), mitre.at(asides[1])};
        // Halves the widest step until there are 65 points. Between two lines the mitre is
        // straight, and its two ends will do.
        while (!mitre.isFlat() && points.size() <= parts) {
            std::size_t widest = 1;
            for (std::size_t i = 2; i < points.size(); ++i)
                if (points[i].Distance(points[i - 1]) > points[widest].Distance(points[widest - 1]))
                    widest = i;
            const auto at = static_cast<std::ptrdiff_t>(widest);
            const double between = std::midpoint(asides[widest - 1], asides[widest]);
            points.insert(points.begin() + at, mitre.at(between));
            asides.insert(asides.begin() + at, between);
        }
        return points;
    }

    TopoDS_Shape wallAt(const Mitre& mitre) const
    {
        constexpr double beyond = 0.01;
        // Lets the wall stand out above and below, so that its rims don't fall on the section's
        // edges: a height of 50 gets a wall of 51 that starts 0.5 lower.
        const double rim = beyond * m_height.size();
        const gp_Vec up(m_plane.Position().Direction());
        std::vector<gp_Pnt> points;
        std::vector<double> lengths;
        for (const gp_Pnt2d& point : pointsOf(mitre)) {
            const gp_Pnt foot = inSpace(point).Translated(up * (m_height.low - rim));
            // The distance run so far becomes the point's parameter, which keeps the curve even
            // where the points aren't.
            lengths.push_back(points.empty() ? 0 : lengths.back() + foot.Distance(points.back()));
            points.push_back(foot);
        }
        const TopoDS_Edge foot = mitre.isFlat()
                                     ? BRepBuilderAPI_MakeEdge(points.front(), points.back()).Edge()
                                     : BRepBuilderAPI_MakeEdge(interpolated(points, lengths)).Edge();
        return BRepPrimAPI_MakePrism(foot, up * (m_height.size() + 2 * rim)).Shape();
    }

    // How far the piece reaches over the whole width of the section.
    Range reachOf(const Piece& piece, const Mitre* before, const Mitre* behind) const
    {
        constexpr int samples = 32;
        Range reach;
        for (int i = 0; i <= samples; ++i) {
            const double aside = std::lerp(m_aside.low, m_aside.high, double(i) / samples),
                         from = before ? piece.placeOf(before->at(aside), 0) : 0,
                         to = behind ? piece.placeOf(behind->at(aside), piece.length) : piece.length;
            // Across the width and along the piece the samples advance together; the bend varies
            // only on splines.
            const double bend = piece.spotAt(piece.length * i / samples).bend;
            // Refused if the mitres have used up the piece at this aside, or if the section
            // reaches the centre of a bend: with radius 10 to the left and a section out to 12 on
            // the left, 12 * 0.1 = 1.2.
            if (from >= to || std::max(m_aside.low * bend, m_aside.high * bend) >= 1)
                throw Refusal(Zorv::eBlendTooLarge);
            reach.add(from);
            reach.add(to);
        }
        return reach;
    }

    void addSides(std::size_t number, std::vector<TopoDS_Shape>& faces) const
    {
        const Piece& piece = m_pieces[number];
        const Mitre *before = mitreBefore(number), *behind = mitreBehind(number);
        const Range& reach = m_reaches[number];
        // Walls must cut right through, so a mitred end is swept past its farthest reach by a
        // tenth of the width. An end without a mitre stops exactly where its neighbour or the end
        // face begins.
        const double more = 0.1 * m_aside.size();
        const std::vector<TopoDS_Shape> sides =
            sidesBetween(piece, before ? reach.low - more : 0, behind ? reach.high + more : piece.length);
        if (!before && !behind) {
            std::ranges::copy(sides, std::back_inserter(faces));
            return;
        }
        BRepAlgoAPI_Splitter cut;
        TopTools_ListOfShape cuttings, walls;
        for (const TopoDS_Shape& side : sides)
            cuttings.Append(side);
        for (const Mitre* mitre : {before, behind})
            if (mitre)
                walls.Append(wallAt(*mitre));
        // The sides are the arguments and the walls only tools, so the result holds parts of the
        // sides and none of the walls.
        cut.SetArguments(cuttings);
        cut.SetTools(walls);
        cut.Build();
        if (!cut.IsDone() || cut.HasErrors())
            throw Standard_DomainError("no mitre");
        for (TopExp_Explorer face(cut.Shape(), TopAbs_FACE); face.More(); face.Next())
            if (liesBetween(TopoDS::Face(face.Current()), piece, before, behind))
                faces.push_back(face.Current());
    }

    bool liesBetween(const TopoDS_Face& face, const Piece& piece, const Mitre* before,
                     const Mitre* behind) const
    {
        // Once cut, a face lies on one side of each wall, so a single inner point can speak for
        // it. It is compared with the mitre at its own aside, because the mitre runs slanting
        // across the width.
        gp_Pnt within;
        gp_Pnt2d flat;
        const Handle(IntTools_Context) context = new IntTools_Context;
        if (BOPTools_AlgoTools3D::PointInFace(face, within, flat, context) != 0)
            throw Standard_DomainError("it has no room");
        double u = 0, v = 0;
        ElSLib::Parameters(m_plane, within, u, v);
        const gp_Pnt2d point(u, v);
        const double aside = piece.asideOf(point), place = piece.placeOf(point, piece.length / 2);
        return (!before || place > piece.placeOf(before->at(aside), 0)) &&
               (!behind || place < piece.placeOf(behind->at(aside), piece.length));
    }

    const gp_Pln& m_plane;
    const std::vector<Piece>& m_pieces;
    const bool m_isRing;
    const std::vector<Mitre> m_mitres;
    const TopoDS_Wire m_section;
    Range m_aside, m_height;
    std::vector<Range> m_reaches;
    bool m_isSquare = false;
};

// They end wherever the spline has a corner, or only seems to.
std::vector<Piece> splinesOf(const TopoDS_Edge& edge, const gp_Pln& plane)
{
    constexpr double least = 1e-6;
    double first = 0, last = 0;
    Handle(Geom_Curve) whole = BRep_Tool::Curve(edge, first, last);
    whole = new Geom_TrimmedCurve(whole, first, last);
    if (edge.Orientation() == TopAbs_REVERSED)
        whole = whole->Reversed();
    // Read after the reversal, which changes the parameters that the intervals are given in. Where
    // only the speed jumps, the curve is split too, but the mitre there is smooth.
    const GeomAdaptor_Curve curve(whole);
    TColStd_Array1OfReal ends(1, curve.NbIntervals(GeomAbs_C1) + 1);
    curve.Intervals(ends, GeomAbs_C1);
    std::vector<Piece> pieces;
    for (int i = 1; i < ends.Length(); ++i) {
        const auto spline =
            std::make_shared<FlatSpline>(new Geom_TrimmedCurve(whole, ends(i), ends(i + 1)), plane);
        const Spot start = spline->at(0);
        // Near speed 0 the direction would come from dividing by almost nothing, and the angle of
        // the mitre with it.
        if (std::min(start.speed, spline->at(spline->length()).speed) < least)
            throw Standard_DomainError("its ends have no direction");
        pieces.push_back({start.point, start.way, spline->length(), 0, spline});
    }
    return pieces;
}

std::optional<Piece> pieceOf(const TopoDS_Edge& edge, const gp_Pln& plane)
{
    const BRepAdaptor_Curve curve(edge);
    const bool isReversed = edge.Orientation() == TopAbs_REVERSED;
    gp_Pnt start;
    gp_Vec way;
    curve.D1(isReversed ? curve.LastParameter() : curve.FirstParameter(), start, way);
    if (isReversed)
        way.Reverse();
    way.Normalize();
    Piece piece;
    double u = 0, v = 0;
    ElSLib::Parameters(plane, start, u, v);
    piece.start = {u, v};
    piece.way = {way.Dot(plane.XAxis().Direction()), way.Dot(plane.YAxis().Direction())};
    // On a line this is the length already; on a circle it is an angle, which the radius below
    // makes a length: 1.57 on radius 10 is 15.7.
    piece.length = curve.LastParameter() - curve.FirstParameter();
    if (curve.GetType() == GeomAbs_Line)
        return piece;
    if (curve.GetType() != GeomAbs_Circle)
        return {};
    const gp_Circ circle = curve.Circle();
    // Counterclockwise about the plane's normal is to the left, and running through the edge
    // backwards swaps the sides.
    const bool goesLeft = (circle.Axis().Direction().Dot(plane.Position().Direction()) > 0) != isReversed;
    piece.length *= circle.Radius();
    piece.bend = (goesLeft ? 1 : -1) / circle.Radius();
    return piece;
}

// None: it isn't flat, or has one piece only.
std::optional<FlatPath> flatPathOf(const TopoDS_Wire& path)
{
    const auto find = [&]() -> std::optional<FlatPath> {
        const BRepBuilderAPI_FindPlane flat(path);
        if (!flat.Found())
            return {};
        FlatPath own{flat.Plane()->Pln(), {}, path.Closed()};
        // Only in a right-handed plane is the left side counterclockwise about the normal, as the
        // signs of bends and the axes of revolution need it.
        if (!own.plane.Direct())
            own.plane.UReverse();
        // Goes from edge to edge as they join, so that each piece starts where the last one ended;
        // a Mitre takes its corner from the second piece alone.
        for (BRepTools_WireExplorer each(path); each.More(); each.Next()) {
            if (const std::optional<Piece> piece = pieceOf(each.Current(), own.plane))
                own.pieces.push_back(*piece);
            else
                std::ranges::copy(splinesOf(each.Current(), own.plane), std::back_inserter(own.pieces));
        }
        return own.pieces.size() < 2 ? std::nullopt : std::optional(own);
    };
    return guarded(find, std::nullopt);
}
} // namespace

static TopoDS_Shape moulding(const FlatPath& path, const TopoDS_Wire& section, bool isSolid)
{
    const auto whole = [&] {
        // Measuring happens here, outside the inner guard, so on a path of lines and arcs its
        // Refusal leaves this function, while a failure in body falls back to an empty shape.
        const Moulding body(path, section);
        return body.stands() ? guarded([&] { return body.body(isSolid); }, TopoDS_Shape()) : TopoDS_Shape();
    };
    // What is too narrow a bend for sides beside a spline may suit others who sweep.
    return std::ranges::any_of(path.pieces, &Piece::isSpline) ? guarded(whole, TopoDS_Shape()) : whole();
}

TopoDS_Shape moulding(const TopoDS_Wire& path, const TopoDS_Wire& section, bool isSolid)
{
    std::optional<FlatPath> flat = flatPathOf(path);
    if (!flat)
        return {};
    const auto asItBends = [&] { return moulding(*flat, section, isSolid); };
    // Guarded, so that a refusal with full circles still leaves the second try its chance.
    if (const TopoDS_Shape body = guarded(asItBends, TopoDS_Shape()); !body.IsNull())
        return body;
    // Perhaps its arcs curl away from their corner, as at the cusps of tracery.
    for (Piece& piece : flat->pieces)
        piece.goesOnStraight = piece.bend != 0;
    // Unguarded, so that a refusal from this last try can reach the caller. The pieces were
    // changed in place, and the mitres are worked out anew from them.
    return moulding(*flat, section, isSolid);
}

bool hasBentMitre(const TopoDS_Wire& path)
{
    const std::optional<FlatPath> flat = flatPathOf(path);
    // Asks for a real corner with an arc or a spline beside it. A path that isn't flat or has one
    // piece gives false.
    return flat && std::ranges::any_of(mitresOf(*flat), [](const Mitre& mitre) {
               return !mitre.isSmooth() && !mitre.isFlat();
           });
}
} // namespace zr::kernel
