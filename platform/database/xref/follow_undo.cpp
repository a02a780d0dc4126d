#include "database/external_references.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/xref/loader.h"
#include "runtime/file_names.h"

namespace zr
{
namespace
{

// Records that other steps made, renamed or merged may be gone, or back.
bool standInsHold(const ReferencedDrawing& reference, const ZrString& name)
{
    bool hold = true;
    forEachStandIn(*reference.drawing, [&](ZrDbStub& record, ZrDbStub& standIn) {
        const auto* const original = ZrDbSymbolTableRecord::cast(record.objectInMemory());
        const ZrDbObjectPointer<ZrDbSymbolTable> table(standIn.owner);
        ZrDbObjectId usual;
        if (original && table)
            table->getAt(name + L"|" + original->getName(), usual);
        hold &= !standIn.isErased() && (usual.isNull() || usual == ZrDbObjectId(&standIn));
    });
    return hold;
}

void findStandIns(ZrDbDatabase& host, ZrDbDatabase& referenced, const ZrString& name)
{
    // Forwarding ends first, so that the copying starts from records owned by their own tables.
    forEachStandIn(referenced, [&](ZrDbStub& record, ZrDbStub&) { forgetStandIn(record, referenced); });
    addDependentRecords(host, referenced, name);
}

void followUndo(ZrDbDatabase& host)
{
    const References& references = host.imp()->references();
    if (references.all().empty())
        return;
    ReferenceLoader loader(host);
    bool isChanged = false;
    host.disableUndoRecording(true);
    for (const ZrDbObjectId id : referenceBlocks(host)) {
        ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
        const ReferencedDrawing& reference = referenceOf(id);
        if (!block->xrefDatabase() || loader.wasAskedFor(id))
            continue;
        const ZrString name = block->getName(), path = block->pathName(),
                       folder = block->isNestedReference() ? reference.folder : folderOf(host.getFilename());
        block.close();
        // The file is searched for only if the path differs; another path to the same file needs
        // no loading.
        const bool isOther =
            path != reference.path && zrdbFindXrefFile(path, folder, &host) != reference.file;
        if (!isOther && standInsHold(reference, name))
            continue;
        isChanged = true;
        if (isOther)
            loader.load(id);
        else
            findStandIns(host, *reference.drawing, name);
    }
    host.disableUndoRecording(false);
    if (isChanged)
        zrdbRegenXrefs(&host);
}

} // namespace

void followUndo(const std::vector<ZrDbImpDatabase*>& drawings)
{
    for (ZrDbImpDatabase* const drawing : drawings)
        followUndo(*drawing->database());
}

} // namespace zr
