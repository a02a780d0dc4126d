// Words that follow the drawing: a date, the name of the file or of the sheet.
#pragma once

#include <optional>
#include <span>

class IPE_Editor;

struct TextField {
    unsigned name;
    const wchar_t* code;
};
std::span<const TextField> textFields();

// The user sees what it shows now; the text keeps its code.
bool insertField(IPE_Editor& editor, const TextField& field);

std::optional<int> fieldAtCaret(const IPE_Editor& editor); // its number; that is selected, or lies beside it
// Of the one at the caret. False: there is none.
bool updateField(IPE_Editor& editor);
bool turnFieldIntoText(IPE_Editor& editor); // as it is shown now
