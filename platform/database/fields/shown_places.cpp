/*
 * Finds where the reader of a text sees an object that lies in a block, as a matrix and the list
 * of blocks and symbols that led there. placeFor picks the case: an attribute is tried against its
 * own symbol first, a text on a layout follows the oldest references up from the block, and the
 * rest get no path. Both searches rest on referencesTo, which keeps its findings per thread until
 * a counter of changes moves. shownInstead and isToldThrough answer narrower questions by the same
 * rules.
 */
#include "database/fields/shown_places.h"

#include <algorithm>
#include <unordered_map>
#include <utility>
#include <vector>

#include "database/blocks/block_contents.h"
#include "database/dynamic_blocks.h"
#include "database/fields/field_code.h"
#include "database/presence.h"
#include "database/stub.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbField.h"

namespace
{

// The block, the model or the sheet, also of an attribute. Null: it lies nowhere yet.
ZrDbStub* spaceOf(ZrDbStub* object)
{
    // The search starts at the owner, so a record is not its own space. An attribute belongs to
    // its symbol, so the loop climbs one step more to reach the record around that symbol.
    ZrDbStub* owner = object ? object->owner : nullptr;
    while (owner && !ZrDbObjectId(owner).objectClass()->isDerivedFrom(ZrDbBlockTableRecord::desc()))
        owner = owner->owner;
    return owner;
}

bool isBlock(ZrDbStub* space)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(space);
    return record && !record->isLayout();
}

// Whose attribute the text is. Null: it is none.
const ZrDbBlockReference* symbolOf(const ZrDbObject* text)
{
    ZrDbStub* const owner = ZrDbAttribute::cast(text) ? static_cast<ZrDbStub*>(text->ownerId()) : nullptr;
    return ZrDbBlockReference::cast(owner ? owner->slowObject() : nullptr);
}

bool isBlockOf(const ZrDbBlockReference& symbol, ZrDbStub* block)
{
    // The symbol may refer to a record that has another one as its original. Objects of either
    // count as lying in its block.
    return block == static_cast<ZrDbStub*>(symbol.blockTableRecord()) ||
           ZrDbObjectId(block) ==
               ZrDbBlockRepresentation::originalBlockTableRecord(symbol.blockTableRecord());
}

// From the oldest on.
struct References {
    // A reference without any space counts as outside, since isBlock is false for null.
    std::vector<ZrDbStub*> outside, inBlocks;
};

References findReferences(ZrDbStub* block)
{
    ZrDbObjectIdArray all = zr::referencesTo({block}, true);
    std::ranges::sort(all, {}, [](ZrDbObjectId id) { return static_cast<ZrDbStub*>(id)->handle; });
    References found;
    for (const ZrDbObjectId id : all)
        (isBlock(spaceOf(id)) ? found.inBlocks : found.outside).push_back(id);
    return found;
}

// Looked for in the whole drawing once, though hundreds of texts tell of what lies in the block.
const References& referencesTo(ZrDbStub* block)
{
    thread_local std::unordered_map<ZrDbStub*, References> known;
    thread_local std::pair<unsigned, unsigned> knownSince;
    // The exchange stores the new counters and compares the old ones in one step. Any change
    // empties the whole map, so a returned list holds only until a later call finds a moved
    // counter.
    if (const std::pair now(zr::referenceChanges(), zr::presenceChanges());
        std::exchange(knownSince, now) != now)
        known.clear();
    const auto [place, isNew] = known.try_emplace(block);
    if (isNew)
        place->second = findReferences(block);
    return place->second;
}

// What a text tells stays as it is when more symbols come: the oldest counts, unless it lies in a block
// itself.
ZrDbStub* firstReferenceTo(ZrDbStub* block)
{
    const auto& [outside, inBlocks] = referencesTo(block);
    // Both lists are in the order of handles. With handle 20 in a block and 35 in the model, 35 is
    // taken.
    return !outside.empty() ? outside.front() : !inBlocks.empty() ? inBlocks.front() : nullptr;
}

