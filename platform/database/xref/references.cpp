#include "database/xref/references.h"

#include "database/clone/layer_looks.h"
#include "database/drawing_files.h"
#include "database/external_references.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "runtime/utf8.h"

namespace zr
{

void References::load(const ZrDbStub* block, std::unique_ptr<ZrDbDatabase> drawing, const ZrString& path,
                      const ZrString& file)
{
    ReferencedDrawing& reference = m_all[block];
    if (reference.drawing) {
        reference.drawing->imp()->deleteObjects();
        m_replaced.push_back(std::move(reference.drawing));
    }
    reference.drawing = std::move(drawing);
    reference.status = ZrDb::kXrfResolved;
    reference.path = path;
    reference.file = file;
    reference.isChangeTold = false;
    reference.isWholeKnown = false;
}

// By what it holds, as exchange files don't say which save they are.
static ZrString saveOf(const ZrDbDatabase& shown)
{
    return fromUtf8(zrdbContentsAsRead(&shown));
}

bool References::showsOtherSave(const ZrDbStub* block, const ZrDbDatabase& shown) const
{
    const auto before = m_savesInFile.find(block->handle);
    return before != m_savesInFile.end() && before->second != saveOf(shown);
}

std::map<std::uint64_t, ZrString> References::shownSaves() const
{
    std::map<std::uint64_t, ZrString> saves = m_savesInFile;
    for (const auto& [block, shown] : m_all)
        if (shown.drawing)
            saves[block->handle] = saveOf(*shown.drawing);
    return saves;
}

static void noteLayersSetHere(const ReferencedDrawing& shown, std::set<std::uint64_t>& layers)
{
    const auto note = [&](const ZrDbStub& record, ZrDbStub& standIn) {
        const auto* const inFile = ZrDbLayerTableRecord::cast(record.objectInMemory());
        const auto* const here = ZrDbLayerTableRecord::cast(standIn.slowObject());
        if (inFile && here && lookSame(*inFile, *here))
            layers.erase(standIn.handle);
        else if (inFile && here)
            layers.insert(standIn.handle);
    };
    if (shown.drawing)
        forEachStandIn(*shown.drawing, note);
}

std::set<std::uint64_t> References::layersSetHere() const
{
    std::set<std::uint64_t> layers = m_layersSetHere;
    for (const auto& [block, shown] : m_all)
        noteLayersSetHere(shown, layers);
    return layers;
}

void References::keepLayersSetHere(const ZrDbStub* block)
{
    noteLayersSetHere(m_all[block], m_layersSetHere);
}

bool References::isSetHere(const ZrDbSymbolTableRecord& layer) const
{
    return m_layersSetHere.contains(static_cast<ZrDbStub*>(layer.objectId())->handle);
}

const ReferencedDrawing& referenceOf(const ZrDbStub* block)
{
    static const ReferencedDrawing none;
    return block ? block->database()->references().of(block) : none;
}

ZrDbStub* blockShownBy(ZrDbStub* block)
{
    const auto* const record = block ? ZrDbBlockTableRecord::cast(block->slowObject()) : nullptr;
    if (!record || !record->isFromExternalReference())
        return block;
    const ZrDbDatabase* const drawing = record->xrefDatabase();
    return drawing ? static_cast<ZrDbStub*>(drawing->modelSpaceId()) : nullptr;
}

} // namespace zr

bool zrdbShowsOtherSave(ZrDbObjectId block, const ZrDbDatabase* shown)
{
    const ZrDbStub* const stub = block;
    return stub->database()->references().showsOtherSave(stub, *shown);
}
