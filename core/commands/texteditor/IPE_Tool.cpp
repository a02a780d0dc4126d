/*
 * Turns keys, clicks and pointer moves into calls to the editor while perform_edit() waits. A key
 * is tried as a shortcut, then as a way out of a cell or line, then as a key for moving or
 * erasing; what is left arrives as a letter in Char(). KeyDown() leaves m_isShortcut behind for
 * Char(), so that the letter of a shortcut isn't typed as well. A drag lasts from the button's
 * press to its release by way of m_isDragging, and m_doubleClick lets a third click select a
 * paragraph. Any input may end the edit, so the code asks isFinished() before it goes on where
 * that matters.
 */
#include "texteditor/IPE_Tool.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cwctype>
#include <utility>

#include "application/alerts.h"
#include "database/classic_print.h"
#include "pal/clock.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "texteditor/constraint_texts.h"
#include "texteditor/editor_host.h"
#include "texteditor/IPE_Editor.h"
#include "texteditor/text_actions.h"
#include "texteditor/text_corrections.h"
#include "window/ZrApView.h"
#include "window/ZrApViewImp.h"

namespace Key = zr::Key;

namespace
{
// Keys change the text as it is without what an input method composes.
class WithoutComposition
{
public:
    // The composition is copied before compose({}) empties it; the destructor needs the copy.
    explicit WithoutComposition(IPE_Tool& tool, IPE_Editor& editor)
        : m_tool(tool), m_editor(editor), m_composition(editor.composition())
    {
        if (!m_composition.letters.empty())
            editor.compose({});
    }
    ~WithoutComposition()
    {
        // After the end it isn't put back, or unfinished letters would get into the text that is
        // kept.
        if (!m_composition.letters.empty() && !m_tool.isFinished())
            m_editor.compose(m_composition);
    }
    // A copy would put the composition back a second time.
    WithoutComposition(const WithoutComposition&) = delete;
    WithoutComposition& operator=(const WithoutComposition&) = delete;

private:
    IPE_Tool& m_tool;
    IPE_Editor& m_editor;
    const TextEditor::Composition m_composition;
};
} // namespace

IPE_Tool::IPE_Tool(IPE_Editor& editor) : m_editor(editor)
{
    constexpr int milliseconds = 500;
    // The timer holds a plain pointer to the editor, so the tool has to be gone, and the timer
    // with it, before the editor is.
    if (ZrApViewImp* const view = ZrApViewImp::getImp(curView()))
        m_blinkTimer = view->addTimer(milliseconds, blink, &editor, true);
}

IPE_Tool::~IPE_Tool()
{
    if (ZrApViewImp* const view = ZrApViewImp::getImp(curView()))
        view->removeTimer(m_blinkTimer);
}

bool IPE_Tool::blink(void* editor, unsigned long long)
{
    static_cast<IPE_Editor*>(editor)->toggle_cursor();
    return true;
}

bool IPE_Tool::isHeld(int key) const
{
    // During press() the keys it was given count; otherwise the keyboard is asked.
    return m_heldKeys ? std::ranges::count(*m_heldKeys, key) > 0
                      : Quenlark::Zorvexa::PAL::Operation::isKeyPressed(key);
}

void IPE_Tool::press(unsigned key, wchar_t letter, const std::vector<int>& heldKeys)
{
    m_heldKeys = heldKeys;
    // The letter follows only if the key itself had no use.
    if (!KeyDown(key, 1, 0, nullptr) && letter)
        Char(static_cast<unsigned>(letter), 1, 0, nullptr);
    // Otherwise isHeld() would go on answering from this list instead of the keyboard.
    m_heldKeys.reset();
}

void IPE_Tool::hasChanged()
{
    // Any input after a double click means that the next click is no third one.
    m_doubleClick.reset();
    m_editor.showCaret(true);
    textEditorHost().updateToolbar();
}

void IPE_Tool::hasTyped()
{
    hasChanged();
    // Only after keys: a click or drag must not move the view under the pointer.
    m_editor.scroll_cursor();
}

// --- The pointer ---

