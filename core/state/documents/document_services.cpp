/*
 * Answers small questions from a system variable or from the user; the viewer mode is constantly
 * off.
 */
#include "documents/document_services.h"

#include "documents/ZrApDocument.h"
#include "pal/View.h"
#include "ui/QnHostTaskDialog.h"
#include "variables/system_variables.h"

bool isInDrawingViewerMode()
{
    return false;
}

PreviewSaveMode previewGetSaveMode()
{
    return getSysVarInt(L"THUMBSAVE") ? kSavePreview : kNoPreview;
}

// True means that the user wants to choose fonts. It is also the answer if the dialog cannot be
// loaded, while a dialog left unanswered counts as leave, thus false.
bool smioAskUserToUpdateFonts(int missing)
{
    constexpr int choose = 1001, leave = 1002;
    QnHostTaskDialog dialog;
    const ZrString count = ZrString::format(L"%d", missing);
    const QnHostTaskDialogKeyValue value{L"NumberOfMissing", count};
    if (!dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"Zorv.UnresolvedFontFiles", &value, 1))
        return true;
    dialog.setUnanswered(leave);
    return dialog.showDialog({}) == choose;
}
