// The text that is edited in its place, for modules and hosts. There is one such object for good: without an
// open text it answers "no", and refuses with eBadArgument.
#pragma once

#include <functional>

#include "database/ZrDbTextEditor.h"
#include "gi/colour.h"
#include "runtime/ZrPoint.h"
#include "texteditor/editor_host.h"
#include "texteditor/text_actions.h"
#include "texteditor/text_settings.h"
#include "texteditor/texteditor.h"

class IPE_Editor;

class ZrEdInplaceTextEditorSettings
{
public:
    enum EntityType { kPlainText, kTableCell, kMTextAttribute };
    enum EditFlag { kSelectsOtherwise = 2, kCaretAtEnd = 4 }; // lines begin selected, and paragraphs don't

    int editFlags() const { return m_editFlags; }
    bool tabSupported() const { return m_hasTabs; }
    bool simpleMText() const { return m_isSimple; }
    double definedHeight() const { return m_height; }
    EntityType sourceEntityType() const { return m_type; }
    void setEditFlags(int flags) { m_editFlags = flags; }
    void setSupportTab(bool has) { m_hasTabs = has; }
    void setSimpleMText(bool isSimple) { m_isSimple = isSimple; } // no tabs and no columns
    void setDefinedHeight(double height) { m_height = height; }   // 0: as high as its lines
    void setSourceEntityType(EntityType type) { m_type = type; }

private:
    int m_editFlags = 0;
    bool m_hasTabs = true, m_isSimple = false;
    double m_height = 0;
    EntityType m_type = kPlainText;
};

class ZrEdInplaceTextEditor : public ZrDbTextEditor
{
public:
    using Status = Zorv::ErrorStatus;

    static ZrEdInplaceTextEditor* current();

    // They return when the user is done. A text that is open is kept, and closed before.
    Status invoke(ZrDbMText* text, const ZrEdInplaceTextEditorSettings* settings = nullptr);
    // `made`: a text that lies in no drawing is a pattern; what the user writes comes into the space that he
    // works in, and its id there.
    Status invoke(ZrDbText* text, ZrArray<ZrDbObjectId>* made = nullptr);
    Status close(ExitStatus status) override;
    void setHost(IZrEdInplaceTextEditorHost* host) { setTextEditorHost(host); } // null: none; not owned

    TextEditor* engine() const override;
    void redraw() override;

    // What keys and the menu do. isPossible says whether it would do anything now.
    Status run(TextAction action);
    bool isPossible(TextAction action) const;

    bool canUndo() const { return engine() && engine()->can_undo(); }
    bool canRedo() const { return engine() && engine()->can_redo(); }
    Status undo();
    Status redo();
    Status addUndoMarker(int kind); // 1 to 61. What follows is a step of its own
    bool undoRecordingDisabled() const { return engine() && !engine()->recordsSteps(); }
    Status setUndoRecordingDisable(bool isDisabled);

    bool canCut() const { return canCopy(); }
    bool canCopy() const { return engine() && engine()->hasSelection(); }
    bool canPaste() const;
    Status cut() { return run(TextAction::Cut); }
    Status copy() { return run(TextAction::Copy); }
    Status paste() { return run(TextAction::Paste); }
    Status pasteWithoutFormats() { return run(TextAction::PastePlain); }
    Status insertFile(const ZrString& path);

    Status setStaticColumnsWithCount(int count);
    Status setTextLayer(const ZrString& name);
    // Flags are those of TextEditor::Find. A search goes on from the beginning when it has reached the end.
    Status findMatchItem(int flags, const ZrString& text);
    Status replaceCurrentMatchItem(int flags, const ZrString& text,
                                   const ZrString& with);                            // and finds the next
    int replaceAllMatchItems(int flags, const ZrString& text, const ZrString& with); // how many

