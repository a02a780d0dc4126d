/*
 * Reads one answer, character by character. RawInput::run empties the engine's short queue m_item,
 * and when nothing is left, next fills it from the first source that has something: a pending
 * cancel, a script, a macro, then the device. A Result without a value means that reading goes on;
 * one with a value ends it and is what GetRawInput returns: the length of the text, 0 for an empty
 * or cancelled answer or a sample, −1 for flushed input. take records the source along with the
 * character, since echo and the special characters of macros depend on it.
 */
#include <cwctype>
#include <string_view>
#include <utility>

#include "application/document_region.h"
#include "application/messages.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "base/old_globals.h"
#include "commandline/recalled_values.h"
#include "commandline/ZrApCommandLineEditorImp.h"
#include "commandline/ZrApInputBufferImp.h"
#include "coordinates/CDig.h"
#include "coordinates/status_line.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocImpDocument.h"
#include "input/message_names.h"
#include "input/private/RawInput.h"
#include "requests/CZrMenuData.h"
#include "requests/DocumentInput.h"
#include "requests/idevpkt.h"
#include "requests/InputRequestRecord.h"
#include "requests/keyword_text.h"
#include "requests/prompts.h"
#include "requests/request_bits.h"
#include "requests/typed_text.h"
#include "throat/CCmdThroat.h"
#include "throat/context_menu.h"
#include "throat/lisp_requests.h"
#include "throat/menu_strings.h"
#include "throat/menus.h"
#include "throat/script_stack.h"
#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"
#include "variables/system_variables.h"

namespace
{

// Characters that are commands to the reader. Those of drafting aids: switchDraftingAid.
namespace Control
{
inline constexpr wchar_t Cancel = 3;
inline constexpr wchar_t Backspace = 8;
inline constexpr wchar_t Tab = 9;
inline constexpr wchar_t Enter = 10;
inline constexpr wchar_t EchoSwitch = 16;
inline constexpr wchar_t QuietSwitch = 17;
inline constexpr wchar_t Backslash = 19;
inline constexpr wchar_t DeleteLine = 24;
inline constexpr wchar_t Escape = 27;
inline constexpr wchar_t ForcedCancel = 28;
inline constexpr wchar_t Selection = 29;
inline constexpr wchar_t Rubout = 127;
} // namespace Control

bool meansMoreInMacros(wchar_t c)
{
    // These have a meaning of their own only when a macro sends them. A backslash or dollar sign
    // that the user types is plain text.
    constexpr wchar_t all[] = {
        Control::EchoSwitch, Control::QuietSwitch, Control::Backslash, Control::Selection, L'\\', L'$'};
    return std::ranges::find(all, c) != std::end(all);
}

int commandLevel()
{
    return GetDocGlobals()->commandInProgress();
}

// What the menus have for a cell of the tablet or a button. When they have nothing the right button is Enter,
// and the middle one with Shift turns the view.
ZrString deviceMacro(int code, int item)
{
    using namespace InputEventCode;
    constexpr int rightButton = 0, middleButton = 1, buttons = 1, orbit = 21;
    ZrApCUIManagerImp& menus = *ZrApCUIManagerImp::current();
    const unsigned number = static_cast<unsigned>(item);
    ZrString macro;
    // The codes form ranges that are tested from the highest down, so this order must stay. A code
    // below all three leaves the macro empty.
    if (code >= PointerButton)
        menus.getAuxMenuCommandAt(number, code, macro, nullptr, nullptr);
    else if (code >= TabletButton)
        menus.getButtonMenuCommandAt(number, code, macro, nullptr, nullptr);
    else if (code >= TabletMenu)
        menus.getTabletMenuCommandAt(number, code, macro, nullptr, nullptr);
    // A semicolon is how menus write Enter; the conversion at the end still has to translate it.
    // The code is compared exactly, so the button together with a modifier key gets no such
    // default.
    if (macro.empty() && code == PointerButton && item == rightButton)
        macro = L";";
    if (macro.empty() && code == PointerButton + static_cast<int>(PointerModifier::Shift) &&
        item == middleButton) {
        menus.getMenuCommand(buttons, orbit, &macro, nullptr, nullptr);
        // This text comes from the menu itself and goes back unconverted, as macroOfMenuItem does
        // with those it finds there.
        return macro;
    }
    return MenuStringUtils::convertToMenuExecString(macro);
}

} // namespace

