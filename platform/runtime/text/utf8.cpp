/*
 * Converts between wide texts and UTF-8 in both directions. Decoding goes sequence by sequence,
 * and a byte that starts no valid one is stored as an escape that encoding recognizes. Both
 * directions must agree on the range of these escapes, or names with odd bytes wouldn't survive
 * the round trip.
 */
#include "runtime/utf8.h"

#include <algorithm>
#include <ranges>

namespace
{

constexpr wchar_t escapedByte = 0xDC00; // plus the byte, 0x80 to 0xFF

void appendUtf8(std::string& bytes, wchar_t character)
{
    const auto code = static_cast<unsigned>(character);
    const auto add = [&bytes](unsigned byte) { bytes += static_cast<char>(byte); };
    if (code < 0x80) {
        add(code);
    } else if (code < 0x800) {
        add(0xC0 | code >> 6);
        add(0x80 | (code & 0x3F));
    } else if (code >= escapedByte + 0x80u && code <= escapedByte + 0xFFu) {
        // Must come before the branch for three bytes, which would take these codes too. 0xDCE9
        // becomes the single byte 0xE9 again.
        add(code - escapedByte);
    } else if (code < 0x10000) {
        // U+20AC becomes E2 82 AC: its upper 4 bits, then 6, then 6.
        add(0xE0 | code >> 12);
        add(0x80 | (code >> 6 & 0x3F));
        add(0x80 | (code & 0x3F));
    } else if (code < 0x110000) {
        add(0xF0 | code >> 18);
        add(0x80 | (code >> 12 & 0x3F));
        add(0x80 | (code >> 6 & 0x3F));
        add(0x80 | (code & 0x3F));
    } else {
        bytes += "\xEF\xBF\xBD"; // no character at all
    }
}

} // namespace

namespace zr
{

int decodeUtf8(std::string_view bytes, wchar_t& character)
{
    const auto at = [&](std::size_t i) { return static_cast<unsigned char>(bytes[i]); };
    const unsigned first = at(0);
    // 0x80 to 0xBF only continue a sequence, 0xC0 and 0xC1 could only start overlong ones, and
    // from 0xF5 on the code would exceed 0x10FFFF.
    const int length = first < 0x80   ? 1
                       : first < 0xC2 ? 0
                       : first < 0xE0 ? 2
                       : first < 0xF0 ? 3
                       : first < 0xF5 ? 4
                                      : 0;
    if (length == 0 || bytes.size() < static_cast<std::size_t>(length))
        return 0;
    // Keeps the payload of the first byte: 5 bits for length 2, 4 for 3, 3 for 4. C3 A9 gives 3,
    // then 3 << 6 | 0x29, which is 0xE9.
    unsigned code = length == 1 ? first : first & (0xFFu >> (length + 1));
    for (int i = 1; i < length; ++i) {
        if ((at(i) & 0xC0) != 0x80)
            return 0;
        code = code << 6 | (at(i) & 0x3F);
    }
    // By length, the smallest code that needs so many bytes. E0 80 80 gives 0, below 0x800, and is
    // refused.
    constexpr unsigned least[] = {0, 0, 0x80, 0x800, 0x10000};
    if (code < least[length] || code > 0x10FFFF || (code >= 0xD800 && code < 0xE000))
        return 0;
    character = static_cast<wchar_t>(code);
    return length;
}

std::string toUtf8(std::wstring_view text)
{
    // Copies as if all were ASCII and gathers the bits of every character. One bit from 0x80 up
    // shows that the copy is useless and must be made anew.
    std::string bytes(text.size(), '\0');
    unsigned all = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        all |= static_cast<unsigned>(text[i]);
        bytes[i] = static_cast<char>(text[i]);
    }
    if (all < 0x80) // as in most texts
        return bytes;
    bytes.clear();
    for (const wchar_t character : text)
        appendUtf8(bytes, character);
    return bytes;
}

ZrString fromUtf8(std::string_view bytes)
{
    std::wstring text;
    text.reserve(bytes.size());
    while (!bytes.empty()) {
        wchar_t character = 0;
        const int length = decodeUtf8(bytes, character);
        // Only bytes from 0x80 up can fail here, so an escape never falls below 0xDC80. One byte
        // is skipped at a time, and decoding resumes at the next.
        text += length ? character : static_cast<wchar_t>(escapedByte + static_cast<unsigned char>(bytes[0]));
        bytes.remove_prefix(length ? length : 1);
    }
    return text;
}

} // namespace zr
