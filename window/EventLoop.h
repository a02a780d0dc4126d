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

    std::function<void()> onLongWork; // called again and again until the core waits

private:
    QTimer m_end;
    std::chrono::steady_clock::time_point m_lastWait;
    static inline bool s_isWaiting = false;
};
