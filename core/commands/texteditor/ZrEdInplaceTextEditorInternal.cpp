/*
 * Adds to the in-place editor what dimension texts, a caller's own strings and direct access to
 * the letters need. It works on the same open text, reached through engine() or
 * IPE_Editor::editor(), and its edits are lambdas for change that return whether they did
 * anything. Positions are places in the text, where a code such as \X or a custom string takes one
 * place, and ranges leave out their end. Questions about dimensions go through dimension(), which
 * is null for other texts. The selection is handed out as an object that looks at the open text
 * anew with each question.
 */
#include "texteditor/ZrEdInplaceTextEditorInternal.h"

#include <algorithm>
#include <cstdlib>

#include "database/ZrDbDimension.h"
#include "texteditor/IPE_DimensionControl.h"
#include "texteditor/IPE_Editor.h"
#include "texteditor/text_questions.h"
#include "variables/system_variables.h"

using Status = Zorv::ErrorStatus;

// An object of its own beside ZrEdInplaceTextEditor::current(). Both reach the same open text,
// because that is kept by IPE_Editor and not by either of them.
ZrEdInplaceTextEditorInternal* ZrEdInplaceTextEditorInternal::current()
{
    static ZrEdInplaceTextEditorInternal one;
    return &one;
}

Status ZrEdInplaceTextEditorInternal::invoke(ZrDbObjectId dimension)
{
    close(kExitSave);
    // Here a failed start is reported, while invoke for a text returns eOk whatever
    // IPEInvokeEditorOn answers.
    return IPEInvokeEditorOnDimension(dimension) ? Zorv::eOk : Zorv::eBadArgument;
}

bool ZrEdInplaceTextEditorInternal::isOn(TextAction action) const
{
    const IPE_Editor* const editor = IPE_Editor::editor();
    return editor && isTextActionOn(*editor, action);
}

// --- Dimensions ---

ZrDbDimension* ZrEdInplaceTextEditorInternal::dimension() const
{
    // The cast gives null for an entity of another kind, so the result also tells whether a
    // dimension is edited.
    return engine() ? ZrDbDimension::cast(&engine()->entity()) : nullptr;
}

bool ZrEdInplaceTextEditorInternal::everythingUnderlined() const
{
    for (int place = 0; place < endOfText(); ++place)
        if (!engine()->has(TextEditor::Format::Underline, place))
            return false;
    // The loop finds nothing to object to in an empty text, so this keeps "everything" from being
    // true of no letters.
    return endOfText() > 0;
}

Status ZrEdInplaceTextEditorInternal::toggleDimUnderline()
{
    return change([&](TextEditor& text) {
        // Toggling needs the whole text selected, which moves the caret, so its place is noted
        // before and restored after. The selection that the user had isn't noted.
        const int caret = text.caret();
        text.select_all();
        const bool isDone = isDimension() && text.toggle(TextEditor::Format::Underline);
        text.moveTo(caret, false);
        return isDone;
    });
}

bool ZrEdInplaceTextEditorInternal::dimbreakFound() const
{
    return isDimension() && engine()->contents().find(L"\\X") != ZrString::npos;
}

Status ZrEdInplaceTextEditorInternal::toggleDimBreak()
{
    // Without a break the BelowLine action is run, and with one the break is erased. A text that
    // is no dimension counts as having none and takes the first way, where run decides whether it
    // is possible.
    if (!dimbreakFound())
        return run(TextAction::BelowLine);
    return change([](TextEditor& text) {
        for (int place = 0; place < text.length(); ++place)
            if (text.codeOf(place) == L"\\X")
                return text.erase(place, place + 1);
        return false;
    });
}

Status ZrEdInplaceTextEditorInternal::tweakDimension(const wchar_t* variable, const ZrDbHeaderValue& value)
{
    return change([&](TextEditor& text) { return isDimension() && text.setVariables({{variable, value}}); });
}

Status ZrEdInplaceTextEditorInternal::updateDimension()
{
    // The lambda alters nothing. It is passed for what change itself does around a lambda that
    // succeeds, and is refused for other texts.
    return change([&](TextEditor&) { return isDimension(); });
}

ZrEdInplaceTextEditorInternal::DimType ZrEdInplaceTextEditorInternal::dimType() const
{
    // Takes the place where the selection begins, or the caret without one. Other texts get the
    // end instead, where no code is read, and so come out as Letters.
    const int place = isDimension() ? std::min(engine()->caret(), engine()->anchor()) : endOfText();
    const ZrString code = place < endOfText() ? engine()->codeOf(place) : ZrString();
    return code == ZrDbDimension::valueMark       ? DimType::Primary
           : code == ZrDbDimension::alternateMark ? DimType::Alternate
                                                  : DimType::Letters;
}

