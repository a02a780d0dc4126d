// Help for commands.
#pragma once

void helpCmd();                             // for what the user is doing now
void doHelpForCommand(const wchar_t* name); // null or empty: the contents
