#include "database/symbol_tables.h"

#include <algorithm>
#include <map>
#include <set>

#include "database/base/layers_of_programs.h"
#include "database/dimensions/own_values.h"
#include "database/held_fields.h"
#include "database/host/editor_calls.h"
#include "database/known_by_name.h"
#include "database/symbol_names.h"
#include "database/symbol_records.h"
#include "database/tables/given_names.h"
#include "database/tables/symbol_data.h"
#include "database/xref/references.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLinetypeTableRecord.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "database/ZrDbUCSTableRecord.h"
#include "database/ZrDbViewportTableRecord.h"
#include "runtime/encoded_text.h"
#include "runtime/fold.h"

ZR_RX_CLASS(ZrDbSymbolTableRecord, L"ZrDbObject", nullptr)
ZR_RX_CLASS(ZrDbSymbolTable, L"ZrDbObject", nullptr)

#define ZR_SYMBOL_TABLE(Table, Record, symbol)                                                               \
    ZR_RX_CLASS(Table, L"ZrDbSymbolTable", zrrxInstantiateClass<Table>)                                      \
    ZrRxClass* Table::recordClass() const                                                                    \
    {                                                                                                        \
        return Record::desc();                                                                               \
    }
#include "database/symbol_tables.inc"
#undef ZR_SYMBOL_TABLE

namespace
{

ZrDbImpSymbolTableRecord* data(const ZrDbSymbolTableRecord* record)
{
    return static_cast<ZrDbImpSymbolTableRecord*>(record->imp());
}
ZrDbImpSymbolTable* data(const ZrDbSymbolTable* table)
{
    return static_cast<ZrDbImpSymbolTable*>(table->imp());
}

const ZrString& nameOf(const ZrDbStub* record)
{
    return static_cast<ZrDbImpSymbolTableRecord*>(record->object->imp())->name;
}

ZrDbSymbolTable* tableOf(const ZrDbSymbolTableRecord* record)
{
    const ZrDbStub* const owner = record->ownerId();
    return owner ? ZrDbSymbolTable::cast(owner->objectInMemory()) : nullptr;
}

// The tiles of one arrangement are records of one name.
bool sharesNames(const ZrDbSymbolTable* table)
{
    return table->symbolKind() == SymbolKind::Viewport;
}

std::uint64_t hashOf(const ZrString& name)
{
    const ZrString letters = zr::composed(name);
    return zr::hashFolded(letters.c_str(), letters.size());
}

} // namespace

// Records

ZrDbSymbolTableRecord::ZrDbSymbolTableRecord(ZrDbImpSymbolTableRecord* imp) : ZrDbObject(imp) {}

const ZrString& ZrDbSymbolTableRecord::getName() const
{
    return data(this)->name;
}
int ZrDbSymbolTableRecord::tableIndex() const
{
    return data(this)->index;
}
bool ZrDbSymbolTableRecord::isDependent() const
{
    return getName().find(L'|') != ZrString::npos;
}
bool ZrDbSymbolTableRecord::isResolved() const
{
    return true;
}

Zorv::ErrorStatus ZrDbSymbolTableRecord::getName(ZrString& name) const
{
    name = getName();
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbSymbolTableRecord::setName(const wchar_t* name)
{
    // Names with a star in front are the program's own; who takes names from users refuses them.
    if (!name || !zrdbIsValidSymbolName(*name == L'*' ? name + 1 : name))
        return Zorv::eBadName;
    return zr::giveName(*this, name);
}

Zorv::ErrorStatus zr::giveName(ZrDbSymbolTableRecord& record, const ZrString& name)
{
    if (name.empty())
        return Zorv::eBadName;
    ZrDbSymbolTable* const table = tableOf(&record);
    ZrDbObjectId other;
    if (table && !sharesNames(table) && table->getAt(name, other) == Zorv::eOk && other != record.objectId())
        return Zorv::eKeyExists;
    if (const Zorv::ErrorStatus status = record.assertWriteEnabled(); status != Zorv::eOk)
        return status;
    const ZrString before = data(&record)->name;
    const auto* const style = ZrDbDimStyleTableRecord::cast(&record);
    const ZrDbObjectIdArray ofKinds = style ? stylesForKinds(*style) : ZrDbObjectIdArray();
    data(&record)->name = name;
    if (!table)
        return Zorv::eOk;
    data(table)->forgetNames();
    followNewName(record, before);
    for (const ZrDbObjectId id : ofKinds)
        if (const ZrDbObjectPointer<ZrDbSymbolTableRecord> own(id, ZrDb::kForWrite); own)
            giveName(*own, name + own->getName().substr(before.size()));
    ZrDbDatabase& drawing = *record.database();
    if (const auto* const block = ZrDbBlockTableRecord::cast(&record);
        block && block->isFromExternalReference())
        renameDependentRecords(drawing, before, name);
    if (ZrDbLayerTableRecord::cast(&record) && !record.isDependent())
        renameLayersOfPrograms(drawing, [&](ZrString& layer) {
            const bool isIt = layer.equalsNoCase(before);
            if (isIt)
                layer = name;
            return isIt;
        });
    return Zorv::eOk;
}

void ZrDbImpSymbolTableRecord::fields(zr::Fields& f)
{
    f(0, name);
}

Zorv::ErrorStatus ZrDbSymbolTableRecord::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbObject::dwgInFields(filer);
    if (ZrDbSymbolTable* const table = tableOf(this))
        data(table)->forgetNames();
    return filer->filerStatus();
}

