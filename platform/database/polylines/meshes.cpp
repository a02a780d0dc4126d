/*
 * Implements two meshes whose geometry lives in a list of parts: a grid of rows and columns, and a
 * set of faces that name their corners by number. For a grid, drawnGrid() lays the vertices out
 * afresh on each call, and drawing, exploding and edges start from its result. For faces,
 * forEachFace() plays that role. Extents, transforms and stretch points work on the vertices
 * directly. A grid shows nothing until its sizes, or its densities when fitted, multiply to the
 * number of drawn vertices.
 */
#include "database/entity/common_answers.h"
#include "database/entity/setters.h"
#include "database/held_fields.h"
#include "database/polylines/flat_polyline_data.h"
#include "database/polylines/vertex_edit.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbPolyFaceMesh.h"
#include "database/ZrDbPolygonMesh.h"
#include "geometry/curves3d.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrDbPolygonMesh, L"ZrDbEntity", zrrxInstantiateClass<ZrDbPolygonMesh>, 0, L"POLYLINE")
ZR_RX_CLASS(ZrDbPolyFaceMesh, L"ZrDbEntity", zrrxInstantiateClass<ZrDbPolyFaceMesh>, 0, L"POLYLINE")

using Status = Zorv::ErrorStatus;

namespace
{

struct GridData : zr::VertexOwnerData {
    void fields(zr::Fields& f) override
    {
        ZrDbImpEntity::fields(f);
        // One byte carries all three values, and the lines after it unpack whatever f has read. A
        // type of 6 closed both ways is 6 + 16 + 32 = 54, and 54 & 15 gives 6 again.
        auto flags = static_cast<std::uint8_t>(type | (closed ? 16 : 0) | (columnsClosed ? 32 : 0));
        f(0, flags);
        type = flags & 15;
        closed = flags & 16;
        columnsClosed = flags & 32;
        // The stored order is rows, columns, row density, column density. Changing it would
        // misread data already written.
        for (int* const count : {&rows, &columns, &rowDensity, &columnDensity})
            f(0, *count);
        f.whole(vertices);
    }

    // Rows and columns stay 0 until set, which drawnGrid() takes as empty. The densities replace
    // them once the type is other than kNoFit.
    int rows = 0, columns = 0, rowDensity = 6, columnDensity = 6;
    bool columnsClosed = false; // `closed` is that of the rows
};

// The cast is unchecked. It holds because the constructor gives each grid a GridData.
GridData& data(const ZrDbPolygonMesh* mesh)
{
    return static_cast<GridData&>(*mesh->imp());
}
zr::VertexOwnerData& data(const ZrDbPolyFaceMesh* mesh)
{
    return static_cast<zr::VertexOwnerData&>(*mesh->imp());
}

// Shared by the four setters for sizes and densities. It doesn't touch the vertices, so a new
// count that no longer matches them leaves drawnGrid() empty until they do.
Status setCount(ZrDbPolygonMesh* mesh, int GridData::*which, int count)
{
    return zr::change(mesh, count >= 2 && count <= ZrDbPolygonMesh::mostVertices,
                      [&] { data(mesh).*which = count; });
}

template <class Vertex> ZrDbExtents extentsOf(const zr::Parts& parts)
{
    // Frame vertices are left out, as they aren't drawn. Callers test isValid() to find out that
    // there was nothing to measure.
    ZrDbExtents extents;
    zr::forEachDrawn<Vertex>(parts, [&](const Vertex& vertex) { extents.grow(vertex.position()); });
    return extents;
}

void appendEdge(const ZrGePoint3d& from, const ZrGePoint3d& to,
                std::vector<std::unique_ptr<ZrGeCurve3d>>& edges)
{
    // Neighbours in one place give no edge, as where a whole row of a grid meets in a point.
    if (!from.isEqualTo(to))
        edges.push_back(std::make_unique<ZrGeLineSeg3d>(from, to));
}

} // namespace

// Grids

