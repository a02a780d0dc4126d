/*
 * Runs a function on a stack of its own and switches between it and its caller with swapcontext.
 * resume saves the caller's place and goes to the function's; pause does the reverse, and the end
 * of the function leads back through uc_link. Stacks are mapped memory, and a thread keeps one
 * used stack for its next coroutine.
 */
#include "runtime/coroutine.h"

#include <algorithm>
#include <exception>
#include <new>
#include <sys/mman.h>
#include <sys/resource.h>
#include <ucontext.h>
#include <utility>

#include "runtime/noted_stack.h"

namespace zr
{
namespace
{
// List programs may call themselves some ten thousand times; the system gives only what is used, but counts
// all of it where it limits the program.
const std::size_t size = [] {
    constexpr rlim_t usual = 64 << 20, part = 16, step = 1 << 20;
    rlimit limit{};
    getrlimit(RLIMIT_AS, &limit);
    // A sixteenth of the limit in whole MiB: 512 MiB give 32 MiB, while from 1 GiB on, or without
    // a limit, it is 64 MiB.
    return static_cast<std::size_t>(std::min(usual, limit.rlim_cur / part / step * step));
}();
constexpr std::size_t guard = 4096; // below the stack: who goes beyond it is stopped

void* newStack()
{
    void* const memory = mmap(nullptr, size, PROT_READ | PROT_WRITE,
                              MAP_PRIVATE | MAP_ANONYMOUS | MAP_STACK | MAP_NORESERVE, -1, 0);
    if (memory == MAP_FAILED)
        throw std::bad_alloc();
    mprotect(memory, guard, PROT_NONE);
    return memory;
}

// One is kept for the next: most expressions are short.
void*& spareStack()
{
    thread_local struct Spare {
        void* memory = nullptr;
        ~Spare()
        {
            if (memory)
                munmap(memory, size);
        }
    } spare;
    return spare.memory;
}
} // namespace

struct Coroutine::State {
    std::function<void()> code;
    void* stack = nullptr;
    ucontext_t own{}, caller{};
    bool hasBegun = false, hasEnded = false;
    NotedStack notes;

    static void run(unsigned high, unsigned low)
    {
        // makecontext passes ints, so the address comes in two halves: 0x7F1234567890 as 0x7F12
        // and 0x34567890.
        auto* const state = reinterpret_cast<State*>(static_cast<std::uintptr_t>(high) << 32 |
                                                     static_cast<std::uintptr_t>(low));
        // The frames of resume lie on another stack, so exceptions have to be caught within the
        // code.
        state->code();
        state->hasEnded = true;
        state->notes.leave();
    }
};

Coroutine::Coroutine(std::function<void()> code) : m(std::make_unique<State>())
{
    m->code = std::move(code);
    void* const spare = std::exchange(spareStack(), nullptr);
    m->stack = spare ? spare : newStack();
}

Coroutine::~Coroutine()
{
    if (m->hasBegun && !m->hasEnded)
        std::terminate();
    if (void*& spare = spareStack(); !spare) {
        constexpr std::size_t kept = 1 << 20; // what most need
        // The stack grows down from its top, so the last MiB stays: of 64 MiB, the range from 4
        // KiB to 63 MiB goes back to the system.
        madvise(static_cast<char*>(m->stack) + guard, size - guard - kept, MADV_DONTNEED);
        spare = m->stack;
    } else
        munmap(m->stack, size);
}

void Coroutine::resume()
{
    // The context is built at the first call. Once the code has ended, resume must not be called:
    // own still holds an earlier place.
    if (!std::exchange(m->hasBegun, true)) {
        getcontext(&m->own);
        m->own.uc_stack.ss_sp = m->stack;
        m->own.uc_stack.ss_size = size;
        m->own.uc_link = &m->caller;
        const auto address = reinterpret_cast<std::uintptr_t>(m.get());
        makecontext(&m->own, reinterpret_cast<void (*)()>(State::run), 2,
                    static_cast<unsigned>(address >> 32), static_cast<unsigned>(address));
    }
    m->notes.enter();
    swapcontext(&m->caller, &m->own);
}

void Coroutine::pause()
{
    m->notes.leave();
    swapcontext(&m->own, &m->caller);
}

bool Coroutine::hasEnded() const
{
    return m->hasEnded;
}

std::size_t Coroutine::stackSize()
{
    return size;
}
} // namespace zr
