// What the program does and when, one event a line, in the file that ZORV_PERFLOG names. Without one an event
// costs the test of a bool.
//   PerfLog_WriteStartCommandEvent(name);
#pragma once

#include "runtime/ZrString.h"

#include <type_traits>

namespace zr
{
// Turns the values of an event into texts by overloads and hands them to one log function, all
// behind this one flag. The event functions come from a list that a macro expands.
extern const bool isPerformanceLogged;

void logPerformance(const wchar_t* event, std::initializer_list<ZrString> values);

// Without this overload a text would go to the one for addresses and be logged as a number.
inline ZrString loggedText(const wchar_t* text)
{
    return text;
}
inline ZrString loggedText(const ZrString& text)
{
    return text;
}
// Preferred to the template below, which takes bool as well.
inline ZrString loggedText(bool value)
{
    return value ? L"true" : L"false";
}
// Characters are integral too: L'A' is logged as 65.
template <class Value>
requires std::is_integral_v<Value> ZrString loggedText(const Value& value)
{
    return ZrString::format(L"%d", value);
}
// Other object pointers come here rather than to bool, as that conversion ranks lower.
inline ZrString loggedText(const void* address)
{
    return ZrString::format(L"%llx", reinterpret_cast<unsigned long long>(address));
}
} // namespace zr

// StartCommandEvent becomes PerfLog_WriteStartCommandEvent and logs that name without the prefix.
// The qualified call finds only overloads declared above this point.
#define ZR_PERFORMANCE_EVENT(Event)                                                                          \
    template <class... Values> void PerfLog_Write##Event(const Values&... values)                            \
    {                                                                                                        \
        if (zr::isPerformanceLogged)                                                                         \
            zr::logPerformance(L## #Event, {zr::loggedText(values)...});                                     \
    }
#include "pal/performance_events.inc"
#undef ZR_PERFORMANCE_EVENT

// Lets a caller skip gathering values, which are evaluated before the event function tests the
// flag.
inline bool PerfLog_IsMouseHasMovedEventEnabled()
{
    return zr::isPerformanceLogged;
}
inline bool PerfLog_IsSelectionSetEventEnabled()
{
    return zr::isPerformanceLogged;
}
inline bool PerfLog_IsStuffCommandThroatEventEnabled()
{
    return zr::isPerformanceLogged;
}
inline bool PerfLog_IsSysvarListEventEnabled()
{
    return zr::isPerformanceLogged;
}
inline bool PerfLog_IsWriteCommandWindowOutput()
{
    return zr::isPerformanceLogged;
}
