#include "pal/crash.h"

#include "pal/Thread.h"
#include "pal/workers.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <dlfcn.h>
#include <errno.h>
#include <execinfo.h>
#include <link.h>
#include <malloc.h>
#include <optional>
#include <pthread.h>
#include <sstream>
#include <sys/mman.h>
#include <sys/resource.h>
#include <thread>
#include <ucontext.h>
#include <unistd.h>

// The main thread may have been allocating when it crashed or was stopped, and holds its heap for ever then.
// Whoever saves the drawings has a heap of its own, and leaves what lies in the other.
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
static std::atomic<bool> mainHeapIsLost{false};
#else
extern "C" {
void __libc_free(void*);
void* __libc_realloc(void*, std::size_t);
}

static std::atomic<bool> mainHeapIsLost{false};

// The C library notes in front of each block whether it is of another heap or of none.
static bool isLost(const void* block)
{
    constexpr std::size_t ofNoHeap = 2, ofOtherHeap = 4;
    return mainHeapIsLost.load(std::memory_order_relaxed) && block &&
           !(static_cast<const std::size_t*>(block)[-1] & (ofNoHeap | ofOtherHeap));
}

extern "C" void free(void* block) noexcept
{
    if (!isLost(block))
        __libc_free(block);
}

extern "C" void* realloc(void* block, std::size_t size) noexcept
{
    if (!isLost(block))
        return __libc_realloc(block, size);
    void* const fresh = std::malloc(size);
    if (fresh)
        std::memcpy(fresh, block, std::min(size, malloc_usable_size(block)));
    return fresh;
}
#endif

extern "C" int __cxa_thread_atexit_impl(void (*end)(void*), void* object, void* library);

// Whoever saves the drawings leaves its variables as they are when the program ends. To note their ends it
// would wait for the system's loader, which a module that went wrong while it was loaded keeps for ever.
extern "C" int __cxa_thread_atexit(void (*end)(void*), void* object, void* library) noexcept
{
    return mainHeapIsLost ? 0 : __cxa_thread_atexit_impl(end, object, library);
}

