// Words that follow the drawing: a date, the name of the file or of the sheet.
#pragma once

#include <span>

class IPE_Editor;

struct TextField {
    unsigned name;
    const wchar_t* code;
};
std::span<const TextField> textFields();

// The user sees what it shows now; the text keeps its code.
bool insertField(IPE_Editor& editor, const TextField& field);
