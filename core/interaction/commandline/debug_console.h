// For developers: with ZRDEBUGCONSOLE in the environment, standard output shows what stands on the command
// lines and which drawing is the active one. Modules may write there too.
#pragma once

#include "runtime/FormatArgument.h"

void intializeDebugConsole(); // before the first drawing
void endDebugConsole();
void dbgConsolePrintf(const wchar_t* format, FormatArguments values); // nothing without the console

template <class... Values> void dbgConsolePrintf(const wchar_t* format, const Values&... values)
{
    dbgConsolePrintf(format, FormatArguments{FormatArgument(values)...});
}
