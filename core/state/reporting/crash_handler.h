// What happens when the process itself has come to grief: drawings are saved, the error file tells what it
// was.
#pragma once

void InitExceptionHandler();                    // from now on
[[noreturn]] void handleCrash(void* exception); // ends the process with exit code 254
void disableQVD(); // nothing is left to save: crashes are the system's business again

// Lets a drawing that was saved in a crash find the one it stands for.
extern "C" void associateWithOriginalFile(const wchar_t* sourcePath, const wchar_t* crashSavePath);
