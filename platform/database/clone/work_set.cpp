// How objects that were edited in place come back to where they were taken from.
#include <algorithm>

#include "database/clone/cloner.h"
#include "database/clone/filers.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbLongTransaction.h"
#include "database/ZrDbSortentsTable.h"

namespace
{

// Collects what an object points to without owning it, for validateReferences(). Ids stay in the
// order written, repeated ones too.
class ZrDbPointerIdFiler : public ZrDbOwnerFiler
{
public:
    int filerType() const override { return kPointerIds; }
    void writeHardPointerId(ZrDbObjectId id) override { ids.push_back(id); }
    void writeSoftPointerId(ZrDbObjectId id) override { ids.push_back(id); }

    std::vector<ZrDbObjectId> ids;
};

// Layers, styles, scales, groups … are found or made on the other side.
bool isFoundByName(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbObject> owner(static_cast<ZrDbStub*>(id)->actual()->owner);
    return owner && (owner->isKindOf(ZrDbSymbolTable::desc()) || owner->isKindOf(ZrDbDictionary::desc()));
}

// Also works on locked layers. What can't be opened is left as it is, and the caller doesn't learn
// of it.
void eraseObject(ZrDbObjectId id)
{
    ZrDbObject* object = nullptr;
    if (zrdbForceOpenObjectOnLockedLayer(object, id) != Zorv::eOk)
        return;
    object->erase();
    object->close();
}

// The object lists them itself by writing its fields, so the answer depends on its contents at
// that moment; takeOver() asks before and after they change.
std::vector<ZrDbStub*> ownedBy(const ZrDbObject& object)
{
    zr::HardReferences references;
    object.dwgOut(&references);
    return references.owned;
}

// In place of what the copies name: the objects that are back.
void read(ZrDbObject& object, const ZrDbObject& edited, const ZrDbIdMapping& places)
{
    ZrDbImpDatabase& database = *object.database()->imp();
    const ZrDbImpDatabase::Quiet quiet(&database);
    // Writes the one out and reads it into the other, with ids exchanged by the way. Both may be
    // the same object, which then only gets its references renewed.
    zr::TranslatingFiler(places, database, false).pass(edited, object);
}

// What is new in the one becomes the contents of the other, with all that it owns.
void takeOver(ZrDbObjectId from, ZrDbObjectId to, const ZrDbIdMapping& places)
{
    const ZrDbObject* const edited = static_cast<ZrDbStub*>(from)->slowObject();
    ZrDbObject* object = nullptr;
    if (!edited || zrdbForceOpenObjectOnLockedLayer(object, to) != Zorv::eOk)
        return;
    object->assertWriteEnabled();
    // The old contents have to go while the object still names them; after reading it names those
    // of the edited one.
    for (ZrDbStub* const owned : ownedBy(*object))
        eraseObject(owned);
    // Reading replaces the reactors as well. Those that the original had are kept here and added
    // again below where they are missing, so whatever watches it goes on doing so.
    const ZrDbObjectIdArray watchers = object->reactors();
    read(*object, *edited, places);
    // These came as contents of the copy and still name it as their owner. They get their new one
    // before the copy is erased.
    for (ZrDbStub* const owned : ownedBy(*object))
        owned->owner = to;
    for (const ZrDbObjectId watcher : watchers)
        if (!object->hasPersistentReactor(watcher))
            object->addPersistentReactor(watcher);
    object->close();
    eraseObject(from);
}

// As far as the layout has an order of its own.
void returnDrawOrder(const ZrDbLongTransaction& transaction, const ZrDbIdMapping& returned,
                     const ZrDbIdMapping& places)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> from(transaction.destinationBlock(), ZrDb::kForWrite),
        to(transaction.originBlock(), ZrDb::kForWrite);
    ZrDbSortentsTable *here = nullptr, *there = nullptr;
    if (!from || !to || transaction.disallowDrawOrder() || from->openSortentsTable(here) != Zorv::eOk)
        return;
    ZrDbObjectIdArray copies, back;
    // Pairs that returnWorkSet() entered for secondary members aren't primary and stay out.
    for (const ZrDbIdPair& pair : returned.pairs())
        if (pair.isPrimary)
            copies.append(pair.key);
    // Sorts the ids in place, from the order of the work set into that of drawing.
    here->getRelativeDrawOrder(copies);
    here->close();
    for (const ZrDbObjectId copy : copies) {
        // An object that goes back into its original is listed by the original's id, since the
        // copy will be erased. One without a place keeps its own. If the edited A came from 1 and
        // B has no place, the order B, A becomes B's new object, 1.
        const ZrDbObjectId made = returned.find(copy), place = places.find(made);
        back.append(place.isNull() ? made : place);
    }
    if (to->openSortentsTable(there, ZrDb::kForWrite, true) != Zorv::eOk)
        return;
    there->setRelativeDrawOrder(back);
    there->close();
}

} // namespace

