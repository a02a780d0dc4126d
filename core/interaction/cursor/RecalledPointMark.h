// Marks the point that the arrow keys have brought back at a prompt: a ring with four ticks.
#pragma once

#include <memory>
#include <optional>

#include "geometry/points.h"

class OverlayPicture;

class RecalledPointMark
{
public:
    RecalledPointMark();
    ~RecalledPointMark();
    RecalledPointMark(const RecalledPointMark&) = delete;
    RecalledPointMark& operator=(const RecalledPointMark&) = delete;

    void show(const std::optional<ZrGePoint3d>& world); // in the current viewport; none: it goes
    void refresh();                                     // after the view has changed

private:
    std::optional<ZrGePoint3d> m_place;
    std::unique_ptr<OverlayPicture> m_overlay;
};

RecalledPointMark* recalledPointMark(); // null without a document