ZrString macroOfMenuItem(int item, int code)
{
    ZrString macro, group, name;
    ZrApCUIManagerImp::current()->getMenuCommand(code, item, &macro, &group, &name);
    // The menu's own entry wins; the tablet and the buttons are asked only when it has none.
    if (macro.empty())
        macro = deviceMacro(code, item);
    if (!name.empty())
        menuMacroStarting(name);
    return macro;
}

int CZrCoreInput::GetRawInput(upacket* packet)
{
    CCmdThroat* throat = GetActiveCmdThroat();
    DocumentInput* document = documentInput();
    ZrApInputBufferImp* const line = throat ? typedTextOf(*throat) : nullptr;
    // Without these there is nobody to read for, and the caller gets the 0 of an empty answer.
    if (!line || !document || !m_pMenuData || !m_pRequestRecord)
        return 0;
    throat->setCharsStuffed(false);
    return RawInput(*this, *packet, *throat, *document, *line).run();
}

int RawInput::run()
{
    // A sample interrupts a read while the user may be halfway through a word. It sets this flag
    // so that the next read goes on with the text instead of clearing it; the flag holds for one
    // read.
    if (m_document.keepsInput) {
        m_engine.m_input = tbfr; // mostly another object has read it
    } else {
        nvalid = 0;
        m_engine.setInput(ZrString());
    }
    m_document.keepsInput = false;
    for (;;) {
        while (const wchar_t c = m_engine.m_item[0]) {
            // The character leaves the queue before it is handled, because enter looks at what
            // follows it and ordinary may put a new one in.
            std::copy(m_engine.m_item + 1, std::end(m_engine.m_item), m_engine.m_item);
            if (const Result result = character(c))
                return *result;
        }
        if (const Result result = next())
            return *result;
    }
}

RawInput::Result RawInput::next()
{
    dragret = 0;
    m_packet.resultBits &= ~InputResult::MotionSample;
    // This goes ahead of scripts and macros, which could otherwise answer a request that has to
    // end. The flag isn't reset here, so reads that follow are cancelled too while it stands.
    if (m_document.pendingCancel) { // until the command line is reached
        take(Control::ForcedCancel, Source::Device);
        return {};
    }
    CZrScriptControlStack& scripts = *m_throat.scriptControl();
    if (scripts.isScriptActive()) {
        int c = 0;
        // A true result means that the script has no more characters. It is closed, and the next
        // round turns to what lies beneath it.
        if (scripts.getCharacter(&c))
            scripts.close();
        else
            take(c == L'\r' ? L'\n' : static_cast<wchar_t>(c), Source::Script);
        return {};
    }
    CZrMenuData& macro = m_throat.menuData();
    // A macro that paused at a backslash waits for the user's answer, so it must not go on during
    // the read in which it paused.
    if (!m_throat.requestRecord().backslashWait)
        macro.resume(commandLevel());
    if (macro.hasCharacters()) {
        take(macro.next(), Source::Macro);
        return {};
    }
    DestroyedDocWatcher watcher; // the next drawing's throat may lie where this one was
    watcher.setDocToWatch(m_throat.GetZrDocument(), true);
    int x = 0, y = 0;
    const int code = digin(&m_packet, &x, &y, -1, &m_engine.line());
    if (watcher.isDestroyed() || GetActiveCmdThroat() != &m_throat)
        return 0; // the wait has closed the drawing, or made another one current
    return deviceEvent(code, x, y);
}

void RawInput::take(wchar_t c, Source source)
{
    m_source = source;
    // Overwrites the queue, so it must have been used up. Both line ends become a line feed, the
    // one Enter that character knows.
    m_engine.m_item[0] = c == L'\r' ? L'\n' : c;
    m_engine.m_item[1] = 0;
}

