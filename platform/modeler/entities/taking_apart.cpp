// EXPLODE of solids, surfaces and regions.
#include "database/curve_conversion.h"
#include "database/ZrDbCurve.h"
#include "geometry/curves3d.h"
#include "modeler/region.h"
#include "modeler/surface.h"

using Status = Zorv::ErrorStatus;

// Gives a curve for each edge that can be converted. An edge that can't is passed over and the
// result stays eOk, so that an empty list is no sign of failure.
Status ZrDbShapedEntity::explodeToEdges(ZrArray<void*>& pieces) const
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    subGetEdges(false, edges);
    ZrGePlane plane;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    // Both conditions are needed: without a true plane its normal means nothing, and the
    // conversion gets null instead of a direction.
    const bool isFlat = getPlane(plane, planarity) == Zorv::eOk && planarity == ZrDb::kPlanar;
    const ZrGeVector3d up =
        zr::lookingUp(plane.normal()); // holes and outline lie in one plane afterwards, too
    for (const auto& edge : edges)
        if (ZrDbCurve* curve = nullptr;
            zrdbConvertGelibCurveToZrDbCurve(*edge, curve, isFlat ? &up : nullptr) == Zorv::eOk) {
            curve->setPropertiesFrom(this);
            pieces.append(curve);
        }
    return Zorv::eOk;
}

// Tries a region first and falls back to a surface when the kernel makes no flat face. Null: there
// is no shape or kernel, neither attempt gave one, or setShape refused it.
std::unique_ptr<ZrDbShapedEntity> ZrDbShapedEntity::copyOfFace(int face) const
{
    zr::ShapeKernel* const kernel = isNull() ? nullptr : zr::shapeKernel();
    if (!kernel)
        return {};
    std::unique_ptr<ZrDbShapedEntity> copy = std::make_unique<ZrDbRegion>();
    zr::ShapeResult made = kernel->flatFace(shape(), face);
    if (!made.shape) {
        copy = std::make_unique<ZrDbSurface>();
        made = kernel->faceOf(shape(), face);
    }
    return made.shape && copy->setShape(made.shape) == Zorv::eOk ? std::move(copy) : nullptr;
}

Status ZrDbShapedEntity::explodeToFaces(ZrArray<void*>& pieces) const
{
    if (isNull() || !zr::shapeKernel())
        return isNull() ? Zorv::eNullObject : Zorv::eModuleMissing;
    // Collected here first: if the third of six faces fails, the two before it are freed and
    // `pieces` is as it was.
    std::vector<std::unique_ptr<ZrDbShapedEntity>> faces;
    for (int i = 0; i < static_cast<int>(shape()->tables().faces.size()); ++i) {
        std::unique_ptr<ZrDbShapedEntity> face = copyOfFace(i);
        if (!face)
            return Zorv::eNotApplicable;
        face->setPropertiesFrom(this);
        faces.push_back(std::move(face));
    }
    for (auto& face : faces)
        pieces.append(face.release());
    return Zorv::eOk;
}

Status ZrDb3dSolid::subExplode(ZrArray<void*>& pieces) const
{
    return explodeToFaces(pieces);
}

Status ZrDbSurface::subExplode(ZrArray<void*>& pieces) const
{
    zr::ShapeKernel* const kernel = isNull() ? nullptr : zr::shapeKernel();
    // Taking a single bent face apart into faces would only yield the same surface again, hence
    // its edges. Without shape or kernel this is false, and explodeToFaces reports which is
    // lacking.
    const bool isOneBentFace =
        kernel && shape()->tables().faces.size() == 1 && !kernel->flatFace(shape(), 0).shape;
    return isOneBentFace ? explodeToEdges(pieces) : explodeToFaces(pieces);
}
