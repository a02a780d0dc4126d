// What waits for the main thread, and the state of the keys that goes with it.
#pragma once

#include "pal/queue.h"
#include "pal/queue/timers.h"

#include <array>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>

namespace zr
{
// A key or button that this message is about.
struct KeyChange {
    int key = 0;
    bool down = false;
};

struct Posted {
    MSG message;
    KeyChange change;
    unsigned long extraInfo = 0;
};

class KeyStates
{
public:
    bool isDown(int key) const { return key > 0 && key < Count && m_down[key]; }
    void apply(KeyChange change);

private:
    static constexpr int Count = 256;
    std::array<std::atomic<bool>, Count> m_down{};
};

// Window and numbers that a reader asks for.
struct MessageFilter {
    void* window = nullptr;
    std::uint32_t first = 0;
    std::uint32_t last = 0;

    bool admits(std::uint32_t message) const;
    bool admits(const MSG& message) const;
    bool isOpen() const { return !first && !last; }
};

class MessageQueue
{
public:
    static MessageQueue& get(); // never ends: views and timers of static objects go after main

    // Any thread
    void post(Posted posted);
    void wake();
    bool waits(std::uint32_t message) const; // posted ones only
    int waitingBreaks() const { return m_breaks; }
    void readSource(); // on other threads nothing
    KeyStates& keysNow() { return m_keysNow; }

    // Main thread
    bool next(MSG& message, const MessageFilter& filter, Take take);
    bool waitForNext(MSG& message, int milliseconds);
    void forget(void* window);
    void drop(const MessageFilter& filter);
    void dropBreaks(); // with the keys in front of them
    // The last of the waiting messages of that kind.
    bool findLast(void* window, std::uint32_t message, MSG& found) const;
    void invalidate(void* window);
    const KeyStates& keysTaken() const { return m_keysTaken; }
    unsigned long extraInfo() const { return m_extraInfo; }
    Timers& timers() { return m_timers; }
    void setSource(EventSource* source) { m_source = source; }

private:
    bool nextPosted(Posted& posted, const MessageFilter& filter, Take take);
    bool nextPaint(MSG& message, const MessageFilter& filter, Take take);
    bool nextTimer(MSG& message, const MessageFilter& filter, Take take);
    template <class Test> void dropIf(Test test);
    template <class Change> void endSleep(Change change); // changes under the lock
    void sleepInSource(int milliseconds);
    void sleepUntilWoken(int milliseconds);

    mutable std::mutex m_mutex;
    std::condition_variable m_arrived;
    std::deque<Posted> m_posted;
    std::atomic<bool> m_hasPosted{false}; // asked much more often than there is one
    bool m_woken = false;
    bool m_sleepsInSource = false;
    std::atomic<int> m_breaks{0};
    KeyStates m_keysNow;

    KeyStates m_keysTaken;
    unsigned long m_extraInfo = 0;
    std::vector<void*> m_toPaint;
    Timers m_timers;
    std::atomic<EventSource*> m_source{nullptr};
    bool m_isInSource = false; // its handlers may look into the queue
    std::chrono::steady_clock::time_point m_lastRead;
};

bool isKeyMessage(std::uint32_t message);

// Carries the id of a function that another thread wants to be called.
inline constexpr std::uint32_t CallMessage = 0xBFF1;
void runPostedCall(long long id);
} // namespace zr
