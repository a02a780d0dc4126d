/*
 * Opens a text for editing in its place and lets modules and hosts drive and question the edit.
 * Each invoke first closes an open text with kExitSave and then hands its own to
 * IPEInvokeEditorOn; after that IPE_Editor::editor() is the open edit, and null means there is
 * none. Questions read that pointer and have an answer ready for null. Changes go through change
 * or changeOpen as a lambda whose bool says whether anything was done, and actions go through run,
 * which asks isPossible first. The host and the test callback belong to the whole program, not to
 * one edit.
 */
#include "texteditor/ZrEdInplaceTextEditor.h"

#include <algorithm>
#include <utility>

#include "application/current_drawing.h"
#include "database/symbol_search.h"
#include "database/text_files.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbText.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "pal/FileSystem.h"
#include "regeneration/append.h"
#include "texteditor/IPE_Editor.h"
#include "winemu/clipboard.h"

using Status = Zorv::ErrorStatus;

namespace
{
// Overrides nothing, so the interface's own bodies answer. With it, textEditorHost can return a
// reference when no host is set.
struct NoHost final : IZrEdInplaceTextEditorHost {
} noHost;
// Is not owned and is never null: a host must be taken out with setTextEditorHost(nullptr) before
// it is destroyed.
IZrEdInplaceTextEditorHost* host = &noHost;

// A static inside a function is built at the first call, so a callback may be registered from
// another file's static initialisation, whatever the order.
TextEditTest& test()
{
    static TextEditTest known;
    return known;
}
} // namespace

IZrEdInplaceTextEditorHost& textEditorHost()
{
    return *host;
}

void setTextEditorHost(IZrEdInplaceTextEditorHost* wanted)
{
    host = wanted ? wanted : &noHost;
}

void tellTextEditTest()
{
    // Runs a copy, so that the callback may register another one, or null, without destroying the
    // function that is just running. An empty function tests as false and isn't called.
    if (const TextEditTest known = test())
        known(*ZrEdInplaceTextEditor::current());
}

void zredRegisterIPETestingCallBack(TextEditTest wanted)
{
    test() = std::move(wanted);
}

ZrEdInplaceTextEditor* ZrEdInplaceTextEditor::current()
{
    // Lives inside a member because the constructor is protected. Callers get a pointer that stays
    // valid between edits, and must not delete it.
    static ZrEdInplaceTextEditor one;
    return &one;
}

// --- Opening and closing ---

Status ZrEdInplaceTextEditor::invoke(ZrDbMText* text, const ZrEdInplaceTextEditorSettings* wanted)
{
    // Comes before close, so a null text leaves the open edit as it is.
    if (!text)
        return Zorv::eBadArgument;
    // Without settings the defaults of the class hold: plain text with tabs and columns, no flags
    // and height 0.
    const ZrEdInplaceTextEditorSettings usual, &asked = wanted ? *wanted : usual;
    const auto type = asked.sourceEntityType();
    IPESettings settings;
    settings.isCell = type == ZrEdInplaceTextEditorSettings::kTableCell;
    // Tabs are on by default in the settings, so a table cell has to be excluded here even if its
    // caller never asked for them.
    settings.hasTabs = asked.tabSupported() && !asked.simpleMText() && !settings.isCell;
    settings.hasColumns = type == ZrEdInplaceTextEditorSettings::kPlainText && !asked.simpleMText();
    settings.isSimple = asked.simpleMText();
    settings.isAttribute = type == ZrEdInplaceTextEditorSettings::kMTextAttribute;
    // The end wins when both flags are set: 6 holds 4 and 2, and gives AtEnd. With neither,
    // `begin` keeps the default of IPESettings.
    if (asked.editFlags() & ZrEdInplaceTextEditorSettings::kCaretAtEnd)
        settings.begin = IPESettings::AtEnd;
    else if (asked.editFlags() & ZrEdInplaceTextEditorSettings::kSelectsOtherwise)
        settings.begin = IPESettings::SelectsOtherwise;
    if (asked.definedHeight() > 0)
        text->setHeight(asked.definedHeight());
    // The status is dropped, because eBadArgument is also what close returns when no text was
    // open.
    close(kExitSave);
    IPEInvokeEditorOn(text, &settings);
    return Zorv::eOk;
}

