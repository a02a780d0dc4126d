// Characters as old files write them: "\U+00E9" is one character, "\M+1 82A0" one of a multibyte code page
// (without the blank).
#pragma once

#include "runtime/ZrString.h"

class QnCharFormatter
{
public:
    // Decodes escapes; the number of characters, with the zero at the end when that fits. Without `out`: size
    // 0 counts, a negative one works in place.
    static int wcharFromCIFMIF(const wchar_t* in, wchar_t* out, int size);
    static ZrString fromCIFMIF(const ZrString& text);
    static bool parseCIF(const wchar_t* at, wchar_t& character); // 7 characters
    static bool parseCIF(const char* at, wchar_t& character);
    static bool parseMIF(const wchar_t* at, wchar_t& character); // 8 characters
    static bool isCIFString(const char* at);
    static ZrString wcharNonNativeToCIF(const ZrString& text, int codePageId = 0); // 0: the system's
    static bool isNativeToCodePageId(wchar_t character, int codePageId);

    enum Encoding : int { SystemCodePage = 1, Utf8 = 2, Utf16 = 3, Utf16BigEndian = 4 };

    // One character in this formatter's encoding; the number of bytes, at most 8, 0 when they don't fit.
    int wcharToBytes(wchar_t character, char* buffer, unsigned size) const;
    int wcharToUtf16(wchar_t character, char* buffer, unsigned size) const;
    int wcharToAnsiOrUtf8(wchar_t character, char* buffer, unsigned size) const;

    int encoding = SystemCodePage;
    bool writesEscapes = false; // for what the code page lacks
    bool writesCrLf = false;    // a line end as two characters
};