void IPE_Tool::LButtonDown(unsigned, ZrPoint<int> point, void*)
{
    // Done first, since taking letters out shifts the places behind them, and the click is to be
    // looked up in what remains.
    m_editor.compose({});
    const ZrGePoint2d at = m_editor.pixel_to_editor(point);
    // The frame comes before the letters, so its handles work even where they touch the text.
    if (m_editor.frame().press(at)) {
        hasChanged();
        return;
    }
    if (!m_editor.frame().contains(at)) {
        // While an expression is written, a click on a constraint puts in its name. Elsewhere a
        // click beside the text ends the edit.
        const ZrString name = m_editor.isExpression() ? constraintNameAt(point) : ZrString();
        name.empty() ? m_editor.clickBeside(point) : void(m_editor.insert_string(name));
        return;
    }
    constexpr int pixels = 4, milliseconds = 500;
    // A third click counts within 500 ms and 4 pixels of the double click. After one at (100,
    // 100), a click at (103, 98) selects the paragraph, while one at (105, 100) just moves the
    // caret.
    if (m_doubleClick && zr::clockNow() - m_doubleClick->time <= milliseconds &&
        std::abs(point.x - m_doubleClick->place.x) <= pixels &&
        std::abs(point.y - m_doubleClick->place.y) <= pixels) {
        m_editor.select_paragraph();
    } else {
        m_editor.moveTo(m_editor.placeAt(at), isHeld(Key::Shift));
        m_isDragging = true;
    }
    hasChanged();
}

void IPE_Tool::LButtonUp(unsigned, ZrPoint<int>, void*)
{
    m_editor.frame().release();
    // Only a press that began on the letters can pick something to match, not the release of a
    // handle.
    if (std::exchange(m_isDragging, false) && m_editor.matchPicked())
        hasChanged();
}

void IPE_Tool::LButtonDblClk(unsigned, ZrPoint<int> point, void*)
{
    const ZrGePoint2d at = m_editor.pixel_to_editor(point);
    if (m_editor.frame().doubleClick(at)) {
        // What the frame does on a double click may have ended the edit; then the toolbar is left
        // alone.
        if (!isFinished())
            hasChanged();
        return;
    }
    if (!m_editor.selectStackAt(at)) {
        m_editor.moveTo(m_editor.placeAt(at), false);
        m_editor.select_word();
    }
    // Otherwise a small move before the release would change the selected word.
    m_isDragging = false;
    hasChanged();
    // Has to follow hasChanged(), which forgets the last double click.
    m_doubleClick = {point, zr::clockNow()};
}

// Beside the letters a click for the menu leaves the caret alone: a symbol goes where the user was writing.
bool IPE_Tool::isOnLetters(ZrGePoint2d point) const
{
    const auto place = static_cast<std::size_t>(m_editor.placeAt(point));
    const zr::LetterPlace& letter = m_editor.letters().places[place];
    const double near = letter.look.height;
    // With letters 10 high, the point may be less than 20 to either side of the nearest place, and
    // between 10 below its start and 5 above its top.
    return std::fabs(point.x - letter.start.x) < 2 * near && point.y > letter.start.y - near &&
           point.y < letter.start.y + letter.high + near / 2;
}

void IPE_Tool::RButtonDown(unsigned, ZrPoint<int> point, void*)
{
    m_editor.compose({});
    m_isDragging = false;
    const ZrGePoint2d at = m_editor.pixel_to_editor(point);
    // A selection stays, as the menu is to work on it. Otherwise a stack under the pointer is
    // selected, and only then does the caret move.
    if (!m_editor.hasSelection() && !m_editor.selectStackAt(at) && isOnLetters(at))
        m_editor.moveTo(m_editor.placeAt(at), false);
    hasChanged();
    showTextMenu(m_editor);
    // Once more, since the menu may have changed the text or the selection.
    hasChanged();
}

void IPE_Tool::MouseMove(unsigned, ZrPoint<int> point, void*)
{
    const ZrGePoint2d at = m_editor.pixel_to_editor(point);
    // The frame is asked in any case, as it may be dragging a handle of its own.
    if (!m_editor.frame().drag(at) && !m_isDragging)
        return;
    if (m_isDragging)
        m_editor.moveTo(m_editor.placeAt(at), true);
    hasChanged();
}

