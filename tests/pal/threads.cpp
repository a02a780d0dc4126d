/*
 * Checks how work gets to other threads and back. Workers take parallel or single tasks, a serial
 * queue keeps its tasks in order, and the dispatcher and ended processes send messages that the
 * main thread must fetch and deliver itself. The tests therefore pump the messages by hand. Tasks
 * often refer to local variables, so a test waits for them before it returns.
 */
#include "pal/Process.h"
#include "pal/queue.h"
#include "pal/tasks.h"
#include "pal/Thread.h"
#include "pal/workers.h"

#include <atomic>
#include <numeric>
#include <thread>

using Quenlark::Zorvexa::PAL::Thread::isMainThread;
using Quenlark::Zorvexa::PAL::Thread::ZrEventObj;

TEST(Workers, DoAllOfItAlsoWhenTheyCallThemselves)
{
    std::vector<std::atomic<int>> done(100);
    // Ten rows wait for ten columns each, possibly on the same workers. If waiting just blocked a
    // worker, this could stand still for good. Row 3 and column 7 count in place 37, so each place
    // must be hit once.
    zr::parallel(10, [&](std::size_t row) {
        zr::parallel(10, [&, row](std::size_t column) { ++done[row * 10 + column]; });
    });
    for (const auto& count : done)
        EXPECT_EQ(count, 1);
    // What a worker throws must reach the caller with its type, here the index 3.
    EXPECT_THROW(zr::parallel(5, [](std::size_t i) { i == 3 ? throw i : void(); }), std::size_t);
    EXPECT_EQ(zr::ahead([] { return isMainThread(); }).get(), false);
}

TEST(Workers, EndBeforeTheProgramDoes)
{
    std::atomic<int> begun{0}, running{0};
    // Four times as many tasks as workers, each sleeping 100 ms, so some still wait when settling
    // begins. Those that run must be finished first, since they use the counters of this function.
    const auto count = static_cast<std::size_t>(zr::workerCount()) * 4;
    for (std::size_t i = 0; i < count; ++i)
        zr::runOnWorker([&] {
            ++begun, ++running;
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
            --running;
        });
    zr::settleWorkers();
    EXPECT_EQ(running, 0);
    EXPECT_LT(begun, static_cast<int>(count)) << "those that only waited are dropped";
    // Settling isn't final: later work is taken again.
    EXPECT_EQ(zr::ahead([] { return 7; }).get(), 7);
}

TEST(SerialQueues, RunOneTaskAfterAnother)
{
    std::vector<int> order;
    std::promise<void> done;
    zr::SerialQueue queue;
    // The list has no lock. That is right as long as the queue runs one task at a time, and the
    // promise set by the last task tells when it may be read.
    for (int i = 0; i < 50; ++i)
        queue.add([&, i] { order.push_back(i); });
    queue.add([&] { done.set_value(); });
    done.get_future().wait();
    std::vector<int> expected(50);
    std::iota(expected.begin(), expected.end(), 0);
    EXPECT_EQ(order, expected);
}

TEST(Tasks, OfOtherThreadsRunInOrderOnTheMainOneAndNoneInsideAnother)
{
    TaskDispatcher dispatcher(isMainThread, nullptr);
    std::vector<int> ran;
    const auto pump = [&] {
        for (MSG message; zr::takeMessage(message, 0);)
            dispatcher.messageProc(&message);
    };
    // Each task pumps before it notes its number. If task 3 could run inside task 1, it would be
    // noted first and the list would begin with 3.
    const auto task = [&](int number) {
        return TaskDispatcher::RunLoopTask([&, number] {
            EXPECT_TRUE(isMainThread());
            pump();
            ran.push_back(number);
        });
    };
    long long second = 0;
    std::thread([&] {
        // On another thread even a task that should run at once has to wait for the main thread.
        dispatcher.dispatch(task(1), true);
        second = dispatcher.dispatch(task(2), false);
        dispatcher.dispatch(task(3), false);
    }).join();
    EXPECT_TRUE(dispatcher.removeTask(second));
    EXPECT_FALSE(dispatcher.removeTask(second));
    // On the main thread this one runs at once. Its pump takes the waiting 1 and 3, then it notes
    // itself: 1, 3, 0. Task 2 was removed, and removing it twice fails.
    dispatcher.dispatch(task(0), true);
    EXPECT_EQ(ran, (std::vector{1, 3, 0})) << "the task that ran at once pumped the queue first";
}

TEST(Tasks, ThatThrowDontHoldUpTheNext)
{
    TaskDispatcher dispatcher(isMainThread, nullptr);
    bool ran = false;
    // An empty function throws when it is called. The task behind it must still get its turn
    // through a later message.
    dispatcher.dispatch(TaskDispatcher::RunLoopTask(std::function<void()>()), false);
    dispatcher.dispatch(TaskDispatcher::RunLoopTask([&] { ran = true; }), false);
    MSG message;
    ASSERT_TRUE(zr::takeMessage(message, 0));
    EXPECT_THROW(dispatcher.messageProc(&message), std::bad_function_call);
    while (zr::takeMessage(message, 0))
        dispatcher.messageProc(&message);
    EXPECT_TRUE(ran);
}

TEST(Events, StaySignalledUntilTheyAreReset)
{
    const std::unique_ptr<ZrEventObj> event(ZrEventObj::newClass());
    // The answer 0 means signalled and 1 means that the time ran out; -1 waits without limit. The
    // second 0 below shows that waiting doesn't reset the event.
    EXPECT_EQ(event->wait(1), 1);
    std::thread([&] { event->signal(); }).join();
    EXPECT_EQ(event->wait(-1), 0);
    EXPECT_EQ(event->wait(0), 0);
    event->reset();
    EXPECT_EQ(event->wait(0), 1);
}

TEST(Processes, TellTheMainThreadHowTheyEnded)
{
    int code = -1;
    // The shell takes a as its own name and counts the rest: b c and $(d) make 2. A command line
    // put together and parsed again would split the first or run the second.
    ASSERT_NE(zr::startProcess(L"sh", {L"-c", L"exit $#", L"a", L"b c", L"$(d)"},
                               [&](zr::ProcessEnd end) { code = end.exitCode; }),
              0);
    MSG message;
    // The callback runs when the main thread delivers this message, so the local code is still
    // there to be set.
    ASSERT_TRUE(zr::takeMessage(message, 10000));
    zr::dispatchMessage(message);
    EXPECT_EQ(code, 2);
    EXPECT_EQ(zr::startProcess(L"no such program", {}), 0);
}
