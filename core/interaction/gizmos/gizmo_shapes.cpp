// What gizmos look like.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "gizmos/private/gizmo_pen.h"
#include "gizmos/ZrGzTransform.h"

using Pen = GizmoPen;

// The marker has to be set before the geometry, since it ties what is drawn next to a part. A hit
// on that geometry can then be told by its number.
void Pen::use(long long part, ZrCmEntityColor colour) const
{
    m_traits.setSelectionMarker(part);
    m_traits.setTrueColor(colour);
}

void Pen::line(long long part, ZrCmEntityColor colour, const TransientPoints& points, char width) const
{
    use(part, colour);
    // The traits keep their values from call to call, so an area drawn before would otherwise
    // leave its transparency on the line.
    m_traits.setTransparency({});
    m_traits.setDrawFlags(width > 1 ? 0 : ZrGiDrawFlag::Hairline);
    m_traits.setLineWeight(ZrDb::kWidthInPixels, width);
    m_geometry.polyline(static_cast<unsigned>(points.size()), points.data());
}

// Goes through the gizmo's origin and the given point. Marker 0 has no axis bit, so the line
// stands for no part.
void Pen::endlessLine(ZrCmEntityColor colour, const ZrGePoint3d& through) const
{
    use(0, colour);
    m_traits.setDrawFlags(ZrGiDrawFlag::Hairline);
    m_geometry.xline({}, through);
}

// With opacity 0 the polygon is still sent, under its part number. The fill type is put back at
// the end because line() does not set it.
void Pen::area(long long part, ZrCmEntityColor colour, const TransientPoints& corners, double opacity) const
{
    ZrCmTransparency transparency;
    transparency.setAlphaPercent(opacity);
    use(part, colour);
    m_traits.setTransparency(transparency);
    m_traits.setDrawFlags(ZrGiDrawFlag::AlwaysFills | ZrGiDrawFlag::AlwaysTransparent);
    m_traits.setFillType(kFilled);
    m_geometry.polygon(static_cast<unsigned>(corners.size()), corners.data());
    m_traits.setFillType(kNotFilled);
}

namespace
{
constexpr char thick = 2;
constexpr double seenThrough = 0.5;
constexpr int planes[][2] = {{0, 1}, {1, 2}, {0, 2}};

// X is 1, Y is 2 and Z is 4, so a plane is the sum of its axes: X and Y give 3. Part numbers and
// constraint() are compared in this form.
int bitOf(int axis)
{
    return 1 << axis;
}

ZrGePoint3d onAxis(int axis, double length)
{
    ZrGePoint3d end;
    end[axis] = length;
    return end;
}

// From the farthest to the nearest, so that near ones cover the others.
std::array<int, 3> byDepth(const ZrGeVector3d& toViewer)
{
    std::array<int, 3> axes{0, 1, 2};
    // Sorts by how far each axis points to the viewer. For (0.2, -0.7, 0.6) the order is Y, X, Z:
    // Y points away and is drawn first.
    std::ranges::sort(axes, {}, [&](int axis) { return toViewer[axis]; });
    return axes;
}

ZrCmEntityColor colourOf(int axis, bool isChosen)
{
    return isChosen ? Pen::chosen : Pen::axisColours[static_cast<std::size_t>(axis)];
}

// Round an axis.
ZrGePoint3d onRing(int axis, double radius, double angle)
{
    ZrGePoint3d point;
    // The two other axes are taken in cyclic order, so angles run counterclockwise about the axis.
    // Round Z, angle 0 lies on X and a quarter turn on Y; round Y, they lie on Z and X.
    point[(axis + 1) % 3] = radius * std::cos(angle);
    point[(axis + 2) % 3] = radius * std::sin(angle);
    return point;
}

void drawCone(const Pen& pen, int axis, ZrCmEntityColor colour)
{
    constexpr int sides = 12;
    constexpr double radius = 0.08125, length = 0.1875, base = 1;
    TransientPoints ring;
    // The ring stands at length 1, where the shaft of the arrow ends, and the tip at 1.1875.
    for (int i = 0; i < sides; ++i)
        ring.push_back(onRing(axis, radius, 2 * std::numbers::pi * i / sides) +
                       onAxis(axis, base).asVector());
    pen.area(bitOf(axis), colour, ring);
    // The remainder closes the cone: the last triangle joins corner 11 to corner 0.
    for (std::size_t i = 0; i < ring.size(); ++i)
        pen.area(bitOf(axis), colour, {ring[i], ring[(i + 1) % ring.size()], onAxis(axis, base + length)});
}

// The sides that the user sees.
void drawCube(const Pen& pen, int axis, ZrCmEntityColor colour, const ZrGePoint3d& centre)
{
    constexpr double half = 0.05625;
    for (int side = 0; side < 3; ++side) {
        // Of two opposite sides only the one turned to the viewer is drawn, so three sides are
        // enough and no hidden one can cover them.
        const ZrGeVector3d out = onAxis(side, pen.toViewer[side] > 0 ? half : -half).asVector();
        const ZrGeVector3d u = onAxis((side + 1) % 3, half).asVector(),
                           v = onAxis((side + 2) % 3, half).asVector();
        const ZrGePoint3d middle = centre + out;
        pen.area(bitOf(axis), colour, {middle - u - v, middle + u - v, middle + u + v, middle - u + v});
    }
}
} // namespace

