// Shows where the pointer's point goes: a figure on the place that it snaps to, one for each kind of place,
// the lines that it keeps to, and crosses where these begin.
#pragma once

#include "geometry/points.h"
#include "viewaids/OverlayPicture.h"

struct SnapPicture {
    struct Path {
        ZrGePoint3d from, to; // it goes on, as far as one sees
    };
    int snapMode = 0; // 0: no figure
    ZrGePoint3d place;
    std::vector<Path> paths;
    std::vector<ZrGePoint3d> crosses; // all are local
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
