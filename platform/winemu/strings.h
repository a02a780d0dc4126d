// Bounded copies that cut and terminate, and numbers read from the front of a text.
#pragma once

#include "runtime/ZrString.h"

#include <cstddef>

// 0; 22 for a null argument; 34 when something was cut.
int wcscpy_s(wchar_t* to, std::size_t size, const wchar_t* from);
int wcsncpy_s(wchar_t* to, std::size_t size, const wchar_t* from, std::size_t count);
int wcscat_s(wchar_t* to, std::size_t size, const wchar_t* from);
int wcsncat_s(wchar_t* to, std::size_t size, const wchar_t* from, std::size_t count); // 34: nothing appended

template <std::size_t Size> int wcscpy_s(wchar_t (&to)[Size], const wchar_t* from)
{
    return wcscpy_s(to, Size, from);
}
template <std::size_t Size> int wcscat_s(wchar_t (&to)[Size], const wchar_t* from)
{
    return wcscat_s(to, Size, from);
}
template <std::size_t Size> int wcsncpy_s(wchar_t (&to)[Size], const wchar_t* from, std::size_t count)
{
    return wcsncpy_s(to, Size, from, count);
}

// The leading number, 0 without one; always with a full stop.
int ms_wtoi(const wchar_t* text);
long ms_wtol(const wchar_t* text);
double ms_wtof(const wchar_t* text);

// By the one formatter; answers the length written.
template <class... Values>
int swprintf_s(wchar_t* to, std::size_t size, const wchar_t* format, const Values&... values)
{
    const ZrString text = ZrString::format(format, values...);
    wcscpy_s(to, size, text);
    return static_cast<int>(text.size() < size ? text.size() : size - (size > 0));
}
template <std::size_t Size, class... Values>
int swprintf_s(wchar_t (&to)[Size], const wchar_t* format, const Values&... values)
{
    return swprintf_s(to, Size, format, values...);
}
template <std::size_t Size, class... Values>
int ms_swprintf(wchar_t (&to)[Size], const wchar_t* format, const Values&... values)
{
    return swprintf_s(to, Size, format, values...);
}
