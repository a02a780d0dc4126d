// Faces between any vertices in space.
#pragma once

#include "database/ZrDbVertex.h"
#include "database/ZrDbVertexOwner.h"

// Keeps a mesh as vertices and face records that refer to them by number. The template base works
// with the vertex class, and appendFace sends its records through the same zr::appendVertex
// helper.
class ZrDbPolyFaceMesh : public ZrDbEntity, public ZrDbVertexOwner<ZrDbPolyFaceMesh, ZrDbPolyFaceMeshVertex>
{
    ZR_RX_MEMBERS(ZrDbPolyFaceMesh)

public:
    ZrDbPolyFaceMesh();

    int vertexCount() const;
    int numFaces() const;
    // After the vertices, whose numbers it holds.
    Zorv::ErrorStatus appendFace(ZrDbFaceRecord* face) { return zr::appendVertex(this, face); }

protected:
    void subList() const override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subExplode(ZrArray<void*>& pieces) const override; // into faces
    // The list owns these curves through unique_ptr, whereas subExplode hands out bare pointers
    // that free nothing by themselves.
    Zorv::ErrorStatus subGetEdges(bool extended,
                                  std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override;
    // Faces hold numbers and not positions, so they follow a vertex that is moved.
    Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset) override;
};
