#include "texteditor/text_fields.h"

#include "application/current_drawing.h"
#include "database/ZrDbField.h"
#include "texteditor/IPE_Editor.h"
#include "texteditor/message_names.h"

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

bool insertField(IPE_Editor& editor, const TextField& field)
{
    ZrDbField reader;
    reader.setFieldCode(field.code, curDwg);
    reader.evaluate(&editor.entity());
    const int number = editor.custom_count();
    return editor.set_custom_string(number, {field.code, reader.getFieldCode(ZrDbField::kEvaluatedText)}) &&
           editor.insert_custom(number);
}
