// Help that applications bring for commands of their own.
#pragma once

// Names in any case; a function "C:NAME" has the help of its command NAME. `kind` is the host's business.
int DefineHelpForExternal(const wchar_t* command, const wchar_t* helpFile, const wchar_t* topic, int kind);
int UndefineHelpForExternal(const wchar_t* command); // 2: it had none
int DoHelpForExternal(const wchar_t* command);       // what the host answers; 1: it has none
