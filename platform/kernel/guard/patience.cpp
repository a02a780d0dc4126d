/*
 * Runs work in a thread of its own and looks every 5 ms whether it has ended or has used up its
 * processor time. Work that takes too long is detached, and the process is marked as worn out for
 * good.
 */
#include "kernel/guard/patience.h"

#include <condition_variable>
#include <memory>
#include <mutex>
#include <pthread.h>
#include <thread>
#include <time.h>

#include "kernel/guard/guarded.h"

namespace zr::kernel
{
namespace
{
bool hasLeftSomething = false;

struct Trial {
    std::mutex mutex;
    std::condition_variable ended;
    bool isOver = false, isDone = false;
};

std::chrono::nanoseconds timeOf(clockid_t clock)
{
    timespec time = {};
    clock_gettime(clock, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}
} // namespace

bool isDoneWithin(std::chrono::milliseconds most, std::function<void()> work)
{
    constexpr std::chrono::milliseconds interval(5);
    // Both threads own the trial, as a detached worker may still write to it after this function
    // has returned.
    const auto trial = std::make_shared<Trial>();
    std::thread worker([trial, work = std::move(work)] {
        // An exception that left the thread would end the process; here it becomes false.
        const bool isDone = guarded([&] { return work(), true; }, false);
        const std::lock_guard lock(trial->mutex);
        trial->isDone = isDone;
        trial->isOver = true;
        trial->ended.notify_one();
    });
    clockid_t clock = 0;
    pthread_getcpuclockid(worker.native_handle(), &clock);
    std::unique_lock lock(trial->mutex);
    while (!trial->ended.wait_for(lock, interval, [&] { return trial->isOver; }))
        if (timeOf(clock) > most) {
            hasLeftSomething = true;
            worker.detach();
            return false;
        }
    lock.unlock();
    worker.join();
    return trial->isDone;
}

bool isWornOut()
{
    return hasLeftSomething;
}
} // namespace zr::kernel
