// Vertices of old polylines and meshes: entities that belong to theirs.
#pragma once

#include "database/ZrDbEntity.h"

class ZrDbVertex : public ZrDbEntity
{
    ZR_RX_MEMBERS(ZrDbVertex)

public:
    // A fitted curve or surface keeps the vertices of its frame, and draws those that the fit has made.
    enum Kind : int { kOwn = 0, kFrame = 1, kSplineFit = 2, kCurveFit = 3 };

    Kind vertexType() const;
    ZrGePoint3d position() const; // in the world; of a 2D polyline in its plane, with no elevation
    Zorv::ErrorStatus setVertexType(Kind kind);
    Zorv::ErrorStatus setPosition(const ZrGePoint3d& position);

protected:
    ZrDbVertex();
    explicit ZrDbVertex(ZrDbImpEntity* imp);
    explicit ZrDbVertex(const ZrGePoint3d& position);
};

class ZrDb2dVertex : public ZrDbVertex
{
    ZR_RX_MEMBERS(ZrDb2dVertex)

public:
    ZrDb2dVertex();
    explicit ZrDb2dVertex(const ZrGePoint3d& position, double bulge = 0, double startWidth = 0,
                          double endWidth = 0, double tangent = 0, int identifier = 0);

    // Of the segment that begins here.
    double bulge() const;
    double startWidth() const;
    double endWidth() const;
    Zorv::ErrorStatus setBulge(double bulge);
    Zorv::ErrorStatus setStartWidth(double width);
    Zorv::ErrorStatus setEndWidth(double width);

    // The direction in which a fitted curve passes, an angle in the plane.
    double tangent() const;
    bool hasTangent() const;
    Zorv::ErrorStatus setTangent(double angle);
    Zorv::ErrorStatus useTangent();
    Zorv::ErrorStatus dropTangent();

    int vertexIdentifier() const;
    Zorv::ErrorStatus setVertexIdentifier(int identifier);
};

class ZrDb3dPolylineVertex : public ZrDbVertex
{
    ZR_RX_MEMBERS(ZrDb3dPolylineVertex)

public:
    ZrDb3dPolylineVertex();
    explicit ZrDb3dPolylineVertex(const ZrGePoint3d& position);
};

class ZrDbPolygonMeshVertex : public ZrDbVertex
{
    ZR_RX_MEMBERS(ZrDbPolygonMeshVertex)

public:
    ZrDbPolygonMeshVertex();
    explicit ZrDbPolygonMeshVertex(const ZrGePoint3d& position);
};

class ZrDbPolyFaceMeshVertex : public ZrDbVertex
{
    ZR_RX_MEMBERS(ZrDbPolyFaceMeshVertex)

public:
    ZrDbPolyFaceMeshVertex();
    explicit ZrDbPolyFaceMeshVertex(const ZrGePoint3d& position);
};

// A face of such a mesh: numbers of its vertices from 1 on, negative where a hidden edge begins, 0 for none.
class ZrDbFaceRecord : public ZrDbEntity
{
    ZR_RX_MEMBERS(ZrDbFaceRecord)

public:
    ZrDbFaceRecord();
    ZrDbFaceRecord(int v0, int v1, int v2, int v3);

    Zorv::ErrorStatus getVertexAt(int corner, int& number) const;
    Zorv::ErrorStatus setVertexAt(int corner, int number);
};
