// Edges of a hatch that were erased, and the objects that lie there now: those they were joined to, or the
// region that was made of them.
#pragma once

#include <vector>

#include "database/ZrDbObject.h"
#include "geometry/box_tree.h"
#include "geometry/matrices.h"

class ZrDbEntity;

class GoneEdges
{
public:
    GoneEdges(const ZrDbObjectIdArray& boundary, const ZrGeVector3d& normal); // leaves out what is there

    bool goOnIn(ZrDbObjectId id) const; // false: it only crosses them, or lies elsewhere

private:
    struct Edge {
        std::vector<ZrGePoint2d> places;
        zr::FlatBox box;
        double width;
    };

    void add(const ZrDbEntity& entity);

    const ZrGeVector3d m_normal;
    const ZrGeMatrix3d m_toPlane;
    std::vector<Edge> m_edges;
};
