// Text on the command line and into buffers, patterns, and small questions about characters.
#pragma once

#include "runtime/ZrString.h"

int aprint(const wchar_t* text); // to the command line as it is, when somebody may read it
template <class... Values> int aprintf(const wchar_t* format, const Values&... values)
{
    return aprint(ZrString::format(format, values...));
}
template <class... Values> int zrutPrintf(const wchar_t* format, const Values&... values)
{
    return aprint(ZrString::format(format, values...));
}

// Into a buffer: too long a text is cut. The length written.
template <std::size_t size, class... Values>
int asprintf(wchar_t (&buffer)[size], const wchar_t* format, const Values&... values)
{
    return static_cast<int>(zr::formatInto(buffer, size, format, {FormatArgument(values)...}));
}
template <class... Values>
int zrutSPrintf(wchar_t* buffer, std::size_t size, const wchar_t* format, const Values&... values)
{
    return static_cast<int>(zr::formatInto(buffer, size, format, {FormatArgument(values)...}));
}

// Patterns: * any run, ? any character, # a digit, @ a letter, . a character that is neither, [a-d] one of a
// set, [~a-d] none of it, ` takes the next character as it is, commas part patterns of which one must match,
// and one that begins with ~ must not.
int zrutWcMatch(const wchar_t* text, const wchar_t* pattern); // ListStatus::Normal: it matches
bool zrutWcMatchEx(const wchar_t* text, const wchar_t* pattern, bool ignoreCase);
bool wcmatch(const wchar_t* text, const wchar_t* pattern, bool ignoreCase, bool = false);
ZrString EscapeSpecialChars(const wchar_t* text); // a pattern that only this text matches

void zrdbFail(const wchar_t* text); // an application's error message

wchar_t* ucase(wchar_t* text); // capitals in place
bool zrutIsUpper(wchar_t character);
bool zrutIsDigit(wchar_t character);
bool zrutIsAlNum(wchar_t character);
