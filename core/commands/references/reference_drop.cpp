/*
 * Puts a dropped drawing into model space so that its world coordinates meet those of the drawing
 * that shows it, and finds the layer of such a reference. A drop looks for the file among the
 * loaded references, then for a reference of it that still lies in its true place; only what is
 * missing is made. truePlaceOf is the common measure: showBlock places by it and unmovedReference
 * recognises by it, so a change to one side has to suit the other.
 */
#include "references/reference_drop.h"

#include "blocks/block_units.h"
#include "database/classic_lists.h"
#include "database/external_references.h"
#include "database/group_lists.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbXrefGraph.h"
#include "geometry/matrices.h"
#include "pal/FileSystem.h"
#include "properties/layer_names.h"
#include "references/reference_changes.h"
#include "references/reference_command.h"
#include "runtime/file_names.h"
#include "runtime/free_name.h"
#include "variables/system_variables.h"

using Status = Zorv::ErrorStatus;

namespace
{

struct TruePlace {
    ZrGePoint3d base;
    double size = 1; // in the unit of the drawing that shows it
};

// A point p of the file lands at base + size * (p - insbase), which is size * p: world on world.
// With a size of 1000 and an insertion base of (2, 3, 0), base becomes (2000, 3000, 0). A block
// without a loaded file gets the origin and a size of 1.
TruePlace truePlaceOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    const ZrDbDatabase* const shown = block ? block->xrefDatabase() : nullptr;
    TruePlace place;
    if (!shown)
        return place;
    zredGetUnitsConversion(block->blockInsertUnits(), place.size);
    place.base = ZrGeMatrix3d::scaling(place.size) * shown->insbase();
    return place;
}

bool isUnmoved(ZrDbObjectId id, const TruePlace& place)
{
    const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
    return reference && reference->ownerId() == id.database()->modelSpaceId() &&
           reference->position() == place.base && reference->blockScale() == ZrGeScale3d(place.size) &&
           reference->normal() == ZrGeVector3d::kZAxis && reference->rotation() == 0;
}

// Null: its references have been moved, or there are none.
ZrDbObjectId unmovedReference(ZrDbObjectId id)
{
    ZrDbObjectIdArray references;
    if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id); block)
        block->getBlockReferenceIds(references);
    const TruePlace place = truePlaceOf(id);
    for (const ZrDbObjectId each : references)
        if (isUnmoved(each, place))
            return each;
    return {};
}

// Null: the drawing doesn't show that file yet.
ZrDbObjectId blockOf(const ZrString& file, ZrDbDatabase& drawing)
{
    ZrDbXrefGraph graph;
    getXrefGraphForDb(&drawing, graph);
    // A nested or unloaded reference doesn't count, and the file then gets a block of its own.
    for (std::size_t i = 1; i < graph.numNodes(); ++i)
        if (const ZrDbXrefGraphNode& node = *graph.xrefNode(i);
            !node.isNested && node.status == ZrDb::kXrfResolved &&
            Quenlark::Zorvexa::PAL::FileSystem::equivalent(file, zrdbOriginalXrefFullPathFor(node.database)))
            return node.btrId;
    return {};
}

void exemptFromStandards(ZrDbObjectId layer)
{
    constexpr const wchar_t* application = L"ZORV_EXEMPT_FROM_CAD_STANDARDS";
    constexpr short applicationName = 1001, wholeNumber = 1070;
    // The name has to be registered in the drawing before data can be stored under it. The closing
    // 0 of the list below ends it.
    layer.database()->registerApp(application);
    const ValueList mark(zrutBuildList(applicationName, application, wholeNumber, 1, 0));
    if (const ZrDbObjectPointer<ZrDbLayerTableRecord> record(layer, ZrDb::kForWrite); record)
        record->setXData(mark.get());
}

