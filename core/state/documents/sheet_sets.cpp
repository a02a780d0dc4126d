/*
 * Connects a drawing that has just been opened with the module that keeps sheet sets. The module
 * is handed the drawing together with ssmUICallback, through which it can put a question to the
 * user and get the answer as a number. Layout lookups go to the same module interface.
 */
#include "documents/sheet_sets.h"

#include "application/current_drawing.h"
#include "application/host_hooks.h"
#include "application/service_holders.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "pal/View.h"
#include "ui/QnHostTaskDialog.h"
#include "variables/system_variables.h"

void DwgOpenLocal::checkForSheetSetHint()
{
    if (!curDwg || zredIsInBackgroundMode())
        return;
    const bool locates = getSysVarInt(L"SSLOCATE");
    const ZrDbObjectPointer<ZrDbDictionary> named(curDwg->namedObjectsDictionaryId());
    const bool isInSet = named && named->has(L"ZrSheetSetData");
    // Asked with false first; true follows only for a drawing that holds ZrSheetSetData while
    // SSLOCATE is nonzero.
    IZrSmSupport* support = ZrCoreSheetSetSupport::getSheetSetSupport(false);
    if (!support && isInSet && locates)
        support = ZrCoreSheetSetSupport::getSheetSetSupport(true);
    if (support)
        support->notifyDwgOpenInEditor(curDwg, locates, getSysVarInt(L"SSMAUTOOPEN"), ssmUICallback);
}

int DwgOpenLocal::ssmUICallback(int reason, ZrDbDatabase*, const wchar_t* file)
{
    constexpr int firstAnswer = 1001, secondAnswer = 1002;
    QnHostTaskDialog dialog;
    const QnHostTaskDialogKeyValue set{L"DSTFile", file};
    if (reason != kLostSet || !dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(),
                                                   L"SheetSetManager.LostSetAssociation", &set, 1))
        return 0;
    const int answer = dialog.showDialog({});
    // 1001 gives 1 and 1002 gives 2; any other answer gives 0, the same as a dialog that couldn't
    // be loaded.
    return answer == firstAnswer ? 1 : answer == secondAnswer ? 2 : 0;
}

bool DwgOpenLocal::getLayoutSheetSetName(ZrDbDatabase* drawing, const wchar_t* layout, ZrString& name)
{
    IZrSmSupport* const support = ZrCoreSheetSetSupport::getSheetSetSupport(false);
    return support && support->getLayoutSheetSetName(drawing, layout, name);
}
