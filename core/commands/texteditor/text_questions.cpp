/*
 * Asks at the command line for the properties of a text under edit and hands the answers to its
 * editor. Measures are offered in the unit in which the user thinks and converted back where the
 * editor keeps another one. Those of letters go through askMeasure to a setter; those of the whole
 * text are changed in a copy of the editor's Sheet, which change() takes or refuses as one.
 * Indents, columns and the mask take several questions, and nothing of them reaches the editor
 * before the last is answered, so a cancel on the way leaves the text as it is.
 */
#include "texteditor/text_questions.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/say.h"
#include "database/text_files.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrFontDescription.h"
#include "hostui/file_requests.h"
#include "hostui/picker_dialogs.h"
#include "pal/FileSystem.h"
#include "questions/questions.h"
#include "spellcheck/spell_dialog.h"
#include "spellcheck/ZrImpSpeller.h"
#include "text/paragraph_questions.h"
#include "texteditor/IPE_Editor.h"
#include "texteditor/message_names.h"
#include "texteditor/text_settings.h"
#include "variables/system_variables.h"

// Heights are divided by this before they are shown and multiplied by it when they come back.
// While the edit leaves the annotative state alone, the object's own factor holds; else the factor
// follows from the state that the editor has now.
double unitOfHeights(const IPE_Editor& editor)
{
    if (!editor.changesAnnotative())
        return editor.entity().imp()->annotationFactor();
    const double scale = editor.annotative() ? getSysVarReal(L"CANNOSCALEVALUE") : 1; // which it will have
    // A scale of 0.02 gives 50, so a typed height of 2.5 is kept as 125. Zero or less would give
    // no usable factor, and 1 leaves heights unconverted.
    return scale > 0 ? 1 / scale : 1;
}

namespace
{
using SetMeasure = bool (TextEditor::*)(double value);

// Letters may differ: what the first one has is offered, and counts only when it is typed.
void askMeasure(IPE_Editor& editor, unsigned question, double now, SetMeasure set, double unit = 1)
{
    // With a unit of 50, a height of 125 is offered as 2.5.
    double value = now / unit;
    // The setter runs only for a given value, so Enter can't level out letters that differ. The
    // beep tells that the setter refused.
    if (askNumber({question, value}, value).isGiven() && !(editor.*set)(value * unit))
        beep();
}

// False: cancelled.
bool askLength(unsigned question, double& length)
{
    // Enter alone isn't a cancel: the length stays and the caller goes on to its next question.
    return !askDistance({question, length}, length, {.notNegative = true}).isCancelled();
}

// Unlike askLength, this stops at Enter too, so the sheet is sent only when a value was given.
void askSheet(IPE_Editor& editor, unsigned question, double TextEditor::Sheet::*measure, double unit = 1)
{
    TextEditor::Sheet sheet = editor.state().sheet;
    double value = sheet.*measure / unit;
    if (!askDistance({question, value}, value, {.notNegative = true}).isGiven())
        return;
    // Only this member of the copy differs; the rest of the sheet goes back as it was read.
    sheet.*measure = value * unit;
    if (!editor.change(sheet))
        beep();
}
} // namespace

void askLetterHeight(IPE_Editor& editor)
{
    askMeasure(editor, Message::AskLetterHeight, editor.look().height, &TextEditor::set_height,
               unitOfHeights(editor));
    // Read back from the editor, not taken from the answer: the list gets the height that the
    // letters have in the end, also when nothing was typed or the setter refused.
    keepUsedHeight(editor.look().height / unitOfHeights(editor));
}
void askLetterWidth(IPE_Editor& editor)
{
    askMeasure(editor, Message::AskLetterWidth, editor.look().widthFactor, &TextEditor::set_width_scale);
}
void askLetterLean(IPE_Editor& editor)
{
    // The look holds the lean in radians while the setter is given degrees, so only the offered
    // value is converted and the unit stays 1. A lean of 0.2618 is offered as 15.
    constexpr double degrees = 180 / std::numbers::pi;
    askMeasure(editor, Message::AskLetterLean, editor.look().obliquing * degrees,
               &TextEditor::set_oblique_angle);
}
void askLetterTracking(IPE_Editor& editor)
{
    askMeasure(editor, Message::AskLetterTracking, editor.look().tracking, &TextEditor::set_tracking_factor);
}

void askLetterFont(IPE_Editor& editor)
{
    // Stays empty when the user only presses Enter, and the font is then left alone. The prompt
    // shows the present name but doesn't fill it in.
    ZrString name;
    if (askTextLine(ZrString::format(rcCoreMsg(Message::AskLetterFont), editor.look().fonts->name), name) &&
        !name.empty() && !editor.set_font(name))
        beep();
}

void askLetterColour(IPE_Editor& editor)
{
    const ZrCmEntityColor now = editor.look().color;
    // Letters without a colour of their own are offered that of the whole object.
    ZrCmColor colour = now.isNone() ? ZrCmColor(editor.entity().color()) : ZrCmColor(now);
    bool isChosen = false;
    // The dialog needs the host's support; without it the same question is asked at the command
    // line.
    if (ZrApHostDialogTrueColor::instance()->isAvailable()) {
        isChosen = zredSetColorDialogTrueColor(colour, true, ZrCmColor::fromIndex(ZrCm::indexForeground),
                                               ZrCm::kAllTabs);
    } else {
        isChosen = askColour(Message::AskLetterColour, colour).isGiven();
    }
    if (isChosen)
        editor.set_color(colour.entityColor());
}

