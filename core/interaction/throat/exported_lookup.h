// Questions of applications about commands.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrString.h"

struct ZrEdCommandStruc {
    void (*function)() = nullptr;
    unsigned flags = 0; // CommandFlag
    ZrRxGenHand* app = nullptr;
    ZrEdCommand* command = nullptr;
};

bool zredCmdLookup2(const wchar_t* name, bool global, ZrEdCommandStruc* record, int excludedFlags);
bool namesCommand(const ZrString& word);  // whole, as scripts write it: with "_" its name in English
bool beginsCommand(const ZrString& word); // also one of a list program
bool zredPopCommandDirectory(const wchar_t* groupName); // searched first from now on
void zredPostCommandPrompt();

// The form in which the running command was started, and in which the next one shall be. 0: as scripts do.
int zredGetCommandVersion();
bool zredInitDialog(bool useDialogs); // the old value
bool zredIsDialogUsedInLisp();
