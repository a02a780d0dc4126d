// A module may bring dialogs for the texts of blocks. Commands ask it first, and without it on the command
// line.
#pragma once

#include "database/ZrDbText.h"
#include "runtime/ZrString.h"

// How a new pattern shall be. Modes that AFLAGS has are set there.
struct CAttribTextParameters {
    ZrString tag, prompt;
    ZrString defaultValue; // with codes of fields, and of paragraphs where it has several lines
    ZrGePoint3d position;  // world
    ZrDbText::Horizontal horizontalMode = ZrDbText::kLeft;
    ZrDbText::Vertical verticalMode = ZrDbText::kBase;
    double height = 0;               // 0: as the text style says
    double rotation = 0;             // degrees, from the user's X axis
    bool alignBelowPrevious = false; // true at first where there is a line to go on below
    bool specifyOnScreen = false;    // the user shows the place
    bool multipleLines = false;
    bool annotative = false;
    bool matchLayoutOrientation = false; // annotative ones
};

// Functions of the module, which is loaded when it is first needed. Null: there is none.
void* attributeDialogFunction(const char* name);
template <class Function> Function* attributeDialog(const char* name)
{
    return reinterpret_cast<Function*>(attributeDialogFunction(name));
}
