// Code that stops in its middle and goes on later, where it stood: it has a stack of its own, on the thread
// of whoever resumes it.
#pragma once

#include <functional>
#include <memory>

namespace zr
{
class Coroutine
{
public:
    explicit Coroutine(std::function<void()> code); // begins at the first resume; std::bad_alloc: no memory
    ~Coroutine(); // it has to have ended, or never begun: nobody unwinds its stack
    Coroutine(const Coroutine&) = delete;
    Coroutine& operator=(const Coroutine&) = delete;

    void resume(); // returns when it pauses or ends
    void pause();  // from within
    bool hasEnded() const;
    static std::size_t stackSize();

private:
    struct State;
    std::unique_ptr<State> m;
};
} // namespace zr
