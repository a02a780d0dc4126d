/*
 * Puts yes-or-no questions at the prompt and shows messages that may wait for Enter. The question
 * functions differ only in the text they build, a letter or a word as the default and the ending
 * behind it; ask then reads, and repeats until it has an answer or the request is cancelled.
 * prompt_wait prints, pauses through cwait or shows an alert, and marks the request record
 * meanwhile so that a second message doesn't start a second wait.
 */
#include "input/short_questions.h"

#include <string>
#include <utility>

#include "application/host_hooks.h"
#include "application/messages.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "database/classic_print.h"
#include "documents/DocumentActivity.h"
#include "input/CZrCoreInput.h"
#include "input/CZrGetUserInput.h"
#include "input/message_names.h"
#include "requests/DocumentInput.h"
#include "requests/InputRequestRecord.h"
#include "requests/prompts.h"
#include "requests/read_status.h"
#include "requests/request_bits.h"
#include "requests/typed_text.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "settings/small_services.h"
#include "throat/CCmdThroat.h"
#include "throat/script_stack.h"

namespace
{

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
        prompt(question);
        input.getdats(StringMode::Field);
        // A cancelled question gives false, just as no does, so a caller to whom the difference
        // matters has to look at cancel() afterwards.
        if (cancel() || !GetActiveCmdThroat())
            return false;
        int answer = 0;
        // Enter takes the default: def 1 gives Yes, def 0 gives No. Below 0 it leaves answer at 0,
        // which complains and asks again.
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
    return def < 0 ? question + L" "
                   : ZrString::format(L"%s <%s>%s", question, rcCoreMsg(def ? names.yes : names.no), end);
}

ZrString withoutEnd(const wchar_t* question)
{
    // Callers may write the question with or without its mark: "Delete? " and "Delete" both become
    // "Delete", and the ending is put on anew.
    return ZrString(question).trimRight(L" ?");
}

} // namespace

bool yorn(const wchar_t* question, int def)
{
    const Names names{Message::LetterNo, Message::LetterYes};
    return ask(withDefault(withoutEnd(question) + L"?", def, names, L" "), def);
}

bool isYesOrNoAsked(const ZrString& prompt)
{
    // Trimming blanks and colons makes the endings of yorn and yorn1 look alike. Only letter
    // defaults are found: a question asked with def below 0 shows none.
    const ZrString question = ZrString(prompt).trimRight(L" :");
    return question.ends_with(ZrString::format(L" <%s>", rcCoreMsg(Message::LetterNo))) ||
           question.ends_with(ZrString::format(L" <%s>", rcCoreMsg(Message::LetterYes)));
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

void cwait()
{
    set_tbfr_empty();
    DocumentInput* input = documentInput();
    if (!input)
        return;
    input->end = InputEnd::Neutral;
    // setwait comes before cwait in prompt_wait; without waitForEnter this only empties the typed
    // text and resets the ending.
    if (!input->waitForEnter)
        return;
    prompt(rcCoreMsg(Message::PressEnter));
    CZrCoreInput().getdat(StringMode::Field, nullptr);
}

void prompt_wait(const wchar_t* text, int beep)
{
    CCmdThroat* throat = GetActiveCmdThroat();
    // A message that arrives while another one waits, or while the throat lacks the focus, is only
    // printed.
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
        // A negative beep prints the text in a script without stopping for Enter.
        if (beep >= 0) {
            setwait();
            cwait();
        }
    } else if (isModalUiAllowed()) {
        alert(text);
    }
    // Another throat may be active after the wait, so the pointer is compared before it is used
    // again.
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
