#include "runtime/encoded_text.h"

#include <algorithm>
#include <array>
#include <utility>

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

static ZrString fromUtf32(std::string_view bytes, bool isHighFirst)
{
    std::wstring text;
    for (std::size_t i = 0; i + 3 < bytes.size(); i += 4) {
        unsigned character = 0;
        for (std::size_t k = 0; k < 4; ++k)
            character = character << 8 | static_cast<unsigned char>(bytes[i + (isHighFirst ? k : 3 - k)]);
        constexpr unsigned last = 0x10FFFF, unknown = 0xFFFD;
        text += static_cast<wchar_t>(character > last ? unknown : character);
    }
    return text;
}

bool zr::hasEncodingMark(std::string_view bytes)
{
    using namespace std::string_view_literals;
    return std::ranges::any_of(std::array{"\xFF\xFE"sv, "\xFE\xFF"sv, "\xEF\xBB\xBF"sv, "\0\0\xFE\xFF"sv},
                               [=](std::string_view mark) { return bytes.starts_with(mark); });
}

ZrString zr::decodedText(std::string_view bytes)
{
    using namespace std::string_view_literals;
    if (bytes.starts_with("\xFF\xFE\0\0"sv) || bytes.starts_with("\0\0\xFE\xFF"sv))
        return fromUtf32(bytes.substr(4), bytes[0] == '\0');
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

std::string zr::withoutEncodingMark(std::string bytes)
{
    return hasEncodingMark(bytes) ? toUtf8(decodedText(bytes)) : std::move(bytes);
}
