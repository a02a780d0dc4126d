/*
 * Cuts a face into triangles in a plane where steps along u and v are all equally long, however
 * the surface bends. cutAsNet builds a Domain, which sets the steps, then a Border, which turns
 * the wires into rings of places. The rings go into a TriangleNet, addInside adds the crossings of
 * the steps between them, and the result is carried back into space. Border places must come first
 * in the net and keep their order, since their points are matched by number.
 */
#include "kernel/net_facets.h"

#include <algorithm>
#include <cmath>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepGProp_Face.hxx>
#include <BRepTools.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom_Surface.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Vertex.hxx>

#include "kernel/facet_steps.h"
#include "kernel/triangle_net.h"

namespace zr::kernel
{
namespace
{
struct Place {
    gp_Pnt2d flat; // in the parameters of the surface
    gp_Pnt point;
};
using Places = std::vector<Place>;

// A parameter, counted in steps that are as close together as the surface bends.
class Axis
{
public:
    Axis() = default;
    explicit Axis(std::vector<double> steps) : m_steps(std::move(steps)) {}
    const std::vector<double>& steps() const { return m_steps; } // with both ends

    // Takes the number of the next step, less the share still missing to it: with steps 0, 1 and
    // 4, the parameter 2.5 lies at 2 - 1.5 / 3 = 1.5. The search leaves out both ends, so there is
    // a step on either side, and parameters beyond the ends go on evenly. It needs two or more
    // rising steps.
    double countAt(double parameter) const
    {
        const auto to = std::upper_bound(m_steps.begin() + 1, m_steps.end() - 1, parameter);
        return double(to - m_steps.begin()) - (*to - parameter) / (*to - *(to - 1));
    }
    // Undoes countAt: 1.5 on steps 0, 1 and 4 gives 2.5. The clamp keeps the last count in the
    // interval before it, as no step follows.
    double parameterAt(double count) const
    {
        const auto from = static_cast<std::size_t>(std::clamp(count, 0., double(m_steps.size() - 2)));
        return std::lerp(m_steps[from], m_steps[from + 1], count - double(from));
    }

private:
    std::vector<double> m_steps;
};

// Triangles are made where each step is as long as any other: there none is pointed, and in space they are as
// long as the surface is straight.
class Domain
{
public:
    Domain(const TopoDS_Face& face, const IMeshTools_Parameters& fineness)
        : m_surface(BRep_Tool::Surface(face)), m_fineness(fineness)
    {
        m_fineness.Deflection /= 2; // what lies off along u and along v adds up
        double uLow = 0, uHigh = 0, vLow = 0, vHigh = 0;
        BRepTools::UVBounds(face, uLow, uHigh, vLow, vHigh);
        const GeomAdaptor_Surface used(m_surface, uLow, uHigh, vLow, vHigh);
        // The surface is split where it isn't C2, so the bend measured in one interval isn't taken
        // for that of the next.
        TColStd_Array1OfReal uKnots(1, used.NbUIntervals(GeomAbs_C2) + 1),
            vKnots(1, used.NbVIntervals(GeomAbs_C2) + 1);
        used.UIntervals(uKnots, GeomAbs_C2);
        used.VIntervals(vKnots, GeomAbs_C2);
        Pieces u(uKnots), v(vKnots);
        // measure also raises u.needed and v.needed, so it has to run before the counts are read.
        const double cells = measure(u, v);
        const double uCount = std::max(1., u.count()), vCount = std::max(1., v.count()),
                     more = std::sqrt(std::max(1., cells / (uCount * vCount)));
        // Both ways grow by the same factor: 4 by 5 steps, where 80 cells are needed, are asked
        // for as 8 by 10.
        m_u = Axis(u.steps(uCount * more));
        m_v = Axis(v.steps(vCount * more));
    }

    gp_XY placeOf(const gp_Pnt2d& flat) const { return {m_u.countAt(flat.X()), m_v.countAt(flat.Y())}; }
    gp_Pnt2d flat(const gp_XY& place) const
    {
        return {m_u.parameterAt(place.X()), m_v.parameterAt(place.Y())};
    }
    gp_Pnt pointAt(const gp_Pnt2d& place) const { return m_surface->Value(place.X(), place.Y()); }
    int uCount() const { return static_cast<int>(m_u.steps().size()) - 1; }
    int vCount() const { return static_cast<int>(m_v.steps().size()) - 1; }

private:
    // Gives how many cells between steps there must be at least: where lines run askew to each other, as on a
    // twisted bar, the surface lies off the two triangles between four places.
    double measure(Pieces& u, Pieces& v) const
    {
        double askew = 0;
        for (const auto& [i, j] : samples(u, v)) {
            gp_Pnt ignored;
            gp_Vec alongU, alongV, uu, vv, uv;
            m_surface->D2(u.middle(i), v.middle(j), ignored, alongU, alongV, uu, vv, uv);
            u.needed[i] = std::max(u.needed[i], stepsNeeded(alongU, uu, m_fineness));
            v.needed[j] = std::max(v.needed[j], stepsNeeded(alongV, vv, m_fineness));
            if (const gp_Vec normal = alongU ^ alongV; normal.Magnitude() > 0)
                askew = std::max(askew, std::fabs(uv * normal) / normal.Magnitude());
        }
        // A cell lies off its triangles by a quarter of the twist times its two widths. A twist of
        // 0.1 over a range of 10 by 2, with a Deflection of 0.05, needs 2 / 0.2 = 10 cells.
        return askew * (u.ends.back() - u.ends.front()) * (v.ends.back() - v.ends.front()) /
               (4 * m_fineness.Deflection);
    }

