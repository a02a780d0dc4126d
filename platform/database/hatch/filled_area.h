// How large the area is that an odd number of loops surrounds, and how long its edge, exactly also where they
// cross, touch or lie on each other: their edges are parted there, and each part counts by the side on which
// it is filled.
#pragma once

#include <optional>

#include "database/ZrDbImpHatch.h"
#include "geometry/box_tree.h"
#include "geometry/curve_net.h"

class FilledArea
{
public:
    explicit FilledArea(std::vector<ZrDbImpHatch::Shown> loops); // borrowed
    FilledArea(const FilledArea&) = delete;
    FilledArea& operator=(const FilledArea&) = delete;

    bool isSurelyAny() const; // sooner than all others; false: perhaps
    bool findMeetings();      // before what follows. False: there are none, and the loops' own areas tell all
    ZrDbImpHatch::Size size() const;
    bool isAny() const; // without working out how much

private:
    struct Place {
        std::size_t loop, number; // of an edge
    };
    struct Gap { // between two curves of a loop, as small as it is
        ZrGePoint2d from, to;
        bool cuts;
    };
    void bringToOrigin();
    bool followEachOther(Place a, Place b) const;
    std::vector<ZrGeInterval>
    partsOf(const zr::NetCurve& edge) const; // between the places where others meet it
    double seenFromOrigin(const ZrGeCurve2d& curve, double from, double to) const;
    double filledSide(const ZrGeCurve2d& curve, double place) const;
    std::vector<std::size_t> edgesAlong(ZrGePoint2d from, ZrGeVector2d way, double near) const;

    std::vector<ZrDbImpHatch::Shown> m_loops;
    std::vector<ZrDbHatchLoop> m_brought; // to the origin
    std::vector<zr::NetCurve> m_edges;    // their tags are places of the list
    std::optional<zr::BoxTree> m_boxes;   // of these edges
    std::vector<Place> m_places;
    std::vector<Gap> m_gaps;
    ZrGePoint2d m_origin;
    double m_size = 0, m_allowed = 0; // of all loops; how far off counts as on an edge
};
