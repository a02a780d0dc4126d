// The outline of a line with width: one area for each segment.
#pragma once

#include <vector>

#include "geometry/points.h"

// The points of a segment, and what lies beside each.
struct WideSides {
    std::vector<ZrGePoint2d> middle, left, right;
    std::vector<std::size_t> across; // points where a line joins both sides while fills are switched off

    std::vector<ZrGePoint2d> outline() const;
    std::vector<ZrGePoint2d>
    area() const; // the same, with one corner where several meet, as in a dot's center
};

// Where two segments with the same width meet, their areas share the slanted edge.
class WidePath
{
public:
    // Segments in order; bent ones as chords, so many of them between two lines across. The width changes
    // evenly along each.
    void add(const std::vector<ZrGePoint2d>& points, double startWidth, double endWidth,
             std::size_t chordsApart = 1);
    void close(); // the last one meets the first

    std::size_t count() const { return m_segments.size(); }
    WideSides sides(std::size_t index) const;

private:
    struct Segment {
        std::vector<ZrGePoint2d> points; // without neighbours that are equal
        double startWidth, endWidth;
        std::size_t chordsApart;

        ZrGeVector2d sideAt(std::size_t piece) const; // to the left of its direction, length 1
        ZrGeVector2d sideAtEnd(bool isStart) const;   // of the curve, whose chords the points are
    };

    static ZrGeVector2d between(const Segment& before, const Segment& after, const ZrGeVector2d& mitre);
    ZrGeVector2d startSide(std::size_t index) const;
    ZrGeVector2d endSide(std::size_t index) const;

    std::vector<Segment> m_segments;
    bool m_isClosed = false;
};
