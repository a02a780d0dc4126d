// How letters of a paragraph text look, and where they stand.
#pragma once

#include "geometry/points.h"
#include "gi/colour.h"

struct ZrFontDescription;

namespace zr
{
struct LetterLook {
    const ZrFontDescription* fonts = nullptr;
    double height = 1, widthFactor = 1, obliquing = 0, tracking = 1;
    ZrCmEntityColor color{ZrCm::kNone}; // none: that of the text
    int alignment = 0;                  // among higher letters of its line
    bool isUnderlined = false, isOverlined = false, isStruckThrough = false;

    bool operator==(const LetterLook&) const = default;
};

struct LetterPlace {   // of a letter, a tab, a fraction or the end of a paragraph
    ZrGePoint2d start; // on the baseline
    double width;
    std::size_t line;
    LetterLook look;
};
} // namespace zr
