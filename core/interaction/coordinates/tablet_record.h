// How the tablet is set up: its menu areas and the part that stands for the screen.
#pragma once

#include "database/ZrDbUcsPlane.h"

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

extern TabletRecord edcfgrec;
extern int spawi; // width and height of the part that stands for the screen
extern int spahi;
void tabload(); // computes them, after the record has changed

// From tablet to drawing, one a document.
struct TabletCalibration {
    static constexpr double notEstablished = 1.23e50;

    double toPlane[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}; // from (x, y, 1) on the tablet
    ZrGeVector3d normal{0, 0, 1};                             // of that plane
    double working[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}; // to the user's system
    double elevation = notEstablished;                        // for which `working` holds
    ZrDbUcsPlane ucs;                                         // and in which
    bool isCalibrated = false;
    bool works = false; // in the user's system
    bool isOfSheet = false;
    bool isProjective = false;
    bool isOn = false; // TABMODE
};

namespace TabletStatus
{
inline constexpr int Done = 0;
inline constexpr int NoTablet = 68;
inline constexpr int NotCalibrated = 69;
} // namespace TabletStatus

// The calibration as an application gives it, or takes it when it isn't set: a matrix of 3 x 3, and the
// normal of its plane. Answers a TabletStatus.
int gtabcal(int set, double (*matrix)[3], double* normal);
void estttl(); // makes it hold in the user's system; TABMODE goes off where it can't
