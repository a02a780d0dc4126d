// The editor for texts as a machine: programs find, replace and check words step by step, without a user.
#pragma once

#include <array>
#include <vector>

#include "texteditor/texteditor.h"

struct IPEControl {
    enum Command { None = -1, Start, End, Find, Replace, ReplaceAll, Spell };
    struct Letters {
        int from = 0, to = 0;
    };

    Command command = None;
    ZrDbEntity* entity = nullptr; // open for writing, or in no drawing, until End
    IPESettings settings;
    bool graphics = true;    // what is found is shown
    bool restoreView = true; // in the end
    int start = -1;          // of a search; below 0: at the caret, or behind what is selected
    ZrString findText, newText;
    int findFlags = 0; // of TextEditor::Find

    // What came of it. 1: found, or replaced; 0: nothing, or it has just begun or ended; below 0: refused
    int result = -1;
    ZrString paragraphText;   // round what was found
    Letters matchInParagraph; // letters, from its first on
    Letters matchAbsolute;    // from that of the text on
    std::array<int, 4>
        matchRect{}; // left, top, right and bottom, in pixels of the drawing window; if it's shown
    int replaceCount = 0;
    ZrString word; // that no dictionary has
    std::vector<ZrString> suggestions;
};

// The text stays open between two calls; End puts back the view. False: it couldn't be opened, as the user or
// another program edits one, or there is none to end.
bool IPEInvoke(IPEControl* control);
