/*
 * Builds faces on a cylinder, cone, sphere or torus from their borders alone. Each border is laid
 * flat in U and V and unrolled so that its edges follow without jumps; then the seams are chosen,
 * the edges shifted by whole turns to lie between them, seam and pole edges added, and the surface
 * cut along all of these. Borders must be added before made(), which shifts the stored edges and
 * so runs once. The given edges themselves gain curves on the surface; an empty result means that
 * no face came about.
 */
#include "kernel/forms/round_faces.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <ranges>

#include <BOPAlgo_BuilderFace.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Line.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_SphericalSurface.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <GeomProjLib.hxx>
#include <ShapeAnalysis_FreeBounds.hxx>
#include <ShapeFix_Edge.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Vertex.hxx>
#include <TopTools_HSequenceOfShape.hxx>
#include <TopTools_ListOfShape.hxx>
#include <TopTools_MapOfShape.hxx>

namespace zr::kernel
{
namespace
{

constexpr double turn = 2 * M_PI, tolerance = 1e-6;
constexpr double near = 1e-5;      // in parameters, which are angles here where it matters
constexpr double alongSeam = 1e-4; // edges that were computed lie beside it by so much

enum Way { U, V };
Way other(Way way)
{
    return way == U ? V : U;
}
double in(const gp_Pnt2d& point, Way way)
{
    return way == U ? point.X() : point.Y();
}

// The nearest whole number of turns, as a distance: 6.0 / 6.283 rounds to 1 and gives 6.283, while
// 3.0 gives 0.
double roundedTurns(double distance)
{
    return std::round(distance / turn) * turn;
}
bool isOnSeam(const gp_Pnt2d& point, Way seam, double within = near)
{
    return std::abs(in(point, seam) - roundedTurns(in(point, seam))) < within;
}

// An edge in the plane of U and V. The curve keeps the edge's own direction while the points run
// as the border does, and both must move together.
struct FlatEdge {
    TopoDS_Edge edge; // of a pole that the border runs through, too
    Handle(Geom2d_Curve) curve;
    std::vector<gp_Pnt2d> points; // as the border runs

    void move(Way way, double distance)
    {
        if (distance == 0)
            return;
        const gp_Vec2d offset(way == U ? distance : 0, way == V ? distance : 0);
        // Translated() gives a new curve: the one that the edge itself holds may be the same
        // object and has to stay where it is.
        curve = Handle(Geom2d_Curve)::DownCast(curve->Translated(offset));
        for (gp_Pnt2d& point : points)
            point.Translate(offset);
    }
    // All points must lie there, not the ends alone: a full circle round a cylinder can begin and
    // end on the seam, yet its middle is at pi.
    bool runsAlongSeam(Way seam) const
    {
        return std::ranges::all_of(
            points, [seam](const gp_Pnt2d& point) { return isOnSeam(point, seam, alongSeam); });
    }
};

// One border. A circle round a cylinder has one turn in U, a hole in its side has none; the area
// tells an outer border from a hole only where both turns are 0.
struct Loop {
    std::vector<FlatEdge> edges;
    int turns[2] = {}; // round the surface, in U and V
    double area = 0;   // below 0: a hole

    double middle(Way way) const
    {
        double sum = 0;
        for (const FlatEdge& edge : edges)
            sum += in(edge.points[edge.points.size() / 2], way);
        return sum / static_cast<double>(edges.size());
    }
    void move(Way way, double distance)
    {
        for (FlatEdge& edge : edges)
            edge.move(way, distance);
    }
};

class RoundFace
{
public:
    // Poles are the places in V where the radius is 0. On a cone that is where RefRadius + V *
    // sin(angle) = 0: radius 10 and 30 degrees give V = -20.
    explicit RoundFace(const Handle(Geom_Surface) & surface) : m_surface(surface)
    {
        m_isRing = surface->IsKind(STANDARD_TYPE(Geom_ToroidalSurface));
        if (surface->IsKind(STANDARD_TYPE(Geom_SphericalSurface)))
            m_poles = {{-M_PI / 2}, {M_PI / 2}};
        else if (const auto cone = Handle(Geom_ConicalSurface)::DownCast(surface))
            m_poles = {{-cone->RefRadius() / std::sin(cone->SemiAngle())}};
    }

