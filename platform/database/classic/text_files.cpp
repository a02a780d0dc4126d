// Characters and lines of files: UTF-8 outside, or Western letters of old editors; wide characters inside.
#include <algorithm>

#include "database/classic_files.h"
#include "runtime/code_pages.h"
#include "runtime/utf8.h"
#include "runtime/ZrString.h"

namespace
{

int byteAt(AFILE* file)
{
    // Unsigned, so that bytes from 0x80 on don't turn negative.
    unsigned char byte;
    return file->read(&byte, 1) == 1 ? byte : AEOF;
}

// Bytes that follow a first byte; 0 for one that stands alone or is none.
int followers(int first)
{
    // 0xC0 and 0xC1 could only begin overlong forms, so they have no followers either.
    return first >= 0xF0 && first < 0xF8 ? 3 : first >= 0xE0 ? 2 : first >= 0xC2 ? 1 : 0;
}

int westernLetter(int byte)
{
    const char one = static_cast<char>(byte);
    return zr::fromCodePage({&one, 1}, CodePageId::Western)[0];
}

} // namespace

int afgetc(AFILE* file)
{
    if (!file)
        return AEOF;
    const int first = byteAt(file);
    // The end of the file has to pass here as well, so AEOF must lie below 0x80.
    if (first < 0x80)
        return first;
    // For 0xF8 and above followers would answer 2, though no character begins with them.
    const int more = first < 0xF8 ? followers(first) : 0;
    if (more == 0)
        return westernLetter(first);
    const long long second = file->tell();
    // Leaves the first byte's share of the character: for 0xC3 0xA9 it is 0xC3 & 0x1F = 3, and 3
    // << 6 | 0x29 makes 0xE9.
    int character = first & (0x3F >> more);
    for (int i = 0; i < more; ++i) {
        const int next = byteAt(file);
        if (next == AEOF || (next & 0xC0) != 0x80) {
            file->seek(second); // it begins something else
            return westernLetter(first);
        }
        character = character << 6 | (next & 0x3F);
    }
    // Only the first three bytes of a file can be a byte order mark, which is skipped; later on
    // 0xFEFF is a character.
    const bool mark = character == 0xFEFF && file->tell() == 3;
    return mark ? afgetc(file) : character;
}

int aungetc(int character, AFILE* file)
{
    if (!file || character == AEOF)
        return AEOF;
    const auto wide = static_cast<wchar_t>(character);
    const auto length = static_cast<long long>(zr::toUtf8(std::wstring_view(&wide, 1)).size());
    return file->seek(std::max(0LL, file->tell() - length)) ? character : AEOF;
}

wchar_t* afgets(wchar_t* line, int size, AFILE* file)
{
    int length = 0;
    // One place is kept for the closing 0. A longer line goes on with the next call; a line feed
    // that was read stays in the line.
    while (length + 1 < size) {
        const int character = afgetc(file);
        if (character == AEOF)
            break;
        line[length++] = static_cast<wchar_t>(character);
        if (character == L'\n')
            break;
    }
    if (size > 0)
        line[length] = 0;
    return length ? line : nullptr;
}

int afputs(const wchar_t* text, AFILE* file)
{
    const std::string bytes = zr::toUtf8(text);
    return file && file->write(bytes.data(), bytes.size()) == bytes.size() ? 0 : AEOF;
}

int afprintv(AFILE* file, const wchar_t* format, FormatArguments arguments)
{
    const ZrString text = ZrString::formatV(format, arguments);
    // Counts wide characters, not the bytes that were written.
    return afputs(text, file) == 0 ? static_cast<int>(text.size()) : AEOF;
}
