/*
 * Finds out how bytes are encoded, decodes them, and encodes text to be added to them in the same
 * way. markOf decides for all of it: a byte order mark first, then valid UTF-8, then the code page
 * that codePageOfUser names. decodedText acts on that answer. TextContinuation keeps it together
 * with the kind of line ends, so it has to be built from the existing bytes before fits or encoded
 * can be asked.
 */
#include "runtime/encoded_text.h"

#include <algorithm>
#include <utility>

#include "runtime/code_pages.h"
#include "runtime/utf8.h"

// Characters beyond 16 bits come in two halves.
ZrString zr::fromUtf16(std::string_view bytes, Utf16 order)
{
    std::wstring text;
    // Stops before an odd last byte, which is dropped.
    for (std::size_t i = 0; i + 1 < bytes.size(); i += 2) {
        const auto first = static_cast<unsigned char>(bytes[i]);
        const auto second = static_cast<unsigned char>(bytes[i + 1]);
        const wchar_t unit = order == Utf16::LowFirst ? second << 8 | first : first << 8 | second;
        // Joins only behind a first half; a lone half stays in the text as it is.
        const bool isSecondHalf =
            (unit & 0xFC00) == 0xDC00 && !text.empty() && (text.back() & ~0x3FF) == 0xD800;
        // 0xD83D and 0xDE00 give 0x3D << 10 | 0x200, which is 0xF600, and with 0x10000 added
        // 0x1F600.
        if (isSecondHalf)
            text.back() = 0x10000 + ((text.back() & 0x3FF) << 10 | (unit & 0x3FF));
        else
            text += unit;
    }
    return text;
}

std::string zr::toUtf16(const ZrString& text, Utf16 order)
{
    std::string bytes;
    const auto add = [&](unsigned unit) {
        const char low = static_cast<char>(unit), high = static_cast<char>(unit >> 8);
        bytes += order == Utf16::LowFirst ? std::string{low, high} : std::string{high, low};
    };
    for (const wchar_t character : text) {
        const auto code = static_cast<unsigned>(character);
        if (code < 0x10000) {
            add(code);
        } else {
            // 0x10000 goes off before the shift, while the low ten bits below are the same with or
            // without it.
            add(0xD800 + ((code - 0x10000) >> 10));
            add(0xDC00 + (code & 0x3FF));
        }
    }
    return bytes;
}

static ZrString fromUtf32(std::string_view bytes, bool isHighFirst)
{
    std::wstring text;
    // One to three bytes left at the end are dropped.
    for (std::size_t i = 0; i + 3 < bytes.size(); i += 4) {
        unsigned character = 0;
        // Collects from the highest byte down, which is the last of the four when the low one
        // comes first.
        for (std::size_t k = 0; k < 4; ++k)
            character = character << 8 | static_cast<unsigned char>(bytes[i + (isHighFirst ? k : 3 - k)]);
        constexpr unsigned last = 0x10FFFF, unknown = 0xFFFD;
        // Past the end of Unicode there is no character, so U+FFFD takes its place.
        text += static_cast<wchar_t>(character > last ? unknown : character);
    }
    return text;
}

static std::string toUtf32(const ZrString& text, bool isHighFirst)
{
    std::string bytes;
    // Each character gives four bytes, shifted by 24, 16, 8 and 0 with the high byte first, or the
    // other way round.
    for (const wchar_t character : text)
        for (unsigned k = 0; k < 4; ++k)
            bytes += static_cast<char>(static_cast<unsigned>(character) >> 8 * (isHighFirst ? 3 - k : k));
    return bytes;
}

