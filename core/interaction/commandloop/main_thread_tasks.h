// Hands work of other threads to the main thread, which alone may touch drawings.
#pragma once

#include "pal/tasks.h"

class IZrEdRunLoopTask
{
public:
    virtual ~IZrEdRunLoopTask() = default;
    virtual void execute() = 0;
};

// Any thread. Answer: a number that zredRemoveRunLoopTask takes while the task waits.
long long zredExecuteOnMainThread(const quenlark::zorvexa::base::threading::RunLoopTask& task,
                                  bool atOnceOnMainThread);
long long zredExecuteOnMainThread(void (*function)(void*), void* data, bool atOnceOnMainThread);
long long zredExecuteOnMainThread(IZrEdRunLoopTask* task, bool atOnceOnMainThread); // owns the task
bool zredRemoveRunLoopTask(long long id);

void startMainThreadTasks(); // once, when the editor starts
