// Pointers that a process has once. They don't own.
#pragma once

namespace ZrMemLocker
{

// Reads as a plain T (a pointer type), from any thread. Constant-initialised, so static initialisers may use
// it.
template <class T> class Ptr
{
public:
    constexpr Ptr(T value = nullptr) noexcept : m_value(value) {}
    Ptr(const Ptr&) = delete;
    Ptr& operator=(const Ptr&) = delete;

    T get() const noexcept { return __atomic_load_n(&m_value, __ATOMIC_ACQUIRE); }
    operator T() const noexcept { return get(); }
    T operator->() const noexcept { return get(); }
    Ptr& operator=(T value) noexcept
    {
        if (get() != value)
            __atomic_store_n(&m_value, value, __ATOMIC_RELEASE);
        return *this;
    }

private:
    T m_value;
};

} // namespace ZrMemLocker