Status putOnOwnLayer(ZrDbObjectId id, const ZrString& name, ZrDbDatabase& drawing)
{
    // A name that is taken gives way to a free one, so the freezing below doesn't hit a layer that
    // was there before.
    const ZrDbObjectId layer = makeLayer(
        zr::freeName(name, [&](const ZrString& each) { return !layerNamed(each, &drawing).isNull(); }),
        &drawing);
    if (layer.isNull())
        return Zorv::eNotMade;
    exemptFromStandards(layer);
    for (const ZrDbObjectId each : drawing.getViewportArray())
        if (const ZrDbObjectPointer<ZrDbViewport> viewport(each, ZrDb::kForWrite); viewport)
            viewport->freezeLayersInViewport({layer});
    const ZrDbObjectPointer<ZrDbEntity> reference(id, ZrDb::kForWrite);
    return reference ? reference->setLayer(layer) : reference.openStatus();
}

Status showBlock(ZrDbObjectId block, ZrDbDatabase& drawing, ZrDbObjectId& reference)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> model(drawing.modelSpaceId(), ZrDb::kForWrite);
    if (!model)
        return model.openStatus();
    const TruePlace place = truePlaceOf(block);
    // The pointer owns the new reference until the drawing has taken it. After success it is
    // released and closed, since it belongs to the drawing then; after a failure it is deleted
    // here.
    auto made = std::make_unique<ZrDbBlockReference>(place.base, block);
    made->setBlockScale(ZrGeScale3d(place.size));
    const Status status = model->appendZrDbEntity(reference, made.get());
    if (status == Zorv::eOk)
        made.release()->close();
    return status;
}

} // namespace

Status zredInsertXrefDrawingOnDrop(ZrDbDatabase* drawing, const wchar_t* path, ZrDbObjectId& block,
                                   ZrDbObjectId& reference)
{
    block = reference = {};
    if (!drawing)
        return Zorv::eNoDatabase;
    const ZrString file = zrdbFindXrefFile(path, zr::folderOf(drawing->getFilename()), drawing);
    if (file.empty())
        return Zorv::eNotFound;
    block = blockOf(file, *drawing);
    // An unmoved reference ends the work: dropping the same file twice adds neither a reference
    // nor a layer. A block whose references were all moved is used again and gets one more.
    if (!block.isNull())
        reference = unmovedReference(block);
    if (!reference.isNull())
        return Zorv::eOk;
    Status status = Zorv::eOk;
    if (block.isNull()) {
        ZrString name;
        if (status = zredXrefCreateBlockname(file, name); status != Zorv::eOk)
            return status;
        name = zr::freeName(
            name, [&](const ZrString& each) { return ZrDbSymbolUtilities::hasBlock(each, drawing); });
        status = getSysVarInt(L"XREFTYPE") == 0
                     ? zredXrefAttach(path, name, &block, &reference, {}, true, drawing)
                     : zredXrefOverlay(path, name, &block, &reference, {}, true, drawing);
        // It came into the space and the coordinates that the user works in.
        if (const ZrDbObjectPointer<ZrDbEntity> placed(reference, ZrDb::kForWrite); placed)
            placed->erase();
    }
    // Overwrites the id of the reference that was erased above; when attaching failed, the status
    // keeps this from running.
    if (status == Zorv::eOk)
        status = showBlock(block, *drawing, reference);
    if (status != Zorv::eOk)
        return status;
    return putOnOwnLayer(reference, ZrDbObjectPointer<ZrDbBlockTableRecord>(block)->getName(), *drawing);
}

Status ZorvGetXrefInsertionLayer(ZrDbDatabase*, ZrDbObjectId id, ZrDbObjectId& layer)
{
    layer = {};
    {
        // An unloaded block would be measured against the default place, so its status is checked
        // before its references are searched. The braces close the block before it is opened again
        // there.
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
        if (!block || block->xrefStatus() != ZrDb::kXrfResolved)
            return block ? Zorv::eNotLoaded : block.openStatus();
    }
    const ZrDbObjectPointer<ZrDbEntity> reference(unmovedReference(id));
    if (!reference)
        return Zorv::eNoIterator;
    layer = reference->layerId();
    return Zorv::eOk;
}