    static bool isPossibleOn(const Handle(Geom_Surface) & surface)
    {
        return surface->IsKind(STANDARD_TYPE(Geom_CylindricalSurface)) ||
               surface->IsKind(STANDARD_TYPE(Geom_ConicalSurface)) ||
               surface->IsKind(STANDARD_TYPE(Geom_SphericalSurface)) ||
               surface->IsKind(STANDARD_TYPE(Geom_ToroidalSurface));
    }

    // False: its edges don't join.
    bool add(const TopoDS_Wire& border)
    {
        Loop loop;
        for (TopoDS_Iterator each(border); each.More(); each.Next())
            if (!addEdge(loop, TopoDS::Edge(each.Value())))
                return false;
        if (loop.edges.empty())
            return true;
        // A wire may list its edges against their direction. Only the list is reversed then, since
        // unroll() needs each edge to begin where the one before it ends.
        if (loop.edges.size() > 1 && !isFollowedBy(loop.edges[0], loop.edges[1]))
            std::reverse(loop.edges.begin(), loop.edges.end());
        if (!unroll(loop))
            return false;
        m_loops.push_back(std::move(loop));
        return true;
    }

    std::vector<TopoDS_Face> made()
    {
        if (m_loops.empty() || !chooseSeams() || !placeEdges())
            return {};
        // Seams come first, while the edges are still counted from m_origin, as nodesOf() expects;
        // after that the edges go back to the surface's own parameters.
        for (const Way way : {U, V})
            if (m_hasSeam[way])
                addSeam(way);
        for (FlatEdge* const edge : edges()) {
            for (const Way way : {U, V})
                edge->move(way, m_origin[way]);
            m_builder.UpdateEdge(edge->edge, edge->curve, m_surface, TopLoc_Location(), tolerance);
            m_builder.SameParameter(edge->edge, BRep_Tool::Degenerated(edge->edge)); // as near as found
            m_parts.Append(edge->edge);
        }
        TopoDS_Face whole;
        m_builder.MakeFace(whole, m_surface, tolerance);
        BOPAlgo_BuilderFace cut;
        cut.SetFace(whole);
        cut.SetShapes(m_parts);
        cut.Perform();
        std::vector<TopoDS_Face> faces;
        if (!cut.HasErrors())
            for (const TopoDS_Shape& face : cut.Areas())
                faces.push_back(TopoDS::Face(face));
        return faces;
    }

private:
    // A pole that a border runs through already has its vertex and edge there, so isOnBorder keeps
    // nodesOf() from adding another.
    struct Pole {
        double place = 0; // in V
        bool isOnBorder = false;
    };
    struct Node { // where the seam meets a border, or ends
        double place = 0;
        TopoDS_Vertex vertex;
        bool isPole = false;
    };

    bool addEdge(Loop& loop, const TopoDS_Edge& edge)
    {
        // An even number of steps puts the point at index 12 of 25 in the exact middle of the
        // edge's range, which middle() and placeBesideSeam() take for its position.
        constexpr int steps = 24;
        addFlatCurve(edge);
        FlatEdge flat{edge, nullptr, {}};
        double first = 0, last = 0;
        flat.curve = BRep_Tool::CurveOnSurface(edge, m_surface, TopLoc_Location(), first, last);
        if (flat.curve.IsNull())
            return false;
        for (int i = 0; i <= steps; ++i)
            flat.points.push_back(flat.curve->Value(first + (last - first) * i / steps));
        if (edge.Orientation() == TopAbs_REVERSED)
            std::reverse(flat.points.begin(), flat.points.end());
        loop.edges.push_back(std::move(flat));
        return true;
    }

    // Nearer than a repair would add it: volumes depend on it.
    void addFlatCurve(const TopoDS_Edge& edge) const
    {
        double first = 0, last = 0, reached = 1e-8;
        const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, first, last);
        const Handle(Geom2d_Curve) flat = GeomProjLib::Curve2d(curve, first, last, m_surface, reached);
        const auto isNear = [&](double at) {
            const gp_Pnt2d place = flat->Value(at);
            return m_surface->Value(place.X(), place.Y()).Distance(curve->Value(at)) < tolerance;
        };
        // The projection is taken if both ends and the middle come back within 1e-6 of the edge in
        // space; otherwise ShapeFix_Edge makes the curve. The null test must stay in front, as
        // isNear() uses the curve.
        if (!flat.IsNull() && isNear(first) && isNear((first + last) / 2) && isNear(last))
            m_builder.UpdateEdge(edge, flat, m_surface, TopLoc_Location(), tolerance);
        else
            ShapeFix_Edge().FixAddPCurve(edge, m_surface, TopLoc_Location(), false, tolerance);
    }