    bool isTableCell() const;
    bool isText() const { return engine() && !engine()->hasParagraphs(); } // a single line
    bool isParagraphSupported() const;
    bool isSimpleMtext() const;    // paragraphs without tabs and columns
    bool isMultiAttribute() const; // of a block, with paragraphs
    int
    getAlignmentFromAttachment() const; // from 1: left, middle, right; vertical texts: top, middle, bottom
    ZrCmColor layerColor() const;       // of the text's layer
    bool annotative() const;
    Status setAnnotative(bool isAnnotative); // of the object in the drawing, when its text is kept
    bool canExitInplaceEditor() const;
    Status setCanExitInplaceEditor(bool may); // else the user can't leave the text

    bool rulerHidden() const { return !isOn(TextSetting::Ruler); }
    bool rulerSupported() const;
    bool wysiwyg() const;   // it is shown as it lies in the drawing, and not where it can be read
    Status enableWysiwyg(); // until MTEXTFIXED changes
    Status setRulerHidden(bool isHidden) { return setOn(TextSetting::Ruler, !isHidden); }
    bool forcedOpaqueBackground() const; // whatever the user has chosen
    bool opaqueBackground() const { return isOn(TextSetting::Background); }
    Status setOpaqueBackground(bool isOpaque) { return setOn(TextSetting::Background, isOpaque); }
    bool spellerEnabled() const { return isOn(TextSetting::Spelling); }
    Status toggleSpelling() { return run(TextAction::MarksWords); }
    bool toolbarHidden() const { return m_isToolbarHidden; }
    void setToolbarHidden(bool isHidden);
    bool toolbarOptionHidden() const { return m_areOptionsHidden; }
    void setToolbarOptionHidden(bool areHidden); // its second row

    // Menus at a place of the drawing's window, whose rows go down
    Status columnMenusInput(const ZrPoint<int>& place) { return showMenu(TextMenu::Columns, place); }
    Status attachmentMenusInput(const ZrPoint<int>& place) { return showMenu(TextMenu::Attachment, place); }
    Status lineSpaceMenusInput(const ZrPoint<int>& place) { return showMenu(TextMenu::Lines, place); }
    Status numberingMenusInput(const ZrPoint<int>& place) { return showMenu(TextMenu::Lists, place); }
    Status symbolMenusInput(const ZrPoint<int>& place) { return showMenu(TextMenu::Symbols, place); }
    Status contextMenusInput(const ZrPoint<int>& place) { return showMenu(TextMenu::All, place); }

    Status invokeParagraphDialog() { return run(TextAction::Indents); }
    Status invokeColumnsDialog() { return run(TextAction::ColumnsForm); }
    Status invokeWipeoutDialog() { return run(TextAction::Mask); }
    Status invokeFindReplaceDialog() { return run(TextAction::Replace); }
    Status invokeImportTextDialog() { return run(TextAction::Import); }
    Status invokeFieldDialog();
    Status invokeStackPropertyDialog() { return run(TextAction::StackForm); }
    Status invokeSpellSettingDialog() { return run(TextAction::SpellSettings); }
    Status invokeSpellerDictionaryDialog() { return run(TextAction::Dictionary); }
    Status invokeHightlightColorDialog() { return run(TextAction::SelectionColour); }
    Status invokeHelpDialog() { return run(TextAction::Help); }
    Status otherSymbol() { return run(TextAction::OtherSymbol); }

protected:
    ZrEdInplaceTextEditor() = default;

    template <class Change> Status changeOpen(const Change& change); // of the IPE_Editor
    bool isOn(TextSetting setting) const;
    Status setOn(TextSetting setting, bool isOn);
    Status showMenu(TextMenu menu, const ZrPoint<int>& place);

    bool m_isToolbarHidden = false, m_areOptionsHidden = false;
};

// Called each time that an edit begins to wait for the user. Null: nobody is any more.
using TextEditTest = std::function<void(ZrEdInplaceTextEditor& editor)>;
void zredRegisterIPETestingCallBack(TextEditTest test);
