// What runs, what is typed next, and who is listening.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

struct IUnknown;

int zredGetCommandNestedDepth();
bool zredIsScriptActive();
int zredIsDragging(); // not 0: a picture follows the pointer
bool zredIsCommandReEntered(const wchar_t* name);
bool zredMacroPlayback();                  // an action macro runs
bool zredGetHistoryStatus();               // Enter doesn't repeat what a program runs now
void zredSetNotDefaultCommand(bool isNot); // Enter repeats the one before in place of the running command
bool zredIsCoreCommand(const wchar_t* name);
ZrString zrediGetLocalizedCurrentCommand(); // empty at the prompt
Zorv::ErrorStatus zredFindCommandInAllGroups(ZrArray<ZrEdCommand*>& found, const wchar_t* name, bool global,
                                             int requiredFlags);
void zredDoHelpForCommand(const wchar_t* name);
// An object that an application hangs on the running command.
bool zredSetIUnknownForCurrentCommand(IUnknown* object);
bool zredGetIUnknownForCurrentCommand(IUnknown*& object); // to be released

bool zredIsInputPending();
bool zredGetIsStartupScript(); // the one that the program was started with runs
bool zredIsPromptingForCommandName();
int zredGetLastNotifiedSSLength();     // how many objects the selection has that is being made
bool zredIsAutomatedSelectionActive(); // a program selects, without asking the user
// For whoever hears that a prompt begins or ends: the bits of its request (InputControl), and how it ended
// (UDStatus).
int zredCurrentInputControlFlags();
int zredCurrentUDStatus();

// An error of a list program is handled, or no more. One that an action macro runs isn't cancelled meanwhile.
int zredHandleLispErrorInActionMacro(bool active);

void zredClearActiveMenuMacro();
void zredClearPendingKeystrokes();
bool zrediSendMouseMsgToCmdThroat(unsigned message, unsigned buttons, int x, int y, unsigned flags);
bool zredReplaceCommandLineString(const wchar_t* text);
// The newest first. Of the last `count` lines those that are blank may be left out.
void zredGetLastCommandLines(ZrArray<ZrString>& lines, int count, bool ignoreBlank);

bool zredCmdUndefine(const wchar_t* name, int undefine);
Zorv::ErrorStatus zredGetCommandForDocument(const ZrApDocument* document, ZrString& name, bool localName);
int zredInitCommandVersion(unsigned char version); // the old value

ZrString zrediGetCurrentCommandGroup();
const wchar_t* zredGetSetvarVarname(); // the variable that the running command sets; null: none

int zredIsCommandNameInUse(const wchar_t* name); // 0 no, 2 a command, 3 of a list program, 4 an action macro
// Makes a command of a list program's function, or, without one, takes it away. eKeyNotFound: no such
// function.
Zorv::ErrorStatus zredRegisterLispAsCommand(const wchar_t* command, const wchar_t* lispFunction);

bool zredSSPickfirstIsActive(); // something was picked before any command

// An embedding application works in the editor as if it were a command.
bool saveZORVState(int flags);
void restoreZORVState();

// Whether the last input came from a person, not from a menu, script or program.
bool zorvInQuiescentState();

bool GetCommandRepeated(const ZrApDocument* document); // null: the current one

// Whoever keeps the event loop busy says so, and others leave it alone meanwhile. They don't nest: the first
// that ends has ended it for all.
class ZrEventQueueOccupant
{
public:
    ZrEventQueueOccupant();
    ~ZrEventQueueOccupant();
    ZrEventQueueOccupant(const ZrEventQueueOccupant&) = delete;
    ZrEventQueueOccupant& operator=(const ZrEventQueueOccupant&) = delete;
};
bool ZrIsMainEventLoopBusy();

bool isCoreCommand(const wchar_t* name);
unsigned getCmdFlags(const wchar_t* name); // null: of the running command
bool ZorvMsgFilterQuiescence();            // nothing runs that a filter of messages could disturb
bool zrdbIsEndingOrAbortingTransaction();  // in the current document

// Level 1 is the outermost command, -1 the running one.
Zorv::ErrorStatus zredGetCommandAtLevelForDocument(const ZrApDocument* document, int level, ZrString& name,
                                                   bool localName);
const wchar_t* zredGetLocalCommandName(const wchar_t* name);

enum CancelState : int { NotCancelled = 0, InputCancelled = 1, CancelRequested = 2 };
int zredGetCancelState();
void zredSetCancelState(int state);