int ZrEdInplaceTextEditorInternal::mixedState() const
{
    using Format = TextEditor::Format;
    int mixed = 0;
    // Each place is compared with the first selected one, and a difference sets the bit whose
    // number is the format's enum value. If 3 to 6 is selected and only 3 and 4 are bold, place 5
    // differs and sets the bit of Bold. Fewer than two selected places, or a text that is no
    // dimension, give 0.
    const int from = isDimension() ? std::min(engine()->caret(), engine()->anchor()) : 0;
    const int to = isDimension() ? std::max(engine()->caret(), engine()->anchor()) : 0;
    for (const Format format : {Format::Bold, Format::Italic, Format::Underline, Format::Overline})
        for (int place = from + 1; place < to; ++place)
            if (engine()->has(format, place) != engine()->has(format, from))
                mixed |= 1 << static_cast<int>(format);
    return mixed;
}

// --- What is selected ---

template <class Matches> static bool hasSelected(const Matches& matches)
{
    const IPE_Editor* const text = IPE_Editor::editor();
    // Without an open text both ends are 0 and the loop never runs, so `text` isn't dereferenced.
    // The same happens when caret and anchor are equal.
    const int end = text ? std::max(text->caret(), text->anchor()) : 0;
    for (int place = text ? std::min(text->caret(), text->anchor()) : 0; place < end; ++place)
        if (matches(*text, place))
            return true;
    return false;
}

static bool isCustom(const TextEditor& text, int place)
{
    // A custom string stands in the text as a single letter from a range reserved for it, both
    // ends included.
    const wchar_t letter = text.letterAt(place);
    return letter >= zr::TextUnit::FirstCustom && letter <= zr::TextUnit::LastCustom;
}

bool ZrEdInplaceTextEditorSelection::primarySelected() const
{
    return hasSelected([](const TextEditor& text, int place) {
        return ZrDbDimension::cast(&text.entity()) && text.codeOf(place) == ZrDbDimension::valueMark;
    });
}

bool ZrEdInplaceTextEditorSelection::alternateSelected() const
{
    return hasSelected([](const TextEditor& text, int place) {
        return ZrDbDimension::cast(&text.entity()) && text.codeOf(place) == ZrDbDimension::alternateMark;
    });
}

bool ZrEdInplaceTextEditorSelection::customSelected() const
{
    return hasSelected(isCustom);
}

bool ZrEdInplaceTextEditorSelection::isSingleCustomActive() const
{
    const IPE_Editor* const text = IPE_Editor::editor();
    // customSelected is true only with an open text, so it must come before `text` is used. With a
    // distance of 1 the selected place can only be the custom string.
    return customSelected() && std::abs(text->caret() - text->anchor()) == 1;
}

const ZrEdInplaceTextEditorSelection* ZrEdInplaceTextEditorInternal::selection() const
{
    // One object serves every selection and holds none: a pointer that was kept answers for what
    // is selected when it is asked. Null means that nothing is selected now.
    static const ZrEdInplaceTextEditorSelection one;
    return engine() && engine()->hasSelection() ? &one : nullptr;
}

bool ZrEdInplaceTextEditorInternal::getTextAutocorrectCaps() const
{
    // Any value other than 1 counts as off; the setter writes 1 or 0.
    return getSysVarInt(L"TEXTAUTOCORRECTCAPS") == 1;
}

void ZrEdInplaceTextEditorInternal::setTextAutocorrectCaps(bool isOn)
{
    setSysVarInt(L"TEXTAUTOCORRECTCAPS", isOn);
}

// --- Texts of a caller ---

Status ZrEdInplaceTextEditorInternal::addCustomString(int id, const ZrString& written, const ZrString& shown)
{
    // Each id has two forms. customString gives back only the shown one, and an empty string for
    // an unknown id.
    return change([&](TextEditor& text) { return text.set_custom_string(id, {written, shown}); });
}

ZrString ZrEdInplaceTextEditorInternal::customString(int id) const
{
    const TextEditor::Custom* const custom = engine() ? engine()->custom(id) : nullptr;
    return custom ? custom->shown : ZrString();
}

Status ZrEdInplaceTextEditorInternal::insertCustom(int id)
{
    return change([=](TextEditor& text) { return text.insert_custom(id); });
}

Status ZrEdInplaceTextEditorInternal::removeCustom(int id)
{
    return change([=](TextEditor& text) {
        // A negative place means that the string isn't in the text, and nothing is erased. One
        // call takes away one occurrence.
        const int place = text.find_custom(id);
        return place >= 0 && text.erase(place, place + 1);
    });
}

