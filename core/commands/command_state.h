// What applications ask about running commands and pending input. Without a document: false, 0, null.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"

int zredCommandActive(); // the bits of CMDACTIVE
int zredGetCommandNestedDepth();
unsigned zredGetActiveCommandFlags(int level); // -1: of the command that runs or is about to start
bool zredIsInCommandStack(int flagMask);
bool zredIsCommandActive(const wchar_t* name);
bool zredIsCommandReEntered(const wchar_t* name);
bool zredIsActionMacroDrivingTheCurrentCommand();
bool zredIsActionMacroRunningLisp();
bool zredIsCoreCommand(const wchar_t* name);
const wchar_t* zredGetLocalCommandName(const wchar_t* name);

bool zredIsInputPending();
bool zredManualInputProvided(const ZrApDocument* document);
bool zredMenuInputProvided();
bool zredIsPausedForManualInput();
bool zredIsScriptActive();
