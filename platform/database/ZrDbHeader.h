// The settings that a drawing keeps: one getter and one setter for each row of header_vars.inc. A setter
// refuses what is out of range (eBadArgument), records the old value for undo and tells the listeners.
// The time of editing runs while the drawing is in memory, and the user's own timer (TDUSRTIMER) while
// USRTIMER is on.
#pragma once

#include <chrono>

#include "database/header_kinds.h"
#include "runtime/status.h"

#include <type_traits>

class ZrDbImpDatabase;

class ZrDbHeader
{
public:
    explicit ZrDbHeader(ZrDbImpDatabase* database = nullptr) : m_database(database) {}

#define ZR_HEADER_NUMBER(name, getter, setter, kind, initial, lowest, highest)                               \
    ZR_HEADER(name, getter, setter, kind, initial)
#define ZR_HEADER(name, getter, setter, kind, initial)                                                       \
    const zr::header::kind& getter() const                                                                   \
    {                                                                                                        \
        return now(m_##getter);                                                                              \
    }                                                                                                        \
    Zorv::ErrorStatus setter(const zr::header::kind& value);
#include "database/header_vars.inc"
#undef ZR_HEADER

private:
    friend struct ZrDbHeaderRows;

    template <class T> const T& now(const T& kept) const
    {
        return kept;
    }
    const ZrDbDate& now(const ZrDbDate& kept) const;
    void settleTimers(); // what they show is kept, and they run on from there

    ZrDbImpDatabase* m_database;
    std::chrono::steady_clock::time_point m_timersSettled = std::chrono::steady_clock::now();
    mutable ZrDbDate m_shownEditingTime, m_shownUserTime;

#define ZR_HEADER(name, getter, setter, kind, initial)                                                       \
    zr::header::kind m_##getter = first<zr::header::kind>(initial);
    template <class T, class Given> static T first(const Given& given)
    {
        if constexpr (std::is_same_v<T, ZrCmColor>)
            return ZrCmColor::fromIndex(given);
        else
            return T(given);
    }
    static constexpr ZrGePoint3d emptyMin = zr::header::emptyMin, emptyMax = zr::header::emptyMax;
#include "database/header_vars.inc"
#undef ZR_HEADER
#undef ZR_HEADER_NUMBER
};
