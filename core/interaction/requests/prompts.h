// What a command says on the command line, and how the last read was answered.
#pragma once

#include "base/forward.h"
#include "runtime/ZrString.h"

bool cancel(); // the last read was cancelled
bool nultrm(); // the last read was answered with Enter alone

void prompt(const ZrString& text);
void prompt(const wchar_t* text);  // null: shows the last one again
void prompt2(const wchar_t* text); // the second prompt of a request; null: none any more
void promptsv(const wchar_t* text, int slot);
void promptdf(const wchar_t* text, const wchar_t* def);

bool isModalUiAllowed(); // somebody is there who could answer a dialog
bool zredNoDialogMode(); // the opposite

void setwait();             // cwait will ask for Enter
int set_waitflag(int wait); // the old value
