// What a user has set in one viewport. System variables, table records and undo name a setting by its
// member pointer and the viewport's window number, never by an address.
#pragma once

#include "viewports/view_history.h"

struct ViewportSettings {
    pview view;
    double aspectRatio = 1; // width over height of the window
    ZrGePoint2d lowerLeft;  // of the part that it takes of the drawing area, in shares of the whole
    ZrGePoint2d upperRight{1, 1};

    short snapOn = 0;        // SNAPMODE
    short isometricSnap = 0; // SNAPSTYL
    short snapIsoPair = 0;
    double snapAngle = 0; // radians
    ZrGePoint2d snapBase;
    ZrGeVector2d snapUnit{0.5, 0.5}; // in isometric snap y holds half of what the user sees

    short gridOn = 0;      // GRIDMODE
    short gridDisplay = 3; // bits of GRIDDISPLAY
    short gridMajor = 5;
    ZrGeVector2d gridUnit{0.5, 0.5};

    short ucsIcon = 3; // bits: on, at the origin
    short ucsPerViewport = 1;
    short orbitronDisplay = 1;
    short circleZoomPercent = 1000;
    unsigned paletteHandle = 0; // PHANDLE

    unsigned borderColour = 0xFFFFFF; // 0x00RRGGBB, of a view in space
    bool showsBorder = true;

    short shadePlot = 0; // of ZrDbViewport::ShadePlotType
    ZrDbObjectId shadePlotId;

    short defaultLightingOn = 1;
    short defaultLightingType = 1;
    double brightness = 0;
    double contrast = 0;
    unsigned ambientColour = 0x333333; // 0x00RRGGBB
    ZrDbObjectId sun;
    ZrDbObjectId otherBackground; // what a sky took the place of, or the sky that made room for it again

    ViewHistory history;

    ZrGePoint2d virtualScreenMin; // VSMIN and VSMAX, display coordinates
    ZrGePoint2d virtualScreenMax;
};

void resetDraftingAids(ViewportSettings& settings); // grid and snap off, and as new drawings have them
