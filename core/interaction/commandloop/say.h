// Prints one of the core's texts on the command line.
#pragma once

#include "application/messages.h"
#include "database/classic_print.h"

template <class... Values> void say(unsigned message, const Values&... values)
{
    aprintf(L"%s", ZrString::format(rcCoreMsg(message), values...));
}
