// What happens when the process itself has come to grief.
#pragma once

void handleCrash(void* exception); // ends the process with exit code 254
void InitializeQVD();
void disableQVD(); // crashes from now on end without a report

// Lets a drawing that was saved in a crash find the one it stands for.
extern "C" void associateWithOriginalFile(const wchar_t* sourcePath, const wchar_t* crashSavePath);
