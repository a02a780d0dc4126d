// Lines where a round object turns away from the eye: it has no edge there.
#pragma once

#include <array>
#include <map>
#include <vector>

#include "geometry/edge_records.h"

class Silhouette
{
public:
    void addFacet(const std::vector<ZrGePoint3d>& seen); // a triangle, in display coordinates
    std::vector<glineseg> take();                        // of the facets so far; the next object begins

private:
    using Corner = std::array<double, 3>;

    enum class Side { OnEdge, One, Other };

    std::map<std::array<Corner, 2>, Side> m_borders; // that the facet there turns to the eye
    std::vector<glineseg> m_lines;
};
