// What applications ask about running commands and pending input. Without a document: false, 0, null.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

struct IUnknown;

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
bool zredIsCommandReEntered(const wchar_t* name);
bool zredIsActionMacroDrivingTheCurrentCommand();
bool zredIsActionMacroRunningLisp();
bool zredMacroPlayback();                  // an action macro runs
bool zredGetHistoryStatus();               // Enter doesn't repeat what a program runs now
void zredSetNotDefaultCommand(bool isNot); // Enter repeats the one before in place of the running command
bool zredIsCoreCommand(const wchar_t* name);
const wchar_t* zredGetLocalCommandName(const wchar_t* name);
ZrString zrediGetLocalizedCurrentCommand();      // empty at the prompt
int zredIsCommandNameInUse(const wchar_t* name); // 0 no, 2 a command, 3 of a list program, 4 an action macro
Zorv::ErrorStatus zredFindCommandInAllGroups(ZrArray<ZrEdCommand*>& found, const wchar_t* name, bool global,
                                             int requiredFlags);
void zredDoHelpForCommand(const wchar_t* name);
// Makes a command of a list program's function, or, without one, takes it away. eKeyNotFound: no such
// function.
Zorv::ErrorStatus zredRegisterLispAsCommand(const wchar_t* command, const wchar_t* lispFunction);
// An object that an application hangs on the running command.
bool zredSetIUnknownForCurrentCommand(IUnknown* object);
bool zredGetIUnknownForCurrentCommand(IUnknown*& object); // to be released

bool zredIsInputPending();
int zredIsDragging(); // not 0: a picture follows the pointer
// Of the current document; menus count as the user's hand when asked for.
bool zredManualInputProvided(const ZrApDocument* document, bool orByMenu = false);
bool zredMenuInputProvided();
bool zredIsPausedForManualInput();
bool zredIsScriptActive();
bool zredGetIsStartupScript(); // the one that the program was started with runs
bool zredIsPromptingForCommandName();
bool zredSSPickfirstIsActive();        // something was picked before any command
int zredGetLastNotifiedSSLength();     // how many objects the selection has that is being made
bool zredIsAutomatedSelectionActive(); // a program selects, without asking the user
bool zredIsModalUiAllowed();           // somebody is there who could answer a dialog
// For whoever hears that a prompt begins or ends: the bits of its request (InputControl), and how it ended
// (UDStatus).
int zredCurrentInputControlFlags();
int zredCurrentUDStatus();

enum CancelState : int { NotCancelled = 0, InputCancelled = 1, CancelRequested = 2 };
int zredGetCancelState();
void zredSetCancelState(int state);
// An error of a list program is handled, or no more. One that an action macro runs isn't cancelled meanwhile.
int zredHandleLispErrorInActionMacro(bool active);

void zredClearActiveMenuMacro();
void zredClearPendingKeystrokes();
bool zrediSendMouseMsgToCmdThroat(unsigned message, unsigned buttons, int x, int y, unsigned flags);
bool zredReplaceCommandLineString(const wchar_t* text);
// The newest first. Of the last `count` lines those that are blank may be left out.
void zredGetLastCommandLines(ZrArray<ZrString>& lines, int count, bool ignoreBlank);
