// Drawings into drawings, and parts of them into new ones.
#include "database/blocks/block_contents.h"
#include "database/clone/cloner.h"
#include "database/external_references.h"
#include "database/header_methods.h"
#include "database/symbol_tables.h"
#include "database/xref/loader.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbEventImp.h"
#include "geometry/matrices.h"

namespace
{

// The block of that name, empty; a new one where there was none.
Zorv::ErrorStatus emptyBlock(ZrDbDatabase& drawing, const wchar_t* name, ZrDbObjectId& id)
{
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(drawing.tableId(SymbolKind::Block), ZrDb::kForWrite);
    if (!blocks)
        return blocks.openStatus();
    if (blocks->getAt(name, id) == Zorv::eOk) {
        zr::eraseContents(id);
        return Zorv::eOk;
    }
    auto block = std::make_unique<ZrDbBlockTableRecord>();
    Zorv::ErrorStatus status = block->setName(name);
    if (status == Zorv::eOk)
        status = blocks->add(id, block.get());
    return status == Zorv::eOk ? block.release()->close() : status;
}

// Units, precisions, sizes …; what names records keeps its own.
void copySettings(const ZrDbDatabase& from, ZrDbDatabase& to)
{
    const ZrDbImpDatabase::Quiet quiet(to.imp());
    for (const ZrHdrMethod& variable : *zrdbName2HdrMethod())
        if (variable.kind != ZrHdrMethod::kSymbol)
            variable.set(to.imp()->header(), variable.get(from.imp()->header()));
}

void endInsert(ZrDbDatabase& to, ZrDbIdMapping& map, ZrDbDatabase& from)
{
    zr::bringReferences(from, to);
    ZrDbEventImp::zrDbEventObj()->sendOtherInsert(&to, map, &from);
    ZrDbEventImp::zrDbEventObj()->sendEndInsert(&to);
}

// Where one can't go, such as an object of another program, the others would lie wrong beside it.
Zorv::ErrorStatus moveAll(const ZrDbIdMapping& copies, const ZrGeMatrix3d& matrix)
{
    if (matrix == ZrGeMatrix3d::kIdentity)
        return Zorv::eOk;
    Zorv::ErrorStatus status = Zorv::eOk;
    for (const ZrDbIdPair& pair : copies.pairs()) {
        ZrDbEntity* entity = nullptr;
        if (status != Zorv::eOk || !pair.isPrimary ||
            zrdbForceOpenObjectOnLockedLayer(entity, pair.value) != Zorv::eOk)
            continue;
        status = entity->transformBy(matrix);
        entity->close();
    }
    return status;
}

} // namespace

Zorv::ErrorStatus ZrDbDatabase::insert(ZrDbObjectId& block, const wchar_t* name, ZrDbDatabase* source,
                                       bool keepSource)
{
    return insert(block, L"*Model_Space", name, source, keepSource);
}

