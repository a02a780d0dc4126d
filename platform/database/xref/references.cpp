#include "database/xref/references.h"

#include "database/external_references.h"
#include "database/ZrDbImpDatabase.h"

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

std::map<std::uint64_t, ZrString> References::shownSaves() const
{
    std::map<std::uint64_t, ZrString> saves = m_savesInFile;
    for (const auto& [block, shown] : m_all)
        if (shown.drawing)
            saves[block->handle] = shown.drawing->getVersionGuid();
    return saves;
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
    const std::map<std::uint64_t, ZrString>& before = stub->database()->references().savesInFile();
    const auto found = before.find(stub->handle);
    return found != before.end() && found->second != shown->getVersionGuid();
}