// Tables

ZrDbSymbolTable::ZrDbSymbolTable() : ZrDbObject(new ZrDbImpSymbolTable) {}

Zorv::ErrorStatus ZrDbSymbolTable::getAt(const wchar_t* name, ZrDbObjectId& id, bool erasedToo) const
{
    ZrDbImpSymbolTable& table = *data(this);
    for (; table.placed < table.records.size(); ++table.placed)
        table.places.emplace(hashOf(nameOf(table.records[table.placed])), static_cast<int>(table.placed));

    id = {};
    const ZrString wanted(name), letters = zr::composed(wanted);
    ZrDbStub *alike = nullptr, *erased = nullptr;
    const auto [first, last] = table.places.equal_range(hashOf(wanted));
    for (auto place = first; place != last; ++place) {
        ZrDbStub* const record = table.records[static_cast<std::size_t>(place->second)];
        if (record->flags & (ZrDbStubFlag::Gone | ZrDbStubFlag::Undone) ||
            !letters.equalsNoCase(zr::composed(nameOf(record))))
            continue;
        if (record->isErased()) {
            erased = record;
        } else if (wanted.equalsNoCase(nameOf(record))) {
            id = record;
            return Zorv::eOk;
        } else {
            alike = record;
        }
    }
    id = alike ? alike : erasedToo ? erased : nullptr;
    return id.isNull() ? Zorv::eKeyNotFound : Zorv::eOk;
}

bool ZrDbSymbolTable::has(const wchar_t* name) const
{
    ZrDbObjectId id;
    return getAt(name, id) == Zorv::eOk;
}

bool ZrDbSymbolTable::has(ZrDbObjectId id) const
{
    return !id.isErased() && static_cast<ZrDbStub*>(id)->owner == static_cast<ZrDbStub*>(objectId());
}

// Entities ask their layer's id whether they may be changed. It has one only now.
static void markLocked(ZrDbSymbolTableRecord& record)
{
    if (auto* const layer = ZrDbLayerTableRecord::cast(&record))
        layer->setIsLocked(layer->isLocked());
}

Zorv::ErrorStatus ZrDbSymbolTable::add(ZrDbSymbolTableRecord* record)
{
    ZrDbObjectId id;
    return add(id, record);
}

Zorv::ErrorStatus ZrDbSymbolTable::add(ZrDbObjectId& id, ZrDbSymbolTableRecord* record)
{
    constexpr std::size_t most = 32767; // numbers of records travel as 16 bits
    id = {};
    if (!record)
        return Zorv::eNullObject;
    if (!record->isKindOf(recordClass()))
        return Zorv::eNotThatClass;
    if (!objectId())
        return Zorv::eNoDatabase;
    if (!sharesNames(this) && !record->getName().empty() && has(record->getName())) // shape files have none
        return Zorv::eKeyExists;
    ZrDbImpSymbolTable& table = *data(this);
    if (table.records.size() >= most)
        return Zorv::eBadIndex;
    if (const Zorv::ErrorStatus status = assertWriteEnabled(false); status != Zorv::eOk)
        return status;
    if (auto* const layer = ZrDbLayerTableRecord::cast(record); layer && layer->linetypeObjectId().isNull())
        layer->setLinetypeObjectId(imp()->database()->linetypeContinuous); // none can do without
    data(record)->index = static_cast<int>(table.records.size());
    if (const Zorv::ErrorStatus status = imp()->database()->add(record, objectId()); status != Zorv::eOk)
        return status;
    id = record->objectId();
    markLocked(*record);
    table.records.push_back(id);
    return Zorv::eOk;
}

int ZrDbSymbolTable::recordCount() const
{
    return static_cast<int>(data(this)->records.size());
}

ZrDbObjectId ZrDbSymbolTable::idAt(int index) const
{
    return index >= 0 && index < recordCount() ? data(this)->records[static_cast<std::size_t>(index)]
                                               : nullptr;
}

