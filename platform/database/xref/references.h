// What a drawing has loaded of those that it refers to.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"

namespace zr
{

struct ReferencedDrawing {
    std::unique_ptr<ZrDbDatabase> drawing; // null: nothing could be loaded yet
    ZrDb::XrefStatus status = ZrDb::kXrfUnresolved;
    ZrString file;   // where it was found
    ZrString folder; // of the drawing that names it
    bool isChangeTold = false;
};

class References
{
public:
    ReferencedDrawing& of(const ZrDbStub* block) { return m_all[block]; }
    // Instead of the one before. Ids of that one may still be remembered, so its objects go, but its stubs
    // stay.
    void load(const ZrDbStub* block, std::unique_ptr<ZrDbDatabase> drawing, const ZrString& file);

private:
    std::map<const ZrDbStub*, ReferencedDrawing> m_all;
    std::vector<std::unique_ptr<ZrDbDatabase>> m_replaced;
};

const ReferencedDrawing& referenceOf(const ZrDbStub* block);

// The block whose entities a reference to this one shows: the model space of another drawing, or itself.
ZrDbStub* blockShownBy(ZrDbStub* block);

// Layers, linetypes and styles of the loaded drawing become records "name|…" of the host, which stand for
// them from then on.
Zorv::ErrorStatus addDependentRecords(ZrDbDatabase& host, ZrDbDatabase& referenced, const ZrString& name);
// Those of a reference that is no more, or that its drawing has no more.
void eraseDependentRecords(ZrDbDatabase& host, const ZrString& name, const ZrDbIdMapping* kept = nullptr);
void renameDependentRecords(ZrDbDatabase& host, const ZrString& before, const ZrString& now);
template <class Visit> // visit(record), open for writing
void forEachDependentRecord(const ZrDbDatabase& host, const ZrString& reference, const Visit& visit);
bool isDependentOn(const ZrString& record, const ZrString& reference); // "site|walls" on "site"

template <class Visit>
void forEachDependentRecord(const ZrDbDatabase& host, const ZrString& reference, const Visit& visit)
{
    for (const SymbolKind kind : {SymbolKind::Layer, SymbolKind::Linetype, SymbolKind::TextStyle,
                                  SymbolKind::DimStyle, SymbolKind::Block}) {
        const ZrDbObjectPointer<ZrDbSymbolTable> table(host.tableId(kind));
        for (int i = 0; table && i < table->recordCount(); ++i)
            if (const ZrDbObjectPointer<ZrDbSymbolTableRecord> record(table->idAt(i), ZrDb::kForWrite);
                record && isDependentOn(record->getName(), reference))
                visit(*table, *record);
    }
}

} // namespace zr
