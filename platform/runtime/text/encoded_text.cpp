#include "runtime/encoded_text.h"

#include "runtime/code_pages.h"
#include "runtime/utf8.h"

// Characters beyond 16 bits come in two halves.
ZrString zr::fromUtf16(std::string_view bytes, Utf16 order)
{
    std::wstring text;
    for (std::size_t i = 0; i + 1 < bytes.size(); i += 2) {
        const auto first = static_cast<unsigned char>(bytes[i]);
        const auto second = static_cast<unsigned char>(bytes[i + 1]);
        const wchar_t unit = order == Utf16::LowFirst ? second << 8 | first : first << 8 | second;
        const bool isSecondHalf =
            (unit & 0xFC00) == 0xDC00 && !text.empty() && (text.back() & ~0x3FF) == 0xD800;
        if (isSecondHalf)
            text.back() = 0x10000 + ((text.back() & 0x3FF) << 10 | (unit & 0x3FF));
        else
            text += unit;
    }
    return text;
}

ZrString zr::decodedText(std::string_view bytes)
{
    if (bytes.starts_with("\xFF\xFE"))
        return fromUtf16(bytes.substr(2), Utf16::LowFirst);
    if (bytes.starts_with("\xFE\xFF"))
        return fromUtf16(bytes.substr(2), Utf16::HighFirst);
    if (bytes.starts_with("\xEF\xBB\xBF"))
        bytes.remove_prefix(3);
    return IsUtf8Buffer(bytes.data(), static_cast<int>(bytes.size()))
               ? fromUtf8(bytes)
               : fromCodePage(bytes, CodePageId::Western);
}
