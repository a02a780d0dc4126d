// Tells the sanitizer that looks for races which stack runs next: it can't see that a thread has several. In
// other builds there is nothing to tell.
#pragma once

#if defined(__SANITIZE_THREAD__)
#include <sanitizer/tsan_interface.h>
#else
inline void* __tsan_get_current_fiber()
{
    return nullptr;
}
inline void* __tsan_create_fiber(unsigned)
{
    return nullptr;
}
inline void __tsan_destroy_fiber(void*) {}
inline void __tsan_switch_to_fiber(void*, unsigned) {}
#endif

namespace zr
{

class NotedStack
{
public:
    NotedStack() = default;
    ~NotedStack() { __tsan_destroy_fiber(m_own); }
    NotedStack(const NotedStack&) = delete;
    NotedStack& operator=(const NotedStack&) = delete;

    void enter()
    {
        m_caller = __tsan_get_current_fiber();
        __tsan_switch_to_fiber(m_own, 0);
    }
    void leave() { __tsan_switch_to_fiber(m_caller, 0); }

private:
    void* m_own = __tsan_create_fiber(0);
    void* m_caller = nullptr;
};

} // namespace zr