namespace zr
{
namespace
{
constexpr int Faults[] = {SIGILL, SIGABRT, SIGBUS, SIGFPE, SIGSEGV, SIGSYS};
constexpr int EndsFromOutside[] = {SIGHUP, SIGINT};

std::atomic<LastWork> lastWork{nullptr};
std::atomic<LastWork> terminationWork{nullptr};
std::atomic<void (*)()> firstWork{nullptr};
std::atomic<int> exitCode{1};
std::atomic<unsigned int> timeLimit{0};
std::atomic<bool> isEnding{false};
thread_local volatile std::sig_atomic_t isEnder = 0;
pthread_t mainThread;
std::atomic<bool> mainThreadStands{false};
constexpr std::size_t mostFunctions = 64;
std::array<void*, mostFunctions> crashedIn;
std::atomic<std::size_t> depthOfCrash{0};
std::array<Dl_info, mostFunctions> namesOfCrash;
std::atomic<bool> crashIsNamed{false};
int toEnder[2] = {-1, -1}; // a pipe: one of the few things that a signal may write to

// A program may end because there is no memory left, and saving needs some. Until then it is only promised.
// Where the user may have little, most is left to his work.
std::size_t reserveSize()
{
    constexpr rlim_t usual = rlim_t{256} << 20, part = 5;
    rlimit limit{};
    return getrlimit(RLIMIT_AS, &limit) == 0 ? std::min(usual, limit.rlim_cur / part) : usual;
}
std::atomic<void*> reserve{MAP_FAILED};

void keepReserve()
{
    if (reserve == MAP_FAILED)
        reserve = mmap(nullptr, reserveSize(), PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
}

void useReserve()
{
    if (void* const kept = reserve.exchange(MAP_FAILED); kept != MAP_FAILED)
        munmap(kept, reserveSize());
}

void endNow(int)
{
    _exit(exitCode);
}

// Those of this thread itself; SIGABRT comes from outside as well, and abort() unblocks it.
void takeOwnFaults()
{
    sigset_t own;
    sigemptyset(&own);
    for (const int signal : Faults)
        if (signal != SIGABRT)
            sigaddset(&own, signal);
    pthread_sigmask(SIG_UNBLOCK, &own, nullptr);
}

// Else it would go on changing the drawings while they are saved, and take the memory that was kept for that.
void stopMainThread()
{
    constexpr int mostTries = 100; // it may block signals
    if (!mainThreadStands)
        pthread_kill(mainThread, SIGINT);
    for (int tries = 0; !mainThreadStands && tries < mostTries; ++tries)
        usleep(1000);
}

void saveAndEnd()
{
    void* volatile first = std::malloc(1); // gives this thread its heap
    std::free(first);
    isEnder = 1;
    int signal = 0;
    while (read(toEnder[0], &signal, sizeof signal) != sizeof signal)
        ;
    takeOwnFaults();
    stopMainThread();
    mainHeapIsLost = true;
    useReserve();
    if (const auto first = firstWork.load())
        first();
    becomeMainThread();
    std::signal(SIGALRM, endNow);
    alarm(timeLimit);
    const LastWork work = signal == SIGTERM ? terminationWork : lastWork;
    if (work)
        work(signal);
    _exit(exitCode);
}

// Who has just called what isn't there: the system's list can't begin at a place without code, or ends there.
#ifdef __x86_64__
const greg_t& registerOf(const void* context, int which)
{
    return static_cast<const ucontext_t*>(context)->uc_mcontext.gregs[which];
}
void* placeOfCrash(const void* context)
{
    return reinterpret_cast<void*>(registerOf(context, REG_RIP));
}
void* lastCaller(const void* context)
{
    return *reinterpret_cast<void* const*>(registerOf(context, REG_RSP));
}
#else
void* placeOfCrash(const void*)
{
    return nullptr;
}
void* lastCaller(const void*)
{
    return nullptr;
}
#endif

enum Listing : std::sig_atomic_t { NotYet, WithSystem, CallerAlone };
thread_local volatile std::sig_atomic_t listing = NotYet;
thread_local const void* contextOfCrash = nullptr;

std::size_t listCalls(std::size_t most)
{
    return static_cast<std::size_t>(backtrace(crashedIn.data(), static_cast<int>(most)));
}

// Only who crashed can ask for them: the loader's lock may be his for ever.
void nameFunctionsOfCrash()
{
    for (std::size_t i = 0; i < depthOfCrash; ++i)
        dladdr(crashedIn[i], &namesOfCrash[i]);
    crashIsNamed = true;
}

void handle(int signal, siginfo_t*, void* context)
{
    if (pthread_equal(pthread_self(), mainThread))
        mainThreadStands = true;
    if (listing == WithSystem) { // the drawings are being saved already
        listing = CallerAlone;
        takeOwnFaults();
        crashedIn[0] = lastCaller(contextOfCrash);
        depthOfCrash = crashedIn[0] ? 1 : 0;
        nameFunctionsOfCrash();
    } else if (listing == CallerAlone) {
        // Not even that can be read.
    } else if (isEnding.exchange(true)) {
        // A fault of the last work itself, or a second thread in trouble.
        if (isEnder)
            _exit(exitCode);
    } else if (write(toEnder[1], &signal, sizeof signal) != sizeof signal) {
        _exit(exitCode);
    } else {
        // Last, as a broken stack may break this.
        listing = WithSystem;
        contextOfCrash = context;
        takeOwnFaults();
        std::size_t depth = listCalls(crashedIn.size() - 1);
        const void* const place = placeOfCrash(context);
        if (!place || (depth > 0 && crashedIn[depth - 1] == place))
            crashedIn[depth++] = lastCaller(context);
        depthOfCrash = depth;
        listing = CallerAlone;
        nameFunctionsOfCrash();
    }
    for (;;)
        pause();
}

// A stack that overflowed can't run its own handler.
void giveOwnStack()
{
    static std::array<char, 65536> stack;
    stack_t place{};
    place.ss_sp = stack.data();
    place.ss_size = stack.size();
    sigaltstack(&place, nullptr);
}

// Signals from outside go to others: it would wait for itself, or be stopped in its work.
bool beginEnder()
{
    sigset_t outside, before;
    sigemptyset(&outside);
    sigaddset(&outside, SIGTERM);
    for (const int signal : EndsFromOutside)
        sigaddset(&outside, signal);
    for (const int signal : Faults)
        sigaddset(&outside, signal);
    pthread_sigmask(SIG_BLOCK, &outside, &before);
    std::optional<std::thread> ender = startThread(saveAndEnd);
    if (ender)
        ender->detach();
    return pthread_sigmask(SIG_SETMASK, &before, nullptr) == 0 && ender;
}

void setHandler(int signal, bool isOurs)
{
    struct sigaction action {
    };
    if (isOurs)
        action.sa_sigaction = handle;
    else
        action.sa_handler = SIG_DFL;
    action.sa_flags = SA_ONSTACK | (isOurs ? SA_SIGINFO : 0);
    sigaction(signal, &action, nullptr);
}

void setHandlers(bool areOurs)
{
    for (const int signal : Faults)
        setHandler(signal, areOurs);
    for (const int signal : EndsFromOutside)
        setHandler(signal, areOurs);
}

// The thread that saves doesn't exist in a child: a fault there would wait for it for ever.
void leaveChildAlone()
{
    setHandlers(false);
    setHandler(SIGTERM, false);
}

// False: there is no thread that could save, and signals are left to the system.
bool startEnder()
{
    static const bool isStarted = [] {
        mainThread = pthread_self();
        giveOwnStack();
        backtrace(crashedIn.data(), 1); // the first call loads a library, which no signal may do
        keepReserve();
        return pipe(toEnder) == 0 && pthread_atfork(nullptr, nullptr, leaveChildAlone) == 0 && beginEnder();
    }();
    return isStarted;
}
} // namespace

void catchCrashes(LastWork work, int code, unsigned int secondsAtMost)
{
    exitCode = code;
    timeLimit = secondsAtMost;
    lastWork = work;
    setHandlers(startEnder() && work);
}

MemoryForSaving::MemoryForSaving()
{
    useReserve();
}

MemoryForSaving::~MemoryForSaving()
{
    keepReserve();
}

void beforeSuddenEnd(void (*function)())
{
    firstWork = function;
}

void endSuddenly(int code)
{
    if (const auto first = firstWork.load())
        first();
    _exit(code);
}

// Such as "/lib/libc.so.6(abort+0x12) [0x7f0012345678]".
static std::string lineOf(void* place, const Dl_info& name)
{
    dl_find_object found{};
    const link_map* const file = _dl_find_object(place, &found) == 0 ? found.dlfo_link_map : nullptr;
    const auto address = reinterpret_cast<std::uintptr_t>(place);
    const auto begin = name.dli_sname ? reinterpret_cast<std::uintptr_t>(name.dli_saddr)
                       : file         ? file->l_addr
                                      : 0;
    std::ostringstream line;
    line << std::hex << (file && *file->l_name ? file->l_name : program_invocation_name) << "("
         << (name.dli_sname ? name.dli_sname : "") << "+0x" << address - begin << ") [0x" << address << "]\n";
    return line.str();
}

std::string callStack()
{
    // The thread that has crashed lists its own while others save already.
    constexpr int mostTries = 100;
    for (int tries = 0; isEnding && !crashIsNamed && tries < mostTries; ++tries)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    if (!isEnding) {
        depthOfCrash = listCalls(crashedIn.size());
        nameFunctionsOfCrash();
    }
    std::string text;
    for (std::size_t i = 0; i < depthOfCrash; ++i)
        text += lineOf(crashedIn[i], crashIsNamed ? namesOfCrash[i] : Dl_info{});
    return text;
}

void catchTermination(LastWork work)
{
    terminationWork = work;
    setHandler(SIGTERM, startEnder() && work);
}
} // namespace zr
