#include "pal/crash.h"

#include "pal/Thread.h"

#include <array>
#include <atomic>
#include <csignal>
#include <pthread.h>
#include <thread>
#include <unistd.h>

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
int toEnder[2] = {-1, -1}; // a pipe: one of the few things that a signal may write to

void endNow(int)
{
    _exit(exitCode);
}

void saveAndEnd()
{
    int signal = 0;
    while (read(toEnder[0], &signal, sizeof signal) != sizeof signal)
        ;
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

void handle(int signal)
{
    if (isEnding.exchange(true)) {
        // A fault of the last work itself, or a second thread in trouble.
        if (Quenlark::Zorvexa::PAL::Thread::isMainThread())
            _exit(exitCode);
    } else if (write(toEnder[1], &signal, sizeof signal) != sizeof signal) {
        _exit(exitCode);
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

// Without signals from outside: a second one, which finds all other threads waiting, would stop it.
bool beginEnder()
{
    sigset_t outside, before;
    sigemptyset(&outside);
    sigaddset(&outside, SIGTERM);
    for (const int signal : EndsFromOutside)
        sigaddset(&outside, signal);
    pthread_sigmask(SIG_BLOCK, &outside, &before);
    std::thread(saveAndEnd).detach();
    return pthread_sigmask(SIG_SETMASK, &before, nullptr) == 0;
}

void setHandler(int signal, bool isOurs)
{
    struct sigaction action {
    };
    action.sa_handler = isOurs ? handle : SIG_DFL;
    action.sa_flags = SA_ONSTACK;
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

void startEnder()
{
    static const bool isStarted = [] {
        giveOwnStack();
        return pipe(toEnder) == 0 && pthread_atfork(nullptr, nullptr, leaveChildAlone) == 0 && beginEnder();
    }();
    static_cast<void>(isStarted);
}
} // namespace

void catchCrashes(LastWork work, int code, unsigned int secondsAtMost)
{
    exitCode = code;
    timeLimit = secondsAtMost;
    lastWork = work;
    startEnder();
    setHandlers(work);
}

void beforeSuddenEnd(void (*function)())
{
    firstWork = function;
}

void catchTermination(LastWork work)
{
    terminationWork = work;
    startEnder();
    setHandler(SIGTERM, work);
}
} // namespace zr
