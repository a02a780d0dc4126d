/*
 * Tells normals from the numbers of planes, cylinders, cones, spheres and tori, and from them how
 * far the faces of a shape turn at its edges. creasesOf() comes by an edge once for each face that
 * lists it, keeps the normals of the first and compares later ones with them. Shape::creases()
 * holds on to the result, in whole degrees, where 0 means that nothing could be measured.
 * smoothPartsOf() joins faces over slight creases and asks the drawn facets about the zeros.
 */
#include "modeler/shape/creases.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <numeric>
#include <optional>

#include "geometry/curves3d.h"
#include "modeler/shape/facet_normals.h"
#include "modeler/shape/numbers.h"

namespace zr
{
std::optional<ZrGeVector3d> normalAt(const Form& surface, const ZrGePoint3d& place)
{
    if (surface.kind < Form::Plane || surface.kind > Form::Torus)
        return {};
    Numbers in(surface.numbers);
    const ZrGePoint3d origin = in.point();
    const ZrGeVector3d axis = in.vector();
    // The place isn't looked at here, so callers may pass an empty one for a plane.
    if (surface.kind == Form::Plane) // most are
        return axis;
    in.vector();
    in.next();
    const double radius = in.next(), halfAngle = surface.kind == Form::Cone ? in.next() : 0;
    // From the axis straight out to the place, with length 1.
    const ZrGeVector3d way = place - origin, out = (way - axis * way.dotProduct(axis)).normal();
    switch (surface.kind) {
    case Form::Cylinder: return out;
    // Leans back against the axis as the cone widens along it: at 30 degrees, out along x and the
    // axis along z give (0.866, 0, -0.5).
    case Form::Cone: return out * std::cos(halfAngle) - axis * std::sin(halfAngle);
    case Form::Sphere: return way.normal();
    // For a torus, away from the nearest point of the circle in the middle of its tube.
    default: return (place - (origin + out * radius)).normal();
    }
}

std::optional<ZrGeVector3d> outwardsAt(const Shape& shape, int number, const ZrGePoint3d& place)
{
    constexpr std::size_t mirrored = 9; // in the frame
    const ShapeTables::Face& face = shape.tables().faces[static_cast<std::size_t>(number)];
    const Form& surface = shape.tables().surfaces[static_cast<std::size_t>(face.surface)];
    const std::optional<ZrGeVector3d> normal = normalAt(surface, place);
    if (!normal)
        return {};
    const bool isMirrored = surface.numbers.size() > mirrored && surface.numbers[mirrored] != 0;
    // A reversed face and a mirrored frame each turn the normal round, so both together cancel
    // out.
    return face.isReversed == isMirrored ? *normal : -*normal;
}

static std::vector<int> creasesOf(const Shape& shape)
{
    // Taken off before rounding up, so that 5.005 degrees still count as 5, while 5.3 become 6.
    constexpr double degrees = 180 / std::numbers::pi, noise = 0.01;
    constexpr std::array shares{0.5,
                                0.2}; // of the edge: round a mitred pipe faces go on smoothly at two places
    const ShapeTables& tables = shape.tables();
    std::vector<std::array<std::optional<ZrGeVector3d>, shares.size()>> first(tables.edges.size());
    std::vector<int> creases(tables.edges.size());
    // Kept apart from the normals, since the first face may have been there and had none to give.
    std::vector<bool> isKnown(tables.edges.size());
    for (int number = 0; number < static_cast<int>(tables.faces.size()); ++number) {
        for (const int edge : shape.edgesOf(number)) {
            const auto place = static_cast<std::size_t>(edge);
            const std::unique_ptr<ZrGeCurve3d> curve = shape.edgeCurve(edge);
            if (!curve)
                continue;
            for (std::size_t i = 0; i < shares.size(); ++i) {
                const ZrGeInterval range = curve->interval();
                const auto normal = outwardsAt(
                    shape, number, curve->evalPoint(range.lowerBound() + range.length() * shares[i]));
                if (!isKnown[place]) {
                    first[place][i] = normal;
                } else if (first[place][i] && normal) {
                    // Rounding can push the product of two equal normals just above 1, for which
                    // acos gives no number.
                    const double turn =
                        std::acos(std::clamp(first[place][i]->dotProduct(*normal), -1., 1.)) * degrees;
                    // At least 1, even for faces that don't turn at all, to tell them from 0. The
                    // sharper of the two places counts.
                    creases[place] = std::max({1, static_cast<int>(std::ceil(turn - noise)), creases[place]});
                }
            }
            // Only after both places: set earlier, the second normal of the first face would be
            // compared instead of stored.
            isKnown[place] = true;
        }
    }
    return creases;
}

const std::vector<int>& Shape::creases() const
{
    // Worked out when first asked for. Threads that ask meanwhile wait for the one at work, and if
    // it throws, the next call tries again.
    std::call_once(m_hasCreases, [this] { m_creases = creasesOf(*this); });
    return m_creases;
}

// Beside splines and the like, whose formulas tell no normal.
static bool goOnSmoothly(const Shape& shape, int face, int other, int edge, double degrees,
                         FacetNormals& facets)
{
    const std::unique_ptr<ZrGeCurve3d> curve = shape.edgeCurve(edge);
    // In doubt faces are joined: without a curve, and below without facets.
    if (!curve || face == other)
        return true;
    const ZrGeInterval range = curve->interval();
    const ZrGePoint3d middle = curve->evalPoint(range.lowerBound() + range.length() / 2);
    const auto one = facets.at(face, middle), another = facets.at(other, middle);
    // A larger cosine is a smaller angle; for 5 degrees the limit is about 0.996.
    return !one || !another || one->dotProduct(*another) > std::cos(degrees * std::numbers::pi / 180);
}

std::vector<int> smoothPartsOf(const SharedShape& shared)
{
    constexpr int smooth = 5; // degrees
    const Shape& shape = *shared;
    const std::vector<int>& creases = shape.creases();
    FacetNormals facets(shared);
    // Each face starts as its own part, and `beside` holds the face last seen at an edge. A face
    // that points to itself stands for its part.
    std::vector<int> parts(shape.tables().faces.size()), beside(creases.size(), -1);
    std::iota(parts.begin(), parts.end(), 0);
    const auto partOf = [&](int face) {
        while (parts[static_cast<std::size_t>(face)] != face)
            face = parts[static_cast<std::size_t>(face)];
        return face;
    };
    for (int face = 0; face < std::ssize(parts); ++face)
        for (const int edge : shape.edgesOf(face)) {
            int& other = beside[static_cast<std::size_t>(edge)];
            const int crease = creases[static_cast<std::size_t>(edge)];
            // Creases from 1 to 5 join at once, sharper ones don't, and 0 leaves it to the facets.
            if (other >= 0 && crease <= smooth &&
                (crease > 0 || goOnSmoothly(shape, face, other, edge, smooth, facets)))
                parts[static_cast<std::size_t>(partOf(face))] = partOf(other);
            other = face;
        }
    // Makes each face point straight to the one that stands for its part. The numbers are face
    // numbers and may have gaps.
    for (int face = 0; face < std::ssize(parts); ++face)
        parts[static_cast<std::size_t>(face)] = partOf(face);
    return parts;
}
} // namespace zr
