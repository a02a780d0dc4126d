// How much room a line of outline letters takes. Everybody who measures or paints text asks here, so that
// text fits where it was put.
#pragma once

class ZrFontHandle;

namespace zr
{

// Text heights as drawings give them: height * second / first is the size of the em. Tracking widens
// the step from letter to letter.
struct TextSize {
    double height = 1, tracking = 1, first = 1, second = 1;

    double em() const { return height * second / first; }
};

// Corners in the text's own frame, which begins on its baseline: low start, low end, high end, high start,
// from descender to ascender. Widths, if wanted, are one a character, in ems, without tracking.
void textBox(const ZrFontHandle& font, const wchar_t* text, int count, const TextSize& size,
             double (&box)[4][3], float* widths = nullptr);

// The same tight round the ink, or also round blanks at both ends. Given widths replace those of the font.
void inkBox(const ZrFontHandle& font, const wchar_t* text, int count, const TextSize& size,
            bool ignoresBlanks, double (&box)[4][3], const float* widths = nullptr);

} // namespace zr
