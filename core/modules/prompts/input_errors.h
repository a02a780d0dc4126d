// For programs that run commands: what is wrong with their input, and when it is read.
#pragma once

#include "runtime/ZrString.h"

// Programs that run commands may collect what is wrong with their input. Without `keepRunning` the first
// error also ends the command.
void zrutStartCollectingErrors(bool suppressMessages, bool keepRunning);
void zrutStopCollectingErrors();
const ZrString& collectedErrors(); // since the last start; the first 1024 characters and what came with them
bool zrutCollectedErrorsFromLisp();

// Called after each item that was read; one that throws isn't called again.
void TD_SetGotTokenCallback(void (*callback)());
