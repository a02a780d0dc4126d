// The outline of a line with width: one area for each segment. Where two segments with the same width meet,
// their areas share the slanted edge.
#pragma once

#include <vector>

#include "geometry/points.h"

class WidePath
{
public:
    // Segments in order; bent ones as chords. The width changes evenly along each.
    void add(const std::vector<ZrGePoint2d>& points, double startWidth, double endWidth);
    void close(); // the last one meets the first

    std::size_t count() const { return m_segments.size(); }
    std::vector<ZrGePoint2d> outline(std::size_t index) const;

    // The same for whoever draws parts of it: what lies beside each point of the segment.
    struct Sides {
        std::vector<ZrGePoint2d> middle, left, right;
    };
    Sides sides(std::size_t index) const;

private:
    struct Segment {
        std::vector<ZrGePoint2d> points; // without neighbours that are equal
        double startWidth, endWidth;

        ZrGeVector2d sideAt(std::size_t piece) const; // to the left of its direction, length 1
    };

    ZrGeVector2d startSide(std::size_t index) const;
    ZrGeVector2d endSide(std::size_t index) const;

    std::vector<Segment> m_segments;
    bool m_isClosed = false;
};
