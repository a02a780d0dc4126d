// Who sets the size of points hears which ones in blocks keep another one.
#include "application/current_drawing.h"
#include "application/say.h"
#include "blocks/message_names.h"
#include "database/blocks/marks_in_blocks.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "variables/asymb.h"

namespace
{
// Goes through the block table until one block has points of another size, and reports that one
// alone. The first reference speaks for its block; a size of 1 means there is nothing to tell.
void tellOfOldPoints(const ZrDbDatabase& drawing)
{
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(drawing.tableId(SymbolKind::Block));
    for (ZrDbSymbolTableIterator each(blocks, true); !each.done(); each.step()) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(each.getRecordId());
        ZrDbObjectIdArray references;
        // Blocks without references are passed over, since first() below needs a list that isn't
        // empty.
        if (!block || block->getBlockReferenceIds(references) != Zorv::eOk || references.isEmpty())
            continue;
        const ZrDbObjectPointer<ZrDbBlockReference> first(references.first());
        if (const double size = first ? zr::enlargedInOldBlock(*first) : 1; size != 1)
            return sayLoss(Message::OldPointsKeepTheirSize, block->getName(), size);
    }
}

// The constant exists for its initialiser, which registers the handler during static
// initialisation. Sizes of 0 or less are not looked into.
[[maybe_unused]] const bool tellsOfOldPoints = whenVariableIsSet(L"PDSIZE", [](const SysvarValue& size) {
    if (size.real > 0)
        tellOfOldPoints(*curDwg);
});
} // namespace
