// Shapes on the screen that picks are tested against, in pixels.
#pragma once

struct lstdsc;

struct apbox {
    int xmin = 0;
    int ymin = 0;
    int xmax = 0;
    int ymax = 0;
};

struct svector {
    int x1 = 0;
    int y1 = 0;
    int x2 = 0;
    int y2 = 0;
};

// A pick's box, a window, a polygon, or one segment of a fence. A box whose minimum lies beyond its maximum
// is empty.
struct selstruc {
    apbox box;               // the aperture; the box around a polygon
    svector edge;            // of a fence, or the edge of a polygon that is being tested
    lstdsc* edges = nullptr; // of a polygon, as svector
    double lengthBefore = 0; // of the fence's segments before this one, |dx| + |dy|
};
