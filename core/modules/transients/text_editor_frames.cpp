/*
 * Draws what surrounds a text that is being edited, with one draw function for each kind of
 * transient. Each function makes a Brush, which remembers the traits it was given and puts them
 * back when the function returns. Along turns steps in pixels into vectors that follow the text,
 * so shadows and separating lines also fit a text that is turned. Within a function the order is
 * shadow, fill, then lines, so that fills don't cover the finer parts.
 */
#include "modules/transients/text_editor_frames.h"

#include <cmath>

ZR_RX_QUEUED_CLASS(ZrDcIPEEditorTransient, L"ZrDcTransient", nullptr)
ZR_RX_QUEUED_CLASS(ZrDcIPEBackgroundTransient, L"ZrDcTransient", nullptr)
ZR_RX_QUEUED_CLASS(ZrDcIPEBackgroundCornerGripTransient, L"ZrDcTransient", nullptr)
ZR_RX_QUEUED_CLASS(ZrDcIPERulerBackgroundTransient, L"ZrDcTransient", nullptr)
ZR_RX_QUEUED_CLASS(ZrDcIPERulerYardsticksTransient, L"ZrDcTransient", nullptr)
ZR_RX_QUEUED_CLASS(ZrDcIPERulerTabsTransient, L"ZrDcTransient", nullptr)
ZR_RX_QUEUED_CLASS(ZrDcIPERulerGripTransient, L"ZrDcTransient", nullptr)

namespace
{
// A pixel to the right along the text, a pixel up from it.
class Along
{
public:
    // Only the top edge counts, from corner 0 to corner 1. If it runs from (0, 0) to (0, 50), the
    // angle is 90 degrees, so right is (0, 1) and up is (-1, 0). If both corners are the same,
    // atan2 gives 0, as for a level text.
    explicit Along(const IPEBackgroundBounds& bounds)
    {
        const ZrGeVector3d way = bounds[1] - bounds[0];
        const double angle = std::atan2(way.y, way.x);
        m_right = {std::cos(angle), std::sin(angle), 0};
        m_up = {-m_right.y, m_right.x, 0};
    }
    ZrGeVector3d operator()(double right, double up) const { return m_right * right + m_up * up; }

private:
    ZrGeVector3d m_right, m_up;
};

// What it draws leaves the look of others alone.
class Brush
{
public:
    Brush(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits)
        : m_geometry(geometry), m_traits(traits), m_colour(traits.trueColor()),
          m_transparency(traits.transparency()), m_fill(traits.fillType()), m_flags(traits.drawFlags())
    {
        // Added to the flags that were set before, not put in their place.
        traits.setDrawFlags(m_flags | ZrGiDrawFlag::AlwaysFills);
    }
    ~Brush()
    {
        m_traits.setDrawFlags(m_flags);
        m_traits.setFillType(m_fill);
        m_traits.setTransparency(m_transparency);
        m_traits.setTrueColor(m_colour);
    }
    // A copy would put the traits back a second time, perhaps in the middle of other drawing.
    Brush(const Brush&) = delete;
    Brush& operator=(const Brush&) = delete;

    void line(const ZrGePoint3d& from, const ZrGePoint3d& to, const IPEInk& ink)
    {
        take(ink);
        const ZrGePoint3d ends[] = {from, to};
        m_geometry.polyline(2, ends);
    }
    // Takes an array as well as a vector, since it needs only size() and data(). The path stays
    // open: nothing joins its last point to the first.
    template <class Points> void path(const Points& points, const IPEInk& ink)
    {
        take(ink);
        m_geometry.polyline(static_cast<unsigned>(points.size()), points.data());
    }
    template <class Points> void area(const Points& corners, const IPEInk& ink)
    {
        polygon(corners, ink, kFilled);
    }
    void frame(const IPEBackgroundBounds& corners, const IPEInk& ink) { polygon(corners, ink, kNotFilled); }

    // Three frames around it, each fainter than the one before.
    void shadow(const IPEBackgroundBounds& bounds, ZrCmEntityColor colour)
    {
        const Along along(bounds);
        double out = 0;
        // `out` is 1, 2 and 3 in the three rounds, and `before` 0, 1 and 2. In the second, the top
        // line lies 2 pixels up and reaches 2 pixels past both ends, while the sides begin only 1
        // pixel up. Thus no corner is painted twice, which would look darker with such a
        // transparent ink.
        for (const double opacity : {0.13, 0.07, 0.04}) {
            const double before = out++; // corners belong to the top and the bottom alone
            const IPEInk ink{colour, opacity};
            line(bounds[0] + along(-out, out), bounds[1] + along(out, out), ink);
            line(bounds[1] + along(out, before), bounds[2] + along(out, -before), ink);
            line(bounds[3] + along(-out, -out), bounds[2] + along(out, -out), ink);
            line(bounds[0] + along(-out, before), bounds[3] + along(-out, -before), ink);
        }
    }

private:
    // Sets both colour and transparency before every shape, so that none inherits the ink of the
    // one before.
    void take(const IPEInk& ink)
    {
        ZrCmTransparency transparency;
        transparency.setAlphaPercent(ink.opacity);
        m_traits.setTrueColor(ink.colour);
        m_traits.setTransparency(transparency);
    }
    template <class Points> void polygon(const Points& corners, const IPEInk& ink, ZrGiFillType fill)
    {
        take(ink);
        // Set each time, because area() and frame() differ only in this and the traits keep the
        // last value.
        m_traits.setFillType(fill);
        m_geometry.polygon(static_cast<unsigned>(corners.size()), corners.data());
    }

