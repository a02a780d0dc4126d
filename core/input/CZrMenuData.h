// The menu macro that a throat is reading.
#pragma once

#include <string>

struct CZrSuspensionControlRecord;

class CZrMenuData
{
public:
    CZrMenuData() = default;
    CZrMenuData(const CZrMenuData&) = delete;
    CZrMenuData& operator=(const CZrMenuData&) = delete;

    enum State : unsigned char { Idle, Reading, Paused };

    bool isRunning() const { return m_state != Idle || !m_text.empty(); }
    State state() const { return m_state; }
    int level() const { return m_level; }
    void setLevel(int level) { m_level = level; }

    void FlushMenuItem();
    void FlushMenuSuspensionControlRecord(int level);

private:
    std::wstring m_text;
    State m_state = Idle;
    int m_level = 0; // the nesting of commands at which the macro runs
};
