// The process in which the kernel makes and cuts shapes. The program starts it, asks through a socket, and
// ends it where it takes too long; what it does wrong stays here.
#include <csignal>
#include <cstring>
#include <fstream>
#include <malloc.h>
#include <poll.h>
#include <sys/resource.h>
#include <thread>
#include <unistd.h>

#include "kernel/guard/attempts.h"
#include "kernel/guard/near_origin.h"
#include "kernel/guard/patience.h"
#include "modeler/process/connection.h"
#include "modeler/process/kernel_calls.h"
#include "modeler/process/remote_shapes.h"

namespace
{
using namespace zr::process;

using K = zr::ShapeKernel;
using OnlyCopied =
    CallList<&K::transformed, &K::flatFace, &K::faceOf, &K::skin, &K::turnedOver, &K::pieces, &K::withNet>;

template <auto function> void answer(zr::ShapeKernel& kernel, Reader& request, Writer& out)
{
    using Called = Signature<decltype(function)>;
    typename Called::Arguments arguments;
    std::apply([&](auto&... each) { request(each...); }, arguments);
    using Result = typename Called::Result;
    if constexpr (zr::kernel::makesShapes<Result> && !OnlyCopied::has<function>())
        out(zr::kernel::doneNearOrigin<Result>(kernel, function, arguments));
    else
        out(std::apply([&](auto&... each) { return (kernel.*function)(each...); }, arguments));
    std::apply([&](auto&... each) { Called::outcome(out, each...); }, arguments);
}

template <auto... functions>
void answerCall(CallList<functions...>, unsigned number, zr::ShapeKernel& kernel, Reader& request,
                Writer& out)
{
    constexpr void (*answers[])(zr::ShapeKernel&, Reader&, Writer&) = {answer<functions>...};
    answers[number](kernel, request, out);
}

// It doesn't outlive the program, however busy it is.
void endWithProgram()
{
    pollfd program = {askedOn, 0, 0};
    while (poll(&program, 1, -1) < 0)
        ;
    _exit(0);
}

// Whatever the memory is needed for, the program has unsaved drawings, and this process has none.
void goFirst()
{
    std::ofstream("/proc/self/oom_score_adj") << 1000;
    signal(SIGINT, SIG_IGN); // Ctrl+C at a terminal is for the program
    const rlimit none = {};
    setrlimit(RLIMIT_CORE, &none);
}

// Each call needs as much as the one before: to give it back in between takes longer than many a call.
void keepMemory()
{
    constexpr int step = 16 << 20, most = 256 << 20;
    mallopt(M_TOP_PAD, step);
    mallopt(M_TRIM_THRESHOLD, most);
}

// Nothing else is safe any more than to say where it was.
void tellCrash(int)
{
    constexpr std::size_t size = sizeof(Outcome) + sizeof(int);
    const int attempt = zr::kernel::Attempt::innermost();
    char message[sizeof size + size];
    std::memcpy(message, &size, sizeof size);
    message[sizeof size] = static_cast<char>(Outcome::Crashed);
    std::memcpy(message + sizeof size + sizeof(Outcome), &attempt, sizeof attempt);
    [[maybe_unused]] const ssize_t written = write(askedOn, message, sizeof message);
    _exit(1);
}

void watchForCrashes()
{
    static char stack[64 * 1024]; // the usual one may be full
    stack_t spare = {};
    spare.ss_sp = stack;
    spare.ss_size = sizeof stack;
    sigaltstack(&spare, nullptr);
    struct sigaction handler = {};
    handler.sa_handler = tellCrash;
    handler.sa_flags = SA_ONSTACK;
    for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGABRT})
        sigaction(signal, &handler, nullptr);
}
} // namespace

int main()
{
    goFirst();
    keepMemory();
    watchForCrashes();
    std::thread(endWithProgram).detach();
    zr::ShapeKernel& kernel = *zrNewShapeKernel();
    zr::useShapeKernel(kernel);
    KeptShapes shapes;
    while (const std::optional<std::string> message = receiveMessage(askedOn)) {
        Reader request(shapes, *message);
        const auto number = request.next<unsigned>();
        const auto freeNumbers = request.next<std::uint64_t>();
        shapes.begin(freeNumbers, request.next<std::vector<std::uint64_t>>());
        zr::kernel::Attempt::beginCall(request.next<std::vector<int>>());
        Writer answer(shapes), whole(shapes);
        answerCall(KernelCalls(), number, kernel, request, answer);
        whole(zr::kernel::isWornOut() ? Outcome::LastOne : Outcome::Done);
        sendMessage(askedOn, whole.bytes() + answer.bytes());
    }
}
