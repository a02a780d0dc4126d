#include "modeler/surface.h"

#include <algorithm>

#include "database/classic_print.h"
#include "database/editor_hooks.h"
#include "database/entity/setters.h"
#include "database/field_versions.h"
#include "database/host/texts.h"
#include "database/message_names.h"
#include "database/open_objects.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbFollowerPE.h"
#include "modeler/entities/entity_data.h"

ZR_RX_CLASS(ZrDbSurface, L"ZrDbEntity", zrrxInstantiateClass<ZrDbSurface>, 0, L"SURFACE")
ZR_FIELD_VERSION(ZrDbSurface, 2)

using Status = Zorv::ErrorStatus;

namespace
{

struct Data : zr::ShapedData {
    zr::SurfaceRecipe recipe;
    bool isMoved = false; // since it followed its sources; perhaps together with them
};

Data& data(const ZrDbSurface* surface)
{
    return static_cast<Data&>(*surface->imp());
}

} // namespace

// Boxes of bent surfaces are a little too large, and not always alike.
static ZrGePoint3d middleOfCorners(const zr::Shape& shape)
{
    ZrGeVector3d sum;
    for (const zr::ShapeTables::Vertex& vertex : shape.tables().vertices)
        sum += vertex.point.asVector();
    return ZrGePoint3d() +
           sum / static_cast<double>(std::max<std::size_t>(shape.tables().vertices.size(), 1));
}

ZrDbSurface::ZrDbSurface() : ZrDbShapedEntity(new Data) {}

Status ZrDbSurface::getArea(double& area) const
{
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    zr::AreaProperties properties;
    const Status status = isNull()  ? Zorv::eNullObject
                          : !kernel ? Zorv::eModuleMissing
                                    : kernel->areaProperties(shape(), properties);
    area = properties.area;
    return status;
}

Status ZrDbSurface::thicken(double thickness, ZrDb3dSolid*& solid) const
{
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (isNull() || !kernel)
        return isNull() ? Zorv::eNullObject : Zorv::eModuleMissing;
    const zr::ShapeResult result = kernel->thickened(shape(), thickness);
    auto made = std::make_unique<ZrDb3dSolid>();
    const Status status = result.shape ? made->setShape(result.shape) : result.status;
    solid = status == Zorv::eOk ? made.release() : nullptr;
    return status;
}

// --- Following ---

const zr::SurfaceRecipe& ZrDbSurface::recipe() const
{
    return data(this).recipe;
}

Status ZrDbSurface::setShape(const zr::SharedShape& shape)
{
    const Status status = ZrDbShapedEntity::setShape(shape);
    if (status == Zorv::eOk)
        data(this).recipe = {};
    return status;
}

Status ZrDbSurface::follow(const zr::SurfaceRecipe& recipe)
{
    const Status status = zr::change(this, true, [&] {
        data(this).recipe = recipe;
        data(this).isMoved = false;
    });
    for (const zr::SurfaceSource& source : recipe.sources) {
        const ZrDbObjectPointer<ZrDbObject> open(source.object, ZrDb::kForWrite);
        if (status == Zorv::eOk && open && !open->hasPersistentReactor(objectId()))
            open->addPersistentReactor(objectId());
    }
    return status;
}

Status ZrDbSurface::setRecipe(const zr::SurfaceRecipe& recipe)
{
    const zr::ShapeResult made = zr::shapeOf(recipe);
    return !made.shape ? made.status : zr::change(this, canHave(*made.shape), [&] {
        data(this).shape = made.shape;
        data(this).recipe = recipe;
    });
}

Status ZrDbSurface::followSources()
{
    const zr::ShapeResult now = zr::shapeOf(recipe());
    if (!now.shape || isNull())
        return now.shape ? Zorv::eNullObject : now.status;
    constexpr double near = 1e-6;
    const bool hasLeft =
        data(this).isMoved && middleOfCorners(*now.shape).distanceTo(middleOfCorners(*shape())) > near;
    return zr::change(this, true, [&] {
        data(this).isMoved = false;
        if (hasLeft)
            data(this).recipe = {};
        else
            data(this).shape = now.shape;
    });
}

Status ZrDbSurface::subTransformBy(const ZrGeMatrix3d& matrix)
{
    const Status status = ZrDbShapedEntity::subTransformBy(matrix);
    if (status == Zorv::eOk && recipe().kind != zr::SurfaceRecipe::None) {
        data(this).recipe = zr::movedRecipe(recipe(), matrix);
        data(this).isMoved = true;
    }
    return status;
}

Status ZrDbSurface::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>& snapModes,
                                     ZrArray<int>& geometryIds) const
{
    const Status status = ZrDbShapedEntity::subGetGripPoints(points, snapModes, geometryIds);
    for (const zr::SizeHandle& handle : zr::sizeHandles(recipe()))
        points.append(handle.at);
    return status;
}

Status ZrDbSurface::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    if (indices.contains(0) || indices.isEmpty())
        return ZrDbShapedEntity::subMoveGripPointsAt(indices, offset);
    zr::SurfaceRecipe changed = recipe();
    for (const int index : indices)
        changed = zr::withHandleMoved(changed, index - 1, offset);
    return setRecipe(changed);
}

void ZrDbSurface::watchedModified(const ZrDbObject* object)
{
    const auto tell = zrdbEditorHooks().mustFollow;
    if (tell && recipe().kind != zr::SurfaceRecipe::None)
        tell(objectId(), object->objectId());
}

namespace
{

struct SurfaceFollowing : ZrDbFollowerPE {
    // Others may have been made of this one.
    void follow(ZrDbObjectId id) const override { follow(id, 0); }

private:
    static void follow(ZrDbObjectId id, int depth)
    {
        constexpr int deepest = 100; // a damaged drawing may have rings
        ZrDbObjectIdArray further;
        {
            const ZrDbObjectPointer<ZrDbSurface> surface(id, ZrDb::kForWrite);
            if (!surface || surface->recipe().kind == zr::SurfaceRecipe::None || depth > deepest)
                return;
            if (surface->followSources() == Zorv::eOk)
                further = surface->reactors();
            else
                aprint(zr::databaseText(Message::SurfaceStaysBehind));
        }
        for (const ZrDbObjectId other : further)
            if (other.objectClass() && other.objectClass()->isDerivedFrom(ZrDbSurface::desc()))
                follow(other, depth + 1);
    }
};

const SurfaceFollowing following;

[[maybe_unused]] const bool attached = [] {
    ZrDbSurface::rxInit()->addX(ZrDbFollowerPE::rxInit(), const_cast<SurfaceFollowing*>(&following));
    return true;
}();

} // namespace

// --- Filing ---

void ZrDbSurface::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbShapedEntity::dwgOutFields(filer);
    zr::writeRecipe(*filer, recipe());
    filer->writeBool(data(this).isMoved);
}

Status ZrDbSurface::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbShapedEntity::dwgInFields(filer);
    const bool hasRecipe = filer->hasFields(desc(), 2);
    data(this).recipe = hasRecipe ? zr::readRecipe(*filer) : zr::SurfaceRecipe();
    data(this).isMoved = hasRecipe && filer->readBool();
    return filer->filerStatus();
}