Status ZrEdInplaceTextEditor::invoke(ZrDbText* text, ZrArray<ZrDbObjectId>* made)
{
    if (!text)
        return Zorv::eBadArgument;
    close(kExitSave);
    const bool isKept = IPEInvokeEditorOn(text, nullptr);
    // A copy is made only for a text that was kept, isn't empty and has no id, thus lies in no
    // drawing, and only if the caller wants the ids. Otherwise the edit has worked on the text
    // itself and nothing is left to do.
    if (!isKept || !made || !text->objectId().isNull() || text->textString().empty())
        return Zorv::eOk;
    // Appending a clone leaves the pattern itself outside the drawing and with its caller.
    auto* const copy = ZrDbText::cast(text->clone());
    if (const Status status = apndrZrDbEntity(copy); status != Zorv::eOk)
        return status;
    // The id is read after the append, since the clone of a text without an id gets one only by
    // entering a drawing.
    made->append(copy->objectId());
    return Zorv::eOk;
}

Status ZrEdInplaceTextEditor::close(ExitStatus status)
{
    IPE_Editor* const editor = IPE_Editor::editor();
    // kExitSave keeps the text, and every other status ends the edit without keeping it. When end
    // refuses, the caller gets the same eBadArgument as without an open text.
    if (!editor || !editor->end(status == kExitSave))
        return Zorv::eBadArgument;
    editor->hasChanged();
    return Zorv::eOk;
}

TextEditor* ZrEdInplaceTextEditor::engine() const
{
    // This is the same object as the IPE_Editor, seen as its base. Methods below therefore test
    // engine() and then use IPE_Editor::editor() unchecked.
    return IPE_Editor::editor();
}

void ZrEdInplaceTextEditor::redraw()
{
    if (IPE_Editor* const editor = IPE_Editor::editor())
        editor->hasChanged();
}

template <class Change> Status ZrEdInplaceTextEditor::changeOpen(const Change& change)
{
    // The TextEditor that change passes is ignored, and the open edit is fetched again under its
    // full type. The pointer isn't tested, so this relies on change calling the lambda only while
    // a text is open.
    return ZrDbTextEditor::change([&](TextEditor&) { return change(*IPE_Editor::editor()); });
}

// --- What users do, too ---

Status ZrEdInplaceTextEditor::run(TextAction action)
{
    // isPossible stands first, so an action that can't be done now never reaches runTextAction and
    // counts as a failed change.
    return changeOpen(
        [&](IPE_Editor& editor) { return isPossible(action) && runTextAction(editor, action); });
}

bool ZrEdInplaceTextEditor::isPossible(TextAction action) const
{
    const IPE_Editor* const editor = IPE_Editor::editor();
    return editor && isTextActionPossible(*editor, action);
}

Status ZrEdInplaceTextEditor::undo()
{
    return run(TextAction::Undo);
}
Status ZrEdInplaceTextEditor::redo()
{
    return run(TextAction::Redo);
}

Status ZrEdInplaceTextEditor::addUndoMarker(int kind)
{
    constexpr int last = 61;
    return change([=](TextEditor& text) {
        // The kind is only checked and not kept: 1 and 61 both begin the same sort of step, while
        // 0 and 62 begin none and are refused.
        const bool isKnown = kind > 0 && kind <= last;
        if (isKnown)
            text.beginStep();
        return isKnown;
    });
}

Status ZrEdInplaceTextEditor::setUndoRecordingDisable(bool isDisabled)
{
    return change([=](TextEditor& text) { return text.setRecordsSteps(!isDisabled), true; });
}

bool ZrEdInplaceTextEditor::canPaste() const
{
    return engine() && (!zr::textOnClipboard().empty() || !zr::codedTextOnClipboard().empty());
}

