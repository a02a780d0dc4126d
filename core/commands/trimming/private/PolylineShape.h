// The vertices of a light polyline, worked on and written back as a whole. Plane coordinates.
#pragma once

#include <memory>
#include <vector>

#include "database/ZrDbPolyline.h"
#include "trimming/private/corners.h"

class PolylineShape
{
public:
    struct Vertex {
        ZrGePoint2d point;
        double bulge = 0, startWidth = 0, endWidth = 0; // of the segment that begins here
        int identifier = 0;
    };

    explicit PolylineShape(const ZrDbPolyline& polyline);
    PolylineShape(const ZrDbCurve& lineOrArc, const PolylineShape& plane); // one segment in the other's plane
    Zorv::ErrorStatus writeTo(ZrDbPolyline& polyline) const;

    int count() const { return static_cast<int>(vertices.size()); }
    int segments() const { return isClosed ? count() : count() - 1; }
    int next(int vertex) const { return (vertex + 1) % count(); }
    bool isArc(int segment) const;
    int segmentAt(const ZrGePoint3d& place) const;       // the nearest one
    std::unique_ptr<ZrDbCurve> segment(int index) const; // a line or an arc; null: it has no length

    // Both segments end at the corner, which takes the place of all that lies between them.
    // Where the second one is then.
    int putCorner(int first, int second, const Corner& corner);
    void dropUsedUpSegments(); // corners have left nothing of them: slots have round ends
    // Only what comes before the segment, or after it, and the segment up to the place.
    void cutAt(int segment, const ZrGePoint3d& place, bool keepsStart);
    void reverse();
    void layInto(const PolylineShape& plane); // in which it lies already, as seen from there
    // On over the corner into the other one: it begins where that ends.
    void append(const PolylineShape& other, const Corner& corner);

    ZrGePoint3d placeOf(int vertex) const
    {
        return inSpace(vertices[static_cast<std::size_t>(vertex)].point);
    }

    std::vector<Vertex> vertices;
    bool isClosed = false;

private:
    std::size_t beginningLike(const ZrDbPolyline& before) const;
    ZrGePoint2d inPlane(const ZrGePoint3d& place) const;
    ZrGePoint3d inSpace(const ZrGePoint2d& place) const;
    double bulgeOf(const Corner& corner) const;
    void endSegment(int segment, const ZrGePoint2d& place);   // there
    void beginSegment(int segment, const ZrGePoint2d& place); // there, its vertex moves
    double partOfBulge(int segment, const ZrGePoint2d& from, const ZrGePoint2d& to) const;

    ZrGeVector3d m_normal;
    double m_elevation = 0;
};
