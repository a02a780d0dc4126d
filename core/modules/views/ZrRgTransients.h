// Aids over the current viewport, for programs that work on the display itself.
#pragma once

#include "base/forward.h"

class ZrRgTransients
{
public:
    static ZrRgTransients* instance(const ZrRgDisplay* display); // null: another one is in front

    void showBlip(int x, int y); // at a pixel, y up; BLIPMODE allows it
    void showGrid() { setGrid(true); }
    void hideGrid() { setGrid(false); }
    void showUcsIcon() { setUcsIcon(true); }
    void hideUcsIcon() { setUcsIcon(false); }

private:
    void setGrid(bool on);
    void setUcsIcon(bool on);
};
