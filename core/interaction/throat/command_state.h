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
unsigned zredGetActiveCommandFlags(int level); // -1: of the command that runs or is about to start
bool zredIsInCommandStack(int flagMask);
// For questions: shows what was drawn, unless it may wait. While more has been typed than was read, nobody
// looks, and commands that need no picture leave theirs to the last question, or to the next other command.
void showUnlessTypedAhead(bool refreshPickfirst);
bool zredIsCommandActive(const wchar_t* name);
bool zredIsActionMacroDrivingTheCurrentCommand();
bool zredIsActionMacroRunningLisp();

// Of the current document; menus count as the user's hand when asked for.
bool zredManualInputProvided(const ZrApDocument* document, bool orByMenu = false);
bool zredMenuInputProvided();
bool zredIsPausedForManualInput();
bool zredIsModalUiAllowed(); // somebody is there who could answer a dialog
