// What drawables call to draw: hands all on to the context.
#pragma once

#include "drawcontext/ZrGiContextImp.h"
#include "geometry/classic_transforms.h"
#include "geometry/matrices.h"
#include "gi/ZrGiWorldDraw.h"

// Nearly all calls go straight to the context, so world and viewport geometry behave alike unless
// a derived class overrides something. No transform is stored here: the one in force is the shared
// matrix mp, which is read anew at each query. The results of the drawing calls are the context's
// own and are passed on unchanged.
template <class Base> class ZrGiGeometryImp : public Base
{
public:
    explicit ZrGiGeometryImp(ZrGiContextImp& context) : m_context(context) {}

    void getModelToWorldTransform(ZrGeMatrix3d& matrix) const override { matrix = toMatrix(mp); }
    // Inverts a copy, so mp itself stays as it is. The transform in force must have an inverse,
    // which one that flattens a direction has not.
    void getWorldToModelTransform(ZrGeMatrix3d& matrix) const override
    {
        matrix = toMatrix(mp);
        matrix.invert();
    }
    // mp is read after the push, so the caller gets the whole transform now in force and not the
    // one it handed in. The same holds for the overload below and for the pop, which gives what is
    // in force afterwards.
    ZrGeMatrix3d pushModelTransform(const ZrGeVector3d& normal) override
    {
        m_context.pushModelTransform(normal);
        return toMatrix(mp);
    }
    ZrGeMatrix3d pushModelTransform(const ZrGeMatrix3d& matrix) override
    {
        m_context.pushModelTransform(matrix);
        return toMatrix(mp);
    }
    ZrGeMatrix3d popModelTransform() override
    {
        m_context.popModelTransform();
        return toMatrix(mp);
    }
    // Unlike the model transforms above, the matrix returned for position, scale and orientation
    // is the one that the context reports, not a fresh reading of mp.
    ZrGeMatrix3d pushPositionTransform(ZrGiPositionTransformBehavior behavior,
                                       const ZrGePoint3d& offset) override
    {
        return m_context.pushPositionTransform(behavior, offset);
    }
    ZrGeMatrix3d pushPositionTransform(ZrGiPositionTransformBehavior behavior,
                                       const ZrGePoint2d& offset) override
    {
        return m_context.pushPositionTransform(behavior, {offset.x, offset.y, 0});
    }
    ZrGeMatrix3d pushScaleTransform(ZrGiScaleTransformBehavior behavior, const ZrGePoint3d& extents) override
    {
        return m_context.pushScaleTransform(behavior, extents);
    }
    // The missing third extent becomes 1, where the missing third offset above becomes 0: the
    // neutral values of a scale and of a shift.
    ZrGeMatrix3d pushScaleTransform(ZrGiScaleTransformBehavior behavior, const ZrGePoint2d& extents) override
    {
        return m_context.pushScaleTransform(behavior, {extents.x, extents.y, 1});
    }
    ZrGeMatrix3d pushOrientationTransform(ZrGiOrientationTransformBehavior behavior) override
    {
        return m_context.pushOrientationTransform(behavior);
    }

    bool circle(const ZrGePoint3d& centre, double radius, const ZrGeVector3d& normal) override
    {
        return m_context.circle(centre, radius, normal);
    }
    bool circle(const ZrGePoint3d& p1, const ZrGePoint3d& p2, const ZrGePoint3d& p3) override;
    bool circularArc(const ZrGePoint3d& centre, double radius, const ZrGeVector3d& normal,
                     const ZrGeVector3d& start, double sweep, ZrGiArcType type) override
    {
        return m_context.arc(centre, radius, normal, start, sweep, type);
    }
    bool circularArc(const ZrGePoint3d& start, const ZrGePoint3d& point, const ZrGePoint3d& end,
                     ZrGiArcType type) override;
    bool ellipticalArc(const ZrGePoint3d& centre, const ZrGeVector3d& normal, double majorRadius,
                       double minorRadius, double start, double end, double tilt, ZrGiArcType type) override
    {
        return m_context.ellipticalArc(centre, normal, majorRadius, minorRadius, start, end, tilt, type);
    }
    // The false leaves the line open between its last and first point. The box that stands for a
    // text in QTEXTMODE takes the same way into the context with true, and so gets its fourth side
    // from four points.
    bool polyline(unsigned count, const ZrGePoint3d* points, const ZrGeVector3d* normal,
                  long long marker) override
    {
        return m_context.polyline(count, points, normal, false, marker);
    }
    bool polyline(const ZrGiPolyline& polyline) override { return m_context.polyline(polyline); }
    bool polyPolyline(unsigned count, const ZrGiPolyline* polylines) override
    {
        return m_context.polyPolyline(count, polylines);
    }
    bool polygon(unsigned count, const ZrGePoint3d* points) override
    {
        return m_context.polygon(count, points);
    }
    bool polyPolygon(unsigned groups, const unsigned* positionCounts, const ZrGePoint3d* positions,
                     const unsigned* pointCounts, const ZrGePoint3d* points,
                     const ZrCmEntityColor* outlineColors, const int* outlineTypes,
                     const ZrCmEntityColor* fillColors, const ZrCmTransparency* fillOpacities) override;
    // The vertex data and the last flag are dropped, so normals or colours given per vertex have
    // no effect on a mesh. A shell does hand its vertex data on, but drops the other two
    // arguments.
    bool mesh(unsigned rows, unsigned columns, const ZrGePoint3d* points, const ZrGiEdgeData* edges,
              const ZrGiFaceData* faces, const ZrGiVertexData*, bool) override
    {
        return m_context.mesh(rows, columns, points, edges, faces);
    }
    bool shell(unsigned count, const ZrGePoint3d* points, unsigned listSize, const int* list,
               const ZrGiEdgeData* edges, const ZrGiFaceData* faces, const ZrGiVertexData* vertices,
               const resbuf*, bool) override
    {
        return m_context.shell(count, points, listSize, list, edges, faces, vertices);
    }
    // A null curve draws nothing and gives false, without a call of the context, which takes a
    // reference and could not be given one.
    bool curve(const ZrGeCurve3d* curve) override { return curve && m_context.curve(*curve); }
    bool edge(const ZrArray<const ZrGeCurve2d*>& loop) override { return m_context.edge(loop); }
    bool text(const ZrGePoint3d& position, const ZrGeVector3d& normal, const ZrGeVector3d& direction,
              double height, double width, double oblique, const wchar_t* text) override;
    bool text(const ZrGePoint3d& position, const ZrGeVector3d& normal, const ZrGeVector3d& direction,
              const wchar_t* text, int length, bool raw, const ZrGiTextStyle& style) override
    {
        return m_context.text(position, normal, direction, text, length, raw, style);
    }
    bool image(const ZrGiImageBGRA32& image, const ZrGePoint3d& position, const ZrGeVector3d& u,
               const ZrGeVector3d& v, ZrGiGeometry::TransparencyMode mode) override
    {
        return m_context.image(image, position, u, v, mode);
    }
    bool rowOfDots(int count, const ZrGePoint3d& first, const ZrGeVector3d& step) override
    {
        return m_context.rowOfDots(count, first, step);
    }
    // A line and a ray share one method of the context. With true the line runs endlessly both
    // ways through the two points; with false, for the ray, it begins at p1 and passes through p2.
    bool xline(const ZrGePoint3d& p1, const ZrGePoint3d& p2) override
    {
        return m_context.xlineOrRay(p1, p2, true);
    }
    bool ray(const ZrGePoint3d& p1, const ZrGePoint3d& p2) override
    {
        return m_context.xlineOrRay(p1, p2, false);
    }
    bool pline(const ZrDbPolyline& polyline, unsigned from, unsigned count) override
    {
        return m_context.pline(polyline, from, count);
    }
    // The result tells whether the regeneration is to stop, asked after the drawable has been
    // drawn, since drawing it may be what took the time in which the user stopped it.
    bool draw(ZrGiDrawable* drawable) override
    {
        m_context.draw(drawable);
        return m_context.regenAbort();
    }
    // False for a null boundary, of which the context learns nothing. popClipBoundary() makes no
    // such check, so it may only follow a push that has reached the context; otherwise it would go
    // to a boundary pushed earlier.
    bool pushClipBoundary(ZrGiClipBoundary* boundary) override
    {
        return boundary && m_context.pushClipBoundary(*boundary);
    }
    void popClipBoundary() override { m_context.popClipBoundary(); }

protected:
    ZrGiContextImp& m_context;
};

