// A solid hides its own lines where no face beside them looks at the viewer. That is sure however thin its
// walls are; depths are less so, as round faces are cut into facets that lie a little off them.
#pragma once

#include <vector>

#include "geometry/boxes.h"
#include "modeler/shape.h"

namespace zr
{
class FacetNormals;

// While it lives, lines that are drawn lie on these faces. Of the main thread.
class LineOfSolid
{
public:
    LineOfSolid(const Shape& solid, std::vector<int> faces, FacetNormals& ofSplines);
    ~LineOfSolid();
    LineOfSolid(const LineOfSolid&) = delete;
    LineOfSolid& operator=(const LineOfSolid&) = delete;

    static const LineOfSolid* drawn(); // null: another line

    // In coordinates of the solid.
    ZrGeBoundBlock3d room() const { return m_solid.box().box(); }
    bool isTurnedAway(const ZrGePoint3d& place, const ZrGeVector3d& towardsViewer) const;

private:
    const Shape& m_solid;
    const std::vector<int> m_faces;
    FacetNormals& m_ofSplines;
    const LineOfSolid* const m_outer;
};

std::vector<std::vector<int>> facesBesideEdges(const Shape& shape);
} // namespace zr
