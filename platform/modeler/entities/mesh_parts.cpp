// Faces, edges and vertices of meshes as parts that are picked, moved, pulled and erased.
#include <algorithm>
#include <numeric>

#include "database/drawing_faces.h"
#include "database/entity/setters.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"
#include "modeler/mesh.h"

using Status = Zorv::ErrorStatus;

namespace
{

std::size_t index(int i)
{
    return static_cast<std::size_t>(i);
}

// What a list of paths touches, as numbers from 0. Points hold the corners of picked faces and the
// ends of picked edges as well as picked vertices; faces hold just those picked as faces.
struct Parts {
    std::vector<int> faces, points;
};

// False: one of them doesn't exist.
bool find(const zr::Mesh& mesh, const ZrArray<ZrDbFullSubentPath>& paths, Parts& parts)
{
    const zr::MeshTables& tables = mesh.tables();
    for (const ZrDbFullSubentPath& path : paths) {
        // Ids count from 1, the tables from 0. An id of 0 becomes -1 here, which isWithin refuses.
        const long long number = path.subentId().index() - 1;
        const auto isWithin = [&](std::size_t count) {
            return number >= 0 && static_cast<std::size_t>(number) < count;
        };
        const int at = static_cast<int>(number);
        switch (path.subentId().type()) {
        case ZrDb::kFaceSubentType:
            if (!isWithin(tables.faceEnds.size()))
                return false;
            parts.faces.push_back(at);
            parts.points.insert(parts.points.end(), tables.face(at).begin(), tables.face(at).end());
            break;
        case ZrDb::kEdgeSubentType:
            if (!isWithin(mesh.edges().size()))
                return false;
            parts.points.push_back(mesh.edges()[index(at)].start);
            parts.points.push_back(mesh.edges()[index(at)].end);
            break;
        case ZrDb::kVertexSubentType:
            if (!isWithin(tables.points.size()))
                return false;
            parts.points.push_back(at);
            break;
        default: return false;
        }
    }
    // A corner shared by two picked faces came in twice. Without this step
    // subTransformSubentPathsBy would move it twice.
    for (std::vector<int>* const list : {&parts.faces, &parts.points}) {
        std::ranges::sort(*list);
        list->erase(std::ranges::unique(*list).begin(), list->end());
    }
    // No paths at all count as a failure, too.
    return !parts.points.empty();
}

// How far along the line it comes; below 0: it misses.
double distanceAlong(const ZrGePoint3d& start, const ZrGeVector3d& way, const ZrGePoint3d& a,
                     const ZrGePoint3d& b, const ZrGePoint3d& c)
{
    constexpr double border = 1e-9; // no gap between neighbours
    // Solves start + t * way = a + u * ab + v * ac by determinants. For the triangle (0,0,0),
    // (1,0,0), (0,1,0), a start at (0.25, 0.25, 2) and the way (0,0,-1), size is 1, u and v are
    // 0.25, and the distance is 2.
    const ZrGeVector3d ab = b - a, ac = c - a, across = way.crossProduct(ac);
    const double size = ab.dotProduct(across);
    // The line runs along the triangle's plane, or the triangle has no area; the divisions below
    // need another size.
    if (size == 0)
        return -1;
    const ZrGeVector3d from = start - a, side = from.crossProduct(ab);
    const double u = from.dotProduct(across) / size, v = way.dotProduct(side) / size;
    return u < -border || v < -border || u + v > 1 + border ? -1 : ac.dotProduct(side) / size;
}
} // namespace

// A stroke belongs to its edge, to the faces there, and to the end that lies nearer to the pick.
Status ZrDbSubDMesh::subGetSubentPathsAtGsMarker(ZrDb::SubentType type, long long marker,
                                                 const ZrGePoint3d& pick, const ZrGeMatrix3d& view,
                                                 ZrArray<ZrDbFullSubentPath>& paths) const
{
    // Markers 1 to edgeCount are the strokes of edges, those above are faces. With 12 edges,
    // marker 12 is the last edge and 13 the first face. subGetGsMarkersAtSubentPath counts the
    // same way, so both must change together.
    const long long edgeCount = subEdgeCount();
    if (isNull() || marker < 1 || marker > edgeCount + mesh()->tables().faceCount())
        return Zorv::eNotApplicable;
    const auto add = [&](long long number) {
        paths.append(ZrDbFullSubentPath(objectId(), {type, number + 1}));
        return Zorv::eOk;
    };
    if (marker > edgeCount)
        return type == ZrDb::kFaceSubentType ? add(marker - edgeCount - 1) : Zorv::eNotApplicable;
    const zr::Mesh::Edge& edge = mesh()->edges()[static_cast<std::size_t>(marker - 1)];
    // Measured as the viewer sees it: without z, an end far behind the pick can still be the
    // nearer one.
    const auto distance = [&](int point) {
        const ZrGeVector3d way = view * mesh()->tables().points[index(point)] - view * pick;
        return ZrGeVector3d(way.x, way.y, 0).length();
    };
    switch (type) {
    case ZrDb::kEdgeSubentType: return add(marker - 1);
    case ZrDb::kVertexSubentType:
        return add(distance(edge.start) < distance(edge.end) ? edge.start : edge.end);
    case ZrDb::kFaceSubentType:
        // A negative number means that there is no face in that place.
        for (const int face : edge.faces)
            if (face >= 0)
                add(face);
        return Zorv::eOk;
    default: return Zorv::eNotApplicable;
    }
}

