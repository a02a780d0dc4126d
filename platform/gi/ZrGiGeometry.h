// The strokes, faces and texts that a drawable may draw. Coordinates are those of the innermost pushed
// transform. A primitive that answers true asks the drawable to stop drawing.
#pragma once

#include <cstdint>

#include "geometry/matrices.h"
#include "gi/codes.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrRxClass.h"

// Named but not defined: they are passed by pointer or reference, which needs no more. A file that
// makes or opens one must include its header. The codes are included whole, since their
// enumerators serve as default arguments here.
struct resbuf;
class ZrDbPolyline;
class ZrGeCurve3d;
class ZrGeCurve2d;
class ZrGiClipBoundary;
class ZrGiDrawable;
class ZrGiEdgeData;
class ZrGiFaceData;
class ZrGiImageBGRA32;
class ZrGiPolyline;
class ZrGiTextStyle;
class ZrGiVertexData;
class ZrCmEntityColor;
class ZrCmTransparency;

// What a context must supply is pure. The rest has bodies in the base, and the inline ones do
// nothing but answer false. For a stroke that also means "go on", so a drawable can't tell from
// the answer whether anything was drawn.
class ZrGiGeometry : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrGiGeometry)

public:
    // With one bit a pixel is either seen or not; with eight there are 256 steps from one to the
    // other.
    enum TransparencyMode : int { kOpaquePixels = 0, kOneBitAlpha = 1, kEightBitAlpha = 2 };

    virtual void getModelToWorldTransform(ZrGeMatrix3d& matrix) const = 0;
    virtual void getWorldToModelTransform(ZrGeMatrix3d& matrix) const = 0;
    // Each push needs its pop, also where a drawable leaves early because a primitive answered
    // true; otherwise later coordinates are read in the wrong transform.
    virtual ZrGeMatrix3d pushModelTransform(const ZrGeVector3d& normal) = 0;
    virtual ZrGeMatrix3d pushModelTransform(const ZrGeMatrix3d& matrix) = 0;
    // The one pop for transforms: models, positions, scales and orientations share it, so they
    // come off in the reverse order of their pushes. Clip boundaries have a pop of their own.
    virtual ZrGeMatrix3d popModelTransform() = 0;
    // The behaviour decides what the offset is measured in. With kPositionInViewport (0.5, 0.5) is
    // the middle of the viewport; with kPositionOnScreen the same numbers are half a pixel.
    virtual ZrGeMatrix3d pushPositionTransform(ZrGiPositionTransformBehavior, const ZrGePoint3d& offset) = 0;
    virtual ZrGeMatrix3d pushPositionTransform(ZrGiPositionTransformBehavior, const ZrGePoint2d& offset) = 0;
    // Here too the behaviour gives the unit: with kScaleOfViewport 0.25 across a viewport 800
    // pixels wide stands for 200 pixels, with kScaleInPixels for a quarter of one.
    virtual ZrGeMatrix3d pushScaleTransform(ZrGiScaleTransformBehavior, const ZrGePoint3d& extents) = 0;
    virtual ZrGeMatrix3d pushScaleTransform(ZrGiScaleTransformBehavior, const ZrGePoint2d& extents) = 0;
    virtual ZrGeMatrix3d pushOrientationTransform(ZrGiOrientationTransformBehavior) = 0;

    virtual bool circle(const ZrGePoint3d& centre, double radius, const ZrGeVector3d& normal) = 0;
    // Through three points. If they lie on one line there is no such circle, so a caller should
    // look for that first.
    virtual bool circle(const ZrGePoint3d& p1, const ZrGePoint3d& p2, const ZrGePoint3d& p3) = 0;
    // The type says what belongs to the arc: the curve alone, the sector between its two radii, or
    // the piece that its chord cuts off.
    virtual bool circularArc(const ZrGePoint3d& centre, double radius, const ZrGeVector3d& normal,
                             const ZrGeVector3d& start, double sweep, ZrGiArcType = kArcAlone) = 0;
    virtual bool circularArc(const ZrGePoint3d& start, const ZrGePoint3d& point, const ZrGePoint3d& end,
                             ZrGiArcType = kArcAlone) = 0;
    // A default argument is taken from the type through which the call is made, not from the
    // override that runs. Overrides should therefore repeat these defaults unchanged.
    virtual bool polyline(unsigned count, const ZrGePoint3d* points, const ZrGeVector3d* normal = nullptr,
                          long long marker = -1) = 0;
    // For runs that need a linetype of their own or a marker for each segment. The polyline
    // borrows its arrays, so they must live until the call is over.
    virtual bool polyline(const ZrGiPolyline& polyline) = 0;
    // Here count is the number of polylines; each one knows how many points it has.
    virtual bool polyPolyline(unsigned count, const ZrGiPolyline* polylines);
    virtual bool polygon(unsigned count, const ZrGePoint3d* points) = 0;
    // The points of the groups follow each other without gaps, and the counts cut them up: with
    // pointCounts {4, 3} the first four belong to group 0 and the next three to group 1, so seven
    // must be there.
    virtual bool polyPolygon(unsigned groups, const unsigned* positionCounts, const ZrGePoint3d* positions,
                             const unsigned* pointCounts, const ZrGePoint3d* points,
                             const ZrCmEntityColor* outlineColors = nullptr,
                             const int* outlineTypes = nullptr, const ZrCmEntityColor* fillColors = nullptr,
                             const ZrCmTransparency* fillOpacities = nullptr) = 0;
    // The points come row by row. With 3 rows and 4 columns there are 12 points and 6 faces, and 3
    // * 3 edges along the rows plus 2 * 4 along the columns: arrays of edge data then need 17
    // entries.
    virtual bool mesh(unsigned rows, unsigned columns, const ZrGePoint3d* points,
                      const ZrGiEdgeData* = nullptr, const ZrGiFaceData* = nullptr,
                      const ZrGiVertexData* = nullptr, bool autoNormals = true) = 0;
    // faceListSize counts the numbers in faceList, not the faces. Edge data goes by corners of
    // faces: a square and a triangle take 4 + 3 = 7 entries, even where they share an edge, which
    // then has two.
    virtual bool shell(unsigned count, const ZrGePoint3d* points, unsigned faceListSize, const int* faceList,
                       const ZrGiEdgeData* = nullptr, const ZrGiFaceData* = nullptr,
                       const ZrGiVertexData* = nullptr, const resbuf* = nullptr, bool autoNormals = true) = 0;
    // No length is passed, so the text must end with a null. Size, width and slant come as
    // arguments; the other overload has them in its style.
    virtual bool text(const ZrGePoint3d& position, const ZrGeVector3d& normal, const ZrGeVector3d& direction,
                      double height, double width, double oblique, const wchar_t* text) = 0;
    virtual bool text(const ZrGePoint3d& position, const ZrGeVector3d& normal, const ZrGeVector3d& direction,
                      const wchar_t* text, int length, bool raw, const ZrGiTextStyle& style) = 0;
    // Endless both ways, while a ray starts at p1 and runs on through p2. The points give a
    // direction and no length, so they must differ.
    virtual bool xline(const ZrGePoint3d& p1, const ZrGePoint3d& p2) = 0;
    virtual bool ray(const ZrGePoint3d& p1, const ZrGePoint3d& p2) = 0;
    virtual bool pline(const ZrDbPolyline& polyline, unsigned from = 0, unsigned count = 0) = 0;
    virtual bool draw(ZrGiDrawable* drawable) = 0;

    // Not every context can do these.
    virtual bool image(const ZrGiImageBGRA32&, const ZrGePoint3d&, const ZrGeVector3d&, const ZrGeVector3d&,
                       TransparencyMode = kEightBitAlpha)
    {
        return false;
    }
    virtual bool rowOfDots(int, const ZrGePoint3d&, const ZrGeVector3d&) { return false; }
    virtual bool ellipticalArc(const ZrGePoint3d&, const ZrGeVector3d&, double, double, double, double,
                               double, ZrGiArcType = kArcAlone)
    {
        return false;
    }
    // Pure, unlike its neighbours: a context has to say what it does about clipping. Pair it with
    // popClipBoundary, which popModelTransform doesn't replace.
    virtual bool pushClipBoundary(ZrGiClipBoundary*) = 0;
    virtual void popClipBoundary() = 0;
    // The compiler doesn't check the 2: an array parameter is a pointer, and the caller must see
    // to it that two points are there.
    virtual bool worldLine(const ZrGePoint3d ends[2]);
    virtual bool polypoint(unsigned count, const ZrGePoint3d* points, const ZrGeVector3d* normals = nullptr,
                           const long long* markers = nullptr);
    virtual bool ownerDraw(void*, const ZrGePoint3d&, const ZrGeVector3d&, const ZrGeVector3d&)
    {
        return false;
    }
    // One closed edge of the area that the fill of the traits is for. False: there is none, or no context for
    // it; then lines have to do.
    virtual bool edge(const ZrArray<const ZrGeCurve2d*>&) { return false; }
    virtual bool curve(const ZrGeCurve3d*) { return false; }
};

