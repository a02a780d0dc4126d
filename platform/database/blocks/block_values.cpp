/*
 * Matches stored attribute texts with the definitions a block has at present, even after
 * definitions were erased and made anew. Each value pairs a definition's id with a text, and
 * definitionsNow maps values to definitions, first by id and then by tag. Setting a value,
 * renewing ids after a change or a copy, filling a reference and writing to a filer other than
 * undo build on that map. handValuesOver carries the renewed ids into tables and leaders that show
 * the block.
 */
#include "database/block_values.h"

#include <algorithm>
#include <memory>

#include "database/blocks/block_contents.h"
#include "database/cells/table_data.h"
#include "database/entity/setters.h"
#include "database/multileaders/mleader_data.h"
#include "database/open_objects.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbSpace.h"
#include "geometry/matrices.h"

namespace zr
{

// The class is asked of the id first, so slowObject runs only for attribute definitions. A block
// without a space yields an empty list.
std::vector<ZrDbObjectId> definitionsToFill(ZrDbObjectId block)
{
    std::vector<ZrDbObjectId> found;
    const ZrDbSpace* const space = zrdbSpaceOf(block);
    for (ZrDbStub* each = space ? space->first(true) : nullptr; each; each = ZrDbSpace::next(each, true)) {
        if (!ZrDbObjectId(each).objectClass()->isDerivedFrom(ZrDbAttributeDefinition::desc()))
            continue;
        const auto* const definition = ZrDbAttributeDefinition::cast(each->slowObject());
        if (definition && !definition->isConstant())
            found.push_back(each);
    }
    return found;
}

// Also of one that is erased, or whose making was undone.
static ZrString tagOf(ZrDbObjectId id)
{
    ZrDbStub* const stub = id;
    const auto* const definition = stub ? ZrDbAttributeDefinition::cast(stub->slowObject()) : nullptr;
    return definition ? definition->tag() : ZrString();
}

// The result runs parallel to the values: entry i is the definition for value i, or null where
// none is left.
std::vector<ZrDbObjectId> definitionsNow(const BlockValues& values, ZrDbObjectId block)
{
    std::vector<ZrDbObjectId> now(values.size()), free = values.empty() ? now : definitionsToFill(block);
    // A definition leaves the free list once taken, so it serves one value at most. The id is
    // stored before the erase, which invalidates the iterator.
    const auto take = [&](std::size_t value, auto found) {
        if (found == free.end())
            return;
        now[value] = *found;
        free.erase(found);
    };
    // Ids go first, so that a tag can't take a definition that a later value holds by id. With
    // values for an erased A and for X, and a block holding X and Y, both tagged A, X goes to the
    // second value here and the next loop gives Y to the first.
    for (std::size_t i = 0; i < values.size(); ++i)
        take(i, std::ranges::find(free, values[i].definition));
    for (std::size_t i = 0; i < values.size() && !free.empty(); ++i)
        if (const ZrString tag = now[i].isNull() ? tagOf(values[i].definition) : ZrString(); !tag.empty())
            take(i, std::ranges::find(free, tag, tagOf));
    return now;
}

// Also where it lay before it was erased.
static ZrDbObjectId blockOf(ZrDbObjectId definition)
{
    return static_cast<const ZrDbStub*>(definition)->owner;
}

// A value without a successor keeps its old id, so its text stays and its tag can still be matched
// later. With no erased definition the block isn't searched.
BlockValues valuesNow(const BlockValues& values)
{
    const auto old = std::ranges::find_if(values, [](const BlockValue& each) {
        return !each.definition.isNull() && each.definition.isErased();
    });
    if (old == values.end())
        return values;
    const std::vector<ZrDbObjectId> now = definitionsNow(values, blockOf(old->definition));
    BlockValues anew = values;
    for (std::size_t i = 0; i < now.size(); ++i)
        if (!now[i].isNull())
            anew[i].definition = now[i];
    return anew;
}

// The definition must not be null, since its owner is read to find the block.
void setValue(BlockValues& values, ZrDbObjectId definition, const ZrString& text)
{
    const std::vector<ZrDbObjectId> now = definitionsNow(values, blockOf(definition));
    // A failed search gives values.size(), and a new entry is appended. A hit may be a value under
    // an older id with the same tag, which is then bound to this definition.
    const auto own = static_cast<std::size_t>(std::ranges::find(now, definition) - now.begin());
    if (own == values.size())
        values.emplace_back();
    values[own] = {definition, text};
}

// Entry i of the copies belongs to entry i of the originals. A null id has no tag to search by, so
// the original's id is lent for the match. Unlike valuesNow, this leaves null where the block
// offers no definition.
BlockValues valuesOfCopy(const BlockValues& originals, BlockValues copies, ZrDbObjectId block)
{
    if (std::ranges::none_of(copies, [](const BlockValue& each) { return each.definition.isNull(); }))
        return copies;
    for (std::size_t i = 0; i < std::min(copies.size(), originals.size()); ++i)
        if (copies[i].definition.isNull())
            copies[i].definition = originals[i].definition;
    const std::vector<ZrDbObjectId> now = definitionsNow(copies, block);
    for (std::size_t i = 0; i < now.size(); ++i)
        copies[i].definition = now[i];
    return copies;
}

void fillIn(ZrDbBlockReference& reference, const BlockValues& values)
{
    const ZrDbObjectId block = reference.blockTableRecord();
    const std::vector<ZrDbObjectId> filled = definitionsNow(values, block);
    for (const ZrDbObjectId each : definitionsToFill(block)) {
        const ZrDbObjectPointer<ZrDbAttributeDefinition> definition(each);
        if (!definition)
            continue;
        auto attribute = std::make_unique<ZrDbAttribute>();
        attribute->setAttributeFromBlock(definition.object(), reference.blockTransform());
        if (const auto own = std::ranges::find(filled, each); own != filled.end())
            attribute->setTextString(values[static_cast<std::size_t>(own - filled.begin())].text);
        // A refused attribute still belongs to the unique_ptr and is deleted.
        if (reference.appendAttribute(attribute.get()) == Zorv::eOk)
            attribute.release();
    }
}

static std::vector<BlockValues> valuesIn(const ZrDbObject* object, ZrDbObjectId block)
{
    std::vector<BlockValues> all;
    const auto* const table = ZrDbTable::cast(object);
    for (const TableCell& cell : table ? dataOf(table).cells : std::vector<TableCell>())
        for (int i = 0; i < cell.count(); ++i)
            if (const auto& shown = cell.content(i).block; shown && shown->block == block)
                all.push_back(shown->attributes);
    const auto* const note = ZrDbMLeader::cast(object);
    if (note && note->contentType() == ZrMLeaderLook::Block && note->look().block == block)
        all.push_back(dataOf(note).attributes);
    return all;
}

static void handOver(ZrDbObjectId shower, ZrDbObjectId block)
{
    ZrDbEntity* entity = nullptr;
    if (zrdbForceOpenObjectOnLockedLayer(entity, shower) != Zorv::eOk)
        return;
    change(entity, true, [&] {
        if (auto* const table = ZrDbTable::cast(entity))
            handBlockValuesOver(*table, block);
        else if (const auto* const note = ZrDbMLeader::cast(entity))
            dataOf(note).attributes = valuesNow(dataOf(note).attributes);
    });
    entity->close();
}

void handValuesOver(ZrDbObjectId block)
{
    for (ZrDbStub* const each : othersWith({static_cast<const ZrDbStub*>(block)})) {
        const std::vector<BlockValues> all = valuesIn(each->slowObject(), block);
        // Comparing first means that objects already up to date are not opened for a change.
        if (std::ranges::any_of(all, [](const BlockValues& values) { return valuesNow(values) != values; }))
            handOver(each, block);
    }
}

void writeValues(ZrDbDwgFiler& filer, const BlockValues& values)
{
    const bool isToComeBack = filer.filerType() == ZrDbDwgFiler::kUndo; // with the definitions of that time
    // valuesNow keeps the number of values, so this count holds for either list.
    filer.writeUInt(values.size());
    for (const BlockValue& each : isToComeBack ? values : valuesNow(values)) {
        filer.writeSoftPointerId(each.definition);
        filer.writeText(each.text);
    }
}

BlockValues readValues(ZrDbDwgFiler& filer)
{
    BlockValues values;
    // A failing filer ends the loop, so a wrong count can't keep it running.
    for (std::uint64_t left = filer.readUInt(); left && filer.filerStatus() == Zorv::eOk; --left) {
        const ZrDbObjectId definition = filer.readSoftPointerId();
        values.push_back({definition, filer.readText()});
    }
    return values;
}

} // namespace zr
