#include <algorithm>
#include <cwctype>

#include "database/blocks/pieces.h"
#include "database/clone/cloner.h"
#include "database/dimensions/own_values.h"
#include "database/dynamic_blocks.h"
#include "database/exploded_blocks.h"
#include "database/symbol_tables.h"
#include "database/wide_lines.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbField.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbMInsertBlock.h"
#include "database/ZrDbSortentsTable.h"
#include "database/ZrDbSpatialFilter.h"
#include "database/ZrDbTable.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"

using Status = Zorv::ErrorStatus;

using Pieces = std::vector<std::unique_ptr<ZrDbEntity>>;

namespace
{

// Of a dynamic block, what is hidden in this state stays behind.
ZrDbObjectIdArray partsInThisState(const ZrDbBlockReference& whole)
{
    const bool isDynamic = ZrDbBlockRepresentation::isDynamic(whole.blockTableRecord());
    ZrDbObjectIdArray parts;
    for (const ZrDbObjectId id : zr::entitiesAsDrawn(whole.blockTableRecord()))
        if (const ZrDbObjectPointer<ZrDbEntity> entity(id);
            entity && !(isDynamic && entity->visibility() == ZrDb::kInvisible))
            parts.append(id);
    return parts;
}

bool isClipped(const ZrDbEntity& entity)
{
    const auto* const reference = ZrDbBlockReference::cast(&entity);
    return reference && getClipBoundaryFromBlockReference(reference);
}

// A turned block that is stretched would come apart, and what its attributes say and its clip hides be lost.
bool losesMore(const ZrDbEntity& entity, const ZrGeMatrix3d& matrix)
{
    const auto* const reference = ZrDbBlockReference::cast(&entity);
    if (!reference || (reference->numAttributes() == 0 && !isClipped(entity)))
        return false;
    ZrDbEntity* copy = nullptr;
    const bool staysWhole = reference->getTransformedCopy(matrix, copy) == Zorv::eOk;
    delete copy;
    return !staysWhole;
}

// Also in a turned block that comes apart.
bool losesWidth(const ZrDbEntity& entity, const ZrGeMatrix3d& matrix)
{
    const auto* const reference = ZrDbBlockReference::cast(&entity);
    ZrDbEntity* copy = nullptr;
    if (!reference)
        return zrdbIsWideAndBent(entity) && !matrix.isUniScaledOrtho();
    const std::unique_ptr<ZrDbEntity> whole(
        reference->getTransformedCopy(matrix, copy) == Zorv::eOk ? copy : nullptr);
    const ZrGeMatrix3d inside = matrix * reference->blockTransform();
    return !whole && std::ranges::any_of(partsInThisState(*reference), [&](ZrDbObjectId id) {
        const ZrDbObjectPointer<ZrDbEntity> part(id);
        return part && losesWidth(*part, inside);
    });
}

// What a part has left to the block around it stays as it was seen.
void takeLook(ZrDbEntity& part, const ZrDbBlockReference& whole)
{
    const ZrDbDatabase& drawing = *whole.blockTableRecord().database();
    const bool hasVertices = !ZrDbBlockReference::cast(&part); // and no attributes, which have their own look
    if (part.layerId() == drawing.layerZero())
        part.setLayer(whole.layerId(), hasVertices, true);
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(whole.layerId());
    const bool isElsewhere = layer && part.layerId() != whole.layerId(); // where "by layer" is another look
    if (part.color().isByBlock())
        part.setColor(isElsewhere && whole.color().isByLayer() ? layer->color() : whole.color(), hasVertices);
    if (part.linetypeId() == drawing.byBlockLinetype())
        part.setLinetype(isElsewhere && whole.linetypeId() == drawing.byLayerLinetype()
                             ? layer->linetypeObjectId()
                             : whole.linetypeId(),
                         hasVertices);
    if (part.lineWeight() == ZrDb::kWidthByBlock)
        part.setLineWeight(isElsewhere && whole.lineWeight() == ZrDb::kWidthByLayer ? layer->lineWeight()
                                                                                    : whole.lineWeight(),
                           hasVertices);
    if (part.transparency().isByBlock())
        part.setTransparency(isElsewhere && whole.transparency().isByLayer() ? layer->transparency()
                                                                             : whole.transparency(),
                             hasVertices);
}

// All of them, also out of blocks inside, or none: what is left out would be lost.
Pieces partsUnder(const ZrDbBlockReference& whole, const ZrGeMatrix3d& matrix)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(whole.blockTableRecord());
    if (whole.isKindOf(ZrDbMInsertBlock::desc()) || !block || block->isFromExternalReference())
        return {};
    const ZrGeMatrix3d inside = matrix * whole.blockTransform();
    Pieces all;
    for (const ZrDbObjectId id : partsInThisState(whole)) {
        const ZrDbObjectPointer<ZrDbEntity> part(id);
        const bool isTorn = isClipped(*part) || losesMore(*part, inside); // copies in no drawing have no clip
        Pieces pieces = isTorn ? Pieces() : zr::piecesUnder(*part, inside);
        if (pieces.empty())
            return {};
        for (const auto& piece : pieces)
            takeLook(*piece, whole);
        std::ranges::move(pieces, std::back_inserter(all));
    }
    return all;
}

} // namespace

