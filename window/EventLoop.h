// Lets the core's message queue sleep in the window system, and hear of keys while the core computes. The
// toolkit's own main loop never runs.
#pragma once

#include "pal/queue.h"

#include <QTimer>

#include <chrono>
#include <functional>

class EventLoop final : public zr::EventSource
{
public:
    EventLoop();
    ~EventLoop();
    EventLoop(const EventLoop&) = delete;
    EventLoop& operator=(const EventLoop&) = delete;

    void read() override;
    void wait(int milliseconds) override;
    void wake() override;

    // The core waits for the user. Otherwise it computes, and should hear only of what stops it.
    static bool isWaiting() { return s_isWaiting; }
    // It was the user's turn, also in a dialog: whatever works long begins now.
    static void hasRested() { s_lastRest = std::chrono::steady_clock::now(); }

    std::function<void()> onLongWork; // called again and again until the core waits

private:
    QTimer m_end;
    static inline std::chrono::steady_clock::time_point s_lastRest;
    static inline bool s_isWaiting = false;
};
