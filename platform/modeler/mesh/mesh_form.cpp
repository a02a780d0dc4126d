/*
 * Turns plain tables of points, corners and face ends into checked meshes that also know their
 * edges, and measures, moves and assembles them. Mesh::make refuses tables whose numbers don't fit
 * together; the constructor then collects the edges before it marks the creased ones, because
 * creases are looked up among the edges. The list of edges runs parallel to the list of corners,
 * and lookups by face lean on that. Moving and joining fill new tables and end in Mesh::make, so
 * their callers can get a null pointer.
 */
#include "modeler/mesh_form.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

#include "geometry/matrices.h"

namespace zr
{

// faceEnds holds where each face stops in the common list of corners: a triangle and then a quad
// give 3 and 7. The span must not look into these same corners, because the insert may move them.
void MeshTables::addFace(std::span<const int> face)
{
    corners.insert(corners.end(), face.begin(), face.end());
    faceEnds.push_back(static_cast<int>(corners.size()));
}

std::span<const int> MeshTables::face(int i) const
{
    const auto at = static_cast<std::size_t>(i);
    const int first = i ? faceEnds[at - 1] : 0;
    return std::span(corners).subspan(static_cast<std::size_t>(first),
                                      static_cast<std::size_t>(faceEnds[at] - first));
}

static bool isSound(const MeshTables& tables)
{
    int end = 0;
    for (const int next : tables.faceEnds) {
        constexpr int fewest = 3;
        // Ends must rise by at least three and stay within the corners. This comes first because
        // face(), used below, relies on it.
        if (next < end + fewest || static_cast<std::size_t>(next) > tables.corners.size())
            return false;
        end = next;
    }
    const auto isPoint = [&](int i) { return i >= 0 && static_cast<std::size_t>(i) < tables.points.size(); };
    if (static_cast<std::size_t>(end) != tables.corners.size() || tables.faceEnds.empty() ||
        !std::ranges::all_of(tables.corners, isPoint))
        return false;
    // Holds for each point the last face that used it, so the table needs no clearing between
    // faces: in 4, 7, 4 the second 4 meets its own face number.
    std::vector<int> lastFace(tables.points.size(), -1);
    for (int face = 0; face < tables.faceCount(); ++face)
        for (const int corner : tables.face(face))
            if (std::exchange(lastFace[static_cast<std::size_t>(corner)], face) == face)
                return false;
    return std::ranges::all_of(tables.creases, [&](const MeshTables::Crease& crease) {
        // Infinite and NaN levels are refused; an endless crease has a negative one.
        return isPoint(crease.start) && isPoint(crease.end) && std::isfinite(crease.levels);
    });
}

SharedMesh Mesh::make(MeshTables tables)
{
    return isSound(tables) ? SharedMesh(new Mesh(std::move(tables))) : nullptr;
}

Mesh::Mesh(MeshTables tables) : m_tables(std::move(tables))
{
    for (const ZrGePoint3d& point : m_tables.points)
        m_box.grow(point);
    findEdges();
    applyCreases();
}

namespace
{
// The edges that begin at each point, which is the one with the lower number.
class EdgeFinder
{
public:
    // Each point has a chain: m_last holds its newest edge, m_before the next older one for each
    // edge. Later edges must come through findOrAdd, or the numbers in m_before no longer match
    // the list.
    EdgeFinder(std::vector<Mesh::Edge>& edges, std::size_t points) : m_edges(edges), m_last(points, -1)
    {
        for (int i = 0; i < static_cast<int>(edges.size()); ++i)
            append(i);
    }

    int find(int a, int b) const // -1: there is none
    {
        // All edges in this chain share the lower point, so the sum of the ends is enough: for 5
        // and 2 the chain of point 2 is searched for 7, and edge 2-9 is passed over.
        int edge = m_last[static_cast<std::size_t>(std::min(a, b))];
        while (edge >= 0 && at(edge).start + at(edge).end != a + b) // one of them is the same anyway
            edge = m_before[static_cast<std::size_t>(edge)];
        return edge;
    }
    int findOrAdd(int a, int b)
    {
        if (const int known = find(a, b); known >= 0)
            return known;
        m_edges.push_back({.start = a, .end = b});
        append(static_cast<int>(m_edges.size()) - 1);
        return static_cast<int>(m_edges.size()) - 1;
    }

private:
    const Mesh::Edge& at(int i) const { return m_edges[static_cast<std::size_t>(i)]; }
    void append(int edge)
    {
        // The new edge becomes the head and remembers the former one: if point 2 gets edges 0 and
        // 3, m_last[2] is 3 and m_before[3] is 0.
        m_before.push_back(
            std::exchange(m_last[static_cast<std::size_t>(std::min(at(edge).start, at(edge).end))], edge));
    }

