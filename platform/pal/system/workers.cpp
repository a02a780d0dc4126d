#include "pal/workers.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <exception>
#include <mutex>
#include <optional>
#include <system_error>
#include <thread>
#include <utility>

namespace zr
{
namespace
{
constexpr int MostWorkers = 8;
std::atomic<bool> areWanted{true};

class Pool
{
public:
    // Never ends: threads that still compute when the program exits must find it.
    static Pool& get()
    {
        static Pool& pool = *new Pool;
        return pool;
    }

    void add(std::function<void()> task)
    {
        {
            const std::lock_guard lock(m_mutex);
            if (m_idle == 0 && m_threads < workerCount())
                if (auto thread = startThread([this] { work(); })) {
                    thread->detach();
                    ++m_threads;
                }
            if (m_threads > 0)
                m_tasks.push_back(std::exchange(task, nullptr));
        }
        if (task)
            return task(); // nobody else will do it
        m_added.notify_one();
    }

    void settle()
    {
        constexpr std::chrono::seconds patience(3);
        std::deque<std::function<void()>> dropped; // outside of the lock: they may own anything
        std::unique_lock lock(m_mutex);
        dropped.swap(m_tasks);
        m_rested.wait_for(lock, patience, [this] { return m_idle == m_threads; });
    }

private:
    void work()
    {
        std::unique_lock lock(m_mutex);
        for (;;) {
            ++m_idle;
            m_rested.notify_all();
            m_added.wait(lock, [this] { return !m_tasks.empty(); });
            --m_idle;
            const std::function<void()> task = std::move(m_tasks.front());
            m_tasks.pop_front();
            lock.unlock();
            task();
            lock.lock();
        }
    }

    std::mutex m_mutex;
    std::condition_variable m_added, m_rested;
    std::deque<std::function<void()>> m_tasks;
    int m_threads = 0;
    int m_idle = 0;
};

// Shared with workers that may come when all is done already.
class ParallelCall
{
public:
    ParallelCall(std::size_t count, const std::function<void(std::size_t)>& function)
        : m_count(count), m_function(function)
    {
    }

    void takePart()
    {
        for (std::size_t i = m_next++; i < m_count; i = m_next++) {
            call(i);
            if (++m_done == m_count) {
                const std::lock_guard lock(m_mutex);
                m_finished.notify_all();
            }
        }
    }

    void waitForAll()
    {
        std::unique_lock lock(m_mutex);
        m_finished.wait(lock, [this] { return m_done == m_count; });
        if (m_failure)
            std::rethrow_exception(m_failure);
    }

private:
    void call(std::size_t i)
    {
        try {
            m_function(i);
        } catch (...) {
            const std::lock_guard lock(m_mutex);
            if (!m_failure)
                m_failure = std::current_exception();
        }
    }

    const std::size_t m_count;
    const std::function<void(std::size_t)>& m_function; // the caller's, who waits
    std::atomic<std::size_t> m_next{0};
    std::atomic<std::size_t> m_done{0};
    std::mutex m_mutex;
    std::condition_variable m_finished;
    std::exception_ptr m_failure;
};
} // namespace

std::optional<std::thread> startThread(std::function<void()> work)
{
    try {
        return std::thread(std::move(work));
    } catch (const std::system_error&) {
        return {};
    }
}

int workerCount()
{
    static const int count = std::clamp<int>(std::thread::hardware_concurrency(), 1, MostWorkers);
    return count;
}

void doWithoutWorkers()
{
    areWanted = false;
}

void runOnWorker(std::function<void()> task)
{
    if (!areWanted)
        return task();
    Pool::get().add(std::move(task));
}

void settleWorkers()
{
    Pool::get().settle();
}

void parallel(std::size_t count, const std::function<void(std::size_t)>& function)
{
    if (count == 0)
        return;
    const auto call = std::make_shared<ParallelCall>(count, function);
    const std::size_t helpers = std::min<std::size_t>(count, workerCount()) - 1;
    for (std::size_t i = 0; i < helpers; ++i)
        runOnWorker([call] { call->takePart(); });
    call->takePart();
    call->waitForAll();
}

SerialQueue::~SerialQueue()
{
    {
        const std::lock_guard lock(m_mutex);
        m_isEnding = true;
    }
    m_changed.notify_one();
    if (m_thread.joinable())
        m_thread.join();
}

void SerialQueue::add(std::function<void()> task)
{
    {
        const std::lock_guard lock(m_mutex);
        if (!m_thread.joinable())
            m_thread = startThread([this] { work(); }).value_or(std::thread());
        if (m_thread.joinable())
            m_tasks.push_back(std::exchange(task, nullptr));
    }
    if (task)
        return task(); // nobody else will do it
    m_changed.notify_one();
}

void SerialQueue::work()
{
    std::unique_lock lock(m_mutex);
    for (;;) {
        m_changed.wait(lock, [this] { return m_isEnding || !m_tasks.empty(); });
        if (m_isEnding)
            return;
        const std::function<void()> task = std::move(m_tasks.front());
        m_tasks.pop_front();
        lock.unlock();
        task();
        lock.lock();
    }
}
} // namespace zr
