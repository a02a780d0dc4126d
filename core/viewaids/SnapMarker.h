// Shows where the pointer's point goes: a figure on the place that it snaps to, one for each kind of place.
#pragma once

#include "geometry/points.h"
#include "viewaids/OverlayPicture.h"

class SnapMarker
{
public:
    void show(int snapMode, const ZrGePoint3d& local);                // over the current viewport
    void showPath(const ZrGePoint3d& from, const ZrGePoint3d& local); // and on, as far as one sees
    void clear() { m_picture.reset(); }
    void refresh(); // after the view has changed

private:
    std::unique_ptr<OverlayPicture> m_picture;
    int m_mode = 0;
    ZrGePoint3d m_place;
};

SnapMarker* currentSnapMarker(); // null without a document
