// What the input engine complains about, for those who want to hear it before the user, or in his place.
#pragma once

#include "base/Notice.h"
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

// Programs that run commands may collect what is wrong with their input.
struct CollectedErrors {
    bool areCollected = false;
    bool areHidden = false;   // the user doesn't see them
    bool keepRunning = false; // else the first one also ends the command
    bool areOfListPrograms = false;
    ZrString text; // the first 1024 characters and what came with them
};
CollectedErrors& inputErrors();

void reportError(const ZrString& message); // prints or collects it
template <class... Values> void zrutErrorPrintf(const wchar_t* format, const Values&... values)
{
    reportError(ZrString::format(format, values...));
}

extern Notice<> itemIsRead;
