/*
 * Keeps two tables beside the model space block, one from entity to layer and one from entity to
 * extents, so that these can be asked for without opening the entity. updateIndexes runs on each
 * save: it throws the old indexes away and builds those that INDEXCTL wants. The index objects are
 * attached to the block under the keys in kinds, and getIndex finds them there by class. Their
 * contents sit in an IndexData behind the object and go through the filers as a count followed by
 * pairs.
 */
#include "database/partial_opening.h"

#include <algorithm>

#include "database/clone/cloner.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpObject.h"

ZR_RX_CLASS(ZrDbLayerIndex, L"ZrDbObject", zrrxInstantiateClass<ZrDbLayerIndex>)
ZR_RX_CLASS(ZrDbSpatialIndex, L"ZrDbObject", zrrxInstantiateClass<ZrDbSpatialIndex>)

namespace
{

template <class T> class IndexData : public ZrDbImpObject
{
public:
    std::unordered_map<const ZrDbStub*, T> entries;
};
using Layers = IndexData<ZrDbObjectId>;
using Places = IndexData<ZrDbExtents>;

// The cast is not checked: Data must be what the constructor of the index made, Layers for a layer
// index and Places for a spatial one. The entries can be changed even through a const index.
template <class Data> auto& entriesOf(const ZrDbObject* index)
{
    return static_cast<Data*>(index->imp())->entries;
}

// The pairs come in the order of the hash table, so readers must not expect any sorting.
template <class Data, class Write>
void writeEntries(const ZrDbObject* index, ZrDbDwgFiler* filer, Write write)
{
    const auto& entries = entriesOf<Data>(index);
    filer->writeUInt(entries.size());
    for (const auto& [entity, value] : entries) {
        filer->writeSoftPointerId(const_cast<ZrDbStub*>(entity));
        write(value);
    }
}

// Counterpart of writeEntries, and replaces what was there. A damaged count ends with the first
// failure of the filer; the pairs read until then stay in the table.
template <class Data, class Read>
Zorv::ErrorStatus readEntries(const ZrDbObject* index, ZrDbDwgFiler* filer, Read read)
{
    auto& entries = entriesOf<Data>(index);
    entries.clear();
    for (std::uint64_t left = filer->readUInt(); left && filer->filerStatus() == Zorv::eOk; --left) {
        const ZrDbStub* const entity = filer->readSoftPointerId();
        // Read before the entity is looked at: a pair whose entity is null is dropped, but its
        // value must still be taken from the stream, or the next pair would begin in the wrong
        // place.
        const auto value = read();
        if (entity)
            entries[entity] = value;
    }
    return filer->filerStatus();
}

// Entities that can't be opened are passed over, so they are missing in the index.
template <class Visit> void forEachEntity(const ZrDbBlockTableRecord& block, const Visit& visit)
{
    const ZrDbImpDatabase::PassingThrough passing(block.database()->imp());
    for (const ZrDbObjectId id : zr::entitiesOf(block.objectId()))
        if (const ZrDbObjectPointer<ZrDbEntity> entity(id); entity)
            visit(id, *entity);
}

struct Kind {
    int bit; // of INDEXCTL
    const wchar_t* key;
    ZrRxClass* (*indexClass)();
};
// The bits add up: INDEXCTL 3 wants both indexes, 2 only the spatial one, 0 none.
constexpr Kind kinds[] = {
    {1, L"ZORV_LAYER_INDEX", ZrDbLayerIndex::desc},
    {2, L"ZORV_SPATIAL_INDEX", ZrDbSpatialIndex::desc},
};

// An index isn't kept up as entities change, so the old one is erased in either case and a wanted
// one is built anew.
void update(ZrDbBlockTableRecord& block, const Kind& kind, bool isWanted)
{
    if (const ZrDbObjectPointer<ZrDbObject> old(zrdbAttached(&block, kind.key), ZrDb::kForWrite); old)
        old->erase();
    if (!isWanted)
        return;
    ZrDbObject* const made = ZrDbObject::cast(kind.indexClass()->create());
    if (auto* const layers = ZrDbLayerIndex::cast(made))
        layers->build(block);
    else if (auto* const places = ZrDbSpatialIndex::cast(made))
        places->build(block);
    // Once attached, the object belongs to the drawing and is just closed. If that fails, it still
    // belongs to this function and has to be deleted.
    if (zrdbAttach(&block, kind.key, made) == Zorv::eOk)
        made->close();
    else
        delete made;
}

} // namespace

