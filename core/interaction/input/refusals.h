// An answer that can't be used. The user reads why and hears it, and a script stops there.
#pragma once

#include "runtime/ZrString.h"

void refuseAnswer(unsigned message);
void refuseAnswer(const ZrString& why);
// The same where the answers together lead to nothing. True: the last question comes again. A program has no
// other answer, so its command ends.
bool refuseAndAskAgain(unsigned message);
bool refuseAndAskAgain(const ZrString& why);