    static bool isFollowedBy(const FlatEdge& edge, const FlatEdge& next)
    {
        return TopExp::LastVertex(edge.edge, true).IsSame(TopExp::FirstVertex(next.edge, true));
    }

    // Each edge goes on where the one before ends. False: they don't join.
    bool unroll(Loop& loop)
    {
        std::vector<FlatEdge> edges = std::move(loop.edges);
        loop.edges.clear();
        for (std::size_t i = 0; i < edges.size(); ++i) {
            if (i > 0)
                moveBehind(loop, edges[i]);
            loop.edges.push_back(edges[i]);
        }
        // A copy of the first edge closes the round: it is moved only so that a pole at the very
        // end gets its edge too, and is then dropped.
        FlatEdge first = loop.edges.front();
        moveBehind(loop, first);
        const gp_Pnt2d start = loop.edges.front().points.front(), end = loop.edges.back().points.back();
        for (const Way way : {U, V}) {
            const double distance = in(end, way) - in(start, way);
            // From U = 0 to 6.2832 makes one turn, back to 0 makes none; what remains beyond 1e-3
            // is a gap.
            loop.turns[way] = static_cast<int>(std::lround(distance / turn));
            if (std::abs(distance - loop.turns[way] * turn) > 1e-3)
                return false;
        }
        gp_Pnt2d before = end;
        for (const FlatEdge& edge : loop.edges)
            for (const gp_Pnt2d& point : edge.points) {
                loop.area += (before.X() * point.Y() - point.X() * before.Y()) / 2;
                before = point;
            }
        return true;
    }

    // In a pole the border turns: there is an edge that is but a point.
    void moveBehind(Loop& loop, FlatEdge& next)
    {
        const gp_Pnt2d end = loop.edges.back().points.back(), start = next.points.front();
        const auto pole = std::ranges::find_if(
            m_poles, [&](const Pole& each) { return std::abs(each.place - end.Y()) < near; });
        if (pole == m_poles.end()) {
            // Away from poles the next edge shifts by whole turns to the nearest fit: after an end
            // at 6.2, a start at 0.1 becomes 6.383. V repeats only on a torus.
            for (const Way way : {U, V})
                if (way == U || m_isRing)
                    next.move(way, roundedTurns(in(end, way) - in(start, way)));
            return;
        }
        pole->isOnBorder = true;
        const bool isAbove = loop.edges.back().points.front().Y() < end.Y(); // the material is below
        // U jumps in a pole, and the way taken must keep the material at the left: towards smaller
        // U at an upper pole, towards greater U at a lower one. From U = 1 to U = 2 that is -5.283
        // above and 1 below; equal places give a full turn.
        double distance = std::fmod(start.X() - end.X(), turn);
        if (isAbove ? distance > -near : distance < near)
            distance += isAbove ? -turn : turn;
        next.move(U, end.X() + distance - start.X());
        const TopoDS_Vertex vertex = TopExp::LastVertex(loop.edges.back().edge, true);
        const Node node{pole->place, vertex};
        FlatEdge point{
            poleEdge(node, std::min(end.X(), end.X() + distance), std::abs(distance)), nullptr, {}};
        if (isAbove)
            point.edge.Reverse();
        point.curve = new Geom2d_Line(gp_Pnt2d(0, pole->place), gp_Dir2d(1, 0));
        point.points = {end, gp_Pnt2d(end.X() + distance / 2, end.Y()),
                        gp_Pnt2d(end.X() + distance, end.Y())};
        loop.edges.push_back(point);
    }

