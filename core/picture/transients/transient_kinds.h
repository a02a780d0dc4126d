// Transients for simple graphics. Those whose names begin with ZrDc draw in pixels of the viewport. One
// without points draws nothing; show a changed one with UpdateTransient. Line patterns are dashes in pixels;
// 0: solid.
#pragma once

#include <vector>

#include "gi/colour.h"
#include "graphics/vrel.h"
#include "transients/ZrTransient.h"

using TransientPoints = std::vector<ZrGePoint3d>;

// Any number of separate lines, each with its own colour, in one transient. They are drawn in the
// order in which they were added.
class ZrDcVectorTransient : public ZrDcTransient
{
    ZR_RX_MEMBERS(ZrDcVectorTransient)

public:
    ZrDcVectorTransient() = default;
    ZrDcVectorTransient(const ZrGePoint3d& from, const ZrGePoint3d& to, ZrCmEntityColor colour);
    void addVector(const ZrGePoint3d& from, const ZrGePoint3d& to, ZrCmEntityColor colour);
    // Empties only the list; lines can be added again to the same transient afterwards.
    void emptyVectors() { m_vectors.clear(); }

protected:
    void viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits) override;

private:
    // The ends lie side by side in an array, since it is passed as it is to polyline() as two
    // points.
    struct Vector {
        ZrGePoint3d ends[2];
        ZrCmEntityColor colour;
    };
    std::vector<Vector> m_vectors;
};

// The cross that BLIPMODE leaves at a point: one can click it.
class ZrDcBlipTransient : public ZrDcVectorTransient
{
    ZR_RX_MEMBERS(ZrDcBlipTransient)

public:
    std::unique_ptr<ZrVqInCanvasControl> newInCanvasUIControl() const override;
};

// A single line that a program draws and, drawn once more, takes away again.
class ZrDcGrdrawTransient : public ZrDcTransient
{
    ZR_RX_MEMBERS(ZrDcGrdrawTransient)

public:
    ZrDcGrdrawTransient(const ZrGePoint3d& from, const ZrGePoint3d& to, ZrCmEntityColor colour);
    bool isSameLine(const ZrDcGrdrawTransient& other) const;
    // Serves to find candidates quickly: equal keys are no proof, so compare with isSameLine as
    // well.
    std::size_t key() const; // the same for the same line

protected:
    void viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits) override;

private:
    // The start, then the end. Both isSameLine and key depend on this order.
    ZrGePoint3d m_ends[2];
    ZrCmEntityColor m_colour;
};

// Single points that share one colour and are handed over in one call.
class ZrDcPolypointTransient : public ZrDcTransient
{
    ZR_RX_MEMBERS(ZrDcPolypointTransient)

public:
    ZrDcPolypointTransient() = default;
    ZrDcPolypointTransient(TransientPoints points, ZrCmEntityColor colour);

protected:
    void viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits) override;

private:
    TransientPoints m_points;
    ZrCmEntityColor m_colour;
};

// A thin or wide line through its points. It has no setters, so one made by the default
// constructor stays empty unless another is assigned to it.
class ZrDcPolylineTransient : public ZrDcTransient
{
    ZR_RX_MEMBERS(ZrDcPolylineTransient)

public:
    ZrDcPolylineTransient() = default;
    ZrDcPolylineTransient(TransientPoints points, ZrCmEntityColor colour, bool closed = false,
                          double width = 0, ZrCmTransparency transparency = {}, int linePattern = 0);

protected:
    void viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits) override;

private:
    // Of a closed line the first point is here twice, at the front and at the back.
    TransientPoints m_points;
    ZrCmEntityColor m_colour;
    // In the units of the points; 0 or less gives the thin line.
    double m_width = 0;
    ZrCmTransparency m_transparency;
    int m_linePattern = 0;
};

class ZrDcCircleTransient : public ZrDcTransient
{
    ZR_RX_MEMBERS(ZrDcCircleTransient)

public:
    // Marks that no width is wanted. The drawing tests for a width above it, so 0 is a width and
    // not a second way to say hairline.
    static constexpr signed char hairline = -1;
    ZrDcCircleTransient() = default;
    ZrDcCircleTransient(const ZrGePoint3d& centre, double radius, ZrCmEntityColor colour,
                        ZrCmTransparency transparency = {}, signed char widthInPixels = hairline,
                        int linePattern = 0);

protected:
    void viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits) override;

