// The one rule by which names are equal: layers, modules, variables, keys, files. Simple Unicode case
// folding, one character to one character.
#pragma once

#include <cstddef>
#include <cstdint>

class ZrString;

namespace zr
{

wchar_t fold(wchar_t character);
ZrString fold(const ZrString& text);
int compareFolded(const wchar_t* a, const wchar_t* b); // below 0, 0, above 0
std::uint64_t hashFolded(const wchar_t* text, std::size_t length);

// For searches that take letters for the same however they are written.
wchar_t withoutAccent(wchar_t character);
wchar_t withUsualWidth(wchar_t character); // eastern scripts write some letters wide or narrow

} // namespace zr
