// What happens when the process itself has come to grief: drawings are saved, the error file tells what it
// was.
#pragma once

#include <string>

#include "runtime/ZrString.h"

void InitExceptionHandler();                    // from now on
void noteSuddenEnd();                           // within the program: the next signal comes from there
ZrString moduleAtFault();                       // whose call led to the crash; empty: none did
[[noreturn]] void handleCrash(void* exception); // ends the process with exit code 254
void disableQVD(); // nothing is left to save: crashes are the system's business again

// Lets a drawing that was saved in a crash find the one it stands for.
extern "C" void associateWithOriginalFile(const wchar_t* sourcePath, const wchar_t* crashSavePath);
void noteOriginal(const wchar_t* original, const wchar_t* copy); // whose changes are saved nowhere else yet
// What the original held when work on it began (zrdbContentsAsRead); to be noted before a crash locks the
// copy.
void noteContentsOfOriginal(const wchar_t* copy, const std::string& contents);
std::string contentsOfOriginal(const wchar_t* copy);
ZrString originalOf(const wchar_t* copy);   // empty: nobody has noted it, or the file system takes no notes
bool holdsUnsavedWork(const wchar_t* copy); // of this user, until he has saved it or decided against it
void noteWorkIsSettled(const wchar_t* copy);
