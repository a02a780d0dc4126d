// The place in a view round which an area is looked for.
#pragma once

#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "boundaries/private/traced_loops.h"
#include "database/local_points.h"
#include "regeneration/index_region.h"
#include "viewports/view_scale.h"

class SearchedPlace
{
public:
    SearchedPlace(const ZrGePoint3d& localPoint, const TraceChoice& choice); // borrowed

    TracedArea trace();

private:
    static bool wantsIslands();
    static bool isRoundEye();
    static DisplayRect withAllDrawn(DisplayRect box);

    std::optional<double> height() const;
    DisplayRect shownColumn(std::pair<ZrGePoint2d, ZrGePoint2d> box) const;
    eregion columnOf(ZrGePoint2d min, ZrGePoint2d max) const;
    std::vector<double> otherHeights() const; // the lowest and the highest one, as far as they are looked at
    DisplayRect around(double share) const;   // of the view
    double farthest() const;                  // to the farthest corner of the drawing

    TracedArea traceByAndBy(double gap, Joined joins, const TracedArea& closed,
                            const zr::GivesUp& givesUp) const;
    TracedArea traceAtOnce(const zr::GivesUp& givesUp) const;
    TracedArea traceIn(const DisplayRect& searched, const zr::GivesUp& givesUp) const;

    const ZrGePoint3d m_point;
    const TraceChoice& m_choice;
    ZrGePoint2d m_shown;
    std::vector<double> m_heights;
};
