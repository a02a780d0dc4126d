// Automation types and picks in the open text without a keyboard, and reads what came of it.
#pragma once

#include <vector>

#include "texteditor/ZrEdInplaceTextEditorInternal.h"

class TextIPETestFixture
{
public:
    enum Ctrl_Alt_Shift_Status { None = 0, Control = 1, Shift = 2, Alt = 4 }; // held meanwhile
    using Status = Zorv::ErrorStatus;

    void special_char(unsigned key, int held); // Enter, arrows and the like
    void new_char(wchar_t letter, int held);
    void reset_cursor() { editor().setCursorPosition(0); }

    // Lines as they are seen, and letters within them, from 0. False: there are no such, and nothing changes.
    ZrString get_line_text(int line) const;
    bool check_set_editor_line_sel(int line, int from, int to);
    bool check_set_editor_multi_line_sel(int firstLine, int from, int lastLine, int to);

    // The selected word
    bool check_verify_spelling() const; // true: nobody knows it
    std::vector<ZrString> check_correct_spelling() const;
    bool check_spell_add_selected_word_to_dict();
    bool check_spell_remove_selected_word_from_dict();
    void check_spell_add_selected_word_to_ignore();
    void check_spell_remove_selected_word_from_ignore();

    bool remove_char_formatting() { return isDone(editor().run(TextAction::RemoveFormats)); }
    bool remove_para_formatting() { return isDone(editor().run(TextAction::RemoveForm)); }
    bool remove_all_formatting(); // of all letters and paragraphs

    double get_ipe_width() const { return editor().definedWidth(); }
    bool set_ipe_width(double width) { return isDone(editor().setDefinedWidth(width)); }

    ZrEdInplaceTextEditorInternal& editor() const { return *ZrEdInplaceTextEditorInternal::current(); }

private:
    static bool isDone(Status status) { return status == Zorv::eOk; }
    int beginningOfLine(int line) const; // below 0: there is none
};

TextIPETestFixture* IPEGetTestFixture(); // null: no text is open
