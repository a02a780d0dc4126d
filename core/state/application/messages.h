// Texts for the user, by their numbers in the message files.
#pragma once

#include "runtime/ZrString.h"

class ZrRxResourceInstance;

ZrString rcCoreMsg(unsigned id, const wchar_t* fallback = L"");
ZrString rcCoreMsgId(unsigned id); // names the message in logs
// What a question offers in its brackets, as requests carry it: "Close Undo _ Close Undo". Empty: nothing.
ZrString rcCoreOptions(unsigned question);
ZrRxResourceInstance* zredGetCoreResourceInstance();
