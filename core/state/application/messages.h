// Texts for the user, by their numbers in the message files.
#pragma once

#include "runtime/ZrString.h"

class ZrRxResourceInstance;

ZrString rcCoreMsg(unsigned id, const wchar_t* fallback = L"");
ZrString rcCoreMsgId(unsigned id); // names the message in logs
ZrRxResourceInstance* zredGetCoreResourceInstance();
