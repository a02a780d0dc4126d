/*
 * Shows prompts, remembers them for repetition, and puts yes-or-no questions and waits for Enter
 * on top of them. The state lies in the document's input: a main and a secondary prompt, how the
 * last read ended, and whether a wait is wanted. prompt and prompt2 go through promptsv, which
 * prints and stores the text, and then tell the input point manager and the dynamic input. The
 * questions loop over a prompt and a read until cancel or nultrm, or a keyword, settles them.
 */
#include "input/prompts.h"

#include <string>
#include <utility>

#include "application/host_hooks.h"
#include "application/messages.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "commandline/script_stack.h"
#include "commandloop/CCmdThroat.h"
#include "database/classic_print.h"
#include "dynamicinput/CZrDynInput.h"
#include "input/CZrCoreInput.h"
#include "input/CZrGetUserInput.h"
#include "input/DocumentInput.h"
#include "input/InputRequestRecord.h"
#include "input/message_names.h"
#include "input/typed_text.h"
#include "input/ZrEdImpInputPointManager.h"
#include "settings/small_services.h"

namespace
{

enum Slot { MainPrompt = 0, SecondaryPrompt = 1 };

// The marker tells that the prompt belongs to a command inside another one.
ZrString nestingMarker()
{
    // Level 3 gives the marker and level 1 doesn't. Level 0x82 gives none either: it is above 2,
    // but the held bit is set.
    constexpr short nested = 2, inputIsHeld = 0x80;
    const short level = GetDocGlobals()->commandInProgress();
    return level >= nested && !(level & inputIsHeld) ? L">>" : L"";
}

void tellDynamicInput(const wchar_t* text, bool refresh)
{
    CZrDynInput* input = getPointerInputManager();
    if (input && dynamicInputMode())
        input->setPromptString(text, refresh);
}

struct Names {
    unsigned no;
    unsigned yes;
};

// The answers' keywords are "No Yes", so 1 is no and 2 is yes.
bool ask(const ZrString& question, int def)
{
    enum { No = 1, Yes = 2 };
    CZrGetUserInput input;
    for (;;) {
        rprompt(question);
        input.getdat(StringMode::Field, nullptr);
        // A cancel is a no even where the default is yes. Whoever must tell the two apart can
        // still call cancel() afterwards.
        if (cancel() || !GetActiveCmdThroat())
            return false;
        int answer = 0;
        // Enter alone takes the default: 1 gives Yes and 0 gives No. A negative one leaves 0,
        // which is neither, so the user is told to answer and asked again.
        if (nultrm())
            answer = def < 0 ? 0 : def ? Yes : No;
        else
            answer = input.CheckInputAgainstKeywords(rcCoreMsg(Message::NoYesKeywords), 0, false);
        if (answer)
            return answer == Yes;
        input.badinput(rcCoreMsg(Message::AnswerYesOrNo), false);
    }
}

ZrString withDefault(const ZrString& question, int def, const Names& names, const wchar_t* end)
{
    // "Go on", def 0 and the end ": " give "Go on <no>: ", with no in the user's language. Without
    // a default the end is dropped too, and a space follows the question.
    return def < 0 ? question + L" "
                   : ZrString::format(L"%s <%s>%s", question, rcCoreMsg(def ? names.yes : names.no), end);
}

ZrString withoutEnd(const wchar_t* question)
{
    // Callers may write "Go on" or "Go on? "; the end that is added later must not double the
    // mark.
    return ZrString(question).trimRight(L" ?");
}

} // namespace

bool cancel()
{
    const DocumentInput* input = documentInput();
    return input && input->end == InputEnd::Cancelled;
}

bool nultrm()
{
    // A cancelled read leaves an empty text as well, so without the second test Escape would count
    // as Enter and accept a default.
    if (!tbfr_eq_tbfnd() || cancel())
        return false;
    nvalid = 0;
    return true;
}

void showPrompt(const ZrString& text)
{
    prompt(text);
}

// A prompt that is repeated is the last one.
static ZrString shownPrompt(const DocumentInput& input, const wchar_t* text)
{
    // The secondary prompt goes first because it is the later one: promptsv clears it whenever a
    // new main prompt is stored.
    return text ? ZrString(text) : input.secondaryPrompt.empty() ? input.mainPrompt : input.secondaryPrompt;
}

// On a line of its own, never an empty one before it.
static void printPrompt(const ZrString& shown)
{
    const ZrString marker = nestingMarker();
    std::wstring line;
    line.reserve(1 + marker.size() + shown.size());
    line += L'\n';
    line += marker.c_str();
    // One leading line feed is skipped since one was added above: "\nPoint:" still starts just one
    // new line. The text must not be empty here; promptsv sees to that.
    line += shown.c_str() + (shown.front() == L'\n');
    aprint(line.c_str());
}

