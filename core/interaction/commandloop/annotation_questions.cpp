// What users are asked before annotations come to a drawing.
#include "application/current_drawing.h"
#include "commandline/script_stack.h"
#include "commandloop/CCmdThroat.h"
#include "commandloop/editing_services.h"
#include "database/annotative_objects.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "hostui/picker_dialogs.h"
#include "variables/system_variables.h"

static bool isScriptActive()
{
    const CCmdThroat* const throat = GetActiveCmdThroat();
    return throat && throat->scriptControl()->isScriptActive();
}

void zredInvokeAnnoSelectScaleDlg()
{
    if (isScriptActive() || getSysVarInt(L"TILEMODE", 1) == 0 || getSysVarReal(L"CANNOSCALEVALUE") != 1.0 ||
        getSysVarInt(L"BLOCKEDITOR", 0) != 0)
        return;
    ZrApAnnoSelectScaleDialogParams question;
    if (ZrApHostDialogAnnoSelectScale::instance()->showDialog(&question) == 0 && question.showDialog())
        setSysVarString(L"CANNOSCALE", question.newScale());
}

int zredInvokeAnnoScaleConfirmDlg()
{
    static bool isConfirmed = false;
    if (isConfirmed || isScriptActive() || getSysVarInt(L"ANNOALLVISIBLE") != 0 ||
        getSysVarInt(L"ANNOAUTOSCALE", 1) != 0 || !curDwg || !zrdbHasAnnotativeEntities(curDwg) ||
        !HasObjectWithoutCurScale(curDwg))
        return 1;
    ZrApHostDialogParams question;
    isConfirmed = askInDialog<ZrApHostDialogAnnoConfirm>(question);
    return 1;
}

bool HasObjectWithoutCurScale(const ZrDbDatabase* drawing)
{
    const std::unique_ptr<ZrDbAnnotationScale> scale = drawing ? drawing->cannoscale() : nullptr;
    if (!scale)
        return false;
    ZrDbObjectIdArray entities;
    zrdbGetAnnotativeEntities(drawing, entities);
    for (const ZrDbObjectId id : entities) {
        const ZrDbObjectPointer<ZrDbObject> object(id);
        const ZrDbAnnotativeObjectPE* const kind = ZrDbAnnotativeObjectPE::of(object);
        const ZrDbObjectContextPE* const contexts = ZrDbObjectContextPE::getObjectContextPE(object);
        if (kind && kind->annotative(object) && contexts && !contexts->hasContext(object, *scale))
            return true;
    }
    return false;
}