    // A border that goes round in one direction needs the seam that it crosses; if borders go
    // round in both, there is no answer. A closed border with the material inside needs no seam.
    // With holes alone the whole surface is meant, and that is finite only on a torus, or on a
    // sphere with its two poles.
    bool chooseSeams()
    {
        bool goesRound[2] = {false, false}, hasBorderOutside = false;
        for (const Loop& loop : m_loops) {
            for (const Way way : {U, V})
                goesRound[way] = goesRound[way] || loop.turns[way] != 0;
            hasBorderOutside = hasBorderOutside || (!loop.turns[U] && !loop.turns[V] && loop.area > 0);
        }
        if (goesRound[U] && goesRound[V])
            return false;
        if (goesRound[U] || goesRound[V]) {
            m_hasSeam[U] = goesRound[U];
            m_hasSeam[V] = goesRound[V];
            return true;
        }
        if (hasBorderOutside)
            return true;
        m_hasSeam[U] = true; // there are only holes
        m_hasSeam[V] = m_isRing;
        return m_isRing || m_poles.size() == 2;
    }

    std::vector<FlatEdge*> edges()
    {
        std::vector<FlatEdge*> all;
        for (Loop& loop : m_loops)
            for (FlatEdge& edge : loop.edges)
                all.push_back(&edge);
        return all;
    }

    // Between the seams. False: one crosses a seam, wherever that runs.
    bool placeEdges()
    {
        for (const Way way : {U, V}) {
            if (m_hasSeam[way]) {
                const std::optional<double> origin = placeOfSeam(way);
                if (!origin)
                    return false;
                m_origin[way] = *origin;
                // The edges are shifted before the surface turns: placeBesideSeam() needs
                // m_origin, and turnSurface() sets it back to 0.
                for (FlatEdge* const edge : edges())
                    placeBesideSeam(*edge, way);
                if (way == U)
                    turnSurface();
            } else if (m_hasSeam[other(way)] && m_isRing) {
                placeBeyondFirst(way);
            } else if (way == U || m_isRing) {
                placeWithinBorder(way);
            }
        }
        return true;
    }

    // The surface's own seam lies at 0 then, as everybody expects.
    void turnSurface()
    {
        if (m_origin[U] == 0)
            return;
        const gp_Ax1 axis = Handle(Geom_ElementarySurface)::DownCast(m_surface)->Axis();
        m_surface = Handle(Geom_Surface)::DownCast(m_surface->Rotated(axis, m_origin[U]));
        m_origin[U] = 0;
    }

    // Where nothing is in the way, or borders have corners.
    std::optional<double> placeOfSeam(Way way)
    {
        // Where 0 fits, the surface can stay as it is, so that is tried first, unless a border has
        // a corner there; then the middle of the widest gap goes before it.
        std::vector<double> places = {0};
        bool isTouched = false;
        for (const FlatEdge* const edge : edges()) {
            places.push_back(in(edge->points.front(), way));
            isTouched = isTouched || isOnSeam(edge->points.front(), way);
        }
        if (isTouched && way == U)
            places.insert(places.begin(), middleOfWidestGap(way));
        const auto fits = [&](double place) {
            return std::ranges::all_of(edges(), [&](const FlatEdge* edge) {
                const auto [low, high] =
                    std::ranges::minmax(edge->points | std::views::transform([&](const gp_Pnt2d& p) {
                                            return in(p, way) - place;
                                        }));
                // Holds if the edge stays within one turn. From 1 to 5, 0 >= 1 - 1 is true; from 5
                // to 7, 0 >= 2 - 1 is not. A full circle spans the whole turn and so fits only
                // from its own start.
                return std::floor((low + alongSeam) / turn) >= std::ceil((high - alongSeam) / turn) - 1;
            });
        };
        const auto found = std::ranges::find_if(places, fits);
        return found == places.end() ? std::nullopt : std::optional(*found);
    }

    double middleOfWidestGap(Way way)
    {
        std::vector<double> places;
        for (const FlatEdge* const edge : edges())
            for (const gp_Pnt2d& point : edge->points)
                places.push_back(in(point, way) - std::floor(in(point, way) / turn) * turn);
        std::ranges::sort(places);
        // The first place again, one turn on, closes the round: 0, 1 and 2 leave gaps of 1, 1 and
        // 4.283, and the middle is 4.142.
        places.push_back(places.front() + turn);
        double widest = 0, middle = 0;
        for (std::size_t i = 0; i + 1 < places.size(); ++i)
            if (places[i + 1] - places[i] > widest) {
                widest = places[i + 1] - places[i];
                middle = (places[i] + places[i + 1]) / 2;
            }
        return middle;
    }

