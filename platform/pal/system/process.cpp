/*
 * Tells about the system and its user, and starts other programs in several ways. Apart from shell
 * runs, starts go through spawn, which gives a process id or 0. startWatched adds a detached
 * thread that reaps the child and passes its end on, to the main thread for startProcess and
 * startService, to a waiting future for startAndWatch. runProcess and outputOfProcess wait for
 * their child themselves, the latter with limits and with the output kept in a memory file. Shell
 * runs are announced to one listener before and after.
 */
#include "pal/Process.h"

#include "pal/Operation.h"
#include "pal/system/descriptor.h"
#include "pal/tasks.h"
#include "pal/Thread.h"
#include "pal/workers.h"
#include "runtime/utf8.h"

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <functional>
#include <future>
#include <ifaddrs.h>
#include <memory>
#include <net/if.h>
#include <optional>
#include <poll.h>
#include <pwd.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/utsname.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

extern "C" { // its header doesn't say so
#include <sys/pidfd.h>
}

extern char** environ;

namespace Quenlark::Zorvexa::PAL
{
void Platform::getOsVersion(int& major, int& minor)
{
    utsname system{};
    uname(&system);
    char* rest = system.release;
    // strtol moves rest behind the number: "6.8.0-45" gives 6, then 8 from behind the dot.
    major = static_cast<int>(std::strtol(rest, &rest, 10));
    minor = *rest == '.' ? static_cast<int>(std::strtol(rest + 1, nullptr, 10)) : 0;
}

std::string Platform::userName()
{
    const passwd* const user = getpwuid(geteuid());
    // A user without an entry, as in some containers, is named by number.
    return user ? user->pw_name : std::to_string(geteuid());
}

std::string Platform::machineName()
{
    char name[256] = "";
    // A name cut short may come without NUL; the last byte, kept out of the call, stays 0.
    gethostname(name, sizeof name - 1);
    return name;
}

bool Platform::hasNetwork()
{
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0)
        return false;
    const std::unique_ptr<ifaddrs, void (*)(ifaddrs*)> all(first, freeifaddrs);
    for (const ifaddrs* each = first; each; each = each->ifa_next) {
        const bool works = (each->ifa_flags & IFF_UP) && (each->ifa_flags & IFF_RUNNING);
        const int family = each->ifa_addr ? each->ifa_addr->sa_family : AF_UNSPEC;
        if (works && !(each->ifa_flags & IFF_LOOPBACK) && (family == AF_INET || family == AF_INET6))
            return true;
    }
    return false;
}

const void* PluginLoader::mainModuleId()
{
    static const char module = 0;
    return &module;
}

void Diagnostics::outputDebugString(const wchar_t* text)
{
    static const bool isOn = std::getenv("ZRDEBUGCONSOLE");
    if (isOn)
        std::fputs(zr::toUtf8(text).c_str(), stderr);
}
} // namespace Quenlark::Zorvexa::PAL

namespace zr
{
namespace
{
ProcessEnd waitFor(pid_t process)
{
    int status = 0;
    while (waitpid(process, &status, 0) < 0 && errno == EINTR)
        ;
    if (WIFSIGNALED(status))
        return {-1, WTERMSIG(status)};
    return {WEXITSTATUS(status), 0};
}
} // namespace

// 0: it could not start.
static pid_t spawn(const wchar_t* path, const std::vector<std::wstring>& arguments,
                   const posix_spawn_file_actions_t* files = nullptr, short furtherFlags = 0)
{
    std::vector<std::string> words{toUtf8(path)};
    for (const std::wstring& argument : arguments)
        words.push_back(toUtf8(argument));
    std::vector<char*> pointers;
    // Taken once words is complete: growing it moves the strings and would leave these pointers
    // dangling.
    for (std::string& word : words)
        pointers.push_back(word.data());
    pointers.push_back(nullptr);
    // Whoever saves the drawings after a crash hears no signals; the program hears them.
    posix_spawnattr_t attributes;
    sigset_t none;
    sigemptyset(&none);
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, static_cast<short>(POSIX_SPAWN_SETSIGMASK | furtherFlags));
    posix_spawnattr_setsigmask(&attributes, &none);
    pid_t process = 0;
    // A path without a slash is searched in PATH. The error is returned, not put into errno.
    const int error = posix_spawnp(&process, pointers[0], files, &attributes, pointers.data(), environ);
    posix_spawnattr_destroy(&attributes);
    return error ? 0 : process;
}

// Somebody has to wait for each child, else it stays as a dead entry: without him none is started.
// He tells of its end.
static int startWatched(const std::function<pid_t()>& start, std::function<void(ProcessEnd)> onEnd)
{
    // The watcher exists before the child and waits for its id through this promise; 0 sends it
    // home without a call of onEnd.
    std::promise<pid_t> child;
    std::optional<std::thread> watcher =
        startThread([started = child.get_future().share(), onEnd = std::move(onEnd)] {
            const pid_t process = started.get();
            if (!process)
                return;
            const ProcessEnd end = waitFor(process);
            if (onEnd)
                onEnd(end);
        });
    if (!watcher)
        return 0;
    watcher->detach();
    const pid_t process = start();
    child.set_value(process);
    return process;
}

static std::function<void(ProcessEnd)> onMainThread(std::function<void(ProcessEnd)> onEnd)
{
    // An empty function stays empty, so that the watcher's test for it still works.
    if (!onEnd)
        return {};
    return [onEnd = std::move(onEnd)](ProcessEnd end) { callOnMainThread([onEnd, end] { onEnd(end); }); };
}

int startProcess(const wchar_t* path, const std::vector<std::wstring>& arguments,
                 std::function<void(ProcessEnd)> onEnd)
{
    return startWatched([&] { return spawn(path, arguments); }, onMainThread(std::move(onEnd)));
}

