#include "database/base/default_drawing.h"

#include "database/symbol_records.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLinetypeTableRecord.h"
#include "database/ZrDbViewportTableRecord.h"
#include "runtime/abort.h"

namespace
{

void check(Zorv::ErrorStatus status)
{
    if (status != Zorv::eOk)
        zrrx_abort_file_line(__FILE__, __LINE__, zorvErrorStatusText(status));
}

class Builder
{
public:
    explicit Builder(ZrDbDatabase& database) : m_database(database), m_imp(*database.imp()) {}

    void run()
    {
        const ZrDbImpDatabase::Quiet quiet(&m_imp);
#define ZR_SYMBOL_TABLE(Table, Record, symbol) addTable(new Table);
#include "database/symbol_tables.inc"
#undef ZR_SYMBOL_TABLE
        m_imp.linetypeByBlock = addRecord<ZrDbLinetypeTableRecord>(SymbolKind::Linetype, L"ByBlock");
        m_imp.linetypeByLayer = addRecord<ZrDbLinetypeTableRecord>(SymbolKind::Linetype, L"ByLayer");
        m_imp.linetypeContinuous = addContinuous();
        m_imp.layerZero = addLayerZero();
        m_imp.modelSpace = addRecord<ZrDbBlockTableRecord>(SymbolKind::Block, L"*Model_Space");
        m_imp.paperSpace = addRecord<ZrDbBlockTableRecord>(SymbolKind::Block, L"*Paper_Space");
        addRecord<ZrDbRegAppTableRecord>(SymbolKind::Application, L"ZORV");
        addRecord<ZrDbViewportTableRecord>(SymbolKind::Viewport, L"*Active");

        ZrDbHeader& header = m_imp.header();
        header.setClayer(m_imp.layerZero);
        header.setCeltype(m_imp.linetypeByLayer);
        header.setTextstyle(addRecord<ZrDbTextStyleTableRecord>(SymbolKind::TextStyle, L"Standard"));
        header.setDimtxsty(header.textstyle());
        header.setDimstyle(addRecord<ZrDbDimStyleTableRecord>(SymbolKind::DimStyle, L"Standard"));
        header.setTdcreate(ZrDbDate(ZrDbDate::kLocalNow));
        header.setTdupdate(header.tdcreate());
        header.setTducreate(ZrDbDate(ZrDbDate::kUniversalNow));
        header.setTduupdate(header.tducreate());
    }

private:
    void addTable(ZrDbSymbolTable* table)
    {
        check(m_database.addZrDbObject(table));
        m_imp.table(table->symbolKind()) = table->objectId();
        table->close();
    }

    template <class Record> ZrDbObjectId add(SymbolKind kind, Record* record, const wchar_t* name)
    {
        const ZrDbObjectPointer<ZrDbSymbolTable> table(m_imp.table(kind), ZrDb::kForWrite);
        check(record->setName(name));
        check(table->add(record));
        const ZrDbObjectId id = record->objectId();
        record->close();
        return id;
    }

    template <class Record> ZrDbObjectId addRecord(SymbolKind kind, const wchar_t* name)
    {
        return add(kind, new Record, name);
    }

    ZrDbObjectId addContinuous()
    {
        auto* const linetype = new ZrDbLinetypeTableRecord;
        linetype->setComments(L"Solid line");
        return add(SymbolKind::Linetype, linetype, L"Continuous");
    }

    ZrDbObjectId addLayerZero()
    {
        auto* const layer = new ZrDbLayerTableRecord;
        layer->setLinetypeObjectId(m_imp.linetypeContinuous);
        return add(SymbolKind::Layer, layer, L"0");
    }

    ZrDbDatabase& m_database;
    ZrDbImpDatabase& m_imp;
};

} // namespace

void zr::buildDefaultDrawing(ZrDbDatabase& database)
{
    Builder(database).run();
}
