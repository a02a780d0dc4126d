// Short questions: yes or no, and a pause until the user presses Enter.
#pragma once

#include "application/alerts.h"
#include "base/forward.h"

// True: yes. def: 0 no, 1 yes, below 0: the user has to say.
bool yorn(const wchar_t* question, int def);
bool yorn1(const wchar_t* question, int def);
bool isYesOrNoAsked(const ZrString& prompt);
bool yesorno(const wchar_t* question, int def);

void cwait();
void prompt_wait(const wchar_t* text, int beep);
void mgerr(); // an answer is wrong: a beep, and a script doesn't go on
