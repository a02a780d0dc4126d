/*
 * Holds the shapes of simple transients and hands them to the geometry when a viewport is drawn.
 * Constructors only store what they get; nothing appears until the manager calls viewportDrawFunc
 * or subViewportDraw. Drawing goes through traits that may serve several drawables in turn, so a
 * function sets its colour before its geometry, and a line pattern is put back by
 * LinePatternScope. The pixel shapes are flat, with the z axis as their normal where one is
 * needed.
 */
#include "transients/transient_kinds.h"

#include <cmath>

#include "database/ZrDbPolyline.h"

// The second argument names the base class, so a changed base in the header has to be changed
// here, too.
ZR_RX_QUEUED_CLASS(ZrDcVectorTransient, L"ZrDcTransient", nullptr)
ZR_RX_QUEUED_CLASS(ZrDcBlipTransient, L"ZrDcVectorTransient", nullptr)
ZR_RX_QUEUED_CLASS(ZrDcGrdrawTransient, L"ZrDcTransient", nullptr)
ZR_RX_QUEUED_CLASS(ZrDcPolypointTransient, L"ZrDcTransient", nullptr)
ZR_RX_QUEUED_CLASS(ZrDcPolylineTransient, L"ZrDcTransient", nullptr)
ZR_RX_QUEUED_CLASS(ZrDcCircleTransient, L"ZrDcTransient", nullptr)
ZR_RX_QUEUED_CLASS(ZrDcPolygonTransient, L"ZrDcTransient", nullptr)
ZR_RX_QUEUED_CLASS(ZrDcRowOfDotsTransient, L"ZrDcTransient", nullptr)
ZR_RX_QUEUED_CLASS(ZrDcEllipticalArcTransient, L"ZrDcTransient", nullptr)
ZR_RX_QUEUED_CLASS(ZrPolylineTransient, L"ZrTransient", nullptr)
ZR_RX_QUEUED_CLASS(ZrDcOwnerDraw, L"ZrTransient", nullptr)

namespace
{
unsigned count(const TransientPoints& points)
{
    return static_cast<unsigned>(points.size());
}

// What is drawn next in a compound has its own pattern.
class LinePatternScope
{
public:
    // Pattern 0 sets nothing: the line then takes the pattern that the traits already have.
    LinePatternScope(ZrGiSubEntityTraits& traits, int pattern)
        : m_traits(traits), m_before(traits.linePattern())
    {
        if (pattern)
            m_traits.setLinePattern(pattern);
    }
    // Runs on every way out of the drawing function, early returns included.
    ~LinePatternScope() { m_traits.setLinePattern(m_before); }
    LinePatternScope(const LinePatternScope&) = delete;
    LinePatternScope& operator=(const LinePatternScope&) = delete;

private:
    ZrGiSubEntityTraits& m_traits;
    const int m_before;
};
} // namespace

ZrDcVectorTransient::ZrDcVectorTransient(const ZrGePoint3d& from, const ZrGePoint3d& to,
                                         ZrCmEntityColor colour)
{
    addVector(from, to, colour);
}

void ZrDcVectorTransient::addVector(const ZrGePoint3d& from, const ZrGePoint3d& to, ZrCmEntityColor colour)
{
    m_vectors.push_back({{from, to}, colour});
}

void ZrDcVectorTransient::viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits)
{
    for (const Vector& vector : m_vectors) {
        // Set anew for each line, because each has a colour of its own.
        traits.setTrueColor(vector.colour);
        geometry.polyline(2, vector.ends);
    }
}

std::unique_ptr<ZrVqInCanvasControl> ZrDcBlipTransient::newInCanvasUIControl() const
{
    return std::make_unique<ZrVqInCanvasControl>(this, ZrVqInCanvasControl::kAutomatic);
}

ZrDcGrdrawTransient::ZrDcGrdrawTransient(const ZrGePoint3d& from, const ZrGePoint3d& to,
                                         ZrCmEntityColor colour)
    : m_ends{from, to}, m_colour(colour)
{
}

bool ZrDcGrdrawTransient::isSameLine(const ZrDcGrdrawTransient& other) const
{
    // The direction counts: a line from A to B isn't the same as one from B to A.
    return m_colour == other.m_colour && m_ends[0].isEqualTo(other.m_ends[0]) &&
           m_ends[1].isEqualTo(other.m_ends[1]);
}

