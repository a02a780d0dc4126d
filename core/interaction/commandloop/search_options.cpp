// -INPUTSEARCHOPTIONS: what the command line proposes while a user types.
#include "application/say.h"
#include "commandloop/message_names.h"
#include "database/classic_print.h"
#include "questions/questions.h"
#include "requests/prompts.h"
#include "variables/system_variables.h"

namespace
{
// One row for each switch: the word that picks it, its bit in INPUTSEARCHOPTIONFLAGS and the
// question for its new state. The bits must not overlap, since each is set and cleared alone.
constexpr struct {
    const wchar_t* option;
    int bit;
    unsigned question;
} switches[] = {{L"autoComplete", 0x1, Message::AskAutoComplete},
                {L"autocoRrect", 0x2, Message::AskAutoCorrect},
                {L"System", 0x4, Message::AskSearchVariables},
                {L"conTent", 0x8, Message::AskSearchContent},
                {L"Midstring", 0x10, Message::AskSearchInside}};

ZrString state(int bit)
{
    return rcCoreMsg(getSysVarInt(L"INPUTSEARCHOPTIONFLAGS") & bit ? Message::SwitchIsOn
                                                                   : Message::SwitchIsOff);
}

void askSwitch(int bit, unsigned question)
{
    const Answer answer = askWord({question, state(bit)});
    // Read after the answer, so a change made while the question stood isn't overwritten.
    const int now = getSysVarInt(L"INPUTSEARCHOPTIONFLAGS");
    const bool isOn = answer.is(L"ON") || answer.is(L"Yes") || answer.is(L"True");
    // Without a word the switch stays as it is. Turning off bit 0x4 in 31 gives 27 and leaves the
    // other bits alone.
    if (answer.isOption())
        setSysVarInt(L"INPUTSEARCHOPTIONFLAGS", isOn ? now | bit : now & ~bit);
}

void askDelay()
{
    constexpr double longest = 10; // seconds
    for (;;) {
        // The variable holds milliseconds, the user sees seconds: 250 is shown as 0.25, and an
        // answer of 1.5 is stored as 1500. Parts of a millisecond are cut off.
        double seconds = getSysVarInt(L"INPUTSEARCHDELAY") / 1000.0;
        if (!askNumber({Message::AskSearchDelay, seconds}, seconds, {.notNegative = true}).isGiven())
            return;
        // Exactly 10 is still accepted; 10.5 is refused and the question comes again with the
        // stored value.
        if (seconds <= longest) {
            setSysVarInt(L"INPUTSEARCHDELAY", static_cast<int>(seconds * 1000));
            return;
        }
        refuseAnswer(Message::DelayIsTooLong);
    }
}
} // namespace

void ccHINPUTSEARCHOPTIONS()
{
    for (;;) {
        say(Message::SearchOptions, state(0x1), state(0x2), state(0x4), state(0x8), state(0x10),
            getSysVarInt(L"INPUTSEARCHDELAY") / 1000.0);
        const Answer answer = askWord(Message::AskSearchOption);
        if (!answer.isOption())
            return;
        // The delay is the one choice without a row in the table. A further word in the question
        // needs a row of its own, or it would end up in askDelay.
        if (const auto* const chosen = answer.rowIn(switches))
            askSwitch(chosen->bit, chosen->question);
        else
            askDelay();
        // A cancel inside one of the questions above ends the whole command; otherwise the list is
        // shown again with the new values.
        if (cancel())
            return;
    }
}
