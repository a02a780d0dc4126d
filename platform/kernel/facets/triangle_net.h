// Triangles over a flat polygon. Places may be added within it: the triangles stay as little pointed as they
// can be, and none of them crosses the border.
#pragma once

#include <array>
#include <vector>

#include <gp_XY.hxx>

namespace zr::kernel
{
class TriangleNet
{
public:
    using Ring = std::vector<gp_XY>;

    // The places are numbered ring by ring. The first ring is the outline, the others are holes.
    explicit TriangleNet(const std::vector<Ring>& rings);

    bool isWhole() const { return m_isWhole; } // else the rings cross, and there are no triangles
    void add(const gp_XY& place);              // unless it lies outside, or close to the border

    const std::vector<gp_XY>& places() const { return m_places; }
    struct Triangle {
        std::array<int, 3> corners; // counter-clockwise
        std::array<int, 3> beside;  // across the side that begins at that corner; below 0: the border
    };
    const std::vector<Triangle>& triangles() const { return m_triangles; }

private:
    double turn(int a, int b, const gp_XY& c) const;
    void turnFlatOnes();
    void connect();
    int triangleAt(const gp_XY& place) const; // below 0: none
    bool holds(const Triangle& triangle, const gp_XY& place) const;
    bool isCloseToBorder(const Triangle& triangle, const gp_XY& place) const;
    void relink(int triangle, int from, int to);
    bool improve(std::vector<std::pair<int, int>> sides); // each of a triangle
    bool flip(int triangle, int side);

    std::vector<gp_XY> m_places;
    std::vector<Triangle> m_triangles;
    mutable int m_last = 0; // that was found
    bool m_isWhole = false;
};
} // namespace zr::kernel