// --- Keys ---

bool IPE_Tool::KeyDown(unsigned key, unsigned, unsigned, void*)
{
    // Lives until the return, so the composition comes back only after the key has done its work.
    const WithoutComposition keys(*this, m_editor);
    m_isShortcut = takesShortcut(key);
    const bool isTaken = m_isShortcut || takesSpecialKey(key);
    // Escape, Enter or a way out may have ended the edit; then there is no caret to scroll to.
    if (isTaken && !isFinished())
        hasTyped();
    return isTaken;
}

bool IPE_Tool::takesShortcut(unsigned key)
{
    constexpr wchar_t joiningBlank = L'\u00A0';
    if (key == Key::Space && isHeld(Key::Alt))
        return m_editor.new_char(joiningBlank);
    const TextAction action = isHeld(Key::Control) ? textShortcut(key, isHeld(Key::Shift)) : TextAction::None;
    // Called for None, too, and must succeed then, or each plain key would beep.
    if (!runTextAction(m_editor, action))
        beep();
    // A shortcut that could do nothing still counts as taken, so that its letter isn't typed.
    return action != TextAction::None;
}

void IPE_Tool::moveCaret(int place)
{
    // At either end of the text the arrows ask for a place one too far, -1 or length() + 1, so
    // moveTo() has to keep within the text.
    m_editor.moveTo(place, isHeld(Key::Shift));
}

// Tab and Enter, with Shift the way back; arrows where the text ends, with Ctrl from anywhere.
bool IPE_Tool::leavesCell(unsigned key)
{
    const bool isBack = isHeld(Key::Shift), leavesAnywhere = isHeld(Key::Control);
    const int caret = m_editor.caret(), end = m_editor.length();
    const auto leaves = [&](int exit, bool isAtEnd) {
        // If there is no neighbour or letters are selected this is false, and the arrow moves the
        // caret as usual.
        return (isAtEnd || leavesAnywhere) && m_editor.exit_with_cursor(exit);
    };
    switch (key) {
    case Key::Tab: m_editor.leaveCell(isBack ? CellExit::Left : CellExit::Right); return true;
    case Key::Enter:
        // With Alt a new line goes into the cell itself.
        isHeld(Key::Alt) ? void(m_editor.new_char(L'\n'))
                         : m_editor.leaveCell(isBack ? CellExit::Up : CellExit::Down);
        return true;
    case Key::Left: return leaves(CellExit::Left, caret == 0);
    case Key::Right: return leaves(CellExit::Right, caret == end);
    // The line of the caret begins at 0 only if it is the first one.
    case Key::Up: return leaves(CellExit::Up, m_editor.beginningOfLine(caret) == 0);
    case Key::Down: return leaves(CellExit::Down, m_editor.endOfLine(caret) == end);
    default: return false;
    }
}

// Of several single ones: arrows where it ends, Tab, and what erases an empty one.
bool IPE_Tool::leavesLine(unsigned key)
{
    // Asked for each text that isn't a cell. One without neighbours gets false from leaveLine(),
    // and the key keeps its usual meaning.
    const int caret = m_editor.caret(), end = m_editor.length();
    const auto leaves = [&](int exit, bool isPossible) {
        return isPossible && !m_editor.hasSelection() && m_editor.leaveLine(exit);
    };
    switch (key) {
    // Tab leaves even when letters are selected; the other keys don't.
    case Key::Tab: return m_editor.leaveLine(isHeld(Key::Shift) ? CellExit::Up : CellExit::Down);
    case Key::Left: return leaves(CellExit::Up, caret == 0);
    case Key::Right: return leaves(CellExit::Down, caret == end);
    case Key::Up: return leaves(CellExit::Up, true);
    case Key::Down: return leaves(CellExit::Down, true);
    // Only an empty line is left this way; otherwise the key erases.
    case Key::Backspace: return leaves(CellExit::Up, end == 0);
    case Key::Delete: return leaves(CellExit::Down, end == 0);
    default: return false;
    }
}

