/*
 * Builds a solid over a flat loop of lines and arcs whose sides lean evenly up to a top plane. The
 * loop is read into directed pieces, turned so that the body lies to their left, which later steps
 * need to tell inwards from outwards. Each piece gives a side face and, unless it shrinks to a
 * point, an edge of the top outline; its neighbours settle where the side ends. Foot, sides and
 * top are then sewn together. Loops that can't be treated so end in a Standard_DomainError.
 */
#include "kernel/bodies/pointed_corners.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRepTools_WireExplorer.hxx>
#include <gp_Ax1.hxx>
#include <gp_Circ.hxx>
#include <gp_Pln.hxx>
#include <Standard_DomainError.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Wire.hxx>

#include "kernel/bodies/skins.h"
#include "kernel/guard/guarded.h"
#include "kernel/sheets/sheets.h"

namespace zr::kernel
{
namespace
{
constexpr double near = 1e-6;

[[noreturn]] void refuse()
{
    throw Standard_DomainError("the sides meet below the top");
}

// A straight piece of the outline, or an arc, in its direction. The body lies to its left.
struct Piece {
    gp_Pnt start, end;
    gp_Vec leaves, arrives; // 1 long
    std::optional<gp_Circ> arc = {};

    explicit Piece(const TopoDS_Edge& edge)
    {
        const BRepAdaptor_Curve curve(edge);
        curve.D1(curve.FirstParameter(), start, leaves);
        curve.D1(curve.LastParameter(), end, arrives);
        if (edge.Orientation() == TopAbs_REVERSED)
            turnRound();
        leaves.Normalize();
        arrives.Normalize();
        if (curve.GetType() == GeomAbs_Circle)
            arc = curve.Circle();
        else if (curve.GetType() != GeomAbs_Line)
            refuse();
    }

    // The circle keeps its own axis, which therefore tells nothing of the direction of an arc;
    // turnOf and addRound derive that from leaves.
    void turnRound()
    {
        std::swap(start, end);
        std::swap(leaves, arrives);
        leaves.Reverse();
        arrives.Reverse();
    }
};

class LeaningSides
{
public:
    // taper is in radians: a way 10 long with 0.1 gives an m_inwards of about 1.003. Below zero
    // the sides lean out.
    LeaningSides(const TopoDS_Wire& outline, const gp_Pln& plane, const gp_Vec& way, double taper)
        : m_outline(outline), m_plane(plane), m_way(way), m_up(way),
          m_inwards(way.Magnitude() * std::tan(taper))
    {
        if (!m_up.IsParallel(plane.Axis().Direction(), near))
            refuse();
        for (BRepTools_WireExplorer edge(outline); edge.More(); edge.Next())
            m_pieces.emplace_back(edge.Current());
        // Both the order and the pieces must turn, or the end of one would no longer be the start
        // of the next.
        if (areaToTheLeft() < 0) {
            std::ranges::reverse(m_pieces);
            for (Piece& piece : m_pieces)
                piece.turnRound();
        }
    }

    TopoDS_Shape body(Loop kind) const
    {
        std::vector<TopoDS_Shape> skin{BRepBuilderAPI_MakeFace(m_plane, m_outline, true).Face()};
        BRepBuilderAPI_MakeWire top;
        bool reachTop = true;
        for (std::size_t i = 0; i < m_pieces.size(); ++i)
            if (m_pieces[i].arc)
                addRound(i, skin, top);
            else
                reachTop &= addFlat(i, skin, top);
        if (!top.IsDone() && kind == Loop::Outline)
            refuse();
        // A side that shrank to nothing at the top may leave a skin that closes without a top
        // face, so that is tried first. If it gives null, the way with a top face follows.
        if (!reachTop) // strokes of one width end in a ridge
            if (const TopoDS_Shape body = guarded([&] { return sewn(skin, true); }, TopoDS_Shape());
                !body.IsNull())
                return body;
        if (top.IsDone()) // else it is a cone
            skin.push_back(BRepBuilderAPI_MakeFace(top.Wire(), true).Face());
        BRepBuilderAPI_Sewing sewing(10 * near);
        for (const TopoDS_Shape& face : skin)
            sewing.Add(face);
        sewing.Perform();
        return solidIn(sewing.SewedShape());
    }

private:
    using Places = std::vector<gp_Pnt>;

    // Twice the signed area: a fan of cross products over the chords, plus radius² * (turn - sin
    // turn) for each arc. A half circle of radius 2 adds 4 * pi, twice the 2 * pi of the half
    // disc.
    double areaToTheLeft() const
    {
        gp_Vec area;
        const gp_Pnt& first = m_pieces.front().start;
        for (const Piece& piece : m_pieces) {
            area += gp_Vec(first, piece.start) ^ gp_Vec(first, piece.end);
            if (piece.arc) // beyond its chord
                area += (gp_Vec(piece.arc->Location(), piece.start) ^ piece.leaves) *
                        (piece.arc->Radius() * turnOf(piece) - std::sin(turnOf(piece)) * piece.arc->Radius());
        }
        return area * gp_Vec(m_up);
    }

    // AngleWithRef gives -pi to pi. Three quarters of a circle come out as -pi / 2 and are lifted
    // to 3 * pi / 2; a full circle gives 0 and becomes 2 * pi.
    double turnOf(const Piece& arc) const // above 0
    {
        const gp_Vec from(arc.arc->Location(), arc.start), to(arc.arc->Location(), arc.end);
        const double turn = from.AngleWithRef(to, from ^ arc.leaves);
        return turn > near ? turn : turn + 2 * M_PI;
    }

