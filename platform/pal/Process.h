// This process, the system it runs on, and processes started from it.
#pragma once

#include "runtime/forward.h"

#include <chrono>
#include <functional>
#include <new>
#include <optional>
#include <string>
#include <vector>

namespace Quenlark::Zorvexa::PAL
{
namespace Process
{
inline bool isVantle()
{
    return false;
} // the variant for browsers and tablets
inline void adjustWorkingSet() {}
inline void purgeProductRootPathString(ZrString&) {}
} // namespace Process

namespace Platform
{
inline int getTargetOS()
{
    return 4;
}
void getOsVersion(int& major, int& minor); // of the kernel
std::string userName();                    // as the user logged in
std::string machineName();
bool hasNetwork(); // is connected to one; nobody there is asked
} // namespace Platform

namespace PluginLoader
{
const void* mainModuleId(); // names the core as who sets a variable
}

namespace Malloc
{
inline void zrUseNewHandler(int) {}
} // namespace Malloc

namespace Diagnostics
{
void outputDebugString(const wchar_t* text); // standard error, when "ZRDEBUGCONSOLE" is set
}

namespace BoundsChecks
{
// Readable memory may still belong to somebody else, so only null is known to be bad.
inline bool zrIsBadReadPtr(const void* address, std::size_t = 0)
{
    return !address;
}
inline bool zrIsBadWritePtr(const void* address, std::size_t = 0)
{
    return !address;
}
} // namespace BoundsChecks

namespace SEH
{
// True when the function ended normally, false when it threw. Faults of memory aren't survived.
template <class Function> bool callWithSEH(Function&& function)
{
    try {
        function();
        return true;
    } catch (...) {
        return false;
    }
}
} // namespace SEH
} // namespace Quenlark::Zorvexa::PAL

inline bool IsBadCodePtr(const void* address)
{
    return !address;
}
inline bool zrIsMerrowDoc()
{
    return false;
}

namespace zr
{
struct ProcessEnd {
    int exitCode = -1; // -1: ended by a signal
    int signal = 0;
};

// Starts a program with its arguments, never through a shell. The callback comes on the main thread, as a
// task of the queue. Answers the process id, 0 when it could not start.
int startProcess(const wchar_t* path, const std::vector<std::wstring>& arguments,
                 std::function<void(ProcessEnd)> onEnd = {});

// The same. How it ended, if it did so within that time; else it goes on.
std::optional<ProcessEnd> startAndWatch(const wchar_t* path, const std::vector<std::wstring>& arguments,
                                        std::chrono::milliseconds patience);

// The same for one that works in the background and may outlive this program: it has no part in the terminal
// and lets others go first.
int startService(const wchar_t* path, const std::vector<std::wstring>& arguments,
                 std::function<void(ProcessEnd)> onEnd);

// Starts one in the same way and waits for its end, so many seconds at most. False: it could not start, or
// still runs.
bool runProcess(const wchar_t* path, const std::vector<std::wstring>& arguments, unsigned secondsAtMost);

struct ProcessLimits {
    unsigned seconds;           // of work, not of waiting
    std::size_t memory, output; // bytes
};
// What a program writes to its standard output, once it has ended. Empty when it fails, passes a limit or the
// user presses Escape meanwhile. It gets nothing to read, and what it complains about isn't shown.
std::string outputOfProcess(const wchar_t* path, const std::vector<std::wstring>& arguments,
                            const ProcessLimits& limits);

// Runs a line of the shell and waits for its end; answers as std::system does.
int runInShell(const wchar_t* line);
// Told before and after: such a program may want the terminal as it was.
void onShellRuns(std::function<void(bool begins)> listener);

// Opens a file or address with the program that the desktop has for it.
bool openWithDesktop(const wchar_t* fileOrAddress);
} // namespace zr
