// Commands and keys that programs send, and who may refuse them.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"
#include "throat/lisp_context.h"
#include "throat/program_commands.h"

class CommandStackItem;
class ZrSlContext;

int zredCommandS(int type, ...); // as zredCommand does, from type, value, type, value … 0

int zredCommandC(ProgramCallback callback, void* data, int type, ...);

bool zredUsrBrkWithMessagePump();

void zredRegisterCommandRejector(ZrEdCommandRejector* rejector);
void zredUnRegisterCommandRejector(ZrEdCommandRejector* rejector);

// Holds the editor still as if a command ran. Locks nest; the outermost one gives back what it found.
bool zredSetOLELock(int handle, int flags); // CommandFlag
bool zredClearOLELock(int handle);
bool zredZorvInQuiescentState();
bool zredPostCommand(const wchar_t* text);

bool zredResumingInvocation();
// True: the program's command goes on with the answer.
bool zrslRespondToPendingInputBegin(ZrSlContext* context, ZrSlFuncId id, bool returns);
CommandStackItem* zredGetVlContextKey();

bool postCommandString(const wchar_t* text, bool echo);
void SuspendScript(); // of the current document, if one runs
bool zredDocHasSuspendedScript(ZrApDocument* document);
