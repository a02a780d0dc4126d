/*
 * Makes a drawable grid of minor and major lines, with optional axes, and recolours it later.
 * zrgsiMakeGrid() fills a ViewGrid with a transform, a rectangle and cleaned-up spacings. On each
 * viewport draw the grid measures how many pixels a unit takes, scales its spacing to suit, and
 * then draws minor lines, major lines and axes in that order. Line positions are computed in the
 * grid's own plane, and the pushed transform carries them into the world.
 */
#include "modules/views/view_grid.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "geometry/matrices.h"
#include "gi/colour.h"
#include "gi/ZrGiDrawable.h"
#include "gi/ZrGiGeometry.h"
#include "gi/ZrGiSubEntityTraits.h"
#include "gi/ZrGiViewport.h"
#include "gi/ZrGiWorldDraw.h"
#include "viewaids/axis_tints.h"

namespace
{
using AxisColours = std::array<ZrCmEntityColor, 2>; // of lines along X and along Y

AxisColours coloursOf(const ZrCmEntityColor& colour, bool isTinted)
{
    if (!isTinted)
        return {colour, colour};
    // Undoes the packing below: red is the lowest byte, so 197121, which is 3 * 65536 + 2 * 256 +
    // 1, gives red 1, green 2, blue 3.
    const auto own = [](unsigned bgr) {
        return ZrCmEntityColor(static_cast<std::uint8_t>(bgr), static_cast<std::uint8_t>(bgr >> 8),
                               static_cast<std::uint8_t>(bgr >> 16));
    };
    const auto bgr = static_cast<unsigned>(colour.red() | colour.green() << 8 | colour.blue() << 16);
    const auto tints = getTintForXYZColors(bgr);
    return {own(tints[0]), own(tints[1])};
}

class ViewGrid final : public ZrGiDrawable
{
public:
    // Takes the grid's plane, with its lines at z = 0, to its place in the world.
    ZrGeMatrix3d toWorld;
    ZrGePoint2d from, to;
    ZrGeVector2d spacing; // of major lines
    std::array<int, 2> major{10, 10};
    // If true, spacing may only be widened to suit the view, never narrowed below what was asked
    // for.
    bool isNeverFiner = true;
    bool drawsAxes = false;
    AxisColours minorColours = coloursOf({120, 120, 120}, false),
                majorColours = coloursOf({180, 180, 180}, false),
                axisColours{ZrCmEntityColor(255, 0, 0), ZrCmEntityColor(0, 255, 0)};

protected:
    // Nothing is drawn independently of a view, since the spacing depends on the viewport's
    // pixels.
    bool subWorldDraw(ZrGiWorldDraw*) override { return false; }
    void subViewportDraw(ZrGiViewportDraw* draw) override
    {
        constexpr double flat = 0.052336; // 3 degrees: the lines would run together
        ZrGePoint3d origin;
        ZrGeVector3d x, y, z;
        toWorld.getCoordSystem(origin, x, y, z);
        ZrGePoint2d pixels;
        draw->viewport().getNumPixelsInUnitSquare(origin, pixels);
        // The cosine between the plane's normal and the view direction: 1 when looking straight at
        // the plane, 0 when seeing it edge-on. It also shortens the pixels per unit below, so a
        // tilted grid becomes coarser.
        const double steepness = std::abs(z.dotProduct(draw->viewport().viewDir().normal()));
        draw->geometry().pushModelTransform(toWorld);
        if (steepness >= flat)
            drawLines(*draw, std::max(pixels.x, pixels.y) * steepness);
        // Only the positive half of an axis is drawn here, and only if the rectangle reaches zero
        // across it. It is drawn even when the view is too flat for the other lines.
        if (drawsAxes)
            for (const int along : {0, 1})
                if (from[1 - along] <= 0 && to[1 - along] >= 0)
                    drawLine(*draw, along, 0, std::max(from[along], 0.0), to[along], axisColours);
        draw->geometry().popModelTransform();
    }

private:
    void drawLines(ZrGiViewportDraw& draw, double pixelsPerUnit) const
    {
        const ZrGeVector2d scaled = spacing * fittingFactor(pixelsPerUnit);
        const ZrGeVector2d minor{scaled.x / major[0], scaled.y / major[1]};
        // The density was fitted already; this stops the drawing if the count is still above the
        // limit.
        if (linesSeen(minor) > mostLines)
            return;
        drawFamily(draw, minor, minorColours);
        // Drawn after the minor lines, as each major line falls on one of them. With a major count
        // of 1 along X there are no brighter lines.
        if (major[0] > 1)
            drawFamily(draw, scaled, majorColours);
    }

    // Counts the denser direction: a rectangle of 100 by 50 with steps of 0.5 gives 200, not 100.
    double linesSeen(const ZrGeVector2d& step) const
    {
        return std::max((to.x - from.x) / step.x, (to.y - from.y) / step.y);
    }

