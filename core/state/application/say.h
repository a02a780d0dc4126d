// Prints one of the core's texts on the command line.
#pragma once

#include "application/FailureText.h"
#include "application/messages.h"
#include "database/classic_print.h"

// Also while a program works in silence.
void tellFailure(const ZrString& text);
void tellShortfall(const ZrString& text); // see noteShortfall
void tellLoss(const ZrString& text);

template <class... Values> void say(unsigned message, const Values&... values)
{
    aprintf(rcCoreMsg(message), values...);
}

// The text alone, for dialogs and logs.
template <class... Values> ZrString wordsOf(FailureText why, const Values&... values)
{
    return ZrString::format(rcCoreMsg(why.message), values...);
}

// An answer or a command is refused: a script stops there, and a program ends.
template <class... Values> void say(FailureText why, const Values&... values)
{
    tellFailure(wordsOf(why, values...));
}

// It is done, but not as one would expect, or there was nothing to do: scripts go on, and end with 2.
template <class... Values> void sayShortfall(FailureText why, const Values&... values)
{
    tellShortfall(wordsOf(why, values...));
}

// What the command left out, or what was lost by it: no mistake, but who doesn't hear it takes all for whole.
template <class... Values> void sayLoss(unsigned message, const Values&... values)
{
    tellLoss(ZrString::format(rcCoreMsg(message), values...));
}

// The same where it wasn't done with some objects: only a mistake if nothing was done.
template <class... Values> void sayOfRest(bool isSomethingDone, FailureText why, const Values&... values)
{
    isSomethingDone ? sayLoss(why.message, values...) : say(why, values...);
}

// How many were done: with none it is a mistake.
template <class... Values> void sayDone(unsigned message, int count, const Values&... values)
{
    count > 0 ? say(message, count, values...) : say(FailureText{message}, count, values...);
}

// On a line of its own.
template <class... Values> void sayLine(unsigned message, const Values&... values)
{
    aprint(L"\n" + ZrString::format(rcCoreMsg(message), values...) + L"\n");
}
template <class... Values> void sayLine(FailureText why, const Values&... values)
{
    tellFailure(L"\n" + wordsOf(why, values...) + L"\n");
}
inline void sayLineOfShortfall(FailureText why)
{
    tellShortfall(L"\n" + wordsOf(why) + L"\n");
}
