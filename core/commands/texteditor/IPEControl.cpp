// Texts that programs search and change in the editor, with or without showing it.
#include "texteditor/IPEControl.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "application/current_drawing.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbText.h"
#include "display/pixel_conversions.h"
#include "documents/ZrApDocImpDocument.h"
#include "spellcheck/ZrImpSpeller.h"
#include "texteditor/IPE_Editor.h"

namespace
{
// One session on one entity, which has to stay valid until end() writes the contents back. It goes
// on from call to call, so caret and selection of one step are where the next begins.
class ControlledEditor : public IPE_Editor
{
public:
    explicit ControlledEditor(const IPEControl& control)
        : IPE_Editor(*control.entity, control.settings), m_maybeSeen(control.graphics)
    {
        // A first search without a start of its own thus begins at the first letter.
        moveTo(0, false);
        if (control.command == IPEControl::Start)
            beSeen();
    }

    const ZrDbDatabase* drawing() const { return m_drawing; }

    // Takes the editor from the view first, then writes the text to the entity.
    void end(bool restoresView)
    {
        if (m_isSeen)
            hide(restoresView);
        writeEditedText(entity(), contents());
    }

    void run(IPEControl& control)
    {
        // Stays 0 for a Start, and for a search that finds nothing.
        control.result = 0;
        switch (control.command) {
        case IPEControl::Find: find(control); break;
        case IPEControl::Replace: replace(control); break;
        case IPEControl::ReplaceAll:
            control.replaceCount = replaceAll(control.findText, control.newText, control.findFlags);
            control.result = control.replaceCount > 0;
            break;
        case IPEControl::Spell: spell(control); break;
        default: break;
        }
        if (m_isSeen)
            redraw();
    }

private:
    void beSeen() // from the first find on, at the latest
    {
        // Shows the editor once, and not at all if the call that opened the session had graphics
        // off.
        if (m_maybeSeen && !std::exchange(m_isSeen, true))
            show(Caret::Hidden);
    }

    int beginningOf(const IPEControl& control) const
    {
        // The greater end of the selection, whichever way it was made: after a match from 5 to 9
        // the search goes on at 9 and doesn't find the same again.
        return control.start < 0 ? std::max(caret(), anchor()) : control.start;
    }

    void find(IPEControl& control)
    {
        const Range found = find_text(control.findText, beginningOf(control), control.findFlags);
        // A match ends at 1 or later, so an end of 0 means none.
        if (found.to)
            take(found, control);
    }

    void replace(IPEControl& control)
    {
        control.replaceCount = 0;
        const int selected = std::abs(caret() - anchor());
        // Only an empty replacement of the whole, non-empty text is refused; the text stays as it
        // was.
        if (control.newText.empty() && selected == length() && selected) {
            control.result = -1; // a text can't vanish as a whole
            return;
        }
        // Replaces what is selected, as a rule the last match. Count and result are the same
        // number.
        control.replaceCount = control.result = insert_string(control.newText);
        // An empty range at the caret after the insertion.
        control.matchAbsolute = {caret(), caret()};
    }

    void spell(IPEControl& control)
    {
        control.suggestions.clear();
        // Without a speller the result stays 0, as if no word were wrong.
        const ZrImpSpeller* const speller = currentSpeller(IfMissing::BeQuiet);
        if (!speller)
            return;
        // Each round goes on behind the last word, and an empty word ends the search. The first
        // word that fails is taken, so the caller repeats the command for the next one.
        for (Word word = nextWord(beginningOf(control)); !word.text.empty(); word = nextWord(word.to)) {
            // Words that hold a Measure unit are passed over, as are those that the speller knows.
            if (word.text.find(zr::TextUnit::Measure) != ZrString::npos || speller->verify(word.text))
                continue;
            control.word = word.text;
            control.suggestions = speller->GetSuggestWordsList(word.text);
            return take({word.from, word.to}, control);
        }
    }

    void take(Range found, IPEControl& control)
    {
        control.result = 1;
        // Selecting the paragraph is only a step to get its text and, from the anchor, its
        // beginning. If it begins at 20, a match from 25 to 29 is 5 to 9 in it. The match has to
        // be selected afterwards, as Replace works on the selection.
        select_paragraphOf(found.from);
        const int beginning = anchor();
        control.paragraphText = get_selection_text();
        control.matchAbsolute = {found.from, found.to};
        control.matchInParagraph = {found.from - beginning, found.to - beginning};
        select(found.from, found.to);
        // Before the rectangle is asked for, which only a visible editor gives.
        beSeen();
        if (m_isSeen)
            control.matchRect = lookAt(found);
    }

    void select_paragraphOf(int place)
    {
        moveTo(place, false);
        select_paragraph();
    }

    // The drawing that was current when the session began; its closing ends the session.
    const ZrDbDatabase* const m_drawing = curDwg;
    const bool m_maybeSeen;
    bool m_isSeen = false;
};

// At most one session at a time, for all callers.
std::unique_ptr<ControlledEditor> open;

bool isPossible(const IPEControl& control)
{
    // Asked only when a session would begin: no other editor may be active, and the entity has to
    // be a text, a multiline text or a dimension.
    return !IPEIsActive() && (ZrDbText::cast(control.entity) || ZrDbMText::cast(control.entity) ||
                              ZrDbDimension::cast(control.entity));
}

// Who forgets to end it mustn't keep the text of a drawing that goes.
[[maybe_unused]] const bool forgets = onForgetDrawing([](ZrApDocImpDocument* document) {
    // Dropped without end(), so what was changed isn't written to the entity.
    if (open && open->drawing() == document->database())
        open.reset();
});
} // namespace

bool IPEInvoke(IPEControl* control)
{
    if (!control || control->command == IPEControl::None)
        return false;
    // Whoever is refused below finds -1 here, along with the false.
    control->result = -1;
    if (control->command == IPEControl::End) {
        if (!open)
            return false;
        open->end(control->restoreView);
        open.reset();
        control->result = 0;
        return true;
    }
    // A second Start is refused while a session is open. Any other command opens one if need be,
    // so a Find may come first.
    if (open ? control->command == IPEControl::Start : !isPossible(*control))
        return false;
    // Entity, settings and graphics are read here only; later calls go on with those of the first.
    if (!open)
        open = std::make_unique<ControlledEditor>(*control);
    open->run(*control);
    return true;
}