private:
    ZrGePoint3d m_centre;
    double m_radius = 0;
    ZrCmEntityColor m_colour;
    ZrCmTransparency m_transparency;
    // Explicitly signed, because plain char is unsigned on some platforms and could not hold -1
    // there.
    signed char m_widthInPixels = hairline;
    int m_linePattern = 0;
};

// Filled, whatever FILLMODE says.
class ZrDcPolygonTransient : public ZrDcTransient
{
    ZR_RX_MEMBERS(ZrDcPolygonTransient)

public:
    ZrDcPolygonTransient() = default;
    ZrDcPolygonTransient(TransientPoints points, ZrCmEntityColor colour, ZrCmTransparency transparency = {});

protected:
    void viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits) override;

private:
    // Kept as given: unlike the closed polyline, the constructor doesn't repeat the first point.
    TransientPoints m_points;
    ZrCmEntityColor m_colour;
    ZrCmTransparency m_transparency;
};

// Dots at equal distances. Only the start, the step and the count are kept, so a long row takes no
// more memory than a short one; for uneven places there is ZrDcPolypointTransient.
class ZrDcRowOfDotsTransient : public ZrDcTransient
{
    ZR_RX_MEMBERS(ZrDcRowOfDotsTransient)

public:
    ZrDcRowOfDotsTransient(int count, const ZrGePoint3d& first, const ZrGeVector3d& step,
                           ZrCmEntityColor colour);

protected:
    void viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits) override;

private:
    int m_count;
    ZrGePoint3d m_first;
    ZrGeVector3d m_step;
    ZrCmEntityColor m_colour;
};

// An arc of an ellipse in the plane of the viewport, whose normal is fixed to the z axis when it
// is drawn.
class ZrDcEllipticalArcTransient : public ZrDcTransient
{
    ZR_RX_MEMBERS(ZrDcEllipticalArcTransient)

public:
    // Groups the values by name, since seven of them in a row, mostly doubles, would be easy to
    // swap in a call. Left alone, both radii are 0 and the type is kArcAlone.
    struct Shape { // radians
        ZrGePoint3d centre;
        double majorRadius = 0, minorRadius = 0;
        double start = 0, end = 0, tilt = 0;
        ZrGiArcType type = kArcAlone;
    };
    ZrDcEllipticalArcTransient(const Shape& shape, ZrCmEntityColor colour);

protected:
    void viewportDrawFunc(ZrGiViewportGeometry& geometry, ZrGiSubEntityTraits& traits) override;

private:
    Shape m_shape;
    ZrCmEntityColor m_colour;
};

// In world coordinates.
class ZrPolylineTransient : public ZrTransient
{
    ZR_RX_MEMBERS(ZrPolylineTransient)

public:
    ZrPolylineTransient() = default;
    ZrPolylineTransient(TransientPoints points, ZrCmEntityColor colour, int linePattern = 0);
    // Once it has points, others count only when they are as many.
    void update(TransientPoints points, ZrCmEntityColor colour, int linePattern = 0);

protected:
    // Overrides subViewportDraw, not viewportDrawFunc as the pixel classes do, because it has to
    // push a transform of its own around the line.
    void subViewportDraw(ZrGiViewportDraw* draw) override;

private:
    // Their number is settled by the first points that aren't empty; update() changes only their
    // places from then on.
    TransientPoints m_points;
    ZrCmEntityColor m_colour;
    int m_linePattern = 0;
};

// What only a foreign program can draw, in pixels of one viewport. The program keeps its object.
class ZrDcOwnerDraw : public ZrTransient
{
    ZR_RX_MEMBERS(ZrDcOwnerDraw)

public:
    ZrDcOwnerDraw() = default;
    ZrDcOwnerDraw(int viewport, const PixelRect& place, const Vrel::OwnerDraw* object);

protected:
    void subViewportDraw(ZrGiViewportDraw* draw) override;

private:
    // Only passed on to ownerDrawDc; drawing doesn't compare it with the viewport being drawn.
    int m_viewport = 0;
    PixelRect m_place;
    // Not owned and never deleted here, so it has to outlive the time in which this transient can
    // be drawn.
    const Vrel::OwnerDraw* m_object = nullptr;
};
