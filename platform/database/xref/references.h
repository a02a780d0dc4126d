// What a drawing has loaded of those that it refers to.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <vector>

#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbIdMapping.h"

namespace zr
{

struct ReferencedDrawing {
    std::unique_ptr<ZrDbDatabase> drawing; // null: nothing could be loaded yet
    ZrDb::XrefStatus status = ZrDb::kXrfUnresolved;
    ZrString path;   // as the block named it when it was loaded
    ZrString file;   // where it was found
    ZrString folder; // of the drawing that names it
    bool isChangeTold = false;
    bool isReplaced = false; // another drawing is there than before: handles are those of other objects
};

class References
{
public:
    ReferencedDrawing& of(const ZrDbStub* block) { return m_all[block]; }
    // Instead of the one before. Ids of that one may still be remembered, so its objects go, but its stubs
    // stay.
    void load(const ZrDbStub* block, std::unique_ptr<ZrDbDatabase> drawing, const ZrString& path,
              const ZrString& file);
    const std::map<const ZrDbStub*, ReferencedDrawing>& all() const { return m_all; }

    // Which save of its file each reference shows, by the handle of its block: dates of files don't tell, as
    // partners' files keep theirs, and clocks differ. Those that aren't loaded showed it last.
    std::map<std::uint64_t, ZrString> shownSaves() const;
    bool showsOtherSave(const ZrDbStub* block, const ZrDbDatabase& shown) const; // than when it was written
    void setSavesInFile(std::map<std::uint64_t, ZrString> saves) { m_savesInFile = std::move(saves); }
    // Which drawing each has shown last, by the same handles.
    std::map<std::uint64_t, ZrString> shownDrawings;

private:
    std::map<const ZrDbStub*, ReferencedDrawing> m_all;
    std::vector<std::unique_ptr<ZrDbDatabase>> m_replaced;
    std::map<std::uint64_t, ZrString> m_savesInFile;
};

ZrString folderOfDrawing(const ZrDbObject& object); // empty: it is in none, or that has no file

// Where a path that doesn't begin at the root leads from the drawing's folder, in full. Empty: nowhere.
ZrString fileBeside(const ZrDbDatabase& drawing, const ZrString& path);
ZrString fileIn(const ZrString& folder, const ZrString& path);
ZrString placeIn(const ZrString& folder, const ZrString& path); // also if no file is there
// Whether the path starts at the drawing's folder. A name alone is looked for beside the drawing, wherever
// that is.
bool startsAtDrawing(const ZrString& path);
// Leads from `now` where it led from the folder `before`.
ZrString pathFrom(const ZrString& now, const ZrString& before, const ZrString& path);
// A path that starts at that folder. What undo keeps may come back after the drawing was saved elsewhere, so
// the folder of then is kept with it. Empty: it starts at another drawing.
void writePath(ZrDbDwgFiler& filer, const ZrString& path, const ZrString& folder);
ZrString readPath(ZrDbDwgFiler& filer, const ZrString& folderNow);
// Tells the editor, if the path by which a reference or picture had its file began there.
void tellIfMoved(const ZrDbDatabase& from, const ZrString& path, ZrDbObjectId reference);

const ReferencedDrawing& referenceOf(const ZrDbStub* block);
ZrString fileShownBy(const ZrDbBlockTableRecord& reference); // also before it is loaded; empty: none is there
// A reference of another drawing, as it will be found from here, and one of this drawing.
bool showSameFile(const ZrDbBlockTableRecord& theirs, const ZrDbBlockTableRecord& ours);

// The block whose entities a reference to this one shows: the model space of another drawing, or itself.
ZrDbStub* blockShownBy(ZrDbStub* block);

// Layers, linetypes and styles of the loaded drawing become records "name|…" of the host, which stand for
// them from then on.
Zorv::ErrorStatus addDependentRecords(ZrDbDatabase& host, ZrDbDatabase& referenced, const ZrString& name);
// Layers that have just come from a reference within others look as these show them, if they keep such looks.
void lookAsInOuterDrawings(ZrDbObjectId reference, const ZrDbIdMapping& loaded);
// One that others name has become the drawing's own, or is so no more. Where layers follow their files, its
// layers do so at once: they would change without a word when it is loaded again.
void lookAsAfterLoading(ZrDbObjectId reference);
// Its records, each with the one that stands for it in the host: visit(record, standIn).
void forEachStandIn(const ZrDbDatabase& referenced,
                    const std::function<void(ZrDbStub& record, ZrDbStub& standIn)>& visit);
void forgetStandIn(ZrDbStub& record, const ZrDbDatabase& referenced);
// Those of a reference that is no more, or that its drawing has no more.
void eraseDependentRecords(ZrDbDatabase& host, const ZrString& name, const ZrDbIdMapping* kept = nullptr);
void renameDependentRecords(ZrDbDatabase& host, const ZrString& before, const ZrString& now);
// Objects, layers, linetypes and styles of the host refer to these in place of those that were merged into
// them.
void useInDrawing(ZrDbDatabase& host, const ZrDbIdMapping& replaced);
template <class Visit> // visit(record), open for writing
void forEachDependentRecord(const ZrDbDatabase& host, const ZrString& reference, const Visit& visit);
bool isDependentOn(const ZrString& record, const ZrString& reference);  // "site|walls" on "site"
ZrString boundName(const ZrDbSymbolTable& table, const ZrString& name); // "site$0$walls" for "site|walls"
void giveOwnName(const ZrDbSymbolTable& table, ZrDbSymbolTableRecord& record);

// Undo and redo change blocks and records, but no drawing that is loaded: those that a block names no more
// are loaded again, and what stands for their symbols is found anew.
void followUndo(const std::vector<ZrDbImpDatabase*>& drawings);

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
