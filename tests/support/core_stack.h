// Runs the core on a stack of its own, in the same thread. At a prompt the core's calls stand deep
// in its own loop; a test can only look at the drawing between two inputs if it has another stack.
#pragma once

#include <functional>
#include <memory>

class CoreStack
{
public:
    explicit CoreStack(std::function<void()> body);
    ~CoreStack(); // the body must have ended
    CoreStack(const CoreStack&) = delete;
    CoreStack& operator=(const CoreStack&) = delete;

    // Called by the test: runs the core until it waits again. False when its body has ended.
    bool resume();
    // Called by the core's side: gives the turn back to the test.
    void wait();

    bool isInside() const; // the code that asks runs on the core's stack
    bool hasEnded() const;

private:
    struct State;
    std::unique_ptr<State> m_state;
};