std::size_t ZrDcGrdrawTransient::key() const
{
    // Places are rounded to a sixteenth of a pixel, so that tiny differences mostly vanish: 10.5
    // becomes 168.
    constexpr double perPixel = 16;
    constexpr std::size_t factor = 1000003;
    std::size_t key = 0;
    // Mixes x and y of both ends in turn. The line from (0, 0) to (1, 0) gives 0, 0, 16, 0 and so
    // the key 16 * 1000003 = 16000048. Negative places and large products wrap around, which is
    // well defined for unsigned numbers. Colour and z are left out, so different lines can share a
    // key and isSameLine has to decide.
    for (const ZrGePoint3d& end : m_ends)
        for (const double place : {end.x, end.y})
            key = key * factor + static_cast<std::size_t>(std::llround(place * perPixel));
    return key;
}

void ZrDcGrdrawTransient::viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits)
{
    traits.setTrueColor(m_colour);
    geometry.polyline(2, m_ends);
}

ZrDcPolypointTransient::ZrDcPolypointTransient(TransientPoints points, ZrCmEntityColor colour)
    : m_points(std::move(points)), m_colour(colour)
{
}

void ZrDcPolypointTransient::viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits)
{
    traits.setTrueColor(m_colour);
    if (!m_points.empty())
        geometry.polypoint(count(m_points), m_points.data());
}

ZrDcPolylineTransient::ZrDcPolylineTransient(TransientPoints points, ZrCmEntityColor colour, bool closed,
                                             double width, ZrCmTransparency transparency, int linePattern)
    : m_points(std::move(points)), m_colour(colour), m_width(width), m_transparency(transparency),
      m_linePattern(linePattern)
{
    // Closed by repeating the first point: three points become four, and both ways of drawing
    // below need no flag for it. The test for empty protects front(), which needs an element.
    if (closed && !m_points.empty())
        m_points.push_back(m_points.front());
}

void ZrDcPolylineTransient::viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits)
{
    if (m_points.empty())
        return;
    traits.setTrueColor(m_colour);
    traits.setTransparency(m_transparency);
    // Lives until the end of the function, so it covers the thin and the wide line alike.
    const LinePatternScope pattern(traits, m_linePattern);
    // The thin line keeps the z of its points; the wide one is built from x and y only.
    if (m_width <= 0) {
        geometry.polyline(count(m_points), m_points.data());
        return;
    }
    ZrDbPolyline wide(count(m_points));
    // Straight pieces, with the same width at both ends of each.
    for (unsigned i = 0; i < count(m_points); ++i)
        wide.addVertexAt(i, {m_points[i].x, m_points[i].y}, 0, m_width, m_width);
    geometry.pline(wide);
}

ZrDcCircleTransient::ZrDcCircleTransient(const ZrGePoint3d& centre, double radius, ZrCmEntityColor colour,
                                         ZrCmTransparency transparency, signed char widthInPixels,
                                         int linePattern)
    : m_centre(centre), m_radius(radius), m_colour(colour), m_transparency(transparency),
      m_widthInPixels(widthInPixels), m_linePattern(linePattern)
{
}

void ZrDcCircleTransient::viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits)
{
    traits.setTrueColor(m_colour);
    traits.setTransparency(m_transparency);
    const ZrDb::LineWeight weight = traits.lineWeight(); // of what is drawn next in a compound
    const unsigned flags = traits.drawFlags();
    // A width of 0 is above hairline (-1) and is therefore set like any other width.
    if (m_widthInPixels > hairline) {
        traits.setDrawFlags(flags & ~ZrGiDrawFlag::Hairline);
        traits.setLineWeight(ZrDb::kWidthInPixels, m_widthInPixels);
        traits.setFillType(kNotFilled);
    }
    const LinePatternScope pattern(traits, m_linePattern);
    geometry.circle(m_centre, m_radius, ZrGeVector3d::kZAxis);
    // Weight and flags go back to what was read before the drawing, also when no width was set.
    traits.setLineWeight(weight);
    traits.setDrawFlags(flags);
}