ZrDbPolygonMesh::ZrDbPolygonMesh() : ZrDbEntity(new GridData) {}
// The points come row by row, all columns of the first row first, since drawnGrid() reads them in
// that order. A size that setMSize() or setNSize() refuses stays 0.
ZrDbPolygonMesh::ZrDbPolygonMesh(Fit type, int mSize, int nSize, const ZrArray<ZrGePoint3d>& points,
                                 bool mClosed, bool nClosed)
    : ZrDbPolygonMesh()
{
    setMSize(mSize);
    setNSize(nSize);
    data(this).closed = mClosed;
    data(this).columnsClosed = nClosed;
    for (const ZrGePoint3d& point : points)
        appendVertex(new ZrDbPolygonMeshVertex(point));
    // The fit comes last because it needs the sizes, the closedness and all vertices in place. A
    // new mesh has densities of 6 by 6.
    if (type != kNoFit)
        surfaceFit(type, mSurfaceDensity(), nSurfaceDensity());
}

ZrDbPolygonMesh::Fit ZrDbPolygonMesh::polyMeshType() const
{
    return static_cast<Fit>(data(this).type);
}
int ZrDbPolygonMesh::mSize() const
{
    return data(this).rows;
}
int ZrDbPolygonMesh::nSize() const
{
    return data(this).columns;
}
int ZrDbPolygonMesh::mSurfaceDensity() const
{
    return data(this).rowDensity;
}
int ZrDbPolygonMesh::nSurfaceDensity() const
{
    return data(this).columnDensity;
}
bool ZrDbPolygonMesh::isMClosed() const
{
    return data(this).closed;
}
bool ZrDbPolygonMesh::isNClosed() const
{
    return data(this).columnsClosed;
}
Status ZrDbPolygonMesh::setPolyMeshType(Fit type)
{
    // Changes just the mark and fits nothing. From then on drawnGrid() counts by densities or by
    // sizes accordingly, so the vertices have to match.
    return zr::change(this, type == kNoFit || type == kQuadratic || type == kCubic || type == kBezier,
                      [&] { data(this).type = type; });
}
Status ZrDbPolygonMesh::setMSize(int size)
{
    return setCount(this, &GridData::rows, size);
}
Status ZrDbPolygonMesh::setNSize(int size)
{
    return setCount(this, &GridData::columns, size);
}
Status ZrDbPolygonMesh::setMSurfaceDensity(int density)
{
    return setCount(this, &GridData::rowDensity, density);
}
Status ZrDbPolygonMesh::setNSurfaceDensity(int density)
{
    return setCount(this, &GridData::columnDensity, density);
}
Status ZrDbPolygonMesh::makeMClosed()
{
    // Closing adds no vertices; drawnGrid() repeats the first row instead.
    return zr::change(this, true, [&] { data(this).closed = true; });
}
Status ZrDbPolygonMesh::makeMOpen()
{
    return zr::change(this, true, [&] { data(this).closed = false; });
}
Status ZrDbPolygonMesh::makeNClosed()
{
    return zr::change(this, true, [&] { data(this).columnsClosed = true; });
}
Status ZrDbPolygonMesh::makeNOpen()
{
    return zr::change(this, true, [&] { data(this).columnsClosed = false; });
}

ZrDbPolygonMesh::Grid ZrDbPolygonMesh::drawnGrid() const
{
    const GridData& own = data(this);
    const bool fitted = own.type != kNoFit;
    // A fitted surface has as many points as its densities say, while rows and columns go on
    // describing the frame.
    const auto rows = static_cast<std::size_t>(fitted ? own.rowDensity : own.rows),
               columns = static_cast<std::size_t>(fitted ? own.columnDensity : own.columns);
    std::vector<ZrGePoint3d> points;
    zr::forEachDrawn<ZrDbPolygonMeshVertex>(
        own.vertices, [&](const ZrDbPolygonMeshVertex& vertex) { points.push_back(vertex.position()); });
    // Without this check the indices below could run past the points, and the remainders would
    // divide by zero.
    if (rows == 0 || columns == 0 || points.size() != rows * columns)
        return {}; // it is still being filled
    // A closed direction gets one more line, which repeats the first. With 3 rows closed and 4
    // columns open, 12 vertices become 4 by 4 = 16 points.
    Grid grid{rows + (own.closed ? 1 : 0), columns + (own.columnsClosed ? 1 : 0), {}};
    for (std::size_t row = 0; row < grid.rows; ++row)
        for (std::size_t column = 0; column < grid.columns; ++column)
            grid.points.push_back(points[row % rows * columns + column % columns]);
    return grid;
}