Status ZrDbSubDMesh::subGetGsMarkersAtSubentPath(const ZrDbFullSubentPath& path,
                                                 ZrArray<long long>& markers) const
{
    Parts parts;
    if (isNull() || !find(*mesh(), {path}, parts))
        return Zorv::eBadIndex;
    // Taken from the id rather than from parts, which holds the ends of an edge and not its
    // number. find() has already checked the range.
    const int part = static_cast<int>(path.subentId().index()) - 1;
    if (path.subentId().type() == ZrDb::kEdgeSubentType) {
        markers.append(part + 1);
    } else if (path.subentId().type() == ZrDb::kFaceSubentType) {
        // A face is marked by the strokes round it and by its own marker, which follows those of
        // all edges.
        for (const int edge : mesh()->edgesOf(part))
            markers.append(edge + 1);
        markers.append(static_cast<long long>(mesh()->edges().size()) + 1 + part);
    } else {
        // find() refuses other types, so this is a vertex: each edge that ends there is marked.
        for (std::size_t i = 0; i < mesh()->edges().size(); ++i)
            if (const zr::Mesh::Edge& edge = mesh()->edges()[i]; edge.start == part || edge.end == part)
                markers.append(static_cast<long long>(i) + 1);
    }
    return Zorv::eOk;
}

Status ZrDbSubDMesh::subTransformSubentPathsBy(const ZrArray<ZrDbFullSubentPath>& paths,
                                               const ZrGeMatrix3d& matrix)
{
    Parts parts;
    if (isNull() || !find(*mesh(), paths, parts))
        return Zorv::ePartsCannotFollow;
    // The points move in a copy, and the mesh in use isn't touched until setMesh. Each point moves
    // once, however many of the paths share it.
    zr::MeshTables tables = mesh()->tables();
    for (const int point : parts.points)
        tables.points[index(point)] = matrix * tables.points[index(point)];
    return setMesh(zr::Mesh::make(std::move(tables)));
}

// Edges and vertices take the faces round them along. The last face stays: without any there is no mesh.
Status ZrDbSubDMesh::subDeleteSubentPaths(const ZrArray<ZrDbFullSubentPath>& paths)
{
    if (isNull())
        return Zorv::eNullObject;
    const zr::MeshTables& old = mesh()->tables();
    std::vector<bool> isGone(old.faceEnds.size());
    for (const ZrDbFullSubentPath& path : paths) {
        // Looked up path by path: a face goes if it has all points of one path. Gathered together,
        // two vertices picked at opposite ends of the mesh would take just the faces that touch
        // both.
        Parts parts;
        if (!find(*mesh(), {path}, parts))
            return Zorv::ePartsCannotFollow;
        const bool isFace = path.subentId().type() == ZrDb::kFaceSubentType;
        for (int face = 0; face < old.faceCount(); ++face) {
            const auto has = [&](int point) {
                return std::ranges::find(old.face(face), point) != old.face(face).end();
            };
            // A vertex has one point and so takes each face that touches it; an edge takes the
            // faces that have both its ends.
            if (isFace ? face == parts.faces.front() : std::ranges::all_of(parts.points, has))
                isGone[index(face)] = true;
        }
    }
    // All points are copied first, so the corner numbers of the remaining faces still fit;
    // dropUnusedPoints comes once the faces are in.
    zr::MeshTables left{.points = old.points, .creases = old.creases};
    for (int face = 0; face < old.faceCount(); ++face)
        if (!isGone[index(face)])
            left.addFace(old.face(face));
    zr::dropUnusedPoints(left);
    const zr::SharedMesh made = zr::Mesh::make(std::move(left));
    return made ? setMesh(made) : Zorv::eNoSuchShape;
}