RawInput::Result RawInput::deviceEvent(int code, int x, int)
{
    using namespace InputEventCode;
    switch (code) {
    case Character: take(static_cast<wchar_t>(x), Source::Device); return {};
    case Pick: return pick();
    // Letting go of the button counts as a pick only while a macro is paused, as when the user
    // drags to a second point. Otherwise it is ignored and the read goes on.
    case ReleasePick: return m_throat.menuData().state() == CZrMenuData::Paused ? pick() : Result();
    case Sample: return sample(false);
    case MotionSample: return sample(true);
    case ContextMenu:
        GetDocGlobals()->part<ZrApContextMenuController>().OnContextMenuEvent();
        // The extended bits are looked at only where HasExtended is set. Without both, the menu is
        // shown and the read continues.
        if (has(InputControl::HasExtended) && (m_packet.extendedBits & InputExtended::ContextMenuEnds))
            return 0;
        return {};
    case Flushed: return -1;
    case Modeless:
        // Looks like a cancel to those who test nvalid, but the end of the read isn't set to
        // Cancelled here.
        m_engine.setInput(L"");
        nvalid = 1;
        return 0;
    default: menuPick(code, x); return {};
    }
}

// A pick is a line feed, which no typed text can be.
RawInput::Result RawInput::pick()
{
    ptrack(&m_packet, 2);
    coordline(&m_packet);
    // With something typed, a pick moves the coordinates but doesn't end the read, so the text
    // isn't lost.
    if (has(InputControl::PickIsInput) && nothingTyped()) {
        m_source = Source::Device;
        // Two Enters mark a pick: run removes the first, and enter finds the second still waiting
        // and answers "\n" with length 1. A typed Enter comes alone and goes to accept.
        m_engine.m_item[0] = m_engine.m_item[1] = Control::Enter;
        m_engine.m_item[2] = 0;
    }
    return {};
}

RawInput::Result RawInput::sample(bool isMotion)
{
    ptrack(&m_packet, 2);
    coordline(&m_packet);
    // Tells the caller that the 0 below is a pointer position and no empty answer; next sets it
    // back before each event.
    dragret = 1;
    m_document.keepsInput = true;
    if (isMotion)
        m_packet.resultBits |= InputResult::MotionSample;
    return 0;
}

// Buttons and menus stand for macros. One that a program sent waits in the document.
void RawInput::menuPick(int code, int item)
{
    constexpr int fromProgram = 65535;
    // A menu item replaces what was typed so far. Buttons and tablet cells leave the line, so
    // their Enter can finish it.
    if (code == InputEventCode::MenuPick)
        m_line.cancel();
    const bool isFromProgram = item == fromProgram;
    const ZrString macro = isFromProgram ? GetDocGlobals()->GetMenuCommand() : macroOfMenuItem(item, code);
    const bool echoes = isFromProgram ? m_document.menuEcho : !(getSysVarInt(L"MENUECHO") & MenuEcho::Off);
    m_throat.menuData().start(macro.c_str(), echoes, commandLevel());
    m_throat.setMenuMacro(macro);
}

RawInput::Result RawInput::character(wchar_t c)
{
    switch (c) {
    case Control::Cancel:
    case Control::Escape: return cancel(false);
    case Control::ForcedCancel: return cancel(true);
    case Control::Backspace:
    case Control::Rubout: return backspace();
    case Control::Tab: return tab();
    case Control::Enter: return enter();
    case Control::DeleteLine:
        // Only the line is emptied; unlike a cancel, the read goes on.
        nvalid = 0;
        m_engine.setInput(L"");
        m_line.cancel();
        return {};
    case L' ': return space();
    }
    // This has to precede the drafting aids, which get the same control codes when they come from
    // elsewhere.
    if (m_source == Source::Macro && meansMoreInMacros(c))
        return macroCharacter(c);
    // Control characters that nobody has claimed by now are dropped, so that none gets into the
    // text.
    if (switchDraftingAid(c, m_packet) || c < L' ')
        return {};
    return ordinary(c);
}

