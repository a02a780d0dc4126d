// Writes a drawing section by section: header, classes, tables, blocks, entities, other objects.
#include "database/classic_lists.h"
#include "database/entity/parts.h"
#include "database/exchange/handle_filer.h"
#include "database/exchange_files.h"
#include "database/header_methods.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbXrecord.h"
#include "runtime/utf8.h"
#include "runtime/ZrRxClass.h"

namespace zr
{
namespace
{

constexpr int lastWithCodePage = 25; // later versions write UTF-8

class ExchangeWriter
{
public:
    ExchangeWriter(ZrDbDatabase& database, GroupWriter& out, int version)
        : m_imp(*database.imp()), m_out(out), m_fields(out), m_version(version)
    {
    }

    void run()
    {
        section("HEADER", [&] { writeHeader(); });
        section("CLASSES", [] {});
        section("TABLES", [&] { writeTables(); });
        section("BLOCKS", [&] { writeBlocks(); });
        section("ENTITIES", [&] {
            writeEntities(m_imp.modelSpace);
            writeEntities(m_imp.paperSpace);
        });
        section("OBJECTS", [&] { writeObjects(); });
        m_out.text(0, "EOF");
    }

private:
    template <class Contents> void section(const char* name, const Contents& contents)
    {
        m_out.text(0, "SECTION");
        m_out.text(2, name);
        contents();
        m_out.text(0, "ENDSEC");
    }

    // Header

    void writeHeader()
    {
        m_out.text(9, "$ZORVVER");
        m_out.text(1, zrdbFindDwgVersion(m_version)->tag);
        m_out.text(9, "$DWGCODEPAGE");
        m_out.text(3, m_version <= lastWithCodePage ? "ANSI_1252" : "ANSI_65001"); // which is UTF-8
        m_out.text(9, "$HANDSEED");
        m_out.handle(5, m_imp.handseed());
        for (const ZrHdrMethod& variable : *zrdbName2HdrMethod()) {
            const ZrDbHeaderValue value = variable.get(m_imp.header());
            if (const auto* const id = std::get_if<ZrDbObjectId>(&value); id && id->isErased())
                continue;
            m_out.text(9, "$" + toUtf8(variable.undo.name));
            std::visit([&](const auto& plain) { writeVariable(variable, plain); }, value);
        }
    }

    template <class T> void writeVariable(const ZrHdrMethod&, const T& value)
    {
        if constexpr (std::is_same_v<T, ZrDbDate>)
            m_out.real(40, value.julianFraction());
        else if constexpr (std::is_same_v<T, ZrCmColor>)
            writeColor(m_out, value);
        else if constexpr (std::is_same_v<T, ZrDbObjectId>)
            writeSymbol(value);
        else if constexpr (std::is_integral_v<T>)
            m_out.integer(70, value);
        else
            m_fields.put(std::is_same_v<T, double> ? 40 : std::is_same_v<T, ZrString> ? 1 : 10, value);
    }

    void writeSymbol(const ZrDbObjectId& id)
    {
        const ZrDbStub* const owner = static_cast<ZrDbStub*>(id)->owner;
        const auto isIn = [&](SymbolKind kind) {
            return owner && owner == static_cast<ZrDbStub*>(m_imp.table(kind));
        };
        const int code = isIn(SymbolKind::Layer)       ? 8
                         : isIn(SymbolKind::Linetype)  ? 6
                         : isIn(SymbolKind::TextStyle) ? 7
                                                       : 340;
        if (code == 340)
            m_fields.put(code, id);
        else
            m_fields.putName(code, id);
    }

    // All objects begin alike.
    void writeHead(std::string_view type, const ZrDbStub& stub, int handleCode = 5)
    {
        m_out.text(0, type);
        m_out.handle(handleCode, stub.handle);
        if (const ZrDbImpObject::Extras* const extras = stub.object->imp()->extras()) {
            if (!extras->extensionDictionary.isErased()) {
                m_out.text(102, "{ZORV_XDICTIONARY");
                m_fields.put(360, extras->extensionDictionary);
                m_out.text(102, "}");
            }
            if (!extras->persistentReactors.isEmpty()) {
                m_out.text(102, "{ZORV_REACTORS");
                for (const ZrDbObjectId reactor : extras->persistentReactors)
                    m_fields.put(330, reactor);
                m_out.text(102, "}");
            }
        }
        if (stub.owner)
            m_out.handle(330, stub.owner->handle);
    }

    void writeXData(const ZrDbObject& object)
    {
        if (!object.imp()->extras() || object.imp()->extras()->xdata.empty())
            return;
        resbuf* const list = object.xData();
        writeList(m_out, list);
        zrutRelRb(list);
    }