void askIndents(IPE_Editor& editor)
{
    const double height = editor.state().sheet.height;
    const zr::ParagraphForm now = editor.paragraph();
    // Indents are kept as multiples of the sheet's height, and the first line's is counted from
    // the left indent. With height 2.5, left 4 and first -2, the user is offered 5 for the first
    // line and 10 for the others.
    double first = (now.leftIndent + now.firstIndent) * height, others = now.leftIndent * height,
           right = now.rightIndent * height;
    if (askLength(Message::AskFirstIndent, first) && askLength(Message::AskLeftIndent, others) &&
        askLength(Message::AskRightIndent, right))
        editor.changeParagraphs([&](zr::ParagraphForm& form) {
            form.leftIndent = others / height;
            // The way back: (5 - 10) / 2.5 is -2 again. It needs both answers, since the first
            // line is asked from the edge but kept relative to the others.
            form.firstIndent = (first - others) / height;
            form.rightIndent = right / height;
        });
}

void askSheetHeight(IPE_Editor& editor)
{
    // Only the height depends on the annotation scale here; width and spacing are asked as they
    // are kept.
    askSheet(editor, Message::AskSheetHeight, &TextEditor::Sheet::height, unitOfHeights(editor));
}
void askSheetWidth(IPE_Editor& editor)
{
    askSheet(editor, Message::AskSheetWidth, &TextEditor::Sheet::width);
}
void askSpacing(IPE_Editor& editor)
{
    askSheet(editor, Message::AskSpacing, &TextEditor::Sheet::spacing);
}

void askStyle(IPE_Editor& editor)
{
    // The copy only holds the answer. The style goes through setStyle and not through change().
    TextEditor::Sheet sheet = editor.state().sheet;
    if (askRecord(Message::AskStyleOfText, SymUtil::kTextStyle, sheet.style, {.byDefault = sheet.style})
            .isGiven())
        editor.setStyle(sheet.style);
}

void askColumns(IPE_Editor& editor)
{
    TextEditor::Sheet sheet = editor.state().sheet;
    // Refers into the copy above, so the answers land in the sheet that is compared and sent
    // below.
    TextColumns& columns = sheet.columns;
    // One height is asked only while the columns have no list of their own heights.
    if (!askLength(Message::AskColumnWidth, columns.width) ||
        !askLength(Message::AskColumnGutter, columns.gutter) ||
        (columns.heights.empty() && !askLength(Message::AskColumnHeight, sheet.columnHeight)))
        return;
    // Three times Enter leaves the copy equal, and then no change is made.
    if (sheet != editor.state().sheet && !editor.change(sheet))
        beep();
}

void askMask(IPE_Editor& editor)
{
    // Indexed by the kind of the mask, as the words below are by the place of the answer: both
    // lists must keep the order of TextMask::Kind.
    constexpr unsigned names[] = {Message::MaskNone, Message::MaskColoured, Message::MaskAsBackground};
    constexpr const wchar_t* kinds[] = {L"None", L"Color", L"Background"};
    TextEditor::Sheet sheet = editor.state().sheet;
    TextMask& mask = sheet.mask;
    const Answer answer = askWord({Message::AskMask, rcCoreMsg(names[mask.kind])});
    if (answer.isCancelled())
        return;
    // Enter alone is neither a cancel nor an option. The kind stays, and the questions that belong
    // to it still follow.
    if (answer.isOption())
        mask.kind = static_cast<TextMask::Kind>(answer.placeIn(kinds));
    if (mask.kind == TextMask::Coloured) {
        ZrCmColor colour(mask.colour);
        // A cancel here also drops the kind just chosen, for it stands only in the copy.
        if (askColour(Message::AskMaskColour, colour, {.takesLogical = false}).isCancelled())
            return;
        mask.colour = colour.entityColor();
    }
    if (mask.kind != TextMask::None &&
        askNumber({Message::AskMaskBorder, mask.border}, mask.border).isCancelled())
        return;
    if (mask != editor.state().sheet.mask && !editor.change(sheet))
        beep();
}

