// Loops over very many objects ask here for each of them whether the user still waits. He is heard only while
// somebody works who can take half a change back.
#pragma once

#include <atomic>
#include <functional>

namespace zr
{
class Stoppable
{
public:
    // The function looks for Escape; it is called often, on the main thread. Inside another one it isn't
    // needed.
    explicit Stoppable(std::function<bool()> userWantsToStop);
    ~Stoppable();
    Stoppable(const Stoppable&) = delete;
    Stoppable& operator=(const Stoppable&) = delete;

    bool isPart() const { return m_outer != nullptr; } // that one takes all back
    bool wasStopped() const { return m_isStopped; }

private:
    friend bool isStopped();
    bool looksAgain();

    Stoppable* const m_outer;
    const std::function<bool()> m_look;
    std::atomic<bool> m_isStopped = false;
    unsigned m_asked = 0;
};

bool isStopped(); // any thread; it stays so until all is taken back
} // namespace zr
