#include "solidediting/private/printable.h"

#include "application/say.h"
#include "commandloop/command_loop.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbMInsertBlock.h"
#include "modeler/mesh.h"
#include "modeler/shape_kernel.h"
#include "modeler/solid.h"
#include "solidediting/message_names.h"
#include "surfaces/bodies.h"
#include "surfaces/mesh_conversion.h"
#include "throat/machine.h"

namespace
{
class Collecting
{
public:
    void add(ZrDbObjectId id, const ZrGeMatrix3d& toWorld)
    {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        if (!entity || !isSeen(*entity) || usrbrk())
            return;
        if (const auto* const reference = ZrDbBlockReference::cast(entity.object()))
            return addBlock(*reference, toWorld);
        const auto* const solid = ZrDb3dSolid::cast(entity.object());
        const auto* const mesh = ZrDbSubDMesh::cast(entity.object());
        const zr::SharedShape shape = solid ? solid->shape()
                                      : mesh && mesh->isWatertight()
                                          ? convertedShape(*mesh, eMeshConversionOption::Solids)
                                          : nullptr;
        zr::ShapeKernel* const kernel = shape ? zr::shapeKernel() : nullptr;
        if (const zr::SharedShape placed = !kernel ? nullptr
                                           : toWorld == ZrGeMatrix3d::kIdentity
                                               ? shape
                                               : kernel->transformed(shape, toWorld).shape)
            shapes.push_back(placed);
    }

    std::vector<zr::SharedShape> shapes;

private:
    static bool isSeen(const ZrDbEntity& entity)
    {
        const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(entity.layerId());
        return entity.visibility() == ZrDb::kVisible &&
               !(layer && (layer->isOff() || layer->isFrozen() || layer->isLocked()));
    }

    void addBlock(const ZrDbBlockReference& reference, const ZrGeMatrix3d& toWorld)
    {
        constexpr int deepest = 20; // blocks in blocks
        if (m_depth > deepest)
            return;
        ++m_depth;
        const ZrGeMatrix3d placed = reference.blockTransform();
        const auto* const array = ZrDbMInsertBlock::cast(&reference);
        for (int row = 0; row < (array ? array->rows() : 1); ++row)
            for (int column = 0; column < (array ? array->columns() : 1); ++column)
                addContents(reference.blockTableRecord(),
                            toWorld * (array ? offsetOf(*array, column, row) * placed : placed));
        --m_depth;
    }

    static ZrGeMatrix3d offsetOf(const ZrDbMInsertBlock& array, int column, int row)
    {
        const ZrGeMatrix3d turned = array.blockTransform();
        const auto along = [&](const ZrGeVector3d& axis, double factor) {
            return (turned * axis).normal() * (factor < 0 ? -1 : 1);
        };
        const ZrGeScale3d scale = array.blockScale();
        return ZrGeMatrix3d::translation(along(ZrGeVector3d::kXAxis, scale.sx) *
                                             (column * array.columnStep()) +
                                         along(ZrGeVector3d::kYAxis, scale.sy) * (row * array.rowStep()));
    }

    void addContents(ZrDbObjectId block, const ZrGeMatrix3d& toWorld)
    {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
        if (!record)
            return;
        if (const ZrDbDatabase* const referenced = record->xrefDatabase())
            return addContents(referenced->modelSpaceId(), toWorld);
        for (ZrDbBlockTableRecordIterator each(record->space(), true, true); !each.done(); each.step())
            add(each.getEntityId(), toWorld);
    }

    int m_depth = 0;
};
} // namespace

std::vector<zr::SharedShape> askPrintableShapes()
{
    for (;;) {
        const std::vector<ZrDbObjectId> objects = askObjects(0);
        if (objects.empty())
            return {};
        Collecting found;
        int leftOut = 0;
        for (const ZrDbObjectId id : objects) {
            const std::size_t before = found.shapes.size();
            found.add(id, ZrGeMatrix3d::kIdentity);
            leftOut += found.shapes.size() == before;
        }
        if (found.shapes.empty()) {
            say(Message::NothingToPrint);
            continue;
        }
        if (leftOut)
            sayLoss(Message::NotPrintable, leftOut);
        constexpr double mostSeconds = 30;
        const zr::ShapeResult whole = zr::shapeKernel()->united(found.shapes, mostSeconds);
        if (whole.shape)
            return {whole.shape};
        if (whole.status == Zorv::eCancelled) {
            cancel_msg();
            return {};
        }
        sayShortfall(Message::PrintedOneByOne, static_cast<int>(found.shapes.size()));
        return found.shapes;
    }
}
