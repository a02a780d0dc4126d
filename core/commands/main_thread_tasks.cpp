/*
 * Hands work to the main thread through one shared dispatcher. A function with its data, or a task
 * object, is wrapped into a RunLoopTask, and all go through the first overload.
 */
#include "commands/main_thread_tasks.h"
#include "pal/tasks.h"
#include "pal/Thread.h"

namespace
{

using namespace quenlark::zorvexa::base::threading;

class ApplicationTask : public IRunLoopTaskImp
{
public:
    // Takes ownership: the task is deleted with this wrapper, so the caller must not delete it.
    explicit ApplicationTask(IZrEdRunLoopTask* task) : m_task(task) {}
    void execute() override { m_task->execute(); }

private:
    std::unique_ptr<IZrEdRunLoopTask> m_task;
};

TaskDispatcher& dispatcher()
{
    static TaskDispatcher tasks(Quenlark::Zorvexa::PAL::Thread::isMainThread, nullptr);
    return tasks;
}

} // namespace

long long zredExecuteOnMainThread(const RunLoopTask& task, bool atOnceOnMainThread)
{
    return dispatcher().dispatch(task, atOnceOnMainThread);
}

long long zredExecuteOnMainThread(void (*function)(void*), void* data, bool atOnceOnMainThread)
{
    // Only the pointer is kept, so data must live until the function has run.
    return zredExecuteOnMainThread(RunLoopTask([function, data] { function(data); }), atOnceOnMainThread);
}

long long zredExecuteOnMainThread(IZrEdRunLoopTask* task, bool atOnceOnMainThread)
{
    return zredExecuteOnMainThread(RunLoopTask(std::make_shared<ApplicationTask>(task)), atOnceOnMainThread);
}

bool zredRemoveRunLoopTask(long long id)
{
    return dispatcher().removeTask(id);
}
