/*
 * Translates between wide characters and the written escapes \U+XXXX and \M+nXXXX, and turns
 * single characters into the bytes of a chosen encoding. Decoding tries both escapes at each place
 * and otherwise copies the character; fromCIFMIF wraps this for whole strings. For output
 * wcharToBytes picks the writer by encoding, and put places its bytes.
 */
#include "runtime/QnCharFormatter.h"

#include "runtime/code_pages.h"
#include "runtime/encoded_text.h"
#include "runtime/utf8.h"

#include <algorithm>

namespace
{

int digitOf(wchar_t character)
{
    if (character >= L'0' && character <= L'9')
        return character - L'0';
    // Setting bit 0x20 turns A to F into a to f: 0x41 becomes 0x61.
    const wchar_t letter = character | 0x20;
    return letter >= L'a' && letter <= L'f' ? letter - L'a' + 10 : -1;
}

// Four hexadecimal digits; reads no further than the first that is none.
template <class Character> bool readCode(const Character* at, int& code)
{
    code = 0;
    for (int i = 0; i < 4; ++i) {
        // A negative char or a wide character above 255 is replaced by x, which is no digit, so it
        // ends the reading.
        const int digit =
            digitOf(static_cast<unsigned char>(at[i]) == at[i] ? static_cast<wchar_t>(at[i]) : L'x');
        if (digit < 0)
            return false;
        // For 00E9 the code runs 0, 0, 14, 14 * 16 + 9 = 233.
        code = code * 16 + digit;
    }
    return true;
}

template <class Character> bool readCIF(const Character* at, wchar_t& character)
{
    int code;
    // Tested from left to right, so the null at the end of a short text stops the reading before
    // it goes past.
    if (at[0] != '\\' || (at[1] | 0x20) != 'u' || at[2] != '+' || !readCode(at + 3, code))
        return false;
    character = static_cast<wchar_t>(code);
    return true;
}

// All or nothing: bytes that do not fit give 0 and leave the buffer untouched. No null is added.
int put(std::string_view bytes, char* buffer, unsigned size)
{
    if (bytes.size() > size)
        return 0;
    std::copy(bytes.begin(), bytes.end(), buffer);
    return static_cast<int>(bytes.size());
}

} // namespace

bool QnCharFormatter::parseCIF(const wchar_t* at, wchar_t& character)
{
    return readCIF(at, character);
}

bool QnCharFormatter::parseCIF(const char* at, wchar_t& character)
{
    return readCIF(at, character);
}

bool QnCharFormatter::isCIFString(const char* at)
{
    wchar_t character;
    return readCIF(at, character);
}

bool QnCharFormatter::parseMIF(const wchar_t* at, wchar_t& character)
{
    static constexpr int pages[] = {22, 24, 25, 26, 31};
    int code;
    if (at[0] != L'\\' || (at[1] | 0x20) != L'm' || at[2] != L'+' || at[3] < L'1' || at[3] > L'5' ||
        !readCode(at + 4, code))
        return false;
    // For \M+182A0 the digit 1 picks pages[0], and 82A0 splits into the bytes 0x82 and 0xA0. A
    // zero byte is left out: 0041 gives the single byte 0x41.
    const char lead = static_cast<char>(code >> 8), trail = static_cast<char>(code);
    const std::string bytes = !lead    ? std::string(1, trail)
                              : !trail ? std::string(1, lead)
                                       : std::string{lead, trail};
    return convertMBStringToOneWideChar(pages[at[3] - L'1'], bytes.data(), static_cast<int>(bytes.size()),
                                        character);
}

int QnCharFormatter::wcharFromCIFMIF(const wchar_t* in, wchar_t* out, int size)
{
    if (!in || (out && size < 1) || (!out && size > 0))
        return 0;
    // Without out, a negative size decodes in place and size 0 only counts. In place is possible
    // because each step reads at least one character and writes one, so writing never overtakes
    // reading.
    wchar_t* const target = !out && size < 0 ? const_cast<wchar_t*>(in) : out;
    const int room = out ? size : 0x7FFFFFFF;
    int count = 0;
    // The null is written and counted as well, so A\U+0042 gives 3; if room runs out first, there
    // is none.
    for (wchar_t character = 1; character && count < room; ++count) {
        if (parseCIF(in, character))
            in += 7;
        else if (parseMIF(in, character))
            in += 8;
        else
            character = *in++;
        if (target)
            target[count] = character;
    }
    return count;
}

// Letters that need more than four digits are written as two.
static void joinPairs(std::wstring& text)
{
    for (std::size_t i = 0; i + 1 < text.size(); ++i)
        if (text[i] >= 0xD800 && text[i] < 0xDC00 && text[i + 1] >= 0xDC00 && text[i + 1] < 0xE000) {
            // 0xD83D and 0xDE00 give 0x10000 + 0xF400 + 0x200 = 0x1F600.
            text[i] = 0x10000 + ((text[i] & 0x3FF) << 10) + (text[i + 1] & 0x3FF);
            text.erase(i + 1, 1);
        }
}

ZrString QnCharFormatter::fromCIFMIF(const ZrString& text)
{
    if (text.find(L'\\') == ZrString::npos)
        return text;
    std::wstring decoded(text.size() + 1, L'\0');
    const int count = wcharFromCIFMIF(text, decoded.data(), static_cast<int>(decoded.size()));
    // Drops the null that was counted; the extra place above made sure that it fitted.
    decoded.resize(static_cast<std::size_t>(std::max(count - 1, 0)));
    joinPairs(decoded);
    return ZrString(decoded.c_str(), decoded.size());
}

ZrString QnCharFormatter::wcharNonNativeToCIF(const ZrString& text, int codePageId)
{
    ZrString result;
    for (const wchar_t character : text) {
        if (isNativeToCodePageId(character, codePageId))
            result += character;
        else
            result += zr::escapedLetter(character);
    }
    return result;
}

bool QnCharFormatter::isNativeToCodePageId(wchar_t character, int codePageId)
{
    return character < 0x80 || zr::fitsCodePage(ZrString(1, character), codePageId);
}

int QnCharFormatter::wcharToBytes(wchar_t character, char* buffer, unsigned size) const
{
    switch (encoding) {
    case Utf16:
    case Utf16BigEndian: return wcharToUtf16(character, buffer, size);
    default: return wcharToAnsiOrUtf8(character, buffer, size);
    }
}

int QnCharFormatter::wcharToUtf16(wchar_t character, char* buffer, unsigned size) const
{
    // Both characters go to put together, so a line end is never written by half.
    const ZrString text = character == L'\n' && writesCrLf ? ZrString(L"\r\n") : ZrString(1, character);
    const auto order = encoding == Utf16BigEndian ? zr::Utf16::HighFirst : zr::Utf16::LowFirst;
    return put(zr::toUtf16(text, order), buffer, size);
}

int QnCharFormatter::wcharToAnsiOrUtf8(wchar_t character, char* buffer, unsigned size) const
{
    if (character == L'\n' && writesCrLf)
        return put("\r\n", buffer, size);
    const auto unknown = writesEscapes ? zr::Unknown::Escape : zr::Unknown::QuestionMark;
    const ZrString text(1, character);
    return put(encoding == Utf8 ? zr::toUtf8(text) : zr::toCodePage(text, CodePageId::System, unknown),
               buffer, size);
}
