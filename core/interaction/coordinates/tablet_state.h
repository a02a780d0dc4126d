// The tablet that is in use, and how it leads to the drawing.
#pragma once

#include "database/ZrDbUcsPlane.h"
#include "settings/tablet_record.h"

extern int spawi; // width and height of the part that stands for the screen
extern int spahi;
void tabload(); // computes them, after the record has changed

// For hosts that have a tablet, or pretend to: from then on there is one.
void pickOnTablet(int x, int y);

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