    // Along lines that are spread over the face both ways.
    static std::vector<std::pair<std::size_t, std::size_t>> samples(const Pieces& u, const Pieces& v)
    {
        // Eight lines each way reach each row and column without trying all pairs: with 15 values
        // of v, the lines along u lie at numbers 0, 2, 4 and on to 14. Repeated pairs do no harm,
        // as measure keeps the largest value.
        constexpr std::size_t lines = 8;
        const std::size_t uSize = u.needed.size(), vSize = v.needed.size();
        std::vector<std::pair<std::size_t, std::size_t>> all;
        for (std::size_t line = 0; line < lines; ++line) {
            for (std::size_t i = 0; i < uSize; ++i)
                all.emplace_back(i, line * (vSize - 1) / (lines - 1));
            for (std::size_t j = 0; j < vSize; ++j)
                all.emplace_back(line * (uSize - 1) / (lines - 1), j);
        }
        return all;
    }

    Handle(Geom_Surface) m_surface;
    IMeshTools_Parameters m_fineness;
    Axis m_u, m_v;
};

// A pole of a sphere, or the tip of a cone, is a line there.
Places placesAtTip(const TopoDS_Edge& edge, const Geom2d_Curve& flat, double first, double last, int count)
{
    Places places;
    // The places differ in the parameters but share one point in space; cutAsNet drops the
    // triangles that collapse by this.
    for (int i = 0; i <= count; ++i)
        places.push_back({flat.Value(std::lerp(first, last, double(i) / count)),
                          BRep_Tool::Pnt(TopExp::FirstVertex(edge))});
    return places;
}

class Border
{
public:
    Border(const TopoDS_Face& face, BorderLines& lines, const Domain& domain)
        : m_face(face), m_lines(lines), m_domain(domain)
    {
        for (TopExp_Explorer wire(face, TopAbs_WIRE); wire.More(); wire.Next())
            if (Places ring = ringOf(wire.Current()); ring.size() > 2)
                m_rings.push_back(std::move(ring));
        // The outline goes round the others.
        std::ranges::sort(m_rings, std::greater(), [&](const Places& ring) { return sizeOf(ring); });
    }
    const std::vector<Places>& rings() const { return m_rings; }

private:
    Places sideOf(const TopoDS_Edge& edge) const
    {
        double first = 0, last = 0;
        // A seam occurs twice in its wire, and the edge's orientation picks which of its two flat
        // curves is meant.
        const Handle(Geom2d_Curve) flat = BRep_Tool::CurveOnSurface(edge, m_face, first, last);
        Places places;
        if (BRep_Tool::Degenerated(edge)) {
            places = placesAtTip(edge, *flat, first, last, m_domain.uCount());
        } else {
            // Points come from the edge's line, not from the surface. The line's parameters also
            // serve the flat curve, which therefore has to run in step with the edge.
            const BorderLines::Line& line = m_lines.along(edge);
            for (std::size_t i = 0; i < line.points.size(); ++i)
                places.push_back({flat->Value(line.parameters[i]), line.points[i]});
        }
        if (edge.Orientation() == TopAbs_REVERSED)
            std::ranges::reverse(places);
        return places;
    }

    // Its edges needn't follow each other. Those that lie within the face bound nothing.
    Places ringOf(const TopoDS_Shape& wire) const
    {
        std::vector<Places> sides;
        for (TopExp_Explorer edge(wire, TopAbs_EDGE); edge.More(); edge.Next())
            if (const TopAbs_Orientation way = edge.Current().Orientation();
                way == TopAbs_FORWARD || way == TopAbs_REVERSED)
                sides.push_back(sideOf(TopoDS::Edge(edge.Current())));
        Places ring;
        while (!sides.empty()) {
            // Nearness is measured in the parameters, as both sides of a seam lie at the same
            // points in space.
            const auto next =
                ring.empty() ? sides.begin() : std::ranges::min_element(sides, {}, [&](const Places& side) {
                    return side.front().flat.SquareDistance(m_end);
                });
            // The last place is left to the next side, which starts there: four sides of 5 places
            // give a ring of 16.
            ring.insert(ring.end(), next->begin(), next->end() - 1);
            m_end = next->back().flat;
            sides.erase(next);
        }
        return ring;
    }

    double sizeOf(const Places& ring) const
    {
        // This is twice the area, which is enough for sorting; the sign tells only the way round.
        double area = 0;
        for (std::size_t i = 0, from = ring.size() - 1; i < ring.size(); from = i++)
            area += ring[from].flat.XY().Crossed(ring[i].flat.XY());
        return std::fabs(area);
    }

