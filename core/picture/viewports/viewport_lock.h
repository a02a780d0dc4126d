#pragma once

// While it lives a tool moves the view of the current viewport: users can't change to another one.
class ViewportLockScope
{
public:
    ViewportLockScope() { ++count; }
    ~ViewportLockScope() { --count; }
    ViewportLockScope(const ViewportLockScope&) = delete;
    ViewportLockScope& operator=(const ViewportLockScope&) = delete;
    static bool isActive() { return count > 0; }

private:
    static inline int count = 0;
};
