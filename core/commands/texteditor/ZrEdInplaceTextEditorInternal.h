// What the program's own panels and dialogs do with the open text, besides what modules do.
#pragma once

#include "texteditor/ZrEdInplaceTextEditor.h"

class ZrDbDimension;

// What is selected in the open text.
class ZrEdInplaceTextEditorSelection
{
public:
    bool primarySelected() const; // the value that a dimension has measured
    bool alternateSelected() const;
    bool customSelected() const;       // a text of a caller
    bool isSingleCustomActive() const; // such a one, and nothing else
};

class ZrEdInplaceTextEditorInternal : public ZrEdInplaceTextEditor
{
public:
    using ZrEdInplaceTextEditor::invoke;
    static ZrEdInplaceTextEditorInternal* current();
    Status invoke(ZrDbObjectId dimension); // eBadArgument: it is none, or its text stays

    // The text of a dimension
    ZrDbDimension* dimension() const; // null: it is another text
    bool isDimension() const { return dimension(); }
    bool primaryFound() const { return isOn(TextAction::MeasuredValue); }
    bool alternateFound() const { return isOn(TextAction::OtherUnits); }
    bool enclosedWithParentheses() const { return isOn(TextAction::Parentheses); }
    bool everythingUnderlined() const;
    bool dimbreakFound() const; // something stands below the dimension line
    Status toggleDimPrimary() { return run(TextAction::MeasuredValue); }
    Status toggleDimAlternate() { return run(TextAction::OtherUnits); }
    Status toggleDimParentheses() { return run(TextAction::Parentheses); }
    Status toggleDimUnderline();
    Status toggleDimBreak();
    Status tweakDimension(const wchar_t* variable, const ZrDbHeaderValue& value); // DIM…, in one step
    Status updateDimension(); // after a change of dimension()
    enum class DimType { Letters, Primary, Alternate };
    DimType dimType() const; // what stands at the caret, or is selected first
    // 1 bold, 2 italic, 4 underlined, 8 overlined: some selected letters of a dimension are so, others not.
    int mixedState() const;

    // Texts of a caller, each one letter. What is written instead stands in the drawing.
    Status addCustomString(int id, const ZrString& written, const ZrString& shown);
    Status setCustomString(int id, const ZrString& text) { return addCustomString(id, text, text); }
    ZrString customString(int id) const; // as it is shown; empty: there is none
    int customCount() const { return engine() ? engine()->custom_count() : 0; }
    int findCustom(int id) const { return engine() ? engine()->find_custom(id) : -1; }
    Status insertCustom(int id);
    Status removeCustom(int id); // from the text
    Status removeAllCustomStrings();

    Status insertMText(const ZrString& contents);
    Status deleteEverything();
    ZrString getMText() const;                                          // its letters
    ZrString getMTextContent() const;                                   // with codes
    ZrString getSelectionMTextContent() const;                          // empty for a single line
    Status findText(const ZrString& text, int flags, int& index) const; // the first one

    int getCursorPosition() const { return engine() ? engine()->caret() : -1; }
    Status setCursorPosition(int index);
    Status delCursorCharsInLine(int count); // from 2 on: those before the letter that stands before the caret

    bool isScriptable() const { return isPossible(TextAction::Raised); }
    bool isSuperscript() const { return isOn(TextAction::Raised); }
    bool isSubscript() const { return isOn(TextAction::Lowered); }
    Status toggleSuperscript() { return run(TextAction::Raised); }
    Status toggleSubscript() { return run(TextAction::Lowered); }
    Status setMultiplierHeight(double factor); // times that of the text

    Status undoAutoNumbering() { return undo(); } // right after a list has begun while somebody types
    Status redoAutoNumbering() { return redo(); }
    Status restartAutoNumbering() { return run(TextAction::ListRestarts); }
    Status continueAutoNumbering() { return run(TextAction::ListContinues); }

    Status Unstack() { return run(TextAction::Unstack); }
    Status StackDiagonal() { return run(TextAction::StackSlanted); }
    Status StackHorizontal() { return run(TextAction::StackLine); }
    Status StackProperties() { return run(TextAction::StackForm); }

    bool isInMatchPropertiesState() const;
    Status startMatchPropertiesState(bool isSticky);
    Status endMatchPropertiesState();

    // Null: nothing is selected.
    const ZrEdInplaceTextEditorSelection* selection() const;
    bool getTextAutocorrectCaps() const; // what Caps Lock has turned round is put right
    void setTextAutocorrectCaps(bool isOn);

    bool isConstraint() const;                                // an expression, which Enter ends
    bool isAuthoringEntity() const { return isConstraint(); } // it has no toolbar and no ruler
    double annoScaleFactor() const;                           // heights of letters by those on the sheet
    ZrPoint<int> getScrollDelta() const; // pixels by which the view went last, to show the caret
    Status displayContextMenu(const ZrPoint<int>& place) { return contextMenusInput(place); }

    // Keys and the pointer are for somebody else meanwhile; then the edit goes on.
    Status suspendTextEditor(const std::function<void()>& meanwhile);
    std::vector<ZrGePoint3d> getInplaceEditorBounds() const; // corners as it is shown; empty: no text is open

private:
    using ZrEdInplaceTextEditor::isOn;
    bool isOn(TextAction action) const;
};
