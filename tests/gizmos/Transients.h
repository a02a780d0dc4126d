// Squares and strokes over a drawing, and what one sees of them.
#pragma once

#include "support/Drafting.h"

#include "transients/transient_calls.h"
#include "transients/transient_kinds.h"

struct Transients : Drafting {
    static constexpr ZrCmEntityColor red{255, 0, 0}, green{0, 255, 0}, blue{0, 0, 255};

    void SetUp() override
    {
        Drafting::SetUp();
        set(L"CURSORTYPE", 1); // no crosshair
    }

    // Of 20 pixels, from the lower left corner of the viewport.
    static std::unique_ptr<ZrDcPolygonTransient> square(double x, double y, ZrCmEntityColor colour)
    {
        return std::make_unique<ZrDcPolygonTransient>(
            TransientPoints{{x, y, 0}, {x + 20, y, 0}, {x + 20, y + 20, 0}, {x, y + 20, 0}}, colour);
    }

    unsigned colourAt(int x, int y) { return shownPixel(x, y); }
};
