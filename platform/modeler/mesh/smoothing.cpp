// Smoothing after Catmull and Clark: each face falls into four-sided ones round its middle, and all points
// move towards their neighbours. Creases and the mesh's border follow their own line.
#include <algorithm>
#include <cmath>

#include "modeler/mesh_form.h"

namespace zr
{
namespace
{

std::size_t index(int i)
{
    return static_cast<std::size_t>(i);
}

ZrGePoint3d between(const ZrGePoint3d& a, const ZrGePoint3d& b, double share)
{
    return a + (b - a) * share;
}

// What a point sees around it.
struct Surroundings {
    ZrGeVector3d faces, neighbours; // sums of the middles, and of the points at the other ends
    ZrGeVector3d sharpNeighbours;   // only along edges that are sharp
    int faceCount = 0, edgeCount = 0, sharpCount = 0;
    double sharpness = 0; // sum

    // A mesh that ends there would get shorter.
    bool isFixed() const { return edgeCount == 0 || (faceCount == 1 && edgeCount == 2); }
};

class Smoother
{
public:
    explicit Smoother(const Mesh& mesh) : m_mesh(mesh), m_around(mesh.tables().points.size())
    {
        for (int face = 0; face < mesh.tables().faceCount(); ++face) {
            m_middles.push_back(mesh.middleOf(face));
            for (const int corner : mesh.tables().face(face)) {
                m_around[index(corner)].faces += m_middles.back().asVector();
                ++m_around[index(corner)].faceCount;
            }
        }
        for (const Mesh::Edge& edge : mesh.edges()) {
            look(edge.start, edge.end, sharpnessOf(edge));
            look(edge.end, edge.start, sharpnessOf(edge));
        }
    }

    const std::vector<ZrGePoint3d>& middles() const { return m_middles; }

    ZrGePoint3d onEdge(const Mesh::Edge& edge) const
    {
        const ZrGePoint3d middle = between(at(edge.start), at(edge.end), 0.5);
        const double sharpness = sharpnessOf(edge);
        // Border edges have infinite sharpness and leave here, before a second face is asked for.
        if (sharpness >= 1)
            return middle;
        const ZrGePoint3d faces =
            between(m_middles[index(edge.faces[0])], m_middles[index(edge.faces[1])], 0.5);
        // At sharpness 0 this is the average of both ends and both middles; 0.25 goes a quarter of
        // the way back to the edge's own middle.
        return between(between(middle, faces, 0.5), middle, sharpness);
    }

    ZrGePoint3d atPoint(int i) const
    {
        const Surroundings& around = m_around[index(i)];
        const ZrGePoint3d& point = at(i);
        if (around.isFixed())
            return point;
        // With three sharp edges or more this stays the point itself. With two it follows the
        // crease: a point at 0 between neighbours at 8 and 0 goes to 1.
        ZrGePoint3d sharp = point;
        if (around.sharpCount == 2)
            sharp = ZrGePoint3d() + (point.asVector() * 6 + around.sharpNeighbours) / 8;
        // A single sharp edge has no line to follow and counts as smooth. Otherwise the average
        // sharpness decides: 0.5 on both edges gives the halfway point.
        const double share = around.sharpCount < 2 ? 0 : std::min(1., around.sharpness / around.sharpCount);
        if (share >= 1)
            return sharp;
        const double n = around.edgeCount;
        // Mixes the point, the average of its neighbours and that of the middles: with four edges
        // the shares are 1/2, 1/4 and 1/4, with three a third each.
        const ZrGePoint3d smooth =
            ZrGePoint3d() + (point.asVector() * (n - 2) + around.neighbours / n + around.faces / n) / n;
        return between(smooth, sharp, share);
    }

