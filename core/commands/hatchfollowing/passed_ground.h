// The rule that whatever follows is held against: a hatch changes only where its edges have passed. All else
// that was filled is filled still, and all else that was empty is empty. An edge that was taken away has
// passed nothing; furniture that has left gives free what it covered.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "database/ZrDbHatch.h"
#include "hatch/compared_areas.h"
#include "hatchfollowing/followed_areas.h"

class PassedGround
{
public:
    PassedGround(const ZrDbImpHatch::Part& before, const ChangedBoundary& changed, const ZrDbHatch& hatch);

    // In rows, as far apart as tells what a user sees. None, too, if nobody knows where the edges were.
    std::vector<ZrGePoint2d> placesLeft(const std::vector<ZrDbHatchLoop>& now) const;
    std::vector<ZrGePoint2d> placesGained(const std::vector<ZrDbHatchLoop>& now) const;

private:
    struct Passed { // where one of them surrounds a place, and the other one doesn't
        IndexedOutline before, now;
        ZrDbObjectId edge = {}; // that has gone this way, as long as it bounds the area
    };

    struct Things { // that were erased, or have moved as a whole
        std::vector<Outline> lines, openEdges;
    };

    struct End { // of an edge that has another length now
        ZrGePoint2d before, now;
        double width;
    };

    void addIslands() const;
    void addObject(ZrDbObjectId id, const BoundaryChange& change) const;
    void addWays(const std::vector<Outline>& before, const std::vector<Outline>& now, ZrDbObjectId id) const;
    void addEnds(const Outline& before, const Outline& now) const;
    static std::optional<ZrGePoint2d> cornerOf(const End& one, const End& other);
    void addCorners() const;
    bool wouldCoverAnything(const std::function<bool(ZrGePoint2d)>& isFilled) const;
    void eraseThoseShutOff(std::vector<ZrGePoint2d>& places, const Things& things,
                           const std::vector<ZrDbHatchLoop>& area, const FilledPlaces& filled,
                           std::size_t all) const;
    bool isPassed(ZrGePoint2d place, const std::vector<ZrDbHatchLoop>& now) const;
    std::vector<ZrGePoint2d> placesBetween(const std::vector<ZrDbHatchLoop>& some,
                                           const std::vector<ZrDbHatchLoop>& others,
                                           const std::vector<ZrDbHatchLoop>& now) const;

    const ZrDbHatch& m_hatch;
    const std::vector<ZrDbHatchLoop>& m_before;
    const ChangedBoundary& m_changed;
    const ZrDbHatch::HatchStyle m_style;
    const zr::PlaceInPlane m_plane;
    const double m_width;
    ZrGePoint2d m_middle;                 // of what was filled
    mutable std::vector<Passed> m_passed; // looked for when it is needed: few areas have changed so
    mutable std::vector<End> m_ends;
    mutable Things m_thingsBefore, m_thingsNow;
    mutable bool m_isKnown = true;
};
