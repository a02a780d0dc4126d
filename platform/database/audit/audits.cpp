// What can be wrong in a drawing whose objects can be read, and what becomes of it.
#include <algorithm>
#include <cmath>
#include <set>

#include "database/base/default_drawing.h"
#include "database/file/source.h"
#include "database/host/texts.h"
#include "database/message_names.h"
#include "database/symbol_tables.h"
#include "database/tables/given_names.h"
#include "database/tables/symbol_data.h"
#include "database/ZrDbAuditInfo.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbText.h"
#include "runtime/fold.h"
#include "runtime/ZrRxClass.h"

using zr::databaseText;

namespace
{

// Ids that everybody expects to lead to a record of that table.
bool isRecordOf(const ZrDbImpDatabase& database, SymbolKind kind, const ZrDbStub* record)
{
    // The owner decides: a record that belongs to another table, or an id of something else,
    // doesn't count. Null gives false.
    return record && !record->isErased() &&
           record->owner == static_cast<ZrDbStub*>(const_cast<ZrDbImpDatabase&>(database).table(kind));
}

bool isFinite(const ZrGePoint3d& p)
{
    // False for infinite numbers and for those that are none.
    return std::isfinite(p.x) && std::isfinite(p.y) && std::isfinite(p.z);
}

// Whoever takes its erasure back wants it to go on watching.
bool isGone(const ZrDbStub* watcher)
{
    // An erased watcher whose object is still in memory can come back, so it isn't gone yet. A
    // null one is.
    return !watcher || (watcher->isErased() && !watcher->actual()->objectInMemory());
}

// Examines one object at a time. `examine` sets m_stub and m_object, which the other methods use,
// so they make sense only within a call of it.
class ObjectAudit
{
public:
    ObjectAudit(ZrDbImpDatabase& database, ZrDbAuditInfo& audit) : m_database(database), m_audit(audit) {}

    void examine(ZrDbStub* stub)
    {
        m_stub = stub;
        m_object = stub->slowObject();
        if (!m_object) {
            report(Message::AuditUnreadable, 0, Message::AuditErase);
            m_audit.countErased(1);
            return;
        }
        // Attachments have a pass of their own; the content of entities and dictionaries waits for
        // the next one.
        if (ZrDbImpAuditInfo::getImp(&m_audit)->coreInfo()->flags & AuditFlag::FirstPass) {
            examineAttachments();
            return;
        }
        if (ZrDbEntity* const entity = ZrDbEntity::cast(m_object))
            examineEntity(*entity);
        else if (const ZrDbDictionary* const dictionary = ZrDbDictionary::cast(m_object))
            examineDictionary(*dictionary);
    }

private:
    bool report(unsigned value, unsigned valid, unsigned usual)
    {
        // 0 stands for an empty column. True: the caller has to mend it.
        return m_audit.reportError(m_stub, databaseText(value), valid ? databaseText(valid) : ZrString(),
                                   usual ? databaseText(usual) : ZrString());
    }

    // Locked layers don't protect what is wrong; whoever leads the examination tells the display.
    template <class T, class Change> void mend(T* object, const Change& change)
    {
        // `change` gets the object as opened for writing, not the one examined. If it can't be
        // opened or written to, nothing changes, though the finding has already been counted as
        // fixed.
        ZrDbObject* open = nullptr;
        if (zrdbOpenObjectOnLockedLayerForWrite(open, object->objectId()) != Zorv::eOk)
            return;
        if (open->assertWriteEnabled() == Zorv::eOk)
            change(*static_cast<T*>(open));
        open->close();
    }

    void erase()
    {
        // The object is erased through mend, so a locked layer doesn't keep it.
        mend(m_object, [](ZrDbObject& object) { object.erase(); });
        m_audit.countErased(1);
    }