// Also through the blocks in its own. Nothing leads there: the symbol doesn't show that block.
zr::ShownPlace placeInSymbol(ZrDbStub* block, const ZrDbBlockReference& symbol)
{
    const zr::BlockDepth depth;
    if (!isBlock(block) || zr::BlockDepth::isTooDeep())
        return {};
    if (isBlockOf(symbol, block))
        return {symbol.blockTransform(), {symbol.objectId()}};
    // A copy, because the nested call goes through referencesTo too, and that may clear the map
    // that owns the list.
    for (ZrDbStub* const each : std::vector(referencesTo(block).inBlocks)) {
        zr::ShownPlace place = placeInSymbol(spaceOf(each), symbol);
        if (place.through.isEmpty())
            continue;
        // The nested call placed the outer block, so this reference is multiplied on the right.
        // For symbol s with r1 in its block and r2 in the block of r1, the matrix is s * r1 * r2
        // and `through` holds s, r1, r2.
        place.inDrawing = place.inDrawing * ZrDbBlockReference::cast(each->slowObject())->blockTransform();
        place.through.append(each);
        return place;
    }
    return {};
}

// Climbs from the block to a layout. Each round adds a block and its reference, so the limit of
// 100 entries means 50 levels. Outer matrices go on the left here, as the climb starts inside.
zr::ShownPlace placeInDrawing(ZrDbStub* block)
{
    constexpr int deepest = 100; // unless the file is damaged
    zr::ShownPlace place;
    for (ZrDbStub* space = block; isBlock(space) && place.through.length() < deepest;) {
        place.through.append(space);
        ZrDbStub* const shown = firstReferenceTo(space);
        const auto* const reference = ZrDbBlockReference::cast(shown ? shown->slowObject() : nullptr);
        // The matrix gathered so far is dropped, but the blocks passed stay listed, since they
        // decided the answer.
        if (!reference) // it stands nowhere
            return {{}, place.through};
        place.through.append(shown);
        place.inDrawing = reference->blockTransform() * place.inDrawing;
        space = spaceOf(shown);
    }
    return place;
}

} // namespace

zr::ShownPlace zr::placeFor(const ZrDbObject* text, ZrDbObjectId object, const ZrGeMatrix3d& around)
{
    ZrDbStub *const reader = text ? spaceOf(text->objectId()) : nullptr, *const block = spaceOf(object);
    if (const ZrDbBlockReference* const symbol = symbolOf(text))
        if (const ShownPlace own = placeInSymbol(block, *symbol); !own.through.isEmpty())
            return {around * own.inDrawing, own.through};
    if (reader && reader == block)
        return {around};
    // Only a text on a layout looks into blocks this way. A text in one block telling of another
    // gets the plain matrix and an empty path.
    return reader && !isBlock(reader) && isBlock(block) ? placeInDrawing(block) : ShownPlace();
}

ZrDbObjectId zr::shownInstead(ZrDbObjectId object, const ZrDbObject* text)
{
    const ZrDbBlockReference* const symbol = symbolOf(text);
    const bool isOfSymbol = symbol && isBlockOf(*symbol, spaceOf(object));
    // Outside of the symbol's block the id stays null, nothing opens, and the object itself is
    // returned. The same happens when the only attribute with this tag is the text that asks.
    const ZrDbObjectPointer<ZrDbAttributeDefinition> pattern(isOfSymbol ? object : ZrDbObjectId());
    for (int i = 0; pattern && i < symbol->numAttributes(); ++i)
        if (const ZrDbAttribute* const own = symbol->attributeAt(i);
            own && own != text && own->tag() == pattern->tag())
            return own->objectId();
    return object;
}

bool zr::isToldThrough(const ZrDbBlockReference& reference, ZrDbObjectId teller)
{
    const bool isField = teller.objectClass() == ZrDbField::desc();
    const ZrDbObjectPointer<ZrDbObject> text(isField ? zrdbTextOfField(teller) : teller);
    // Only the path that placeFor chose counts: a newer reference to the same block gives false.
    return text && std::ranges::any_of(objectsToldBy(teller), [&](ZrDbObjectId each) {
               return placeFor(text.object(), each).through.contains(reference.objectId());
           });
}
