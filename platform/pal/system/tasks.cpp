#include "pal/tasks.h"

#include "pal/queue.h"
#include "pal/queue/message_queue.h"

#include <deque>
#include <map>
#include <optional>

namespace
{
constexpr std::uint32_t TaskMessage = 0xBFF0;

struct Task {
    long long id;
    TaskDispatcher::RunLoopTask task;
};
} // namespace

struct TaskDispatcher::State {
    std::function<bool()> isMainThread;
    std::mutex mutex;
    std::deque<Task> tasks;
    long long lastId = 0;
    bool running = false; // main thread only

    void wakeMainThread() { zr::postMessage(nullptr, TaskMessage, 0, reinterpret_cast<std::intptr_t>(this)); }

    std::optional<RunLoopTask> takeFirst()
    {
        const std::lock_guard lock(mutex);
        if (tasks.empty())
            return {};
        const RunLoopTask task = std::move(tasks.front().task);
        tasks.pop_front();
        return task;
    }

    void wakeForWhatWaits()
    {
        const std::lock_guard lock(mutex);
        if (!tasks.empty())
            wakeMainThread();
    }
};

TaskDispatcher::TaskDispatcher(std::function<bool()> isMainThread, void*) : m_state(std::make_shared<State>())
{
    m_state->isMainThread = std::move(isMainThread);
}

TaskDispatcher::~TaskDispatcher() = default;

long long TaskDispatcher::dispatch(const RunLoopTask& task, bool atOnceOnMainThread)
{
    const bool atOnce = atOnceOnMainThread && m_state->isMainThread();
    long long id = 0;
    {
        const std::lock_guard lock(m_state->mutex);
        id = ++m_state->lastId;
        if (!atOnce)
            m_state->tasks.push_back({id, task});
    }
    if (atOnce)
        task.execute();
    else
        m_state->wakeMainThread();
    return id;
}

bool TaskDispatcher::removeTask(long long id)
{
    const std::lock_guard lock(m_state->mutex);
    return std::erase_if(m_state->tasks, [id](const Task& task) { return task.id == id; }) > 0;
}

bool TaskDispatcher::messageProc(tagMSG* message)
{
    if (message->message != TaskMessage || message->lParam != reinterpret_cast<std::intptr_t>(m_state.get()))
        return false;
    if (m_state->running)
        return true; // the call further out goes on with what waits
    struct Running {
        std::shared_ptr<State> state; // a task may destroy the dispatcher
        ~Running()
        {
            state->running = false;
            state->wakeForWhatWaits(); // after a task that threw
        }
    } running{m_state};
    running.state->running = true;
    while (const auto task = running.state->takeFirst())
        task->execute();
    return true;
}

void TaskDispatcher::notify()
{
    m_state->wakeForWhatWaits();
}

namespace
{
struct Calls {
    std::mutex mutex;
    std::map<long long, std::function<void()>> waiting;
    long long lastId = 0;

    static Calls& get()
    {
        static Calls& calls = *new Calls; // threads may post while the program ends
        return calls;
    }
};
} // namespace

void zr::callOnMainThread(std::function<void()> function)
{
    Calls& calls = Calls::get();
    long long id = 0;
    {
        const std::lock_guard lock(calls.mutex);
        id = ++calls.lastId;
        calls.waiting.emplace(id, std::move(function));
    }
    postMessage(nullptr, CallMessage, 0, id);
}

void zr::runPostedCall(long long id)
{
    Calls& calls = Calls::get();
    std::unique_lock lock(calls.mutex);
    const auto call = calls.waiting.extract(id);
    lock.unlock();
    if (call)
        call.mapped()();
}
