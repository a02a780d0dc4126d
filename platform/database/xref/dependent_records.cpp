// The layers, linetypes and styles of a referenced drawing, as the drawing that shows it has them.
#include <map>
#include <set>

#include "database/base/layers_of_programs.h"
#include "database/clone/cloner.h"
#include "database/symbol_tables.h"
#include "database/tables/given_names.h"
#include "database/xref/references.h"

namespace zr
{
namespace
{

constexpr SymbolKind dependentKinds[] = {SymbolKind::Linetype, SymbolKind::TextStyle, SymbolKind::Layer,
                                         SymbolKind::DimStyle};

// Dependent records are left out, as they come from drawings within this one. A table that can't
// be opened gives an empty list.
ZrDbObjectIdArray ownRecords(const ZrDbDatabase& drawing, SymbolKind kind)
{
    ZrDbObjectIdArray ids;
    const ZrDbObjectPointer<ZrDbSymbolTable> table(drawing.tableId(kind));
    for (int i = 0; table && i < table->recordCount(); ++i)
        if (const ZrDbObjectPointer<ZrDbSymbolTableRecord> record(table->idAt(i));
            record && !record->isDependent())
            ids.append(table->idAt(i));
    return ids;
}

// Round by round: a layer that goes may have been all that needed its linetype. The others are left over.
void eraseUnneeded(ZrDbDatabase& host, ZrDbObjectIdArray& records)
{
    while (!records.isEmpty()) {
        // purge() cuts the list down to what can go now. If a layer "a|walls" alone uses the
        // linetype "a|dashed", a round that frees just the layer lets the next one free the
        // linetype.
        ZrDbObjectIdArray free = records;
        if (host.purge(free) != Zorv::eOk || free.isEmpty())
            return;
        for (const ZrDbObjectId id : free) {
            ZrDbObjectPointer<ZrDbObject>(id, ZrDb::kForWrite)->erase();
            records.removeAt(records.indexOf(id));
        }
    }
}

// Objects of the drawing itself have been put on them: these would be left without a layer.
void becomeOwn(const ZrDbObjectIdArray& records)
{
    for (const ZrDbObjectId id : records) {
        const ZrDbObjectPointer<ZrDbSymbolTableRecord> record(id, ZrDb::kForWrite);
        giveOwnName(*ZrDbObjectPointer<ZrDbSymbolTable>(record->ownerId()), *record);
    }
}

// From here on the owner of such a stub is the record in the host, not its table. The flag tells
// which of the two it is, so both have to change together.
void standForOriginals(const ZrDbIdMapping& copies)
{
    for (const ZrDbIdPair& pair : copies.pairs()) {
        ZrDbStub* const original = pair.key;
        if (original && ZrDbSymbolTableRecord::cast(original->objectInMemory())) {
            original->flags |= ZrDbStubFlag::Forwards;
            original->owner = pair.value;
        }
    }
}

} // namespace

bool isDependentOn(const ZrString& record, const ZrString& reference)
{
    // The size is compared first, which keeps the index within the name. For the reference "plan",
    // "Plan|walls" has the bar at index 4 and matches; "plan2|walls" has "2" there and doesn't.
    return record.size() > reference.size() && record[reference.size()] == L'|' &&
           record.substr(0, reference.size()).equalsNoCase(reference);
}

// Copies the records, makes the originals forward to the copies and then clears away older ones
// that got no counterpart. If the copying fails, nothing is forwarded or erased.
Zorv::ErrorStatus addDependentRecords(ZrDbDatabase& host, ZrDbDatabase& referenced, const ZrString& name)
{
    ZrDbObjectId reference; // none while it is being attached
    if (const ZrDbObjectPointer<ZrDbBlockTable> blocks(host.tableId(SymbolKind::Block)); blocks)
        blocks->getAt(name, reference);
    ZrDbIdMapping map;
    map.setDuplicateRecordCloning(ZrDb::kDrcDependent);
    map.setReferenceName(name);
    Cloner cloner(map, *host.imp());
    for (const SymbolKind kind : dependentKinds)
        cloner.takeAll(ownRecords(referenced, kind), host.tableId(kind));
    if (const Zorv::ErrorStatus status = cloner.make(); status != Zorv::eOk)
        return status;
    standForOriginals(map);
    // The map protects the records that stand for something now, also those that were there
    // before.
    eraseDependentRecords(host, name, &map);
    if (!reference.isNull())
        lookAsInOuterDrawings(reference, map);
    return Zorv::eOk;
}

// The visitor may clear the flag of the record it gets, as forgetStandIn() does, because the loop
// goes by index and the table stays the same.
void forEachStandIn(const ZrDbDatabase& referenced,
                    const std::function<void(ZrDbStub& record, ZrDbStub& standIn)>& visit)
{
    for (const SymbolKind kind : dependentKinds) {
        const ZrDbObjectPointer<ZrDbSymbolTable> table(referenced.tableId(kind));
        for (int i = 0; table && i < table->recordCount(); ++i)
            if (ZrDbStub* const record = table->idAt(i); record && record->flags & ZrDbStubFlag::Forwards)
                visit(*record, *record->owner);
    }
}

void forgetStandIn(ZrDbStub& record, const ZrDbDatabase& referenced)
{
    const ZrDbObjectPointer<ZrDbSymbolTable> table(record.owner->owner, ZrDb::kForRead, true);
    record.flags &= ~ZrDbStubFlag::Forwards;
    record.owner = referenced.tableId(table->symbolKind());
}

void eraseDependentRecords(ZrDbDatabase& host, const ZrString& name, const ZrDbIdMapping* kept)
{
    std::set<ZrDbObjectId> stay;
    if (kept)
        for (const ZrDbIdPair& pair : kept->pairs())
            stay.insert(pair.value);
    // Ids are gathered first, so no record is erased or renamed while the tables are being walked.
    ZrDbObjectIdArray going;
    forEachDependentRecord(host, name, [&](const ZrDbSymbolTable&, const ZrDbSymbolTableRecord& record) {
        if (!stay.contains(record.objectId()))
            going.append(record.objectId());
    });
    eraseUnneeded(host, going);
    becomeOwn(going);
}

// Cuts off the old name and keeps the bar: from "a" to "b2", "a|walls" becomes "b2" + "|walls".
// Layer names that programs keep are changed the same way.
void renameDependentRecords(ZrDbDatabase& host, const ZrString& before, const ZrString& now)
{
    forEachDependentRecord(host, before, [&](const ZrDbSymbolTable&, ZrDbSymbolTableRecord& record) {
        giveName(record, now + record.getName().substr(before.size()));
    });
    renameLayersOfPrograms(host, [&](ZrString& layer) {
        const bool isOfIt = isDependentOn(layer, before);
        if (isOfIt)
            layer = now + layer.substr(before.size());
        return isOfIt;
    });
}

} // namespace zr
