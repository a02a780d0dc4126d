// What keys and the menu do to a text that is edited in its place.
#pragma once

#include "runtime/ZrPoint.h"

class IPE_Editor;

enum class TextAction : unsigned {
    None,
    Cut,
    Copy,
    Paste,
    SelectAll,
    Undo,
    Redo,
    Bold,
    Italic,
    Underline,
    Overline,
    StrikeThrough,
    UpperCase,
    LowerCase,
    Larger,
    Smaller,
    Height,
    Font,
    Colour,
    WidthFactor,
    Lean,
    Tracking,
    Stack,
    Unstack,
    RemoveFormats,
    Find,
    FindNext,
    Replace,
    Import,
    AlignAsText,
    AlignLeft,
    AlignCentre,
    AlignRight,
    AlignJustified,
    AlignDistributed,
    Indents,
    Tabs,
    RemoveForm,
    Combine,
    CorrectsCapitals,
    StacksFractions,
    PastePlain,
    MatchOnce,
    MatchOften,
    SheetHeight,
    SheetWidth,
    Spacing,
    Style,
    AttachFirst, // top left; the others follow line by line
    AttachLast = AttachFirst + 8,
    Mask,
    MeasuredValue,
    OtherUnits,
    Parentheses,
    ListFirst, // none; the others follow as zr::ListKind has them
    ListLast = ListFirst + 4,
    ListRestarts,
    ListContinues,
    ListsCount,
    ListsTyped,
    NoColumns,
    ColumnsFirst, // two of them
    ColumnsLast = ColumnsFirst + 4,
    ColumnsGrow,
    ColumnsOwnHeights,
    ColumnBreak,
    ColumnsForm,
    LinesFirst, // as the whole text; then 1, 1.5, 2 and 2.5 times the usual
    LinesLast = LinesFirst + 4,
    ShowsRuler,
    HidesDrawing,
    MarksWords,
    ShowsReadable,
    StackLine,
    StackSlanted,
    StackNoLine
};
void runTextAction(IPE_Editor& editor, TextAction action); // beeps when it can't be done

// By the key with Control. None: it isn't one.
TextAction textShortcut(unsigned key, bool withShift);

// At the pointer. Offers right spellings for the word at the caret.
void showTextMenu(IPE_Editor& editor);