    // Lines that would run together are left out, as many at a time as stand between two brighter ones; where
    // there is room, as many come between them.
    double fittingFactor(double pixelsPerUnit) const
    {
        constexpr double comfortable = 7.6; // pixels
        constexpr int usualMajor = 5;
        // At least 2 in either case, so each round of the loops below really changes the scale.
        const int factor = major[0] > 1 ? major[0] : usualMajor;
        const double half = std::min(to.x - from.x, to.y - from.y) / 2;
        const ZrGeVector2d minor{spacing.x / major[0], spacing.y / major[1]};
        const double least = std::min(minor.x, minor.y);
        double scale = 1;
        // Too many lines always count as too dense. Lines too close in pixels do so only while the
        // next coarser step stays below half the shorter side, so a small grid keeps some lines.
        const auto isTooDense = [&] {
            return linesSeen(minor * scale) > mostLines ||
                   (least * scale * pixelsPerUnit < comfortable && least * scale * factor < half);
        };
        while (isTooDense())
            scale *= factor;
        while (!isNeverFiner && least * scale / factor * pixelsPerUnit > comfortable &&
               linesSeen(minor * scale) * factor <= mostLines)
            scale /= factor;
        return scale;
    }

    void drawFamily(ZrGiViewportDraw& draw, const ZrGeVector2d& step, const AxisColours& colours) const
    {
        for (const int along : {0, 1}) {
            const int across = 1 - along;
            // Lines lie at multiples of the step from zero, not from the rectangle's edge: from
            // -2.5 with step 1 the first is at -2. Multiplying anew each time keeps rounding
            // errors from adding up.
            for (double number = std::ceil(from[across] / step[across]); number * step[across] <= to[across];
                 ++number) {
                // The line through zero ends at zero here, leaving its positive half to the axis
                // colour.
                const bool isHalfAxis = number == 0 && drawsAxes;
                drawLine(draw, along, number * step[across], from[along],
                         isHalfAxis ? std::min(to[along], 0.0) : to[along], colours);
            }
        }
    }

    static void drawLine(ZrGiViewportDraw& draw, int along, double place, double start, double end,
                         const AxisColours& colours)
    {
        // Happens when the rectangle lies wholly on the positive side: from 5, the negative half
        // of an axis would run from 5 to 0.
        if (start >= end)
            return;
        ZrGePoint3d ends[2];
        ends[0][along] = start;
        ends[1][along] = end;
        ends[0][1 - along] = ends[1][1 - along] = place;
        draw.subEntityTraits().setTrueColor(colours[static_cast<std::size_t>(along)]);
        draw.geometry().polyline(2, ends);
    }

    static constexpr double mostLines = 500;
};
} // namespace

int zrgsiMakeGrid(ZrGsView*, const ZrGePoint3d& origin, const ZrGeVector3d& xAxis, const ZrGeVector3d& yAxis,
                  const ZrGeVector3d& zAxis, const ZrGePoint2d& from, const ZrGePoint2d& to,
                  const ZrGePoint2d& spacing, const ZrGePoint2d& base, double angle, double elevation,
                  int majorX, int majorY, bool isNeverFiner, bool setsColours, bool drawsAxes,
                  const ZrCmEntityColor& minor, const ZrCmEntityColor& major, const ZrCmEntityColor& axis,
                  int tintsMinor, int tintsMajor, int tintsAxis, ZrGiDrawable*& grid)
{
    // The spacing is divided by later, so zero, infinity and NaN become 0.5; a negative value
    // loses its sign, -2 becoming 2.
    const auto usable = [](double wanted) {
        constexpr double usual = 0.5;
        return std::isfinite(wanted) && wanted != 0 ? std::abs(wanted) : usual;
    };
    auto* const made = new ViewGrid;
    made->toWorld.setCoordSystem(origin + zAxis * elevation, xAxis, yAxis, zAxis);
    // The rotation stands on the right, so it acts first: the grid turns about base within its own
    // plane and is then placed in the world.
    made->toWorld =
        made->toWorld * ZrGeMatrix3d::rotation(angle, ZrGeVector3d::kZAxis, ZrGePoint3d(base.x, base.y, 0));
    made->from = from;
    made->to = to;
    made->spacing = {usable(spacing.x), usable(spacing.y)};
    // At least 1, because the major spacing is divided by these counts.
    made->major = {std::max(majorX, 1), std::max(majorY, 1)};
    made->isNeverFiner = isNeverFiner;
    made->drawsAxes = drawsAxes;
    grid = made;
    if (setsColours)
        zrgsiUpdateGridColor(drawsAxes, minor, major, axis, tintsMinor, tintsMajor, tintsAxis, grid);
    return 0;
}

void zrgsiUpdateGridColor(bool drawsAxes, const ZrCmEntityColor& minor, const ZrCmEntityColor& major,
                          const ZrCmEntityColor& axis, int tintsMinor, int tintsMajor, int tintsAxis,
                          ZrGiDrawable*& grid)
{
    // Null for a null pointer as well as for a drawable of another class.
    auto* const own = dynamic_cast<ViewGrid*>(grid);
    if (!own)
        return;
    own->drawsAxes = drawsAxes;
    // Any tint number other than 0 switches tinting on.
    own->minorColours = coloursOf(minor, tintsMinor);
    own->majorColours = coloursOf(major, tintsMajor);
    own->axisColours = coloursOf(axis, tintsAxis);
}
