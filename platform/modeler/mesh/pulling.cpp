// Faces are pulled out of a mesh, and walls grow behind them.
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

// Faces that move as one, with copies of their points.
class PulledPiece
{
public:
    // m_points is sorted and without repeats so that placeOf can search it; a place in it is also
    // the place in m_normals and in each ring. The mesh is only referred to and must outlive the
    // piece.
    PulledPiece(const Mesh& mesh, std::vector<int> faces) : m_mesh(mesh), m_faces(std::move(faces))
    {
        for (const int face : m_faces)
            for (const int corner : mesh.tables().face(face))
                m_points.push_back(corner);
        std::ranges::sort(m_points);
        m_points.erase(std::ranges::unique(m_points).begin(), m_points.end());
        m_normals.resize(m_points.size());
        for (const int face : m_faces)
            for (const int corner : mesh.tables().face(face))
                m_normals[placeOf(corner)].push_back(mesh.normalOf(face));
        findBorder();
    }

    // Where the points are after each step. Empty: the walls would cross each other.
    std::vector<std::vector<ZrGePoint3d>> rings(const MeshPull& how) const
    {
        // With a path, height, direction and taper are left out of account.
        if (!how.path.empty())
            return ringsAlong(how.path);
        const std::vector<ZrGePoint3d> ring = ringAt(how);
        const auto isTurnedRound = [&](const Side& side) { // its neighbours lean so far that they cross
            return (ring[side.to] - ring[side.from]).dotProduct(at(side.to) - at(side.from)) <= 0;
        };
        // A square 2 wide with an inset of 1 shrinks to a point: its sides have length 0, the
        // product is 0, and the pull is refused.
        if (std::ranges::any_of(m_border, isTurnedRound))
            return {};
        return {ring};
    }

    // Each ring is joined to the one below by a wall per border side, and the faces themselves go
    // on the last ring. The tables must begin with the mesh's points in their old order, because
    // the lowest walls use the old numbers.
    void build(const std::vector<std::vector<ZrGePoint3d>>& rings, MeshTables& tables) const
    {
        std::vector<int> below = m_points;
        for (const std::vector<ZrGePoint3d>& ring : rings) {
            const int first = static_cast<int>(tables.points.size());
            tables.points.insert(tables.points.end(), ring.begin(), ring.end());
            // At the bottom the wall runs the same way as the face that leaves, so it fits the
            // neighbour that stays. At the top it runs back, against the moved face.
            for (const Side& side : m_border)
                tables.addFace(std::initializer_list<int>{below[side.from], below[side.to],
                                                          first + static_cast<int>(side.to),
                                                          first + static_cast<int>(side.from)});
            for (std::size_t i = 0; i < below.size(); ++i)
                below[i] = first + static_cast<int>(i);
        }
        for (const int face : m_faces) {
            std::vector<int> corners;
            for (const int corner : m_mesh.tables().face(face))
                corners.push_back(below[placeOf(corner)]);
            tables.addFace(corners);
        }
    }

private:
    struct Side {
        std::size_t from, to; // in m_points
        ZrGeVector3d inwards; // in the plane of its face
    };

    // Only for points of this piece, since the search doesn't tell whether it found the number.
    std::size_t placeOf(int point) const
    {
        return static_cast<std::size_t>(std::ranges::lower_bound(m_points, point) - m_points.begin());
    }
    const ZrGePoint3d& at(std::size_t place) const { return m_mesh.tables().points[index(m_points[place])]; }

    void findBorder()
    {
        std::vector<int> known;
        for (const int face : m_faces)
            known.insert(known.end(), m_mesh.edgesOf(face).begin(), m_mesh.edgesOf(face).end());
        // An edge between two faces of the piece is in the list twice, a border edge once.
        std::ranges::sort(known);
        for (const int face : m_faces) {
            const std::span<const int> corners = m_mesh.tables().face(face), edges = m_mesh.edgesOf(face);
            const ZrGeVector3d up = m_mesh.normalOf(face);
            for (std::size_t i = 0; i < corners.size(); ++i)
                if (std::ranges::equal_range(known, edges[i]).size() == 1) {
                    const std::size_t from = placeOf(corners[i]),
                                      to = placeOf(corners[(i + 1) % corners.size()]);
                    // The product points into a face whose corners run anticlockwise as seen from
                    // up: with up along z, a side along x gives y.
                    m_border.push_back({from, to, up.crossProduct((at(to) - at(from)).normal())});
                }
        }
    }

    // So that flat parts stay flat and as far away as the height says.
    ZrGeVector3d outwardsAt(std::size_t place) const
    {
        constexpr double sharpest = 0.2; // at a spike the corner would run away
        ZrGeVector3d sum;
        for (const ZrGeVector3d& normal : m_normals[place])
            sum += normal;
        const ZrGeVector3d way = sum.normal();
        double share = 0;
        for (const ZrGeVector3d& normal : m_normals[place])
            share += way.dotProduct(normal) / static_cast<double>(m_normals[place].size());
        // At a cube's corner way is (1, 1, 1) / 1.73 and share 0.577, which gives (1, 1, 1): each
        // of the three faces moves by the full height. The limit of 0.2 lets no point go further
        // than five times the height.
        return way / std::max(share, sharpest);
    }