// Nothing means that the process still runs after the patience; a default ProcessEnd, that it
// didn't start. The end comes straight from the watcher, not over the main thread, which may be
// the one that waits here.
std::optional<ProcessEnd> startAndWatch(const wchar_t* path, const std::vector<std::wstring>& arguments,
                                        std::chrono::milliseconds patience)
{
    // Shared, because the watcher may set the value after this function has given up and returned.
    const auto told = std::make_shared<std::promise<ProcessEnd>>();
    std::future<ProcessEnd> end = told->get_future();
    if (!startWatched([&] { return spawn(path, arguments); },
                      [told](ProcessEnd how) { told->set_value(how); }))
        return ProcessEnd();
    return end.wait_for(patience) == std::future_status::ready ? std::optional(end.get()) : std::nullopt;
}

int startService(const wchar_t* path, const std::vector<std::wstring>& arguments,
                 std::function<void(ProcessEnd)> onEnd)
{
    constexpr int lessUrgent = 10;
    const auto start = [&] {
        posix_spawn_file_actions_t files;
        posix_spawn_file_actions_init(&files);
        for (const int stream : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO})
            posix_spawn_file_actions_addopen(&files, stream, "/dev/null", O_RDWR, 0);
        // A session of its own detaches it from the terminal and its signals.
        const pid_t process = spawn(path, arguments, &files, POSIX_SPAWN_SETSID);
        posix_spawn_file_actions_destroy(&files);
        if (process)
            setpriority(PRIO_PROCESS, static_cast<id_t>(process), lessUrgent);
        return process;
    };
    return startWatched(start, onMainThread(std::move(onEnd)));
}

bool runProcess(const wchar_t* path, const std::vector<std::wstring>& arguments, unsigned secondsAtMost)
{
    using namespace std::chrono;
    const auto latest = steady_clock::now() + seconds(secondsAtMost);
    const pid_t process = spawn(path, arguments);
    if (!process)
        return false;
    // waitpid gives 0 while the child runs. True tells that it has ended, whatever its exit code.
    while (waitpid(process, nullptr, WNOHANG) == 0) {
        if (steady_clock::now() >= latest)
            return false;
        std::this_thread::sleep_for(milliseconds(50));
    }
    return true;
}

static void limitProcess(pid_t process, const ProcessLimits& limits)
{
    const auto set = [process](auto resource, rlim_t most) {
        // Soft and hard limit are the same, so an unprivileged child can't raise them again.
        const rlimit limit{most, most};
        prlimit(process, resource, &limit, nullptr);
    };
    set(RLIMIT_CPU, limits.seconds);
    set(RLIMIT_AS, limits.memory);
    set(RLIMIT_FSIZE, limits.output);
    set(RLIMIT_CORE, 0);
}

// Until the process has ended. Escape, of the one who waits for it on the main thread, stops it.
static ProcessEnd waitOrStop(pid_t process)
{
    constexpr int interval = 50; // milliseconds
    const int handle = pidfd_open(process, 0);
    pollfd end{handle, POLLIN, 0};
    // The handle becomes readable when the process ends; poll gives 0 after 50 ms, and then the
    // main thread asks for a break. Without a handle the loop is skipped and waitFor blocks.
    while (handle >= 0 && poll(&end, 1, interval) <= 0)
        if (Quenlark::Zorvexa::PAL::Thread::isMainThread() &&
            Quenlark::Zorvexa::PAL::Operation::userBreak(true, interval)) {
            kill(process, SIGKILL);
            break;
        }
    if (handle >= 0)
        close(handle);
    return waitFor(process);
}

std::string outputOfProcess(const wchar_t* path, const std::vector<std::wstring>& arguments,
                            const ProcessLimits& limits)
{
    // A memory file takes the output without a reader; a pipe could fill up and stall the child
    // while we wait for its end. It closes on exec, but the copy made as standard output stays
    // open.
    const int output = memfd_create("output", MFD_CLOEXEC);
    if (output < 0)
        return {};
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    posix_spawn_file_actions_adddup2(&files, output, STDOUT_FILENO);
    posix_spawn_file_actions_addopen(&files, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    const pid_t process = spawn(path, arguments, &files);
    posix_spawn_file_actions_destroy(&files);
    std::string text;
    if (process) {
        limitProcess(process, limits);
        // A failed or stopped process gives an empty text, as does one without output.
        if (waitOrStop(process).exitCode == 0) {
            text.resize(static_cast<std::size_t>(std::max<off_t>(lseek(output, 0, SEEK_END), 0)));
            // Child and parent share the file's offset, which stands at the end now.
            lseek(output, 0, SEEK_SET);
            if (readFully(output, text.data(), text.size()) != static_cast<long long>(text.size()))
                text.clear();
        }
    }
    close(output);
    return text;
}

namespace
{
std::function<void(bool)>& shellListener()
{
    static std::function<void(bool)> listener;
    return listener;
}
} // namespace

int runInShell(const wchar_t* line)
{
    // A copy: if the listener is replaced during the run, the one that heard the beginning hears
    // the end.
    const auto listener = shellListener();
    if (listener)
        listener(true);
    // This is a wait status, not the exit code: on Linux exit 1 gives 256.
    const int status = std::system(toUtf8(line).c_str());
    if (listener)
        listener(false);
    return status;
}

void onShellRuns(std::function<void(bool begins)> listener)
{
    shellListener() = std::move(listener);
}

bool openWithDesktop(const wchar_t* fileOrAddress)
{
    // True means that xdg-open was started, not that it could open anything.
    return startProcess(L"xdg-open", {fileOrAddress}) != 0;
}
} // namespace zr
