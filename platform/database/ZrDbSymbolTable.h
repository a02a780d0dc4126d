// Named records: layers, linetypes, blocks and their like. A record keeps its number for ever, because
// entities, viewports and display lists store it; erased ones keep their places.
#pragma once

#include "database/open_objects.h"
#include "database/symbol_kinds.h"

class ZrDbImpSymbolTable;
class ZrDbImpSymbolTableRecord;
class ZrDbSymbolTableIterator;

class ZrDbSymbolTableRecord : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbSymbolTableRecord)

public:
    const ZrString& getName() const;
    Zorv::ErrorStatus getName(ZrString& name) const;
    Zorv::ErrorStatus setName(const wchar_t* name); // eBadName; eKeyExists: its table has that name already
    int tableIndex() const;                         // its number, -1 outside a table
    bool isDependent() const;                       // comes from a referenced drawing: "reference|name"
    bool isResolved() const;

    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;

protected:
    explicit ZrDbSymbolTableRecord(ZrDbImpSymbolTableRecord* imp);
};

class ZrDbSymbolTable : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbSymbolTable)

public:
    virtual SymbolKind symbolKind() const = 0;
    virtual ZrRxClass* recordClass() const = 0;

    // Names are equal whatever their case.
    Zorv::ErrorStatus getAt(const wchar_t* name, ZrDbObjectId& id,
                            bool erasedToo = false) const; // eKeyNotFound
    Zorv::ErrorStatus getIdAt(const wchar_t* name, ZrDbObjectId& id, bool erasedToo = false) const
    {
        return getAt(name, id, erasedToo);
    }
    template <class T>
    Zorv::ErrorStatus getAt(const wchar_t* name, T*& record, ZrDb::OpenMode mode,
                            bool openErased = false) const
    {
        ZrDbObjectId id;
        record = nullptr;
        const Zorv::ErrorStatus status = getAt(name, id, openErased);
        return status == Zorv::eOk ? zrdbOpenObject(record, id, mode, openErased) : status;
    }
    bool has(const wchar_t* name) const;
    bool has(ZrDbObjectId id) const;

    // The drawing owns the record from then on; it stays open for writing.
    Zorv::ErrorStatus add(ZrDbSymbolTableRecord* record);
    Zorv::ErrorStatus add(ZrDbObjectId& id, ZrDbSymbolTableRecord* record);

    int recordCount() const;                                            // with erased ones
    ZrDbObjectId idAt(int index) const;                                 // null beyond the last one
    ZrDbSymbolTableIterator* newIterator(bool skipErased = true) const; // the caller's

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;

protected:
    ZrDbSymbolTable();
};

// In the order in which the records came. It needs no open table.
class ZrDbSymbolTableIterator
{
public:
    ZrDbSymbolTableIterator(const ZrDbSymbolTable* table, bool skipErased);

    void start();
    bool done() const { return m_at >= m_ids.length(); }
    void step() { ++m_at; }
    ZrDbObjectId getRecordId() const { return done() ? ZrDbObjectId() : m_ids[m_at]; }
    template <class T>
    Zorv::ErrorStatus getRecord(T*& record, ZrDb::OpenMode mode = ZrDb::kForRead,
                                bool openErased = false) const
    {
        return zrdbOpenObject(record, getRecordId(), mode, openErased);
    }

private:
    ZrDbObjectIdArray m_ids;
    int m_at = 0;
};
