// Texts of files in whichever encoding somebody has written them.
#pragma once

#include <string>
#include <string_view>

#include "runtime/ZrString.h"

namespace zr
{

enum class Utf16 { LowFirst, HighFirst };
ZrString fromUtf16(std::string_view bytes, Utf16 order); // without a mark before it

// UTF-32, UTF-16 and UTF-8 by their marks; without one UTF-8 if it can be that, or else Western letters.
ZrString decodedText(std::string_view bytes);
bool hasEncodingMark(std::string_view bytes);
// UTF-8 if the text names its encoding. Else it stays, as each line of old files may be in another one.
std::string withoutEncodingMark(std::string bytes);

} // namespace zr