    void examineAttachments()
    {
        const ZrDbImpObject::Extras* const extras = m_object->imp()->extras();
        if (!extras)
            return;
        // Goes through a copy of the list, because removePersistentReactor changes the original
        // while the loop runs.
        for (const ZrDbObjectId watcher : ZrDbObjectIdArray(extras->persistentReactors))
            if (isGone(watcher) && report(Message::AuditWatcherGone, 0, Message::AuditTakenOut))
                mend(m_object, [&](ZrDbObject& object) { object.removePersistentReactor(watcher); });
        // Without its last watcher the object may have none any more.
        const ZrDbImpObject::Extras* const left = m_object->imp()->extras();
        const ZrDbObjectId extension = left ? left->extensionDictionary : ZrDbObjectId();
        // An erased dictionary is treated like an id that leads to something else or nowhere: the
        // id is set to null, and the object simply has no extension dictionary.
        if (!extension.isNull() &&
            !ZrDbDictionary::cast(extension.isErased() ? nullptr
                                                       : static_cast<ZrDbStub*>(extension)->slowObject()) &&
            report(Message::AuditExtensionGone, 0, Message::AuditTakenOut))
            mend(m_object, [](ZrDbObject& object) { object.imp()->needExtras().extensionDictionary = {}; });
    }

    template <class Text> void examineStyle(Text* text)
    {
        // Null means that the entity is of another kind, so examineEntity can call this for both
        // kinds of text without asking.
        if (text && !isRecordOf(m_database, SymbolKind::TextStyle, text->textStyle()) &&
            report(Message::AuditNoStyle, Message::AuditStyle, Message::AuditUsualStyle))
            mend(text, [&](Text& open) { open.setTextStyle(m_database.header().textstyle()); });
    }

    void examineEntity(ZrDbEntity& entity)
    {
        const ZrDbImpEntity& data = *entity.impEntity();
        // An entity can't be without a layer, so null is wrong too and layer zero takes its place.
        if (!isRecordOf(m_database, SymbolKind::Layer, data.layer) &&
            report(Message::AuditNoLayer, Message::AuditLayer, Message::AuditUsualLayer))
            mend(&entity, [&](ZrDbEntity& open) { open.impEntity()->layer = m_database.layerZero; });
        // Null is allowed here and is also what a wrong linetype is replaced by.
        if (data.linetype && !isRecordOf(m_database, SymbolKind::Linetype, data.linetype) &&
            report(Message::AuditNoLinetype, Message::AuditLinetype, Message::AuditUsualLinetype))
            mend(&entity, [](ZrDbEntity& open) { open.impEntity()->linetype = nullptr; });
        examineStyle(ZrDbText::cast(&entity));
        examineStyle(ZrDbMText::cast(&entity));

        const ZrDbBlockReference* const reference = ZrDbBlockReference::cast(&entity);
        // A reference is nothing without its block, so it is erased rather than mended. Its points
        // aren't examined after that, even if it stays because errors are only reported.
        if (reference && !isRecordOf(m_database, SymbolKind::Block, reference->blockTableRecord())) {
            if (report(Message::AuditNoBlock, Message::AuditBlock, Message::AuditErase))
                erase();
            return;
        }
        ZrArray<ZrGePoint3d> points;
        entity.getStretchPoints(points);
        // One coordinate that isn't finite is enough. Entities that give no stretch points pass,
        // as all_of is true for an empty list.
        if (!std::all_of(points.begin(), points.end(), isFinite) &&
            report(Message::AuditEndless, Message::AuditFinite, Message::AuditErase))
            erase();
    }

    void examineDictionary(const ZrDbDictionary& dictionary)
    {
        for (ZrDbDictionaryIterator entry(&dictionary); !entry.done(); entry.next()) {
            ZrDbStub* const listed = entry.objectId();
            if (listed && listed->slowObject())
                continue;
            if (report(Message::AuditEntryGone, Message::AuditEntry, Message::AuditTakenOut))
                mend(const_cast<ZrDbDictionary*>(&dictionary),
                     [&](ZrDbDictionary& open) { open.remove(entry.name()); });
        }
    }

