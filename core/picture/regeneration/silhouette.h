// Lines where a round object turns away from the eye: it has no edge there.
#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <vector>

#include "geometry/edge_records.h"

// The facets of an object that meet at each border. They are found once, and tell the lines of every view.
class Silhouette
{
public:
    struct Facet {                              // convex
        std::uint32_t firstCorner, cornerCount; // of all corners of the object
        bool isOfPlane;                         // it ends at an edge of its own
    };
    // Facets that make up one surface; `look` is the caller's word for it. They run round the same way, and
    // share corners to the last bit.
    void addSurface(std::span<const ZrGePoint3d> corners, std::span<const Facet> facets, std::uint32_t look);

    struct Line {
        glineseg line;
        ZrGeVector3d aside;    // of unit length, away from the faces
        bool isWithin = false; // a solid: there is material before it, unless the view cuts it open
    };
    // `seen`: all corners of the object in display coordinates; x is no number where one can't be seen. Lines
    // of a surface follow each other as far as they meet.
    void forEachLine(std::span<const ZrGePoint3d> seen,
                     const std::function<void(const Line&, std::uint32_t look)>& take) const;

private:
    struct Border {
        std::uint32_t from, to;  // corners
        std::uint32_t thirds[2]; // the next corner of each facet
        std::uint32_t facets[2];
        bool isDent = false; // of a solid
    };
    struct Surface {
        std::size_t endBorder;
        std::uint32_t look;
    };
    class Search;
    enum class Side : std::uint8_t { Unseen, Front, Back };
    static Side sideOf(const Facet& facet, std::span<const ZrGePoint3d> seen);

    std::vector<Facet> m_facets; // only those with such a border
    std::vector<Border> m_borders;
    std::vector<Surface> m_surfaces;
};
