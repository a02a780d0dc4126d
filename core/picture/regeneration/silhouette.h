// Lines where a round object turns away from the eye: it has no edge there.
#pragma once

#include <array>
#include <map>
#include <vector>

#include "geometry/edge_records.h"

class Silhouette
{
public:
    // Display units that lines lie beside their faces, which would hide them otherwise.
    explicit Silhouette(double aside) : m_aside(aside) {}

    void addFacet(const std::vector<ZrGePoint3d>& seen); // a triangle, in display coordinates
    std::vector<glineseg> take();                        // of the facets so far; the next object begins

private:
    using Corner = std::array<double, 3>;

    enum class Side { OnEdge, One, Other };
    struct Facet {
        Side side; // that it turns to the eye
        ZrGePoint3d third;
    };

    const double m_aside;
    std::map<std::array<Corner, 2>, Facet> m_borders;
    std::vector<glineseg> m_lines;
};
