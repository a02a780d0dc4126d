// Lines where a round object turns away from the eye: it has no edge there.
#pragma once

#include <array>
#include <cstdint>
#include <unordered_map>
#include <vector>

#include "geometry/edge_records.h"

class Silhouette
{
public:
    struct Line {
        glineseg line;
        ZrGeVector3d aside; // of unit length, away from the faces
    };

    // Convex, in display coordinates. A plane face ends at an edge of its own.
    void addFacet(const std::vector<ZrGePoint3d>& seen, bool isOfPlane = false);
    std::vector<Line> take(); // of the facets so far; the next object begins

private:
    using Corner = std::array<double, 3>;
    using Border = std::array<Corner, 2>;
    struct BorderHash {
        std::size_t operator()(const Border& border) const;
    };

    struct Facet {
        bool facesEye, isOfPlane;
        ZrGePoint3d third;
    };

    static Border borderOf(const std::vector<ZrGePoint3d>& seen, std::size_t i);
    void addBorders(const std::vector<ZrGePoint3d>& seen, bool facesEye, bool isOfPlane);
    void addSlivers();

    std::unordered_map<Border, Facet, BorderHash> m_borders;
    std::vector<std::vector<ZrGePoint3d>> m_slivers;
    std::vector<Line> m_lines;
};