namespace
{
using namespace std::string_view_literals;

// The longer ones first: they begin as others do.
constexpr struct EncodingMark {
    // The marks are written with sv because it counts the zeros in them; a plain literal would end
    // at the first.
    std::string_view bytes;
    zr::TextEncoding encoding;
    int codePage = 0;
} marks[] = {{"\xFF\xFE\0\0"sv, zr::TextEncoding::Utf32Low},
             {"\0\0\xFE\xFF"sv, zr::TextEncoding::Utf32High},
             {"\xFF\xFE"sv, zr::TextEncoding::Utf16Low},
             {"\xFE\xFF"sv, zr::TextEncoding::Utf16High},
             {"\xEF\xBB\xBF"sv, zr::TextEncoding::Utf8}};

EncodingMark markOf(std::string_view bytes) // an empty one if there is none
{
    for (const EncodingMark& each : marks)
        if (bytes.starts_with(each.bytes))
            return each;
    // Plain ASCII and empty input end here as UTF-8, so codePageOfUser is asked only about bytes
    // that can't be UTF-8.
    if (IsUtf8Buffer(bytes.data(), static_cast<int>(bytes.size())))
        return {{}, zr::TextEncoding::Utf8};
    return {{}, zr::TextEncoding::CodePage, zr::codePageOfUser(bytes)};
}
} // namespace

bool zr::hasEncodingMark(std::string_view bytes)
{
    return std::ranges::any_of(marks,
                               [=](const EncodingMark& each) { return bytes.starts_with(each.bytes); });
}

ZrString zr::decodedText(std::string_view bytes)
{
    const EncodingMark mark = markOf(bytes);
    bytes.remove_prefix(mark.bytes.size());
    switch (mark.encoding) {
    case TextEncoding::Utf32Low:
    case TextEncoding::Utf32High: return fromUtf32(bytes, mark.encoding == TextEncoding::Utf32High);
    case TextEncoding::Utf16Low: return fromUtf16(bytes, Utf16::LowFirst);
    case TextEncoding::Utf16High: return fromUtf16(bytes, Utf16::HighFirst);
    case TextEncoding::CodePage: return fromCodePage(bytes, mark.codePage);
    case TextEncoding::Utf8: break;
    }
    // Only UTF-8 goes through composed; the other encodings return above.
    return composed(fromUtf8(bytes));
}

ZrString zr::guessedEncoding(std::string_view bytes)
{
    // The code page is 0 unless markOf had to guess one. A mark, valid UTF-8 and the Western page
    // all give an empty name.
    const int codePage = markOf(bytes).codePage;
    return codePage && codePage != CodePageId::Western ? CodePageIdUtilities::codePageNameFromId(codePage)
                                                       : L"";
}

std::string zr::withoutEncodingMark(std::string bytes)
{
    // Bytes without a mark come back unchanged, even when they are in a code page; those with one
    // become UTF-8.
    return hasEncodingMark(bytes) ? toUtf8(decodedText(bytes)) : std::move(bytes);
}

zr::TextContinuation::TextContinuation(std::string_view written)
{
    // Judges all the bytes, as the first one that isn't ASCII may come late; the line ends below
    // need only the beginning.
    const EncodingMark mark = markOf(written);
    m_encoding = mark.encoding;
    m_codePage = mark.codePage;
    constexpr std::size_t holdsLines = 65536; // of long lists, too
    const ZrString text = decodedText(written.substr(0, holdsLines));
    // The first line feed speaks for the whole text. Without one, no returns are added later.
    const auto end = text.find(L'\n');
    m_hasReturns = end != ZrString::npos && end > 0 && text[end - 1] == L'\r';
}

bool zr::TextContinuation::fits(const ZrString& text) const
{
    // The Unicode encodings can write any character, so only a code page has to be asked.
    return m_encoding != TextEncoding::CodePage || fitsCodePage(text, m_codePage);
}

std::string zr::TextContinuation::encoded(const ZrString& text) const
{
    ZrString lines;
    for (const wchar_t character : text) {
        // Adds a return only where none stands yet: both "a\nb" and "a\r\nb" become "a\r\nb".
        if (character == L'\n' && m_hasReturns && !lines.ends_with(L"\r"))
            lines += L'\r';
        lines += character;
    }
    // No mark is written, as the result goes behind text that already exists.
    switch (m_encoding) {
    case TextEncoding::Utf32Low:
    case TextEncoding::Utf32High: return toUtf32(lines, m_encoding == TextEncoding::Utf32High);
    case TextEncoding::Utf16Low: return toUtf16(lines, Utf16::LowFirst);
    case TextEncoding::Utf16High: return toUtf16(lines, Utf16::HighFirst);
    case TextEncoding::CodePage: return toCodePage(lines, m_codePage);
    case TextEncoding::Utf8: break;
    }
    return toUtf8(lines);
}