    void writeClassName(const ZrRxClass* aClass) { m_out.text(100, toUtf8(aClass->name())); }

    void writeAsBytes(const ZrDbObject& object)
    {
        HandleFiler filer;
        filer.beginWriting();
        object.dwgOutFields(&filer);
        for (const FieldVersion& each : fieldVersions(object.isA())) {
            m_out.text(1, toUtf8(each.className));
            m_out.integer(70, each.version);
        }
        m_out.integer(160, static_cast<std::int64_t>(filer.size()));
        m_out.bytes(310, {filer.data(), filer.size()});
    }

    // Tables

    void writeTables()
    {
        for (const ExchangeTable& table : exchangeTables()) {
            ZrDbStub* const stub = m_imp.table(table.kind);
            const auto* const records = stub ? ZrDbSymbolTable::cast(stub->slowObject()) : nullptr;
            if (!records)
                continue;
            m_out.text(0, "TABLE");
            m_out.text(2, table.record.type);
            writeHeadOfTable(*stub);
            m_out.integer(70, records->recordCount());
            for (int i = 0; i < records->recordCount(); ++i)
                writeRecord(table, records->idAt(i));
            m_out.text(0, "ENDTAB");
        }
    }

    void writeHeadOfTable(const ZrDbStub& stub)
    {
        m_out.handle(5, stub.handle);
        m_out.text(100, "ZrDbSymbolTable");
    }

    void writeRecord(const ExchangeTable& table, ZrDbObjectId id)
    {
        ZrDbStub* const stub = id;
        const auto* const record = id.isErased() ? nullptr : ZrDbSymbolTableRecord::cast(stub->slowObject());
        if (!record)
            return;
        writeHead(table.record.type, *stub, table.kind == SymbolKind::DimStyle ? 105 : 5);
        m_out.text(100, "ZrDbSymbolTableRecord");
        writeClassName(table.record.aClass);
        m_out.text(2, record->getName());
        table.record.write(m_fields, *record);
        writeXData(*record);
    }

    // Entities

    void writeBlocks()
    {
        const ZrDbObjectPointer<ZrDbBlockTable> blocks(m_imp.table(SymbolKind::Block));
        for (int i = 0; blocks && i < blocks->recordCount(); ++i) {
            const ZrDbObjectId id = blocks->idAt(i);
            const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
            if (!block)
                continue;
            m_out.text(0, "BLOCK");
            m_out.handle(330, id.handle().value());
            m_out.text(100, "ZrDbEntity");
            m_out.text(8, "0");
            m_out.text(100, "ZrDbBlockBegin");
            m_out.text(2, block->getName());
            m_out.integer(70, block->isAnonymous() && !block->isLayout() ? 1 : 0);
            m_out.point(10, block->origin());
            m_out.text(3, block->getName());
            m_out.text(1, "");
            if (!block->comments().empty())
                m_out.text(4, block->comments());
            if (id != m_imp.modelSpace && id != m_imp.paperSpace)
                writeEntities(id);
            m_out.text(0, "ENDBLK");
            m_out.text(8, "0");
        }
    }

    void writeEntities(ZrDbObjectId block)
    {
        const ZrDbSpace* const space = zrdbSpaceOf(block);
        m_isOnSheet = block == m_imp.paperSpace;
        for (ZrDbStub* stub = space ? space->first(true) : nullptr; stub; stub = ZrDbSpace::next(stub, true))
            writeEntity(*stub);
    }

    void writeEntity(ZrDbStub& stub)
    {
        const auto* const entity = ZrDbEntity::cast(stub.slowObject());
        if (!entity)
            return;
        const ZrRxClass* const aClass = entity->isA();
        const ExchangeClass* const known = aClass == m_lastClass ? m_lastKnown : findExchangeClass(aClass);
        m_lastClass = aClass;
        m_lastKnown = known;
        const wchar_t* const name = aClass->dxfName();
        writeHead(known ? std::string_view(known->type)
                        : std::string_view(toUtf8(name ? name : aClass->name())),
                  stub);
        m_out.text(100, "ZrDbEntity");
        writeProperties(*entity->impEntity());
        const Parts* const parts = entity->impEntity()->parts();
        if (parts && parts->count())
            m_out.integer(66, 1);
        writeClassName(aClass);
        if (known)
            known->write(m_fields, *entity);
        else
            writeAsBytes(*entity);
        writeXData(*entity);
        if (parts && (parts->count() || known->type == std::string_view("POLYLINE")))
            writeParts(*parts);
    }

