#include "kernel/facets/net_facets.h"

#include <algorithm>
#include <cmath>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepGProp_Face.hxx>
#include <Geom2d_Curve.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Vertex.hxx>

#include "kernel/facets/triangle_net.h"

namespace zr::kernel
{
namespace
{
struct Place {
    gp_Pnt2d flat; // in the parameters of the surface
    gp_Pnt point;
};
using Places = std::vector<Place>;

// A pole of a sphere, or the tip of a cone, is a line there.
Places placesAtTip(const TopoDS_Edge& edge, const Geom2d_Curve& flat, double first, double last, int count)
{
    Places places;
    for (int i = 0; i <= count; ++i)
        places.push_back({flat.Value(std::lerp(first, last, double(i) / count)),
                          BRep_Tool::Pnt(TopExp::FirstVertex(edge))});
    return places;
}

class Border
{
public:
    Border(const TopoDS_Face& face, BorderLines& lines, const StepGrid& grid)
        : m_face(face), m_lines(lines), m_grid(grid)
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
        const Handle(Geom2d_Curve) flat = BRep_Tool::CurveOnSurface(edge, m_face, first, last);
        Places places;
        if (BRep_Tool::Degenerated(edge)) {
            places = placesAtTip(edge, *flat, first, last, m_grid.uCount());
        } else {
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
        gp_Pnt2d start, end; // of the last side
        // Where a line joins the two borders of a flat ring, the inner one comes before the way back.
        const auto way = [&](const Places& side) {
            constexpr double share = 0.01; // of its length: the inner one may be a little open
            const double near = share * side.front().flat.Distance(side.back().flat);
            const bool leadsBack = side.back().flat.Distance(start) < near;
            return side.front().flat.Distance(end) + (leadsBack ? near : 0);
        };
        while (!sides.empty()) {
            const auto next = ring.empty() ? sides.begin() : std::ranges::min_element(sides, {}, way);
            ring.insert(ring.end(), next->begin(), next->end() - 1);
            start = next->front().flat;
            end = next->back().flat;
            sides.erase(next);
        }
        return ring;
    }

    double sizeOf(const Places& ring) const
    {
        double area = 0;
        for (std::size_t i = 0, from = ring.size() - 1; i < ring.size(); from = i++)
            area += ring[from].flat.XY().Crossed(ring[i].flat.XY());
        return std::fabs(area);
    }

    const TopoDS_Face m_face;
    BorderLines& m_lines;
    const StepGrid& m_grid;
    std::vector<Places> m_rings;
};

// Where a line across the rings enters and leaves what is between them.
std::vector<double> crossingsAt(double y, const std::vector<TriangleNet::Ring>& rings)
{
    std::vector<double> crossings;
    for (const TriangleNet::Ring& ring : rings)
        for (std::size_t i = 0, from = ring.size() - 1; i < ring.size(); from = i++) {
            const gp_XY &a = ring[from], &b = ring[i];
            if ((a.Y() > y) != (b.Y() > y))
                crossings.push_back(std::lerp(a.X(), b.X(), (y - a.Y()) / (b.Y() - a.Y())));
        }
    std::ranges::sort(crossings);
    return crossings;
}

// Holes that touch the outline, as at the pole of a sphere, draw back from it by less than anybody sees. So
// does an outline that meets itself, as where a ring lies against a wall.
std::vector<TriangleNet::Ring> parted(std::vector<TriangleNet::Ring> rings)
{
    constexpr double little = 1e-5;
    for (std::size_t each = rings.size() > 1 ? 1 : 0; each < rings.size(); ++each) {
        const TriangleNet::Ring ring = rings[each];
        for (std::size_t i = 0; i < ring.size(); ++i) {
            const gp_XY between =
                (ring[(i + ring.size() - 1) % ring.size()] + ring[(i + 1) % ring.size()]) / 2;
            rings[each][i] += (between - ring[i]) * little;
        }
    }
    return rings;
}

void addInside(TriangleNet& net, const std::vector<TriangleNet::Ring>& rings, const StepGrid& grid)
{
    for (int v = 1; v < grid.vCount(); ++v) {
        const std::vector<double> crossings = crossingsAt(v, rings);
        for (int u = 1; u < grid.uCount(); ++u)
            if ((std::ranges::upper_bound(crossings, u) - crossings.begin()) % 2 == 1)
                net.add({double(u), double(v)});
    }
}
} // namespace

bool cutAsNet(const TopoDS_Face& oriented, BorderLines& lines, Facets::Face& made)
{
    const TopoDS_Face face = TopoDS::Face(oriented.Oriented(TopAbs_FORWARD));
    const StepGrid& grid = lines.gridOn(face);
    const Border border(face, lines, grid);
    std::vector<TriangleNet::Ring> rings;
    std::vector<gp_Pnt> points;
    for (const Places& ring : border.rings()) {
        TriangleNet::Ring& flat = rings.emplace_back();
        for (const Place& place : ring) {
            flat.push_back(grid.placeOf(place.flat));
            points.push_back(place.point);
        }
    }
    TriangleNet net(rings);
    if (!net.isWhole())
        net = TriangleNet(parted(rings));
    if (!net.isWhole())
        return false;
    addInside(net, rings, grid);

    const BRepGProp_Face sides(oriented);
    for (std::size_t i = 0; i < net.places().size(); ++i) {
        const gp_Pnt2d flat = grid.flat(net.places()[i]);
        if (i >= points.size())
            points.push_back(grid.pointAt(flat));
        gp_Pnt ignored;
        gp_Vec normal;
        sides.Normal(flat.X(), flat.Y(), ignored, normal);
        made.points.emplace_back(points[i].X(), points[i].Y(), points[i].Z());
        made.normals.push_back(ZrGeVector3d(normal.X(), normal.Y(), normal.Z()).normal());
    }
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
