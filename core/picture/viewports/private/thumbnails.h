/*
 * Holds one small picture for each place in the view history, together with the view it belongs
 * to.
 */
#pragma once

#include <array>
#include <vector>

#include "imaging/ZrGiImageBGRA32.h"
#include "viewports/view_history.h"

struct ViewThumbnail {
    static constexpr int width = 160, height = 120;

    pview view;
    bool isGood = false;
    std::vector<ZrGiPixelBGRA32> pixels = std::vector<ZrGiPixelBGRA32>(std::size_t{width} * height);
    /* Has to stay below the pixels, whose buffer it is given: members are initialised in order of
       declaration. */
    ZrGiImageBGRA32 image{width, height, pixels.data()};
};

using ViewThumbnails = std::array<ViewThumbnail, ViewHistory::capacity>;
