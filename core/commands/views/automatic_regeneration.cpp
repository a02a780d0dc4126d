#include "application/messages.h"
#include "input/CZrGetUserInput.h"
#include "regeneration/message_names.h"
#include "regeneration/regenerate.h"
#include "variables/system_variables.h"
#include "views/zoom.h"

void regenautoCmd()
{
    const wchar_t* const now = getSysVarInt(L"REGENMODE", 1) ? L"ON" : L"OFF";
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords, rcCoreMsg(Message::OnOff));
    input.prompt(rcCoreMsg(Message::RegenerateAutomatically), now);
    const int answer = input.GetKeyword();
    if (answer > 0)
        setSysVarInt(L"REGENMODE", answer == 1);
    if (answer >= 0 && qrgpend())
        cregen();
}
