// The place in a view round which an area is looked for.
#pragma once

#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "boundaries/private/traced_loops.h"
#include "database/local_points.h"
#include "database/stub.h"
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
    TracedArea traceAtOnce(const zr::GivesUp& givesUp);
    TracedArea traceIn(const DisplayRect& searched, const zr::GivesUp& givesUp);
    ZrDbObjectIdArray textsIn(const DisplayRect& box) const; // and what may have some

    const ZrGePoint3d m_point;
    const TraceChoice& m_choice;
    ZrGePoint2d m_shown;
    std::vector<double> m_heights;

    // Of the last search in the index. Places stand side by side, as each is looked at many times, and the
    // records lie all over the memory.
    struct Nearby {
        DisplayRect searched;
        std::vector<ZrDbStub*> objects;
        std::vector<iestruc> places;
    };
    std::optional<Nearby> m_nearby;
};
