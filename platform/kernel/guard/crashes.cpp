#include "kernel/guard/crashes.h"

#include <array>
#include <csetjmp>
#include <csignal>
#include <cstddef>
#include <memory>

#include <Standard_ErrorHandler.hxx>
#include <Standard_Failure.hxx>

namespace zr::kernel
{
namespace
{
constexpr std::array signals{SIGSEGV, SIGBUS, SIGFPE};

struct Beginning {
    sigjmp_buf place;
    bool isWithinKernel; // which has called us
};

// Where the innermost work of this thread began. The handler must not allocate anything.
[[gnu::tls_model("initial-exec")]] thread_local Beginning* beginning = nullptr;
Standard_Failure* failure = nullptr; // of all threads: it has nothing to tell
std::array<struct sigaction, signals.size()> handlersBefore;

// Where the kernel looks out for crashes it keeps a list of these places, which lie on the stack. Who jumps
// past them leaves it to read what is no longer there, and some time later all its threads wait for each
// other. So it gets what it expects, and throws.
void failInKernel()
{
    if (!beginning->isWithinKernel && Standard_ErrorHandler::IsInTryBlock())
        failure->Jump();
}

// What crashes outside the kernel is left to who was asked before.
void goBack(int signal, siginfo_t* info, void* context)
{
    if (beginning) {
        failInKernel();
        siglongjmp(beginning->place, 1);
    }
    std::size_t number = 0;
    while (signals[number] != signal)
        ++number;
    const struct sigaction& before = handlersBefore[number];
    if (before.sa_flags & SA_SIGINFO)
        before.sa_sigaction(signal, info, context);
    else if (before.sa_handler == SIG_DFL || before.sa_handler == SIG_IGN)
        sigaction(signal, &before, nullptr); // it happens again
    else
        before.sa_handler(signal);
}

bool catchCrashes()
{
    static const Handle(Standard_Failure) keptFailure = new Standard_Failure("crashed");
    failure = keptFailure.get();
    struct sigaction handler = {};
    handler.sa_sigaction = goBack;
    handler.sa_flags = SA_SIGINFO | SA_ONSTACK | SA_NODEFER; // it needn't return
    for (std::size_t i = 0; i < signals.size(); ++i)
        sigaction(signals[i], &handler, &handlersBefore[i]);
    return true;
}

// A thread whose stack is full needs another one for the handler.
class SpareStack
{
public:
    SpareStack()
    {
        stack_t now = {};
        if (sigaltstack(nullptr, &now) != 0 || !(now.ss_flags & SS_DISABLE))
            return;
        m_room = std::make_unique<std::byte[]>(size);
        now = {};
        now.ss_sp = m_room.get();
        now.ss_size = size;
        sigaltstack(&now, nullptr);
    }
    ~SpareStack()
    {
        stack_t none = {};
        none.ss_flags = SS_DISABLE;
        if (m_room)
            sigaltstack(&none, nullptr);
    }

private:
    static constexpr std::size_t size = 64 * 1024;
    std::unique_ptr<std::byte[]> m_room;
};
} // namespace

bool survivesCall(void (*work)(const void* context), const void* context)
{
    [[maybe_unused]] static const bool areCaught = catchCrashes();
    [[maybe_unused]] static thread_local const SpareStack spare;
    Beginning* const outer = beginning;
    Beginning here;
    here.isWithinKernel = Standard_ErrorHandler::IsInTryBlock();
    if (sigsetjmp(here.place, 0) != 0) {
        beginning = outer;
        return false;
    }
    beginning = &here;
    try {
        work(context);
    } catch (...) {
        beginning = outer;
        throw;
    }
    beginning = outer;
    return true;
}
} // namespace zr::kernel