// Arrows, and squares for the planes between them
void ZrGzMove::drawParts(GizmoPen& pen) const
{
    constexpr double side = 0.4;
    for (const auto& [a, b] : planes) {
        const int bits = bitOf(a) | bitOf(b);
        const ZrGePoint3d onA = onAxis(a, side), onB = onAxis(b, side), corner = onA + onB.asVector();
        // Compares all bits, so the square lights up only for its plane: with X alone chosen, 1 is
        // not 3.
        const bool isChosen = constraint() == bits;
        pen.line(bits, colourOf(a, isChosen), {onA, corner});
        pen.line(bits, colourOf(b, isChosen), {corner, onB});
        // Drawn even when it is not chosen, with opacity 0, so that the part number covers the
        // whole square and not just its two edges.
        pen.area(bits, Pen::chosen, {{}, onA, corner, onB}, isChosen ? seenThrough : 0);
    }
    for (const int axis : byDepth(pen.toViewer)) {
        // Tests a single bit here, so a chosen plane lights both of its arrows: 3 lights X and Y,
        // but not Z.
        const ZrCmEntityColor colour = colourOf(axis, constraint() & bitOf(axis));
        pen.line(bitOf(axis), colour, {{}, onAxis(axis, 1)}, thick);
        drawCone(pen, axis, colour);
    }
}

// Rings
void ZrGzRotate::drawParts(GizmoPen& pen) const
{
    constexpr double radius = 0.8;
    constexpr int steps = 64;
    // Folds the sweep to at most half a turn either way. From 0 to 270 degrees gives -90, so the
    // sector takes the shorter way round.
    const double turn = 2 * std::numbers::pi, sweep = std::remainder(m_end - m_start, turn);
    for (const int axis : byDepth(pen.toViewer)) {
        const bool isChosen = constraint() == bitOf(axis);
        if (isChosen && m_showsAngle && sweep != 0) {
            // The sector begins at the centre, which makes the polygon a slice and not a segment
            // of the circle.
            TransientPoints sector{{}};
            // Steps are as fine as those of the ring: 100 degrees gives 17.8, cut to 17, plus 1.
            // The added one also keeps the divisor below from being zero for tiny sweeps.
            const int sectorSteps = 1 + static_cast<int>(std::abs(sweep) * steps / turn);
            for (int i = 0; i <= sectorSteps; ++i)
                sector.push_back(onRing(axis, radius, m_start + sweep * i / sectorSteps));
            pen.area(bitOf(axis), colourOf(axis, false), sector, seenThrough);
        }
        TransientPoints ring;
        // Runs to 64 inclusive, as a polyline does not close itself: the last point falls on the
        // first.
        for (int i = 0; i <= steps; ++i)
            ring.push_back(onRing(axis, radius, turn * i / steps));
        pen.line(bitOf(axis), colourOf(axis, isChosen), ring, thick);
    }
}

// Cubes at the ends of axes, and handles between them
void ZrGzScale::drawParts(GizmoPen& pen) const
{
    constexpr double inner = 0.325, outer = 0.65;
    // Only axes in the constraint follow the factor. With X chosen and a factor of 2, the cube of
    // X stands at 2 and the others stay at 1.
    const auto stretched = [this](int axis, double length) {
        return onAxis(axis, constraint() & bitOf(axis) ? length * m_factor : length);
    };
    for (const auto& [a, b] : planes) {
        const int bits = bitOf(a) | bitOf(b);
        // Joins two axes by a slanting line, each half in the colour of the axis it starts or ends
        // at.
        const auto handle = [&](int part, double length) {
            const bool isChosen = constraint() == part;
            const ZrGePoint3d from = stretched(a, length), to = stretched(b, length),
                              middle = from + (to - from) / 2;
            pen.line(part, colourOf(a, isChosen), {from, middle});
            pen.line(part, colourOf(b, isChosen), {middle, to});
        };
        handle(bits, outer);
        // Each of the three planes adds one line of the inner handle, and all of them carry the
        // same part number.
        handle(kAll, inner);
        // The strip between the two handles belongs to the plane; the triangle from the origin to
        // the inner one scales everything.
        pen.area(bits, Pen::chosen,
                 {stretched(a, inner), stretched(a, outer), stretched(b, outer), stretched(b, inner)},
                 constraint() == bits ? seenThrough : 0);
        pen.area(kAll, Pen::chosen, {{}, stretched(a, inner), stretched(b, inner)},
                 constraint() == kAll ? seenThrough : 0);
    }
    for (const int axis : byDepth(pen.toViewer)) {
        const ZrCmEntityColor colour = colourOf(axis, constraint() & bitOf(axis));
        pen.line(bitOf(axis), colour, {{}, stretched(axis, 1)}, thick);
        drawCube(pen, axis, colour, stretched(axis, 1));
    }
}
