// While a drawing is drawn anew nobody else changes it.
#pragma once

// Locks the current document for writing, unless it is locked already.
class RegenerationLock
{
public:
    explicit RegenerationLock(const wchar_t* name); // by which others learn who holds it
    ~RegenerationLock();
    RegenerationLock(const RegenerationLock&) = delete;
    RegenerationLock& operator=(const RegenerationLock&) = delete;

    bool isRefused() const { return m_isRefused; }

private:
    bool m_isLocked = false;
    bool m_isRefused = false;
};
