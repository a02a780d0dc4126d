// A run of points with what belongs to it. It borrows all it points to.
#pragma once

#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"

class ZrGiPolyline
{
public:
    ZrGiPolyline(unsigned points, const ZrGePoint3d* vertices, const ZrGeVector3d* normal = nullptr,
                 long long marker = -1, ZrDbObjectId linetype = {})
        : m_points(points), m_vertices(vertices), m_normal(normal), m_marker(marker), m_linetype(linetype)
    {
    }

    // One for each segment, in place of numbers that go up.
    void setMarkers(const long long* markers) { m_markers = markers; }
    const long long* markers() const { return m_markers; }
    // Else its linetype begins anew in each segment.
    void setPatternGoesOn(bool on) { m_patternGoesOn = on; }
    bool patternGoesOn() const { return m_patternGoesOn; }

    unsigned points() const { return m_points; }
    const ZrGePoint3d* vertices() const { return m_vertices; }
    const ZrGeVector3d* normal() const { return m_normal; } // null when it doesn't matter
    long long marker() const { return m_marker; }           // -1: none
    ZrDbObjectId linetype() const { return m_linetype; }    // null: that of the traits

private:
    unsigned m_points;
    const ZrGePoint3d* m_vertices;
    const ZrGeVector3d* m_normal;
    long long m_marker;
    ZrDbObjectId m_linetype;
    const long long* m_markers = nullptr;
    bool m_patternGoesOn = true;
};
