// The form of a mesh: flat faces with any number of corners over shared points. As a shape it never changes,
// and copies share it: an edit makes a new one.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "database/ZrDbExtents.h"

class ZrDbDwgFiler;
class ZrGeMatrix3d;

namespace zr
{

struct MeshTables {
    // An edge that smoothing leaves sharp for as many levels.
    struct Crease {
        static constexpr double always = -1;
        int start = 0, end = 0; // points
        double levels = always;
    };

    void addFace(std::span<const int> points); // counter-clockwise from outside
    int faceCount() const { return static_cast<int>(faceEnds.size()); }
    std::span<const int> face(int i) const;

    std::vector<ZrGePoint3d> points{};
    std::vector<int> corners{};  // of all faces, one behind the other
    std::vector<int> faceEnds{}; // where the corners of the next face begin
    std::vector<Crease> creases{};
};

class Mesh;
using SharedMesh = std::shared_ptr<const Mesh>;

class Mesh
{
public:
    struct Edge {
        int start = 0, end = 0;
        int faces[2] = {-1, -1}; // the first ones
        int faceCount = 0;
        double sharpness = 0; // levels; endless for one that always stays
        bool isBorder() const { return faceCount != 2; }
    };

    // Null: a face has fewer than three corners, the same twice, or one that doesn't exist.
    static SharedMesh make(MeshTables tables);

    const MeshTables& tables() const { return m_tables; }
    const std::vector<Edge>& edges() const { return m_edges; }
    std::span<const int> edgesOf(int face) const; // each from its corner to the next
    const ZrDbExtents& box() const { return m_box; }

    bool isClosed() const; // every edge lies between two faces that run along it in opposite directions
    ZrGePoint3d middleOf(int face) const;
    ZrGeVector3d normalOf(int face) const; // 1 long, outwards; null for one without an area

    // Half the size of the faces and twice as smooth.
    SharedMesh smoother() const;
    // How many faces it would have after as many levels.
    double faceCountAt(int level) const;
    // Of a smoother one, in the mesh that the user has made: -1 within a face, and the face around.
    int originOfEdge(int edge) const { return m_origins.empty() ? edge : m_origins[index(edge)]; }
    int originOfFace(int face) const { return m_faceOrigins.empty() ? face : m_faceOrigins[index(face)]; }
    // Where the points end up when it is smoothed for ever.
    std::vector<ZrGePoint3d> limits() const;

private:
    static std::size_t index(int i) { return static_cast<std::size_t>(i); }
    explicit Mesh(MeshTables tables);
    void findEdges();
    void applyCreases();

    MeshTables m_tables;
    std::vector<Edge> m_edges;
    std::vector<int> m_edgeOfCorner;
    std::vector<int> m_origins, m_faceOrigins; // empty: it is no smoother one
    ZrDbExtents m_box;
};

void dropUnusedPoints(MeshTables& tables); // and creases that end there
SharedMesh movedMesh(const Mesh& mesh, const ZrGeMatrix3d& matrix);

// Of faces that stand alone. Points that lie on each other become one, and faces without an area vanish.
// Null: nothing is left.
SharedMesh joinedMesh(const std::vector<std::vector<ZrGePoint3d>>& faces);

// Where the smooth form of a mesh runs: for each four-sided part of it a square grid of points, of which
// neighbours share a side.
struct MeshPatches {
    int side = 0; // points
    std::vector<std::vector<ZrGePoint3d>> grids{};
};
MeshPatches patchesOf(const Mesh& mesh);

// How faces are pulled out of the mesh. Their edges become walls.
struct MeshPull {
    bool isTogether = true; // faces that touch stay in one piece
    // The faces stay square to it, and its first point is where they are. Empty: the rest counts.
    std::vector<ZrGePoint3d> path{};
    double height = 0;
    ZrGeVector3d direction{}; // none: each face's own, outwards
    double taper = 0;         // radians; how much the walls lean inwards
};
SharedMesh pulled(const Mesh& mesh, const std::vector<int>& faces, const MeshPull& how); // null: it can't be

void writeMesh(ZrDbDwgFiler& filer, const SharedMesh& mesh);
SharedMesh readMesh(ZrDbDwgFiler& filer); // a damaged one reads as none, and the filer tells

} // namespace zr
