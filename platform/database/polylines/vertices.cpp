/*
 * Implements the vertices and face records that polylines and meshes are made of. Each entity is a
 * thin front for a data object, reached through dataOf() or faceOf(), and setters change it
 * through zr::setValue or zr::change. Constructors first create the data object of the right type
 * and then fill it in. The fields() methods store values in a fixed order, those of the base
 * first.
 */
#include "database/entity/setters.h"
#include "database/held_fields.h"
#include "database/polylines/vertex_data.h"

// The base class has no function that makes an instance. The classes after it share the name
// VERTEX, so that name alone doesn't tell them apart.
ZR_RX_CLASS(ZrDbVertex, L"ZrDbEntity", nullptr)
ZR_RX_CLASS(ZrDb2dVertex, L"ZrDbVertex", zrrxInstantiateClass<ZrDb2dVertex>, 0, L"VERTEX")
ZR_RX_CLASS(ZrDb3dPolylineVertex, L"ZrDbVertex", zrrxInstantiateClass<ZrDb3dPolylineVertex>, 0, L"VERTEX")
ZR_RX_CLASS(ZrDbPolygonMeshVertex, L"ZrDbVertex", zrrxInstantiateClass<ZrDbPolygonMeshVertex>, 0, L"VERTEX")
ZR_RX_CLASS(ZrDbPolyFaceMeshVertex, L"ZrDbVertex", zrrxInstantiateClass<ZrDbPolyFaceMeshVertex>, 0, L"VERTEX")
ZR_RX_CLASS(ZrDbFaceRecord, L"ZrDbEntity", zrrxInstantiateClass<ZrDbFaceRecord>, 0, L"VERTEX")

using Status = Zorv::ErrorStatus;
using zr::dataOf;

ZrDbVertex::ZrDbVertex() : ZrDbVertex(new zr::VertexData) {}
// Lets a derived class bring its own data object. The cast in dataOf() for flat vertices relies on
// a FlatVertexData having been passed here.
ZrDbVertex::ZrDbVertex(ZrDbImpEntity* imp) : ZrDbEntity(imp) {}
ZrDbVertex::ZrDbVertex(const ZrGePoint3d& position) : ZrDbVertex()
{
    setPosition(position);
}

ZrDbVertex::Kind ZrDbVertex::vertexType() const
{
    return dataOf(this).kind;
}
ZrGePoint3d ZrDbVertex::position() const
{
    return dataOf(this).position;
}
Status ZrDbVertex::setVertexType(Kind kind)
{
    // A kind outside the range from kOwn to kCurveFit is refused and the old one stays.
    return zr::change(this, kind >= kOwn && kind <= kCurveFit, [&] { dataOf(this).kind = kind; });
}
Status ZrDbVertex::setPosition(const ZrGePoint3d& position)
{
    return zr::setValue(this, dataOf(this).position, position);
}

void zr::VertexData::fields(Fields& f)
{
    ZrDbImpEntity::fields(f);
    f.byte(0, kind);
    // A byte that was read may have more bits than a Kind uses, so those that kCurveFit lacks are
    // dropped. The comparisons of kinds elsewhere count on this.
    if (f.reads())
        kind = static_cast<ZrDbVertex::Kind>(kind & ZrDbVertex::kCurveFit);
    f(0, position);
}

void zr::FlatVertexData::fields(Fields& f)
{
    VertexData::fields(f);
    // The order is that of the stored data: bulge, start width, end width, tangent.
    for (double* const value : {&bulge, &startWidth, &endWidth, &tangent})
        f(0, *value);
    f(0, usesTangent);
    f(0, identifier);
}

// 2D

ZrDb2dVertex::ZrDb2dVertex() : ZrDbVertex(new zr::FlatVertexData) {}
// Goes through the setters, so a negative width is refused and stays 0. The tangent is stored, but
// hasTangent() remains false until useTangent() is called.
ZrDb2dVertex::ZrDb2dVertex(const ZrGePoint3d& position, double bulge, double startWidth, double endWidth,
                           double tangent, int identifier)
    : ZrDb2dVertex()
{
    setPosition(position);
    setBulge(bulge);
    setStartWidth(startWidth);
    setEndWidth(endWidth);
    setTangent(tangent);
    setVertexIdentifier(identifier);
}