    // Of a mesh whose faces have four corners.
    ZrGePoint3d limitAt(int i) const
    {
        const Surroundings& around = m_around[index(i)];
        const ZrGeVector3d point = at(i).asVector();
        if (around.sharpCount > 2 || around.isFixed())
            return at(i);
        if (around.sharpCount == 2)
            return ZrGePoint3d() + (point * 4 + around.sharpNeighbours) / 6;
        // Middles of faces hold the point and its neighbours, too.
        const double n = around.edgeCount;
        // Four times a face's middle is the point, two neighbours and the corner opposite. Round
        // the point each neighbour occurs in two faces, so taking off n points and each neighbour
        // twice leaves the opposite corners.
        const ZrGeVector3d opposite = around.faces * 4 - point * n - around.neighbours * 2;
        // With four edges the weights are 16 for the point, 4 for each neighbour and 1 for each
        // opposite corner, out of 36.
        return ZrGePoint3d() + (point * (n * n) + around.neighbours * 4 + opposite) / (n * (n + 5));
    }

private:
    static double sharpnessOf(const Mesh::Edge& edge) { return edge.isBorder() ? INFINITY : edge.sharpness; }
    const ZrGePoint3d& at(int i) const { return m_mesh.tables().points[index(i)]; }

    void look(int from, int to, double sharpness)
    {
        Surroundings& around = m_around[index(from)];
        around.neighbours += at(to).asVector();
        ++around.edgeCount;
        if (sharpness <= 0)
            return;
        around.sharpNeighbours += at(to).asVector();
        ++around.sharpCount;
        around.sharpness += sharpness;
    }

