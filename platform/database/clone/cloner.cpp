/*
 * Copies objects with what they need, within one drawing or into another, and lets records that
 * are here already stand for those of the same name. Originals are queued first; take reserves a
 * stub for each and enters the pair in the mapping, so that references can be translated before
 * any copy has contents, even in circles. Then make lets the lists grow until no need is open,
 * fills the copies, overwrites the records to be replaced, puts the copies in their places and
 * completes them. The lists of copies, replaced and kept records last for one call of make, the
 * mapping outlives it. The functions at the end use a finished mapping to translate copies and the
 * fields and tables that tell of them.
 */
#include "database/clone/cloner.h"

#include <algorithm>
#include <deque>
#include <set>

#include "database/annotation_scales.h"
#include "database/base/changes.h"
#include "database/clone/belongings.h"
#include "database/clone/filers.h"
#include "database/clone/other_styles.h"
#include "database/fields/field_code.h"
#include "database/host/editor_calls.h"
#include "database/open_objects.h"
#include "database/scene_objects.h"
#include "database/symbol_tables.h"
#include "database/tables/symbol_data.h"
#include "database/text/justification.h"
#include "database/text/style_fonts.h"
#include "database/xref/loader.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbField.h"
#include "database/ZrDbImageDefinition.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbMlineStyle.h"
#include "database/ZrDbPlotSettings.h"
#include "database/ZrDbPoint.h"
#include "database/ZrDbProxyObject.h"
#include "database/ZrDbSortentsTable.h"
#include "database/ZrDbTable.h"
#include "database/ZrDbText.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbVisualStyle.h"
#include "pal/stopping.h"
#include "runtime/ZrRxClass.h"