bool IPE_Tool::takesSpecialKey(unsigned key)
{
    if (m_editor.isCell() ? leavesCell(key) : leavesLine(key))
        return true;
    constexpr int linesOfPage = 10;
    const bool byWords = isHeld(Key::Control);
    IPE_Editor& editor = m_editor;
    const int caret = editor.caret();
    const auto from = std::min(caret, editor.anchor()), to = std::max(caret, editor.anchor());
    // A plain arrow goes to the end of the selection on its side: with 4 to 9 selected, Left goes
    // to 4 and Right to 9, wherever the caret was.
    const bool leavesSelection = editor.hasSelection() && !isHeld(Key::Shift) && !byWords;
    switch (key) {
    case Key::Escape:
        // One thing at a time: a drag in the frame is given up first, then the matching, and only
        // then the edit.
        editor.frame().cancel() || editor.endMatching() || editor.verify_exit(false);
        return true;
    case Key::Enter:
        // A line, an expression and Ctrl end the edit. Otherwise Alt begins a new column, and
        // where that can't be done a new paragraph follows.
        if (!editor.hasParagraphs() || editor.isExpression() || isHeld(Key::Control))
            editor.verify_exit(true);
        else if (!isHeld(Key::Alt) || !editor.breakColumn())
            editor.new_paragraph();
        return true;
    case Key::Insert: m_overwrites = !m_overwrites; return true;
    case Key::Tab:
        // The letter that may follow is dropped in Char(), as a tab is below the blank.
        if (!editor.mayHaveTabs())
            return false;
        editor.new_char(L'\t');
        beginTypedList(editor);
        return true;
    case Key::Left:
        moveCaret(byWords ? editor.find_beginning_of_word(caret) : leavesSelection ? from : caret - 1);
        return true;
    case Key::Right:
        moveCaret(byWords ? editor.find_end_of_word(caret) : leavesSelection ? to : caret + 1);
        return true;
    case Key::Up: moveCaret(editor.lineAbove(caret, 1)); return true;
    // A negative count goes down.
    case Key::Down: moveCaret(editor.lineAbove(caret, -1)); return true;
    case Key::PageUp: moveCaret(editor.lineAbove(caret, linesOfPage)); return true;
    case Key::PageDown: moveCaret(editor.lineAbove(caret, -linesOfPage)); return true;
    case Key::Home: moveCaret(byWords ? 0 : editor.beginningOfLine(caret)); return true;
    case Key::End: moveCaret(byWords ? editor.length() : editor.endOfLine(caret)); return true;
    case Key::Backspace:
        // The first that has something to do wins: the selection, then the mark of a list, then a
        // letter or a word. The key is taken even if there was nothing to erase.
        editor.delete_selection() || editor.removeListMark() ||
            editor.erase(byWords ? editor.find_beginning_of_word(caret) : caret - 1, caret);
        return true;
    case Key::Delete:
        editor.delete_selection() ||
            editor.erase(caret, byWords ? editor.find_end_of_word(caret) : caret + 1);
        return true;
    default: return false;
    }
}

void IPE_Tool::Char(unsigned letter, unsigned, unsigned, void*)
{
    constexpr unsigned erases = 127;
    // The flag is cleared with each letter, so it holds back just one. Letters below the blank
    // belong to keys such as Enter and Backspace, which KeyDown() deals with.
    if (std::exchange(m_isShortcut, false) || letter < L' ' || letter == erases || isFinished())
        return;
    const WithoutComposition keys(*this, m_editor);
    const int caret = m_editor.caret();
    // Overwriting selects the next letter, so that the new one replaces it: x typed at 1 in abc
    // gives axc. The end of a line is never replaced, or two lines would become one.
    if (m_overwrites && !m_editor.hasSelection() && caret < m_editor.length() &&
        m_editor.letterAt(caret) != L'\n')
        m_editor.select(caret, caret + 1);
    m_editor.new_char(static_cast<wchar_t>(letter));
    // Any other sign ends a word, which can then be corrected. It has to be in the text already.
    if (!zrutIsAlNum(static_cast<wchar_t>(letter)))
        correctTypedWord(m_editor);
    // A blank may complete the mark of a list, as Tab does.
    if (letter == L' ')
        beginTypedList(m_editor);
    hasTyped();
}
