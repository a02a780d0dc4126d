// What applications ask about running commands and pending input. Without a document: false, 0, null.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

struct IUnknown;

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
int zredIsCommandNameInUse(const wchar_t* name); // 0 no, 2 a command, 4 an action macro
Zorv::ErrorStatus zredFindCommandInAllGroups(ZrArray<ZrEdCommand*>& found, const wchar_t* name, bool global,
                                             int requiredFlags);
// An object that an application hangs on the running command.
bool zredSetIUnknownForCurrentCommand(IUnknown* object);
bool zredGetIUnknownForCurrentCommand(IUnknown*& object); // to be released

bool zredIsInputPending();
bool zredManualInputProvided(const ZrApDocument* document);
bool zredMenuInputProvided();
bool zredIsPausedForManualInput();
bool zredIsScriptActive();
bool zredIsPromptingForCommandName();
bool zredSSPickfirstIsActive(); // something was picked before any command
bool zredIsModalUiAllowed();    // somebody is there who could answer a dialog

enum CancelState : int { NotCancelled = 0, InputCancelled = 1, CancelRequested = 2 };
int zredGetCancelState();
void zredSetCancelState(int state);

void zredClearActiveMenuMacro();
void zredClearPendingKeystrokes();
bool zrediSendMouseMsgToCmdThroat(unsigned message, unsigned buttons, int x, int y, unsigned flags);
bool zredReplaceCommandLineString(const wchar_t* text);
// The newest first. Of the last `count` lines those that are blank may be left out.
void zredGetLastCommandLines(ZrArray<ZrString>& lines, int count, bool ignoreBlank);
