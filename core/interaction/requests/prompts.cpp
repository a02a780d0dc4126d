/*
 * Writes a command's prompts on the command line and tells how the last read ended. The current
 * document's input keeps a main and a secondary prompt, so that a null text can show the latest
 * again. Where that input doesn't show prompts, prompt() hands its text to aprint and leaves the
 * stored ones alone.
 */
#include "requests/prompts.h"

#include <string_view>
#include <utility>

#include "application/alerts.h"
#include "application/host_hooks.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "database/classic_print.h"
#include "database/ZrDbHostApplicationServices.h"
#include "documents/DocumentActivity.h"
#include "requests/DocumentInput.h"
#include "requests/typed_text.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "settings/small_services.h"

namespace
{

enum Slot { MainPrompt = 0, SecondaryPrompt = 1 };

// The marker tells that the prompt belongs to a command inside another one.
std::wstring_view nestingMarker()
{
    constexpr short nested = 2, inputIsHeld = 0x80;
    const short level = GetDocGlobals()->commandInProgress();
    // Level 2 gives the marker; 1 doesn't, and neither does 0x82, which has the held bit set.
    return level >= nested && !(level & inputIsHeld) ? L">>" : L"";
}

} // namespace

bool cancel()
{
    const DocumentInput* input = documentInput();
    return input && input->end == InputEnd::Cancelled;
}

bool nultrm()
{
    if (!tbfr_eq_tbfnd() || cancel())
        return false;
    // Asking has an effect: a yes also sets nvalid to 0, a no leaves it as it was.
    nvalid = 0;
    return true;
}

// On a line of its own, never an empty one before it.
static void print(const ZrString& text)
{
    if (text.empty() || !muttering())
        return;
    const std::wstring_view marker = nestingMarker();
    // 1 if the text brings its own line break, which is then skipped because the line already
    // starts with one. The marker so comes after the break, not before it.
    const std::size_t begin = text.front() == L'\n';
    ZrString line;
    line.reserve(1 + marker.size() + text.size());
    line += L'\n';
    line.append(marker.data(), marker.size()).append(text.c_str() + begin, text.size() - begin);
    zrdbHostApplicationServices()->displayString(line, static_cast<int>(line.size()));
}

static void printForRequest(const ZrString& text)
{
    print(text);
    // The manager gets the text even where print kept silent; an empty text leaves its prompt
    // unchanged.
    if (ZrEdImpInputPointManager* const manager = text.empty() ? nullptr : currentInputPointManager())
        manager->setPromptString(text);
}

static const ZrString& lastPrompt(const DocumentInput& input)
{
    return input.secondaryPrompt.empty() ? input.mainPrompt : input.secondaryPrompt;
}

void prompt(const ZrString& text)
{
    DocumentInput* const input = documentInput();
    if (!input || !input->promptsAreShown) {
        aprint(text);
        return;
    }
    printForRequest(text);
    input->mainPrompt = text;
    // The secondary prompt belonged to the former main one. Left here, it would be what a null
    // text shows next.
    input->secondaryPrompt.clear();
}

void prompt(const wchar_t* text)
{
    const DocumentInput* const input = documentInput();
    if (text)
        prompt(ZrString(text));
    else if (input && input->promptsAreShown)
        printForRequest(lastPrompt(*input));
}

void prompt2(const wchar_t* text)
{
    DocumentInput* input = documentInput();
    // Must come before the call below, which with null shows the last prompt: that is now the main
    // one.
    if (input && !text)
        input->secondaryPrompt.clear();
    promptsv(text, SecondaryPrompt);
}

void promptsv(const wchar_t* text, int slot)
{
    DocumentInput* input = documentInput();
    if (!input || (slot != MainPrompt && slot != SecondaryPrompt))
        return;
    print(text ? ZrString(text) : lastPrompt(*input));
    if (text)
        (slot == MainPrompt ? input->mainPrompt : input->secondaryPrompt) = text;
    if (text && slot == MainPrompt)
        input->secondaryPrompt.clear();
}

void promptdf(const wchar_t* text, const wchar_t* def)
{
    // Radius with the default 5 shows the 5 in angle brackets before the colon; a null or empty
    // default drops the brackets too.
    prompt(def && *def ? ZrString::format(L"%s <%s>: ", text, def) : ZrString::format(L"%s: ", text));
}

void setwait()
{
    set_waitflag(true);
}

int set_waitflag(int wait)
{
    DocumentInput* input = documentInput();
    // Any value but 0 is stored as true. Without input nothing is stored, and the old value reads
    // as 0.
    return input ? std::exchange(input->waitForEnter, wait != 0) : 0;
}

// A dialog would wait for somebody who isn't there.
bool isModalUiAllowed()
{
    // False without a document; then the other two conditions decide alone.
    const bool nobodyAnswers = GetDocGlobals() && activity().isAutomatic();
    return !nobodyAnswers && !zredIsInBackgroundMode() && ZrApAppImp::theApp()->hostAllowsModalUi();
}

bool zredNoDialogMode()
{
    return !isModalUiAllowed();
}
