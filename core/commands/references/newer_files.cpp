#include "references/newer_files.h"

#include "database/base/changes.h"
#include "database/blocks/block_contents.h"
#include "database/external_references.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "references/watch_data.h"

bool followNewerReferences(const ZrDbDatabase& drawing)
{
    ZrDbDate saved, changed;
    std::uint64_t size = 0;
    if (ZrEdXrefPollingData::checkTimeStampAndSize(drawing.getFilename(), saved, size) != Zorv::eOk)
        return false;
    bool areThere = false;
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(drawing.tableId(SymbolKind::Block));
    for (int i = 0; blocks && i < blocks->recordCount(); ++i) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(blocks->idAt(i));
        const ZrDbDatabase* const shown =
            block && block->isFromExternalReference() ? block->xrefDatabase() : nullptr;
        if (shown &&
            ZrEdXrefPollingData::checkTimeStampAndSize(zrdbOriginalXrefFullPathFor(shown), changed, size) ==
                Zorv::eOk &&
            changed > saved) {
            areThere = true;
            for (const ZrDbObjectId each :
                 zr::referencesTo({static_cast<ZrDbStub*>(block->objectId())}, false))
                zr::tellFollowers(each);
        }
    }
    return areThere;
}