Status ZrDbSubDMesh::getFacePlane(const ZrDbFullSubentPath& face, ZrGePlane& plane) const
{
    Parts parts;
    if (isNull() || face.subentId().type() != ZrDb::kFaceSubentType || !find(*mesh(), {face}, parts))
        return Zorv::eBadIndex;
    const ZrGeVector3d normal = mesh()->normalOf(parts.faces.front());
    // Such a face gives no direction to stand a plane on, so plane stays as it was.
    if (normal.isZeroLength())
        return Zorv::eNotPlanar;
    plane = ZrGePlane(mesh()->middleOf(parts.faces.front()), normal);
    return Zorv::eOk;
}

// Tests the mesh as shown but reports faces of the mesh itself, so one face may come up several
// times with different distances. Results are added behind what the two lists already hold, and a
// miss still returns eOk.
Status ZrDbSubDMesh::computeRayIntersection(const ZrGePoint3d& start, const ZrGeVector3d& direction,
                                            std::vector<ZrDbSubentId>& faces,
                                            std::vector<double>& distances) const
{
    if (isNull())
        return Zorv::eNullObject;
    const zr::MeshTables& tables = shown()->tables();
    // At length 1 the results are true distances, not multiples of the given direction.
    const ZrGeVector3d way = direction.normal();
    std::vector<std::pair<double, int>> hits;
    for (int face = 0; face < tables.faceCount(); ++face) {
        const std::span<const int> corners = tables.face(face);
        const auto at = [&](std::size_t i) { return tables.points[index(corners[i])]; };
        // The face is split into a fan round its first corner: five corners make the triangles 0 1
        // 2, 0 2 3 and 0 3 4. The first hit ends the search, so a shown face counts once.
        for (std::size_t i = 2; i < corners.size(); ++i)
            if (const double distance = distanceAlong(start, way, at(0), at(i - 1), at(i)); distance >= 0) {
                hits.emplace_back(distance, shown()->originOfFace(face));
                break;
            }
    }
    // Nearest first; at equal distances the lower face number leads.
    std::ranges::sort(hits);
    for (const auto& [distance, face] : hits) {
        faces.emplace_back(ZrDb::kFaceSubentType, face + 1);
        distances.push_back(distance);
    }
    return Zorv::eOk;
}

// Paths of edges or vertices add no faces; if there are no others, the call is refused. The mesh
// is replaced only once a new one has been made.
Status ZrDbSubDMesh::pull(const ZrArray<ZrDbFullSubentPath>& faces, const zr::MeshPull& how)
{
    Parts parts;
    if (isNull() || !find(*mesh(), faces, parts) || parts.faces.empty())
        return Zorv::eBadArgument;
    const zr::SharedMesh made = zr::pulled(*mesh(), parts.faces, how);
    return made ? setMesh(made) : Zorv::eNoSuchShape;
}
Status ZrDbSubDMesh::extrudeFaces(const ZrArray<ZrDbFullSubentPath>& faces, zr::MeshPull how)
{
    // Overrides what the caller put there; the choice between the two methods decides it.
    how.isTogether = false;
    return pull(faces, how);
}
Status ZrDbSubDMesh::extrudeConnectedFaces(const ZrArray<ZrDbFullSubentPath>& faces, zr::MeshPull how)
{
    how.isTogether = true;
    return pull(faces, how);
}

namespace
{
// The user's coordinate system lies down on the faces that he sees.
struct FacesOfMesh : ZrDbDynamicUCSPE {
    // Outlines come from the shown mesh, ids from the mesh itself. Several outlines can therefore
    // carry the same id when the mesh is smoothed.
    void getFaces(const ZrDbEntity& entity, std::vector<Face>& faces) const override
    {
        const auto& mesh = static_cast<const ZrDbSubDMesh&>(entity);
        if (mesh.isNull())
            return;
        const zr::MeshTables& tables = mesh.shown()->tables();
        for (int face = 0; face < tables.faceCount(); ++face) {
            Face& made = faces.emplace_back();
            made.id = {ZrDb::kFaceSubentType, mesh.shown()->originOfFace(face) + 1};
            for (const int corner : tables.face(face))
                made.outline.push_back(tables.points[index(corner)]);
        }
    }
};
const FacesOfMesh facesOfMesh;
// Stands below facesOfMesh, since statics of a file are set up in their order here. The cast is
// needed because the constant's address goes to a pointer that isn't const.
[[maybe_unused]] const bool attached = [] {
    ZrDbSubDMesh::rxInit()->addX(ZrDbDynamicUCSPE::rxInit(), const_cast<FacesOfMesh*>(&facesOfMesh));
    return true;
}();
} // namespace