Status ZrEdInplaceTextEditorInternal::removeAllCustomStrings()
{
    return change([](TextEditor& text) { return text.remove_all_custom_strings(), true; });
}

// --- Letters ---

Status ZrEdInplaceTextEditorInternal::insertMText(const ZrString& contents)
{
    return change([&](TextEditor& text) { return text.insert_mtext(contents); });
}

Status ZrEdInplaceTextEditorInternal::deleteEverything()
{
    return change([](TextEditor& text) {
        text.select_all();
        return text.delete_selection();
    });
}

ZrString ZrEdInplaceTextEditorInternal::getMText() const
{
    // Gives the letters of the places, while getMTextContent gives the contents with their codes,
    // in which dimbreakFound looks for \X.
    return engine() ? engine()->lettersBetween(0, endOfText()) : ZrString();
}
ZrString ZrEdInplaceTextEditorInternal::getMTextContent() const
{
    return engine() ? engine()->contents() : ZrString();
}
ZrString ZrEdInplaceTextEditorInternal::getSelectionMTextContent() const
{
    return engine() ? engine()->get_selection_mtext() : ZrString();
}

Status ZrEdInplaceTextEditorInternal::findText(const ZrString& text, int flags, int& index) const
{
    const TextEditor::Range found = engine() ? engine()->find_text(text, 0, flags) : TextEditor::Range{};
    // The end tells whether there is a match, as the beginning can't: a match at the very start
    // has `from` 0, but its end is at least 1. On failure the index is -1.
    index = found.to ? found.from : -1;
    return found.to ? Zorv::eOk : Zorv::eBadArgument;
}

Status ZrEdInplaceTextEditorInternal::setCursorPosition(int index)
{
    // A selection whose ends are equal is just a caret.
    return makeSelection(index, index);
}

Status ZrEdInplaceTextEditorInternal::delCursorCharsInLine(int count)
{
    return change([=](TextEditor& text) {
        const int caret = text.caret();
        // The letter right before the caret stays: with the caret at 10 and a count of 3, places 7
        // and 8 go and 9 is kept. A count of 1 would leave nothing to erase and is refused, as is
        // a range that begins before the line does.
        return count > 1 && caret - count >= text.beginningOfLine(caret) &&
               text.erase(caret - count, caret - 1);
    });
}

Status ZrEdInplaceTextEditorInternal::setMultiplierHeight(double factor)
{
    // The factor applies to the height in the text's sheet, not to that of the selected letters: 2
    // with a sheet height of 2.5 sets 5.
    return change([=](TextEditor& text) { return text.set_height(factor * text.state().sheet.height); });
}

// --- How it is edited ---

bool ZrEdInplaceTextEditorInternal::isInMatchPropertiesState() const
{
    return engine() && IPE_Editor::editor()->isMatching();
}

Status ZrEdInplaceTextEditorInternal::startMatchPropertiesState(bool isSticky)
{
    return run(isSticky ? TextAction::MatchOften : TextAction::MatchOnce);
}

Status ZrEdInplaceTextEditorInternal::endMatchPropertiesState()
{
    return engine() && IPE_Editor::editor()->endMatching() ? Zorv::eOk : Zorv::eBadArgument;
}

bool ZrEdInplaceTextEditorInternal::isConstraint() const
{
    return engine() && IPE_Editor::editor()->isExpression();
}

double ZrEdInplaceTextEditorInternal::annoScaleFactor() const
{
    // Without an open text the factor is 1, so heights multiplied by it stay as they are.
    return engine() ? unitOfHeights(*IPE_Editor::editor()) : 1;
}

ZrPoint<int> ZrEdInplaceTextEditorInternal::getScrollDelta() const
{
    return engine() ? IPE_Editor::editor()->lastScroll() : ZrPoint<int>{0, 0};
}

Status ZrEdInplaceTextEditorInternal::suspendTextEditor(const std::function<void()>& meanwhile)
{
    // An empty function is refused here, because calling it later would throw.
    if (!engine() || !meanwhile)
        return Zorv::eBadArgument;
    // The function is captured by value, so it doesn't depend on how long the caller's own object
    // lives.
    IPE_Editor::editor()->ask([meanwhile](IPE_Editor&) { meanwhile(); });
    redraw();
    return Zorv::eOk;
}

std::vector<ZrGePoint3d> ZrEdInplaceTextEditorInternal::getInplaceEditorBounds() const
{
    if (!engine())
        return {};
    const auto corners = IPE_Editor::editor()->corners();
    return {corners.begin(), corners.end()};
}
