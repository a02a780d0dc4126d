#include "database/entity/setters.h"
#include "database/polylines/vertex_data.h"
#include "database/ZrDbDwgFiler.h"

ZR_RX_CLASS(ZrDbVertex, L"ZrDbEntity", nullptr)
ZR_RX_CLASS(ZrDb2dVertex, L"ZrDbVertex", zrrxInstantiateClass<ZrDb2dVertex>, 0, L"VERTEX")
ZR_RX_CLASS(ZrDb3dPolylineVertex, L"ZrDbVertex", zrrxInstantiateClass<ZrDb3dPolylineVertex>, 0, L"VERTEX")
ZR_RX_CLASS(ZrDbPolygonMeshVertex, L"ZrDbVertex", zrrxInstantiateClass<ZrDbPolygonMeshVertex>, 0, L"VERTEX")
ZR_RX_CLASS(ZrDbPolyFaceMeshVertex, L"ZrDbVertex", zrrxInstantiateClass<ZrDbPolyFaceMeshVertex>, 0, L"VERTEX")
ZR_RX_CLASS(ZrDbFaceRecord, L"ZrDbEntity", zrrxInstantiateClass<ZrDbFaceRecord>, 0, L"VERTEX")

using Status = Zorv::ErrorStatus;
using zr::dataOf;

ZrDbVertex::ZrDbVertex() : ZrDbVertex(new zr::VertexData) {}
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
    return zr::change(this, kind >= kOwn && kind <= kCurveFit, [&] { dataOf(this).kind = kind; });
}
Status ZrDbVertex::setPosition(const ZrGePoint3d& position)
{
    return zr::setValue(this, dataOf(this).position, position);
}

void ZrDbVertex::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbEntity::dwgOutFields(filer);
    filer->writeByte(static_cast<std::uint8_t>(vertexType()));
    filer->writePoint(position());
}

Status ZrDbVertex::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbEntity::dwgInFields(filer);
    dataOf(this).kind = static_cast<Kind>(filer->readByte() & kCurveFit);
    dataOf(this).position = filer->readPoint();
    return filer->filerStatus();
}

// 2D

ZrDb2dVertex::ZrDb2dVertex() : ZrDbVertex(new zr::FlatVertexData) {}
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
    return width >= 0 ? zr::setValue(this, dataOf(this).startWidth, width) : Zorv::eBadArgument;
}
Status ZrDb2dVertex::setEndWidth(double width)
{
    return width >= 0 ? zr::setValue(this, dataOf(this).endWidth, width) : Zorv::eBadArgument;
}
Status ZrDb2dVertex::setTangent(double angle)
{
    return zr::setValue(this, dataOf(this).tangent, angle);
}
Status ZrDb2dVertex::useTangent()
{
    return zr::change(this, true, [&] { dataOf(this).usesTangent = true; });
}
Status ZrDb2dVertex::dropTangent()
{
    return zr::change(this, true, [&] { dataOf(this).usesTangent = false; });
}
Status ZrDb2dVertex::setVertexIdentifier(int identifier)
{
    return zr::change(this, true, [&] { dataOf(this).identifier = identifier; });
}

void ZrDb2dVertex::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbVertex::dwgOutFields(filer);
    const zr::FlatVertexData& vertex = dataOf(this);
    for (const double value : {vertex.bulge, vertex.startWidth, vertex.endWidth, vertex.tangent})
        filer->writeReal(value);
    filer->writeBool(vertex.usesTangent);
    filer->writeInt(vertex.identifier);
}

Status ZrDb2dVertex::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbVertex::dwgInFields(filer);
    zr::FlatVertexData& vertex = dataOf(this);
    for (double* const value : {&vertex.bulge, &vertex.startWidth, &vertex.endWidth, &vertex.tangent})
        *value = filer->readReal();
    vertex.usesTangent = filer->readBool();
    vertex.identifier = static_cast<int>(filer->readInt());
    return filer->filerStatus();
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

struct FaceData : ZrDbImpEntity {
    int tcode() const override { return 20; }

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
    if (corner < 0 || corner > 3)
        return Zorv::eBadIndex;
    number = faceOf(this).numbers[corner];
    return Zorv::eOk;
}

Status ZrDbFaceRecord::setVertexAt(int corner, int number)
{
    if (corner < 0 || corner > 3)
        return Zorv::eBadIndex;
    return zr::change(this, true, [&] { faceOf(this).numbers[corner] = number; });
}

void ZrDbFaceRecord::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbEntity::dwgOutFields(filer);
    for (const int number : faceOf(this).numbers)
        filer->writeInt(number);
}

Status ZrDbFaceRecord::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbEntity::dwgInFields(filer);
    for (int& number : faceOf(this).numbers)
        number = static_cast<int>(filer->readInt());
    return filer->filerStatus();
}
