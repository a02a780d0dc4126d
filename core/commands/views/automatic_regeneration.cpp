/*
 * Asks for REGENMODE with its present value as the default and stores the answer; a regeneration
 * that is due then follows. Giving up changes nothing.
 */
#include "application/messages.h"
#include "questions/questions.h"
#include "regeneration/message_names.h"
#include "regeneration/regenerate.h"
#include "variables/system_variables.h"
#include "views/zoom.h"

void regenautoCmd()
{
    const Answer answer =
        askWord(Message::RegenerateAutomatically, {.byDefault = getSysVarInt(L"REGENMODE") ? L"ON" : L"OFF"});
    if (answer.isOption())
        setSysVarInt(L"REGENMODE", answer.is(L"ON"));
    if (answer.isOption() && isRegenNeeded())
        regenerate(What::AllSoon);
}