// Layers

ZrDbLayerIndex::ZrDbLayerIndex() : ZrDbObject(new Layers) {}

void ZrDbLayerIndex::build(const ZrDbBlockTableRecord& block)
{
    auto& entries = entriesOf<Layers>(this);
    forEachEntity(block, [&](ZrDbStub* id, const ZrDbEntity& entity) { entries[id] = entity.layerId(); });
}

// A null id means that the index doesn't know the entity, not that it has no layer.
ZrDbObjectId ZrDbLayerIndex::layerOf(const ZrDbStub* entity) const
{
    const auto& entries = entriesOf<Layers>(this);
    const auto found = entries.find(entity);
    return found == entries.end() ? ZrDbObjectId() : found->second;
}

void ZrDbLayerIndex::dwgOutFields(ZrDbDwgFiler* filer) const
{
    writeEntries<Layers>(this, filer, [=](ZrDbObjectId layer) { filer->writeSoftPointerId(layer); });
}
Zorv::ErrorStatus ZrDbLayerIndex::dwgInFields(ZrDbDwgFiler* filer)
{
    return readEntries<Layers>(this, filer, [=] { return filer->readSoftPointerId(); });
}

// Places

ZrDbSpatialIndex::ZrDbSpatialIndex() : ZrDbObject(new Places) {}

// An entity without extents gets no entry. extentsOf then returns null, which has to be read as
// "not known" and not as "nowhere".
void ZrDbSpatialIndex::build(const ZrDbBlockTableRecord& block)
{
    auto& entries = entriesOf<Places>(this);
    forEachEntity(block, [&](ZrDbStub* id, const ZrDbEntity& entity) {
        ZrDbExtents extents;
        if (entity.getGeomExtents(extents) == Zorv::eOk)
            entries[id] = extents;
    });
}

// The pointer leads into the table and is good until the index is read in again or destroyed.
const ZrDbExtents* ZrDbSpatialIndex::extentsOf(const ZrDbStub* entity) const
{
    const auto& entries = entriesOf<Places>(this);
    const auto found = entries.find(entity);
    return found == entries.end() ? nullptr : &found->second;
}

void ZrDbSpatialIndex::dwgOutFields(ZrDbDwgFiler* filer) const
{
    writeEntries<Places>(this, filer, [=](const ZrDbExtents& extents) {
        filer->writePoint(extents.minPoint());
        filer->writePoint(extents.maxPoint());
    });
}
Zorv::ErrorStatus ZrDbSpatialIndex::dwgInFields(ZrDbDwgFiler* filer)
{
    return readEntries<Places>(this, filer, [=] {
        // The first point needs a statement of its own: C++ doesn't fix the order in which
        // arguments are evaluated, and two reads in one call could swap the corners.
        const ZrGePoint3d from = filer->readPoint();
        return ZrDbExtents(from, filer->readPoint());
    });
}

// The indexes of a block

ZrDbObjectId ZrDbIndexFilterManager::getIndex(const ZrDbBlockTableRecord* block, const ZrRxClass* indexClass)
{
    for (const Kind& kind : kinds)
        if (kind.indexClass() == indexClass)
            if (const ZrDbObjectId found = zrdbAttached(block, kind.key); !found.isErased())
                return found;
    return {};
}

// With INDEXCTL 1, the layer index is built anew and a spatial one left from before is erased. If
// the block can't be opened for writing, the indexes stay as they are.
void ZrDbIndexFilterManager::updateIndexes(ZrDbDatabase* drawing)
{
    const ZrDbObjectId model = drawing->modelSpaceId();
    const auto isThere = [&](const Kind& kind) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(model); // none while somebody changes it
        return block && !zrdbAttached(block, kind.key).isErased();
    };
    const int wanted = drawing->indexctl();
    // Without a wish for an index and without an old one to erase, the block needn't be opened for
    // writing.
    if (!wanted && std::ranges::none_of(kinds, isThere))
        return;
    const ZrDbImpDatabase::Quiet quiet(drawing->imp()); // that is no change of the drawing
    // Rebuilding must not turn up as a step to undo. It has to be switched on again below, so no
    // return may come in between.
    drawing->disableUndoRecording(true);
    if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(model, ZrDb::kForWrite); block)
        for (const Kind& kind : kinds)
            update(*block, kind, wanted & kind.bit);
    drawing->disableUndoRecording(false);
}
