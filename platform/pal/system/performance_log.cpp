/*
 * Appends timed lines to the file that an environment variable names, one per event with its
 * values.
 */
#include "pal/PerformanceLog.h"

#include "runtime/utf8.h"

#include <chrono>
#include <cstdlib>
#include <fstream>
#include <mutex>

const bool zr::isPerformanceLogged = std::getenv("ZORV_PERFLOG") != nullptr;

// To be called when isPerformanceLogged holds: otherwise the file's name would be null.
void zr::logPerformance(const wchar_t* event, std::initializer_list<ZrString> values)
{
    static std::mutex mutex;
    static auto& file = *new std::ofstream(std::getenv("ZORV_PERFLOG"), std::ios::app);
    // A steady clock: differences between lines count, not the time of day.
    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    ZrString line = ZrString::format(L"%.6f %s", std::chrono::duration<double>(now).count(), event);
    for (const ZrString& value : values)
        line += L" " + value;
    const std::lock_guard lock(mutex);
    file << toUtf8(line) << std::endl; // at once: the log matters most when the program hangs
}