    std::vector<Mesh::Edge>& m_edges;
    std::vector<int> m_last, m_before;
};
} // namespace

void Mesh::findEdges()
{
    m_edges.reserve(m_tables.corners.size() / 2 + 1);
    m_edgeOfCorner.reserve(m_tables.corners.size());
    EdgeFinder finder(m_edges, m_tables.points.size());
    for (int face = 0; face < m_tables.faceCount(); ++face) {
        const std::span<const int> corners = m_tables.face(face);
        for (std::size_t i = 0; i < corners.size(); ++i) {
            const int found = finder.findOrAdd(corners[i], corners[(i + 1) % corners.size()]);
            m_edgeOfCorner.push_back(found);
            Edge& edge = m_edges[index(found)];
            // Only the first two faces are kept, but the count goes on, so an edge with three
            // faces can be told apart.
            if (edge.faceCount < 2)
                edge.faces[edge.faceCount] = face;
            ++edge.faceCount;
        }
    }
}

void Mesh::applyCreases()
{
    if (m_tables.creases.empty())
        return;
    const EdgeFinder finder(m_edges, m_tables.points.size());
    // A crease between points that no edge joins is skipped, and of several for one edge the last
    // one counts.
    for (const MeshTables::Crease& crease : m_tables.creases)
        if (const int edge = finder.find(crease.start, crease.end); edge >= 0)
            m_edges[index(edge)].sharpness = crease.levels < 0 ? INFINITY : crease.levels;
}

std::span<const int> Mesh::edgesOf(int face) const
{
    const std::span<const int> corners = m_tables.face(face);
    // The place of the face's corners within the whole list is also the place of its edges in
    // m_edgeOfCorner.
    return std::span(m_edgeOfCorner)
        .subspan(static_cast<std::size_t>(corners.data() - m_tables.corners.data()), corners.size());
}

// Neighbours that face the same way run along their common edge in opposite directions, which adds
// up to 0. If one of them is flipped the sum is 2 or -2, and the mesh doesn't count as closed.
bool Mesh::isClosed() const
{
    std::vector<int> balance(m_edges.size()); // once in each direction
    for (int face = 0; face < m_tables.faceCount(); ++face) {
        const std::span<const int> corners = m_tables.face(face), edges = edgesOf(face);
        for (std::size_t i = 0; i < corners.size(); ++i)
            balance[index(edges[i])] += m_edges[index(edges[i])].start == corners[i] ? 1 : -1;
    }
    return std::ranges::none_of(m_edges, &Edge::isBorder) &&
           std::ranges::all_of(balance, [](int sum) { return sum == 0; });
}

ZrGePoint3d Mesh::middleOf(int face) const
{
    ZrGeVector3d sum;
    const std::span<const int> corners = m_tables.face(face);
    for (const int corner : corners)
        sum += m_tables.points[index(corner)].asVector();
    return ZrGePoint3d() + sum / static_cast<double>(corners.size());
}

ZrGeVector3d Mesh::normalOf(int face) const
{
    const std::span<const int> corners = m_tables.face(face);
    const auto from = [&](std::size_t i) {
        return m_tables.points[index(corners[i])] - m_tables.points[index(corners[0])];
    };
    ZrGeVector3d area;
    // Adds up a fan of triangles round corner 0, which gives twice the area as a vector; triangles
    // that turn the other way subtract. A unit square gives (0, 0, 2) and so the normal (0, 0, 1).
    // A face without area gets the zero vector.
    for (std::size_t i = 2; i < corners.size(); ++i)
        area += from(i - 1).crossProduct(from(i));
    const double size = area.length(); // faces may be small, so no tolerance
    return size > 0 ? area / size : ZrGeVector3d();
}

void dropUnusedPoints(MeshTables& tables)
{
    constexpr int unused = -1;
    std::vector<int> numbers(tables.points.size(), unused);
    // First a mark for points in use, later their new numbers: if corners use 0, 2 and 3 of four
    // points, the numbers become 0, -1, 1 and 2.
    for (const int corner : tables.corners)
        numbers[static_cast<std::size_t>(corner)] = 0;
    std::vector<ZrGePoint3d> points;
    for (std::size_t i = 0; i < numbers.size(); ++i)
        if (numbers[i] != unused) {
            numbers[i] = static_cast<int>(points.size());
            points.push_back(tables.points[i]);
        }
    for (int& corner : tables.corners)
        corner = numbers[static_cast<std::size_t>(corner)];
    for (MeshTables::Crease& crease : tables.creases) {
        crease.start = numbers[static_cast<std::size_t>(crease.start)];
        crease.end = numbers[static_cast<std::size_t>(crease.end)];
    }
    std::erase_if(tables.creases, [&](const MeshTables::Crease& crease) {
        return crease.start == unused || crease.end == unused;
    });
    tables.points = std::move(points);
}

SharedMesh movedMesh(const Mesh& mesh, const ZrGeMatrix3d& matrix)
{
    MeshTables tables = mesh.tables();
    for (ZrGePoint3d& point : tables.points)
        point = matrix * point;
    if (matrix.det() < 0) // mirrored: what was outside would be inside
        for (int face = 0, first = 0; face < tables.faceCount(); ++face) {
            const int end = tables.faceEnds[static_cast<std::size_t>(face)];
            std::reverse(tables.corners.begin() + first, tables.corners.begin() + end);
            first = end;
        }
    return Mesh::make(std::move(tables));
}

namespace
{
// For each point the first one that lies in the same place.
std::vector<int> firstInPlace(const std::vector<ZrGePoint3d>& points)
{
    ZrDbExtents box;
    for (const ZrGePoint3d& point : points)
        box.grow(point);
    // Grows with the size of the whole: 5e-6 for a diagonal of 5000, at least 1e-9.
    const double same = 1e-9 * std::max(1., box.minPoint().distanceTo(box.maxPoint()));
    // Along a direction in which few meshes have many points side by side.
    const ZrGeVector3d across = ZrGeVector3d(0.7071, 0.5303, 0.4677).normal();
    std::vector<double> places;
    for (const ZrGePoint3d& point : points)
        places.push_back(across.dotProduct(point.asVector()));
    std::vector<int> order(points.size()), first(points.size());
    std::iota(order.begin(), order.end(), 0);
    std::iota(first.begin(), first.end(), 0);
    const auto place = [&](int i) { return places[static_cast<std::size_t>(i)]; };
    const auto at = [&](int i) { return points[static_cast<std::size_t>(i)]; };
    std::ranges::stable_sort(order, {}, place);
    // Points that lie together are also that close along a unit vector, so the walk back may stop
    // at the first place too far away. Taking over the match's own first point joins chains: if A
    // is close to B and B to C, C gets A as well.
    for (std::size_t i = 1; i < order.size(); ++i)
        for (std::size_t j = i; j-- > 0 && place(order[i]) - place(order[j]) <= same;)
            if (at(order[i]).distanceTo(at(order[j])) <= same) {
                first[static_cast<std::size_t>(order[i])] = first[static_cast<std::size_t>(order[j])];
                break;
            }
    return first;
}
} // namespace

SharedMesh joinedMesh(const std::vector<std::vector<ZrGePoint3d>>& faces)
{
    std::vector<ZrGePoint3d> points;
    for (const auto& face : faces)
        points.insert(points.end(), face.begin(), face.end());
    const std::vector<int> first = firstInPlace(points);
    std::vector<int> numbers(points.size(), -1);
    MeshTables tables;
    std::size_t next = 0;
    for (const auto& face : faces) {
        std::vector<int> corners;
        // next counts through the points in the order in which they were collected, so it must
        // move on for dropped corners too.
        for (std::size_t i = 0; i < face.size(); ++i, ++next)
            if (const int corner = first[next]; std::ranges::find(corners, corner) == corners.end())
                corners.push_back(corner);
        // Before any numbering, so that a collapsed face leaves no unused points behind.
        if (corners.size() < 3)
            continue;
        for (int& corner : corners) {
            int& number = numbers[static_cast<std::size_t>(corner)];
            if (number < 0) {
                number = static_cast<int>(tables.points.size());
                tables.points.push_back(points[static_cast<std::size_t>(corner)]);
            }
            corner = number;
        }
        tables.addFace(corners);
    }
    return Mesh::make(std::move(tables));
}

} // namespace zr
