#include "base/text_file.h"

#include <string>
#include <string_view>

#include "pal/FileSystem.h"
#include "runtime/code_pages.h"
#include "runtime/utf8.h"

namespace
{
std::wstring fromUtf16(std::string_view bytes, bool lowFirst)
{
    std::wstring text;
    for (std::size_t i = 0; i + 1 < bytes.size(); i += 2) {
        const auto first = static_cast<unsigned char>(bytes[i]);
        const auto second = static_cast<unsigned char>(bytes[i + 1]);
        const wchar_t unit = lowFirst ? second << 8 | first : first << 8 | second;
        const bool isSecondHalf =
            (unit & 0xFC00) == 0xDC00 && !text.empty() && (text.back() & ~0x3FF) == 0xD800;
        if (isSecondHalf)
            text.back() = 0x10000 + ((text.back() & 0x3FF) << 10 | (unit & 0x3FF));
        else
            text += unit;
    }
    return text;
}

ZrString decoded(std::string_view bytes)
{
    if (bytes.starts_with("\xFF\xFE"))
        return fromUtf16(bytes.substr(2), true);
    if (bytes.starts_with("\xFE\xFF"))
        return fromUtf16(bytes.substr(2), false);
    if (bytes.starts_with("\xEF\xBB\xBF"))
        bytes.remove_prefix(3);
    return IsUtf8Buffer(bytes.data(), static_cast<int>(bytes.size()))
               ? zr::fromUtf8(bytes)
               : zr::fromCodePage(bytes, CodePageId::Western);
}
} // namespace

bool readTextFile(const wchar_t* path, ZrString& text)
{
    std::string bytes;
    if (!zr::readFile(path, bytes))
        return false;
    text = decoded(bytes).replaceAll(L"\r\n", L"\n").replaceAll(L"\r", L"\n");
    return true;
}
