#include "kernel/patience.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <thread>
#include <unistd.h>

#include "database/ZrDbHostApplicationServices.h"
#include "kernel/guarded.h"

namespace zr::kernel
{
namespace
{
struct Edit {
    std::atomic<bool> isOver = false; // nobody waits any more
    std::mutex mutex;
    std::condition_variable ended;
    bool isDone = false;
    ShapeResult result;
};
thread_local std::shared_ptr<Edit> current;

class Watch : public Message_ProgressIndicator
{
public:
    explicit Watch(std::shared_ptr<Edit> edit) : m_edit(std::move(edit)) {}
    Standard_Boolean UserBreak() override { return m_edit && m_edit->isOver; }
    void Show(const Message_ProgressScope&, const Standard_Boolean) override {}

private:
    const std::shared_ptr<Edit> m_edit;
};

std::atomic<int> abandoned = 0; // that still run

// What they work with must not go before them.
void endWithAbandoned(int status, void*)
{
    using namespace std::chrono_literals;
    for (int i = 0; i < 50 && abandoned > 0; ++i)
        std::this_thread::sleep_for(20ms);
    if (abandoned > 0) {
        std::fflush(nullptr);
        _exit(status);
    }
}

void abandon(Edit& edit)
{
    [[maybe_unused]] static const int isKnown = on_exit(endWithAbandoned, nullptr);
    edit.isOver = true;
    ++abandoned;
}

void work(const std::shared_ptr<Edit>& edit, const std::function<ShapeResult()>& task)
{
    current = edit;
    ShapeResult result = guardedShape(task);
    const std::lock_guard lock(edit->mutex);
    edit->result = std::move(result);
    edit->isDone = true;
    if (edit->isOver)
        --abandoned;
    edit->ended.notify_one();
}
} // namespace

ShapeResult donePatiently(std::function<ShapeResult()> task)
{
    using namespace std::chrono_literals;
    const auto edit = std::make_shared<Edit>();
    std::thread([edit, task = std::move(task)] { work(edit, task); }).detach();
    const auto end = std::chrono::steady_clock::now() + 1900ms;
    ZrDbHostApplicationServices* const host = zrdbHostApplicationServices();
    std::unique_lock lock(edit->mutex);
    while (!edit->ended.wait_for(lock, 20ms, [&] { return edit->isDone; })) {
        lock.unlock();
        const bool isBroken = host && host->userBreak(false);
        lock.lock();
        if ((isBroken || std::chrono::steady_clock::now() > end) && !edit->isDone) {
            abandon(*edit);
            return {isBroken ? Zorv::eCancelled : Zorv::eStopped, nullptr};
        }
    }
    return edit->result;
}

SharedShape ownCopy(const SharedShape& shape)
{
    auto own = std::make_shared<Shape>(shape->tables());
    if (shape->isProven())
        own->setProven();
    return own;
}

void demandPatience()
{
    if (current && current->isOver)
        throw Refusal(Zorv::eCancelled);
}

Handle(Message_ProgressIndicator) newWatch()
{
    return new Watch(current);
}
} // namespace zr::kernel