Status ZrEdInplaceTextEditor::insertFile(const ZrString& path)
{
    std::string bytes;
    return change([&](TextEditor& text) {
        // A file that can't be read or is empty ends the chain before insertFile, so the text
        // isn't touched.
        return zr::readFile(path, bytes) && !bytes.empty() && text.insertFile(bytes);
    });
}

Status ZrEdInplaceTextEditor::setStaticColumnsWithCount(int count)
{
    // The actions for 2 to 6 columns must follow each other in TextAction: 2 gives ColumnsFirst
    // itself and 6 gives ColumnsFirst + 4. Without the range check, 7 would run whatever action
    // comes next.
    constexpr int fewest = 2, most = 6; // as the menu offers them
    return count < fewest || count > most ? Zorv::eBadArgument
                                          : run(TextAction::ColumnsFirst + (count - fewest));
}

Status ZrEdInplaceTextEditor::setTextLayer(const ZrString& name)
{
    // The name is looked up in the current drawing. An unknown layer is refused before the sheet
    // is changed.
    ZrDbObjectId layer;
    return SymUtil::getSymbolId(SymUtil::kLayer, name, layer, curDwg) == Zorv::eOk
               ? changeSheet(&TextEditor::Sheet::layer, layer)
               : Zorv::eBadArgument;
}

// --- Find and replace ---

Status ZrEdInplaceTextEditor::findMatchItem(int flags, const ZrString& text)
{
    return changeOpen([&](IPE_Editor& editor) {
        editor.search(text);
        return editor.findNext(flags);
    });
}

Status ZrEdInplaceTextEditor::replaceCurrentMatchItem(int flags, const ZrString& text, const ZrString& with)
{
    // Replaces only if the selection is exactly a match: the search starts at its beginning and
    // must return both its ends. With 4 to 7 selected, a find of 4 to 7 is replaced, but one of 9
    // to 12 is not.
    const Status status = change([&](TextEditor& editor) {
        const int from = std::min(editor.caret(), editor.anchor()),
                  to = std::max(editor.caret(), editor.anchor());
        const TextEditor::Range found = editor.find_text(text, from, flags);
        return found.to && found.from == from && found.to == to && editor.insert_string(with);
    });
    // Goes on to the next match even if nothing was replaced. Its own result is dropped, so the
    // status tells only of the replacement.
    findMatchItem(flags, text);
    return status;
}

int ZrEdInplaceTextEditor::replaceAllMatchItems(int flags, const ZrString& text, const ZrString& with)
{
    int count = 0;
    // The lambda hands the number out through `count`, which stays 0 if change never calls it. A
    // count of 0 is reported as no change.
    change([&](TextEditor& editor) { return (count = editor.replaceAll(text, with, flags)) > 0; });
    return count;
}

// --- The object, and how it is shown ---

bool ZrEdInplaceTextEditor::isTableCell() const
{
    return engine() && IPE_Editor::editor()->isCell();
}

bool ZrEdInplaceTextEditor::isParagraphSupported() const
{
    return engine() && IPE_Editor::editor()->mayHaveTabs();
}

bool ZrEdInplaceTextEditor::rulerSupported() const
{
    return isParagraphSupported() && IPE_Editor::editor()->hasColumn();
}

bool ZrEdInplaceTextEditor::isSimpleMtext() const
{
    return engine() && IPE_Editor::editor()->isSimple();
}

bool ZrEdInplaceTextEditor::isMultiAttribute() const
{
    return engine() && IPE_Editor::editor()->isAttribute();
}

int ZrEdInplaceTextEditor::getAlignmentFromAttachment() const
{
    if (!engine())
        return 0;
    constexpr int perRow = 3;
    const TextEditor::Sheet& sheet = engine()->state().sheet;
    const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(sheet.style);
    // Attachments count from 1 in rows of three. For 6 the place is 5: a horizontal text gives 5 %
    // 3 + 1 = 3, right, and a vertical one 5 / 3 + 1 = 2, middle. A style that can't be opened
    // counts as horizontal.
    const int place = sheet.attachment - 1;
    return (style && style->isVertical() ? place / perRow : place % perRow) + 1;
}