double ZrDb2dVertex::bulge() const
{
    return dataOf(this).bulge;
}
double ZrDb2dVertex::startWidth() const
{
    return dataOf(this).startWidth;
}
double ZrDb2dVertex::endWidth() const
{
    return dataOf(this).endWidth;
}
double ZrDb2dVertex::tangent() const
{
    return dataOf(this).tangent;
}
bool ZrDb2dVertex::hasTangent() const
{
    return dataOf(this).usesTangent;
}
int ZrDb2dVertex::vertexIdentifier() const
{
    return dataOf(this).identifier;
}
Status ZrDb2dVertex::setBulge(double bulge)
{
    return zr::setValue(this, dataOf(this).bulge, bulge);
}
Status ZrDb2dVertex::setStartWidth(double width)
{
    // Asking for width >= 0, and not refusing width < 0, also turns away a value that isn't a
    // number.
    return width >= 0 ? zr::setValue(this, dataOf(this).startWidth, width) : Zorv::eBadArgument;
}
Status ZrDb2dVertex::setEndWidth(double width)
{
    return width >= 0 ? zr::setValue(this, dataOf(this).endWidth, width) : Zorv::eBadArgument;
}
Status ZrDb2dVertex::setTangent(double angle)
{
    // Only the angle changes; whether it counts is up to useTangent() and dropTangent().
    return zr::setValue(this, dataOf(this).tangent, angle);
}
Status ZrDb2dVertex::useTangent()
{
    return zr::change(this, true, [&] { dataOf(this).usesTangent = true; });
}
Status ZrDb2dVertex::dropTangent()
{
    // The angle is kept, so useTangent() brings the same one back.
    return zr::change(this, true, [&] { dataOf(this).usesTangent = false; });
}
Status ZrDb2dVertex::setVertexIdentifier(int identifier)
{
    return zr::change(this, true, [&] { dataOf(this).identifier = identifier; });
}

// In space

ZrDb3dPolylineVertex::ZrDb3dPolylineVertex() = default;
ZrDb3dPolylineVertex::ZrDb3dPolylineVertex(const ZrGePoint3d& position) : ZrDbVertex(position) {}
ZrDbPolygonMeshVertex::ZrDbPolygonMeshVertex() = default;
ZrDbPolygonMeshVertex::ZrDbPolygonMeshVertex(const ZrGePoint3d& position) : ZrDbVertex(position) {}
ZrDbPolyFaceMeshVertex::ZrDbPolyFaceMeshVertex() = default;
ZrDbPolyFaceMeshVertex::ZrDbPolyFaceMeshVertex(const ZrGePoint3d& position) : ZrDbVertex(position) {}

// Faces

namespace
{

// Shares its tcode() with VertexData but isn't one: it has no position or kind. A face record is
// no ZrDbVertex either, so loops that cast to a vertex class pass it over.
struct FaceData : ZrDbImpEntity {
    int tcode() const override { return 20; }
    void fields(zr::Fields& f) override
    {
        ZrDbImpEntity::fields(f);
        for (int& number : numbers)
            f(0, number);
    }

    // Numbers of vertices in the mesh, counted from 1. A 0 ends the face, and a negative number
    // hides the edge that begins at that corner.
    int numbers[4] = {};
};

FaceData& faceOf(const ZrDbFaceRecord* face)
{
    return static_cast<FaceData&>(*face->imp());
}

} // namespace

ZrDbFaceRecord::ZrDbFaceRecord() : ZrDbEntity(new FaceData) {}
ZrDbFaceRecord::ZrDbFaceRecord(int v0, int v1, int v2, int v3) : ZrDbFaceRecord()
{
    const int numbers[] = {v0, v1, v2, v3};
    for (int i = 0; i < 4; ++i)
        faceOf(this).numbers[i] = numbers[i];
}

Status ZrDbFaceRecord::getVertexAt(int corner, int& number) const
{
    // A bad corner leaves number as it was, so callers that ignore the status keep their earlier
    // value.
    if (corner < 0 || corner > 3)
        return Zorv::eBadIndex;
    number = faceOf(this).numbers[corner];
    return Zorv::eOk;
}

Status ZrDbFaceRecord::setVertexAt(int corner, int number)
{
    if (corner < 0 || corner > 3)
        return Zorv::eBadIndex;
    // The number isn't compared with any mesh, as the record doesn't know one here. A face that
    // names a missing vertex is cut short when the mesh goes through its faces.
    return zr::change(this, true, [&] { faceOf(this).numbers[corner] = number; });
}
