// Solids and surfaces of meshes.
#include <algorithm>

#include "modeler/mesh.h"
#include "modeler/shape_kernel.h"
#include "modeler/surface.h"

using Status = Zorv::ErrorStatus;

// Round faces win when both flags are set: isOptimised counts only while isSmooth is false. A
// failure comes back as a null shape with its status, which take() hands on.
static zr::ShapeResult shapeOf(const ZrDbSubDMesh& mesh, bool isSmooth, bool isOptimised)
{
    using Faces = zr::ShapeKernel::MeshFaces;
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (mesh.isNull() || !kernel)
        return {mesh.isNull() ? Zorv::eNullObject : Zorv::eModuleMissing, nullptr};
    // Refused for round faces alone; flat ones go to the kernel even where three faces share an
    // edge.
    const auto hasTooManyFaces = [](const zr::Mesh::Edge& edge) { return edge.faceCount > 2; };
    if (isSmooth && std::ranges::any_of(mesh.mesh()->edges(), hasTooManyFaces))
        return {Zorv::eOutlineCrosses, nullptr};
    return kernel->ofMesh(mesh.mesh(), isSmooth      ? Faces::Round
                                       : isOptimised ? Faces::FlatAndJoined
                                                     : Faces::Flat);
}

// On success the caller owns the result. On failure it is null, and the unique_ptr has already
// freed a body that refused its shape.
template <class Made> static Status take(const ZrDbSubDMesh& mesh, const zr::ShapeResult& made, Made*& result)
{
    result = nullptr;
    if (!made.shape)
        return made.status;
    auto body = std::make_unique<Made>();
    if (body->setShape(made.shape) != Zorv::eOk)
        return Zorv::eNoSuchShape;
    body->setPropertiesFrom(&mesh);
    result = body.release();
    return Zorv::eOk;
}

Status ZrDbSubDMesh::convertToSolid(bool isSmooth, bool isOptimised, ZrDb3dSolid*& solid) const
{
    return take(*this, shapeOf(*this, isSmooth, isOptimised), solid);
}

Status ZrDbSubDMesh::convertToSurface(bool isSmooth, bool isOptimised, ZrDbSurface*& surface) const
{
    // A solid is skinned first to make a surface of it; other shapes and failures go to take()
    // unchanged. The kernel exists here, since a shape was made.
    const zr::ShapeResult made = shapeOf(*this, isSmooth, isOptimised);
    return take(*this, made.shape && made.shape->isSolid() ? zr::shapeKernel()->skin(made.shape) : made,
                surface);
}
