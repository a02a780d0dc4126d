// Prints one of the core's texts on the command line.
#pragma once

#include "application/messages.h"
#include "application/script_host.h"
#include "database/classic_print.h"

template <class... Values> void say(unsigned message, const Values&... values)
{
    aprintf(rcCoreMsg(message), values...);
}

// On a line of its own.
template <class... Values> void sayLine(unsigned message, const Values&... values)
{
    aprint(L"\n" + ZrString::format(rcCoreMsg(message), values...) + L"\n");
}

// What was asked for isn't done: whoever runs a script learns it from the exit code, too.
template <class... Values> void sayFailure(unsigned message, const Values&... values)
{
    noteMistake();
    say(message, values...);
}
