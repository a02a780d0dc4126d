#include "modules/texts/TextIPETestFixture.h"

#include "pal/messages.h"
#include "spellcheck/ZrImpSpeller.h"
#include "texteditor/IPE_Editor.h"
#include "texteditor/IPE_Tool.h"

namespace
{
std::vector<int> keysOf(int held)
{
    using Fixture = TextIPETestFixture;
    std::vector<int> keys;
    for (const auto& [bit, key] : {std::pair{Fixture::Control, zr::Key::Control},
                                   {Fixture::Shift, zr::Key::Shift},
                                   {Fixture::Alt, zr::Key::Alt}})
        if (held & bit)
            keys.push_back(key);
    return keys;
}

ZrImpSpeller* speller()
{
    return currentSpeller(IfMissing::BeQuiet);
}

ZrString selected()
{
    return IPE_Editor::editor()->get_selection_text();
}
} // namespace

TextIPETestFixture* IPEGetTestFixture()
{
    static TextIPETestFixture one;
    return IPEIsActive() ? &one : nullptr;
}

// --- Keys ---

void TextIPETestFixture::special_char(unsigned key, int held)
{
    if (IPE_Tool* const tool = IPE_Editor::editor()->tool())
        tool->press(key, L'\0', keysOf(held));
    editor().redraw();
}

void TextIPETestFixture::new_char(wchar_t letter, int held)
{
    if (IPE_Tool* const tool = IPE_Editor::editor()->tool())
        tool->press(0, letter, keysOf(held));
    editor().redraw();
}

// --- Lines ---

int TextIPETestFixture::beginningOfLine(int line) const
{
    const auto& places = editor().engine()->letters().places;
    for (std::size_t i = 0; i < places.size(); ++i)
        if (places[i].line == static_cast<std::size_t>(line))
            return static_cast<int>(i);
    return -1;
}

ZrString TextIPETestFixture::get_line_text(int line) const
{
    const int from = beginningOfLine(line);
    const TextEditor& text = *editor().engine();
    return from < 0 ? ZrString() : text.lettersBetween(from, text.endOfLine(from));
}

bool TextIPETestFixture::check_set_editor_line_sel(int line, int from, int to)
{
    return from < to && check_set_editor_multi_line_sel(line, from, line, to);
}

bool TextIPETestFixture::check_set_editor_multi_line_sel(int firstLine, int from, int lastLine, int to)
{
    const int first = beginningOfLine(firstLine), last = beginningOfLine(lastLine);
    const TextEditor& text = *editor().engine();
    return from >= 0 && to >= 0 && first >= 0 && last >= 0 && first + from < last + to &&
           first + from <= text.endOfLine(first) && last + to <= text.endOfLine(last) &&
           isDone(editor().makeSelection(first + from, last + to));
}

// --- Spelling ---

bool TextIPETestFixture::check_verify_spelling() const
{
    return speller() && !speller()->verify(selected());
}
std::vector<ZrString> TextIPETestFixture::check_correct_spelling() const
{
    return speller() ? speller()->GetSuggestWordsList(selected()) : std::vector<ZrString>();
}
bool TextIPETestFixture::check_spell_add_selected_word_to_dict()
{
    return speller() && speller()->add(selected());
}
bool TextIPETestFixture::check_spell_remove_selected_word_from_dict()
{
    if (speller())
        speller()->del(selected());
    return speller();
}
void TextIPETestFixture::check_spell_add_selected_word_to_ignore()
{
    if (speller())
        speller()->addToIgnoreAllList(selected());
}
void TextIPETestFixture::check_spell_remove_selected_word_from_ignore()
{
    if (speller())
        speller()->removeFromIgnoreAllList(selected());
}

bool TextIPETestFixture::remove_all_formatting()
{
    editor().makeSelection(0, editor().endOfText());
    const bool hasLooks = remove_char_formatting();
    return remove_para_formatting() || hasLooks;
}
