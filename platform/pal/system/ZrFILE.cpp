/*
 * Reads and writes text files through a C stream, converting between wide characters and the bytes
 * of the encoding that the formatter is set to. The stream is owned here: opening closes the
 * previous one first. Lines are gathered as raw bytes and decoded only when whole, since the
 * encoding decides where a line ends.
 */
#include "pal/ZrFILE.h"

#include "runtime/code_pages.h"
#include "runtime/encoded_text.h"
#include "runtime/utf8.h"

#include <utility>

bool ZrFILE::fopen(const wchar_t* name, const char* mode)
{
    fclose();
    m_file = std::fopen(zr::toUtf8(name).c_str(), mode);
    return m_file;
}

bool ZrFILE::fclose()
{
    // The member is emptied first, so a second call finds nothing to close and returns true.
    std::FILE* file = std::exchange(m_file, nullptr);
    return !file || std::fclose(file) == 0;
}

bool ZrFILE::fputws(const wchar_t* text)
{
    constexpr unsigned LongestCharacter = 8;
    char bytes[LongestCharacter];
    for (; m_file && *text; ++text) {
        const int count = formatter.wcharToBytes(*text, bytes, LongestCharacter);
        if (std::fwrite(bytes, 1, static_cast<std::size_t>(count), m_file) != static_cast<std::size_t>(count))
            return false;
    }
    return m_file;
}

// Up to the line feed, which has two bytes in UTF-16.
bool ZrFILE::readLine(std::string& bytes)
{
    const bool isWide =
        formatter.encoding == QnCharFormatter::Utf16 || formatter.encoding == QnCharFormatter::Utf16BigEndian;
    const bool lowFirst = formatter.encoding == QnCharFormatter::Utf16;
    for (int first = std::getc(m_file); first != EOF; first = std::getc(m_file)) {
        // With the low byte first, 0A 00 is the unit 0x000A and ends the line, while 0A 01 is
        // 0x010A, an ordinary letter.
        const int second = isWide ? std::getc(m_file) : 0;
        const int unit = !isWide ? first : lowFirst ? first | second << 8 : first << 8 | second;
        if (unit == '\n')
            return true;
        bytes += static_cast<char>(first);
        if (isWide)
            bytes += static_cast<char>(second);
    }
    // A last line without a line feed still counts.
    return !bytes.empty();
}

bool ZrFILE::fgetws(ZrString& line)
{
    std::string bytes;
    if (!m_file || !readLine(bytes))
        return false;
    switch (formatter.encoding) {
    case QnCharFormatter::Utf16: line = zr::fromUtf16(bytes, zr::Utf16::LowFirst); break;
    case QnCharFormatter::Utf16BigEndian: line = zr::fromUtf16(bytes, zr::Utf16::HighFirst); break;
    default: line = zr::decodedText(bytes); // old files don't say what they are in
    }
    if (line.back() == L'\r')
        line.erase(line.size() - 1);
    return true;
}
