/*
 * Shows the object snaps that are running and asks for others until an answer can be used, then
 * stores it in OSMODE. Typed names go through snapModesIn, while Enter or the keyword stores 0,
 * which turns them all off. Cancelling changes nothing.
 */
#include "application/messages.h"
#include "base/codes.h"
#include "base/old_globals.h"
#include "database/classic_print.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "input/typed_text.h"
#include "snapping/message_names.h"
#include "snapping/mode_words.h"
#include "variables/system_variables.h"

void osnapCmd()
{
    const ZrString running = snapNamesOf(getSysVarInt(L"OSMODE", 0));
    if (muttering() && !running.empty())
        aprintf(L"%s", ZrString::format(rcCoreMsg(Message::RunningSnaps), running));
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords | InputControl::ArbitraryText,
                          rcCoreMsg(Message::NoSnapsKeyword));
    for (;;) {
        input.prompt(rcCoreMsg(Message::AskSnaps));
        const int answer = input.GetKeyword();
        // Empty only if snapModesIn can't read the text; then badinput answers and the question is
        // put again.
        const std::optional<int> modes = answer == UDStatus::Text ? snapModesIn(tbfr) : 0;
        if (answer != UDStatus::Text && answer != UDStatus::Null && answer != 1)
            return; // cancelled
        if (modes) {
            setSysVarInt(L"OSMODE", *modes);
            return;
        }
        input.badinput(rcCoreMsg(Message::NoSuchSnaps), false);
    }
}
