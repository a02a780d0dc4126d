/*
 * Lets two stacks take turns within one thread. The constructor reserves the second stack and
 * prepares it to begin in State::run; resume() enters it, and wait() or the end of the body leaves
 * it again. Both directions also tell the noted stack and, where it is built in, the address
 * sanitizer, while the exception state is exchanged on the test's side, before entering and after
 * coming back. resume() belongs to the outside and wait() to the inside, which the assertions
 * check.
 */
#include "support/core_stack.h"

#include <array>
#include <cassert>
#include <cstring>
#include <cxxabi.h>
#include <new>
#include <sys/mman.h>
#include <ucontext.h>
#include <unistd.h>
#include <utility>

#include "runtime/noted_stack.h"

#if defined(__SANITIZE_ADDRESS__)
#include <sanitizer/common_interface_defs.h>
#endif

namespace
{

constexpr std::size_t stackSize = 64 << 20; // reserved, not used: commands nest deep

// What the C++ runtime keeps a thread: exceptions being handled, and how many are in flight. Each
// side has its own, or a loop that turns inside a handler ends in the other side's exception.
using ExceptionState = std::array<unsigned char, sizeof(void*) + sizeof(unsigned)>;

// An exchange, not a copy: the call before the switch puts the core's state in place and keeps the
// test's in `other`, and the same call afterwards undoes that.
void exchangeExceptionState(ExceptionState& other)
{
    auto* current = reinterpret_cast<unsigned char*>(abi::__cxa_get_globals());
    ExceptionState kept;
    std::memcpy(kept.data(), current, kept.size());
    std::memcpy(current, other.data(), other.size());
    other = kept;
}

} // namespace

struct CoreStack::State {
    std::function<void()> body;
    void* memory = nullptr;
    ucontext_t test{}, core{};
    ExceptionState otherExceptions{};
    bool inside = false;
    bool ended = false;
    zr::NotedStack notes;
    void* testFake = nullptr; // the sanitizer's notes on the stack that is left
    void* coreFake = nullptr;
    const void* testBottom = nullptr;
    std::size_t testSize = 0;

    // swapcontext returns here only when the core leaves, so what follows it belongs to the test's
    // next turn.
    void enter()
    {
        exchangeExceptionState(otherExceptions);
        inside = true;
#if defined(__SANITIZE_ADDRESS__)
        __sanitizer_start_switch_fiber(&testFake, memory, stackSize);
#endif
        notes.enter();
        swapcontext(&test, &core);
#if defined(__SANITIZE_ADDRESS__)
        __sanitizer_finish_switch_fiber(testFake, nullptr, nullptr);
#endif
        inside = false;
        exchangeExceptionState(otherExceptions);
    }

    void leave()
    {
#if defined(__SANITIZE_ADDRESS__)
        // Null tells the sanitizer that this stack won't be entered again, so that it can drop its
        // notes on it.
        __sanitizer_start_switch_fiber(ended ? nullptr : &coreFake, testBottom, testSize);
#endif
        notes.leave();
        swapcontext(&core, &test);
        arrive();
    }

    void arrive()
    {
#if defined(__SANITIZE_ADDRESS__)
        __sanitizer_finish_switch_fiber(coreFake, &testBottom, &testSize);
#endif
    }

    // makecontext hands over plain integers only.
    static void run(unsigned high, unsigned low)
    {
        // Joins the halves that the constructor split: 0x7F12 and 0x34567890 give 0x7F1234567890.
        auto* state = reinterpret_cast<State*>(std::uintptr_t(high) << 32 | low);
        state->arrive();
        state->body();
        state->ended = true;
        // Has to be the last thing that happens here: uc_link is null, so returning from run would
        // end the thread.
        state->leave();
    }
};

CoreStack::CoreStack(std::function<void()> body) : m_state(std::make_unique<State>())
{
    auto& state = *m_state;
    state.body = std::move(body);
    state.memory =
        mmap(nullptr, stackSize, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    if (state.memory == MAP_FAILED)
        throw std::bad_alloc();
    // The stack grows downwards, so its lowest page is the last one reached.
    mprotect(state.memory, static_cast<std::size_t>(getpagesize()), PROT_NONE); // an overflow stops at once

    getcontext(&state.core);
    state.core.uc_stack.ss_sp = state.memory;
    state.core.uc_stack.ss_size = stackSize;
    state.core.uc_link = nullptr;
    const auto address = reinterpret_cast<std::uintptr_t>(&state);
    makecontext(&state.core, reinterpret_cast<void (*)()>(&State::run), 2,
                static_cast<unsigned>(address >> 32), static_cast<unsigned>(address));
}

CoreStack::~CoreStack()
{
    munmap(m_state->memory, stackSize);
}

bool CoreStack::resume()
{
    assert(!m_state->inside);
    // After the body has ended there is no context left to enter, so further calls just give
    // false.
    if (!m_state->ended)
        m_state->enter();
    return !m_state->ended;
}

void CoreStack::wait()
{
    assert(m_state->inside);
    m_state->leave();
}

bool CoreStack::isInside() const
{
    return m_state->inside;
}
bool CoreStack::hasEnded() const
{
    return m_state->ended;
}
