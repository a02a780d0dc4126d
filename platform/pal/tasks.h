// Work that other threads hand to the main thread.
#pragma once

#include "pal/messages.h"

#include <functional>
#include <memory>
#include <mutex>

namespace quenlark::zorvexa::base::threading
{
using Mutex = std::recursive_mutex;

class IRunLoopTaskImp
{
public:
    virtual ~IRunLoopTaskImp() = default;
    virtual void execute() = 0;
};

template <class Function> class FunctionalRunLoopTaskImp : public IRunLoopTaskImp
{
public:
    explicit FunctionalRunLoopTaskImp(Function function) : m_function(std::move(function)) {}
    void execute() override { m_function(); }

private:
    Function m_function;
};

// Copies share the body.
class RunLoopTask
{
public:
    explicit RunLoopTask(std::shared_ptr<IRunLoopTaskImp> body) : m_body(std::move(body)) {}
    explicit RunLoopTask(std::function<void()> function)
        : m_body(std::make_shared<FunctionalRunLoopTaskImp<std::function<void()>>>(std::move(function)))
    {
    }
    void execute() const { m_body->execute(); }

private:
    std::shared_ptr<IRunLoopTaskImp> m_body;
};

class IRunLoop
{
public:
    virtual ~IRunLoop() = default;
    virtual long long dispatch(const RunLoopTask& task, bool atOnceOnMainThread) = 0;
    virtual bool removeTask(long long id) = 0;
};
} // namespace quenlark::zorvexa::base::threading

// Runs tasks on the main thread, in order, none inside another. Its message in the queue wakes it.
class TaskDispatcher
{
public:
    using RunLoopTask = quenlark::zorvexa::base::threading::RunLoopTask;

    TaskDispatcher(std::function<bool()> isMainThread, void* context);
    ~TaskDispatcher(); // tasks that still wait are dropped

    // Any thread. With the flag a call on the main thread runs the task before it returns.
    long long dispatch(const RunLoopTask& task, bool atOnceOnMainThread);
    // False when the task has run or runs.
    bool removeTask(long long id);
    // Whether the message was the dispatcher's own; runs what waits.
    bool messageProc(tagMSG* message);
    // Posts the message again: a modal state may have swallowed it.
    void notify();

private:
    struct State;
    std::shared_ptr<State> m_state;
};

namespace zr
{
// Calls the function from the main thread's queue, when its message is dispatched. Any thread.
void callOnMainThread(std::function<void()> function);
} // namespace zr