    ZrGiViewportGeometry& m_geometry;
    ZrGiSubEntityTraits& m_traits;
    // The look as it was on entry, for the destructor.
    const ZrCmEntityColor m_colour;
    const ZrCmTransparency m_transparency;
    const ZrGiFillType m_fill;
    const unsigned m_flags;
};
} // namespace

void ZrDcIPEEditorTransient::viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits)
{
    Brush brush(geometry, traits);
    // Draws outlines alone, whatever isVisible says, as that concerns only the fill and the line.
    for (const IPEBackground& each : m_frames)
        brush.frame(each.bounds, each.frame);
}

void ZrDcIPEBackgroundTransient::viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits)
{
    // Also guards front() below, which needs at least one element.
    if (m_backgrounds.empty())
        return;
    Brush brush(geometry, traits);
    for (const IPEBackground& each : m_backgrounds) {
        // The shadow doesn't depend on isVisible, and takes its colour from the frame.
        if (m_hasShadow)
            brush.shadow(each.bounds, each.frame.colour);
        if (each.isVisible)
            brush.area(each.bounds, each.fill);
    }
    // A second pass, so that the lines come after the fills of all backgrounds. The first
    // background gives the direction for every one, so they have to run the same way. Each line
    // lies a pixel below the top edge and ends a pixel short of both sides.
    const Along along(m_backgrounds.front().bounds);
    for (const IPEBackground& each : m_backgrounds)
        if (each.isVisible)
            brush.line(each.bounds[0] + along(1, -1), each.bounds[1] + along(-1, -1), each.line);
}

void ZrDcIPEBackgroundCornerGripTransient::viewportDrawFunc(ZrGiViewportGeometry& geometry,
                                                            ZrGiSubEntityTraits& traits)
{
    Brush brush(geometry, traits);
    for (const IPEBackgroundCornerGrip& grip : m_grips)
        for (const IPELine& line : grip.lines)
            brush.line(line.from, line.to, grip.ink);
}

void ZrDcIPERulerBackgroundTransient::viewportDrawFunc(ZrGiViewportGeometry& geometry,
                                                       ZrGiSubEntityTraits& traits)
{
    Brush brush(geometry, traits);
    if (m_hasShadow)
        brush.shadow(m_bounds, m_border.colour);
    // The fill comes before the frame, which shares its edges and would otherwise be partly
    // covered.
    brush.area(m_bounds, m_fill);
    brush.frame(m_bounds, m_border);
}

void ZrDcIPERulerYardsticksTransient::viewportDrawFunc(ZrGiViewportGeometry& geometry,
                                                       ZrGiSubEntityTraits& traits)
{
    if (m_yardsticks.empty())
        return;
    Brush brush(geometry, traits);
    const Along along(m_yardsticks.front().bounds);
    for (const IPERulerYardstick& each : m_yardsticks) {
        // Bound by position: the end of the bottom edge comes before its start.
        const auto& [topStart, topEnd, bottomEnd, bottomStart] = each.bounds;
        brush.frame(each.bounds, each.ink);
        // One shade lies just inside the top edge, the other just below the bottom one, outside
        // the frame.
        brush.line(topStart + along(1, -1), topEnd + along(-1, -1), each.shade);
        brush.line(bottomStart + along(0, -1), bottomEnd + along(0, -1), each.shade);
        for (const IPELine& tick : each.ticks) {
            // The shade carries the tick on for 2 pixels beyond its `to` end; the tick itself
            // follows in full ink.
            brush.line(tick.to, tick.to + along(0, -2), each.shade);
            brush.line(tick.from, tick.to, each.ink);
        }
    }
}

void ZrDcIPERulerTabsTransient::viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits)
{
    if (m_tabs.empty())
        return;
    Brush brush(geometry, traits);
    for (const IPEBackgroundBounds& tab : m_tabs)
        brush.area(tab, m_fill);
    // Only the last tab gets the line, a pixel below its top edge, so the order of the list
    // matters.
    const IPEBackgroundBounds& last = m_tabs.back();
    const Along along(last);
    brush.line(last[0] + along(0, -1), last[1] + along(0, -1), m_line);
}

void ZrDcIPERulerGripTransient::viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits)
{
    Brush brush(geometry, traits);
    for (const IPERulerGrip& grip : m_grips) {
        brush.area(grip.triangle, m_fill);
        // A grip may come without an outline; its triangle is filled in either case.
        if (!grip.outline.empty())
            brush.path(grip.outline, m_outline);
    }
}
