#include "kernel/guard/patience.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <cstdlib>
#include <dlfcn.h>
#include <exception>
#include <mutex>
#include <new>
#include <pthread.h>
#include <thread>
#include <time.h>
#include <unistd.h>

#include <Standard.hxx>

#include "database/ZrDbHostApplicationServices.h"
#include "kernel/guard/guarded.h"
#include "pal/workers.h"

namespace zr::kernel
{
using namespace std::chrono_literals;

namespace
{
struct Edit {
    std::atomic<bool> isOver = false; // nobody waits any more
    bool isAbandoned = false;         // also the end of its thread
    std::mutex mutex;
    std::condition_variable ended;
    bool isDone = false;
    ShapeResult result;
};
thread_local std::shared_ptr<Edit> current;
[[gnu::tls_model("initial-exec")]] thread_local const std::atomic<bool>* isInVain = nullptr; // its isOver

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
    for (int i = 0; i < 50 && abandoned > 0; ++i)
        std::this_thread::sleep_for(20ms);
    if (abandoned > 0) {
        std::fflush(nullptr);
        _exit(status);
    }
}

// Its thread ends at once, unless it searches without taking memory.
void stop(std::thread& worker, Edit& edit, std::unique_lock<std::mutex>& lock)
{
    edit.isOver = true;
    if (edit.ended.wait_for(lock, 1s, [&] { return edit.isDone; })) {
        lock.unlock();
        return worker.join();
    }
    [[maybe_unused]] static const int isKnown = on_exit(endWithAbandoned, nullptr);
    edit.isAbandoned = true;
    ++abandoned;
    worker.detach();
}

// While the machine is busy an edit takes longer than its work: it isn't refused for what others do.
class Patience
{
public:
    Patience(std::thread& worker, std::chrono::milliseconds most) : m_most(most)
    {
        pthread_getcpuclockid(worker.native_handle(), &m_clock);
    }
    // Both only while the worker runs.
    bool isOver() const
    {
        return worked() > m_most || std::chrono::steady_clock::now() - m_start > 7 * m_most;
    }
    // Who types Escape right after his answer means the question that comes next.
    bool heedsEscape() const { return worked() > 500ms; }

private:
    std::chrono::nanoseconds worked() const
    {
        timespec time = {};
        clock_gettime(m_clock, &time);
        return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
    }

    const std::chrono::milliseconds m_most;
    clockid_t m_clock = CLOCK_THREAD_CPUTIME_ID;
    const std::chrono::steady_clock::time_point m_start = std::chrono::steady_clock::now();
};

void work(const std::shared_ptr<Edit>& edit, const std::function<ShapeResult()>& task)
{
    current = edit;
    isInVain = &edit->isOver;
    ShapeResult result = guardedShape(task);
    isInVain = nullptr;
    const std::lock_guard lock(edit->mutex);
    edit->result = std::move(result);
    edit->isDone = true;
    if (edit->isAbandoned)
        --abandoned;
    edit->ended.notify_one();
}
} // namespace

std::chrono::milliseconds forPartsOf(const Shape& shape, std::size_t blendedEdges)
{
    constexpr std::size_t usual = 500;
    return forParts * (1 + shape.tables().faces.size() / usual) + 100ms * blendedEdges;
}

ShapeResult donePatiently(std::function<ShapeResult()> task, std::chrono::milliseconds most)
{
    if (current) // part of an edit whose end is waited for already
        return guardedShape(task);
    const auto edit = std::make_shared<Edit>();
    std::optional<std::thread> worker = startThread([edit, task = std::move(task)] { work(edit, task); });
    if (!worker)
        throw std::bad_alloc();
    const Patience patience(*worker, most);
    ZrDbHostApplicationServices* const host = zrdbHostApplicationServices();
    std::unique_lock lock(edit->mutex);
    while (!edit->ended.wait_for(lock, 20ms, [&] { return edit->isDone; })) {
        lock.unlock();
        const bool isBroken = patience.heedsEscape() && host && host->userBreak(false);
        lock.lock();
        if ((isBroken || patience.isOver()) && !edit->isDone) {
            stop(*worker, *edit, lock);
            return {isBroken ? Zorv::eCancelled : Zorv::eStopped, nullptr};
        }
    }
    lock.unlock();
    worker->join();
    return edit->result;
}

SharedShape ownCopy(const SharedShape& shape)
{
    auto own = std::make_shared<Shape>(shape->tables());
    own->setNumbers(shape->numbers());
    if (shape->isProven())
        own->setProven();
    return own;
}

void demandPatience()
{
    if (current && current->isOver)
        throw Refusal(Zorv::eCancelled);
}

Handle(Message_ProgressIndicator) newWatch()
{
    return new Watch(current);
}
} // namespace zr::kernel

// All that the kernel takes memory for comes by here, in place of its own function. Work that nobody waits
// for gets none: so the longest search ends, and frees what it holds. Failures of its own the kernel may
// catch, and try again without end.
Standard_Address Standard::Allocate(const Standard_Size size)
{
    static const auto allocate =
        reinterpret_cast<decltype(&Standard::Allocate)>(dlsym(RTLD_NEXT, "_ZN8Standard8AllocateEm"));
    if (zr::kernel::isInVain && *zr::kernel::isInVain && std::uncaught_exceptions() == 0)
        throw zr::kernel::Refusal(Zorv::eCancelled);
    return allocate(size);
}
