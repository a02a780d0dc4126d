/*
 * Gives a drawing the parts it can't do without, such as symbol tables, layer 0, the two spaces,
 * dictionaries and current styles. The builder goes through them in a fixed order, because later
 * parts use the ids that earlier ones have stored in the implementation object. A failed step
 * throws, and completeDrawing turns that into a status for its caller. For a new drawing such a
 * failure ends the program; otherwise scales, visual styles, materials and header times are added
 * on top.
 */
#include "database/base/default_drawing.h"

#include "database/annotation_scales.h"
#include "database/drawing_files.h"
#include "database/layout/layouts.h"
#include "database/symbol_records.h"
#include "database/symbol_tables.h"
#include "database/tables/symbol_data.h"
#include "database/text/used_style.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLinetypeTableRecord.h"
#include "database/ZrDbMaterial.h"
#include "database/ZrDbMLeaderStyle.h"
#include "database/ZrDbTableStyle.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "database/ZrDbViewportTableRecord.h"
#include "database/ZrDbVisualStyle.h"
#include "runtime/abort.h"

namespace
{

// Ends the work: a drawing without these parts is of no use. A file can leave no room for them.
struct CannotComplete {
    Zorv::ErrorStatus why;
};

// Lets nested steps stop the whole run without handing a status up through each of them. The
// exception doesn't get past completeDrawing.
void check(Zorv::ErrorStatus status)
{
    if (status != Zorv::eOk)
        throw CannotComplete{status};
}

// Makes what isn't there, so it serves new drawings and incomplete ones.
class Builder
{
public:
    explicit Builder(ZrDbDatabase& database) : m_database(database), m_imp(*database.imp()) {}

    // The order counts: tables come before their records, Continuous before layer 0, which refers
    // to it, and the dictionaries before the scales kept in one of them. Returns how many parts
    // were made.
    int run()
    {
        // Holds for the whole run, so the new parts leave no undo records, modified marks or
        // append notices.
        const ZrDbImpDatabase::Quiet quiet(&m_imp);
// The included list expands to one needTable call per table, so a table added there is made here
// as well.
#define ZR_SYMBOL_TABLE(Table, Record, symbol) needTable<Table>();
#include "database/symbol_tables.inc"
#undef ZR_SYMBOL_TABLE
        need<ZrDbLinetypeTable>(m_imp.linetypeByBlock, new ZrDbLinetypeTableRecord, L"ByBlock");
        need<ZrDbLinetypeTable>(m_imp.linetypeByLayer, new ZrDbLinetypeTableRecord, L"ByLayer");
        needContinuous();
        needLayerZero();
        need<ZrDbBlockTable>(m_imp.modelSpace, new ZrDbBlockTableRecord, L"*Model_Space");
        need<ZrDbBlockTable>(m_imp.paperSpace, new ZrDbBlockTableRecord, L"*Paper_Space");
        // These ids are of no further use. They start out null, so need goes straight to looking
        // for the name.
        ZrDbObjectId application, viewport;
        need<ZrDbRegAppTable>(application, new ZrDbRegAppTableRecord, L"ZORV");
        need<ZrDbViewportTable>(viewport, new ZrDbViewportTableRecord, L"*Active");

        needDictionaries();
        needScales();
        if (m_imp.header().cmleaderstyle().isErased())
            m_imp.header().setCmleaderstyle(createDefaultMLeaderStyle(m_database));
        m_made += zr::completeLayouts(m_database);

        // From here on current settings are repaired: one that doesn't name a usable record of the
        // right table is pointed at one that does.
        ZrDbHeader& header = m_imp.header();
        if (!isRecordOf(header.clayer(), SymbolKind::Layer))
            header.setClayer(m_imp.layerZero);
        if (!isRecordOf(header.celtype(), SymbolKind::Linetype))
            header.setCeltype(m_imp.linetypeByLayer);
        // Whoever has renamed the usual styles doesn't want them back.
        if (!isRecordOf(header.textstyle(), SymbolKind::TextStyle)) {
            ZrDbObjectId style;
            need<ZrDbTextStyleTable>(style, new ZrDbTextStyleTableRecord, L"Standard");
            header.setTextstyle(style);
        }
        // Has to follow the text style above, which is the fallback here.
        if (!isRecordOf(header.dimtxsty(), SymbolKind::TextStyle))
            header.setDimtxsty(header.textstyle());
        if (!isRecordOf(header.dimstyle(), SymbolKind::DimStyle)) {
            ZrDbObjectId style;
            need<ZrDbDimStyleTable>(style, new ZrDbDimStyleTableRecord, L"Standard");
            header.setDimstyle(style);
        }
        completeDimensionStyles();
        nameTextStylesIn<ZrDbTableStyle>(m_imp.tableStyleDictionaryId);
        nameTextStylesIn<ZrDbMLeaderStyle>(m_imp.mLeaderStyleDictionaryId);
        return m_made;
    }

private:
    // True only for an object in memory that isn't erased, is owned by this drawing's table of
    // that kind and has that table's record class. The table's own object is used directly, so
    // needTable must have run for the kind.
    bool isRecordOf(const ZrDbStub* record, SymbolKind kind)
    {
        const ZrDbStub* const table = m_imp.table(kind);
        const ZrDbObject* const object = record && !record->isErased() ? record->objectInMemory() : nullptr;
        return object && record->owner == table &&
               object->isKindOf(static_cast<const ZrDbSymbolTable*>(table->object)->recordClass());
    }

