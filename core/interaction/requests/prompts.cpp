#include "requests/prompts.h"

#include <string>
#include <utility>

#include "application/alerts.h"
#include "application/host_hooks.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "database/classic_print.h"
#include "documents/DocumentActivity.h"
#include "requests/DocumentInput.h"
#include "requests/typed_text.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "settings/small_services.h"

namespace
{

enum Slot { MainPrompt = 0, SecondaryPrompt = 1 };

// The marker tells that the prompt belongs to a command inside another one.
ZrString nestingMarker()
{
    constexpr short nested = 2, inputIsHeld = 0x80;
    const short level = GetDocGlobals()->commandInProgress();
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
    nvalid = 0;
    return true;
}

// A prompt that is repeated is the last one.
static ZrString shownPrompt(const DocumentInput& input, const wchar_t* text)
{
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
    line += shown.c_str() + (shown.front() == L'\n');
    aprint(line.c_str());
}

// Answers what is shown now.
static ZrString showAndKeep(DocumentInput& input, const wchar_t* text, Slot slot)
{
    const ZrString shown = shownPrompt(input, text);
    if (!shown.empty() && (muttering() || !input.echoOff))
        printPrompt(shown);
    if (text) {
        (slot == MainPrompt ? input.mainPrompt : input.secondaryPrompt) = shown;
        if (slot == MainPrompt)
            input.secondaryPrompt.clear();
    }
    return shown;
}

void prompt(const wchar_t* text)
{
    DocumentInput* const input = documentInput();
    if (!input || !input->promptsAreShown) {
        if (text)
            aprint(text);
        return;
    }
    const ZrString shown = showAndKeep(*input, text, MainPrompt);
    ZrEdImpInputPointManager* manager = currentInputPointManager();
    if (shown.empty() || !manager)
        return;
    manager->setPromptString(shown);
}

void prompt2(const wchar_t* text)
{
    DocumentInput* input = documentInput();
    if (input && !text)
        input->secondaryPrompt.clear();
    promptsv(text, SecondaryPrompt);
}

void promptsv(const wchar_t* text, int slot)
{
    DocumentInput* input = documentInput();
    if (input && (slot == MainPrompt || slot == SecondaryPrompt))
        showAndKeep(*input, text, static_cast<Slot>(slot));
}

void promptdf(const wchar_t* text, const wchar_t* def)
{
    prompt(def && *def ? ZrString::format(L"%s <%s>: ", text, def) : ZrString::format(L"%s: ", text));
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

// A dialog would wait for somebody who isn't there.
bool isModalUiAllowed()
{
    const bool nobodyAnswers = GetDocGlobals() && activity().isAutomatic();
    return !nobodyAnswers && !zredIsInBackgroundMode() && ZrApAppImp::theApp()->hostAllowsModalUi();
}

bool zredNoDialogMode()
{
    return !isModalUiAllowed();
}