Zorv::ErrorStatus ZrDbDatabase::insert(ZrDbObjectId& block, const wchar_t* sourceName, const wchar_t* name,
                                       ZrDbDatabase* source, bool)
{
    block = {};
    if (!source || source == this)
        return source ? Zorv::eBadArgument : Zorv::eNullObject;
    ZrDbObjectId original;
    {
        const ZrDbObjectPointer<ZrDbBlockTable> blocks(source->tableId(SymbolKind::Block));
        if (!blocks || blocks->getAt(sourceName, original) != Zorv::eOk)
            return Zorv::eKeyNotFound;
    }
    if (const Zorv::ErrorStatus status = emptyBlock(*this, name, block); status != Zorv::eOk)
        return status;
    ZrDbEventImp& events = *ZrDbEventImp::zrDbEventObj();
    events.sendBeginInsert(this, name, source);
    ZrDbIdMapping map;
    map.assign({original, block, false, false});
    const Zorv::ErrorStatus status =
        source->wblockCloneObjects(zr::entitiesAsDrawn(original), block, map, ZrDb::kDrcKeep);
    if (status != Zorv::eOk) {
        events.sendAbortInsert(this);
        return status;
    }
    const bool isDrawing = original == source->modelSpaceId();
    if (const ZrDbObjectPointer<ZrDbBlockTableRecord> from(original), to(block, ZrDb::kForWrite);
        from && to) {
        to->setOrigin(isDrawing ? source->insbase() : from->origin());
        to->setBlockInsertUnits(isDrawing ? source->insunits() : from->blockInsertUnits());
        if (!isDrawing) {
            to->setBlockScaling(from->blockScaling());
            to->setExplodable(from->explodable());
        }
    }
    zr::copyGraph(original, block, map);
    endInsert(*this, map, *source);
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbDatabase::insert(const ZrGeMatrix3d& matrix, ZrDbDatabase* source, bool)
{
    if (!source || source == this)
        return source ? Zorv::eBadArgument : Zorv::eNullObject;
    ZrDbEventImp& events = *ZrDbEventImp::zrDbEventObj();
    events.sendBeginInsert(this, matrix, source);
    ZrDbIdMapping map;
    const Zorv::ErrorStatus status = source->wblockCloneObjects(zr::entitiesAsDrawn(source->modelSpaceId()),
                                                                currentSpaceId(), map, ZrDb::kDrcKeep);
    if (status != Zorv::eOk) {
        events.sendAbortInsert(this);
        return status;
    }
    if (const Zorv::ErrorStatus moved = moveAll(map, matrix); moved != Zorv::eOk) {
        abortDeepClone(map);
        events.sendAbortInsert(this);
        return moved;
    }
    endInsert(*this, map, *source);
    return Zorv::eOk;
}

namespace
{

// `block`: the drawing becomes what that is; null: it only gets the objects.
template <class Begin>
Zorv::ErrorStatus writeBlock(ZrDbDatabase& from, ZrDbDatabase*& drawing, ZrDbObjectId block,
                             const ZrDbObjectIdArray& ids, const ZrGePoint3d& basePoint, const Begin& begin)
{
    auto made = std::make_unique<ZrDbDatabase>(true, true);
    drawing = nullptr;
    copySettings(from, *made);
    made->setTilemode(true); // its objects lie in the model, wherever they come from
    ZrDbEventImp::zrDbEventObj()->sendWblockNotice(&from);
    begin(*made);
    ZrDbIdMapping map;
    const Zorv::ErrorStatus status = from.wblockCloneObjects(ids, made->modelSpaceId(), map, ZrDb::kDrcKeep);
    ZrDbEventImp& events = *ZrDbEventImp::zrDbEventObj();
    if (status != Zorv::eOk) {
        events.sendAbortWblock(made.get());
        return status;
    }
    made->setInsbase(basePoint);
    zr::copyGraph(block, made->modelSpaceId(), map);
    events.sendOtherWblock(made.get(), map, &from);
    events.sendEndWblock(made.get());
    drawing = made.release();
    return Zorv::eOk;
}

} // namespace

Zorv::ErrorStatus ZrDbDatabase::wblock(ZrDbDatabase*& drawing)
{
    return writeBlock(*this, drawing, modelSpaceId(), zr::entitiesAsDrawn(modelSpaceId()), insbase(),
                      [this](ZrDbDatabase& to) { ZrDbEventImp::zrDbEventObj()->sendBeginWblock(&to, this); });
}

Zorv::ErrorStatus ZrDbDatabase::wblock(ZrDbDatabase*& drawing, ZrDbObjectId block)
{
    drawing = nullptr;
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    if (!record)
        return record.openStatus();
    return writeBlock(
        *this, drawing, block, zr::entitiesAsDrawn(block), record->origin(),
        [=, this](ZrDbDatabase& to) { ZrDbEventImp::zrDbEventObj()->sendBeginWblock(&to, this, block); });
}

Zorv::ErrorStatus ZrDbDatabase::wblock(ZrDbDatabase*& drawing, const ZrDbObjectIdArray& ids,
                                       const ZrGePoint3d& basePoint)
{
    return writeBlock(*this, drawing, {}, ids, basePoint, [&, this](ZrDbDatabase& to) {
        const ZrGePoint3d* point = &basePoint;
        ZrDbEventImp::zrDbEventObj()->sendBeginWblock(&to, this, point);
    });
}
