// OSNAP and 3DOSNAP: which object snaps run.
#include "draftingaids/drafting_modes.h"

#include <algorithm>

#include "application/alerts.h"
#include "application/messages.h"
#include "base/old_globals.h"
#include "database/classic_print.h"
#include "database/custom_snaps.h"
#include "documents/DocumentActivity.h"
#include "draftingaids/message_names.h"
#include "input/refusals.h"
#include "questions/questions.h"
#include "registry/ZrPgpManager.h"
#include "snapping/message_names.h"
#include "snapping/mode_words.h"
#include "snapping/snaps_in_space.h"
#include "throat/CCmdThroat.h"
#include "throat/exported_lookup.h"
#include "variables/system_variables.h"

namespace
{
void run(const SnapChoice& choice)
{
    ZrDbCustomOsnapManager& custom = *zrdbCustomOsnapManager();
    // Fetched before the loop, which itself changes what is active.
    const ZrDbCustomOsnapManager::Modes before = custom.activeOsnapModes();
    for (const ZrDbCustomOsnapMode* const mode : before)
        if (!is3DOsnapMode(mode))
            custom.activateOsnapMode(mode->localModeString(), false);
    for (const ZrDbCustomOsnapMode* const mode : choice.custom)
        custom.activateOsnapMode(mode->localModeString(), true);
    setSysVarInt(L"OSMODE", choice.modes);
}

// F3 asks where no snap is chosen, and who didn't expect that goes on with the next command.
bool leavesFor(const ZrString& command)
{
    // Only at the outermost command, and not from a script, whose next word is meant as an answer.
    const bool isMeant = activity().commandDepth == 1 && !isScripted() &&
                         (namesCommand(command) || ZrPgpManager::instance()->findCommandAlias(command));
    // Put in as if typed, with its newline, so that the command starts once this one has ended.
    if (isMeant)
        GetActiveCmdThroat()->stuff_keyboard(command + L"\n", true, false);
    return isMeant;
}

// Tells which ones run. None: the user has cancelled, or goes on with a command.
std::optional<SnapChoice> askSnaps(int running, bool inSpace)
{
    SnapChoice now{running, zrdbCustomOsnapManager()->activeOsnapModes()};
    // Each of the two commands shows its own kind: the ordinary snaps or those in space.
    std::erase_if(now.custom, [&](const auto* mode) { return is3DOsnapMode(mode) != inSpace; });
    if (const ZrString names = snapNamesOf(now); muttering() && !names.empty())
        aprintf(L"%s", ZrString::format(rcCoreMsg(Message::RunningSnaps), names));
    for (;;) {
        ZrString names;
        const Answer answer = askWord(Message::AskSnaps, {.text = &names});
        if (answer.isCancelled())
            return {};
        // Enter gives an empty choice, not a cancelled one: it passes the test below, and all
        // snaps of this kind are switched off.
        const auto choice = answer.isText() ? snapModesIn(names) : std::optional(SnapChoice());
        const auto fits = [&](const auto* mode) { return is3DOsnapMode(mode) == inSpace; };
        // Names of the other kind are refused here: a snap in space at OSNAP, or an ordinary one,
        // which shows up in `modes`, at 3DOSNAP.
        if (choice && std::ranges::all_of(choice->custom, fits) && !(inSpace && choice->modes))
            return choice;
        // The order matters: a command name is tried first, and only what isn't one is refused as
        // an unknown snap.
        if (leavesFor(names) || !refuseAndAskAgain(Message::NoSuchSnaps))
            return {};
    }
}
} // namespace

void osnapCmd()
{
    // 3DOSMODE runs the others
    if (const auto choice = askSnaps(getSysVarInt(L"OSMODE"), false))
        run(*choice);
}

void osnap3dCmd()
{
    // 0, since the bits of OSMODE have no part in the snaps in space.
    const auto choice = askSnaps(0, true);
    if (!choice)
        return;
    // Stays 0 if nothing was chosen, which leaves none of them running.
    int bits = 0;
    for (const ZrDbCustomOsnapMode* const mode : choice->custom)
        bits |= bitOf3dOsnap(mode);
    setSysVarInt(L"3DOSMODE", bits);
}
