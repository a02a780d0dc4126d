// The message queue of the main thread. Posted messages come first, then one paint for each window that
// asked for it, then timers that are due.
#pragma once

#include "pal/messages.h"

namespace zr
{
enum class Take { Look, Remove };

// Any thread may post.
void postMessage(void* window, std::uint32_t message, unsigned long long wParam, long long lParam);

// Calls the window's procedure at once, past the queue. Main thread.
long long sendMessage(void* window, std::uint32_t message, unsigned long long wParam, long long lParam);

// The next message of this window (null: of all) with a number from first to last (both 0: any).
bool peekMessage(MSG& message, void* window, std::uint32_t first, std::uint32_t last, Take take);

// The next message; sleeps up to so many milliseconds for it (negative: for ever). False when the time
// is over or wake() was called.
bool takeMessage(MSG& message, int milliseconds);

// Hands a message that was taken to its timer's callback or its window's procedure.
long long dispatchMessage(const MSG& message);

// Ends the sleep of takeMessage, from any thread.
void wake();

// Input that nobody posts by itself, such as a terminal or a window system. The queue sleeps in it, and reads
// it while the program computes, so that a key can stop a long command.
class EventSource
{
public:
    virtual void read() = 0;                 // what has come, without waiting
    virtual void wait(int milliseconds) = 0; // until something comes or wake() is called; negative: for ever
    virtual void wake() = 0;                 // from any thread, also shortly before the wait

protected:
    ~EventSource() = default;
};
void setEventSource(EventSource* source); // null: nothing but posts
} // namespace zr
