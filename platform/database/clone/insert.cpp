// Drawings into drawings, and parts of them into new ones.
#include <algorithm>

#include "database/annotation_scales.h"
#include "database/blocks/block_contents.h"
#include "database/clone/cloner.h"
#include "database/clone/definitions.h"
#include "database/dimensions/own_values.h"
#include "database/drawing_files.h"
#include "database/exchange/others/foreign_objects.h"
#include "database/external_references.h"
#include "database/file/source.h"
#include "database/header_methods.h"
#include "database/host/texts.h"
#include "database/known_by_name.h"
#include "database/losses.h"
#include "database/message_names.h"
#include "database/symbol_tables.h"
#include "database/text/style_fonts.h"
#include "database/xref/loader.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbEventImp.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbViewport.h"
#include "geometry/matrices.h"
#include "pal/FileSystem.h"
#include "runtime/file_names.h"

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

namespace
{

// The block of that name, empty; a new one where there was none.
Zorv::ErrorStatus emptyBlock(ZrDbDatabase& drawing, const wchar_t* name, ZrDbObjectId& id)
{
    // An existing record keeps its id, so references to it show the new contents. A new one
    // belongs to the drawing once it is added; until then the pointer deletes it if a step fails.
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

// Units, precisions, sizes …; what names records keeps its own. So does what tells drawings apart: objects
// have other handles there.
void copySettings(const ZrDbDatabase& from, ZrDbDatabase& to)
{
    const ZrDbImpDatabase::Quiet quiet(to.imp());
    // These are read before the loop, which may overwrite them with those of the other drawing,
    // and are written back after it.
    const ZrString name = to.getFingerprintGuid();
    const ZrDbDate begun = to.tdcreate(), begunUniversal = to.tducreate();
    for (const ZrHdrMethod& variable : *zrdbName2HdrMethod())
        if (variable.kind != ZrHdrMethod::kSymbol)
            variable.set(to.imp()->header(), variable.get(from.imp()->header()));
    to.setFingerprintGuid(name);
    to.setTdcreate(begun);
    to.setTducreate(begunUniversal);
}

// What is drawn next looks as it would have there.
Zorv::ErrorStatus bringStylesInUse(const ZrDbDatabase& from, ZrDbDatabase& to, ZrDbIdMapping& map)
{
    const ZrDbImpDatabase::Quiet quiet(to.imp());
    ZrDbObjectIdArray styles;
    std::vector<std::pair<const ZrHdrMethod*, ZrDbObjectId>> inUse;
    for (const wchar_t* const name :
         {L"DIMSTYLE", L"TEXTSTYLE", L"DIMTXSTY", L"DIMBLK", L"DIMBLK1", L"DIMBLK2", L"DIMLDRBLK",
          L"CTABLESTYLE", L"CMLEADERSTYLE", L"CMLSTYLE"})
        if (const ZrHdrMethod* const variable = zrdbName2HdrMethod()->lookupHdrMethod(name)) {
            // std::get throws if the variable holds anything but an id, so a name added to the
            // list must be of that kind.
            const auto style = std::get<ZrDbObjectId>(variable->get(from.imp()->header()));
            if (style.isErased())
                continue;
            styles.append(style);
            inUse.emplace_back(variable, style);
        }
    for (const zr::NamedBySetting& each : zr::namedBySettings(from))
        styles.append(each.record);
    // The mapping is the one the objects were cloned with. Ids are looked up in it only after
    // make, when the copies exist; a style without a copy leaves its variable as the new drawing
    // had it.
    zr::Cloner cloner(map, *to.imp());
    cloner.takeRecords(styles);
    const Zorv::ErrorStatus status = cloner.make();
    for (const auto& [variable, style] : inUse)
        if (const ZrDbObjectId copy = map.find(style); !copy.isNull())
            variable->set(to.imp()->header(), copy);
    return status;
}

// Dashes and annotations are as large as they were.
void copyAnnotationScale(const ZrDbDatabase& from, const ZrDbDatabase& to)
{
    const std::unique_ptr<ZrDbAnnotationScale> scale = from.cannoscale();
    ZrString name;
    if (!scale || scale->getName(name) != Zorv::eOk)
        return;
    ZrDbObjectContextCollection& scales =
        *to.objectContextManager()->contextCollection(zrdbAnnotationScaleCollectionName());
    scales.addContext(scale.get()); // if none is called like that
    // The scale made current is the one the collection gives for the name. If the drawing has its
    // own 1:50 already, that one is chosen and not the one that came.
    scales.setCurrentContext(std::unique_ptr<ZrDbObjectContext>(scales.getContext(name)).get());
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
    // Without a movement no object is asked, so one that can't be transformed doesn't hinder an
    // insertion in place.
    if (matrix == ZrGeMatrix3d::kIdentity)
        return Zorv::eOk;
    Zorv::ErrorStatus status = Zorv::eOk;
    // After the first failure the rest is passed over, but copies already moved stay moved, and
    // the caller has to undo the cloning. Pairs that aren't primary, or can't be opened as
    // entities, are skipped without an error.
    for (const ZrDbIdPair& pair : copies.pairs()) {
        ZrDbEntity* entity = nullptr;
        if (status != Zorv::eOk || !pair.isPrimary ||
            zrdbForceOpenObjectOnLockedLayer(entity, pair.value) != Zorv::eOk)
            continue;
        // Read before the transformation, which may change it; enlargeAsSeen gets the factor from
        // before.
        const double annotationFactor = entity->imp()->annotationFactor();
        status = entity->transformBy(matrix);
        zr::enlargeAsSeen(*entity, matrix.scale(), annotationFactor);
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
    // Cleared first, so that a caller finds a null id where the arguments are refused or the name
    // isn't found.
    block = {};
    if (!source || source == this)
        return source ? Zorv::eBadArgument : Zorv::eNullObject;
    // Looked up before the target is touched: with an unknown name, a block of this drawing keeps
    // its contents. The braces close the source's table before cloning starts.
    ZrDbObjectId original;
    {
        const ZrDbObjectPointer<ZrDbBlockTable> blocks(source->tableId(SymbolKind::Block));
        if (!blocks || blocks->getAt(sourceName, original) != Zorv::eOk)
            return Zorv::eKeyNotFound;
    }
    // This may erase what the block held. It comes before the begin notice, so a failure here
    // needs no abort notice.
    if (const Zorv::ErrorStatus status = emptyBlock(*this, name, block); status != Zorv::eOk)
        return status;
    ZrDbEventImp& events = *ZrDbEventImp::zrDbEventObj();
    events.sendBeginInsert(this, name, source);
    ZrDbIdMapping map;
    // The pair is entered beforehand, so that the source block itself leads to the new one.
    map.assign({original, block, false, false});
    const Zorv::ErrorStatus status =
        source->wblockCloneObjects(zr::entitiesAsDrawn(original), block, map, ZrDb::kDrcKeep);
    if (status != Zorv::eOk) {
        events.sendAbortInsert(this);
        return status;
    }
    // A model has its base point and unit in the header of the drawing, a block in its own record.
    // With an insbase of (10, 5, 0) in the source, the new block has its origin there.
    const bool isDrawing = original == source->modelSpaceId();
    if (const ZrDbObjectPointer<ZrDbBlockTableRecord> from(original), to(block, ZrDb::kForWrite);
        from && to) {
        to->setOrigin(isDrawing ? source->insbase() : from->origin());
        to->setBlockInsertUnits(isDrawing ? source->insunits() : from->blockInsertUnits());
    }
    zr::takeDefinition(original, block, map, isDrawing ? zr::Rules::Strict : zr::Rules::All);
    endInsert(*this, map, *source);
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbDatabase::insert(const ZrGeMatrix3d& matrix, ZrDbDatabase* source, bool,
                                       ZrDbObjectId space)
{
    if (!source || source == this)
        return source ? Zorv::eBadArgument : Zorv::eNullObject;
    ZrDbEventImp& events = *ZrDbEventImp::zrDbEventObj();
    events.sendBeginInsert(this, matrix, source);
    ZrDbIdMapping map;
    const Zorv::ErrorStatus status =
        source->wblockCloneObjects(zr::entitiesAsDrawn(source->modelSpaceId()),
                                   space.isNull() ? currentSpaceId() : space, map, ZrDb::kDrcKeep);
    if (status != Zorv::eOk) {
        events.sendAbortInsert(this);
        return status;
    }
    // The copies are moved where they lie now, so the source stays as it is. If one refuses,
    // abortDeepClone gets the mapping to take them all back, as half of them would be worse than
    // none.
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
    // The pointer holds the new drawing until the end: after a failure it is deleted, and the
    // caller's stays null.
    auto made = std::make_unique<ZrDbDatabase>(true, true);
    drawing = nullptr;
    copySettings(from, *made);
    copyAnnotationScale(from, *made);
    zr::keepSender(*from.imp(), *made->imp());
    // Must follow copySettings, which brings the value of the other drawing.
    made->setTilemode(true); // its objects lie in the model, wherever they come from
    ZrDbEventImp::zrDbEventObj()->sendWblockNotice(&from);
    // The callers tell the beginning in different ways, and can do so only now that the new
    // drawing exists.
    begin(*made);
    ZrDbIdMapping map;
    Zorv::ErrorStatus status = from.wblockCloneObjects(ids, made->modelSpaceId(), map,
                                                       ZrDb::kDrcReplace); // it has nothing of its own yet
    if (status == Zorv::eOk)
        status = bringStylesInUse(from, *made, map);
    ZrDbEventImp& events = *ZrDbEventImp::zrDbEventObj();
    if (status != Zorv::eOk) {
        events.sendAbortWblock(made.get());
        return status;
    }
    // Replaces the insbase that copySettings brought. A later insert takes it for the origin of
    // the block, so this point lands where a reference is placed.
    made->setInsbase(basePoint);
    zr::takeDefinition(block, made->modelSpaceId(), map, zr::Rules::Strict);
    events.sendOtherWblock(made.get(), map, &from);
    events.sendEndWblock(made.get());
    drawing = made.release();
    return Zorv::eOk;
}

} // namespace

namespace
{

// What anybody gets who opens the drawing's next file.
Zorv::ErrorStatus copyThroughFile(ZrDbDatabase& from, std::unique_ptr<ZrDbDatabase>& copy)
{
    const ZrString file = getDWGTempFileName(FileSystem::temp_directory_path(), L"Whole");
    const zr::PrivateFiles whileWritten;
    Zorv::ErrorStatus status = Zorv::eOk;
    // The output lives only within this statement, so it is gone before the file is read. Its
    // close counts too, as the last bytes may fail to be written there.
    if (const auto output = DwgFileInt::openForWrite(file, zrdbCurrentDwgVersion, status);
        status == Zorv::eOk) {
        status = zrdbSaveAsDwg(&from, *output);
        if (status == Zorv::eOk)
            status = output->close();
    }
    const ZrDbOpensOwnFiles unasked(&from);
    auto made = std::make_unique<ZrDbDatabase>(false, true);
    if (status == Zorv::eOk)
        status = made->readDwgFile(file);
    // Everything must be read in before the file is removed below.
    if (status == Zorv::eOk)
        status = made->closeInput(true);
    FileSystem::remove(file);
    if (status != Zorv::eOk)
        return status;
    // The folder is that of the original, as the file just read lay among temporary ones.
    zr::nameFontsInFull(*made, zr::folderOf(from.getFilename()));
    // The path would lead to the removed file, and the fingerprint that was read is that of the
    // original, so the copy gets a new one.
    made->imp()->source().path = ZrString();
    made->setFingerprintGuid(zrdbNewGuid());
    copy = std::move(made);
    return status;
}

} // namespace

Zorv::ErrorStatus ZrDbDatabase::wblock(ZrDbDatabase*& drawing)
{
    drawing = nullptr;
    ZrDbEventImp& events = *ZrDbEventImp::zrDbEventObj();
    events.sendWblockNotice(this);
    std::unique_ptr<ZrDbDatabase> made;
    if (const Zorv::ErrorStatus status = copyThroughFile(*this, made); status != Zorv::eOk)
        return status;
    events.sendBeginWblock(made.get(), this);
    ZrDbIdMapping map;
    // The copy came through a file, so no cloning filled a mapping. Equal handles make the pairs
    // instead: the object with handle 2A here goes with 2A there. What finds no partner is left
    // out.
    made->imp()->stubs().forEach([&](ZrDbStub& stub) {
        if (ZrDbStub* const original = m_imp->find(stub.handle))
            map.assign({original, &stub, true, true});
    });
    events.sendOtherWblock(made.get(), map, this);
    events.sendEndWblock(made.get());
    drawing = made.release();
    return Zorv::eOk;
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
    // With a null id takeDefinition finds no original, so the model gets the objects but neither
    // rules nor records.
    return writeBlock(*this, drawing, {}, ids, basePoint, [&, this](ZrDbDatabase& to) {
        const ZrGePoint3d* point = &basePoint;
        ZrDbEventImp::zrDbEventObj()->sendBeginWblock(&to, this, point);
    });
}