    // An arc with its centre on the body's side shrinks as the sides lean in, the other kind
    // grows: with radius 2 and m_inwards 3 they give -1 and 5.
    double radiusAtTop(const Piece& arc) const // below 0: it ends in a point before
    {
        const bool isCentreWithin = (gp_Vec(m_up) ^ arc.leaves) * gp_Vec(arc.start, arc.arc->Location()) > 0;
        return arc.arc->Radius() - (isCentreWithin ? m_inwards : -m_inwards);
    }

    // The tip of the cone, above the centre: with radius 2 and m_inwards 3 it lies two thirds of
    // the way up. Ask for it only where radiusAtTop is about zero or below.
    gp_Pnt pointOf(const Piece& arc) const
    {
        return arc.arc->Location().Translated(m_way * (arc.arc->Radius() / std::abs(m_inwards)));
    }

    gp_Pnt atTop(const gp_Pnt& place, const gp_Vec& along) const
    {
        return place.Translated(m_way + (gp_Vec(m_up) ^ along) * m_inwards);
    }

    const Piece& beside(std::size_t piece, int step) const
    {
        const auto count = std::ssize(m_pieces), place = static_cast<std::ptrdiff_t>(piece) + step;
        return m_pieces[static_cast<std::size_t>((place % count + count) % count)];
    }

    static bool goesOn(const Piece& one, const Piece& next) { return one.arrives.Angle(next.leaves) < near; }

    // Shifts both lines to the top and cuts them there. Pieces along X and then Y that meet at
    // (10, 0), with m_inwards 1, give from (10, 1) and to (9, 0); the quotient is -1, so the
    // crossing is (9, 1). Parallel lines have none and are refused.
    gp_Pnt crossingAtTop(const Piece& one, const Piece& next) const
    {
        const gp_Pnt from = atTop(one.end, one.arrives), to = atTop(next.start, next.leaves);
        const gp_Vec gap(from, to);
        const double turn = (one.arrives ^ next.leaves) * gp_Vec(m_up);
        if (one.arc || next.arc || std::abs(turn) < near)
            refuse();
        return from.Translated(one.arrives * ((gap ^ next.leaves) * gp_Vec(m_up) / turn));
    }

    // From the end of a straight piece up to the top, where the one behind it begins.
    Places rise(std::size_t piece, bool atEnd) const
    {
        const int step = atEnd ? 1 : -1;
        const Piece &own = m_pieces[piece], &next = beside(piece, step);
        const gp_Pnt& foot = atEnd ? own.end : own.start;
        const auto crossing = [&](const Piece& other) {
            return atEnd ? crossingAtTop(own, other) : crossingAtTop(other, own);
        };
        if (!next.arc)
            return {foot, crossing(next)};
        if (!(atEnd ? goesOn(own, next) : goesOn(next, own)))
            refuse();
        if (radiusAtTop(next) > near)
            return {foot, atTop(foot, own.leaves)};
        // The arc runs out below the top, so this side follows it up to the tip and from there
        // meets the piece beyond the arc, which must be straight.
        const Piece& behind = beside(piece, 2 * step);
        if (!(atEnd ? goesOn(next, behind) : goesOn(behind, next)))
            refuse();
        return {foot, pointOf(next), crossing(behind)};
    }

    // False: it ends in a point there.
    bool addFlat(std::size_t piece, std::vector<TopoDS_Shape>& skin, BRepBuilderAPI_MakeWire& top) const
    {
        const Places before = rise(piece, false), after = rise(piece, true);
        // Measured along the piece, so a top edge that has turned round is negative: the
        // neighbours have met below the top.
        const double length = gp_Vec(before.back(), after.back()) * m_pieces[piece].leaves;
        if (length < -near)
            refuse();
        BRepBuilderAPI_MakePolygon border;
        for (const gp_Pnt& place : after)
            border.Add(place);
        for (auto place = before.rbegin(); place != before.rend(); ++place)
            border.Add(*place);
        border.Close();
        skin.push_back(BRepBuilderAPI_MakeFace(border.Wire(), true).Face());
        if (length < near)
            return false;
        top.Add(BRepBuilderAPI_MakeEdge(before.back(), after.back()).Edge());
        return true;
    }

    // Turns the slanting line at the arc's start about the centre. The axis is taken from the
    // direction of travel, so a positive turn follows the arc whichever way its circle runs. An
    // arc that ends in a point adds no top edge, as its neighbours meet there directly.
    void addRound(std::size_t piece, std::vector<TopoDS_Shape>& skin, BRepBuilderAPI_MakeWire& top) const
    {
        const Piece& own = m_pieces[piece];
        const double radius = radiusAtTop(own);
        const gp_Ax1 axis(own.arc->Location(), gp_Dir(gp_Vec(own.arc->Location(), own.start) ^ own.leaves));
        const gp_Pnt end = radius > near ? atTop(own.start, own.leaves) : pointOf(own);
        skin.push_back(
            BRepPrimAPI_MakeRevol(BRepBuilderAPI_MakeEdge(own.start, end).Edge(), axis, turnOf(own)).Shape());
        if (radius <= near)
            return;
        const gp_Circ arc(gp_Ax2(own.arc->Location().Translated(m_way), axis.Direction()), radius);
        top.Add(BRepBuilderAPI_MakeEdge(arc, end, atTop(own.end, own.arrives)).Edge());
    }

    const TopoDS_Wire m_outline;
    const gp_Pln m_plane;
    const gp_Vec m_way;
    const gp_Dir m_up;
    const double m_inwards; // at the top
    std::vector<Piece> m_pieces;
};
} // namespace

TopoDS_Shape leaningPastCorners(Loop kind, const TopoDS_Wire& loop, const gp_Pln& plane, const gp_Vec& way,
                                double taper)
{
    return LeaningSides(loop, plane, way, taper).body(kind);
}
} // namespace zr::kernel