    const Mesh& m_mesh;
    std::vector<ZrGePoint3d> m_middles;
    std::vector<Surroundings> m_around;
};
} // namespace

// The first step makes one face per corner, and each later one makes four out of one: a cube has
// 6, 24, 96. The result is a double because an int would soon overflow.
double Mesh::faceCountAt(int level) const
{
    return level <= 0 ? static_cast<double>(m_tables.faceCount())
                      : static_cast<double>(m_tables.corners.size()) * std::pow(4, level - 1);
}

// Points come first as they were, then one on each edge, then one in each face.
SharedMesh Mesh::smoother() const
{
    const Smoother smoother(*this);
    const int pointCount = static_cast<int>(m_tables.points.size());
    const int edgeCount = static_cast<int>(m_edges.size());
    MeshTables tables;
    tables.points.reserve(index(pointCount + edgeCount + m_tables.faceCount()));
    for (int i = 0; i < pointCount; ++i)
        tables.points.push_back(smoother.atPoint(i));
    for (const Edge& edge : m_edges)
        tables.points.push_back(smoother.onEdge(edge));
    tables.points.insert(tables.points.end(), smoother.middles().begin(), smoother.middles().end());

    std::vector<int> cornerOrigins, faceOrigins;
    constexpr int within = -1;
    for (int face = 0; face < m_tables.faceCount(); ++face) {
        const std::span<const int> corners = m_tables.face(face), edges = edgesOf(face);
        for (std::size_t i = 0; i < corners.size(); ++i) {
            const int next = edges[i], before = edges[(i + corners.size() - 1) % corners.size()];
            // One face per corner, in the order of the corners, which divided counts on: part i of
            // a four-sided face has the number 4 * face + i if all faces are four-sided. It starts
            // at the old corner and keeps the old direction.
            tables.addFace(std::initializer_list<int>{corners[i], pointCount + next,
                                                      pointCount + edgeCount + face, pointCount + before});
            // One entry for the edge that begins at each of the four new corners: the first and
            // last are halves of old edges, the two that meet at the middle lie within the face.
            cornerOrigins.insert(cornerOrigins.end(),
                                 {originOfEdge(next), within, within, originOfEdge(before)});
            faceOrigins.push_back(originOfFace(face));
        }
    }
    // A crease loses one level per step: 2.5 becomes 1.5, then 0.5, and then it is gone. An
    // endless one is written as Crease::always, because isSound refuses infinite levels.
    for (int i = 0; i < edgeCount; ++i)
        if (const Edge& edge = m_edges[index(i)]; edge.sharpness > 1)
            for (const int end : {edge.start, edge.end})
                tables.creases.push_back(
                    {end, pointCount + i,
                     std::isinf(edge.sharpness) ? MeshTables::Crease::always : edge.sharpness - 1});

    const std::shared_ptr<Mesh> made(new Mesh(std::move(tables)));
    made->m_origins.resize(made->m_edges.size());
    // Two faces may set the same edge, but both give the same origin for it.
    for (std::size_t corner = 0; corner < cornerOrigins.size(); ++corner)
        made->m_origins[index(made->m_edgeOfCorner[corner])] = cornerOrigins[corner];
    made->m_faceOrigins = std::move(faceOrigins);
    return made;
}

std::vector<ZrGePoint3d> Mesh::limits() const
{
    const Smoother smoother(*this);
    std::vector<ZrGePoint3d> points;
    for (int i = 0; i < static_cast<int>(m_tables.points.size()); ++i)
        points.push_back(smoother.limitAt(i));
    return points;
}

namespace
{
// A face of the smoothest mesh within a patch, and which of its corners lies at the patch's origin.
struct Cell {
    int face, firstCorner;
};

// Its four parts, each at the corner from which it comes.
std::vector<Cell> divided(const std::vector<Cell>& cells, int side)
{
    constexpr int corners = 4;
    std::vector<Cell> parts(cells.size() * corners);
    for (int row = 0; row < side; ++row)
        for (int column = 0; column < side; ++column)
            for (int place = 0; place < corners; ++place) {
                const Cell& cell = cells[index(row * side + column)];
                // Places run from 0 at the origin to 1 below it, 2 diagonally across and 3 to the
                // right.
                const int down = place == 1 || place == 2, right = place >= 2;
                // A part's own corner 0 is the old corner it comes from, so its numbering is
                // turned: at place 2 it is corner 2 that lies nearest the origin. Face 5 with
                // firstCorner 0 has part 22 there, with firstCorner 2.
                parts[index((2 * row + down) * 2 * side + 2 * column + right)] = {
                    cell.face * corners + (place + cell.firstCorner) % corners, (corners - place) % corners};
            }
    return parts;
}
} // namespace

MeshPatches patchesOf(const Mesh& given)
{
    constexpr int divisions = 3; // then splines through the points leave the smooth form by a few 1/10000
    constexpr int corners = 4;
    const auto isFourSided = [&](int face) { return given.tables().face(face).size() == corners; };
    bool areFourSided = true;
    for (int face = 0; face < given.tables().faceCount(); ++face)
        areFourSided = areFourSided && isFourSided(face);
    // One step makes all faces four-sided. parts keeps that mesh alive while base refers to it.
    const SharedMesh parts = areFourSided ? nullptr : given.smoother();
    const Mesh& base = areFourSided ? given : *parts;

    SharedMesh finest = base.smoother();
    for (int i = 1; i < divisions; ++i)
        finest = finest->smoother();
    const std::vector<ZrGePoint3d> limits = finest->limits();

    // Three halvings make 8 cells a side, and so 9 points.
    MeshPatches patches{.side = (1 << divisions) + 1};
    for (int face = 0; face < base.tables().faceCount(); ++face) {
        std::vector<Cell> cells{{face, 0}};
        int side = 1;
        // side doubles after each call, from 1 to 8, and must match the cells given to divided.
        for (int i = 0; i < divisions; ++i, side *= 2)
            cells = divided(cells, side);
        std::vector<ZrGePoint3d>& grid = patches.grids.emplace_back(index(patches.side * patches.side));
        for (int row = 0; row < side; ++row)
            for (int column = 0; column < side; ++column)
                for (int place = 0; place < corners; ++place) {
                    const Cell& cell = cells[index(row * side + column)];
                    const int down = place == 1 || place == 2, right = place >= 2;
                    // Cells that meet write the same point of the finest mesh, so their order
                    // doesn't matter.
                    grid[index((row + down) * patches.side + column + right)] = limits[index(
                        finest->tables().face(cell.face)[index((place + cell.firstCorner) % corners)])];
                }
    }
    return patches;
}

} // namespace zr
