// The border between our texts and bytes outside: files, environment, system calls.
// Bytes that are not UTF-8 become U+DC80 to U+DCFF, and turn back unchanged: each file on disk can be opened.
#pragma once

#include "runtime/ZrString.h"

#include <string>
#include <string_view>

namespace zr
{

std::string toUtf8(std::wstring_view text);
inline std::string toUtf8(const ZrString& text)
{
    return toUtf8(std::wstring_view(text.c_str(), text.size()));
}
inline std::string toUtf8(const std::wstring& text)
{
    return toUtf8(std::wstring_view(text));
}
inline std::string toUtf8(const wchar_t* text)
{
    return text ? toUtf8(std::wstring_view(text)) : std::string();
}
ZrString fromUtf8(std::string_view bytes);
inline ZrString fromUtf8(const char* bytes)
{
    return bytes ? fromUtf8(std::string_view(bytes)) : ZrString();
}

// Length of the sequence that starts here, and its character; 0 when it is none: overlong, cut, a half pair.
int decodeUtf8(std::string_view bytes, wchar_t& character); // bytes aren't empty

} // namespace zr
