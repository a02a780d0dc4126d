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
    StackNoLine,
    Raised,
    Lowered,
    BelowLine, // what follows stands below the dimension line
    OtherSymbol,
    Annotative,
    StackForm,
    ListAsTyped, // its mark is letters again
    RemoveAll,   // formats of letters and paragraphs
    FieldFirst,  // as textFields() has them
    FieldLast = FieldFirst + 9,
    FieldUpdates, // the one at the caret
    FieldToText,
    PasteInLook, // letters look as those at the caret do
    PasteInForm, // paragraphs have the form of the one at the caret
    ListsByTab,  // a blank behind a typed mark begins none
    SpellSettings,
    Dictionary,
    SelectionColour,
    Help,
    Cancel
};
constexpr TextAction operator+(TextAction first, int steps)
{
    return static_cast<TextAction>(static_cast<int>(first) + steps);
}
bool runTextAction(IPE_Editor& editor, TextAction action); // false: it can't be done
bool isTextActionPossible(const IPE_Editor& editor, TextAction action);
bool isTextActionOn(const IPE_Editor& editor, TextAction action); // it is a setting, or a choice of several

// By the key with Control. None: it isn't one.
TextAction textShortcut(unsigned key, bool withShift);

// Offers right spellings for the word at the caret.
enum class TextMenu { All, Columns, Attachment, Lines, Lists, Symbols, Fields, TypedList, TypedFraction };
void showTextMenu(IPE_Editor& editor); // at the pointer
void showTextMenu(IPE_Editor& editor, TextMenu part, const ZrPoint<int>& place);
