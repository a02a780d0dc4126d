#include "database/fields/shown_places.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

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

// Whose attribute the text is, if the object lies in its block. Null: there is no such symbol.
const ZrDbBlockReference* symbolThatShows(ZrDbObjectId object, const ZrDbObject* text)
{
    ZrDbStub* const owner = ZrDbAttribute::cast(text) ? static_cast<ZrDbStub*>(text->ownerId()) : nullptr;
    const auto* const symbol = ZrDbBlockReference::cast(owner ? owner->slowObject() : nullptr);
    const ZrDbStub* const stub = object;
    const ZrDbObjectId block = stub ? ZrDbObjectId(stub->owner) : ZrDbObjectId();
    const bool isShown =
        symbol && !block.isNull() &&
        (block == symbol->blockTableRecord() ||
         block == ZrDbBlockRepresentation::originalBlockTableRecord(symbol->blockTableRecord()));
    return isShown ? symbol : nullptr;
}

// What a text tells stays as it is when more symbols come: the oldest counts, unless it lies in a block
// itself.
ZrDbStub* findFirst(ZrDbStub* block)
{
    const auto age = [](ZrDbObjectId id) {
        return std::pair(isBlock(spaceOf(id)), static_cast<ZrDbStub*>(id)->handle);
    };
    const ZrDbObjectIdArray all = zr::referencesTo({block}, true);
    return all.isEmpty() ? nullptr : static_cast<ZrDbStub*>(*std::ranges::min_element(all, {}, age));
}

// Looked for in the whole drawing once, though hundreds of texts tell of what lies in the block.
ZrDbStub* firstReferenceTo(ZrDbStub* block)
{
    thread_local std::unordered_map<ZrDbStub*, ZrDbStub*> known;
    thread_local std::pair<unsigned, unsigned> knownSince;
    if (const std::pair now(zr::referenceChanges(), zr::presenceChanges());
        std::exchange(knownSince, now) != now)
        known.clear();
    const auto [place, isNew] = known.try_emplace(block);
    if (isNew)
        place->second = findFirst(block);
    return place->second;
}

zr::ShownPlace placeInDrawing(ZrDbStub* block)
{
    constexpr int deepest = 100; // unless the file is damaged
    zr::ShownPlace place;
    for (ZrDbStub* space = block; isBlock(space) && place.through.length() < deepest;) {
        place.through.append(space);
        ZrDbStub* const shown = firstReferenceTo(space);
        const auto* const reference = ZrDbBlockReference::cast(shown ? shown->slowObject() : nullptr);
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
    if (const ZrDbBlockReference* const symbol = symbolThatShows(object, text))
        return {around * symbol->blockTransform(), {symbol->objectId()}};
    ZrDbStub *const reader = text ? spaceOf(text->objectId()) : nullptr, *const block = spaceOf(object);
    if (reader && reader == block)
        return {around};
    return reader && !isBlock(reader) && isBlock(block) ? placeInDrawing(block) : ShownPlace();
}

ZrDbObjectId zr::shownInstead(ZrDbObjectId object, const ZrDbObject* text)
{
    const ZrDbBlockReference* const symbol = symbolThatShows(object, text);
    const ZrDbObjectPointer<ZrDbAttributeDefinition> pattern(symbol ? object : ZrDbObjectId());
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
    return text && std::ranges::any_of(objectsToldBy(teller), [&](ZrDbObjectId each) {
               return placeFor(text.object(), each).through.contains(reference.objectId());
           });
}
