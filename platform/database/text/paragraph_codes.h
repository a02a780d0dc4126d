// What the contents of a paragraph text mean. Codes begin with a backslash, and what stands in braces has its
// codes for itself:
//   \P new paragraph     \N new column     \~ blank that joins     \\ \{ \} the signs themselves     \U+XXXX
//   a letter \L \l under, \O \o over, \K \k through the letters: on and off \H2; height, \H2x; times   \W
//   width factor   \T tracking   \Q lean   \A 0 bottom, 1 middle, 2 top \C1; colour by number   \c255; red +
//   256 green + 65536 blue   \fArial|b1|i0; typeface   \Ftxt,big; font file \S1/2; stacked: / with a line
//   between, # with a slanted one, ^ without \pi-3,l3,r0,t3,qc; the paragraph: indents, tabs and alignment,
//   lengths in heights of the text
// Other codes are shown as they stand.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "database/letter_look.h"
#include "runtime/forward.h"
#include "runtime/ZrString.h"

namespace zr
{

struct ParagraphPiece {
    enum Kind { Letters, Tab, Stack } kind;
    LetterLook look;
    std::wstring letters; // the upper ones of a stack
    std::wstring lower;
    wchar_t divider = 0; // of a stack

    bool operator==(const ParagraphPiece&) const = default;
};

struct Paragraph : ParagraphForm {
    std::vector<ParagraphPiece> pieces;
    LetterLook end;            // of letters that would follow
    bool beginsColumn = false; // where the text has some

    bool operator==(const Paragraph&) const = default;
};

std::vector<Paragraph> readParagraphs(const ZrString& contents, const LetterLook& first,
                                      ZrDbDatabase* drawing);
ZrString plainText(const std::vector<Paragraph>& paragraphs); // lines end with \n

// The code of one letter of a paragraph that begins here: its end. The same place: a letter begins here.
const wchar_t* behindCode(const wchar_t* at, const wchar_t* end);

// Behind the heights, widths, leans and font files (\H, \W, \Q and \F) that begin here. The same place: there
// are none.
const wchar_t* behindLooks(const wchar_t* at, const wchar_t* end);

// The letter that \U+XXXX stands for. 0: no such code begins here.
inline constexpr int unicodeLength = 7;
wchar_t unicodeLetter(const wchar_t* at, const wchar_t* end);

ZrString asContents(const ZrString& line); // that show the same as a single line of text

// The same contents in a text that is enlarged.
ZrString withHeights(const ZrString& contents, double enlargement);
ZrString withWidths(const ZrString& contents, double enlargement); // letters as high as they were, but wider
// Letters that lean by the usual angle, or one of their own, lean by another one.
ZrString withLeans(const ZrString& contents, double usual,
                   const std::function<double(double angle)>& leansBy);

// With other names for the font files that its codes name.
ZrString withFontFiles(const ZrString& contents, const std::function<ZrString(const ZrString& file)>& named);

} // namespace zr