    void placeBesideSeam(FlatEdge& edge, Way way) const
    {
        edge.move(way, -m_origin[way]);
        if (edge.runsAlongSeam(way)) {
            const Way along = other(way);
            // An edge on the seam could lie at 0 or at a full turn. Running up a seam in U it has
            // the material at smaller U, so it goes to the far side; on a seam in V, running
            // towards greater U, it goes to 0.
            const bool isUp = in(edge.points.back(), along) > in(edge.points.front(), along);
            const double place = isUp == (way == U) ? turn : 0; // the material is at the left
            edge.move(way, place - roundedTurns(in(edge.points.front(), way)));
        } else {
            const double middle = in(edge.points[edge.points.size() / 2], way);
            edge.move(way, -std::floor(middle / turn) * turn);
        }
    }

    // A ring that is cut through: all lies within one turn behind the border where the material begins.
    void placeBeyondFirst(Way way)
    {
        // The material begins at a border that runs towards greater U, or, when U is the way,
        // towards smaller V. The other loops move by whole turns until their middles lie less than
        // one turn beyond it.
        const Way round = other(way);
        const auto first = std::find_if(m_loops.begin(), m_loops.end(), [&](const Loop& loop) {
            return way == V ? loop.turns[round] > 0 : loop.turns[round] < 0;
        });
        if (first == m_loops.end())
            return;
        const double start = first->middle(way);
        for (Loop& loop : m_loops)
            if (&loop != &*first)
                loop.move(way, -std::floor((loop.middle(way) - start) / turn) * turn);
    }

    // No seam: all holes lie within the one border that runs round them.
    void placeWithinBorder(Way way)
    {
        const auto spanOf = [way](const Loop& loop) {
            double low = INFINITY, high = -INFINITY;
            for (const FlatEdge& edge : loop.edges)
                for (const gp_Pnt2d& point : edge.points) {
                    low = std::min(low, in(point, way));
                    high = std::max(high, in(point, way));
                }
            return std::pair(low, high);
        };
        // The greatest area is the outer border, as holes count below 0. A hole that starts at 5.5
        // while the border starts at -1 moves by ceil(-1.03) = -1 turn to -0.783; `near` keeps one
        // that starts level with the border from jumping a turn ahead.
        const auto outside = std::ranges::max_element(m_loops, {}, &Loop::area);
        const double low = spanOf(*outside).first;
        for (Loop& loop : m_loops)
            if (&loop != &*outside)
                loop.move(way, std::ceil((low - near - spanOf(loop).first) / turn) * turn);
    }

    // The seam runs along U = 0 or V = 0.
    void addSeam(Way way)
    {
        // The nodes divide the seam into pieces, and each piece is judged by one place on it.
        // Pieces that a border already covers, or that lie outside the material, get no edge.
        std::vector<Node> nodes = nodesOf(way);
        std::ranges::sort(nodes, {}, &Node::place);
        const auto same = std::ranges::unique(
            nodes, [](const Node& a, const Node& b) { return std::abs(a.place - b.place) < near; });
        nodes.erase(same.begin(), same.end());
        for (std::size_t i = 0; i + 1 < nodes.size(); ++i) {
            const Node &from = nodes[i], &to = nodes[i + 1];
            const double between = from.place + 0.42 * (to.place - from.place); // borders touch in the middle
            if (isBorder(way, between) || !isInside(way, between))
                continue;
            addSeamEdge(way, from, to);
            if (from.isPole)
                m_parts.Append(poleEdge(from, m_origin[U], turn));
            if (to.isPole)
                m_parts.Append(poleEdge(to, m_origin[U], turn).Reversed());
        }
    }

    std::vector<Node> nodesOf(Way way)
    {
        const Way along = other(way);
        std::vector<Node> nodes;
        for (const FlatEdge* const edge : edges())
            for (const bool atEnd : {false, true}) {
                const gp_Pnt2d point = atEnd ? edge->points.back() : edge->points.front();
                if (isOnSeam(point, way))
                    nodes.push_back({in(point, along), atEnd ? TopExp::LastVertex(edge->edge, true)
                                                             : TopExp::FirstVertex(edge->edge, true)});
            }
        for (const Pole& pole : m_poles)
            if (!pole.isOnBorder)
                nodes.push_back({pole.place, newVertex(0, pole.place), true});
        // On a torus with both seams these cross in a single vertex, which is the start and the
        // end of either; m_corner keeps it for the second call.
        if (m_hasSeam[U] && m_hasSeam[V]) {
            if (m_corner.IsNull())
                m_corner = newVertex(0, 0);
            nodes.push_back({0, m_corner});
            nodes.push_back({turn, m_corner});
        }
        return nodes;
    }

