// What applications ask about running commands and pending input. Without a document: false, 0, null.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

namespace CommandActive
{
inline constexpr int Script = 4, Dialog = 8, ListProgram = 32; // of CMDACTIVE
}
int zredCommandActive();
bool isDriven(); // by a script or a program, which knows no questions but those it answers
bool zrediDocumentCommandActive(const ZrApDocument* document);
int zredGetCommandNestedDepth();
unsigned zredGetActiveCommandFlags(int level); // -1: of the command that runs or is about to start
bool zredIsInCommandStack(int flagMask);
bool zredIsCommandActive(const wchar_t* name);
bool zredIsActionMacroDrivingTheCurrentCommand();
bool zredIsActionMacroRunningLisp();
const wchar_t* zredGetLocalCommandName(const wchar_t* name);
int zredIsCommandNameInUse(const wchar_t* name); // 0 no, 2 a command, 3 of a list program, 4 an action macro
// Makes a command of a list program's function, or, without one, takes it away. eKeyNotFound: no such
// function.
Zorv::ErrorStatus zredRegisterLispAsCommand(const wchar_t* command, const wchar_t* lispFunction);

int zredIsDragging(); // not 0: a picture follows the pointer
// Of the current document; menus count as the user's hand when asked for.
bool zredManualInputProvided(const ZrApDocument* document, bool orByMenu = false);
bool zredMenuInputProvided();
bool zredIsPausedForManualInput();
bool zredIsScriptActive();
bool zredSSPickfirstIsActive(); // something was picked before any command
bool zredIsModalUiAllowed();    // somebody is there who could answer a dialog

enum CancelState : int { NotCancelled = 0, InputCancelled = 1, CancelRequested = 2 };
int zredGetCancelState();
void zredSetCancelState(int state);