ZrDcPolygonTransient::ZrDcPolygonTransient(TransientPoints points, ZrCmEntityColor colour,
                                           ZrCmTransparency transparency)
    : m_points(std::move(points)), m_colour(colour), m_transparency(transparency)
{
}

void ZrDcPolygonTransient::viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits)
{
    if (m_points.empty())
        return;
    traits.setTrueColor(m_colour);
    traits.setTransparency(m_transparency);
    const ZrGiFillType fill = traits.fillType(); // of what is drawn next in a compound
    const unsigned flags = traits.drawFlags();
    // Fill type and flags are changed only for this one polygon. The new flags are added to those
    // in force, which come back unchanged afterwards.
    traits.setFillType(kFilled);
    traits.setDrawFlags(flags | ZrGiDrawFlag::AlwaysFills | ZrGiDrawFlag::AlwaysTransparent);
    geometry.polygon(count(m_points), m_points.data());
    traits.setDrawFlags(flags);
    traits.setFillType(fill);
}

ZrDcRowOfDotsTransient::ZrDcRowOfDotsTransient(int count, const ZrGePoint3d& first, const ZrGeVector3d& step,
                                               ZrCmEntityColor colour)
    : m_count(count), m_first(first), m_step(step), m_colour(colour)
{
}

void ZrDcRowOfDotsTransient::viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits)
{
    traits.setTrueColor(m_colour);
    // A count of 0 or less draws nothing.
    if (m_count > 0)
        geometry.rowOfDots(m_count, m_first, m_step);
}

ZrDcEllipticalArcTransient::ZrDcEllipticalArcTransient(const Shape& shape, ZrCmEntityColor colour)
    : m_shape(shape), m_colour(colour)
{
}

void ZrDcEllipticalArcTransient::viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits)
{
    traits.setTrueColor(m_colour);
    geometry.ellipticalArc(m_shape.centre, ZrGeVector3d::kZAxis, m_shape.majorRadius, m_shape.minorRadius,
                           m_shape.start, m_shape.end, m_shape.tilt, m_shape.type);
}

ZrPolylineTransient::ZrPolylineTransient(TransientPoints points, ZrCmEntityColor colour, int linePattern)
    : m_points(std::move(points)), m_colour(colour), m_linePattern(linePattern)
{
}

void ZrPolylineTransient::update(TransientPoints points, ZrCmEntityColor colour, int linePattern)
{
    // Pattern and colour are taken over in any case, points only if their number fits. If four are
    // held and five arrive, the old four appear in the new colour. An empty list can't clear a
    // line that has points.
    m_linePattern = linePattern;
    m_colour = colour;
    if (m_points.empty() || points.size() == m_points.size())
        m_points = std::move(points);
}

// Whatever transform is in force.
void ZrPolylineTransient::subViewportDraw(ZrGiViewportDraw* draw)
{
    // Returns before the push, so that push and pop stay paired.
    if (m_points.empty())
        return;
    // The transform from world to model, pushed on top of the one in force, cancels it: if that
    // one moves everything by 5, this one moves by -5 first, and the points end up at their world
    // places.
    ZrGeMatrix3d toModel;
    draw->geometry().getWorldToModelTransform(toModel);
    draw->geometry().pushModelTransform(toModel);
    draw->subEntityTraits().setTrueColor(m_colour);
    const LinePatternScope pattern(draw->subEntityTraits(), m_linePattern);
    draw->geometry().polyline(count(m_points), m_points.data());
    draw->geometry().popModelTransform();
}

ZrDcOwnerDraw::ZrDcOwnerDraw(int viewport, const PixelRect& place, const Vrel::OwnerDraw* object)
    : m_viewport(viewport), m_place(place), m_object(object)
{
}

void ZrDcOwnerDraw::subViewportDraw(ZrGiViewportDraw* draw)
{
    // The corners go out as x1, y2, x2, y1, with the two y swapped against the order in
    // PixelRect's names. Without an object, as after the default constructor, nothing is drawn.
    if (m_object)
        draw->geometry().ownerDrawDc(m_viewport, m_place.x1, m_place.y2, m_place.x2, m_place.y1, m_object);
}
