// What cuts curves, or stops them when they grow: objects that the user has chosen, or all that there are.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "database/ZrDbCurve.h"
#include "geometry/box_tree.h"
#include "geometry/plane.h"
#include "selected/SSet.h"

class TrimEdges
{
public:
    // Quick: as TRIMEXTENDMODE 1 wants it.
    void countAsUserWants(bool isQuick);

    void takeAll() { choose({}); }
    void choose(std::optional<SSet> objects);
    bool areAll() const { return !m_chosen; }
    const SSet* chosen() const { return m_chosen ? &*m_chosen : nullptr; }
    // The object was changed, and pieces of it are objects of their own now: of an edge they are edges, too.
    void follow(ZrDbObjectId changed, bool hasGrown, const ZrDbObjectIdArray& pieces);
    void lookAgain() { m_places.reset(); } // all may have changed

    struct Cuts {
        std::vector<double> params; // at which they meet the curve, ascending
        bool isByItself = false;    // also where it crosses itself
    };
    Cuts cutsOf(const ZrDbCurve& curve, ZrDbObjectId id) const;
    // Where it would meet them if it went on at one end. Far ones may lack.
    ZrArray<ZrGePoint3d> beyond(const ZrDbCurve& curve, ZrDbObjectId id, bool atStart) const;

    using Shapes = std::vector<std::unique_ptr<ZrGeCurve3d>>;
    struct EdgeShapes {
        ZrDbObjectId id;
        Shapes shapes;
    };
    std::vector<EdgeShapes> shapesIn(const ZrDbEntity& area, ZrDbObjectId id) const; // those in and across it

    ZrDbObjectId multilineAt(const ZrGePoint3d& place,
                             ZrDbObjectId besides) const; // one of whose lines runs there

    // In the plane where crossings count.
    bool isSeenFromEdge(const ZrDbCurve& curve) const;

private:
    ZrArray<ZrGePoint3d> crossings(Shapes own, ZrDbObjectId id, bool withItself) const;
    ZrArray<ZrGePoint3d> nearCrossings(const ZrGeRay3d& ray, ZrDbObjectId id) const;
    bool lieAlongCurve() const;
    SSet candidates(const Shapes& own) const;
    SSet chosenNear(const Shapes& own) const;
    Shapes edgesOf(const ZrDbEntity& entity) const;
    zr::FlatBox boxOf(ZrDbObjectId edge) const;

    class Places;

    std::optional<SSet> m_chosen;
    mutable std::shared_ptr<Places> m_places; // of the chosen ones, once somebody asks
    std::optional<ZrGePlane> m_plane;         // on which they only have to seem to meet
    bool m_areProlonged = false;              // edges count as if they went on
    bool m_hatchesCut = true;
};
