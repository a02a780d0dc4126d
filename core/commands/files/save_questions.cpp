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

// 0: it needs no other one.
static unsigned whyToUpdateFormat(const LastSavedFormat& last)
{
    const bool isOld = SaveCpp::isDwgFormat(last.format) && last.format < ZrApDocument::kDrawing;
    // The command line tells it, and closes with the drawing.
    return isOld ? Message::UpdateFormatQuestion : last.lacksObjects ? Message::KeepAllQuestion : 0;
}

ZrSaveDlgAnswer AskToUpdateFormat()
{
    const unsigned why = GetDocGlobals() ? whyToUpdateFormat(GetDocGlobals()->part<LastSavedFormat>()) : 0;
    if (!why || asksOnCommandLine())
        return ZrSaveDlgAnswer::DontSave;
    const ZrString question = ZrString::format(rcCoreMsg(why).c_str(), cGetDocumentNameStr());
    const auto usual = why == Message::KeepAllQuestion ? UiButton::Yes : UiButton::No;
    switch (QnHostMessageBox::simple()->show(question, MessageBoxStyle::YesNoCancel, L"", usual)) {
    case UiButton::Yes:
        GetDocGlobals()->document()->setFormatForSave(ZrApDocument::kDrawing);
        return ZrSaveDlgAnswer::Save;
    case UiButton::No: return ZrSaveDlgAnswer::DontSave;
    default: win_reset(); return ZrSaveDlgAnswer::Cancel;
    }
}