    TopoDS_Vertex newVertex(double u, double v) const
    {
        TopoDS_Vertex vertex;
        m_builder.MakeVertex(vertex, m_surface->Value(u + m_origin[U], v + m_origin[V]), tolerance);
        return vertex;
    }

    bool isBorder(Way seam, double place)
    {
        const Way along = other(seam);
        return std::ranges::any_of(edges(), [&](const FlatEdge* edge) {
            const auto [low, high] =
                std::minmax({in(edge->points.front(), along), in(edge->points.back(), along)});
            return low < place && place < high && edge->runsAlongSeam(seam);
        });
    }

    // The first border that a line meets tells on which side of it the material is.
    bool isInside(Way seam, double place)
    {
        gp_Pnt2d point = seam == U ? gp_Pnt2d(0, place) : gp_Pnt2d(place, 0);
        if (const std::optional<bool> inside = isInside(point, seam))
            return *inside;
        // All the way round there is none: look along the seam's direction where there is one.
        double widest = 0, there = 0;
        // No border lies anywhere at this height, so a point moved along it has the same answer.
        // The middle of the widest step is chosen because a line the other way surely meets that
        // step.
        for (const FlatEdge* const edge : edges())
            for (std::size_t i = 0; i + 1 < edge->points.size(); ++i) {
                const double from = in(edge->points[i], seam), to = in(edge->points[i + 1], seam);
                if (std::abs(to - from) > widest) {
                    widest = std::abs(to - from);
                    there = (from + to) / 2;
                }
            }
        seam == U ? point.SetX(there) : point.SetY(there);
        return isInside(point, other(seam)).value_or(false);
    }

    // Looks along `way`, to both sides.
    std::optional<bool> isInside(const gp_Pnt2d& from, Way way)
    {
        const Way across = other(way);
        const double level = in(from, across);
        double nearest = INFINITY;
        std::optional<bool> inside;
        for (const FlatEdge* const edge : edges())
            for (std::size_t i = 0; i + 1 < edge->points.size(); ++i) {
                const gp_Pnt2d &a = edge->points[i], &b = edge->points[i + 1];
                const double low = in(a, across), high = in(b, across);
                // With <= at both ends, a border that passes through a corner exactly at the level
                // is counted once. A step that runs along the level is left out, which also spares
                // a division by 0.
                if ((low <= level) == (high <= level))
                    continue;
                const double place = in(a, way) + (in(b, way) - in(a, way)) * (level - low) / (high - low),
                             distance = place - in(from, way);
                if (std::abs(distance) < nearest) {
                    nearest = std::abs(distance);
                    // Along U, a border that goes up has the material at smaller U, so a point
                    // with that border ahead of it is inside, and one that has it behind is
                    // outside. Along V the sides change, hence the test for U.
                    inside = ((high > low) == (way == U)) == (distance > 0);
                }
            }
        return inside;
    }