    ZrDbImpDatabase& m_database;
    ZrDbAuditInfo& m_audit;
    ZrDbStub* m_stub = nullptr;
    ZrDbObject* m_object = nullptr;
};

void examineTable(ZrDbImpDatabase& database, SymbolKind kind, ZrDbAuditInfo& audit)
{
    ZrDbStub* const stub = database.table(kind);
    ZrDbSymbolTable* const table = stub ? ZrDbSymbolTable::cast(stub->slowObject()) : nullptr;
    if (!table || kind == SymbolKind::Viewport)
        return; // tiles share their name
    std::set<ZrString> names;
    for (int i = 0; i < table->recordCount(); ++i) {
        ZrDbStub* const id = table->idAt(i);
        const auto* const record =
            id->isErased() ? nullptr : static_cast<const ZrDbSymbolTableRecord*>(id->slowObject());
        // Erased and unnamed records are passed over. `insert` answers false in `second` if the
        // folded name is there already, so the first record with a name keeps it and later ones
        // are reported.
        if (!record || record->getName().empty() || names.insert(zr::fold(record->getName())).second)
            continue;
        const ZrString taken =
            ZrString::format(databaseText(Message::AuditNameTaken).c_str(), record->getName());
        if (!audit.reportError(id, taken, databaseText(Message::AuditNameFree), L""))
            continue;
        ZrString free;
        // Runs at least once, as `free` starts empty. If a second Walls turns up and Walls_1
        // exists as well, it becomes Walls_2.
        for (int number = 1; free.empty() || table->has(free); ++number)
            free = ZrString::format(L"%s_%d", record->getName(), number);
        // Later records have to find the new name taken.
        names.insert(zr::fold(free));
        const ZrDbObjectPointer<ZrDbSymbolTableRecord> open(id, ZrDb::kForWrite);
        if (open)
            zr::giveName(*open, free);
    }
}

// Records that know their table, which doesn't know them.
void findUnlisted(ZrDbImpDatabase& database, ZrDbAuditInfo& audit)
{
    database.stubs().forEach([&](ZrDbStub& stub) {
        // Looks only at records that are in memory, and at tables that are; nothing is read for
        // this.
        const auto* const record =
            stub.isErased() ? nullptr : ZrDbSymbolTableRecord::cast(stub.objectInMemory());
        auto* const table = record && stub.owner && !stub.owner->isErased()
                                ? ZrDbSymbolTable::cast(stub.owner->objectInMemory())
                                : nullptr;
        // The record has to be of the class that the table holds, and its index there leads to
        // something other than itself.
        if (!table || !record->isKindOf(table->recordClass()) ||
            table->idAt(record->tableIndex()) == ZrDbObjectId(&stub))
            return;
        if (!audit.reportError(&stub, databaseText(Message::AuditRecordUnlisted), L"",
                               databaseText(Message::AuditRecordListed)))
            return;
        ZrString name = record->getName();
        // Unlike in examineTable, the record's own name is tried first: Doors stays Doors if it is
        // free and becomes Doors_1 if not.
        for (int number = 1; table->has(name); ++number)
            name = ZrString::format(L"%s_%d", record->getName(), number);
        zr::enlist(*table, *const_cast<ZrDbSymbolTableRecord*>(record), name);
    });
}

} // namespace

void ZrDbImpDatabase::auditHeader(ZrDbAuditInfo& audit)
{
    // Stays 0 when errors are only reported, so missing parts are then not mentioned at all.
    int missing = 0;
    if (audit.fixErrors())
        zr::completeDrawing(*m_database, missing);
    if (!missing)
        return;
    // One finding for all the parts together: the text has their number, but the count of errors
    // rises by 1.
    audit.reportError(nullptr, ZrString::format(databaseText(Message::AuditMissingParts).c_str(), missing),
                      L"", L"");
    setModified(2);
}

void ZrDbImpDatabase::auditTables(ZrDbAuditInfo& audit)
{
    // Comes first, so that the records it puts into a table are there when the names of that table
    // are examined.
    findUnlisted(*this, audit);
    for (std::size_t kind = 0; kind < symbolKinds; ++kind)
        examineTable(*this, static_cast<SymbolKind>(kind), audit);
}

void ZrDbImpDatabase::auditObjects(ZrDbAuditInfo& audit)
{
    // Remembered because the audit counts over all its steps, and only fixes made in this pass
    // should mark the drawing as modified here.
    const int fixed = audit.numFixes();
    // Lives until the method returns, and so spans the whole walk over the objects.
    const PassingThrough passing(this);
    ObjectAudit object(*this, audit);
    m_stubs.forEach([&](ZrDbStub& stub) {
        // Passes over ids that have no object, neither loaded nor in the file, and erased ones.
        if (stub.flags & (ZrDbStubFlag::Loaded | ZrDbStubFlag::InFile) && !stub.isErased())
            object.examine(&stub);
    });
    if (audit.numFixes() > fixed)
        setModified(3);
}