    const TopoDS_Face m_face;
    BorderLines& m_lines;
    const Domain& m_domain;
    std::vector<Places> m_rings;
    mutable gp_Pnt2d m_end;
};

// Where a line across the rings enters and leaves what is between them.
std::vector<double> crossingsAt(double y, const std::vector<TriangleNet::Ring>& rings)
{
    std::vector<double> crossings;
    for (const TriangleNet::Ring& ring : rings)
        for (std::size_t i = 0, from = ring.size() - 1; i < ring.size(); from = i++) {
            // A corner right on the line counts as below it, so a ring passing through is counted
            // once. Level sides are never counted, which also keeps the divisor from being zero.
            // From (0, 1) to (4, 3), the line at 2 is crossed at 2.
            const gp_XY &a = ring[from], &b = ring[i];
            if ((a.Y() > y) != (b.Y() > y))
                crossings.push_back(std::lerp(a.X(), b.X(), (y - a.Y()) / (b.Y() - a.Y())));
        }
    std::ranges::sort(crossings);
    return crossings;
}

// Holes that touch the outline, as at the pole of a sphere, draw back from it by less than anybody sees.
std::vector<TriangleNet::Ring> parted(std::vector<TriangleNet::Ring> rings)
{
    constexpr double little = 1e-5;
    for (std::size_t hole = 1; hole < rings.size(); ++hole) {
        // Neighbours are read from a copy, so none has moved yet. Between (2, 0) and (0, 2), a
        // corner at (0, 0) goes to (0.00001, 0.00001).
        const TriangleNet::Ring ring = rings[hole];
        for (std::size_t i = 0; i < ring.size(); ++i) {
            const gp_XY between =
                (ring[(i + ring.size() - 1) % ring.size()] + ring[(i + 1) % ring.size()]) / 2;
            rings[hole][i] += (between - ring[i]) * little;
        }
    }
    return rings;
}

void addInside(TriangleNet& net, const std::vector<TriangleNet::Ring>& rings, const Domain& domain)
{
    for (int v = 1; v < domain.vCount(); ++v) {
        const std::vector<double> crossings = crossingsAt(v, rings);
        // A place is inside if an odd number of crossings lies at or before it: with crossings at
        // 1.5 and 6.2, places 2 to 6 are added.
        for (int u = 1; u < domain.uCount(); ++u)
            if ((std::ranges::upper_bound(crossings, u) - crossings.begin()) % 2 == 1)
                net.add({double(u), double(v)});
    }
}
} // namespace

// made must come in without points, since the triangles number them from 0. It stays untouched if
// the answer is false.
bool cutAsNet(const TopoDS_Face& oriented, BorderLines& lines, const IMeshTools_Parameters& fineness,
              Facets::Face& made)
{
    const TopoDS_Face face = TopoDS::Face(oriented.Oriented(TopAbs_FORWARD));
    const Domain domain(face, fineness);
    const Border border(face, lines, domain);
    std::vector<TriangleNet::Ring> rings;
    std::vector<gp_Pnt> points;
    for (const Places& ring : border.rings()) {
        TriangleNet::Ring& flat = rings.emplace_back();
        for (const Place& place : ring) {
            flat.push_back(domain.placeOf(place.flat));
            points.push_back(place.point);
        }
    }
    TriangleNet net(rings);
    if (!net.isWhole())
        net = TriangleNet(parted(rings));
    if (!net.isWhole())
        return false;
    addInside(net, rings, domain);

    const BRepGProp_Face sides(oriented);
    for (std::size_t i = 0; i < net.places().size(); ++i) {
        const gp_Pnt2d flat = domain.flat(net.places()[i]);
        // Border places keep their own points, even where parted has shifted them in the plane;
        // those added inside are read from the surface.
        if (i >= points.size())
            points.push_back(domain.pointAt(flat));
        gp_Pnt ignored;
        gp_Vec normal;
        sides.Normal(flat.X(), flat.Y(), ignored, normal);
        made.points.emplace_back(points[i].X(), points[i].Y(), points[i].Z());
        made.normals.push_back(ZrGeVector3d(normal.X(), normal.Y(), normal.Z()).normal());
    }
    // BRepGProp_Face already turns the normals of a reversed face; swapping b and c makes the
    // triangles go round to match.
    const bool isTurned = oriented.Orientation() == TopAbs_REVERSED;
    for (const TriangleNet::Triangle& triangle : net.triangles()) {
        const auto [a, b, c] = triangle.corners;
        const auto isOne = [&](int i, int j) {
            return made.points[static_cast<std::size_t>(i)] == made.points[static_cast<std::size_t>(j)];
        };
        if (!isOne(a, b) && !isOne(b, c) && !isOne(c, a)) // at a tip or a seam
            made.triangles.insert(made.triangles.end(), {a, isTurned ? c : b, isTurned ? b : c});
    }
    return true;
}
} // namespace zr::kernel
