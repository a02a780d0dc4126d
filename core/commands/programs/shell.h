// Texts for the operating system's shell.
#pragma once

#include "runtime/ZrString.h"

class WShell
{
public:
    static constexpr int kWaits = 2; // least mode in which the caller waits until the program has ended

    // 0: it went well, or runs beside. Else one of these, or what the program answered.
    static int shell(const wchar_t* command, int mode);
    static constexpr int FailedToStart = -1, NotFound = 2, FolderNotFound = 3, NoMemory = 8, NoShell = 5000,
                         Stopped = 5001; // by a signal

    static int shellerr(int result); // tells the user what went wrong; answers the result
};

ZrString quotedForShell(const ZrString& text); // one word, whatever is in it
