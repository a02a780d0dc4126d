// An answer that can't be used. The user reads why and hears it, and a script stops there.
#pragma once

#include "application/FailureText.h"
#include "application/messages.h"

void refuseAnswer(const ZrString& why);
template <class... Values> void refuseAnswer(FailureText why, const Values&... values)
{
    refuseAnswer(ZrString::format(rcCoreMsg(why.message), values...));
}
// The same where the answers together lead to nothing. True: the last question comes again. A program has no
// other answer, so its command ends.
bool refuseAndAskAgain(const ZrString& why);
template <class... Values> bool refuseAndAskAgain(FailureText why, const Values&... values)
{
    return refuseAndAskAgain(ZrString::format(rcCoreMsg(why.message), values...));
}
