#pragma once

#include "runtime/ZrString.h"

namespace zr
{

// What a picture's file says of itself, without its pixels.
struct PictureHead {
    double width = 0, height = 0; // in pixels. 0: it is of no kind that can be shown
    double dotsInInch = 0;        // in a row, as it lay on paper. 0: it doesn't say
    double rowHeight = 1;         // in widths of a dot: faxes have fewer rows than dots in an inch
    int sheets = 1;               // of which the first is shown
    int turn = 1;                 // see turnOfPhoto
};
PictureHead readPictureHead(const ZrString& path);

} // namespace zr