    template <class Table> void needTable()
    {
        // A reference to the implementation's own slot, so adding a new table also records its id.
        // A null id and an object of the wrong class both count as a missing table.
        ZrDbObjectId& place = m_imp.table(Table::kind);
        if (ZrDbSymbolTable* const table =
                place.isNull() ? nullptr : Table::cast(static_cast<ZrDbStub*>(place)->slowObject())) {
            zr::settleRecords(*table);
            return;
        }
        enter(std::make_unique<Table>(), [&](Table* made) { return m_database.addZrDbObject(place, made); });
    }

    template <class T, class Enter> void enter(std::unique_ptr<T> made, const Enter& intoDrawing)
    {
        // The unique_ptr still owns the object during this step, so if check throws, what never
        // got in is deleted. Once it is in, the drawing owns it and it is only closed.
        check(intoDrawing(made.get()));
        made.release()->close();
        ++m_made;
    }

    // The record in its place, or the one of that name; else the new one, which goes when it isn't needed.
    template <class Table> void need(ZrDbObjectId& place, ZrDbSymbolTableRecord* made, const wchar_t* name)
    {
        std::unique_ptr<ZrDbSymbolTableRecord> record(made);
        const ZrDbObjectPointer<Table> table(m_imp.table(Table::kind), ZrDb::kForWrite);
        // The second test does work too: getAt stores the id it finds in place, so a record known
        // only by its name is remembered from here on.
        if (isRecordOf(place, Table::kind) || table->getAt(name, place) == Zorv::eOk)
            return;
        check(record->setName(name));
        enter(std::move(record), [&](ZrDbSymbolTableRecord* each) { return table->add(place, each); });
    }

    void needDictionaries()
    {
        ZrDbObjectId& root = m_imp.namedObjectsDictionary;
        // A root that is erased or isn't a dictionary is replaced, and the known dictionaries are
        // then made in the new one.
        if (root.isErased() || !ZrDbDictionary::cast(static_cast<ZrDbStub*>(root)->slowObject()))
            enter(std::make_unique<ZrDbDictionary>(),
                  [&](ZrDbDictionary* made) { return m_database.addZrDbObject(root, made); });
        const ZrDbObjectPointer<ZrDbDictionary> named(root, ZrDb::kForWrite);
// The same list defines the getters of ZrDbDatabase, so each dictionary with a getter is also
// provided here.
#define ZR_KNOWN_DICTIONARY(getter, key, Class) needDictionary<Class>(*named, m_imp.getter, key);
#include "database/known_dictionaries.inc"
#undef ZR_KNOWN_DICTIONARY
    }

    template <class Class> void needDictionary(ZrDbDictionary& named, ZrDbObjectId& place, const wchar_t* key)
    {
        // The cast turns down an object of the wrong class under the right key; the new dictionary
        // is then set under that key.
        if (named.getAt(key, place) == Zorv::eOk && Class::cast(static_cast<ZrDbStub*>(place)->slowObject()))
            return;
        enter(std::make_unique<Class>(), [&](Class* made) { return named.setAt(key, made, place); });
    }

    // Every drawing can show its annotations as large as they are on the sheet.
    void needScales()
    {
        ZrDbObjectId unit = zrdbGetUnitScaleContext(&m_database);
        if (unit.isNull()) {
            const ZrDbObjectPointer<ZrDbDictionary> list(m_imp.scaleListDictionaryId, ZrDb::kForWrite);
            enter(std::make_unique<ZrDbScale>(L"1:1", 1, 1, true), [&](ZrDbScale* scale) {
                // A0 is the key that addUsualScales leaves free for 1:1. If another scale holds
                // it, asking for A0 would put that one out of its place.
                return list->setAt(list->has(L"A0") ? L"*" : L"A0", scale, unit);
            });
        }
        if (m_imp.header().cannoscaleId().isErased())
            m_imp.header().setCannoscaleId(unit);
    }

    void needContinuous()
    {
        auto* const linetype = new ZrDbLinetypeTableRecord;
        // Reaches only a new record: a Continuous that is already there keeps its own text, and
        // need deletes this one.
        linetype->setComments(L"Solid line");
        need<ZrDbLinetypeTable>(m_imp.linetypeContinuous, linetype, L"Continuous");
    }

