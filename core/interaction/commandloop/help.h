// Help for commands.
#pragma once

#include "runtime/ZrString.h"

void helpCmd();                             // for what the user is doing now
void doHelpForCommand(const wchar_t* name); // null or empty: the contents

void explain(const ZrString& topic); // a command or a variable, on the command line, and what is asked now
ZrString hintForAnswer();            // the same in a few words; empty: nothing is asked
bool isAnsweredInDrawing();          // by a click, so that nothing may cover it