    void addSeamEdge(Way way, const Node& from, const Node& to)
    {
        Handle(Geom_Curve) curve = way == U ? m_surface->UIso(m_origin[U]) : m_surface->VIso(m_origin[V]);
        if (const auto trimmed = Handle(Geom_TrimmedCurve)::DownCast(curve))
            curve = trimmed->BasisCurve();
        const gp_Dir2d along = way == U ? gp_Dir2d(0, 1) : gp_Dir2d(1, 0);
        // Their parameter is that of the surface.
        const gp_Pnt2d start = way == U ? gp_Pnt2d(m_origin[U], 0) : gp_Pnt2d(0, m_origin[V]);
        const gp_Vec2d round = way == U ? gp_Vec2d(turn, 0) : gp_Vec2d(0, turn);
        const Handle(Geom2d_Curve) low = new Geom2d_Line(start, along),
                                   high = new Geom2d_Line(start.Translated(round), along);
        TopoDS_Edge seam;
        m_builder.MakeEdge(seam, curve, tolerance);
        m_builder.Add(seam, from.vertex.Oriented(TopAbs_FORWARD));
        m_builder.Add(seam, to.vertex.Oriented(TopAbs_REVERSED));
        // The first curve belongs to the edge as it runs forward, the second to its reverse. Up a
        // seam in U the material at the left lies before the full turn, so `high` comes first;
        // along a seam in V it lies above 0, so `low` does.
        way == U ? m_builder.UpdateEdge(seam, high, low, m_surface, TopLoc_Location(), tolerance)
                 : m_builder.UpdateEdge(seam, low, high, m_surface, TopLoc_Location(), tolerance);
        m_builder.Continuity(seam, m_surface, m_surface, TopLoc_Location(), TopLoc_Location(), GeomAbs_CN);
        const double offset = m_origin[other(way)];
        m_builder.Range(seam, from.place + offset, to.place + offset);
        m_parts.Append(seam);
        m_parts.Append(seam.Reversed());
    }

    TopoDS_Edge poleEdge(const Node& pole, double start, double length) const
    {
        TopoDS_Edge point;
        // There is no curve in space: the edge is one point, begins and ends in the same vertex,
        // and has a length only in U, from start to start + length.
        m_builder.MakeEdge(point);
        m_builder.UpdateEdge(point, new Geom2d_Line(gp_Pnt2d(0, pole.place), gp_Dir2d(1, 0)), m_surface,
                             TopLoc_Location(), tolerance);
        m_builder.Add(point, pole.vertex.Oriented(TopAbs_FORWARD));
        m_builder.Add(point, pole.vertex.Oriented(TopAbs_REVERSED));
        m_builder.Range(point, start, start + length);
        m_builder.Degenerated(point, true);
        return point;
    }

    Handle(Geom_Surface) m_surface;
    bool m_isRing = false;
    std::vector<Pole> m_poles;
    double m_origin[2] = {0, 0}; // where the seams run; all places are counted from there
    std::vector<Loop> m_loops;
    bool m_hasSeam[2] = {false, false};
    TopoDS_Vertex m_corner; // where both seams of a ring cross
    BRep_Builder m_builder;
    TopTools_ListOfShape m_parts;
};

} // namespace

std::vector<TopoDS_Edge> realEdgesOf(const TopoDS_Face& face)
{
    std::vector<TopoDS_Edge> edges;
    // Edges of poles and seams are left out, because roundFaces() makes its own; a seam shows by
    // its two curves on the face.
    for (TopExp_Explorer each(face, TopAbs_EDGE); each.More(); each.Next())
        if (const TopoDS_Edge& edge = TopoDS::Edge(each.Current());
            !BRep_Tool::Degenerated(edge) && !BRep_Tool::IsClosed(edge, face))
            edges.push_back(edge);
    return edges;
}

std::vector<TopoDS_Wire> bordersOf(const std::vector<TopoDS_Edge>& edges)
{
    Handle(TopTools_HSequenceOfShape) all = new TopTools_HSequenceOfShape, wires;
    for (const TopoDS_Edge& edge : edges)
        all->Append(edge);
    // With `true` for shared, edges join only at a common vertex, not at corners that merely lie
    // close, so the distance of 0 plays no part.
    ShapeAnalysis_FreeBounds::ConnectEdgesToWires(all, 0, true, wires);
    std::vector<TopoDS_Wire> borders;
    for (int i = 1; i <= wires->Length(); ++i)
        borders.push_back(TopoDS::Wire(wires->Value(i)));
    return borders;
}

std::vector<TopoDS_Face> roundFaces(const Handle(Geom_Surface) & surface,
                                    const std::vector<TopoDS_Wire>& borders)
{
    if (!RoundFace::isPossibleOn(surface))
        return {};
    // The map disregards direction, so an edge that comes twice, as a seam would, ends the work
    // before any border is laid flat.
    TopTools_MapOfShape edges;
    for (const TopoDS_Wire& border : borders)
        for (TopoDS_Iterator edge(border); edge.More(); edge.Next())
            if (!edges.Add(edge.Value()))
                return {};
    RoundFace face(surface);
    for (const TopoDS_Wire& border : borders)
        if (!face.add(border))
            return {};
    return face.made();
}

} // namespace zr::kernel
