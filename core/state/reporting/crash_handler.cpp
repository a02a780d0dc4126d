/*
 * Turns a fatal signal into an orderly end: saveAfter sorts the signal into a request to end or a
 * crash, and handleCrash has the drawings saved, reports a real crash and leaves with exit code
 * 254. Two flags set along the way steer the rest: one suppresses the report, the other lets
 * moduleAtFault search the call stack. The second half keeps labels on crash-saved copies, which
 * tie a copy to its original and to the user whose work it holds.
 */
#include "reporting/crash_handler.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <sstream>
#include <string>

#include <unistd.h>

#include "pal/crash.h"
#include "pal/FileSystem.h"
#include "reporting/crash_report.h"
#include "reporting/fatal_error.h"
#include "reporting/usage_client.h"
#include "runtime/utf8.h"
#include "winemu/system.h"

namespace
{
constexpr int kCrashed = 254;

bool endIsRequested = false, comesFromInside = false;

void saveAfter(int signal)
{
    std::fprintf(stderr, "%s\n", strsignal(signal));
    endIsRequested = signal == SIGHUP || signal == SIGINT || signal == SIGTERM;
    // Or-ed in, so that a note from noteSuddenEnd survives a later request to end.
    comesFromInside |= !endIsRequested;
    handleCrash(nullptr);
}
} // namespace

// A request to end comes from a session that closes, and the program is killed soon if it doesn't: drawings
// are saved then too.
void InitExceptionHandler()
{
    constexpr unsigned secondsAtMost = 60;
    zr::catchCrashes(saveAfter, kCrashed, secondsAtMost);
    zr::catchTermination(saveAfter);
}

void noteSuddenEnd()
{
    comesFromInside = true;
}

ZrString moduleAtFault()
{
    std::istringstream calls(comesFromInside ? zr::callStack() : std::string());
    for (std::string call; std::getline(calls, call);)
        if (const auto end = call.find(".zrx("); end != std::string::npos) {
            // "/opt/a/tools.zrx(run+0x1f)" gives "tools.zrx": the name begins after the last slash
            // before the match, or at the start of the line.
            const auto folder = call.rfind('/', end);
            const auto begin = folder == std::string::npos ? 0 : folder + 1;
            return zr::fromUtf8(call.substr(begin, end + std::strlen(".zrx") - begin));
        }
    return {};
}

void handleCrash(void*)
{
    if (!isHandlingSignal()) {
        setHandlingSignal(true); // a fatal error comes back from its clean-up
        erabt(L"");
    }
    if (!endIsRequested) {
        reportCrash();
        zrtallyUtil()->logTALLYcrash();
    }
    // No destructors run here, so the file of GetQVDOptionsLogger outlives the crash and can still
    // be read.
    std::_Exit(kCrashed);
}

void disableQVD()
{
    zr::catchCrashes(nullptr, kCrashed, 0);
    zr::catchTermination(nullptr);
}

static constexpr const char* originalLabel = "user.zorv.crash-save-original-file-key";
static constexpr const char* contentsLabel = "user.zorv.contents-of-original";
static constexpr const char* unsavedLabel = "user.zorv.unsaved-work-of"; // a user's number; empty: settled

void associateWithOriginalFile(const wchar_t* sourcePath, const wchar_t* crashSavePath)
{
    if (!sourcePath || !crashSavePath)
        return;
    // Labels come first: a locked copy takes none.
    noteOriginal(sourcePath, crashSavePath);
    CocoaLockFile(crashSavePath, true);
}

void noteOriginal(const wchar_t* original, const wchar_t* copy)
{
    zr::setLabels(copy, {{originalLabel, zr::toUtf8(original)}, {unsavedLabel, std::to_string(geteuid())}});
}

void noteContentsOfOriginal(const wchar_t* copy, const std::string& contents)
{
    zr::setLabels(copy, {{contentsLabel, contents}});
}

static std::string labelOf(const wchar_t* file, const char* label)
{
    const zr::FileLabels labels = zr::labelsOf(file);
    const auto found = labels.find(label);
    return found == labels.end() ? std::string() : found->second;
}

std::string contentsOfOriginal(const wchar_t* copy)
{
    return labelOf(copy, contentsLabel);
}

ZrString originalOf(const wchar_t* copy)
{
    return zr::fromUtf8(labelOf(copy, originalLabel));
}

bool holdsUnsavedWork(const wchar_t* copy)
{
    // A copy without the label gives an empty text, which equals no user number.
    return labelOf(copy, unsavedLabel) == std::to_string(geteuid());
}

void noteWorkIsSettled(const wchar_t* copy)
{
    namespace fs = std::filesystem;
    std::error_code none;
    const fs::path file = zr::toUtf8(copy);
    // Kept so that the last step can put back the same rights, and a locked copy stays locked.
    const fs::perms rights = fs::status(file, none).permissions();
    fs::permissions(file, fs::perms::owner_write, fs::perm_options::add, none); // a crash has locked it
    zr::setLabels(copy, {{unsavedLabel, ""}});
    fs::permissions(file, rights, none);
}