void zrdbSetCurrentTile(ZrDbObjectId id)
{
    if (const ZrDbObjectPointer<ZrDbViewportTable> table(
            id.isNull() ? id : id.database()->tableId(SymbolKind::Viewport));
        table)
        data(table)->currentTile = id;
}

std::vector<ZrDbStub*> zr::recordsForFile(const ZrDbSymbolTable& table)
{
    std::vector<ZrDbStub*> records = data(&table)->records;
    std::erase_if(records, [](const ZrDbStub* record) { return record->isErased(); });
    const auto current = std::ranges::find(records, data(&table)->currentTile);
    if (current == records.end())
        return records;
    const auto first = std::ranges::find_if(
        records, [&](const ZrDbStub* each) { return nameOf(each).equalsNoCase(nameOf(*current)); });
    std::rotate(first, current, current + 1);
    return records;
}

void ZrDbSymbolTable::dwgOutFields(ZrDbDwgFiler* filer) const
{
    const bool isFile = filer->filerType() == ZrDbDwgFiler::kFile; // others count on the places of all
    const std::vector<ZrDbStub*> records = isFile ? zr::recordsForFile(*this) : data(this)->records;
    filer->writeUInt(records.size());
    for (ZrDbStub* record : records)
        filer->writeHardOwnershipId(record);
}

Zorv::ErrorStatus ZrDbSymbolTable::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbImpSymbolTable& table = *data(this);
    table.records.clear();
    table.forgetNames();
    for (std::uint64_t left = filer->readUInt(); left && filer->filerStatus() == Zorv::eOk; --left)
        if (ZrDbStub* const record = filer->readHardOwnershipId())
            table.records.push_back(record);
    return filer->filerStatus();
}

void zr::enlist(ZrDbSymbolTable& table, ZrDbSymbolTableRecord& record, const ZrString& name)
{
    data(&record)->name = name;
    data(&record)->index = table.recordCount();
    data(&table)->records.push_back(record.objectId());
    markLocked(record);
}

// Older drawings have several blocks "*D2". Whoever finds blocks by name would show one of them for all.
static void nameBlocksApart(const std::vector<ZrDbStub*>& blocks)
{
    std::set<ZrString> names;
    std::vector<ZrDbImpSymbolTableRecord*> doubles;
    for (const ZrDbStub* const each : blocks) {
        auto* const block = static_cast<ZrDbBlockTableRecord*>(each->object);
        if (!names.insert(zr::fold(nameOf(each))).second && block->isAnonymous() && !block->isLayout())
            doubles.push_back(data(block));
    }
    std::map<ZrString, int> lastNumbers;
    for (ZrDbImpSymbolTableRecord* const block : doubles) {
        const ZrString stem(block->name.substr(0, 2));
        do
            block->name = ZrString::format(L"%s%d", stem, ++lastNumbers[stem]);
        while (!names.insert(zr::fold(block->name)).second);
    }
}

void zr::settleRecords(ZrDbSymbolTable& table)
{
    std::vector<ZrDbStub*>& records = data(&table)->records;
    const ZrDbStub* const owner = table.objectId();
    std::erase_if(records, [&](const ZrDbStub* stub) {
        const ZrDbObject* const record = stub ? stub->objectInMemory() : nullptr;
        return !record || stub->owner != owner || !record->isKindOf(table.recordClass());
    });
    for (std::size_t i = 0; i < records.size(); ++i)
        data(static_cast<const ZrDbSymbolTableRecord*>(records[i]->object))->index = static_cast<int>(i);
    if (table.symbolKind() == SymbolKind::Block)
        nameBlocksApart(records);
    data(&table)->forgetNames();
}

void zr::putFirst(ZrDbSymbolTable& table, ZrDbStub* record)
{
    std::vector<ZrDbStub*>& records = data(&table)->records;
    const auto place = std::ranges::find(records, record);
    if (place == records.end())
        return;
    std::rotate(records.begin(), place, place + 1);
    settleRecords(table);
}

ZrDbSymbolTableIterator* ZrDbSymbolTable::newIterator(bool skipErased) const
{
    return new ZrDbSymbolTableIterator(this, skipErased);
}

ZrDbSymbolTableIterator::ZrDbSymbolTableIterator(const ZrDbSymbolTable* table, bool skipErased)
{
    for (int i = 0; i < table->recordCount(); ++i)
        if (const ZrDbObjectId id = table->idAt(i); !skipErased || !id.isErased())
            m_ids.append(id);
}

void ZrDbSymbolTableIterator::start()
{
    m_at = 0;
}
