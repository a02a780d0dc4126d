/*
 * Copies and joins wide strings within a given buffer size and reads numbers from text. The
 * copying ends in wcsncpy_s, which cuts what doesn't fit, closes the text with a zero and returns
 * 0 or an error code.
 */
#include "winemu/strings.h"

#include <algorithm>
#include <cstring>
#include <cwchar>
#include <cwctype>

namespace
{
constexpr int BadArgument = 22;
constexpr int TooLong = 34;
} // namespace

int wcsncpy_s(wchar_t* to, std::size_t size, const wchar_t* from, std::size_t count)
{
    if (!to || size == 0)
        return BadArgument;
    const std::size_t length = from ? wcsnlen(from, count) : 0;
    // One place is kept for the end: "abcdef" in a buffer of 4 becomes "abc" and returns TooLong.
    const std::size_t copied = std::min(length, size - 1);
    if (copied)
        std::wmemmove(to, from, copied);
    to[copied] = 0;
    // A null source still leaves an empty text behind.
    return !from ? BadArgument : copied < length ? TooLong : 0;
}

int wcscpy_s(wchar_t* to, std::size_t size, const wchar_t* from)
{
    return wcsncpy_s(to, size, from, static_cast<std::size_t>(-1));
}

int wcscat_s(wchar_t* to, std::size_t size, const wchar_t* from)
{
    if (!to || !from)
        return BadArgument;
    const std::size_t length = wcsnlen(to, size);
    // A length equal to size means the buffer has no end, so nothing is written.
    return length < size ? wcscpy_s(to + length, size - length, from) : TooLong;
}

int wcsncat_s(wchar_t* to, std::size_t size, const wchar_t* from, std::size_t count)
{
    if (!to || !from)
        return BadArgument;
    const std::size_t length = wcsnlen(to, size);
    const std::size_t room = length < size ? size - length - 1 : 0;
    // Compares the room with count, not with the text's real length, and appends nothing if count
    // is larger.
    if (room == 0 || room < count)
        return TooLong;
    return wcsncpy_s(to + length, size - length, from, count);
}

int ms_wtoi(const wchar_t* text)
{
    return static_cast<int>(ms_wtol(text));
}

long ms_wtol(const wchar_t* text)
{
    return text ? std::wcstol(text, nullptr, 10) : 0;
}

double ms_wtof(const wchar_t* text)
{
    return text ? std::wcstod(text, nullptr) : 0;
}
