/*
 * Keeps, for each reference block, the drawing it shows and where that came from, and tells
 * whether this is still what was shown before. Blocks are looked up by their stub, while what is
 * remembered of earlier drawings goes by handle. The free functions reach the same store through
 * the block's database.
 */
#include "database/xref/references.h"

#include "database/drawing_files.h"
#include "database/external_references.h"
#include "database/ZrDbImpDatabase.h"
#include "runtime/utf8.h"

namespace zr
{

void References::load(const ZrDbStub* block, std::unique_ptr<ZrDbDatabase> drawing, const ZrString& path,
                      const ZrString& file)
{
    ReferencedDrawing& reference = m_all[block];
    if (reference.drawing) {
        // The old drawing loses its objects but is itself kept in m_replaced, so it isn't
        // destroyed by the swap.
        reference.drawing->imp()->deleteObjects();
        m_replaced.push_back(std::move(reference.drawing));
    }
    // Has to be worked out before the new file name overwrites the old one.
    const bool isOtherFile = !reference.file.empty() && reference.file != file;
    reference.drawing = std::move(drawing);
    reference.status = ZrDb::kXrfResolved;
    reference.path = path;
    reference.file = file;
    reference.isChangeTold = false;
    const ZrString origin = zrdbOriginOfFile(*reference.drawing);
    ZrString& before = shownDrawings[block->handle];
    // A first load with a known origin is no replacement. Another file, an unknown origin or one
    // that differs from the last is.
    reference.isReplaced = isOtherFile || origin.empty() || (!before.empty() && before != origin);
    before = origin;
}

// By what it holds, as exchange files don't say which save they are.
static ZrString saveOf(const ZrDbDatabase& shown)
{
    return fromUtf8(zrdbContentsAsRead(&shown));
}

bool References::showsOtherSave(const ZrDbStub* block, const ZrDbDatabase& shown) const
{
    const auto before = m_savesInFile.find(block->handle);
    // A block that the file has no save for counts as unchanged.
    return before != m_savesInFile.end() && before->second != saveOf(shown);
}

std::map<std::uint64_t, ZrString> References::shownSaves() const
{
    // Starts from what the file held, so that blocks which aren't loaded now keep their entry.
    std::map<std::uint64_t, ZrString> saves = m_savesInFile;
    for (const auto& [block, shown] : m_all)
        if (shown.drawing)
            saves[block->handle] = saveOf(*shown.drawing);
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
    // A reference leads to the model space of its drawing, or to null while none is loaded; any
    // other block stands for itself.
    return drawing ? static_cast<ZrDbStub*>(drawing->modelSpaceId()) : nullptr;
}

} // namespace zr

bool zrdbShowsOtherSave(ZrDbObjectId block, const ZrDbDatabase* shown)
{
    const ZrDbStub* const stub = block;
    return stub->database()->references().showsOtherSave(stub, *shown);
}