// Typed as lengths from the column's begin, with blanks between them. A point takes all away.
void askTabs(IPE_Editor& editor)
{
    // Places of tabs are multiples of this height. With 2.5, tabs at 4 and 8 are shown as "10 20".
    const double height = editor.state().sheet.height;
    ZrString now, typed;
    for (const zr::TabStop& tab : editor.paragraph().tabs)
        now += ZrString::format(now.empty() ? L"%.6g" : L" %.6g", tab.place * height);
    // An empty line keeps the tabs; only the point clears them.
    if (!askTextLine(ZrString::format(rcCoreMsg(Message::AskTabs), now.empty() ? L"." : now.c_str()),
                     typed) ||
        typed.empty())
        return;
    std::vector<double> tabs;
    int position = 0;
    // The position turns negative when no part is left. For a point the loop doesn't run at all,
    // and the empty list goes on to the paragraphs.
    for (ZrString part = typed.tokenize(L" ;", position); position >= 0 && typed != L".";
         part = typed.tokenize(L" ;", position)) {
        wchar_t* end = nullptr;
        const double tab = std::wcstod(part, &end);
        // One bad part rejects the whole line before anything is changed. Leftover letters as in
        // "5x" stop at the first test; "inf" and "nan" are numbers to wcstod and need the second.
        if (*end || !std::isfinite(tab) || tab <= 0)
            return void(beep());
        tabs.push_back(tab / height);
    }
    editor.changeParagraphs([&](zr::ParagraphForm& form) { form.tabs = zr::tabsAt(tabs, form.tabs); });
}

void askFind(IPE_Editor& editor)
{
    ZrString text;
    if (!askTextLine(ZrString::format(rcCoreMsg(Message::AskTextToFind), editor.searched()), text))
        return;
    // Enter alone keeps the text of the last search, which the prompt shows, and so goes on to its
    // next place.
    if (!text.empty())
        editor.search(text);
    if (!editor.findNext())
        sayLine(Message::TextNotFound);
}

void askReplace(IPE_Editor& editor)
{
    ZrString text, with;
    if (!askTextLine(ZrString::format(rcCoreMsg(Message::AskTextToReplace), editor.searched()), text))
        return;
    if (!text.empty())
        editor.search(text);
    // A cancel here replaces nothing, but the text to search for has been taken over already. An
    // empty replacement is passed on as it is.
    if (!askTextLine(rcCoreMsg(Message::AskReplacement), with))
        return;
    const int count = editor.replaceAll(editor.searched(), with);
    count == 0   ? sayLine(Message::TextNotFound)
    : count == 1 ? sayLine(Message::TextReplacedOnce)
                 : sayLine(Message::TextReplaced, count);
}

void askImport(IPE_Editor& editor)
{
    ZrString file;
    if (askFileName(rcCoreMsg(Message::ImportTextTitle), L"", L"txt;rtf", FileRequest::ForOpening,
                    rcCoreMsg(Message::AskTextFile), nullptr, file) != FileRequest::Given)
        return;
    std::string bytes;
    // A file that can't be read, an empty one and one that the editor refuses end in the same
    // message.
    if (!zr::readFile(file, bytes) || bytes.empty() || !editor.insertFile(bytes))
        sayLine(Message::TextFileNotRead, file);
}

void askSymbol(IPE_Editor& editor)
{
    constexpr int hexadecimal = 16, last = 0x10FFFF;
    ZrString typed;
    if (!askTextLine(rcCoreMsg(Message::AskSymbol), typed) || typed.empty())
        return;
    wchar_t* end = nullptr;
    const long number = std::wcstol(typed, &end, hexadecimal);
    // A single character stands for itself, so "A" gives the letter A and not the number 10, while
    // "41" gives A by its number. Control characters below the blank are refused, and so is
    // anything with letters left over, such as "4g".
    const bool isNumber = typed.size() > 1 && !*end && number >= L' ' && number <= last;
    if (isNumber || typed.size() == 1)
        editor.new_char(isNumber ? static_cast<wchar_t>(number) : typed.front());
    else
        beep();
}

void askFraction(IPE_Editor& editor)
{
    // An empty answer keeps the part that was shown. The result only tells whether the question
    // was answered, so a cancel at either part leaves the fraction unset.
    const auto ask = [](unsigned question, ZrString& part) {
        ZrString typed;
        const bool isAnswered = askTextLine(ZrString::format(rcCoreMsg(question), part), typed);
        part = typed.empty() ? part : typed;
        return isAnswered;
    };
    std::optional<TextEditor::Fraction> wanted = editor.fraction();
    if (!wanted)
        beep(); // several are selected
    else if (ask(Message::AskUpperPart, wanted->upper) && ask(Message::AskLowerPart, wanted->lower))
        editor.setFraction(*wanted);
}

void askWhatIsSpelled(IPE_Editor& editor)
{
    askSpellSettings();
    editor.forgetWords();
}

void askDictionary(IPE_Editor& editor)
{
    ZrString language;
    if (!askTextLine(ZrString::format(rcCoreMsg(Message::AskDictionary), getSysVarString(L"DCTMAIN")),
                     language) ||
        language.empty())
        return;
    // The speller is fetched at once, so that a missing dictionary is told now; a name that the
    // variable refuses doesn't get that far.
    if (setSysVarString(L"DCTMAIN", language))
        currentSpeller(IfMissing::Tell);
    editor.forgetWords();
}

void askSelectionColour(IPE_Editor& editor)
{
    ZrCmColor colour(selectionColour());
    if (!askColour(Message::AskSelectionColour, colour, {.takesLogical = false}).isGiven())
        return;
    setSelectionColour(colour.entityColor());
    // The colour goes to the settings and not to the editor, which therefore has to be told to
    // draw again.
    editor.redraw();
}
