// No report is made of a crash yet; the process ends with the code that tells one.
#include "reporting/crash_handler.h"

#include <cstdlib>

void handleCrash(void*)
{
    constexpr int crashed = 254;
    std::_Exit(crashed);
}

void InitializeQVD() {}

void disableQVD() {}

void associateWithOriginalFile(const wchar_t*, const wchar_t*) {}
