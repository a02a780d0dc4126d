// A box parallel to the axes. One to which nothing was added is invalid, never zero-sized.
#pragma once

#include "geometry/boxes.h"

class ZrDbExtents
{
public:
    ZrDbExtents() = default;
    ZrDbExtents(const ZrGePoint3d& a, const ZrGePoint3d& b) : m_box(a, b) {}

    bool isValid() const { return !m_box.isEmpty(); }
    const ZrGePoint3d& minPoint() const { return m_box.minPoint(); }
    const ZrGePoint3d& maxPoint() const { return m_box.maxPoint(); }
    void grow(const ZrGePoint3d& point) { m_box.extend(point); }
    void grow(const ZrDbExtents& other)
    {
        if (other.isValid())
            m_box.extend(other.m_box);
    }
    void transformBy(const ZrGeMatrix3d& matrix)
    {
        if (isValid())
            m_box.transformBy(matrix);
    }
    const ZrGeBoundBlock3d& box() const { return m_box; }

private:
    ZrGeBoundBlock3d m_box;
};
