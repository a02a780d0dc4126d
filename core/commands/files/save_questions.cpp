#include "files/save_questions.h"

#include "application/host_hooks.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "documents/document_services.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocImpDocument.h"
#include "files/message_names.h"
#include "files/save_formats.h"
#include "notices/ZrEditorImp.h"
#include "questions/questions.h"
#include "requests/host_dialogs.h"
#include "settings/program_folders.h"
#include "ui/QnHostMessageBox.h"
#include "undo/ZrDocUndoController.h"
#include "variables/system_variables.h"

namespace
{
constexpr int windowChanges = 32;
constexpr short allOthers = 223;

// Whoever drives the program answers on the command line; so does a user who asked for it.
bool asksOnCommandLine()
{
    return GetDocGlobals()->programInput() != 0 || activity().scriptAnswers ||
           !ZrApHostDialogSaveModifiedDrawing::instance()->isAvailable();
}

// The question is whether to give the changes up, so that a plain Enter keeps them. QUIT asks about one
// drawing after the other.
ZrSaveDlgAnswer askOnCommandLine()
{
    const Answer answer = askYesNo({Message::DiscardChangesQuestion, getSysVarString(L"DWGNAME")}, false);
    if (answer.isCancelled()) {
        win_reset();
        return ZrSaveDlgAnswer::Cancel;
    }
    return answer.is(L"Yes") ? ZrSaveDlgAnswer::DontSave : ZrSaveDlgAnswer::Save;
}

ZrSaveDlgAnswer askHost()
{
    const ZrSaveDlgAnswer answer = SaveModifiedDrawingDialog(cGetDocumentNameStr());
    if (answer == ZrSaveDlgAnswer::Cancel)
        win_reset();
    return answer;
}
} // namespace

bool zredIsDocModified(short mask)
{
    const ZrDocUndoController* undo = curDocUndoController();
    return undo && (undo->dbMod() & ~zredGetDbModIgnoreMask() & mask & ~windowChanges);
}

ZrSaveDlgAnswer AskToSaveChg(bool force)
{
    if (!GetDocGlobals())
        return ZrSaveDlgAnswer::DontSave;
    ZrSaveDlgAnswer answer = ZrSaveDlgAnswer::Nothing;
    if (zredIsDocModified(allOthers) || force)
        answer = asksOnCommandLine() ? askOnCommandLine() : askHost();
    if (const ZrEditorImp* editor = ZrEditorImp::zrEditorObj())
        answer = editor->sendPreDocClose(answer);
    return answer == ZrSaveDlgAnswer::Nothing ? ZrSaveDlgAnswer::DontSave : answer;
}

ZrSaveDlgAnswer SaveModifiedDrawingDialog(const wchar_t* name)
{
    const ZrString shown = name && *name ? ZrString(name) : rcCoreMsg(Message::UntitledDrawing);
    ZrApSaveModifiedDrawingDialogParams parameters(
        ZrString::format(rcCoreMsg(Message::SaveChangesQuestion).c_str(), shown));
    ZrApHostDialogSaveModifiedDrawing::instance()->showDialog(&parameters);
    switch (parameters.returnCode()) {
    case ZrApHostDialogParams::kYes: return ZrSaveDlgAnswer::Save;
    case ZrApHostDialogParams::kNo: return ZrSaveDlgAnswer::DontSave;
    default: return ZrSaveDlgAnswer::Cancel;
    }
}

ZrSaveDlgAnswer AskToUpdateFormat()
{
    const ZrApDocument::SaveFormat format =
        GetDocGlobals() ? GetDocGlobals()->part<LastSavedFormat>().format : ZrApDocument::kNoFormat;
    if (!SaveCpp::isDwgFormat(format) || format >= ZrApDocument::kDrawing || asksOnCommandLine())
        return ZrSaveDlgAnswer::DontSave;
    const ZrString question =
        ZrString::format(rcCoreMsg(Message::UpdateFormatQuestion).c_str(), cGetDocumentNameStr());
    switch (QnHostMessageBox::simple()->show(question, MessageBoxStyle::YesNoCancel, L"", UiButton::No)) {
    case UiButton::Yes:
        GetDocGlobals()->document()->setFormatForSave(ZrApDocument::kDrawing);
        return ZrSaveDlgAnswer::Save;
    case UiButton::No: return ZrSaveDlgAnswer::DontSave;
    default: win_reset(); return ZrSaveDlgAnswer::Cancel;
    }
}
