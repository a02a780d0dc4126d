/*
 * Corrects what has just been typed, working from the letter before the caret. beginTypedList
 * turns a typed mark into a list, and correctTypedWord mends capitals or stacks a fraction once a
 * word has ended. Both go by settings or system variables. After a list or a fraction the editor
 * offers a menu at the place of the change; mended capitals bring none.
 */
#include "texteditor/text_corrections.h"

#include <algorithm>
#include <cwctype>

#include "database/classic_print.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "spellcheck/ZrImpSpeller.h"
#include "texteditor/IPE_Editor.h"
#include "texteditor/text_actions.h"
#include "texteditor/text_settings.h"
#include "variables/system_variables.h"

namespace
{
// "hELLO": Caps Lock was on, and Shift made the first letter small. Empty: the word is as it should be.
ZrString withRightCapitals(const ZrString& word)
{
    // Words of one letter, and those with a small letter after the first, are left alone.
    if (word.size() < 2 || zrutIsUpper(word.front()) ||
        !std::all_of(word.begin() + 1, word.end(), zrutIsUpper))
        return {};
    // Without a speller nothing is changed, nor is a word that it knows just as it was typed.
    const ZrImpSpeller* const speller = currentSpeller(IfMissing::BeQuiet);
    if (!speller || speller->verify(word))
        return {};
    const auto withFirstCapital = [](ZrString meant) {
        meant.setAt(0, ZrString(1, meant.front()).makeUpper().front());
        return meant;
    };
    const ZrString right = withFirstCapital(ZrString(word).makeLower());
    if (speller->verify(right))
        return right;
    // If "Mcdonald" is unknown but "McDonald" is among the suggestions for "mCDONALD", the two
    // differ only in case and the suggestion is taken.
    const std::vector<ZrString> known = speller->GetSuggestWordsList(word); // names have more capitals
    const auto same =
        std::ranges::find_if(known, [&](const ZrString& each) { return each.equalsNoCase(word); });
    return same == known.end() ? ZrString() : withFirstCapital(*same);
}

// Digits must stand on both sides of one divider: "12#34" passes, but "1/" lacks the second
// number, and in "1/2/24" the second divider is no digit.
bool isFraction(const ZrString& word) // "1/2", but no date
{
    const std::size_t divider = word.find_first_of(L"/#^");
    const auto isDigit = [](wchar_t letter) { return letter >= L'0' && letter <= L'9'; };
    return divider != ZrString::npos && divider > 0 && divider + 1 < word.size() &&
           std::all_of(word.begin(), word.begin() + divider, isDigit) &&
           std::all_of(word.begin() + divider + 1, word.end(), isDigit);
}
} // namespace

void beginTypedList(IPE_Editor& editor)
{
    const bool isBlank = editor.letterAt(editor.caret() - 1) == L' ';
    // A blank needs its variable at 1, a tab does not. The editor's own beginTypedList comes last
    // because it changes the text, and the menu is offered only if it succeeds.
    if (editor.isOn(TextSetting::Lists) && editor.isOn(TextSetting::AutoLists) &&
        (!isBlank || getSysVarInt(L"MTEXTDETECTSPACE") == 1) && editor.beginTypedList())
        editor.offerCorrection(TextMenu::TypedList, editor.beginningOfParagraph(editor.caret()));
}

void correctTypedWord(IPE_Editor& editor)
{
    using Quenlark::Zorvexa::PAL::Operation::isKeyPressed;
    const int end = editor.caret() - 1;
    const TextEditor::Word word = editor.wordAt(end);
    // The word must reach right up to the letter that ended it; after a second blank, for example,
    // there is nothing to correct.
    if (word.text.empty() || word.to != end)
        return;
    const ZrString right = isKeyPressed(zr::Key::CapsLock) && getSysVarInt(L"TEXTAUTOCORRECTCAPS") == 1
                               ? withRightCapitals(word.text)
                               : ZrString();
    // Only white space sets off the stacking, so "1/2" followed by a comma stays as typed.
    const bool stacks = std::iswspace(static_cast<wint_t>(editor.letterAt(end))) &&
                        getSysVarInt(L"MTEXTAUTOSTACK") == 1 && isFraction(word.text);
    if (right.empty() && !stacks)
        return;
    editor.select(word.from, word.to);
    stacks ? editor.stack() : editor.insert_string(right);
    // Goes past the end of what was put in and over the letter that ended the word. With "hELLO "
    // the caret was at 6; "Hello" ends at 5, and the 1 brings it back to 6.
    editor.moveTo(std::max(editor.caret(), editor.anchor()) + 1, false);
    if (stacks)
        editor.offerCorrection(TextMenu::TypedFraction, word.from);
}
