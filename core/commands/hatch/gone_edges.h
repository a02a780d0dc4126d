// Edges of a hatch that were erased or have moved, and the objects that lie there now: those they were joined
// to, the region that was made of them, or others that have always lain there, too.
#pragma once

#include <memory>
#include <vector>

#include "database/open_objects.h"
#include "database/ZrDbObject.h"
#include "geometry/box_tree.h"
#include "geometry/matrices.h"
#include "hatch/compared_areas.h"

class ZrDbEntity;
class ZrDbHatch;
class ZrDbHatchLoop;

class GoneEdges
{
public:
    GoneEdges(const ZrDbObjectIdArray& boundary, const ZrDbHatch& hatch); // leaves out what is there
    GoneEdges(const std::vector<const ZrDbEntity*>& edges, const ZrDbHatch& hatch);

    bool goOnIn(ZrDbObjectId id) const; // false: it only crosses them, or lies elsewhere

private:
    struct Edge {
        std::vector<ZrGePoint2d> places;
        zr::FlatBox box;
        double width;
    };

    explicit GoneEdges(const ZrDbHatch& hatch);
    void add(const ZrDbEntity& entity, const ZrDbHatch& hatch);
    std::vector<IndexedOutline> outlinesNear(ZrDbObjectId id, const std::vector<const Edge*>& edges) const;

    const ZrGeVector3d m_normal;
    const ZrGeMatrix3d m_toPlane;
    std::vector<Edge> m_edges;
};

// In its plane. None: it is endless.
std::vector<ZrGePoint2d> placesSeenOn(ZrDbObjectId id, const ZrGeVector3d& normal);

// An object that bounds a loop, as it is now.
class EdgeNow
{
public:
    EdgeNow(ZrDbObjectId id, const ZrGeVector3d& normal, double width);
    bool holds(ZrGePoint2d place) const;

private:
    const ZrDbObjectPointer<ZrDbEntity> m_entity;
    const ZrGeMatrix3d m_toPlane;
    const double m_width;
    std::vector<IndexedOutline> m_outlines;
    std::vector<std::unique_ptr<ZrGeCurve2d>> m_lines;
};

struct EdgesNow {
    ZrDbObjectIdArray elsewhere; // or erased
    bool leaveGap;               // these, or what was cut out of the others
    bool leaveCorner;            // that was rounded or bevelled
};
EdgesNow edgesNowOf(const ZrDbHatchLoop& loop, const ZrGeVector3d& normal);

// Of those that bound the loop: it couldn't follow when they went elsewhere, or got another shape. None: it
// lies on them.
ZrDbObjectIdArray edgesThatHaveLeft(const ZrDbHatchLoop& loop, const ZrGeVector3d& normal);
