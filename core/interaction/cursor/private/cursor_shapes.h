// What the cursor looks like, as lines and areas over one viewport.
#pragma once

#include <optional>

#include "cursor/ZrCursor.h"

struct CursorLook {
    int type = CursorType::Idle;
    ZrGePoint2d pointer;                 // display coordinates
    std::optional<ZrGePoint3d> bandEnd;  // local; null: the pointer
    double startWidth = 0, endWidth = 0; // of the rubber band, drawing units
    bool hasAperture = false;
};

std::vector<OverlayPicture::Area> cursorAreas(const ZrViewport& viewport, const CursorLook& look);
// Names of the axes at the ends of the crosshair's arms, as far as they fit into the viewport.
std::vector<OverlayPicture::Label> cursorLabels(const ZrViewport& viewport, const CursorLook& look);
