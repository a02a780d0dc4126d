#include "documents/field_updates.h"

#include "application/ZrDocGlobals.h"
#include "database/ZrDbField.h"
#include "documents/ZrApDocImpDocument.h"

namespace
{
struct FieldUpdates {
    bool areOn = true;
};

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

void zredSetFieldUpdateEnabled(ZrApDocument* document, bool enabled)
{
    if (FieldUpdates* const updates = fieldUpdates(document))
        updates->areOn = enabled;
}

void updateFields(ZrDbDatabase* drawing, int context)
{
    if (zredIsFieldUpdateEnabled(zrDocManagerPtr() ? zrDocManagerPtr()->document(drawing) : nullptr))
        zrdbEvaluateFields(drawing, context);
}