RawInput::Result RawInput::macroCharacter(wchar_t c)
{
    CZrMenuData& macro = m_throat.menuData();
    if (c == Control::EchoSwitch) {
        // Neither a quiet macro nor one under a MENUECHO that forbids switching can change its
        // echo.
        if (!(getSysVarInt(L"MENUECHO") & MenuEcho::NoSwitch) && !macro.isQuiet())
            macro.setEcho(!macro.echoes());
        return {};
    }
    if (c == Control::QuietSwitch) {
        macro.setQuiet(!macro.isQuiet());
        return {};
    }
    if (c == Control::Selection) { // what was picked first is taken without a pause
        // The expression is worked out after SELECT has started. If that is still running, it
        // yields a backslash and the macro pauses; if an earlier selection has already finished
        // it, it yields nothing and the macro runs on.
        macro.replaceRest(L"._SELECT\n$M=$(if,$(eq,$(getvar,cmdnames),SELECT),\\,)" + macro.rest());
        return {};
    }
    if (c == L'$') {
        // dollarcm works on a copy of the rest. The macro changes only if it succeeds; otherwise
        // the dollar sign is plain text.
        ZrString rest = macro.rest().c_str();
        if (!m_engine.dollarcm(rest))
            return ordinary(c);
        macro.replaceRest(rest.c_str());
        return {};
    }
    // A backslash itself means a pause in a macro, so this code stands for one that belongs to the
    // text.
    if (c == Control::Backslash)
        return ordinary(L'\\');
    // Some requests want to hear of the pause instead of waiting: they get an empty answer with a
    // result bit, and the macro isn't paused.
    if (has(InputControl::ReportPause)) {
        m_packet.resultBits |= InputResult::PauseUnanswered;
        m_engine.setInput(L"");
        m_document.end = InputEnd::Enter;
        return 0;
    }
    macro.pause(commandLevel());
    // Keeps next from resuming the macro at once, before the user has answered.
    m_throat.requestRecord().backslashWait = true;
    return {};
}

RawInput::Result RawInput::ordinary(wchar_t c)
{
    const bool forced = m_packet.resultBits & InputResult::ForceEcho;
    // A macro has its own echo setting and a key its own quiet flag; a script follows the
    // document's setting alone. A forced echo overrules them all.
    const bool isQuiet = m_source == Source::Macro ? !m_throat.menuData().echoes()
                                                   : m_source == Source::Device && m_throat.isLastKeyQuiet();
    m_line.setVisible(forced || !(m_document.echoOff || isQuiet));
    std::wstring typed(1, c);
    if (m_source == Source::Device) {
        m_throat.takePlainText(typed); // each change of the line is told to many
        // If "line " arrives in one go, "line" is inserted and the space goes back into the queue,
        // where space decides whether it ends the answer. A lone space must not go back: space
        // would send it here again, without end.
        if (const wchar_t end = typed.back(); typed.size() > 1 && (end == L' ' || end == L'\r')) {
            typed.pop_back();
            take(end, Source::Device);
        }
    }
    m_engine.m_input.clear(); // who holds the line makes each letter copy all of it
    m_line.insert(typed.c_str(), m_line.isInsertOn());
    m_engine.setInput(m_line.text());
    return {};
}

RawInput::Result RawInput::backspace()
{
    // With nothing left to delete, backspace throws away the rest of the macro instead.
    if (nothingTyped())
        m_throat.menuData().flush(commandLevel());
    m_line.onCharReceived(Control::Backspace, 0, 0);
    m_engine.setInput(m_line.text());
    return {};
}

RawInput::Result RawInput::enter()
{
    m_document.end = InputEnd::Enter;
    if (m_engine.m_item[0] == Control::Enter) {
        m_engine.m_item[0] = 0;
        m_engine.setInput(L"\n");
        return 1;
    }
    return accept(Control::Enter);
}

RawInput::Result RawInput::space()
{
    if (!spaceEnds())
        return ordinary(L' ');
    // The space itself is kept as the end, so that callers can tell it from Enter.
    m_document.end = L' ';
    return accept(L' ');
}

// Between fields of dynamic dimensions and between snaps; with something typed it is a space.
RawInput::Result RawInput::tab()
{
    // Inside a quoted text of an expression a tab is a character like others and must not end
    // anything.
    if (m_engine.takesExpressions(m_packet) && nesting().isInTextOfProgram())
        return ordinary(L'\t');
    if (!nothingTyped())
        return space();
    if (!has(InputControl::HasExtended) || !(m_packet.extendedBits & InputExtended::PointRequest))
        return {};
    ptrack(&m_packet, 2);
    // The answer is empty; the end alone tells the caller that it was Tab and not Enter.
    m_engine.setInput(L"");
    m_document.end = InputEnd::Tab;
    return 0;
}

