// Keys, pointer and beep of the current document, for code that holds no throat.
#pragma once

#include "application/alerts.h"
#include "base/forward.h"
#include "base/Notice.h"

template <class T> struct ZrPoint;

unsigned conin();                           // one key, 0 without a throat
int conout(const wchar_t* text, int count); // to the active command line
void more(int on);                          // whether long output pauses
bool usrbrk();                              // the user cancelled, or memory runs out
bool qusrbrk();                             // the same, but the key stays
int win_event();                            // one cycle of the host's loop: 1 when it ran
void machterm(int);
void zrexit(unsigned unused); // the program ends, whatever waits for input

extern Notice<> eventIsAwaited; // before each look at the devices
