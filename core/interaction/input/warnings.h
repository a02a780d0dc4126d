// What the input engine complains about, for those who want to hear it before the user, or in his place.
#pragma once

#include "runtime/ZrString.h"

// Hears every warning before it is printed.
class ZrUtWarningReactor
{
public:
    virtual ~ZrUtWarningReactor() = default;
    virtual void warning(const wchar_t* id, const ZrString& message) = 0;

    static void addReactor(ZrUtWarningReactor* reactor);
    static void removeReactor(ZrUtWarningReactor* reactor);
};

int warn(const wchar_t* id, bool print, const ZrString& message);
template <class... Values>
int zrutWarning(const wchar_t* id, bool print, const wchar_t* format, const Values&... values)
{
    return warn(id, print, ZrString::format(format, values...));
}

// Programs that run commands may collect what is wrong with their input. Without `keepRunning` the first
// error also ends the command.
void zrutStartCollectingErrors(bool suppressMessages, bool keepRunning);
void zrutStopCollectingErrors();
const ZrString& collectedErrors(); // since the last start; the first 1024 characters and what came with them
bool zrutCollectedErrorsFromLisp();

void reportError(const ZrString& message); // prints or collects it
template <class... Values> void zrutErrorPrintf(const wchar_t* format, const Values&... values)
{
    reportError(ZrString::format(format, values...));
}

// Called after each item that was read; one that throws isn't called again.
void TD_SetGotTokenCallback(void (*callback)());
void tellGotToken();