RawInput::Result RawInput::accept(wchar_t terminator)
{
    const bool goesOnWithExpression = m_engine.m_parenDepth > 0 || m_engine.m_inQuote;
    // Spaces are trimmed only where they separate answers. In the second line of an open
    // expression, or in a request for free text ended by Enter, they may belong to the text.
    if (!goesOnWithExpression && (terminator == L' ' || spaceEnds()))
        m_line.trimExcessSpaces();
    m_engine.setInput(exactRecalled(m_line.text()));
    m_line.accept(terminator == L' ');
    // Counts the text after exactRecalled, not the one on the line, since that is what the caller
    // reads.
    return static_cast<int>(m_engine.inputBuf().size());
}

RawInput::Result RawInput::cancel(bool forced)
{
    constexpr int insideTransparent = 2;
    if (forced) {
        // Without this an empty line would swallow the forced cancel, and the commands further out
        // would never be reached.
        m_packet.controlBits &= ~InputControl::IgnoreCancelOnEmptyLine;
        m_document.pendingCancel = true;
    }
    // With this bit set in the level, as in 2 or 3, the cancel is meant for the inner command: the
    // paused macro, the undo group and the outer program stay as they are.
    if (!(commandLevel() & insideTransparent)) {
        m_throat.menuData().flushPaused(commandLevel()); // many macros begin with cancels of their own
        curDocUndoController()->endCurrentGroup();
        if (GetDocGlobals()->programInput())
            m_throat.bag()->setAbortPending(true);
    }
    m_throat.menuData().stopRepeating();
    m_document.automaticEmptyAnswer = false;
    // The steps above have happened even if the request now ignores the cancel. While a program
    // supplies input it isn't ignored.
    if (has(InputControl::IgnoreCancelOnEmptyLine) && nothingTyped() && !GetDocGlobals()->programInput())
        return {};
    m_line.cancel(); // what was typed stays on its line
    if (!has(InputControl::QuietCancel))
        prompt(rcCoreMsg(Message::Cancelled));
    // These three belong together: cancel() looks at the end of the read, others at nvalid, and
    // the text must be empty for both.
    nvalid = 1;
    m_engine.setInput(L"");
    m_document.end = InputEnd::Cancelled;
    return 0;
}

bool RawInput::nothingTyped() const
{
    return m_line.isEmpty();
}

bool RawInput::spaceEnds()
{
    // A request for free text may still let a space on an empty line stand for Enter; after the
    // first letter spaces are text again.
    if (has(InputControl::SpaceEndsEmptyLine) && nothingTyped())
        return true;
    // In a field "line " ends at the space, while "(+ 1 " goes on because its bracket is open.
    return has(InputControl::Field) && !nestingIsOpen();
}

// Inside an expression, a quoted text or a comment a space is part of it.
bool RawInput::nestingIsOpen()
{
    const auto mayOpen = [](wchar_t each) {
        return each == L'(' || each == L'!' || each == L'"' || each == L';';
    };
    // Spares the reading of the nesting for plain input: without one of these marks, and with
    // nothing open from earlier lines, nothing can be open.
    if (m_engine.m_parenDepth == 0 && !m_engine.m_inQuote && std::ranges::none_of(m_line.text(), mayOpen))
        return false;
    return CZrCoreInput::isCommentAtPrompt(m_line.beforePosition().trimLeft()) || nesting().isOpen();
}

TypedNesting RawInput::nesting()
{
    const ZrString text = m_line.beforePosition();
    // On a blank line the search finds nothing and gives npos; the minimum keeps the index from
    // running past the end.
    const wchar_t first = text[std::min(text.find_first_not_of(ZrString::blanks), text.size())];
    const TypedNesting before(m_engine.m_parenDepth, m_engine.m_inQuote);
    // "10,(" is such a point: its bracket counts although the text begins with a digit.
    const auto isInPoint = [&] { // refused as a whole, else its rest is an answer
        return text.find(L",(") != ZrString::npos;
    };
    if (!before.isOpen() && first != L'(' && first != L'!' && first != L'"' && !isInPoint())
        return before;
    // What was read before still holds if the line only grew: after 40 characters, one more costs
    // one step. If it was rewritten, or the position moved back so that the text is shorter,
    // reading begins again from the state of the earlier lines.
    if (m_read.timesRewritten != m_line.timesRewritten() || m_read.length > text.size())
        m_read = {m_line.timesRewritten(), 0, before};
    m_read.nesting.read({text.data() + m_read.length, text.size() - m_read.length});
    m_read.length = text.size();
    return m_read.nesting;
}
