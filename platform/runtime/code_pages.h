// Text in the encodings of old files. A code page has a number of this program's, as drawings store it; 0 is
// the system's own, which is UTF-8.
#pragma once

#include "runtime/ZrString.h"

#include <string>
#include <string_view>

namespace CodePageId
{
inline constexpr int System = 0;
inline constexpr int Ascii = 1;
inline constexpr int Dos = 12; // western, too
inline constexpr int Western = 30;
} // namespace CodePageId

namespace CodePageIdUtilities
{
const wchar_t* codePageNameFromId(int id);                // "ANSI_1252"; empty when unknown
bool getCodePageIdFromName(const wchar_t* name, int& id); // false: unknown, id stays
} // namespace CodePageIdUtilities

// Languages and locales are the 16-bit numbers of Windows (1033: English), character sets those of its fonts.
class ZrCodePage
{
public:
    static int CodePageIdToCharSet(int id);
    static int CharSetToLocale(int charSet);
    static int CharSetToLanguage(int charSet);
    static int LanguageToCharSet(int language);
    static int LanguageToCodePageId(int language);
    static bool LanguageFromUnicode(wchar_t character, int language); // whether the language writes it
};

namespace zr
{

// "\U+00D8" for files whose code page lacks the letter. It has room for four digits: those beyond take two.
ZrString escapedLetter(wchar_t letter);

bool knowsCodePage(int id);
// What the code page cannot write becomes "?", or its escape "\U+0394" when asked for.
enum class Unknown { QuestionMark, Escape };
std::string toCodePage(const ZrString& text, int id, Unknown unknown = Unknown::QuestionMark);
bool fitsCodePage(const ZrString& text, int id);
ZrString fromCodePage(std::string_view bytes, int id);

} // namespace zr

bool IsUtf8Buffer(const char* bytes, int count);
// The same with buffers: escapes are read and written. They answer the number of characters or bytes; without
// a buffer, those needed.
int MultiByteCIFToWideChar(int codePageId, unsigned flags, const char* bytes, int count, wchar_t* out,
                           int size);
int WideCharToMultiByteCIF(int codePageId, unsigned flags, const wchar_t* text, int count, char* out,
                           int size);
// The bytes of one character; false when they are none.
bool convertMBStringToOneWideChar(int codePageId, const char* bytes, int count, wchar_t& character);
// A drawing from the time of English-only systems, read on one with a code page of today.
bool IsNewSysCodePageAndUSEnglishDwg(int fileCodePage, int systemCodePage);
