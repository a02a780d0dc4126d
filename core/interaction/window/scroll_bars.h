// Where the view lies in the drawing, and what scroll bars do with it.
#pragma once

#include <array>
#include <optional>

#include "base/forward.h"

struct ScrollBar { // in steps; each is a pixel, or more where the drawing is very large
    int last = 0;  // position
    int position = 0;
    int page = 0; // what is seen
    double pixelsPerStep = 1;

    bool operator==(const ScrollBar&) const = default;
};
struct ScrollBars {
    ScrollBar across, down;

    bool operator==(const ScrollBars&) const = default;
};

bool hasScrollbars(const ZrApViewImp& view);
std::optional<ScrollBars> scrollBars(); // of the current viewport; nothing: there shall be none
// By steps, from where it is. What follows within a second counts as one.
void scrollView(ZrApViewImp& view, int right, int down);
