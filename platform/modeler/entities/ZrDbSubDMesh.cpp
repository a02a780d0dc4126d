/*
 * Keeps a mesh as it was made together with a smoothing level, and works out the smoothed mesh
 * when it is first asked for. Drawing, extents and exploding take the smoothed one, while grips,
 * stretching, listing and filing take the mesh as made. Whatever changes the mesh or the level has
 * to drop the smoothed result in the same step, or an old picture would stay. The host's limits on
 * level and number of faces refuse a change, but merely lower the level when a drawing is read.
 */
#include "modeler/mesh.h"

#include <algorithm>

#include "database/entity/listing.h"
#include "database/entity/setters.h"
#include "database/message_names.h"
#include "database/ZrDbAppSystemVariables.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbHostApplicationServices.h"
#include "geometry/matrices.h"
#include "geometry/nurbs.h"
#include "gi/ZrGiFaceData.h"
#include "gi/ZrGiWorldDraw.h"
#include "modeler/shape_drawing.h"
#include "modeler/surface.h"

ZR_RX_CLASS(ZrDbSubDMesh, L"ZrDbEntity", zrrxInstantiateClass<ZrDbSubDMesh>, 0, L"MESH")

using Status = Zorv::ErrorStatus;

namespace
{

// At level 0 the shown mesh, once asked for, is the same object as the mesh itself. It is mutable
// because the const method shown fills it.
struct Data : ZrDbImpEntity {
    zr::SharedMesh mesh;
    int level = 0;
    mutable zr::SharedMesh shown; // once somebody has asked for it
};

Data& data(const ZrDbSubDMesh* mesh)
{
    return static_cast<Data&>(*mesh->imp());
}

std::size_t index(int i)
{
    return static_cast<std::size_t>(i);
}

// As it is made it may have any number of faces.
bool mayBeAsSmooth(const zr::Mesh& mesh, int level)
{
    if (level <= 0)
        return true;
    const ZrDbHostApplicationServices* const host = zrdbHostApplicationServices();
    const ZrDbAppSystemVariables usual;
    // Without a host or its variables the limits are those of freshly made ones.
    const ZrDbAppSystemVariables& limits =
        host && host->applicationVariables() ? *host->applicationVariables() : usual;
    // The level is tested first, so faces aren't counted for a level that is refused anyway.
    return level <= limits.smoothMeshMaxLev() && mesh.faceCountAt(level) <= limits.smoothMeshMaxFace();
}

// The line into which an edge has been divided, from its start on.
std::vector<ZrGePoint3d> lineOf(const zr::Mesh& mesh, int start, std::vector<int> pieces)
{
    std::vector<ZrGePoint3d> line{mesh.tables().points[index(start)]};
    while (!pieces.empty()) {
        const auto next = std::ranges::find_if(pieces, [&](int piece) {
            const zr::Mesh::Edge& edge = mesh.edges()[index(piece)];
            return edge.start == start || edge.end == start;
        });
        if (next == pieces.end())
            break;
        const zr::Mesh::Edge& edge = mesh.edges()[index(*next)];
        start = edge.start == start ? edge.end : edge.start;
        line.push_back(mesh.tables().points[index(start)]);
        pieces.erase(next);
    }
    return line;
}
} // namespace

ZrDbSubDMesh::ZrDbSubDMesh() : ZrDbEntity(new Data) {}

const zr::SharedMesh& ZrDbSubDMesh::mesh() const
{
    return data(this).mesh;
}

// Null as long as there is no mesh. The answer refers to the entity's own pointer, which the next
// change sets to null, so nobody may hold it across one.
const zr::SharedMesh& ZrDbSubDMesh::shown() const
{
    const Data& own = data(this);
    if (own.shown || !own.mesh)
        return own.shown;
    own.shown = own.mesh;
    for (int i = 0; i < own.level; ++i)
        own.shown = own.shown->smoother();
    return own.shown;
}

// A null mesh passes and empties the entity. Others are measured at the level that is set now, so
// a mesh that would do at level 0 may be refused at a higher one.
Status ZrDbSubDMesh::setMesh(const zr::SharedMesh& mesh)
{
    if (mesh && !mayBeAsSmooth(*mesh, smoothLevel()))
        return Zorv::eObjectTooLarge;
    return zr::change(this, true, [&] {
        data(this).mesh = mesh;
        data(this).shown = nullptr;
    });
}

int ZrDbSubDMesh::smoothLevel() const
{
    return data(this).level;
}
Status ZrDbSubDMesh::setSmoothLevel(int level)
{
    if (!isNull() && !mayBeAsSmooth(*mesh(), level))
        return Zorv::eObjectTooLarge;
    // A level below 0 gets past the limits, which don't look at it, and is turned down by this
    // condition. An entity without a mesh takes a level unmeasured; setMesh measures it later.
    return zr::change(this, level >= 0, [&] {
        data(this).level = level;
        data(this).shown = nullptr;
    });
}

bool ZrDbSubDMesh::isWatertight() const
{
    return !isNull() && mesh()->isClosed();
}

