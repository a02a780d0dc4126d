// The facets that shapes are drawn with where faces are filled.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <unordered_map>
#include <vector>

#include "modeler/shape_kernel.h"

namespace zr
{
// Those that lie off the shape by the deviation at most. Empty: there are none. Any thread.
Facets cutIntoFacets(const SharedShape& shape, double deviation);

// A draw flag of triangles that a plane face is cut into: it looks flat, however its neighbours bend.
inline constexpr unsigned partOfPlaneFace = 0x08000000;
// Of triangles of a body: faces look round together that have the same number. 0: nobody knows, their
// neighbours are all that tells.
constexpr unsigned smoothPartFlag(int number)
{
    constexpr int most = 255;
    return static_cast<unsigned>(1 + number % most) << 12;
}
constexpr std::uint8_t smoothPartIn(unsigned drawFlags)
{
    return static_cast<std::uint8_t>(drawFlags >> 12 & 0xFF);
}

// As smooth as the user wants them (FACETRES).
std::shared_ptr<const Facets> drawnFacets(const SharedShape& shape);
double drawnDeviation(const Shape& shape); // of these: how far they lie off it at the most
// The same of the lines on its round faces, which are kept as strings of straight ones.
double isolineDeviation(const Shape& shape);

// While it lives, they lie that much closer to the shape than the usual deviation.
class FinerFacets
{
public:
    using Factor = std::function<double(const Shape& shape, double usual)>; // of where it is drawn now
    explicit FinerFacets(Factor factor);
    ~FinerFacets();
    FinerFacets(const FinerFacets&) = delete;
    FinerFacets& operator=(const FinerFacets&) = delete;

private:
    const Factor m_before;
};

// Makes those of many shapes on all cores, before one after the other is drawn. While it lives, a shape that
// is drawn several times needs no new ones.
class FacetsAhead
{
public:
    FacetsAhead();
    ~FacetsAhead();
    FacetsAhead(const FacetsAhead&) = delete;
    FacetsAhead& operator=(const FacetsAhead&) = delete;

    void make(const std::vector<SharedShape>& next); // and forgets all others

private:
    friend std::shared_ptr<const Facets> drawnFacets(const SharedShape& shape);

    struct Made {
        double deviation = 0;
        std::shared_ptr<const Facets> facets;
    };
    std::unordered_map<SharedShape, Made> m_made;
    FacetsAhead* const m_outer;
};
} // namespace zr
