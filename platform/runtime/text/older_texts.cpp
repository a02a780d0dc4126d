/*
 * Operations on wide texts: cutting a part out, filling a text from a resource or the environment,
 * and splitting one at separators. None of them shares state with another.
 */
#include "runtime/CStdStr.h"
#include "runtime/utf8.h"
#include "runtime/ZrStringArray.h"

#include <cstdlib>

// A negative start becomes 0 without shortening the count: Mid(-2, 3) of "abcdef" is "abc". A
// start past the end gives an empty text, where substr() would throw.
CStdStr<wchar_t> CStdStr<wchar_t>::Mid(int start, int count) const
{
    start = std::max(start, 0);
    return count < 1 || start >= static_cast<int>(size()) ? CStdStr() : CStdStr(substr(start, count));
}

// The old text is replaced even when nothing was found.
bool CStdStr<wchar_t>::Load(unsigned number, const ZrRxResourceInstance& module)
{
    ZrString text;
    const bool found = module.tryLoadString(number, text);
    *this = CStdStr(text);
    return found;
}

// A variable that isn't set leaves the old text alone, while one that is set but empty clears it
// and returns true.
bool CStdStr<wchar_t>::GetEnvironmentVariableW(const wchar_t* name)
{
    const char* value = std::getenv(zr::toUtf8(name).c_str());
    if (value)
        *this = CStdStr(zr::fromUtf8(value));
    return value != nullptr;
}

// Stops after mostPieces and drops the rest of the text; longer pieces are cut.
ZrStringArray QnLoadArrayFromDelimitedString(const wchar_t* text, int mostPieces, int longestPiece,
                                             const wchar_t* separators)
{
    ZrStringArray pieces;
    const ZrString whole(text);
    for (int position = 0; pieces.length() < mostPieces;) {
        const ZrString piece = whole.tokenize(separators, position);
        // tokenize() reports through a negative position that no piece is left.
        if (position < 0)
            break;
        pieces.append(piece.substr(0, static_cast<std::size_t>(longestPiece)));
    }
    return pieces;
}
