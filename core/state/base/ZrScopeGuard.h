// Runs an action when a scope ends, on every way out.
#pragma once

#include <functional>
#include <utility>

class ZrScopeGuard
{
public:
    explicit ZrScopeGuard(std::function<void()> atExit) : m_atExit(std::move(atExit)) {}
    ZrScopeGuard(const std::function<void()>& atEntry, std::function<void()> atExit)
        : m_atExit(std::move(atExit))
    {
        if (atEntry)
            atEntry();
    }
    ~ZrScopeGuard()
    {
        if (m_atExit)
            m_atExit();
    }
    ZrScopeGuard(const ZrScopeGuard&) = delete;
    ZrScopeGuard& operator=(const ZrScopeGuard&) = delete;

    void dismiss() { m_atExit = nullptr; }

private:
    std::function<void()> m_atExit;
};