bool ZrDbPolygonMesh::subWorldDraw(ZrGiWorldDraw* draw)
{
    const Grid grid = drawnGrid();
    // The mesh is sent whatever the answer is, unlike in the face mesh, which draws edges when it
    // is no.
    fillsFaces(*draw);
    if (!grid.points.empty())
        draw->geometry().mesh(static_cast<unsigned>(grid.rows), static_cast<unsigned>(grid.columns),
                              grid.points.data());
    return true;
}

Status ZrDbPolygonMesh::subGetGeomExtents(ZrDbExtents& extents) const
{
    extents = extentsOf<ZrDbPolygonMeshVertex>(data(this).vertices);
    return extents.isValid() ? Zorv::eOk : Zorv::eNoExtents;
}

Status ZrDbPolygonMesh::subTransformBy(const ZrGeMatrix3d& matrix)
{
    // Frame vertices move too, so that a later fit starts from where the surface is. The first
    // vertex that can't be opened ends the loop, with those before it already moved.
    return zr::changeEach<ZrDbPolygonMeshVertex>(
        data(this).vertices, [&](ZrDbVertex& vertex) { vertex.setPosition(matrix * vertex.position()); });
}

Status ZrDbPolygonMesh::subExplode(ZrArray<void*>& pieces) const
{
    const Grid grid = drawnGrid();
    // Both loops start at 1 because a face reaches back to the row and column before it: 4 by 4
    // points give 9 faces. An empty grid has 0 rows and gives none.
    for (std::size_t row = 1; row < grid.rows; ++row)
        for (std::size_t column = 1; column < grid.columns; ++column) {
            // The corners go round the cell. Taken row by row, the outline would cross itself.
            auto* const face = new ZrDbFace(grid.at(row - 1, column - 1), grid.at(row - 1, column),
                                            grid.at(row, column), grid.at(row, column - 1));
            face->setPropertiesFrom(this);
            pieces.append(face);
        }
    return Zorv::eOk;
}

Status ZrDbPolygonMesh::subGetEdges(bool, std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const
{
    const Grid grid = drawnGrid();
    for (std::size_t row = 0; row < grid.rows; ++row)
        for (std::size_t column = 0; column < grid.columns; ++column) {
            // Each point is joined to the one before it in its column and in its row, so an open 3
            // by 3 grid gives 6 + 6 = 12 edges.
            if (row)
                appendEdge(grid.at(row - 1, column), grid.at(row, column), edges);
            if (column)
                appendEdge(grid.at(row, column - 1), grid.at(row, column), edges);
        }
    return Zorv::eOk;
}

Status ZrDbPolygonMesh::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    // These are listed in the order in which moveDrawn() counts, frame vertices skipped in both,
    // so an index means the same vertex there.
    zr::forEachDrawn<ZrDbPolygonMeshVertex>(
        data(this).vertices, [&](const ZrDbVertex& vertex) { points.append(vertex.position()); });
    return Zorv::eOk;
}
Status ZrDbPolygonMesh::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    return zr::moveDrawn<ZrDbPolygonMeshVertex>(data(this).vertices, indices, offset);
}

// Faces

namespace
{

// One face with its numbers resolved to points. Only the first count entries of both arrays are
// filled.
struct Corners {
    int count = 0;
    ZrGePoint3d points[4];
    bool hidden[4] = {}; // the edge that begins there
};

// visit(corners) for each face whose vertices are there.
template <class Visit> void forEachFace(const zr::Parts& parts, const Visit& visit)
{
    // Faces number the drawn vertices from 1, across the whole list, so all of them have to be
    // gathered before the first face is resolved.
    std::vector<ZrGePoint3d> points;
    zr::forEachDrawn<ZrDbPolyFaceMeshVertex>(
        parts, [&](const ZrDbPolyFaceMeshVertex& vertex) { points.push_back(vertex.position()); });
    for (std::size_t i = 0; i < parts.count(); ++i) {
        const ZrDbFaceRecord* const face = ZrDbFaceRecord::cast(parts.at(i));
        Corners corners;
        // Corners are taken until a number is 0 or names no vertex. With enough vertices, 1, -2,
        // 3, 0 gives three corners, the edge from the second to the third hidden. For a part that
        // is no face the loop doesn't run.
        for (int corner = 0, number = 0; face && corner < 4; ++corner) {
            face->getVertexAt(corner, number);
            // The sign only tells whether the edge is hidden. The number is widened first because
            // the lowest int has no positive counterpart in int.
            const auto place = static_cast<std::size_t>(std::abs(static_cast<long long>(number)));
            if (place == 0 || place > points.size())
                break;
            corners.points[corners.count] = points[place - 1];
            corners.hidden[corners.count++] = number < 0;
        }
        // A single corner has no edge and no area, so such a face is passed over.
        if (corners.count > 1)
            visit(corners);
    }
}

} // namespace

