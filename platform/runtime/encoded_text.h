// Texts of files in whichever encoding somebody has written them.
#pragma once

#include <string>
#include <string_view>

#include "runtime/ZrString.h"

namespace zr
{

enum class Utf16 { LowFirst, HighFirst };
ZrString fromUtf16(std::string_view bytes, Utf16 order); // without a mark before it
std::string toUtf16(const ZrString& text, Utf16 order);

// Some systems write "u" and the dots above it as two characters. Here letters are one each, so that names
// which look alike are the same.
ZrString composed(const ZrString& text);

// Of a text that isn't in UTF-8 and names no code page: the old one of the user's language if its letters
// make words there, or else the western one.
enum class TextsFrom { Windows, DosToo };
int codePageOfUser(std::string_view bytes, TextsFrom systems = TextsFrom::Windows,
                   const char* locale = nullptr); // null: the user's

// UTF-32, UTF-16 and UTF-8 by their marks; without one UTF-8 if it can be that, or else as above.
ZrString decodedText(std::string_view bytes);
bool hasEncodingMark(std::string_view bytes);
ZrString guessedEncoding(std::string_view bytes); // its name, to be told; empty: it is known, or western
// UTF-8 if the text names its encoding. Else it stays, as each line of old files may be in another one.
std::string withoutEncodingMark(std::string bytes);

// Low or high byte first.
enum class TextEncoding { Utf8, CodePage, Utf16Low, Utf16High, Utf32Low, Utf32High };

// Adds to a text that others have written, so that they can read all of it: in its encoding, and with its
// ends of lines.
class TextContinuation
{
public:
    TextContinuation() = default; // of nothing: UTF-8
    explicit TextContinuation(std::string_view written);

    bool fits(const ZrString& text) const; // the encoding has all of its letters
    std::string encoded(const ZrString& text) const;

private:
    TextEncoding m_encoding = TextEncoding::Utf8;
    int m_codePage = 0;
    bool m_hasReturns = false; // before each end of a line
};

} // namespace zr
