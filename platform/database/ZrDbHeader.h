// The settings that a drawing keeps: the variables with that home in runtime/variable_rows.h. Here are
// getters and setters for what code reads often; header_methods.h has all by name. A setter refuses what is
// out of range (eBadArgument), records the old value for undo and tells the listeners. The time of editing
// runs while the drawing is in memory, and the user's own timer (TDUSRTIMER) while USRTIMER is on.
#pragma once

#include <chrono>
#include <vector>

#include "database/header_kinds.h"
#include "runtime/status.h"

class ZrDbImpDatabase;

class ZrDbHeader
{
public:
    explicit ZrDbHeader(ZrDbImpDatabase* database = nullptr);

#define ZR_HEADER(name, getter, setter, kind)                                                                \
    const zr::header::kind& getter() const;                                                                  \
    Zorv::ErrorStatus setter(const zr::header::kind& value);
#include "database/header_getters.inc"
#undef ZR_HEADER

private:
    friend struct ZrHdrMethod;

    template <class T> const T& at(std::size_t number) const;
    const ZrDbDate& now(std::size_t number) const;
    void settleTimers(); // what they show is kept, and they run on from there

    ZrDbImpDatabase* m_database;
    std::vector<ZrDbHeaderValue> m_values;
    std::chrono::steady_clock::time_point m_timersSettled = std::chrono::steady_clock::now();
    mutable ZrDbDate m_shownEditingTime, m_shownUserTime;
};