void prompt(const wchar_t* text)
{
    const DocumentInput* input = documentInput();
    // In this state the text is printed as it is and not remembered, so a later repetition shows
    // an older prompt.
    if (!input || !input->promptsAreShown) {
        if (text)
            aprint(text);
        return;
    }
    promptsv(text, MainPrompt);
    const ZrString shown = shownPrompt(*input, text);
    ZrEdImpInputPointManager* manager = currentInputPointManager();
    if (shown.empty() || !manager)
        return;
    manager->setPromptString(shown);
    tellDynamicInput(shown, !text);
}

void prompt2(const wchar_t* text)
{
    DocumentInput* input = documentInput();
    // Cleared before promptsv, which would otherwise show the secondary prompt again. This way a
    // null text brings back the main one.
    if (input && !text)
        input->secondaryPrompt.clear();
    promptsv(text, SecondaryPrompt);
    if (ZrEdImpInputPointManager* manager = currentInputPointManager())
        manager->setPrompt2String(text);
    tellDynamicInput(text ? text : L"", !text);
}

void promptsv(const wchar_t* text, int slot)
{
    DocumentInput* input = documentInput();
    if (!input || (slot != MainPrompt && slot != SecondaryPrompt))
        return;
    const ZrString shown = shownPrompt(*input, text);
    // Muttering prints even with the echo off. A text that isn't printed is still stored below, so
    // that it can be repeated later.
    if (!shown.empty() && (muttering() || !input->echoOff))
        printPrompt(shown);
    if (!text)
        return;
    (slot == MainPrompt ? input->mainPrompt : input->secondaryPrompt) = shown;
    if (slot == MainPrompt)
        input->secondaryPrompt.clear();
}

void rprompt(const wchar_t* text)
{
    prompt(text);
}

void promptdf(const wchar_t* text, const wchar_t* def)
{
    // "Radius" with "5" becomes "Radius <5>: "; a null or empty default gives "Radius: ".
    prompt(def && *def ? ZrString::format(L"%s <%s>: ", text, def) : ZrString::format(L"%s: ", text));
}

bool yorn(const wchar_t* question, int def)
{
    const Names names{Message::LetterNo, Message::LetterYes};
    // This form keeps the question mark, as in "Go on? <N> "; yorn1 and yesorno end in a colon
    // instead.
    return ask(withDefault(withoutEnd(question) + L"?", def, names, L" "), def);
}

bool yorn1(const wchar_t* question, int def)
{
    const Names names{Message::LetterNo, Message::LetterYes};
    return ask(withDefault(withoutEnd(question), def, names, L": "), def);
}

bool yesorno(const wchar_t* question, int def)
{
    const Names names{Message::WordNo, Message::WordYes};
    return ask(withDefault(withoutEnd(question), def, names, L": "), def);
}

bool askYesOrNo(const ZrString& question, int def)
{
    return yorn(question, def);
}

void setwait()
{
    set_waitflag(true);
}

int set_waitflag(int wait)
{
    DocumentInput* input = documentInput();
    return input ? std::exchange(input->waitForEnter, wait != 0) : 0;
}

void cwait()
{
    set_tbfr_empty();
    DocumentInput* input = documentInput();
    if (!input)
        return;
    // Forgets how the last read ended, else cancel() would still report an old cancel to those who
    // ask after the wait.
    input->end = InputEnd::Neutral;
    if (!input->waitForEnter)
        return;
    rprompt(rcCoreMsg(Message::PressEnter));
    CZrCoreInput().getdat(StringMode::Field, nullptr);
}

void prompt_wait(const wchar_t* text, int beep)
{
    CCmdThroat* throat = GetActiveCmdThroat();
    // A message that arrives while another one waits is only printed; a second wait inside the
    // first would clear the flag too early.
    if (!throat || !throat->HasFocus() || throat->requestRecord().waitsForEnter) {
        aprint(ZrString(text) + L"\n");
        return;
    }
    throat->requestRecord().waitsForEnter = true;
    documentInput()->automaticEmptyAnswer = false;
    if (beep > 0) {
        errbeep();
        throat->scriptControl()->suspend();
    }
    if (throat->scriptControl()->isScriptActive()) {
        aprint(text);
        // A negative beep lets the script run on without a pause; zero waits silently, and above
        // zero it also beeps and suspends the script.
        if (beep >= 0) {
            setwait();
            cwait();
        }
    } else if (isModalUiAllowed()) {
        alert(text);
    }
    // The drawing may have been closed during the wait. Comparing addresses doesn't touch the
    // throat, which may be gone.
    if (GetActiveCmdThroat() == throat)
        throat->requestRecord().waitsForEnter = false;
}

void mgerr()
{
    errbeep();
    const CCmdThroat* const throat = GetActiveCmdThroat();
    if (throat && throat->scriptControl()->isScriptActive())
        throat->scriptControl()->close();
}

// Text and drawing never share a screen here.

// A dialog would wait for somebody who isn't there.
bool isModalUiAllowed()
{
    // Without document globals was_interactive isn't asked, and the two other tests decide.
    const bool nobodyAnswers = GetDocGlobals() && !was_interactive(true, true);
    return !nobodyAnswers && !zredIsInBackgroundMode() && ZrApAppImp::theApp()->hostAllowsModalUi();
}

bool zredNoDialogMode()
{
    return !isModalUiAllowed();
}
