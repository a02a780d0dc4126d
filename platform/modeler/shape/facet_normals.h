// Outward normals of faces such as splines, whose formula would have to be searched for them: they are told
// by the facets.
#pragma once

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
    explicit FacetNormals(SharedShape shape);

    std::optional<ZrGeVector3d> at(int face, const ZrGePoint3d& place); // on that face

private:
    const BoxTree& trianglesOf(int face);

    const SharedShape m_shape;
    std::shared_ptr<const Facets> m_facets; // null: nobody has asked yet
    std::map<int, BoxTree> m_triangles;     // seen from above
};
} // namespace zr
