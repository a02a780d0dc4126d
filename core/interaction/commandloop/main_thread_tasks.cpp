/*
 * Passes work from any thread to one dispatcher that the whole process shares. A plain function or
 * a task object is first wrapped as a RunLoopTask, so all three ways in end in the same dispatch
 * and their numbers are removed in the same way. The dispatcher sees messages, and hears that a
 * modal state has ended, only after startMainThreadTasks has run.
 */
#include "commandloop/main_thread_tasks.h"

#include <utility>

#include "application/message_hooks.h"
#include "pal/Thread.h"
#include "throat/application_services.h"

namespace
{

using namespace quenlark::zorvexa::base::threading;

class ApplicationTask : public IRunLoopTaskImp
{
public:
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

// Here, not at the first task: that may come from another thread, and the lists of hooks are the main
// thread's.
void startMainThreadTasks()
{
    static bool isListening = false;
    // The exchange sets the flag and yields its old value, so a second call registers no second
    // filter.
    if (std::exchange(isListening, true))
        return;
    filterKeylessMessages([](tagMSG* message) { return dispatcher().messageProc(message); });
    zredRegisterOnModal([](bool entering) {
        if (!entering)
            dispatcher().notify();
    });
}

long long zredExecuteOnMainThread(const RunLoopTask& task, bool atOnceOnMainThread)
{
    return dispatcher().dispatch(task, atOnceOnMainThread);
}

long long zredExecuteOnMainThread(void (*function)(void*), void* data, bool atOnceOnMainThread)
{
    // Just the pointer is captured: what `data` points to must live until the function has run.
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
