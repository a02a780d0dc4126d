// Which way a text is edited: in its place, or typed anew at the command line.
#include "application/messages.h"
#include "base/ZrScopeGuard.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbText.h"
#include "documents/DocumentActivity.h"
#include "notices/ZrEdIPEReactor.h"
#include "text/paragraph_questions.h"
#include "texteditor/IPE_Editor.h"
#include "texteditor/message_names.h"
#include "texteditor/texteditor.h"
#include "variables/system_variables.h"

namespace
{
// True while IPEInvokeEditorOn runs. It decides only when no editor object exists, as while a text
// is typed at the command line.
bool isEditing = false;

// A single line, or several until an empty one. Nothing typed: the text stays. False: cancelled.
bool askAnew(const NextTextEdit& wanted, bool hasParagraphs, ZrString& text)
{
    ZrString typed;
    if (!askTextLine(rcCoreMsg(Message::AskTextAnew), typed))
        return false;
    // The program's text replaces whatever was typed, but only after the question was answered: a
    // cancel above still wins.
    if (wanted.macroMode == NextTextEdit::TakesText)
        typed = wanted.text;
    else if (hasParagraphs && !askFurtherParagraphs(typed))
        return false;
    if (!typed.empty())
        text = typed;
    return true;
}

bool typeAnew(ZrDbEntity& entity, const NextTextEdit& wanted, const IPESettings& settings)
{
    // An empty answer falls back on the text of the settings, not on that of the object. If both
    // are empty, nothing is written and the edit counts as not made.
    ZrString text = settings.text;
    const bool hasParagraphs = !ZrDbText::cast(&entity) && !settings.isCell && !settings.isExpression;
    return askAnew(wanted, hasParagraphs, text) && !text.empty() &&
           writeEditedText(entity, text) == Zorv::eOk;
}

// A text that the user gives up is as it was.
int editInPlace(ZrDbEntity& entity, const IPESettings& settings)
{
    IPE_Editor editor(entity, settings);
    // Taken before the user can change anything, for the way back below.
    const TextEditor::State before = editor.state();
    if (editor.perform_edit()) {
        writeEditedText(entity, editor.contents());
        editor.applyToObject();
        const bool isLast = editor.isFinished() || editor.clickedPoint(); // Enter goes on
        // In a followed edit, a click or a finished editor yields lastTextExit, so the caller
        // stops; a plain Enter yields the editor's own exit code.
        return settings.isFollowed && isLast ? lastTextExit : editor.exitCode();
    }
    editor.restore(before);
    return 0;
}

int howItEnded(bool hasParagraphs, bool wasThere)
{
    if (!hasParagraphs)
        return ZrEdIPEManager::kLineWasTyped;
    return wasThere ? ZrEdIPEManager::kParagraphsChanged : ZrEdIPEManager::kNewParagraphs;
}
} // namespace

// The value alone, or nothing at all, is a dimension without a text of its own.
Zorv::ErrorStatus writeEditedText(ZrDbEntity& entity, const ZrString& text)
{
    // Matters for dimensions only: there these three become an empty text. The entity must be a
    // dimension, paragraphs or a single line, as the last cast below isn't checked.
    const bool isValue = text == ZrDbDimension::valueMark || text == L"{<>}" || text == L"{}";
    if (auto* const dimension = ZrDbDimension::cast(&entity))
        return dimension->setDimensionText(isValue ? L"" : text.c_str());
    auto* const paragraphs = ZrDbMText::cast(&entity);
    return paragraphs ? paragraphs->setContents(text) : ZrDbText::cast(&entity)->setTextString(text);
}

NextTextEdit& nextTextEdit()
{
    // Never deleted, so it can still be used while other static objects are being destroyed.
    static auto* const next = new NextTextEdit;
    return *next;
}

bool writesInPlace()
{
    return getSysVarInt(L"IPEMODE") != 0 && activity().userAnswers(); // others have the words with them
}

NewLineEnd writeNewLine(ZrDbText& line, const NewLine& among, ZrGePoint3d& clicked)
{
    IPESettings settings;
    settings.original = among.original;
    // Down is bit 4 and Up is bit 5: a line with both neighbours gets 16 | 32, which is 48.
    settings.neighbours = among.hasPrevious << CellExit::Up | among.hasNext << CellExit::Down;
    IPE_Editor editor(line, settings);
    if (among.caret != NewLine::SelectsAll)
        editor.moveTo(among.caret == NewLine::AtEnd ? editor.length() : 0, false);
    if (!editor.perform_edit())
        return NewLineEnd::Escape;
    writeEditedText(line, editor.contents()); // it showed what its fields say
    // Keys to a neighbour are looked at before a click, and a click before Enter. The clicked
    // point is written only when Click is returned.
    if (editor.exitCode() == CellExit::Up || editor.exitCode() == CellExit::Down)
        return editor.exitCode() == CellExit::Up ? NewLineEnd::Previous : NewLineEnd::Next;
    if (!editor.clickedPoint())
        return editor.isFinished() ? NewLineEnd::Done : NewLineEnd::Enter;
    clicked = *editor.clickedPoint();
    return NewLineEnd::Click;
}

int IPEInvokeEditorOn(ZrDbEntity* entity, const IPESettings* settings)
{
    const bool hasParagraphs = ZrDbMText::cast(entity) || ZrDbDimension::cast(entity);
    const IPE_Editor* const open = IPE_Editor::editor();
    // An open editor decides by itself: once it has ended, another edit may begin although the
    // first call hasn't returned yet.
    const bool isBusy = open ? !open->hasEnded() : isEditing;
    // Returns before the wishes for the next edit are taken, so they wait for one that does begin.
    if ((!hasParagraphs && !ZrDbText::cast(entity)) || isBusy)
        return 0;
    // Puts back the earlier value instead of false, since this call may run inside another one
    // that is still going on.
    const ZrScopeGuard edit([wasEditing = std::exchange(isEditing, true)] { isEditing = wasEditing; });
    // Taken and cleared before anybody is notified, so an edit that starts from a notice can't use
    // them up or get them a second time.
    const NextTextEdit wanted = std::exchange(nextTextEdit(), {});
    ZrEdIPEManager::instance().sendIPEWillStart(entity, false);
    const IPESettings usual, &used = settings ? *settings : usual;
    const bool isTyped = wanted.macroMode == NextTextEdit::TakesText || !writesInPlace();
    const int result = isTyped ? typeAnew(*entity, wanted, used) : editInPlace(*entity, used);
    // Sent after a cancelled edit as well; the last argument is then true.
    ZrEdIPEManager::instance().sendIPEEnded(howItEnded(hasParagraphs, wanted.isExistingText), entity,
                                            !result);
    return result;
}

bool zrEditMTextInteractive(ZrDbMText* text, bool, const IPESettings* settings)
{
    return settings && IPEInvokeEditorOn(text, settings) != 0;
}
