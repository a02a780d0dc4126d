// What a command says to the user, and the short questions.
#pragma once

#include "application/alerts.h"
#include "base/forward.h"

bool cancel(); // the last read was cancelled
bool nultrm(); // the last read was answered with Enter alone

void prompt(const wchar_t* text);  // null: shows the last one again
void prompt2(const wchar_t* text); // the second prompt of a request; null: none any more
void promptsv(const wchar_t* text, int slot);
void rprompt(const wchar_t* text); // only printed while the text screen is shown
void promptdf(const wchar_t* text, const wchar_t* def);

// True: yes. def: 0 no, 1 yes, below 0: the user has to say.
bool yorn(const wchar_t* question, int def);
bool yorn1(const wchar_t* question, int def);
bool yesorno(const wchar_t* question, int def);

bool isModalUiAllowed(); // somebody is there who could answer a dialog
bool zredNoDialogMode(); // the opposite

void setwait();             // cwait will ask for Enter
int set_waitflag(int wait); // the old value
void cwait();
void prompt_wait(const wchar_t* text, int beep);
void mgerr(); // an answer is wrong: a beep, and a script doesn't go on