ZrCmColor ZrEdInplaceTextEditor::layerColor() const
{
    // Without an open text, or with one that has no layer yet, the current layer of the drawing
    // answers.
    const ZrDbObjectId id = engine() ? engine()->entity().layerId() : ZrDbObjectId();
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(id.isNull() ? curDwg->clayer() : id);
    return layer ? layer->color() : ZrCmColor();
}

Status ZrEdInplaceTextEditor::enableWysiwyg()
{
    // ShowsReadable is the opposite of wysiwyg, so it is run only while wysiwyg is false. Without
    // an open text that is so too, and run then refuses.
    return wysiwyg() ? Zorv::eOk : run(TextAction::ShowsReadable);
}

bool ZrEdInplaceTextEditor::wysiwyg() const
{
    const IPE_Editor* const editor = IPE_Editor::editor();
    return editor && !isTextActionOn(*editor, TextAction::ShowsReadable);
}

Status ZrEdInplaceTextEditor::invokeFieldDialog()
{
    const IPE_Editor* const editor = IPE_Editor::editor();
    return editor ? showMenu(TextMenu::Fields, editor->getIMEinputBarPosition()) : Zorv::eBadArgument;
}

bool ZrEdInplaceTextEditor::annotative() const
{
    return engine() && IPE_Editor::editor()->annotative();
}

Status ZrEdInplaceTextEditor::setAnnotative(bool isAnnotative)
{
    return changeOpen([=](IPE_Editor& editor) { return editor.set_annotative(isAnnotative); });
}

bool ZrEdInplaceTextEditor::canExitInplaceEditor() const
{
    return engine() && IPE_Editor::editor()->mayEnd();
}

Status ZrEdInplaceTextEditor::setCanExitInplaceEditor(bool may)
{
    return changeOpen([=](IPE_Editor& editor) { return editor.setMayEnd(may), true; });
}

bool ZrEdInplaceTextEditor::isOn(TextSetting setting) const
{
    // Without an open text the free function answers; the `::` is needed because this member hides
    // it. setOn, by contrast, needs an open text.
    return engine() ? IPE_Editor::editor()->isOn(setting) : ::isOn(setting);
}

Status ZrEdInplaceTextEditor::setOn(TextSetting setting, bool isOn)
{
    return changeOpen([=](IPE_Editor& editor) {
        // The editor can only toggle, so the state is compared first. Asking for the state it
        // already has succeeds and changes nothing.
        if (editor.isOn(setting) != isOn)
            editor.toggle(setting);
        return true;
    });
}

void ZrEdInplaceTextEditor::setToolbarHidden(bool isHidden)
{
    // Kept here so that toolbarHidden can answer without asking the host. No open text is needed.
    m_isToolbarHidden = isHidden;
    textEditorHost().hideToolbar(isHidden);
}

void ZrEdInplaceTextEditor::setToolbarOptionHidden(bool areHidden)
{
    m_areOptionsHidden = areHidden;
    textEditorHost().hideToolbarOptionItems(areHidden);
}

bool ZrEdInplaceTextEditor::forcedOpaqueBackground() const
{
    return engine() && IPE_Editor::editor()->needsBackground();
}

Status ZrEdInplaceTextEditor::showMenu(TextMenu menu, const ZrPoint<int>& place)
{
    return changeOpen([&](IPE_Editor& editor) {
        // Menus that depend on what the text may have are checked here; symbols, fields and the
        // whole menu fall through to true. A menu that isn't offered isn't shown, and the call
        // fails.
        const bool isOffered = menu == TextMenu::Columns                            ? editor.mayHaveColumns()
                               : menu == TextMenu::Attachment                       ? editor.hasColumn()
                               : menu == TextMenu::Lines || menu == TextMenu::Lists ? editor.mayHaveTabs()
                                                                                    : true;
        if (isOffered)
            showTextMenu(editor, menu, place);
        return isOffered;
    });
}
