// Brings what a transient draws into the open segment of the display.
#pragma once

#include <vector>

#include "base/forward.h"
#include "graphics/words.h"

class ZrGiDrawable;

// Where one is seen.
struct TransientPlaces {
    std::vector<ZrViewport*> viewports;
    ZrViewport* sheet = nullptr; // below the windows on it
    bool isWholeWindow = false;

    bool isEmpty() const { return viewports.empty() && !sheet && !isWholeWindow; }
};

void drawTransient(ZrGiDrawable& drawable, DrawingMode mode, const TransientPlaces& places);
