/*
 * Works out the corners of basic bodies round the origin and hands them as lists of faces to
 * joinedMesh. Except for the box, which lays out its six sides directly, a body is a stack of
 * rings: ringOf or an outline gives the points, placed copies of them follow each other from one
 * end to the other, and facesBetween joins neighbours with four-cornered faces. The order of
 * points and rings decides which way faces look, so both must change together. Counts that are too
 * small give null.
 */
#include "modeler/basic_meshes.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "geometry/matrices.h"

namespace zr
{
namespace
{
using Ring = std::vector<ZrGePoint3d>;

// Round the Z axis, counter-clockwise from above, each straight side in as many pieces.
Ring ringOf(int sides, int pieces)
{
    const auto corner = [&](int i) {
        const double angle = 2 * std::numbers::pi * i / sides;
        return ZrGePoint3d(std::cos(angle), std::sin(angle), 0);
    };
    Ring ring;
    // Each side adds its first corner and leaves the last to the next side, so no point comes
    // twice. With 4 sides in 2 pieces there are 8 points, the second at (0.5, 0.5): on the
    // straight side, not on the circle.
    for (int side = 0; side < sides; ++side)
        for (int piece = 0; piece < pieces; ++piece)
            ring.push_back(corner(side) + (corner(side + 1) - corner(side)) * piece / pieces);
    return ring;
}

// Sets Z anew, whatever it was. With scale 0 the points coincide but keep their number, which
// facesBetween relies on.
Ring placed(const Ring& ring, double scale, double z)
{
    Ring other;
    for (const ZrGePoint3d& point : ring)
        other.emplace_back(point.x * scale, point.y * scale, z);
    return other;
}

// From one ring to the next, which lies above it or further in on top. Rings may be a single place.
std::vector<Ring> facesBetween(const std::vector<Ring>& rings)
{
    std::vector<Ring> faces;
    for (std::size_t band = 1; band < rings.size(); ++band) {
        const Ring &low = rings[band - 1], &high = rings[band];
        // Rings must have equally many points, as `high` is read with the indices of `low`. For a
        // ring counter-clockwise from above and a next one higher up, this order of corners makes
        // the face look outwards.
        for (std::size_t i = 0; i < low.size(); ++i) {
            const std::size_t next = (i + 1) % low.size();
            faces.push_back({low[i], low[next], high[next], high[i]});
        }
    }
    return faces;
}

// A body whose base and top are `ring`, the top smaller in that ratio; with 0 it is a point.
SharedMesh tapered(const Ring& ring, int height, int base, double topRatio)
{
    std::vector<Ring> rings;
    // The base grows from its middle, without its rim: with base 2 the scales are 0 and 0.5, and 1
    // is the first ring of the sides.
    for (int i = 0; i < base; ++i)
        rings.push_back(placed(ring, static_cast<double>(i) / base, -1));
    for (int i = 0; i <= height; ++i) {
        const double up = static_cast<double>(i) / height;
        rings.push_back(placed(ring, 1 + (topRatio - 1) * up, 2 * up - 1));
    }
    // With ratio 0 the sides already end in a point, and more rings there would only add faces
    // without area. Otherwise the top shrinks to its middle, from 0.5 over 0.25 to 0 for ratio 0.5
    // and base 2.
    if (topRatio > 0)
        for (int i = base - 1; i >= 0; --i)
            rings.push_back(placed(ring, topRatio * i / base, 1));
    return joinedMesh(facesBetween(rings));
}

bool areAllPositive(std::initializer_list<int> counts)
{
    return std::ranges::all_of(counts, [](int count) { return count > 0; });
}
} // namespace

SharedMesh boxMesh(int length, int width, int height)
{
    if (!areAllPositive({length, width, height}))
        return nullptr;
    const int counts[] = {length, width, height};
    std::vector<Ring> faces;
    for (int across = 0; across < 3; ++across) { // the axis that the two sides are square to
        // Taken in cyclic order, u and v make the corners run counter-clockwise as seen from the
        // positive end of `across`. The opposite side needs them reversed to look outwards.
        const int u = (across + 1) % 3, v = (across + 2) % 3;
        for (const int side : {-1, 1})
            for (int i = 0; i < counts[u]; ++i)
                for (int j = 0; j < counts[v]; ++j) {
                    Ring face;
                    for (const auto& [a, b] : {std::pair{0, 0}, {1, 0}, {1, 1}, {0, 1}}) {
                        ZrGePoint3d corner;
                        corner[across] = side;
                        // From 0..count to -1..1: with 4 pieces, i = 1 reaches from -0.5 to 0. The
                        // factor 2. keeps the division from being one of integers.
                        corner[u] = 2. * (i + a) / counts[u] - 1;
                        corner[v] = 2. * (j + b) / counts[v] - 1;
                        face.push_back(corner);
                    }
                    if (side < 0)
                        std::ranges::reverse(face);
                    faces.push_back(std::move(face));
                }
    }
    return joinedMesh(faces);
}

// Rings are its outline in the plane XZ, from one side to the other.
SharedMesh wedgeMesh(int length, int width, int height, int slope, int base)
{
    if (!areAllPositive({length, width, height, slope, base}))
        return nullptr;
    const ZrGePoint3d edge(-1, 0, -1), foot(1, 0, -1), top(-1, 0, 1); // the height stands where X is least
    Ring outline;
    const auto add = [&](const ZrGePoint3d& from, const ZrGePoint3d& to, int pieces) {
        for (int i = 0; i < pieces; ++i)
            outline.push_back(from + (to - from) * i / pieces);
    };
    add(edge, foot, length);
    add(foot, top, slope);
    add(top, edge, height);
    // The centre of the triangle, at X and Z of -1/3. The origin wouldn't do for shrinking the
    // ends, as it lies on the slope: faces along that side would have no area.
    const ZrGePoint3d middle = edge + ((foot - edge) + (top - edge)) / 3;
    const auto ring = [&](double scale, double y) {
        Ring made;
        for (const ZrGePoint3d& point : outline) {
            const ZrGePoint3d moved = middle + (point - middle) * scale;
            made.emplace_back(moved.x, y, moved.z);
        }
        return made;
    };
    std::vector<Ring> rings;
    for (int i = 0; i < base; ++i)
        rings.push_back(ring(static_cast<double>(i) / base, 1));
    // From Y = 1 down to -1, because the outline runs counter-clockwise as seen from negative Y.
    // The other way round, faces would look inwards.
    for (int i = 0; i <= width; ++i)
        rings.push_back(ring(1, 1 - 2. * i / width));
    for (int i = base - 1; i >= 0; --i)
        rings.push_back(ring(static_cast<double>(i) / base, -1));
    return joinedMesh(facesBetween(rings));
}

SharedMesh cylinderMesh(int axis, int height, int base)
{
    return coneMesh(axis, height, base, 1);
}

// A ratio above 1 is accepted and makes the top wider than the base.
SharedMesh coneMesh(int axis, int height, int base, double topRatio)
{
    return axis < 3 || topRatio < 0 || !areAllPositive({height, base})
               ? nullptr
               : tapered(ringOf(axis, 1), height, base, topRatio);
}

SharedMesh pyramidMesh(int length, int height, int base, int sides, double topRatio)
{
    return sides < 3 || topRatio < 0 || !areAllPositive({length, height, base})
               ? nullptr
               : tapered(ringOf(sides, length), height, base, topRatio);
}

SharedMesh sphereMesh(int axis, int height)
{
    if (axis < 3 || height < 2)
        return nullptr;
    std::vector<Ring> rings;
    for (int i = 0; i <= height; ++i) {
        const double angle = std::numbers::pi * i / height;
        // The sine of pi isn't exactly 0 in floating point, so the poles get their scale
        // explicitly; otherwise the upper one would be a tiny ring. Height 2 is the least, as 1
        // would leave nothing but poles.
        const bool isPole = i == 0 || i == height;
        rings.push_back(placed(ringOf(axis, 1), isPole ? 0 : std::sin(angle), -std::cos(angle)));
    }
    return joinedMesh(facesBetween(rings));
}

// Here `sweep` is in radians, and more than a full turn counts as one. A whole ring needs 3 steps
// to enclose a hole, an arc only 1.
SharedMesh torusMesh(int section, int path, double tubeRatio, double sweep)
{
    const bool isWhole = sweep >= 2 * std::numbers::pi;
    if (section < 3 || path < (isWhole ? 3 : 1) || tubeRatio <= 0 || sweep <= 0)
        return nullptr;
    const Ring tube = ringOf(section, 1);
    std::vector<Ring> rings;
    for (int i = 0; i <= path; ++i) {
        // The last ring of a full turn takes the angle 0, so that its points equal those of the
        // first exactly and the ring closes without a gap from rounding.
        const double angle = isWhole && i == path ? 0 : std::min(sweep, 2 * std::numbers::pi) * i / path;
        Ring ring;
        for (const ZrGePoint3d& point : tube) {
            const double out = 1 + tubeRatio * point.x;
            // Y is negated so that the tube's section runs counter-clockwise as seen from ahead on
            // the path, as facesBetween needs it for faces that look outwards.
            ring.emplace_back(out * std::cos(angle), out * std::sin(angle), -tubeRatio * point.y);
        }
        rings.push_back(std::move(ring));
    }
    std::vector<Ring> faces = facesBetween(rings);
    if (!isWhole) {
        // An arc is open at both ends. The last ring already looks ahead, out of the body; the
        // first must be reversed to look back.
        faces.push_back(rings.back());
        faces.emplace_back(rings.front().rbegin(), rings.front().rend());
    }
    return joinedMesh(faces);
}
} // namespace zr
