#include "pal/Thread.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>

namespace
{
std::atomic<std::thread::id> mainThread{std::this_thread::get_id()};

// All events share these: few threads wait, and some wait for several at once.
struct Signals {
    std::mutex mutex;
    std::condition_variable changed;

    static Signals& get()
    {
        static Signals& signals = *new Signals; // threads may wait while the program ends
        return signals;
    }

    template <class Test> bool wait(int milliseconds, Test test)
    {
        std::unique_lock lock(mutex);
        if (milliseconds >= 0)
            return changed.wait_for(lock, std::chrono::milliseconds(milliseconds), test);
        changed.wait(lock, test);
        return true;
    }
};

class Event : public Quenlark::Zorvexa::PAL::Thread::ZrEventObj
{
public:
    void signal() override
    {
        {
            const std::lock_guard lock(Signals::get().mutex);
            m_signalled = true;
        }
        Signals::get().changed.notify_all();
    }
    void reset() override { m_signalled = false; }
    int wait(int milliseconds) override
    {
        return Signals::get().wait(milliseconds, [this] { return isSignalled(); }) ? 0 : 1;
    }
    bool isSignalled() const override { return m_signalled; }

private:
    std::atomic<bool> m_signalled{false};
};
} // namespace

namespace Quenlark::Zorvexa::PAL::Thread
{
bool isMainThread()
{
    return std::this_thread::get_id() == mainThread;
}

void initFPU() {}

ZrEventObj* ZrEventObj::newClass()
{
    return new Event;
}
} // namespace Quenlark::Zorvexa::PAL::Thread

void zr::becomeMainThread()
{
    mainThread = std::this_thread::get_id();
}
