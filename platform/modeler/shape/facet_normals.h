// Outward normals of faces such as splines, whose formula would have to be searched for them, and how far
// they reach: both are told by the facets.
#pragma once

#include <limits>
#include <map>
#include <memory>
#include <optional>

#include "geometry/box_tree.h"
#include "modeler/shape_kernel.h"

namespace zr
{
class FacetNormals
{
public:
    struct Foot {
        double distance = std::numeric_limits<double>::infinity(); // at least; none on the facets themselves
        ZrGeVector3d normal;
    };

    explicit FacetNormals(SharedShape shape);

    std::optional<ZrGeVector3d> at(int face, const ZrGePoint3d& place); // on that face
    // It may lie beside the face; what is farther away than `within` may not be the nearest.
    Foot nearest(int face, const ZrGePoint3d& place, double within = std::numeric_limits<double>::infinity());
    std::optional<ZrGePoint3d> placeOn(int face); // well inside its border

private:
    struct Triangles {
        BoxTree boxes;         // seen from above
        std::size_t found = 0; // the one that was the nearest last time
    };

    const Facets::Face* facetsOf(int face);
    Triangles& trianglesOf(int face);

    const SharedShape m_shape;
    std::shared_ptr<const Facets> m_facets; // null: nobody has asked yet
    std::map<int, Triangles> m_triangles;
};
} // namespace zr
