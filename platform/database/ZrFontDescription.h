// The fonts that a text style means, found and read. It lives as long as the program.
#pragma once

#include "runtime/ZrString.h"

class ZrFontHandle;

namespace zr
{
class StrokeFont;
}

struct ZrFontDescription {
    static constexpr int Vertical = 2;      // letters stand below one another
    static constexpr int CanBeVertical = 4; // the font has what that needs

    ZrFontHandle* font = nullptr;            // letters that are outlines; null: strokes
    const zr::StrokeFont* strokes = nullptr; // never null without outlines
    const zr::StrokeFont* bigFont = nullptr;
    ZrString name; // typeface or file
    int flags = 0;
    bool isSubstitute =
        false;              // the style names another one, which is missing, and has no twin of equal widths
    bool isStandIn = false; // then: by the user's choice (FONTALT), as nothing of that name is there
    // Height of the text times second by first is the size of the em.
    double firstMetric = 1, secondMetric = 1;
    double belowBaseline = 0; // how far letters hang down, and the step to the next line: parts of the height
    double lineSpacing = 5.0 / 3;
};
