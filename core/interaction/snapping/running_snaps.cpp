#include <algorithm>

#include "application/messages.h"
#include "base/codes.h"
#include "base/old_globals.h"
#include "database/classic_print.h"
#include "database/custom_snaps.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "input/typed_text.h"
#include "snapping/message_names.h"
#include "snapping/mode_words.h"
#include "snapping/snaps_in_space.h"
#include "variables/system_variables.h"

namespace
{
void run(const SnapChoice& choice)
{
    ZrDbCustomOsnapManager& custom = *zrdbCustomOsnapManager();
    const ZrDbCustomOsnapManager::Modes before = custom.activeOsnapModes();
    for (const ZrDbCustomOsnapMode* const mode : before)
        if (!is3DOsnapMode(mode))
            custom.activateOsnapMode(mode->localModeString(), false);
    for (const ZrDbCustomOsnapMode* const mode : choice.custom)
        custom.activateOsnapMode(mode->localModeString(), true);
    setSysVarInt(L"OSMODE", choice.modes);
}
} // namespace

void osnapCmd()
{
    const ZrString running =
        snapNamesOf({getSysVarInt(L"OSMODE", 0), zrdbCustomOsnapManager()->activeOsnapModes()});
    if (muttering() && !running.empty())
        aprintf(L"%s", ZrString::format(rcCoreMsg(Message::RunningSnaps), running));
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords | InputControl::ArbitraryText,
                          rcCoreMsg(Message::NoSnapsKeyword));
    for (;;) {
        input.prompt(rcCoreMsg(Message::AskSnaps));
        const int answer = input.GetKeyword();
        if (answer != UDStatus::Text && answer != UDStatus::Null && answer != 1)
            return; // cancelled
        const auto choice = answer == UDStatus::Text ? snapModesIn(tbfr) : std::optional(SnapChoice());
        if (choice && std::ranges::none_of(choice->custom, is3DOsnapMode)) // 3DOSMODE runs those
            return run(*choice);
        input.badinput(rcCoreMsg(Message::NoSuchSnaps), false);
    }
}
