// What the user is asked and told about the file that a drawing is read from.
#pragma once

#include <vector>

#include "runtime/status.h"
#include "runtime/ZrString.h"

bool promptForRecovery(const wchar_t* fileName); // true: read what can be read

namespace EdInit
{
// After errors in a drawing that was read all the same. True: don't open it so; recovery is offered next.
bool reportReadErrors(int errors);
void tellReadErrors(int errors); // of a drawing that is open already
// After a drawing that can't be read. True: recover it.
bool idldiag(const wchar_t* fileName, Zorv::ErrorStatus why, bool recovered);
void tellRecovered(const ZrDbAuditInfo& audit);
void tellBackup(const wchar_t* fileName); // where it is, if there is one beside the damaged file
bool mayOpenForeignDrawing();             // written by another program

bool somebodyAnswers(); // no script and no program

std::vector<ZrString> keptCopies(const wchar_t* fileName); // of unsaved work on it, the newest first
void offerKeptUnnamed(); // drawings that had no file yet when the program crashed; once

void tellMended(int count); // impossible things in the file

// Another window shows more than the file holds.
bool isUnsaved(const wchar_t* fileName);
// Before another drawing takes something from the file: what was saved comes.
void tellIfUnsaved(const wchar_t* fileName);

// The release whose format a file has.
void showVersionMsg(int version);
void showDxfVersionMsg(int version);
} // namespace EdInit
