#include "documents/field_updates.h"

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/ZrDbField.h"
#include "documents/ZrApDocImpDocument.h"
#include "notices/following.h"
#include "undo/ZrDocUndoController.h"
#include "variables/asymb.h"

namespace
{
FieldUpdates* fieldUpdates(const ZrApDocument* document)
{
    ZrDocGlobals* const globals =
        document ? static_cast<const ZrApDocImpDocument*>(document)->globals() : nullptr;
    return globals ? &globals->part<FieldUpdates>() : nullptr;
}
} // namespace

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
    const ZrApDocument* const document = zrDocManagerPtr() ? zrDocManagerPtr()->document(drawing) : nullptr;
    if (!zredIsFieldUpdateEnabled(document) || isUndoing(document))
        return;
    if (FieldUpdates* const updates = fieldUpdates(document); updates && context == FieldContext::Regenerate)
        updates->areOlder = false;
    zrdbEvaluateFields(drawing, context);
}

static void noteOlder(const ZrApDocument* document)
{
    if (FieldUpdates* const updates = fieldUpdates(document); updates && !isUndoing(document))
        updates->areOlder = true;
}

// Those without a format write numbers as the drawing does.
static void noteOtherUnits()
{
    noteOlder(zrDocManagerPtr() ? zrDocManagerPtr()->curDocument() : nullptr);
}

void noteNewName(const ZrDbDatabase* drawing)
{
    noteOlder(zrDocManagerPtr() ? zrDocManagerPtr()->document(drawing) : nullptr);
}

[[maybe_unused]] static const bool followUnits =
    whenVariableChanges(L"LUNITS", noteOtherUnits) && whenVariableChanges(L"LUPREC", noteOtherUnits) &&
    whenVariableChanges(L"AUNITS", noteOtherUnits) && whenVariableChanges(L"AUPREC", noteOtherUnits) &&
    whenVariableChanges(L"ANGBASE", noteOtherUnits) && whenVariableChanges(L"ANGDIR", noteOtherUnits) &&
    changesRest.follow([](const RestOfChanges&) {
        ZrDocGlobals* const globals = GetDocGlobals();
        if (curDwg && globals && globals->part<FieldUpdates>().areOlder)
            updateFields(curDwg, FieldContext::Regenerate);
    });