    void needLayerZero()
    {
        auto* const layer = new ZrDbLayerTableRecord;
        layer->setLinetypeObjectId(m_imp.linetypeContinuous);
        need<ZrDbLayerTable>(m_imp.layerZero, layer, L"0");
        // Files of others may list it anywhere, or not at all.
        const ZrDbObjectPointer<ZrDbLayerTable> table(m_imp.table(SymbolKind::Layer), ZrDb::kForWrite);
        // Layer 0 has to stand first in the table, wherever it was found or added.
        if (table->idAt(0) != m_imp.layerZero)
            zr::putFirst(*table, m_imp.layerZero);
        // Layers without a linetype get Continuous. Each is opened for reading and upgraded only
        // if it needs the change; one that can't be upgraded is passed over.
        for (int i = 0; i < table->recordCount(); ++i) // they may only be named by what lies on them
            if (const ZrDbObjectPointer<ZrDbLayerTableRecord> each(table->idAt(i));
                each && each->linetypeObjectId().isNull() && each->upgradeOpen() == Zorv::eOk)
                each->setLinetypeObjectId(m_imp.linetypeContinuous);
    }

    // Older files name no text style there, and exploded dimensions would leave texts without one.
    void completeDimensionStyles()
    {
        const ZrDbObjectPointer<ZrDbDimStyleTable> styles(m_imp.table(SymbolKind::DimStyle));
        for (int i = 0; styles && i < styles->recordCount(); ++i) {
            const ZrDbObjectPointer<ZrDbDimStyleTableRecord> style(styles->idAt(i), ZrDb::kForWrite);
            // The header's text style must be settled before this, since it is the value given. A
            // style that already names a usable text style keeps it.
            if (style && !isRecordOf(style->values().dimtxsty(), SymbolKind::TextStyle))
                style->setValue(L"DIMTXSTY", m_imp.header().textstyle());
        }
    }

    // Of older files too. What looks for "Standard" by its name loses it when that is renamed.
    template <class Style> void nameTextStylesIn(ZrDbObjectId dictionary)
    {
        const ZrDbObjectPointer<ZrDbDictionary> styles(dictionary);
        // Entries that don't open as a Style are passed over.
        for (ZrDbDictionaryIterator each(styles); !each.done(); each.next())
            if (const ZrDbObjectPointer<Style> style(each.objectId(), ZrDb::kForWrite); style)
                zr::nameTextStyle(*style, zr::standardTextStyle(&m_database));
    }

    ZrDbDatabase& m_database;
    ZrDbImpDatabase& m_imp;
    int m_made = 0;
};

} // namespace

// Puts the default list for the drawing's MEASUREMENT in place of all scales but 1:1. The unit
// scale must be there already, as the list's own is skipped.
void zr::addUsualScales(ZrDbDatabase& database)
{
    ZrScaleEntry* list = nullptr;
    int count = 0, unit = 0;
    zrdbGetDefaultScaleList(list, count, unit, database.measurement(), false, &database);
    const ZrDbObjectPointer<ZrDbDictionary> scales(database.scaleListDictionaryId(), ZrDb::kForWrite);
    for (ZrDbDictionaryIterator each(scales); !each.done(); each.next())
        if (const ZrDbObjectPointer<ZrDbScale> scale(each.objectId(), ZrDb::kForWrite);
            scale && !scale->isUnitScale())
            scale->erase();
    for (int i = 0; i < count; ++i) {
        ZrDbObjectId id;
        if (i == unit)
            continue; // it has that already
        auto* const scale = new ZrDbScale(list[i].name, list[i].paperUnits, list[i].drawingUnits);
        // Keys run in tens after A0: i = 0 gives A1, 8 gives A9, 9 gives B0 and 10 gives B1. The
        // skipped unit entry leaves its key unused.
        scales->setAt(ZrString::format(L"%c%d", L'A' + (i + 1) / 10, (i + 1) % 10), scale, id);
        scale->close();
    }
    zrdbFreeScaleList(list, count);
}

Zorv::ErrorStatus zr::completeDrawing(ZrDbDatabase& database, int& made)
{
    made = 0;
    try {
        // Assigned only when the run finishes. After a failure made is 0, though some parts may
        // have been added.
        made = Builder(database).run();
        return Zorv::eOk;
    } catch (const CannotComplete& stopped) {
        return stopped.why;
    }
}

void zr::buildDefaultDrawing(ZrDbDatabase& database)
{
    int made = 0;
    // There is no status to return here, so a failure ends the program rather than hand on a
    // half-made drawing.
    if (const Zorv::ErrorStatus status = completeDrawing(database, made); status != Zorv::eOk)
        zrrx_abort_file_line(__FILE__, __LINE__, zorvErrorStatusText(status));
    // The builder's own quiet ended with its run, so the additions need another.
    const ZrDbImpDatabase::Quiet quiet(database.imp());
    addUsualScales(database);
    addUsualVisualStyles(database);
    addUsualMaterials(database);
    ZrDbHeader& header = database.imp()->header();
    header.setCtablestyle(createDefaultTableStyle(database));
    header.setFingerprintGuid(zrdbNewGuid());
    // The update times are copied from the creation times instead of read from the clock again, so
    // in a new drawing each pair is exactly equal.
    header.setTdcreate(ZrDbDate(ZrDbDate::kLocalNow));
    header.setTdupdate(header.tdcreate());
    header.setTducreate(ZrDbDate(ZrDbDate::kUniversalNow));
    header.setTduupdate(header.tducreate());
}