// --- Drawings ---

void ZrDbSubDMesh::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbEntity::dwgOutFields(filer);
    filer->writeInt(data(this).level);
    zr::writeMesh(*filer, data(this).mesh);
}

Status ZrDbSubDMesh::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbEntity::dwgInFields(filer);
    Data& own = data(this);
    const std::int64_t level = filer->readInt();
    // Has to be read before the level is settled, since the limit on faces depends on the mesh.
    own.mesh = zr::readMesh(*filer);
    own.shown = nullptr;
    // One that another program allowed opens as well, only less smooth.
    constexpr std::int64_t highest = 255;
    // Clamped while it still has 64 bits, so that a huge number becomes 255 and isn't cut to some
    // other level.
    own.level = static_cast<int>(std::clamp<std::int64_t>(level, 0, highest));
    // With a highest level of 4 a stored 6 goes to 5 and 4, and further down while there are too
    // many faces. It ends at 0 at the latest, where no limit applies.
    while (own.mesh && !mayBeAsSmooth(*own.mesh, own.level))
        --own.level;
    return filer->filerStatus();
}

void ZrDbSubDMesh::subList() const
{
    if (isNull())
        return;
    zr::listCount(Message::ListedVertices, static_cast<int>(mesh()->tables().points.size()));
    zr::listCount(Message::ListedFaces, mesh()->tables().faceCount());
    zr::listCount(Message::ListedSmoothness, smoothLevel());
}

// --- The picture ---

// Edges have their numbers from 1 on, faces those behind.
static void drawFaces(ZrGiWorldDraw& draw, const zr::Mesh& shown, long long edgeCount)
{
    const zr::MeshTables& tables = shown.tables();
    std::vector<int> list;
    std::vector<long long> markers;
    // Each face takes one place for its number of corners and then one for each corner: a face
    // with the corners 0, 1, 2, 3 is listed as 4, 0, 1, 2, 3.
    list.reserve(tables.corners.size() + tables.faceEnds.size());
    for (int face = 0; face < tables.faceCount(); ++face) {
        const std::span<const int> corners = tables.face(face);
        list.push_back(static_cast<int>(corners.size()));
        list.insert(list.end(), corners.begin(), corners.end());
        // Small faces from one original face share its marker, so that it is picked as a whole.
        // With 12 edges the first face has marker 13.
        markers.push_back(edgeCount + 1 + shown.originOfFace(face));
    }
    ZrGiFaceData faces;
    // Only the address is handed over: the markers have to outlive the call of shell.
    faces.markers = markers.data();
    draw.geometry().shell(static_cast<unsigned>(tables.points.size()), tables.points.data(),
                          static_cast<unsigned>(list.size()), list.data(), nullptr, &faces);
}

bool ZrDbSubDMesh::subWorldDraw(ZrGiWorldDraw* draw)
{
    if (isNull())
        return true;
    const zr::Mesh& mesh = *shown();
    if (fillsFaces(*draw)) {
        // The edges of the mesh as made are counted, not the smoothed ones, because the markers of
        // edges are numbered by those too.
        drawFaces(*draw, mesh, static_cast<long long>(this->mesh()->edges().size()));
        return true;
    }
    const ZrDbHostApplicationServices* const host = zrdbHostApplicationServices();
    // The grid is made of the edges that smoothing drew across faces and that come from no
    // original edge. Beyond the host's level for it, just the original edges are drawn.
    const bool showsGrid = !host || !host->applicationVariables() ||
                           smoothLevel() <= host->applicationVariables()->smoothMeshGrid();
    for (int i = 0; i < static_cast<int>(mesh.edges().size()) && !draw->regenAbort(); ++i) {
        const int origin = mesh.originOfEdge(i);
        if (origin < 0 && !showsGrid)
            continue;
        const zr::Mesh::Edge& edge = mesh.edges()[index(i)];
        const ZrGePoint3d ends[] = {mesh.tables().points[index(edge.start)],
                                    mesh.tables().points[index(edge.end)]};
        // Pieces of the first original edge get 1, and grid edges, whose origin is below 0, don't
        // get the marker of an original edge.
        draw->subEntityTraits().setSelectionMarker(origin + 1);
        draw->geometry().polyline(2, ends);
    }
    // False if the picture is cut in depth: subViewportDraw asks the same question and then draws
    // the cuts.
    return !zr::isCutInDepth(*draw);
}

void ZrDbSubDMesh::subViewportDraw(ZrGiViewportDraw* draw)
{
    ZrDbExtents box;
    if (!isNull() && zr::isCutInDepth(*draw) && getGeomExtents(box) == Zorv::eOk)
        zr::drawCuts(*draw, *shown(), box);
}

Status ZrDbSubDMesh::subGetGeomExtents(ZrDbExtents& extents) const
{
    if (isNull())
        return Zorv::eNoExtents;
    extents = shown()->box();
    return Zorv::eOk;
}

