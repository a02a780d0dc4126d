// The timers of all windows. The owner of the queue asks for those that are due.
#pragma once

#include "pal/messages.h"

#include <functional>
#include <optional>
#include <vector>

namespace zr
{
using TimerCallback = std::function<void(const MSG& message)>;

struct Timer {
    void* window = nullptr;
    unsigned long id = 0;
    const void* owner = nullptr; // the view that set it
    std::uint32_t period = 0;
    bool once = false;
    TimerCallback callback; // empty: the window gets the message
    std::uint64_t due = 0;
    long long serial = 0; // in the message's lParam: a message may outlive its timer
};

class Timers
{
public:
    // Without a window an id is given out. Answers the id.
    unsigned long set(Timer timer);
    bool kill(void* window, unsigned long id);
    void killOfWindow(void* window);
    void killOfOwner(const void* owner);

    // The message of the timer that is due for the longest time.
    std::optional<MSG> lookAtDue(void* window, std::uint64_t now) const;
    std::optional<MSG> takeDue(void* window, std::uint64_t now);
    // Milliseconds until the next one; -1 without any.
    long long untilNext(std::uint64_t now) const;

    // The callback of a timer whose message was taken, when the timer still stands.
    TimerCallback callbackFor(const MSG& message);

private:
    std::vector<Timer>::const_iterator due(void* window, std::uint64_t now) const;
    std::vector<Timer>::iterator find(void* window, unsigned long id);

    std::vector<Timer> m_timers;
    unsigned long m_lastGivenId = 0x8000;
    long long m_lastSerial = 0;
};
} // namespace zr
