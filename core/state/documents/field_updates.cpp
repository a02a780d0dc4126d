/*
 * Evaluates the fields of a drawing unless its document has updates switched off or is in the
 * middle of undo or redo. The switch is a part of each document's globals.
 */
#include "documents/field_updates.h"

#include "application/ZrDocGlobals.h"
#include "database/ZrDbField.h"
#include "documents/ZrApDocImpDocument.h"
#include "undo/ZrDocUndoController.h"

namespace
{
FieldUpdates* fieldUpdates(const ZrApDocument* document)
{
    ZrDocGlobals* const globals =
        document ? static_cast<const ZrApDocImpDocument*>(document)->globals() : nullptr;
    return globals ? &globals->part<FieldUpdates>() : nullptr;
}
} // namespace

// Without a document there is no switch, and updates count as on.
bool zredIsFieldUpdateEnabled(const ZrApDocument* document)
{
    const FieldUpdates* const updates = fieldUpdates(document);
    return !updates || updates->areOn;
}

// Undo brings texts back as they were. To change them now would leave nothing for REDO.
static bool isUndoing(const ZrApDocument* document)
{
    const ZrDocUndoController* const history =
        document ? static_cast<const ZrApDocImpDocument*>(document)->documentUndoController() : nullptr;
    return history && history->undoOrRedoInProgress();
}

void updateFields(ZrDbDatabase* drawing, int context)
{
    // A drawing that belongs to no document passes both checks below, so its fields are evaluated.
    const ZrApDocument* const document = zrDocManagerPtr() ? zrDocManagerPtr()->document(drawing) : nullptr;
    if (!zredIsFieldUpdateEnabled(document) || isUndoing(document))
        return;
    zrdbEvaluateFields(drawing, context);
}
