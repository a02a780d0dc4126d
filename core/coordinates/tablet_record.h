// How the tablet is set up: its menu areas and the part that stands for the screen.
#pragma once

struct TabletMenuArea {
    int left = 0;
    int bottom = 0;
    int right = 0;
    int top = 0;
    int originX = 0;
    int originY = 0;
    int height = 0;
    int width = 0;
    double cosine = 1; // of the bottom edge
    double sine = 0;
    int rowHeight = 0;
    int columnWidth = 0;
};

struct TabletRecord {
    short areaCount = 0;
    TabletMenuArea areas[4];
};

extern TabletRecord edcfgrec;
extern int spawi; // width and height of the part that stands for the screen
extern int spahi;

// From tablet to drawing, one a document.
struct TabletCalibration {
    double working[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    bool projective = false;
    double elevation = 0; // of the UCS for which `working` holds
};