Pieces zr::piecesUnder(const ZrDbEntity& entity, const ZrGeMatrix3d& matrix)
{
    Pieces made;
    ZrDbEntity* copy = nullptr;
    const Status status = entity.getTransformedCopy(matrix, copy);
    if (status == Zorv::eOk) {
        copy->copyXData(&entity);
        enlargeAsSeen(*copy, matrix.scale(), copy->imp()->annotationFactor());
        made.emplace_back(copy);
        return made;
    }
    if (const auto* const reference = ZrDbBlockReference::cast(&entity))
        return partsUnder(*reference, matrix);
    // Else it has failed alone, as a solid may, whose faces would be left as loose skins.
    const bool isOfAKindThatCant = status == Zorv::eNotApplicable || status == Zorv::eNotHandled;
    ZrArray<void*> parts;
    if (!isOfAKindThatCant || entity.explode(parts) != Zorv::eOk)
        return made;
    for (void* const part : parts) {
        const std::unique_ptr<ZrDbEntity> piece(static_cast<ZrDbEntity*>(part));
        if (piece->getTransformedCopy(matrix, copy) == Zorv::eOk)
            made.emplace_back(copy);
    }
    if (made.size() != static_cast<std::size_t>(parts.length()))
        made.clear();
    return made;
}

namespace
{

struct Contents {
    ZrDbObjectIdArray stretchable, others;
    ZrDbObjectId above; // the lowest stretchable one that lies above all others
    int partsBelow = 0; // once there are parts: that one's lie above so many
};

Contents contentsOf(const ZrDbBlockReference& whole)
{
    const ZrGeMatrix3d matrix = whole.blockTransform();
    const bool isStretched = !matrix.isUniScaledOrtho();
    Contents contents;
    for (const ZrDbObjectId id : partsInThisState(whole)) {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        const bool isLeft =
            isStretched && (losesMore(*entity, matrix) || zr::piecesUnder(*entity, matrix).empty());
        if (!isLeft) {
            contents.stretchable.append(id);
            if (contents.above.isNull() && !contents.others.isEmpty())
                contents.above = id;
        } else if (entity->visibility() == ZrDb::kVisible) {
            contents.others.append(id);
            contents.above = {};
        }
    }
    return contents;
}

// A circle becomes an ellipse and stays who it was, a wide line becomes several objects. False: there are no
// pieces, and the copy is gone.
bool replaceByPieces(ZrDbEntity* copy, const ZrGeMatrix3d& matrix, ZrDbObjectIdArray& parts)
{
    Pieces pieces = zr::piecesUnder(*copy, matrix);
    if (pieces.size() == 1 && copy->handOverTo(pieces.front().get()) == Zorv::eDeleteOld) {
        delete copy;
        parts.append(pieces.front()->objectId());
        pieces.front().release()->close();
        return true;
    }
    const ZrDbObjectId space = copy->ownerId();
    copy->erase();
    copy->close();
    const ZrDbObjectPointer<ZrDbBlockTableRecord> owner(space, ZrDb::kForWrite);
    for (auto& piece : pieces)
        if (owner && owner->appendZrDbEntity(piece.get()) == Zorv::eOk) {
            parts.append(piece->objectId());
            piece.release()->close();
        }
    return !pieces.empty();
}

// What has told of the originals tells of what came in their place, once nobody sees these any more.
void passFieldsOn(const ZrDbIdMapping& map, const ZrDbBlockReference& whole)
{
    const ZrDbObjectIdArray telling = zr::tellingOf(map);
    ZrDbObjectIdArray references;
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(whole.blockTableRecord());
    if (!telling.isEmpty() && block && block->getBlockReferenceIds(references) == Zorv::eOk &&
        std::ranges::all_of(references, [&](ZrDbObjectId id) { return id == whole.objectId(); }))
        zr::tellOfCopies(telling, map);
}

// What proves to have no form under the reference, as a damaged solid may, joins the others.
Status copyStretchable(Contents& contents, const ZrDbBlockReference& whole, ZrDbObjectId space,
                       ZrDbBlockParts& all)
{
    const ZrDbObjectIdArray& originals = contents.stretchable;
    ZrDbObjectIdArray& parts = all.ids;
    const ZrGeMatrix3d matrix = whole.blockTransform();
    ZrDbIdMapping map;
    if (const Status status = space.database()->deepCloneObjects(originals, space, map); status != Zorv::eOk)
        return status;
    passFieldsOn(map, whole);
    // Mirrored along its normal alone a symbol shows the same front, and so do the texts that come out of it.
    const bool isTurnedOver = whole.blockScale().sz < 0;
    const ZrGeMatrix3d over = ZrGeMatrix3d::mirroring(ZrGePlane({}, ZrGeVector3d::kZAxis));
    for (const ZrDbObjectId id : originals) {
        if (id == contents.above)
            contents.partsBelow = parts.length();
        ZrDbEntity* copy = nullptr;
        if (zrdbForceOpenObjectOnLockedLayer(copy, map.find(id)) != Zorv::eOk)
            continue;
        const ZrGeMatrix3d way =
            isTurnedOver && copy->transformBy(over) == Zorv::eOk ? matrix * over : matrix;
        if (copy->transformBy(way) == Zorv::eOk) {
            const double annotationFactor = copy->imp()->annotationFactor();
            zr::enlargeAsSeen(*copy, matrix.scale(), annotationFactor);
            parts.append(copy->objectId());
            copy->close();
            continue;
        }
        const bool isNarrower = losesWidth(*copy, way);
        ZrDbObjectIdArray pieces;
        if (replaceByPieces(copy, way, pieces)) {
            all.loseWidth |= isNarrower;
            parts.append(pieces);
        } else {
            contents.others.append(id);
        }
    }
    return Zorv::eOk;
}

// Null: it can't be made.
ZrDbObjectId blockOfOthers(const ZrDbObjectIdArray& others, ZrDbObjectId whole)
{
    ZrDbDatabase& drawing = *whole.database();
    ZrDbObjectId block;
    {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> from(whole);
        const ZrDbObjectPointer<ZrDbBlockTable> table(drawing.tableId(SymbolKind::Block), ZrDb::kForWrite);
        auto made = std::make_unique<ZrDbBlockTableRecord>();
        if (!from || !table || made->setName(zr::freeName(*table, L"*E")) != Zorv::eOk ||
            made->setOrigin(from->origin()) != Zorv::eOk || table->add(block, made.get()) != Zorv::eOk)
            return {};
        made.release()->close();
    }
    ZrDbIdMapping copies;
    return drawing.deepCloneObjects(others, block, copies) == Zorv::eOk ? block : ZrDbObjectId();
}

// They go on hiding what lay below them, and nothing that lay above them all.
Status addOthers(const Contents& contents, const ZrDbBlockReference& whole, ZrDbObjectId space,
                 ZrDbObjectIdArray& parts)
{
    const ZrDbObjectId block = blockOfOthers(contents.others, whole.blockTableRecord());
    if (block.isNull())
        return Zorv::eNotMade;
    auto part = std::make_unique<ZrDbBlockReference>();
    part->setPropertiesFrom(&whole);
    part->setBlock(block);
    part->setNormal(whole.normal());
    part->setBlockScale(whole.blockScale());
    part->setRotation(whole.rotation());
    part->setPosition(whole.position());
    const ZrDbObjectPointer<ZrDbBlockTableRecord> owner(space, ZrDb::kForWrite);
    const Status status = owner ? owner->appendZrDbEntity(part.get()) : owner.openStatus();
    if (status != Zorv::eOk)
        return status;
    parts.insertAt(contents.above.isNull() ? parts.length() : contents.partsBelow, part->objectId());
    return part.release()->close();
}

// What became several objects has been made behind the others, and so has what stays in a block.
void keepOrder(const ZrDbObjectIdArray& parts, ZrDbObjectId space)
{
    const auto isOlder = [](ZrDbObjectId a, ZrDbObjectId b) {
        return static_cast<ZrDbStub*>(a)->handle < static_cast<ZrDbStub*>(b)->handle;
    };
    const ZrDbObjectPointer<ZrDbBlockTableRecord> owner(space, ZrDb::kForWrite);
    ZrDbSortentsTable* order = nullptr;
    if (std::is_sorted(parts.begin(), parts.end(), isOlder) || !owner ||
        owner->openSortentsTable(order, ZrDb::kForWrite, true) != Zorv::eOk)
        return;
    order->setRelativeDrawOrder(parts);
    order->close();
}

} // namespace

Status zrdbCopyParts(const ZrDbBlockReference& whole, ZrDbObjectId space, ZrDbBlockParts& parts)
{
    parts = {};
    const ZrDbObjectId block = whole.blockTableRecord();
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    if (whole.isKindOf(ZrDbMInsertBlock::desc()) || !record || record->isFromExternalReference() ||
        zr::holdsProxies(block))
        return Zorv::eNotApplicable;
    Contents contents = contentsOf(whole);
    Status status = copyStretchable(contents, whole, space, parts);
    parts.hasUnstretchable = !contents.others.isEmpty();
    if (status == Zorv::eOk && parts.hasUnstretchable)
        status = addOthers(contents, whole, space, parts.ids);
    keepOrder(parts.ids, space);
    return status;
}