namespace zr
{

// "*U" of "*U7", and "wall$" for others.
static ZrString stemOf(const ZrString& name)
{
    // Two characters are kept of a name with a star, so that "*U7" goes on in the series "*U1",
    // "*U2" and so on. "wall" gives "wall$1", "wall$2".
    return name.starts_with(L"*") ? ZrString(name.substr(0, 2)) : name + L"$";
}

// `last`: numbers up to this one are taken.
static ZrString freeName(const ZrDbSymbolTable& table, const ZrString& stem, int& last)
{
    // The number is raised before it is tried: with `last` at 4 the first try is 5. The caller
    // gets back the number used and can go on from there.
    for (;;)
        if (const ZrString free = ZrString::format(L"%s%d", stem, ++last); !table.has(free))
            return free;
}

ZrString freeName(const ZrDbSymbolTable& table, const ZrString& name)
{
    // Starts from 0 at each call, so the lowest free number is found, also one in a gap.
    int last = 0;
    return freeName(table, stemOf(name), last);
}

namespace
{

// Those that every drawing has stand for themselves in all others.
bool isInEveryDrawing(SymbolKind kind, const ZrString& name)
{
    // The sets hold capitals, and a copy of the name is made upper case before the search, so
    // "ByLayer" is found as well.
    static const std::set<ZrString> layers{L"0", L"DEFPOINTS"},
        linetypes{L"BYLAYER", L"BYBLOCK", L"CONTINUOUS"};
    return (kind == SymbolKind::Layer && layers.contains(ZrString(name).makeUpper())) ||
           (kind == SymbolKind::Linetype && linetypes.contains(ZrString(name).makeUpper()));
}

// Keys of scales are numbers and tell nothing.
ZrDbObjectId scaleLike(const ZrDbScale& scale, const ZrDbDictionary& list)
{
    // Name and ratio must both agree: a scale of the same name with another ratio isn't the same
    // one. The first that fits is taken.
    for (ZrDbDictionaryIterator entry(&list); !entry.done(); entry.next())
        if (const ZrDbObjectPointer<ZrDbScale> mine(entry.objectId());
            mine && mine->scaleName().equalsNoCase(scale.scaleName()) && mine->scale() == scale.scale())
            return entry.objectId();
    return {};
}

bool isShapeFile(const ZrDbSymbolTableRecord& record)
{
    const auto* const style = ZrDbTextStyleTableRecord::cast(&record);
    return style && style->isShapeFile();
}

// What stands for it here. Files of shapes have no names in the table; those of a reference are all called
// "site|".
ZrDbObjectId presentFor(const ZrDbSymbolTableRecord& record, const ZrDbSymbolTable& table,
                        const ZrString& name)
{
    // When the table has no such name the id simply stays null, which is the answer for "not
    // here".
    if (!isShapeFile(record)) {
        ZrDbObjectId present;
        table.getAt(name, present);
        return present;
    }
    // Since the name can't tell them apart, the font files must agree too. Two entries called
    // "site|" with different files are two different records.
    for (int i = 0; i < table.recordCount(); ++i)
        if (const ZrDbObjectPointer<ZrDbTextStyleTableRecord> mine(table.idAt(i));
            mine && mine->isShapeFile() && mine->getName().equalsNoCase(name) &&
            haveSameFontFiles(static_cast<const ZrDbTextStyleTableRecord&>(record), *mine))
            return table.idAt(i);
    return {};
}

// Within the drawings that it refers to the loader tells files apart.
bool namesFile(const ZrDbBlockTableRecord* block)
{
    return block && block->isFromExternalReference() && !block->isNestedReference();
}

// Files of several folders may have one name.
bool showsOtherFile(const ZrDbBlockTableRecord* theirs, ZrDbObjectId present)
{
    // For anything but a direct reference to a file a null id is opened, which gives nothing, so
    // `theirs` isn't touched when it is null. A plain block of ours under that name gives false as
    // well and counts as the one present.
    const ZrDbObjectPointer<ZrDbBlockTableRecord> ours(namesFile(theirs) ? present : ZrDbObjectId());
    return ours && ours->isFromExternalReference() && !showSameFile(*theirs, *ours);
}

// Whatever it is called. Null: nothing here shows that file.
ZrDbObjectId referenceLike(const ZrDbBlockTableRecord& theirs, const ZrDbDatabase& drawing)
{
    for (const ZrDbObjectId id : referenceBlocks(drawing))
        if (const ZrDbObjectPointer<ZrDbBlockTableRecord> ours(id); showSameFile(theirs, *ours))
            return id;
    return {};
}

// What a referenced drawing refers to and is seen with it, a block of the host stands for.
bool isUnseenReference(ZrDbStub* entity)
{
    const auto* const reference = ZrDbBlockReference::cast(entity->slowObject());
    // actual() leads to the record that represents the block. If a block of the host did, it would
    // lie in another drawing than the entity, and the test below would fail.
    ZrDbStub* const shown =
        reference ? static_cast<ZrDbStub*>(reference->blockTableRecord())->actual() : nullptr;
    const auto* const block = shown ? ZrDbBlockTableRecord::cast(shown->slowObject()) : nullptr;
    return block && shown->database() == entity->database() && block->isFromExternalReference();
}

// Also among the originals, which may all come.
ZrString nameFreeInBoth(const ZrDbSymbolTable& table, const ZrDbSymbolTableRecord& record)
{
    // If "site" and "site$1" are taken in either table the answer is "site$2". An original
    // "site$1" that comes later then still finds its own name free. When the table of the
    // originals can't be opened, just ours counts.
    const ZrDbObjectPointer<ZrDbSymbolTable> theirs(record.ownerId());
    for (int number = 1;; ++number)
        if (const ZrString free = ZrString::format(L"%s$%d", record.getName(), number);
            !table.has(free) && !(theirs && theirs->has(free)))
            return free;
}

} // namespace

ZrDbObjectIdArray entitiesOf(ZrDbObjectId block)
{
    // The ids are gathered into a list of their own, so that callers may erase or change the
    // entities while they go through it. An id that isn't a block with a space gives an empty
    // list.
    ZrDbObjectIdArray ids;
    const ZrDbSpace* const space = zrdbSpaceOf(block);
    for (ZrDbStub* entity = space ? space->first(true) : nullptr; entity;
         entity = ZrDbSpace::next(entity, true))
        ids.append(entity);
    return ids;
}

ZrDbObjectIdArray entitiesAsDrawn(ZrDbObjectId block)
{
    ZrDbObjectIdArray entities = entitiesOf(block);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    ZrDbSortentsTable* order = nullptr;
    // Without a table of the draw order the entities stay in the order in which the block holds
    // them.
    if (record && record->openSortentsTable(order) == Zorv::eOk) {
        order->getRelativeDrawOrder(entities);
        order->close();
    }
    return entities;
}

bool holdsProxies(ZrDbObjectId block)
{
    // The class is asked of the id, so no entity has to be opened for it.
    return std::ranges::any_of(entitiesOf(block), [](ZrDbObjectId entity) {
        return entity.objectClass()->isDerivedFrom(ZrDbProxyEntity::desc());
    });
}

void arrangeAsDrawn(ZrDbObjectIdArray& entities)
{
    if (entities.length() < 2)
        return;
    std::vector<ZrDbStub*> stubs(entities.begin(), entities.end());
    // The owner of the first one decides for all, so the entities must come from one block.
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(stubs.front()->owner);
    if (ZrDbSortentsTable* order = nullptr; block && block->openSortentsTable(order) == Zorv::eOk) {
        order->sortButAttributes(stubs);
        order->close();
    } else {
        // Without a table the age gives the order: the sequence number first, and the handle where
        // two numbers are equal.
        const auto age = [](const ZrDbStub* each) { return std::pair(each->sequenceNumber(), each->handle); };
        if (std::ranges::is_sorted(stubs, {}, age)) // as a rule
            return;
        // Sorted in a second list, because takeOrderOf needs the order by age together with the
        // order as given.
        std::vector<ZrDbStub*> asMade = stubs;
        std::ranges::stable_sort(asMade, {}, age);
        ZrDbSortentsTable::takeOrderOf(asMade, stubs);
    }
    std::ranges::copy(stubs, entities.begin());
}

void eraseContents(ZrDbObjectId block)
{
    tellReferencesTo(block); // also where it was empty, and is filled now
    for (const ZrDbObjectId id : entitiesOf(block)) {
        // Entities on locked layers are opened too, since the contents have to go as a whole. One
        // that can't be opened all the same stays.
        ZrDbEntity* entity = nullptr;
        if (zrdbForceOpenObjectOnLockedLayer(entity, id) != Zorv::eOk)
            continue;
        entity->erase();
        entity->close();
    }
}

ZrDbStub* Cloner::take(ZrDbStub* original, ZrDbStub* owner, bool primary)
{
    // What represents the original is what gets copied, and the mapping is asked for that one. An
    // original that came already gives its first copy, so taking it twice does no harm and circles
    // of references come to an end.
    original = original->actual();
    if (ZrDbStub* const done = m_map.find(original))
        return done;
    if (m_map.leavesUnseen() && isUnseenReference(original))
        return nullptr;
    // Nobody knows to what an object of an unknown class refers, so a copy would refer to anything.
    const ZrRxClass* const aClass = ZrDbObjectId(original).objectClass();
    if (aClass->isDerivedFrom(ZrDbProxyEntity::desc()) || aClass->isDerivedFrom(ZrDbProxyObject::desc())) {
        // Just entities are counted: the comparison adds 1 for an entity and 0 for another object.
        // Null tells the caller that nothing was queued.
        m_unknown += aClass->isDerivedFrom(ZrDbProxyEntity::desc());
        return nullptr;
    }
    // Just the stub is made here, with the next free handle and the class. The object follows in
    // fill, but other copies can refer to this id from now on.
    ZrDbStub* const stub = m_to.findOrReserve(m_to.handseed());
    stub->classIndex = m_to.classIndex(ZrDbObjectId(original).objectClass());
    m_map.assign({original, stub, true, primary});
    // The key stays empty here. Callers that put the copy in a table or dictionary set it
    // afterwards on this last entry.
    m_copies.push_back({original, stub, owner, {}});
    return stub;
}

void Cloner::takeAll(const ZrDbObjectIdArray& originals, ZrDbObjectId owner)
{
    const ZrDbObjectPointer<ZrDbObject> holder(owner);
    // The owner decides the way: records go to a table, entries to a dictionary, and with any
    // other owner both casts are null and the originals are taken directly.
    auto* const table = ZrDbSymbolTable::cast(holder.object());
    auto* const dictionary = ZrDbDictionary::cast(holder.object());
    ZrDbObjectIdArray sorted = originals;
    // place appends copies in the order in which they were taken, so the draw order has to be
    // settled before the first one is taken.
    if (!table && !dictionary)
        arrangeAsDrawn(sorted);
    for (const ZrDbObjectId original : sorted) {
        if (original.isErased())
            continue;
        if (!table && !dictionary) {
            take(original, owner, true);
            continue;
        }
        if (table)
            bringRecord(original, *table);
        else
            bringEntry(original, *dictionary);
        // bringRecord and bringEntry enter their pairs as not primary, whether a copy or a present
        // record stands for the original. These were asked for by the caller, so the pair is
        // entered again as primary. Where nothing came there is no pair to change.
        ZrDbIdPair pair{original, {}};
        if (m_map.compute(pair)) {
            pair.isPrimary = true;
            m_map.assign(pair);
        }
    }
}

void Cloner::takeRecords(const ZrDbObjectIdArray& originals)
{
    // bring finds the place of each by the original's own owner, so records of different tables
    // may be mixed. They don't count as primary.
    for (const ZrDbObjectId original : originals)
        bring(original);
}

void Cloner::takeNeeds(const Copy& copy)
{
    const ZrDbObject* const original = copy.original->slowObject();
    if (!original)
        return;
    HardReferences references;
    // The object writes itself to a filer that notes just its hard references, so this needs to
    // know nothing of the single classes.
    original->dwgOut(&references);
    ZrDbStub* const stub = copy.stub; // the list grows below
    for (ZrDbStub* owned : references.owned)
        if (!owned->isErased())
            take(owned, stub, false);
    // Entities are taken in the order of the original's space and later appended in that order,
    // with the new block as their owner.
    if (const auto* const block = ZrDbBlockTableRecord::cast(original))
        for (ZrDbStub* entity = block->space()->first(true); entity; entity = ZrDbSpace::next(entity, true))
            take(entity, stub, false);
    // A part beside the object gets the same owner as the copy and is as primary as the object
    // itself. One that lies in another block than the object isn't taken.
    for (const ZrDbObjectId part : partsBeside(*original)) {
        ZrDbIdPair self{copy.original, {}};
        m_map.compute(self);
        if (static_cast<ZrDbStub*>(part)->owner == copy.original->owner)
            take(part, copy.owner, self.isPrimary);
    }
    // Within one drawing the copy may go on referring to the same records as the original. Just
    // what it owns and what lies beside it had to be copied.
    if (original->imp()->database() == &m_to)
        return;
    for (ZrDbStub* pointer : references.pointers)
        if (!pointer->isErased())
            bring(pointer);
    const bool isBlock = ZrDbBlockTableRecord::cast(original); // a reference, which comes itself
    if (isBlock && m_map.duplicateRecordCloning() == ZrDb::kDrcDependent)
        return; // its own file tells how its layers look
    // Symbols of a reference come unless a block of that name is here. Those of other objects come
    // where they can be seen.
    for (const ZrDbObjectId symbol : symbolsMeantBy(*original))
        if (!symbol.isErased() && (isBlock ? !isBlockThere(symbol) : isSeenThere(symbol)))
            bring(symbol);
}

// Another drawing may show the same file already, or has a block of that name.
bool Cloner::isBlockThere(ZrDbStub* symbol) const
{
    // For a layer or another symbol that isn't a block the first pointer stays empty, and so does
    // the second. The answer is then false, and takeNeeds brings it.
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(symbol);
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(block ? m_to.table(SymbolKind::Block) : ZrDbObjectId());
    return blocks && blocks->has(block->getName());
}

// What comes from a referenced drawing tells nothing where that isn't shown. Drawings that are being made of
// parts of others, as for the clipboard, carry it on.
bool Cloner::isSeenThere(ZrDbStub* symbol) const
{
    const ZrDbObjectPointer<ZrDbSymbolTableRecord> record(symbol);
    // A record that can't be opened or that doesn't depend on a reference counts as seen. The undo
    // controller tells a drawing in use from one that is being made of parts.
    if (!record || !record->isDependent() || !m_to.undoController())
        return true;
    const ZrString name = record->getName();
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(m_to.table(SymbolKind::Block));
    // For "site|walls" the block "site" is looked for; the layer is of use here just when that
    // reference is.
    return blocks && blocks->has(ZrString(name.substr(0, name.find(L'|'))));
}

// What a copy refers to, from another drawing. What has no place of its own there stays behind.
void Cloner::bring(ZrDbStub* original)
{
    // Kept because a reference may name a stub that another one represents. The mapping needs an
    // entry under the stub as it is named, or that reference couldn't be translated.
    ZrDbStub* const named = original;
    original = original->actual();
    if (original->database() == &m_to) { // a record of ours stands for it
        if (m_map.find(named).isNull())
            m_map.assign({named, original, false, false});
        return;
    }
    const ZrDbStub* const owner = original->owner;
    // Neither the owner nor its contents are loaded for this. An original without an owner in
    // memory is left behind, like one whose owner is neither table nor dictionary.
    const ZrDbObject* const holder = owner ? owner->objectInMemory() : nullptr;
    if (!m_map.find(original).isNull() || !holder)
        return;
    if (const auto* const table = ZrDbSymbolTable::cast(holder)) {
        const ZrDbObjectPointer<ZrDbSymbolTable> mine(m_to.table(table->symbolKind()));
        if (mine)
            bringRecord(original, *mine);
    } else if (ZrDbDictionary::cast(holder)) {
        // May make the dictionary here first, together with those that hold it.
        const ZrDbObjectPointer<ZrDbDictionary> mine(counterpart(owner));
        if (mine)
            bringEntry(original, *mine);
    }
}

// "site|walls" is "site$1|walls" if another reference has the name "site" here.
ZrString Cloner::nameHere(const ZrDbSymbolTableRecord& record) const
{
    const ZrString name = record.getName();
    const std::size_t bar = name.find(L'|');
    // A name without a bar belongs to a record that doesn't depend on a reference. It ends the
    // search at once, so the position of the bar isn't used for it below.
    const auto reference =
        record.isDependent() ? m_references.find(ZrString(name.substr(0, bar))) : m_references.end();
    return reference == m_references.end() ? name : reference->second + name.substr(bar);
}

void Cloner::bringRecord(ZrDbStub* original, ZrDbSymbolTable& table)
{
    const auto* const record = ZrDbSymbolTableRecord::cast(original->slowObject());
    if (!record)
        return;
    ZrString name = nameHere(*record);
    const auto* const block = ZrDbBlockTableRecord::cast(record);
    // "*U7" here and "*U7" there have nothing in common but the number. Such a block is therefore
    // copied even where the name is taken, and place gives it a free number. Layouts have names
    // with a star as well but are treated by name.
    const bool isAnonymous = block && block->isAnonymous() && !block->isLayout();
    const bool isDependent = m_map.duplicateRecordCloning() == ZrDb::kDrcDependent && !isAnonymous &&
                             !isInEveryDrawing(table.symbolKind(), name);
    // When the drawing is attached as "site" its layer "walls" becomes "site|walls" here, while
    // layer "0" remains "0".
    if (isDependent)
        name = m_map.referenceName() + L"|" + name;
    ZrDbObjectId present = presentFor(*record, table, name);
    if (showsOtherFile(block, present)) {
        // The name is taken by a reference to a different file. If another block here shows the
        // right file, that one stands for it under its own name; otherwise it comes as "site$1",
        // say. Either name is noted for nameHere, so that the layers of this reference follow it.
        present = referenceLike(*block, *m_to.database());
        name = present.isNull() ? nameFreeInBoth(table, *record)
                                : ZrDbObjectPointer<ZrDbSymbolTableRecord>(present)->getName();
        m_references[record->getName()] = name;
    }
    if (!present.isNull()) {
        // A drawing that becomes the block "door" may have a block "door" inside.
        const bool holdsItself = !m_copies.empty() && present == ZrDbObjectId(m_copies.front().owner);
        // Files of shapes are left out, since a new name would mean nothing for records that have
        // none in the table.
        const bool isRenamed = m_map.duplicateRecordCloning() == ZrDb::kDrcNewName && !isShapeFile(*record);
        if (!isAnonymous && !holdsItself && !isRenamed) {
            // The present record stands for the original and isn't a copy, so later steps that
            // look for cloned pairs pass over it.
            m_map.assign({original, present, false, false});
            const bool keepsLook = table.symbolKind() == SymbolKind::Layer && m_to.header().visretain();
            // For a reference the records are renewed from its file, except blocks, and except
            // layers when the drawing keeps its own look of them. Otherwise they are renewed just
            // when the caller wants to replace, and never a layout. What stays as it is gets noted
            // for noteNamesHere and keepReferences.
            if (isDependent
                    ? !block && !keepsLook
                    : m_map.duplicateRecordCloning() == ZrDb::kDrcReplace && !(block && block->isLayout()))
                m_replaced.push_back({original, present, table.objectId(), name});
            else if (!isDependent)
                m_kept.push_back({original, present, table.objectId(), name});
            return;
        }
        // "door" comes as "door$1" when that is free. Blocks without a real name keep theirs for
        // now, because nameFreeNow numbers them when they are placed.
        if (!isAnonymous)
            name = freeName(table, name);
    }
    if (take(original, table.objectId(), false))
        m_copies.back().key = name;
}

// Looks of single views ("*A3") and what stands behind them ("3"): another drawing has others under these
// keys.
static bool isNumbered(const ZrString& key, const ZrDbObject* object)
{
    // A plain number counts just for backgrounds; for other objects "3" is a name like any other.
    return key.starts_with(L"*") ||
           (ZrDbBackground::cast(object) && key.find_first_not_of(L"0123456789") == ZrString::npos);
}

ZrString Cloner::freeNumber(const ZrDbDictionary& dictionary, const ZrString& key) const
{
    const ZrString stem = key.starts_with(L"*") ? L"*A" : L"";
    for (int number = 1;; ++number) {
        const ZrString free = ZrString::format(L"%s%d", stem, number);
        // Copies enter the dictionary no earlier than in place, so keys promised to queued copies
        // must be looked at too. Otherwise two backgrounds coming together would both get the same
        // number.
        const auto takesIt = [&](const Copy& each) {
            return each.key == free && ZrDbObjectId(each.owner) == dictionary.objectId();
        };
        if (!dictionary.has(free) && std::ranges::none_of(m_copies, takesIt))
            return free;
    }
}

// Of tables, multileaders and multilines.
static bool isStyle(const ZrDbDictionary& dictionary)
{
    const ZrDbDatabase& drawing = *dictionary.database();
    const ZrDbObjectId id = dictionary.objectId();
    return id == drawing.tableStyleDictionaryId() || id == drawing.mLeaderStyleDictionaryId() ||
           id == drawing.mLStyleDictionaryId();
}

void Cloner::bringEntry(ZrDbStub* original, ZrDbDictionary& dictionary)
{
    // The key is known just to the dictionary that holds the original. Without it nothing can be
    // entered here.
    const ZrDbObjectPointer<ZrDbDictionary> theirs(original->owner);
    ZrString key;
    if (!theirs || theirs->nameAt(original, key) != Zorv::eOk)
        return;
    ZrDbObjectId present;
    if (const auto* const scale = ZrDbScale::cast(original->slowObject())) {
        present = scaleLike(*scale, dictionary);
        // Used when no scale here is like it: if its key is taken by a different scale it gets the
        // first free one of "A0", "A1", "A2".
        for (int number = 0; dictionary.has(key); ++number)
            key = ZrString::format(L"A%d", number);
    } else if (const auto* const picture = ZrDbImageDefinition::cast(original->slowObject())) {
        present = definitionLike(*picture, dictionary);
        key = freeKey(dictionary, key);
    } else if (isNumbered(key, original->slowObject())) {
        // `present` stays null, so such an object is copied even if something has its old key
        // here.
        key = freeNumber(dictionary, key);
    } else {
        dictionary.getAt(key, present);
        // The style comes beside ours of the same name, under a key made with the name of the
        // reference. Clearing `present` is what lets it be copied.
        if (!present.isNull() && BringsOtherStyles::isOn() && isStyle(dictionary)) {
            key = boundName(dictionary, m_map.referenceName() + L"|" + key);
            present = {};
        }
        // Page setups that are here stay as they are, even when the caller wants to replace.
        const bool isReplaced = m_map.duplicateRecordCloning() == ZrDb::kDrcReplace &&
                                !ZrDbPlotSettings::cast(original->slowObject());
        if (!present.isNull())
            (isReplaced ? m_replaced : m_kept).push_back({original, present, dictionary.objectId(), key});
    }
    if (!present.isNull())
        m_map.assign({original, present, false, false});
    else if (take(original, dictionary.objectId(), false))
        m_copies.back().key = key;
}

// The dictionary under the same keys; made when there is none.
ZrDbObjectId Cloner::counterpart(const ZrDbStub* dictionary)
{
    const ZrDbImpDatabase& from = *dictionary->database();
    // Here the recursion ends: each drawing has one dictionary at the root, and these two
    // correspond without any key.
    if (dictionary == static_cast<ZrDbStub*>(from.namedObjectsDictionary))
        return m_to.namedObjectsDictionary;
    const ZrDbObjectPointer<ZrDbDictionary> holder(dictionary->owner);
    ZrString key;
    if (!holder || holder->nameAt(const_cast<ZrDbStub*>(dictionary), key) != Zorv::eOk)
        return {};
    // The holder is sought, and if need be made, before what it holds. A dictionary two levels
    // deep thus first gets its parent here, and a null anywhere on the way up gives null at the
    // end.
    const ZrDbObjectPointer<ZrDbDictionary> mine(counterpart(dictionary->owner), ZrDb::kForWrite);
    ZrDbObjectId found;
    if (!mine || mine->getAt(key, found) == Zorv::eOk)
        return found;
    auto made = std::make_unique<ZrDbDictionary>();
    // After setAt has succeeded the drawing owns the dictionary, so the pointer must let go of it
    // before it is closed. If setAt fails the pointer still owns it and deletes it.
    if (mine->setAt(key, made.get(), found) == Zorv::eOk)
        made.release()->close();
    return found;
}

bool Cloner::fill(const Copy& copy)
{
    ZrDbObject* const original = copy.original->slowObject();
    // An object of the original's own class is made, to be filled from it. An original that can't
    // be loaded gives null here, and then make fails as a whole.
    ZrDbObject* const made = original ? ZrDbObject::cast(original->isA()->create()) : nullptr;
    if (!made)
        return false;
    m_to.attach(copy.stub, made);
    copy.stub->owner = copy.owner;
    const bool good = m_filer.pass(*original, *made);
    if (made->imp()->extras()) { // those who watch the original know nothing of the copy
        ZrDbObjectIdArray& watchers = made->imp()->needExtras().persistentReactors;
        watchers.clear();
        // Watchers that were copied as well are replaced by their copies, the others are dropped.
        // The mapping is complete by now, so the order in which copies are filled doesn't matter.
        for (const ZrDbObjectId watcher : original->reactors())
            if (const ZrDbObjectId copied = m_map.find(watcher); !copied.isNull())
                watchers.append(copied);
        made->imp()->updateStubFlags();
    }
    return good;
}

bool Cloner::replace(const Copy& record)
{
    // The record is overwritten in place and keeps its id, so whatever refers to it here needs no
    // change.
    const ZrDbObjectPointer<ZrDbObject> present(record.stub, ZrDb::kForWrite);
    const ZrDbObject* const original = record.original->slowObject();
    if (!present || !original || present->assertWriteEnabled() != Zorv::eOk ||
        !m_filer.pass(*original, *present))
        return false;
    // The filer has just brought the name of the original, such as "walls". The key is the name
    // that it has here, such as "site|walls".
    if (ZrDbSymbolTableRecord::cast(present.object()))
        static_cast<ZrDbImpSymbolTableRecord*>(present->imp())->name = record.key;
    nameFilesInFull(*original, *present);
    return true;
}

// By now others may have it that came before.
ZrString Cloner::nameFreeNow(const ZrDbSymbolTable& table, const ZrString& name)
{
    // In the viewport table several records may share one name, and files of shapes have none, so
    // neither is numbered.
    const bool isShared = table.symbolKind() == SymbolKind::Viewport || name.empty();
    const ZrString stem = stemOf(name);
    // The last number is remembered for each stem. Many blocks "*U" coming at once then go on
    // counting instead of trying the taken numbers from 1 again.
    return isShared || !table.has(name) ? name : freeName(table, stem, m_lastNumbers[stem]);
}

void Cloner::place(const Copy& copy)
{
    ZrDbObject* const made = copy.stub->object;
    ZrDbObject* const owner = copy.owner ? copy.owner->slowObject() : nullptr;
    ZrDbEntity* const entity = ZrDbEntity::cast(made);
    // An entity whose layer didn't come along would be without one, so it gets layer "0".
    if (entity && !entity->impEntity()->layer)
        entity->impEntity()->layer = m_to.layerZero;
    if (auto* const block = ZrDbBlockTableRecord::cast(owner); block && entity) {
        m_to.needGraphics(copy.stub, block->isLayout());
        block->space()->append(copy.stub);
    } else if (auto* const table = ZrDbSymbolTable::cast(owner)) {
        // The name is checked once more here, since copies placed before this one may have taken
        // it since it was chosen.
        enlist(*table, static_cast<ZrDbSymbolTableRecord&>(*made), nameFreeNow(*table, copy.key));
    } else if (auto* const dictionary = copy.key.empty() ? nullptr : ZrDbDictionary::cast(owner)) {
        enlist(*dictionary, copy.stub, copy.key);
    }
}

void Cloner::takeAllNeeds()
{
    // Both lists may grow while needs are taken, so their lengths are read anew in each round.
    // takeNeeds gets an entry of its own, not a reference into a list that is growing.
    std::size_t copies = 0, replaced = 0;
    while (copies < m_copies.size() || replaced < m_replaced.size())
        takeNeeds(Copy(copies < m_copies.size() ? m_copies[copies++] : m_replaced[replaced++]));
}

void Cloner::noteNamesHere()
{
    for (const Copy& each : m_kept) {
        const ZrDbObject* const owner = each.owner->slowObject();
        const auto* const dictionary = ZrDbDictionary::cast(owner);
        // Visual styles are told just when they aren't among the usual ones. Besides them the
        // names of styles and of symbols in tables count, not the keys of other dictionaries.
        const bool isLook =
            ZrDbVisualStyle::cast(each.original->slowObject()) && !isUsualVisualStyle(each.key);
        if (isLook || (dictionary ? isStyle(*dictionary) : ZrDbSymbolTable::cast(owner) != nullptr))
            m_namesHere.push_back(each.key);
    }
}

void Cloner::keepReferences() const
{
    for (const Copy& each : m_kept) {
        const auto* const theirs = ZrDbBlockTableRecord::cast(each.original->slowObject());
        const auto* const present = ZrDbBlockTableRecord::cast(each.stub->slowObject());
        // Concerns a reference that was here just within another one, while the originals refer to
        // its file directly. It becomes a direct reference with their path; others stay as they
        // are.
        if (!namesFile(theirs) || !present || !present->isNestedReference())
            continue;
        ZrDbObjectPointer<ZrDbBlockTableRecord> ours(each.stub, ZrDb::kForWrite);
        if (!ours)
            continue;
        ours->setIsNestedReference(false);
        ours->setIsFromOverlayReference(theirs->isFromOverlayReference());
        ours->setPathName(theirs->pathName());
        nameFilesInFull(*theirs, *ours);
        // Closed before lookAsAfterLoading, which is given the stub and no longer finds the record
        // open for writing.
        ours.close();
        lookAsAfterLoading(each.stub);
    }
}

void Cloner::keepAlignedTexts() const
{
    for (const Copy& copy : m_copies) {
        // Texts copied within one drawing keep their fonts and need nothing, so the original is
        // looked up just when it comes from another drawing.
        const auto* const original =
            copy.original->database() == &m_to ? nullptr : ZrDbText::cast(copy.original->slowObject());
        ZrDbText* text = nullptr;
        if (!original || zrdbForceOpenObjectOnLockedLayer(text, copy.stub) != Zorv::eOk)
            continue;
        keepAligned(*text, original->fonts());
        text->close();
    }
}

// With keepFirstOpen the first copy stays open, and the caller has to close it. The order of the
// steps matters: needs, contents, replaced records, places, completion.
Zorv::ErrorStatus Cloner::make(bool keepFirstOpen)
{
    bool good = true;
    takeAllNeeds();
    {
        const ZrDbImpDatabase::Quiet quiet(&m_to); // nobody sees half a copy
        // After the first failure or a stop the remaining copies aren't filled any more, as `good`
        // is tested first.
        for (const Copy& copy : m_copies)
            good = good && !isStopped() && fill(copy);
    }
    for (std::size_t i = 0; good && i < m_replaced.size(); ++i) {
        // The old contents must go before place appends the new entities to the same block.
        eraseContents(m_replaced[i].stub);
        good = replace(m_replaced[i]);
    }
    if (good) {
        const ZrDbImpDatabase::Quiet quiet(&m_to);
        for (const Copy& copy : m_copies)
            place(copy);
        noteNamesHere();
    }
    for (std::size_t i = 0; i < m_copies.size(); ++i) {
        ZrDbStub* const stub = m_copies[i].stub;
        // Nothing has been placed in this case. Each reserved stub is given back, filled or not,
        // and its pair leaves the mapping, so that nobody finds a copy that doesn't exist.
        if (!good) {
            m_map.del(m_copies[i].original);
            m_to.discard(stub);
        } else {
            m_to.announce(stub);
            // Needs the other copies in their places, because names of layers in the data of
            // programs are read from the records as they are called here.
            completeCopy(m_copies[i].original, *stub->object, m_map);
            // A multiline style knows its own name besides the key in the dictionary, and the two
            // must agree after the key was changed.
            if (auto* const style = ZrDbMlineStyle::cast(stub->object); style && !m_copies[i].key.empty())
                style->setName(m_copies[i].key);
            if (i > 0 || !keepFirstOpen)
                stub->object->close();
        }
    }
    if (good) {
        // Both open records or copies again, so they come after the loop that has closed them, and
        // before the lists are emptied.
        keepReferences();
        keepAlignedTexts();
    }
    m_copies.clear();
    m_replaced.clear();
    m_kept.clear();
    // A stop by the user is told apart from a copy that couldn't be made.
    return good ? Zorv::eOk : isStopped() ? Zorv::eCancelled : Zorv::eNotMade;
}

void translateCopies(const ZrDbIdMapping& map, ZrDbImpDatabase& destination)
{
    const ZrDbImpDatabase::Quiet quiet(&destination);
    for (const ZrDbIdPair& pair : map.pairs()) {
        // Pairs whose original is represented by a record that was here already are skipped, for
        // that record isn't to be changed.
        ZrDbObject* const copy = pair.isCloned && !pair.value.isErased()
                                     ? static_cast<ZrDbStub*>(pair.value)->slowObject()
                                     : nullptr;
        // Source and target are one object: it is written out and read back into itself, with its
        // references translated on the way.
        if (copy)
            TranslatingFiler(map, destination, false).pass(*copy, *copy);
    }
}

ZrDbObjectIdArray tellingOf(const ZrDbIdMapping& map)
{
    ZrDbObjectIdArray telling;
    for (const ZrDbIdPair& pair : map.pairs()) {
        // For a pair that isn't a copy a null id is opened, and the list of watchers is then
        // empty.
        const ZrDbObjectPointer<ZrDbObject> original(pair.isCloned ? pair.key : ZrDbObjectId());
        for (const ZrDbObjectId watcher : original ? original->reactors() : ZrDbObjectIdArray()) {
            const ZrRxClass* const kind = watcher.isErased() ? nullptr : watcher.objectClass();
            // Watchers that were copied themselves are left out, since their copies tell of the
            // copies. One that watches several originals is listed once.
            if ((kind == ZrDbField::desc() || kind == ZrDbTable::desc()) && map.find(watcher).isNull() &&
                !telling.contains(watcher))
                telling.append(watcher);
        }
    }
    return telling;
}

void tellOfCopies(const ZrDbObjectIdArray& telling, const ZrDbIdMapping& map)
{
    for (const ZrDbObjectId id : telling) {
        ZrDbObject* object = nullptr;
        if (zrdbForceOpenObjectOnLockedLayer(object, id) != Zorv::eOk)
            continue;
        // Asked before anything is changed. If writing is refused the object stays as it was, but
        // is still closed below.
        if (object->assertWriteEnabled() == Zorv::eOk)
            TranslatingFiler(map, *id.database()->imp(), false).pass(*object, *object);
        object->close();
        // Done after closing and from the id, so the objects followed are those that the field or
        // table names after the translation.
        followObjects(id, objectsToldBy(id));
    }
}

} // namespace zr
