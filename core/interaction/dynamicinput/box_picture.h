// The boxes at the pointer as one picture: a row, and under it the options of a prompt.
#pragma once

#include <vector>

#include "graphics/window.h"
#include "imaging/image.h"
#include "runtime/ZrString.h"

class ZrViewport;

struct InputBox {
    enum Look { Plain, Warning, Focused, Typing, Refused };
    ZrString text;
    Look look = Plain;
    bool isLocked = false;
    bool hasOptions = false; // more of them than the row shows
    int leastWidth = 0;      // pixels
    int axis = -1;           // 0 to 2: of a coordinate, which may have a colour of its own
};

struct BoxPicture {
    Imvel::Image image;
    std::vector<PixelRect> row, column; // where each box stands, from the upper left corner
};

// In the colours of tips over such a viewport.
BoxPicture paintBoxes(const ZrViewport& viewport, const std::vector<InputBox>& row,
                      const std::vector<InputBox>& column);
Imvel::Image paintTip(const ZrViewport& viewport, const std::vector<ZrString>& lines); // in one box