class ZrGiWorldGeometry : public ZrGiGeometry
{
    ZR_RX_MEMBERS(ZrGiWorldGeometry)

public:
    virtual void setExtents(ZrGePoint3d* newExtents) const = 0;
    virtual void startAttributesSegment() = 0;
};

// Points in the eye's coordinates, or in those of the display.
class ZrGiViewportGeometry : public ZrGiGeometry
{
    ZR_RX_MEMBERS(ZrGiViewportGeometry)

public:
    // For points that are already in the eye's coordinates; ZrGiViewport::getModelToEyeTransform
    // gives the matrix that takes them there.
    virtual bool polylineEye(unsigned count, const ZrGePoint3d* points) = 0;
    virtual bool polygonEye(unsigned count, const ZrGePoint3d* points) = 0;
    // ZrGiViewport::getViewportDcCorners tells which part of these coordinates the viewport
    // covers.
    virtual bool polylineDc(unsigned count, const ZrGePoint3d* points) = 0;
    virtual bool polygonDc(unsigned count, const ZrGePoint3d* points) = 0;
    // On the display; the pixels are taken at once.
    virtual bool rasterImageDc(const ZrGiImageBGRA32&, const ZrGePoint3d&, const ZrGeVector3d&,
                               const ZrGeVector3d&, TransparencyMode = kEightBitAlpha,
                               bool isSmooth = true) = 0;
    // What only a foreign program can draw, in pixels of the viewport with that window number.
    virtual bool ownerDrawDc(int /*viewport*/, int /*left*/, int /*top*/, int /*right*/, int /*bottom*/,
                             const void* /*object*/)
    {
        return false;
    }
};