void zr::VertexOwnerData::fields(Fields& f)
{
    // Neither type nor closed is stored here. GridData doesn't call this one, since its flags and
    // counts come before the vertices.
    ZrDbImpEntity::fields(f);
    f.whole(vertices);
}

ZrDbPolyFaceMesh::ZrDbPolyFaceMesh() : ZrDbEntity(new zr::VertexOwnerData) {}

int ZrDbPolyFaceMesh::vertexCount() const
{
    int count = 0;
    zr::forEachDrawn<ZrDbPolyFaceMeshVertex>(data(this).vertices, [&](const ZrDbVertex&) { ++count; });
    return count;
}

int ZrDbPolyFaceMesh::numFaces() const
{
    const zr::Parts& parts = data(this).vertices;
    int count = 0;
    // Face records stand in the same list as the vertices. Those that forEachFace() passes over
    // for lack of corners are counted too.
    for (std::size_t i = 0; i < parts.count(); ++i)
        count += ZrDbFaceRecord::cast(parts.at(i)) != nullptr;
    return count;
}

bool ZrDbPolyFaceMesh::subWorldDraw(ZrGiWorldDraw* draw)
{
    // Filled faces go out as whole polygons; otherwise only edges are drawn, and subGetEdges()
    // leaves out the hidden ones.
    if (fillsFaces(*draw)) {
        forEachFace(data(this).vertices, [&](const Corners& corners) {
            draw->geometry().polygon(static_cast<unsigned>(corners.count), corners.points);
        });
        return true;
    }
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    subGetEdges(false, edges);
    return zr::drawEdges(*draw, edges);
}

Status ZrDbPolyFaceMesh::subGetGeomExtents(ZrDbExtents& extents) const
{
    extents = extentsOf<ZrDbPolyFaceMeshVertex>(data(this).vertices);
    return extents.isValid() ? Zorv::eOk : Zorv::eNoExtents;
}

Status ZrDbPolyFaceMesh::subTransformBy(const ZrGeMatrix3d& matrix)
{
    return zr::changeEach<ZrDbPolyFaceMeshVertex>(
        data(this).vertices, [&](ZrDbVertex& vertex) { vertex.setPosition(matrix * vertex.position()); });
}

Status ZrDbPolyFaceMesh::subExplode(ZrArray<void*>& pieces) const
{
    forEachFace(data(this).vertices, [&](const Corners& corners) {
        const int last = corners.count - 1;
        // A ZrDbFace takes four corners, so shorter faces repeat their last one: a triangle has
        // last = 2 and gives points 0, 1, 2, 2.
        auto* const face = new ZrDbFace(corners.points[0], corners.points[1],
                                        corners.points[std::min(2, last)], corners.points[last]);
        for (int i = 0; i < corners.count; ++i)
            face->showEdge(i == last ? 3 : i, !corners.hidden[i]);
        face->setPropertiesFrom(this);
        pieces.append(face);
    });
    return Zorv::eOk;
}

Status ZrDbPolyFaceMesh::subGetEdges(bool, std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const
{
    forEachFace(data(this).vertices, [&](const Corners& corners) {
        // The remainder closes the face: with three corners the edge that begins at 2 ends at 0.
        for (int i = 0; i < corners.count; ++i)
            if (!corners.hidden[i])
                appendEdge(corners.points[i], corners.points[(i + 1) % corners.count], edges);
    });
    return Zorv::eOk;
}

Status ZrDbPolyFaceMesh::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    zr::forEachDrawn<ZrDbPolyFaceMeshVertex>(
        data(this).vertices, [&](const ZrDbVertex& vertex) { points.append(vertex.position()); });
    return Zorv::eOk;
}
Status ZrDbPolyFaceMesh::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    // Face records take no number in this count. Moving a vertex reshapes every face that names
    // it, as faces hold numbers and not points.
    return zr::moveDrawn<ZrDbPolyFaceMeshVertex>(data(this).vertices, indices, offset);
}
