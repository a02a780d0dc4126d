// How letters and paragraphs of a text look, and where letters stand.
#pragma once

#include <cmath>
#include <vector>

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

struct TabStop {
    enum Letters { Begin, Centre, End }; // there, those behind the tab
    double place = 0;
    Letters letters = Begin;

    bool operator==(const TabStop&) const = default;
};

struct ParagraphForm {
    enum Alignment { ByAttachment, Left, Right, Centre, Justified, Distributed } alignment = ByAttachment;
    // In heights of the text. The first line begins at the sum of the first two.
    double leftIndent = 0, firstIndent = 0, rightIndent = 0;
    std::vector<TabStop> tabs;
    double spacing = 0; // from line to line, times the usual; 0: that of the text

    static constexpr double tabStep = 4; // of usual ones, behind the last of its own
    static double usualTabBehind(double place) { return (std::floor(place / tabStep) + 1) * tabStep; }

    bool operator==(const ParagraphForm&) const = default;
};

// Those that stay where they were keep their letters.
std::vector<TabStop> tabsAt(std::vector<double> places, const std::vector<TabStop>& before);

struct LetterPlace {   // of a letter, a tab, a fraction or the end of a paragraph
    ZrGePoint2d start; // on the baseline
    double width;
    std::size_t line;
    LetterLook look;
    double high = look.height; // above the baseline; a fraction is higher than its letters
};
} // namespace zr