    void writeParts(const Parts& parts)
    {
        for (std::size_t i = 0; i < parts.count(); ++i)
            if (ZrDbStub* const part = parts.idAt(i); part && !part->isErased())
                writeEntity(*part);
        if (ZrDbStub* const end = parts.endId())
            writeEntity(*end);
    }

    void writeProperties(const ZrDbImpEntity& entity)
    {
        static const ZrCmTransparency usual;
        if (m_isOnSheet)
            m_out.integer(67, 1);
        if (entity.layer != m_layer) {
            m_layer = entity.layer;
            const auto* const layer = m_layer ? ZrDbSymbolTableRecord::cast(m_layer->slowObject()) : nullptr;
            m_layerName = layer ? m_out.encoded(layer->getName()) : "0";
        }
        m_out.text(8, m_layerName);
        m_fields.putName(6, entity.linetype);
        const ZrDbImpEntity::Rare& rare = entity.rare();
        if (!entity.color.isByLayer()) {
            ZrCmColor color(entity.color);
            if (!rare.colorBook.empty() || !rare.colorName.empty())
                color.setNames(rare.colorBook, rare.colorName);
            writeColor(m_out, color);
        }
        if (entity.linetypeScale != 1)
            m_out.real(48, entity.linetypeScale);
        if (entity.invisible)
            m_out.integer(60, 1);
        if (entity.lineWeight != ZrDb::kWidthByLayer)
            m_out.integer(370, entity.lineWeight);
        if (entity.transparency != usual)
            m_out.integer(440, entity.transparency.word());
        m_fields.put(347, ZrDbObjectId(rare.material));
        if (rare.plotStyleType != ZrDb::kPlotStyleByLayer) {
            m_out.integer(380, rare.plotStyleType);
            m_fields.put(390, ZrDbObjectId(rare.plotStyle));
        }
    }

    // Other objects. Files begin with the dictionary of all others.

    void writeObjects()
    {
        ZrDbStub* const root = m_imp.namedObjectsDictionary;
        if (root)
            writeObject(*root);
        m_imp.stubs().forEach([&](ZrDbStub& stub) {
            if (&stub != root && !(stub.flags & ZrDbStubFlag::Entity) && !stub.isErased())
                writeObject(stub);
        });
    }

    void writeObject(ZrDbStub& stub)
    {
        const ZrDbObject* const object = stub.slowObject();
        if (!object || object->isKindOf(ZrDbSymbolTable::desc()) ||
            object->isKindOf(ZrDbSymbolTableRecord::desc()))
            return;
        if (const auto* const dictionary = ZrDbDictionary::cast(object)) {
            writeHead("DICTIONARY", stub);
            writeClassName(object->isA());
            writeEntries(*dictionary);
        } else if (const auto* const record = ZrDbXrecord::cast(object)) {
            writeHead("XRECORD", stub);
            writeClassName(object->isA());
            m_out.integer(280, 1);
            resbuf* const list = record->rbChain();
            writeList(m_out, list);
            zrutRelRb(list);
            return;
        } else {
            writeHead(toUtf8(ZrString(object->isA()->name()).makeUpper()), stub);
            writeClassName(object->isA());
            writeAsBytes(*object);
        }
        writeXData(*object);
    }

    void writeEntries(const ZrDbDictionary& dictionary)
    {
        if (const auto* const other = ZrDbDictionaryWithDefault::cast(&dictionary))
            m_fields.put(340, other->defaultId());
        for (ZrDbDictionaryIterator entries(&dictionary); !entries.done(); entries.next()) {
            m_out.text(3, ZrString(entries.name()));
            m_fields.put(350, entries.objectId());
        }
    }

    ZrDbImpDatabase& m_imp;
    GroupWriter& m_out;
    FieldWriter m_fields;
    const int m_version;
    bool m_isOnSheet = false;
    const ZrRxClass* m_lastClass = nullptr;
    const ExchangeClass* m_lastKnown = nullptr;
    ZrDbStub* m_layer = nullptr;
    std::string m_layerName = "0";
};

} // namespace
} // namespace zr

Zorv::ErrorStatus zrdbWriteExchangeFile(ZrDbDatabase* database, const wchar_t* path,
                                        const ZrDbExchangeOptions& options)
{
    if (!database)
        return Zorv::eNoDatabase;
    if (!zrdbFindDwgVersion(options.version))
        return Zorv::eBadArgument;
    zr::GroupWriter out(options.binary, options.decimals, options.version <= zr::lastWithCodePage);
    if (const Zorv::ErrorStatus status = out.open(path); status != Zorv::eOk)
        return status;
    zr::ExchangeWriter(*database, out, options.version).run();
    return out.close();
}
