// Facets of one object, with the direction that its surface has at their corners: where neighbours lie nearly
// flat beside each other, the object is round.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "geometry/points.h"

class RoundedFacets
{
public:
    // Cosine of the angle that makes an edge; round objects bend less.
    static constexpr double sharpest = 0.88;

    struct Look {
        std::uint32_t colour;
        bool isFill = false;         // see LitFacet
        int picture = -1;            // its number in the model; -1: none
        bool isPlane = false;        // the face goes on beside it: neighbours that bend touch it
        std::uint8_t smoothPart = 0; // others have a crease between them; 0: nobody knows
        float linesOff = HUGE_VALF;  // see LitFacet
    };
    struct Facet {
        std::array<ZrGePoint3d, 3> corners;
        Look look;
        std::array<ZrGeVector3d, 3> normals; // of unit length; either side may be outside
        ZrGeVector3d flat;                   // of the whole face
    };

    void expect(std::size_t faces) { m_facets.reserve(faces); } // most have one facet
    void add(std::span<const ZrGePoint3d> face, const Look& look);
    std::vector<Facet> take(); // the next object begins

private:
    std::vector<Facet> m_facets;
};