// Each entry in errors has the original as its key. Its value is the object that it needs but that
// doesn't come along, or null if its class is filtered out.
Zorv::ErrorStatus zr::validateReferences(const ZrDbIdMapping& map, bool (*isFiltered)(ZrRxClass*),
                                         ZrDbIdMapping& errors)
{
    for (const ZrDbIdPair& pair : map.pairs()) {
        if (!pair.isCloned || pair.key.isNull())
            continue;
        const ZrDbObjectPointer<ZrDbObject> original(pair.key, ZrDb::kForRead, true);
        if (!original)
            return original.openStatus();
        if (isFiltered(original->isA())) {
            errors.assign({pair.key, {}, false, false});
            continue;
        }
        ZrDbPointerIdFiler references;
        original->dwgOut(&references);
        // Erased objects, reactors and whatever is found by name may stay behind; any other
        // reference has to be in the map.
        for (const ZrDbObjectId id : references.ids)
            if (!id.isErased() && map.find(id).isNull() && !original->hasPersistentReactor(id) &&
                !isFoundByName(id))
                errors.assign({pair.key, id, false, false});
    }
    // Entries that the caller left in errors count as well, as it isn't emptied here.
    const bool isComplete =
        std::ranges::all_of(errors.pairs(), [](const ZrDbIdPair& pair) { return pair.key.isNull(); });
    return isComplete ? Zorv::eOk : Zorv::eStillReferenced;
}

// Clones the edited objects into the block they came from, then moves their contents into the
// originals, which keep their ids, so that references from elsewhere stay valid. Until
// validateReferences() has passed, no original is changed.
Zorv::ErrorStatus zr::returnWorkSet(const ZrDbLongTransaction& transaction, ZrDbIdMapping& map,
                                    bool (*isFiltered)(ZrRxClass*), ZrDbIdMapping& errors)
{
    const ZrDbObjectId block = transaction.originBlock();
    ZrDbDatabase& here = *transaction.database();
    ZrDbObjectIdArray edited;
    for (const ZrDbLongTransaction::Member& member : transaction.workSet()) {
        // Secondary members lead back to their origins. As they are in the map before cloning,
        // references to them go there.
        if (!member.isPrimary && member.id != member.origin)
            map.assign({member.id, member.origin, false, false});
        else if (member.isPrimary && !member.isRemoved && !member.id.isErased())
            edited.append(member.id);
    }
    Zorv::ErrorStatus status = Zorv::eOk;
    if (!edited.isEmpty())
        status = block.database() == &here ? here.deepCloneObjects(edited, block, map)
                                           : here.wblockCloneObjects(edited, block, map, ZrDb::kDrcKeep);
    if (status != Zorv::eOk)
        return status;
    status = validateReferences(map, isFiltered, errors);
    if (status != Zorv::eOk) {
        // Takes back only what was cloned. Pairs entered above aren't marked as cloned, so their
        // origins survive.
        for (const ZrDbIdPair& pair : map.pairs())
            if (pair.isCloned && !pair.value.isErased())
                eraseObject(pair.value);
        return status;
    }

    ZrDbIdMapping places; // of those that are back, by the copies that came
    for (const ZrDbLongTransaction::Member& member : transaction.workSet()) {
        const ZrDbObjectId made = map.find(member.id);
        if (!member.isPrimary || member.origin.isErased())
            continue;
        // Removed or erased in the work set, or turned into another class, whose contents the
        // original couldn't take. In the last case the new object stays in its place.
        if (made.isNull() || made.objectClass() != member.origin.objectClass())
            eraseObject(member.origin);
        else
            places.assign({made, member.origin, false, false});
    }
    returnDrawOrder(transaction, map, places);
    // Clones that stay, such as those without an original, may still refer to copies that
    // takeOver() is about to erase. They read themselves once to name the originals instead.
    for (const ZrDbIdPair& pair : map.pairs())
        if (ZrDbObject* const made =
                pair.isCloned ? static_cast<ZrDbStub*>(pair.value)->slowObject() : nullptr;
            made && places.find(pair.value).isNull())
            read(*made, *made, places);
    for (const ZrDbIdPair& place : places.pairs())
        takeOver(place.key, place.value, places);
    return Zorv::eOk;
}

// Members that are their own origin aren't copies and stay. Of the secondary ones only block
// records are erased, others are left in the drawing.
void zr::eraseWorkSet(const ZrDbLongTransaction& transaction)
{
    ZrDbObjectIdArray symbols;
    for (const ZrDbLongTransaction::Member& member : transaction.workSet()) {
        if (member.id == member.origin || member.isRemoved || member.id.isErased())
            continue;
        if (member.isPrimary)
            eraseObject(member.id);
        else if (member.id.objectClass()->isDerivedFrom(ZrDbBlockTableRecord::desc()))
            symbols.append(member.id);
    }
    // Comes after the loop, when the entities that used these blocks are erased. purge() takes
    // those still in use out of the list, so only the rest is erased.
    if (!symbols.isEmpty() && transaction.database()->purge(symbols) == Zorv::eOk)
        for (const ZrDbObjectId id : symbols)
            eraseObject(id);
}
