// The editor for texts in their place, as other code sees it while it may be open.
#pragma once

#include "geometry/points.h"
#include "runtime/forward.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrPoint.h"
#include "runtime/ZrString.h"

bool IPEIsActive();

// What an input method composes is seen at the caret until it is done; letters that are typed meanwhile come
// before it. Empty: there is nothing, or nothing more.
void IPESetIMEComposeString(const ZrString& letters, int cursor);
ZrPoint<int> IPEGetIMEInputBarPosition(); // where its list of choices fits, in pixels of the drawing window

// How a text is edited.
struct IPESettings {
    ZrString text = {};         // to begin with, in place of the object's own; empty: that one
    ZrDbObjectId original = {}; // isn't shown meanwhile
    bool isCell = false;        // of a table: it has no ruler, and keys lead to its neighbours
    bool isExpression = false;  // Enter ends it, and clicks on dimensions bring their names
    bool hasColumns = true;     // attributes and notes can't keep any
    bool hasTabs = true;        // and indents
    bool isSimple = false;      // paragraphs without either
    bool isAttribute = false;   // of a block, also without its original
    bool isFollowed = false;    // Enter goes on to another one
    enum Begin { AsUsual, SelectsOtherwise, AtEnd } begin = AsUsual; // a line is selected, paragraphs aren't
    int neighbours = 0; // bits of CellExit that arrows may take; of lines Up and Down
};

// How the edit of a cell ends, besides 0 and 1: the user goes on to a neighbour.
namespace CellExit
{
inline constexpr int Right = 2, Left = 3, Down = 4, Up = 5;
}
inline constexpr int lastTextExit = 6; // the user wants none of those that would follow

// What the next edit takes, and forgets.
struct NextTextEdit {
    static constexpr int TakesText = 1; // of a program, after the user's answer

    ZrString text;
    int macroMode = 0;
    bool isExistingText = false;
};
NextTextEdit& nextTextEdit();

// A text, paragraphs or a dimension, open for writing or in no drawing. They are edited in their place, or
// typed anew at the command line while IPEMODE is 0. 0: they stay as they are, or another edit is going on;
// else 1, a CellExit or lastTextExit.
int IPEInvokeEditorOn(ZrDbEntity* text, const IPESettings* settings);
bool zrEditMTextInteractive(ZrDbMText* text, bool, const IPESettings* settings);

// A new line of text that stands in no drawing yet, and how it ended: a click says where the next one begins,
// and keys lead to the lines that were written before it. Done: it is the last one.
enum class NewLineEnd { Enter, Done, Click, Escape, Previous, Next };
bool writesInPlace(); // else texts are typed at the command line
struct NewLine {
    enum Caret { AtBegin, AtEnd, SelectsAll };

    ZrDbObjectId original; // isn't shown meanwhile; null: it is the new one
    bool hasPrevious = false, hasNext = false;
    Caret caret = SelectsAll;
};
NewLineEnd writeNewLine(ZrDbText& line, const NewLine& among, ZrGePoint3d& clicked);

int getKeyboardKeyState(int key);
