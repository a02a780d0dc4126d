/*
 * Follows the selection in a document, makes a hatch fill what the selected objects bound, and
 * tells whether there is anything to hatch. The state is one HatchedSelection in the globals of a
 * document; its watcher calls back with the selected objects, and the presence of a watcher tells
 * that the preview has begun.
 */
#include "modules/hatches/hatch_preview.h"

#include <memory>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/ZrDbHatch.h"
#include "documents/ZrApDocImpDocument.h"
#include "hatch/hatch_maker.h"
#include "hatch/HatchRun.h"
#include "hatch/SelectionWatcher.h"

namespace
{
struct HatchedSelection {
    ZrDbObjectId hatch;
    ZrDbObjectIdArray objects;
    std::unique_ptr<SelectionWatcher> watcher; // null: nobody wants it
};

HatchedSelection* selectionIn(const ZrApDocument* document)
{
    const auto* const known = ZrApDocImpDocument::cast(document);
    return known && known->globals() ? &known->globals()->part<HatchedSelection>() : nullptr;
}
} // namespace

bool zredPreviewHachSelectionStart(ZrApDocument* document, ZrDbObjectId hatch)
{
    HatchedSelection* const selection = selectionIn(document);
    // The class must be that of a hatch itself; a derived one is refused as well.
    if (!selection || hatch.isErased() || hatch.objectClass() != ZrDbHatch::desc())
        return false;
    // The hatch is set before the watcher exists, as the callback reads it from here. A second
    // start replaces the watcher of the first.
    selection->hatch = hatch;
    selection->objects = {};
    selection->watcher = std::make_unique<SelectionWatcher>(document, selection->hatch,
                                                            [selection](const ZrDbObjectIdArray& objects) {
                                                                selection->objects = objects;
                                                                boundBy(selection->hatch, objects, true);
                                                            });
    return true;
}

bool zredPreviewHachSelectionStop(ZrApDocument* document)
{
    HatchedSelection* const selection = selectionIn(document);
    // The entry is emptied first, and the old watcher is destroyed only at the end of this
    // statement, when nothing of the old selection is left in it.
    return selection && std::exchange(*selection, {}).watcher;
}

const ZrDbObjectIdArray* zredPreviewHachSelectionSet(const ZrApDocument* document)
{
    const HatchedSelection* const selection = selectionIn(document);
    // Points at the live list, which later selections change. Begun but with nothing chosen gives
    // an empty list, not null.
    return selection && selection->watcher ? &selection->objects : nullptr;
}

bool zredHatchLoopsHaveBeenSelected()
{
    const HatchRun* const run = HatchRun::current();
    const ZrDocGlobals* const globals = GetDocGlobals();
    const ZrDbObjectIdArray* const selected =
        globals ? zredPreviewHachSelectionSet(globals->document()) : nullptr;
    return (run && !run->isEmpty()) || (selected && !selected->isEmpty());
}

bool zredHatchBoundariesSetHaveBeenSelected()
{
    const HatchRun* const run = HatchRun::current();
    return run && !run->choice.among.isEmpty();
}
