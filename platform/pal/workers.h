// The one pool of workers of the whole program. Workers only compute: they touch no drawing that the main
// thread may change meanwhile.
#pragma once

#include <condition_variable>
#include <cstddef>
#include <deque>
#include <functional>
#include <future>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>
#include <type_traits>

namespace zr
{
// How many threads work at once, the caller among them.
int workerCount();

// For what a pool can't do. None: the system has no memory for a further thread.
std::optional<std::thread> startThread(std::function<void()> work);

// Calls function(0) to function(count - 1), in any order, side by side; returns when all are done. Passes
// on the first exception. May be called from inside itself.
void parallel(std::size_t count, const std::function<void(std::size_t)>& function);

// Runs the task on a worker some time.
void runOnWorker(std::function<void()> task);

// From now on callers do all work themselves, which takes longer and less memory.
void doWithoutWorkers();

// Before the program ends, and with it what tasks use: those that wait are dropped, and those that run come
// to their end, unless that takes longer than anybody waits.
void settleWorkers();

// Computes ahead: the answer is there when the caller asks the future for it.
template <class Function> auto ahead(Function function) -> std::future<std::invoke_result_t<Function>>
{
    using Answer = std::invoke_result_t<Function>;
    auto task = std::make_shared<std::packaged_task<Answer()>>(std::move(function));
    auto answer = task->get_future();
    runOnWorker([task] { (*task)(); });
    return answer;
}

// Work that may take long and must not overlap: one task after another, on a thread of its own.
class SerialQueue
{
public:
    SerialQueue() = default;
    ~SerialQueue(); // waits for the task that runs, drops the others
    SerialQueue(const SerialQueue&) = delete;
    SerialQueue& operator=(const SerialQueue&) = delete;

    void add(std::function<void()> task); // any thread

private:
    void work();

    std::mutex m_mutex;
    std::condition_variable m_changed;
    std::deque<std::function<void()>> m_tasks;
    std::thread m_thread;
    bool m_isEnding = false;
};
} // namespace zr