Status ZrDbSubDMesh::subGetEdges(bool, std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const
{
    if (isNull())
        return Zorv::eOk;
    const zr::Mesh& smooth = *shown();
    // Either way there is one curve for each original edge, in the order of those edges: a
    // straight segment at level 0, else a polyline through the pieces.
    if (smoothLevel() == 0) {
        for (const zr::Mesh::Edge& edge : smooth.edges())
            edges.push_back(std::make_unique<ZrGeLineSeg3d>(smooth.tables().points[index(edge.start)],
                                                            smooth.tables().points[index(edge.end)]));
        return Zorv::eOk;
    }
    std::vector<std::vector<int>> pieces(mesh()->edges().size());
    for (int i = 0; i < static_cast<int>(smooth.edges().size()); ++i)
        if (const int origin = smooth.originOfEdge(i); origin >= 0)
            pieces[index(origin)].push_back(i);
    // Looks up the start of an original edge among the smoothed points, so smoothing must leave
    // the original points their numbers.
    for (std::size_t i = 0; i < pieces.size(); ++i)
        edges.push_back(
            std::make_unique<ZrGePolyline3d>(lineOf(smooth, mesh()->edges()[i].start, std::move(pieces[i]))));
    return Zorv::eOk;
}

int ZrDbSubDMesh::subEdgeCount() const
{
    return isNull() ? 0 : static_cast<int>(mesh()->edges().size());
}

// --- Changes ---

Status ZrDbSubDMesh::subTransformBy(const ZrGeMatrix3d& matrix)
{
    if (isNull())
        return Zorv::eOk;
    // The original is moved and the smoothed mesh made anew on demand. The limits needn't be asked
    // again, as moving adds no faces.
    data(this).mesh = zr::movedMesh(*mesh(), matrix);
    data(this).shown = nullptr;
    return Zorv::eOk;
}

// Faces with more than four corners fall into several, between which no edge is seen.
Status ZrDbSubDMesh::subExplode(ZrArray<void*>& pieces) const
{
    if (isNull())
        return Zorv::eNullObject;
    const zr::MeshTables& tables = shown()->tables();
    for (int i = 0; i < tables.faceCount(); ++i) {
        const std::span<const int> corners = tables.face(i);
        const auto at = [&](std::size_t corner) { return tables.points[index(corners[corner])]; };
        // A fan around corner 0 with two triangles to a piece: six corners give (0, 1, 2, 3) and
        // (0, 3, 4, 5). Where one triangle is left, its last corner is doubled: five corners end
        // with (0, 3, 4, 4), and a triangle gives (0, 1, 2, 2).
        for (std::size_t next = 1; next + 1 < corners.size(); next += 2) {
            const std::size_t last = std::min(next + 2, corners.size() - 1);
            auto* const face = new ZrDbFace(at(0), at(next), at(next + 1), at(last));
            // The side from corner 0 is a true edge for the first piece only, and the side back to
            // it for the last only.
            face->showEdge(0, next == 1);
            face->showEdge(3, last == corners.size() - 1);
            face->setPropertiesFrom(this);
            // The pieces now belong to the caller.
            pieces.append(face);
        }
    }
    return Zorv::eOk;
}

static ZrGePoint3d middleOf(const ZrDbExtents& box)
{
    return box.minPoint() + (box.maxPoint() - box.minPoint()) / 2;
}

// Beyond so many nobody can take the one that he means: then all of it has one.
static bool hasGripAtEachPoint(const zr::Mesh& mesh)
{
    constexpr std::size_t most = 2000;
    return mesh.tables().points.size() <= most;
}

Status ZrDbSubDMesh::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>&, ZrArray<int>&) const
{
    // Must decide as subMoveGripPointsAt does. Up to 2000 points index i is point i; from 2001 on
    // the single grip in the middle of the box moves the whole mesh.
    if (isNull() || hasGripAtEachPoint(*mesh()))
        return subGetStretchPoints(points);
    points.append(middleOf(mesh()->box()));
    return Zorv::eOk;
}
Status ZrDbSubDMesh::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    if (isNull() || indices.isEmpty() || hasGripAtEachPoint(*mesh()))
        return subMoveStretchPointsAt(indices, offset);
    return subTransformBy(ZrGeMatrix3d::translation(offset));
}

Status ZrDbSubDMesh::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    if (!isNull())
        for (const ZrGePoint3d& point : mesh()->tables().points)
            points.append(point);
    return Zorv::eOk;
}
Status ZrDbSubDMesh::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    if (isNull() || indices.isEmpty())
        return Zorv::eOk;
    // Points are moved in a copy, so a bad index leaves the mesh untouched. An index given twice
    // moves its point twice.
    zr::MeshTables tables = mesh()->tables();
    for (const int i : indices) {
        if (i < 0 || index(i) >= tables.points.size())
            return Zorv::eBadIndex;
        tables.points[index(i)] += offset;
    }
    // Through setMesh, so that the smoothed mesh is dropped and the limits are asked.
    return setMesh(zr::Mesh::make(std::move(tables)));
}
