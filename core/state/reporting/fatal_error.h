// The end after an error that nothing can go on from. A message that begins with "!" names an internal error
// by unit and number; any other says in words what is wrong.
#pragma once

#include "runtime/FormatArgument.h"
#include "runtime/ZrString.h"

// Returns while a crash is being handled, so callers go on with a harmless answer. The process ends
// otherwise.
void erabtv(bool dump, const wchar_t* message, FormatArguments values);

template <class... Values> void erabt(const wchar_t* message, const Values&... values)
{
    erabtv(true, message, {FormatArgument(values)...});
}

template <class... Values> void erabtSilently(const wchar_t* message, const Values&... values)
{
    erabtv(false, message, {FormatArgument(values)...});
}

bool erabting();      // an abort has begun
ZrString errorFile(); // what was wrong and when, among the user's own logs
bool isHandlingSignal();
void setHandlingSignal(bool handling);

void systerm(unsigned unused);   // ends keyboard, display and environment, once
bool onSystemEnd(void (*end)()); // ends display and keyboard; true, so that a constant can register
[[noreturn]] void killProcess();
int safeMsgBox(int flags, int kind, const wchar_t* text);
