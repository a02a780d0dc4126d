// Meshes: faces between any points, which can be smoothed into round bodies and stay as easy to change.
#pragma once

#include "database/ZrDbEntity.h"
#include "modeler/mesh_form.h"

class ZrDb3dSolid;
class ZrDbSurface;

class ZrDbSubDMesh : public ZrDbEntity
{
    ZR_RX_MEMBERS(ZrDbSubDMesh)

public:
    ZrDbSubDMesh();

    const zr::SharedMesh& mesh() const;  // as the user changes it; null: the object is empty
    const zr::SharedMesh& shown() const; // as smooth as it is drawn
    bool isNull() const { return !mesh(); }
    Zorv::ErrorStatus setMesh(const zr::SharedMesh& mesh);

    // Basic shapes, which reach from -1 to 1 along the axes before the matrix puts them where they are
    // wanted. Numbers say into how many faces each side is divided. eBadArgument: one of them is too small.
    Zorv::ErrorStatus setBox(const ZrGeMatrix3d& place, int length, int width, int height, int smoothLevel);
    Zorv::ErrorStatus setWedge(const ZrGeMatrix3d& place, int length, int width, int height, int slope,
                               int base, int smoothLevel);
    Zorv::ErrorStatus setCylinder(const ZrGeMatrix3d& place, int axis, int height, int base, int smoothLevel);
    Zorv::ErrorStatus setCone(const ZrGeMatrix3d& place, int axis, int height, int base, double topRatio,
                              int smoothLevel);
    Zorv::ErrorStatus setPyramid(const ZrGeMatrix3d& place, int length, int height, int base, int sides,
                                 double topRatio, int smoothLevel);
    Zorv::ErrorStatus setSphere(const ZrGeMatrix3d& place, int axis, int height, int smoothLevel);
    // The tube runs round a circle of radius 1; `sweep` in degrees.
    Zorv::ErrorStatus setTorus(const ZrGeMatrix3d& place, int section, int path, double tubeRatio,
                               double sweep, int smoothLevel);

    int smoothLevel() const;
    // eObjectTooLarge: SMOOTHMESHMAXLEV or SMOOTHMESHMAXFACE doesn't allow it.
    Zorv::ErrorStatus setSmoothLevel(int level);

    bool isWatertight() const; // it can become a solid
    Zorv::ErrorStatus getFacePlane(const ZrDbFullSubentPath& face, ZrGePlane& plane) const;
    // Faces that the line meets, the nearest first, and how far away.
    Zorv::ErrorStatus computeRayIntersection(const ZrGePoint3d& start, const ZrGeVector3d& direction,
                                             std::vector<ZrDbSubentId>& faces,
                                             std::vector<double>& distances) const;

    // Each face for itself, or those that touch as one. A failure leaves the mesh as it is.
    Zorv::ErrorStatus extrudeFaces(const ZrArray<ZrDbFullSubentPath>& faces, zr::MeshPull how);
    Zorv::ErrorStatus extrudeConnectedFaces(const ZrArray<ZrDbFullSubentPath>& faces, zr::MeshPull how);

    // The caller's. Smooth: round faces, else flat ones; optimised: flat faces that lie side by side are one.
    // eOutlineCrosses: it can't be made smooth, as edges have more than two faces.
    Zorv::ErrorStatus convertToSolid(bool isSmooth, bool isOptimised, ZrDb3dSolid*& solid) const;
    Zorv::ErrorStatus convertToSurface(bool isSmooth, bool isOptimised, ZrDbSurface*& surface) const;

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;

protected:
    void subList() const override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    void subViewportDraw(ZrGiViewportDraw* draw) override;
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subExplode(ZrArray<void*>& pieces) const override; // into faces
    Zorv::ErrorStatus subGetEdges(bool extended,
                                  std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const override;
    int subEdgeCount() const override;
    Zorv::ErrorStatus subGetSubentPathsAtGsMarker(ZrDb::SubentType type, long long marker,
                                                  const ZrGePoint3d& pick, const ZrGeMatrix3d& view,
                                                  ZrArray<ZrDbFullSubentPath>& paths) const override;
    Zorv::ErrorStatus subGetGsMarkersAtSubentPath(const ZrDbFullSubentPath& path,
                                                  ZrArray<long long>& markers) const override;
    Zorv::ErrorStatus subTransformSubentPathsBy(const ZrArray<ZrDbFullSubentPath>& paths,
                                                const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subDeleteSubentPaths(const ZrArray<ZrDbFullSubentPath>& paths) override;
    Zorv::ErrorStatus subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                       ZrArray<int>& geometryIds) const override;
    Zorv::ErrorStatus subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset) override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override;
    Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset) override;

private:
    Zorv::ErrorStatus setShape(const zr::SharedMesh& shape, const ZrGeMatrix3d& place, int smoothLevel);
    Zorv::ErrorStatus pull(const ZrArray<ZrDbFullSubentPath>& faces, const zr::MeshPull& how);
};
