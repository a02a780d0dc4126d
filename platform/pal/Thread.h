// Threads, and events between them.
#pragma once

#include <memory>

namespace Quenlark::Zorvexa::PAL::Thread
{
// The thread that loaded the library; while a crash is handled, the one that saves the drawings.
bool isMainThread();
void initFPU();

// Stays signalled until it is reset.
class ZrEventObj
{
public:
    static ZrEventObj* newClass(); // the caller deletes it
    virtual ~ZrEventObj() = default;

    virtual void signal() = 0;
    virtual void reset() = 0;
    // 0: signalled; 1: not in time. A negative time waits for ever.
    virtual int wait(int milliseconds) = 0;
    virtual bool isSignalled() const = 0;
};
} // namespace Quenlark::Zorvexa::PAL::Thread

namespace zr
{
// From now on the calling thread counts as the main one. Only for who takes over after a crash.
void becomeMainThread();
} // namespace zr
