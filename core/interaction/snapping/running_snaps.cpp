/*
 * Asks at the command line which object snaps shall run from now on. Both commands share one
 * question, told which of the two sets of modes it is about. The flat one then sets OSMODE and
 * switches custom modes itself, while the one for space gathers its answer into bits of 3DOSMODE.
 * After a cancel both leave everything as it was.
 */
#include <algorithm>

#include "application/messages.h"
#include "base/old_globals.h"
#include "database/classic_print.h"
#include "database/custom_snaps.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "input/read_status.h"
#include "input/request_bits.h"
#include "input/typed_text.h"
#include "snapping/message_names.h"
#include "snapping/mode_words.h"
#include "snapping/snaps_in_space.h"
#include "variables/system_variables.h"

namespace
{
void run(const SnapChoice& choice)
{
    // A list of its own, since the loop below switches modes off while it walks it.
    ZrDbCustomOsnapManager& custom = *zrdbCustomOsnapManager();
    const ZrDbCustomOsnapManager::Modes before = custom.activeOsnapModes();
    for (const ZrDbCustomOsnapMode* const mode : before)
        if (!is3DOsnapMode(mode))
            custom.activateOsnapMode(mode->localModeString(), false);
    // After the old ones are off, so that a mode that ran before and is chosen again ends up
    // running.
    for (const ZrDbCustomOsnapMode* const mode : choice.custom)
        custom.activateOsnapMode(mode->localModeString(), true);
    setSysVarInt(L"OSMODE", choice.modes);
}

// Tells which ones run. None: the user has cancelled.
std::optional<SnapChoice> askSnaps(int running, bool inSpace)
{
    SnapChoice now{running, zrdbCustomOsnapManager()->activeOsnapModes()};
    std::erase_if(now.custom, [&](const auto* mode) { return is3DOsnapMode(mode) != inSpace; });
    if (const ZrString names = snapNamesOf(now); muttering() && !names.empty())
        aprintf(L"%s", ZrString::format(rcCoreMsg(Message::RunningSnaps), names));
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords | InputControl::ArbitraryText,
                          rcCoreMsg(Message::NoSnapsKeyword));
    for (;;) {
        input.prompt(rcCoreMsg(Message::AskSnaps));
        const int answer = input.GetKeyword();
        // An empty answer and the keyword both give an empty choice, so that none runs.
        if (answer != UDStatus::Text && answer != UDStatus::Null && answer != 1)
            return {};
        const auto choice = answer == UDStatus::Text ? snapModesIn(tbfr) : std::optional(SnapChoice());
        const auto fits = [&](const auto* mode) { return is3DOsnapMode(mode) == inSpace; };
        // A name of the other set counts as unknown and is asked for again.
        if (choice && std::ranges::all_of(choice->custom, fits) && !(inSpace && choice->modes))
            return choice;
        input.badinput(rcCoreMsg(Message::NoSuchSnaps), false);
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
    const auto choice = askSnaps(0, true);
    int bits = 0;
    for (const ZrDbCustomOsnapMode* const mode : choice ? choice->custom : SnapChoice().custom)
        bits |= bitOf3dOsnap(mode);
    if (choice)
        setSysVarInt(L"3DOSMODE", bits);
}
