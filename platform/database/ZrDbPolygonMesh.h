// A grid of vertices in space: M rows of N vertices.
#pragma once

#include "database/ZrDbVertex.h"
#include "database/ZrDbVertexOwner.h"

class ZrDbPolygonMesh : public ZrDbEntity, public ZrDbVertexOwner<ZrDbPolygonMesh, ZrDbPolygonMeshVertex>
{
    ZR_RX_MEMBERS(ZrDbPolygonMesh)

public:
    enum Fit : int { kNoFit = 0, kQuadratic = 5, kCubic = 6, kBezier = 8 };
    static constexpr int mostVertices = 32767; // each way

    ZrDbPolygonMesh();
    ZrDbPolygonMesh(Fit type, int mSize, int nSize, const ZrArray<ZrGePoint3d>& points, bool mClosed = false,
                    bool nClosed = false);

    Fit polyMeshType() const;
    int mSize() const; // of the frame
    int nSize() const;
    int mSurfaceDensity() const; // of the fitted surface
    int nSurfaceDensity() const;
    bool isMClosed() const;
    bool isNClosed() const;
    Zorv::ErrorStatus setPolyMeshType(Fit type);
    Zorv::ErrorStatus setMSize(int size);
    Zorv::ErrorStatus setNSize(int size);
    Zorv::ErrorStatus setMSurfaceDensity(int density);
    Zorv::ErrorStatus setNSurfaceDensity(int density);
    Zorv::ErrorStatus makeMClosed();
    Zorv::ErrorStatus makeMOpen();
    Zorv::ErrorStatus makeNClosed();
    Zorv::ErrorStatus makeNOpen();

    Zorv::ErrorStatus surfaceFit(); // by its own type and densities
    Zorv::ErrorStatus surfaceFit(Fit type, int mDensity, int nDensity);
    Zorv::ErrorStatus straighten();

protected:
    void subList() const override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    Zorv::ErrorStatus subGetGeomExtents(ZrDbExtents& extents) const override;
    Zorv::ErrorStatus subTransformBy(const ZrGeMatrix3d& matrix) override;
    Zorv::ErrorStatus subExplode(ZrArray<void*>& pieces) const override; // into faces
    Zorv::ErrorStatus subGetEdges(bool extended,
                                  std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const override;
    Zorv::ErrorStatus subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const override;
    Zorv::ErrorStatus subMoveStretchPointsAt(const ZrArray<int>& indices,
                                             const ZrGeVector3d& offset) override;

private:
    // What is drawn, with the first row and column again at the end where it is closed.
    struct Grid {
        std::size_t rows = 0, columns = 0;
        std::vector<ZrGePoint3d> points;
        const ZrGePoint3d& at(std::size_t row, std::size_t column) const
        {
            return points[row * columns + column];
        }
    };
    Grid drawnGrid() const;
};
