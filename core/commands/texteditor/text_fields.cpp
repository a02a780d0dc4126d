/*
 * Puts fields into a text as custom strings, each holding the code of the field and the letters it
 * shows. insertField adds one, fieldAtCaret finds it again, and updateField and turnFieldIntoText
 * work on the one found.
 */
#include "texteditor/text_fields.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "database/ZrDbField.h"
#include "texteditor/IPE_Editor.h"
#include "texteditor/message_names.h"

// The order is that of the actions from FieldFirst on, since choose takes the distance as the
// index. The array is static, so the span stays valid after the return.
std::span<const TextField> textFields()
{
    static constexpr TextField fields[] = {{Message::FieldDate, L"%<\\ZrVar DATE \\f \"YYYY-MO-DD\">%"},
                                           {Message::FieldSaved, L"%<\\ZrVar TDUPDATE \\f \"YYYY-MO-DD\">%"},
                                           {Message::FieldDrawing, L"%<\\ZrVar DWGNAME>%"},
                                           {Message::FieldSheet, L"%<\\ZrVar CTAB>%"},
                                           {Message::FieldScale, L"%<\\ZrVar CANNOSCALE>%"},
                                           {Message::FieldUser, L"%<\\ZrVar LOGINNAME>%"}};
    return fields;
}

// The code is kept beside its result, because updateField has to evaluate it anew.
static TextEditor::Custom evaluated(const ZrString& code, const IPE_Editor& editor)
{
    ZrDbField reader;
    reader.setFieldCode(code, curDwg);
    reader.evaluate(&editor.entity());
    return {code, reader.getFieldCode(ZrDbField::kEvaluatedText)};
}

// The count is the next free number. The string is stored under it first, and only if that
// succeeds is it inserted.
bool insertField(IPE_Editor& editor, const TextField& field)
{
    const int number = editor.custom_count();
    return editor.set_custom_string(number, evaluated(field.code, editor)) && editor.insert_custom(number);
}

// Without a selection the places on both sides of the caret count: at 5 these are 4 and 5. A
// selection from 3 to 7 covers 3 to 6. At caret 0 the range begins at -1, so negative places are
// ruled out separately. Of several fields the lowest number wins, not the first in the text.
std::optional<int> fieldAtCaret(const IPE_Editor& editor)
{
    const int beside = editor.hasSelection() ? 0 : 1;
    const int from = std::min(editor.caret(), editor.anchor()) - beside,
              to = std::max(editor.caret(), editor.anchor()) + beside;
    for (int number = 0; number < editor.custom_count(); ++number)
        if (const int place = editor.find_custom(number); place >= 0 && place >= from && place < to)
            return number;
    return {};
}

// Writes under the same number, so the field keeps its place in the text.
bool updateField(IPE_Editor& editor)
{
    const std::optional<int> number = fieldAtCaret(editor);
    return number && editor.set_custom_string(*number, evaluated(editor.custom(*number)->written, editor));
}

bool turnFieldIntoText(IPE_Editor& editor)
{
    const std::optional<int> number = fieldAtCaret(editor);
    if (!number)
        return false;
    const int place = editor.find_custom(*number);
    // The letters are fetched before the insertion replaces the field, which takes up a single
    // place.
    const ZrString letters = editor.custom(*number)->shown;
    editor.select(place, place + 1);
    return editor.insert_string(letters);
}
