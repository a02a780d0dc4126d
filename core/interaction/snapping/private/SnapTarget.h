// An object under the aperture as it lies in the world, also inside of blocks.
#pragma once

#include <memory>
#include <set>
#include <vector>

#include "database/open_objects.h"
#include "database/seen_limits.h"
#include "database/ZrDbEntity.h"
#include "geometry/matrices.h"

class Aperture;
class ZrGeCurve3d;

class SnapTarget
{
public:
    struct Edge {
        std::shared_ptr<const ZrGeCurve3d> curve; // in the world
        long long marker;
        bool isUpright;       // from the base of a thick object to its top
        bool hasWall = false; // it is the lower edge of one
    };

    bool isPulled = false; // by a grip: it, or the block around it

    SnapTarget(ZrDbObjectPointer<ZrDbEntity> entity, const ZrGeMatrix3d& toWorld, bool isNested,
               std::vector<SeenLimit> limits = {}); // of clipped references around it

    ZrDbObjectId id() const { return m_entity->objectId(); }
    const ZrDbEntity& entity() const { return *m_entity; }
    bool isNested() const { return m_isNested; }
    const ZrGeMatrix3d& toWorld() const { return m_toWorld; } // out of the blocks around it
    bool isSeenAt(const ZrGePoint3d& place) const { return isSeenWithin(m_limits, place); }

    // Those that are drawn with the marker and reach the aperture.
    void addEdges(long long marker, const Aperture& aperture);
    const std::vector<Edge>& edges() const { return m_edges; }
    // That are seen in the aperture, but not where the pointer is: a face begins there that hides them.
    const std::vector<Edge>& edgesBeside() const { return m_edgesBeside; }
    const ZrGeVector3d& rise() const { return m_rise; } // of a thick object, to its top
    // Its edges say nothing about its places: a hatch has them on its lines, an overrule where it likes.
    bool answersItself() const { return m_answersItself; }
    bool hasOwnPlaces() const { return m_answersItself || m_isOfModule; }

    // What isn't on an edge; `asked` as entities are asked. `last`: for those that depend on another place.
    ZrArray<ZrGePoint3d> points(int asked, const ZrGePoint3d& pick) const
    {
        return points(asked, pick, pick);
    }
    ZrArray<ZrGePoint3d> points(int asked, const ZrGePoint3d& pick, const ZrGePoint3d& last) const;
    // What is on its lines, where it answers itself: of a dimension or note only on those under the aperture.
    ZrArray<ZrGePoint3d> pointsOnLines(int asked, const ZrGePoint3d& pick, const ZrGePoint3d& last,
                                       const Aperture& aperture) const;
    ZrArray<ZrGePoint3d> customPoints(const ZrDbCustomOsnapMode& mode, const ZrGePoint3d& pick,
                                      const ZrGePoint3d& last) const;

private:
    bool findWayBack(ZrGeMatrix3d& toOwn) const;
    void addRaised(const ZrGeCurve3d& curve, long long marker);

    ZrDbObjectPointer<ZrDbEntity> m_entity;
    ZrGeMatrix3d m_toWorld;
    bool m_isNested, m_isOfModule, m_answersItself;
    std::vector<SeenLimit> m_limits;
    ZrGeVector3d m_rise;
    std::vector<Edge> m_edges, m_edgesBeside;
    std::set<long long> m_markers; // with which these are drawn, where each has its own
    bool m_wasMet = false;
};
