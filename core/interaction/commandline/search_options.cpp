// -INPUTSEARCHOPTIONS: what the command line proposes while a user types.
#include <iterator>

#include "application/messages.h"
#include "base/codes.h"
#include "commandline/message_names.h"
#include "commandloop/status_bars.h"
#include "database/classic_print.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"

namespace
{
// In the order of the keywords.
constexpr struct {
    // A row's place is the number of its keyword less one, so rows and keywords have to change
    // together.
    int bit;
    unsigned question;
} switches[] = {{0x1, Message::AskAutoComplete},
                {0x2, Message::AskAutoCorrect},
                {0x4, Message::AskSearchVariables},
                {0x8, Message::AskSearchContent},
                {0x10, Message::AskSearchInside}};

ZrString state(int bit)
{
    return rcCoreMsg(zredGetInputSearchOptions() & bit ? Message::SwitchIsOn : Message::SwitchIsOff);
}

// Takes the bit and question of one row. Only that bit changes: with a mask of 0x5, turning 0x4
// off leaves 0x1. An answer below 1 leaves the mask as it is.
void askSwitch(int bit, unsigned question)
{
    constexpr int on = 1;
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                          rcCoreMsg(Message::SwitchKeywords));
    input.prompt(rcCoreMsg(question), state(bit));
    const int answer = input.GetKeyword();
    const int now = zredGetInputSearchOptions();
    if (answer > 0)
        zredSetInputSearchOptions(answer == on ? now | bit : now & ~bit);
}

void askDelay()
{
    constexpr double longest = 10; // seconds
    // The setting is in milliseconds, the prompt in seconds: 300 is shown as 0.3.
    double seconds = zredGetInputSearchDelay() / 1000.0;
    for (;;) {
        CZrGetUserInput input(InputControl::AllowNull | InputControl::NotNegative, nullptr);
        input.prompt(rcCoreMsg(Message::AskSearchDelay), seconds);
        if (input.GetReal(&seconds) != UDStatus::Value)
            return;
        if (seconds <= longest)
            break;
        input.badinput(rcCoreMsg(Message::DelayIsTooLong), false);
        // GetReal() has put the refused number here, and the next round would offer it as the
        // default.
        seconds = zredGetInputSearchDelay() / 1000.0;
    }
    // The cast cuts off what is less than a millisecond.
    zredSetInputSearchDelay(static_cast<int>(seconds * 1000));
}
} // namespace

void ccHINPUTSEARCHOPTIONS()
{
    // The delay's keyword follows those of the switches: five rows make it 6.
    constexpr int delay = static_cast<int>(std::size(switches)) + 1;
    for (;;) {
        aprintf(rcCoreMsg(Message::SearchOptions), state(0x1), state(0x2), state(0x4), state(0x8),
                state(0x10), zredGetInputSearchDelay() / 1000.0);
        CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                              rcCoreMsg(Message::SearchOptionKeywords));
        input.prompt(rcCoreMsg(Message::AskSearchOption));
        const int option = input.GetKeyword();
        if (option < 1)
            return;
        if (option == delay)
            askDelay();
        else
            askSwitch(switches[option - 1].bit, switches[option - 1].question);
        // askDelay() and askSwitch() return nothing, so a cancelled question shows only here;
        // without this the menu would come up again.
        if (cancel())
            return;
    }
}
