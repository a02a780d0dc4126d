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
    double cosine = 0; // of the bottom edge
    double sine = 0;
    int rowHeight = 0;
    int columnWidth = 0;
};

struct TabletRecord {
    short isPossible = 0;  // there is a tablet to set up
    int floatingWidth = 0; // of a part that stands for the screen only while the user wants it; 0: none
    int floatingHeight = 0;
    int screenLeft = 0; // the part that always stands for it
    int screenBottom = 0;
    int screenRight = 20480;
    int screenTop = 20480;
    short floatingToggle = -1; // the button that switches between them
    short areaCount = 0;
    TabletMenuArea areas[4];
    short dragIntervals[2] = {5000, 10}; // vectors of a dragged picture between looks at the pointer
};
extern TabletRecord edcfgrec; // the one that is in use