    std::vector<ZrGePoint3d> ringAt(const MeshPull& how) const
    {
        std::vector<ZrGePoint3d> ring;
        for (std::size_t i = 0; i < m_points.size(); ++i)
            ring.push_back(at(i) +
                           (how.direction.isZeroLength() ? outwardsAt(i) * how.height : how.direction));
        const double length = how.direction.isZeroLength() ? how.height : how.direction.length();
        // Without the sign of the height, a positive taper narrows the piece whether it is pulled
        // out or pushed in. At 45 degrees the inset is as long as the pull.
        const double inset = std::abs(length) * std::tan(how.taper);
        std::vector<std::vector<ZrGeVector3d>> sides(m_points.size());
        for (const Side& side : m_border)
            for (const std::size_t end : {side.from, side.to})
                sides[end].push_back(side.inwards);
        // Points inside the piece have no border side and get no inset; where the piece touches
        // itself in a point there are four, and that point gets none either.
        for (std::size_t i = 0; inset != 0 && i < ring.size(); ++i)
            if (sides[i].size() == 2) { // both sides move by the same distance
                const ZrGeVector3d &a = sides[i][0], &b = sides[i][1];
                // (a + b) / (1 + ab) goes one unit along both a and b, as (1, 1) does at a square
                // corner. 0.05 keeps the divisor away from zero where a and b are nearly opposite.
                ring[i] = ring[i] + (a + b) * (inset / std::max(0.05, 1 + a.dotProduct(b)));
            }
        return ring;
    }

    // Each point goes straight on up to the plane that halves the next bend.
    std::vector<std::vector<ZrGePoint3d>> ringsAlong(const std::vector<ZrGePoint3d>& path) const
    {
        std::vector<std::vector<ZrGePoint3d>> rings;
        std::vector<ZrGePoint3d> ring;
        ZrGeVector3d middle;
        for (std::size_t i = 0; i < m_points.size(); ++i) {
            ring.push_back(at(i));
            middle += at(i).asVector() / static_cast<double>(m_points.size());
        }
        // A path of one point gives no ring, which pulled takes as a refusal.
        for (std::size_t step = 1; step < path.size(); ++step) {
            const ZrGeVector3d way = (path[step] - path[step - 1]).normal();
            const ZrGeVector3d next = step + 1 < path.size() ? (path[step + 1] - path[step]).normal() : way;
            const ZrGeVector3d normal = way + next;
            const ZrGePoint3d base = ZrGePoint3d() + middle + (path[step] - path[0]);
            const double share = way.dotProduct(normal);
            for (ZrGePoint3d& point : ring) {
                // A bend from x to y has the normal (1, 1) and share 1. On a step of 3, a point 1
                // to the inside goes 2 and one 1 to the outside goes 4. On a step of 1 the inner
                // one would go 0: the bend is too tight, and the pull is refused. A path that
                // turns straight back has share 0 and ends here too.
                const double distance = share > 1e-6 ? (base - point).dotProduct(normal) / share : -1;
                if (distance <= 0)
                    return {};
                point = point + way * distance;
            }
            rings.push_back(ring);
        }
        return rings;
    }

    const Mesh& m_mesh;
    std::vector<int> m_faces, m_points;
    std::vector<std::vector<ZrGeVector3d>> m_normals; // of the faces round each point
    std::vector<Side> m_border;
};

// Faces that share an edge belong together.
std::vector<std::vector<int>> piecesOf(const Mesh& mesh, const std::vector<int>& faces)
{
    std::vector<std::vector<int>> pieces;
    std::vector<bool> isWaiting(index(mesh.tables().faceCount()));
    for (const int face : faces)
        isWaiting[index(face)] = true;
    for (const int face : faces) {
        if (!isWaiting[index(face)])
            continue;
        std::vector<int>& piece = pieces.emplace_back(std::vector{face});
        isWaiting[index(face)] = false;
        // piece grows during the walk, so it is counted by index. A face loses its mark before it
        // is added, and so gets in once even if it was named twice.
        for (std::size_t i = 0; i < piece.size(); ++i)
            for (const int edge : mesh.edgesOf(piece[i]))
                for (const int beside : mesh.edges()[index(edge)].faces)
                    if (beside >= 0 && isWaiting[index(beside)]) {
                        isWaiting[index(beside)] = false;
                        piece.push_back(beside);
                    }
    }
    return pieces;
}

} // namespace

SharedMesh pulled(const Mesh& mesh, const std::vector<int>& faces, const MeshPull& how)
{
    std::vector<bool> isPulled(index(mesh.tables().faceCount()));
    for (const int face : faces) {
        if (face < 0 || face >= mesh.tables().faceCount())
            return nullptr;
        isPulled[index(face)] = true;
    }
    // All points are kept for now, because build and the creases go by the old numbers.
    MeshTables tables{.points = mesh.tables().points, .creases = mesh.tables().creases};
    for (int face = 0; face < mesh.tables().faceCount(); ++face)
        if (!isPulled[index(face)])
            tables.addFace(mesh.tables().face(face));
    std::vector<std::vector<int>> pieces;
    if (how.isTogether)
        pieces = piecesOf(mesh, faces);
    else
        for (const int face : faces)
            pieces.push_back({face});
    for (const std::vector<int>& each : pieces) {
        const PulledPiece piece(mesh, each);
        const auto rings = piece.rings(how);
        if (rings.empty())
            return nullptr;
        piece.build(rings, tables);
    }
    // Points that lay inside a piece now belong to no face; they go, and creases that end there go
    // with them.
    dropUnusedPoints(tables);
    return Mesh::make(std::move(tables));
}

} // namespace zr
