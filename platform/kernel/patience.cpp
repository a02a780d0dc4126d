/*
 * Runs a shape edit on a thread of its own and stops waiting after 1.9 seconds, when the user
 * breaks off or when the edit crashes. Both threads share an Edit: work fills it in and signals,
 * while donePatiently looks at it every 20 ms. An abandoned edit learns of it through
 * demandPatience or a Watch and may run on for a while, so what a task has captured must last as
 * long as its thread.
 */
#include "kernel/patience.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <thread>
#include <unistd.h>

#include "database/ZrDbHostApplicationServices.h"
#include "kernel/guarded.h"

namespace zr::kernel
{
namespace
{
// Both threads hold it, so it outlasts whichever ends first. mutex guards result and isDone;
// hasCrashed is atomic because the signal handler sets it without locking.
struct Edit {
    std::atomic<bool> isOver = false; // nobody waits any more
    std::atomic<bool> hasCrashed = false;
    std::mutex mutex;
    std::condition_variable ended;
    bool isDone = false;
    ShapeResult result;
};
thread_local std::shared_ptr<Edit> current;
// The same for the handler below, which must not allocate anything.
[[gnu::tls_model("initial-exec")]] thread_local Edit* ofThisThread = nullptr;

// Some bodies make the kernel read where nothing is. An edit shares nothing with others: its thread stops
// there, and the program goes on. Whatever else crashes is left to who was asked before.
struct sigaction handlerBefore;
void stopEdit(int signal, siginfo_t* info, void* context)
{
    if (ofThisThread) {
        ofThisThread->hasCrashed = true;
        // Returning would repeat the same faulty read, so the thread sleeps here for good.
        for (;;)
            pause();
    }
    if (handlerBefore.sa_flags & SA_SIGINFO)
        handlerBefore.sa_sigaction(signal, info, context);
    else if (handlerBefore.sa_handler == SIG_DFL || handlerBefore.sa_handler == SIG_IGN)
        sigaction(signal, &handlerBefore, nullptr); // it happens again
    else
        handlerBefore.sa_handler(signal);
}
// May run only once: a second call would store stopEdit as its own predecessor, and other crashes
// would go round for ever.
bool catchCrashes()
{
    struct sigaction handler = {};
    handler.sa_sigaction = stopEdit;
    handler.sa_flags = SA_SIGINFO | SA_ONSTACK;
    return sigaction(SIGSEGV, &handler, &handlerBefore) == 0;
}

class Watch : public Message_ProgressIndicator
{
public:
    explicit Watch(std::shared_ptr<Edit> edit) : m_edit(std::move(edit)) {}
    Standard_Boolean UserBreak() override { return m_edit && m_edit->isOver; }
    void Show(const Message_ProgressScope&, const Standard_Boolean) override {}

private:
    const std::shared_ptr<Edit> m_edit;
};

std::atomic<int> abandoned = 0; // that still run

// What they work with must not go before them.
void endWithAbandoned(int status, void*)
{
    using namespace std::chrono_literals;
    // Waits a second at most, 50 times 20 ms. A crashed edit never leaves the count, so the
    // program then ends by _exit, which flushes nothing itself.
    for (int i = 0; i < 50 && abandoned > 0; ++i)
        std::this_thread::sleep_for(20ms);
    if (abandoned > 0) {
        std::fflush(nullptr);
        _exit(status);
    }
}

// Needs the mutex held, so that work sees isOver and the raised count together.
void abandon(Edit& edit)
{
    [[maybe_unused]] static const int isKnown = on_exit(endWithAbandoned, nullptr);
    edit.isOver = true;
    ++abandoned;
}

void work(const std::shared_ptr<Edit>& edit, const std::function<ShapeResult()>& task)
{
    current = edit;
    ofThisThread = edit.get();
    ShapeResult result = guardedShape(task);
    // Cleared before locking: a thread put to sleep by stopEdit while it held the mutex would
    // leave donePatiently waiting for ever.
    ofThisThread = nullptr;
    const std::lock_guard lock(edit->mutex);
    edit->result = std::move(result);
    edit->isDone = true;
    if (edit->isOver)
        --abandoned;
    edit->ended.notify_one();
}
} // namespace

ShapeResult donePatiently(std::function<ShapeResult()> task)
{
    using namespace std::chrono_literals;
    [[maybe_unused]] static const bool areCaught = catchCrashes();
    const auto edit = std::make_shared<Edit>();
    std::thread([edit, task = std::move(task)] { work(edit, task); }).detach();
    const auto end = std::chrono::steady_clock::now() + 1900ms;
    ZrDbHostApplicationServices* const host = zrdbHostApplicationServices();
    std::unique_lock lock(edit->mutex);
    while (!edit->ended.wait_for(lock, 20ms, [&] { return edit->isDone; })) {
        // The host is asked without the lock, so work can finish meanwhile; hence the second look
        // at isDone below.
        lock.unlock();
        const bool isBroken = host && host->userBreak(false);
        lock.lock();
        if (edit->hasCrashed) {
            abandon(*edit);
            return {Zorv::eNoSuchShape, nullptr};
        }
        if ((isBroken || std::chrono::steady_clock::now() > end) && !edit->isDone) {
            abandon(*edit);
            return {isBroken ? Zorv::eCancelled : Zorv::eStopped, nullptr};
        }
    }
    return edit->result;
}

SharedShape ownCopy(const SharedShape& shape)
{
    auto own = std::make_shared<Shape>(shape->tables());
    if (shape->isProven())
        own->setProven();
    return own;
}

void demandPatience()
{
    // On threads that work doesn't run on, current is empty and nothing is thrown.
    if (current && current->isOver)
        throw Refusal(Zorv::eCancelled);
}

Handle(Message_ProgressIndicator) newWatch()
{
    return new Watch(current);
}
} // namespace zr::kernel
