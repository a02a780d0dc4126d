// Shows where the pointer's point goes: a figure on the place that it snaps to, one for each kind of place,
// the ways that it keeps to, crosses where these begin, and centres that it may snap to.
#pragma once

#include "geometry/points.h"
#include "snapping/TrackingPoints.h"
#include "viewaids/OverlayPicture.h"

struct SnapPicture {     // in world coordinates
    int snapMode = 0;    // 0: no figure
    bool isOpen = false; // the place isn't final
    ZrGePoint3d place;
    std::vector<TrackingPoints::Way> ways; // that lead to the place
    std::vector<ZrGePoint3d> crosses, centres;
};

class SnapMarker
{
public:
    void show(SnapPicture picture); // over the current viewport
    void clear() { m_overlay.reset(); }
    void refresh(); // after the view has changed

private:
    SnapPicture m_picture;
    std::unique_ptr<OverlayPicture> m_overlay;
};

SnapMarker* currentSnapMarker(); // null without a document
