// What cuts curves, or stops them when they grow: objects that the user has chosen, or all that there are.
#pragma once

#include <optional>
#include <vector>

#include "database/ZrDbCurve.h"
#include "geometry/plane.h"
#include "selection/SSet.h"

class TrimEdges
{
public:
    // Quick: as TRIMEXTENDMODE 1 wants it.
    void countAsUserWants(bool isQuick);

    void takeAll() { m_chosen.reset(); }
    void choose(const SSet& objects) { m_chosen = objects; }
    bool areAll() const { return !m_chosen; }
    const SSet* chosen() const { return m_chosen ? &*m_chosen : nullptr; }
    void addPieces(ZrDbObjectId of, const ZrDbObjectIdArray& pieces); // of an edge that was cut itself

    // Parameters at which they meet the curve, ascending.
    std::vector<double> cutsOf(const ZrDbCurve& curve, ZrDbObjectId id) const;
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
    Shapes edgesOf(const ZrDbEntity& entity) const;

    std::optional<SSet> m_chosen;
    std::optional<ZrGePlane> m_plane; // on which they only have to seem to meet
    bool m_areProlonged = false;      // edges count as if they went on
    bool m_hatchesCut = true;
};
