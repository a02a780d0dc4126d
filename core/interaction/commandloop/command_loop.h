// The loop that shows the prompt, reads a name and runs the command.
#pragma once

#include "base/forward.h"
#include "runtime/ZrString.h"

class DestroyedDocWatcher;

bool pickFirstOn();
void commonResetCommandInProgress(ZrDocGlobals* document, ZrRegenGlobals* regen, CCmdThroat* throat);

// One read at the prompt. True: something was read.
bool getCommandNameOrGripSelectionInput(bool returnWhenQuiescent);
bool nonInteractiveAndEmptyTbfrOrFiberlessDocSwitchPending(CCmdThroat* throat, bool returnWhenQuiescent);
bool fiberlessUnwind(DestroyedDocWatcher& watcher, ZrApDocument* document); // the caller has to return

// One command, from its prepared level of the stack.
bool cmd_start();
void cmd_end(bool redraw);
bool whenCommandHasEnded(void (*follow)()); // no other one runs; true, so that a constant can register
void tellCommandHasEnded();
bool xparent(const wchar_t* text, bool keyboardInput); // "'NAME" at another command's prompt
bool verifyTransparentCommandCanStart(ZrEdCommand* command, ZrEdCommand* outer, int& reported);

void scriptbrk(); // typing stops a script
void cancel_msg();
void invalid_msg();

int runTheCommand(); // that is prepared: RunResult