class ZrGiWorldGeometryImp : public ZrGiGeometryImp<ZrGiWorldGeometry>
{
public:
    using ZrGiGeometryImp::ZrGiGeometryImp;
    // When the polyline is left to its vertices, this gives true at once and the context is not
    // asked to draw anything. In the other case the result is that of the common method.
    bool pline(const ZrDbPolyline& polyline, unsigned from, unsigned count) override
    {
        return isLeftToItsVertices() || ZrGiGeometryImp::pline(polyline, from, count);
    }
    void setExtents(ZrGePoint3d* corners) const override;
    void startAttributesSegment() override { m_context.startAttributesSegment(); }

private:
    // An old polyline, while only what can be selected of it is drawn.
    bool isLeftToItsVertices() const;
};

// Adds calls whose points are given in eye coordinates (Eye) or display coordinates (Dc), where
// the inherited ones take them in the coordinates of the model transform.
class ZrGiViewportGeometryImp : public ZrGiGeometryImp<ZrGiViewportGeometry>
{
public:
    using ZrGiGeometryImp::ZrGiGeometryImp;
    bool polylineEye(unsigned count, const ZrGePoint3d* points) override;
    bool polygonEye(unsigned count, const ZrGePoint3d* points) override;
    bool polylineDc(unsigned count, const ZrGePoint3d* points) override;
    bool polygonDc(unsigned count, const ZrGePoint3d* points) override;
    bool rasterImageDc(const ZrGiImageBGRA32& image, const ZrGePoint3d& origin, const ZrGeVector3d& u,
                       const ZrGeVector3d& v, TransparencyMode mode, bool isSmooth) override;
    bool ownerDrawDc(int viewport, int left, int top, int right, int bottom, const void* object) override;
};
