/*
 * Turns a line with width into one area per segment. Segments are added in order, then the path
 * may be closed, and then the sides of each can be asked for by index. At a joint both neighbours
 * work out the same corner from the same two end sides, so their areas fit together without a gap.
 * The left and right points that result are strung together into a closed outline.
 */
#include "geometry/wide_path.h"

#include <algorithm>
#include <cmath>

#include "geometry/wide_lines.h"

ZrGeVector2d WidePath::Segment::sideAt(std::size_t piece) const
{
    return (points[piece + 1] - points[piece]).normal().perpVector();
}

// The chords beside an end turn half as far away from the curve as from each other. As the chords differ
// between the screen and the plotter, sharp corners would be pointed on one and cut off on the other.
ZrGeVector2d WidePath::Segment::sideAtEnd(bool isStart) const
{
    const std::size_t last = points.size() - 2;
    if (last == 0)
        return sideAt(0);
    const ZrGeVector2d side = sideAt(isStart ? 0 : last), inner = sideAt(isStart ? 1 : last - 1);
    // The signed turn from the inner chord to the end chord, halved. On an arc with chords 10
    // degrees apart, the curve's own direction at its end is 5 degrees beyond the last chord.
    const double turn = std::atan2(inner.x * side.y - inner.y * side.x, inner.dotProduct(side)) / 2;
    return side * std::cos(turn) + side.perpVector() * std::sin(turn);
}

// Pieces of a curve, or two curves that go on into each other, keep its width: where they meet, the edges of
// straight lines would run past the center of a dot.
ZrGeVector2d WidePath::between(const Segment& before, const Segment& after, const ZrGeVector2d& mitre)
{
    // A mitre is 1 / cos(half the turn) long, so this limit is reached at a turn of about 49
    // degrees. Sharper joints between curves keep their pointed corner.
    constexpr double slightBend = 1.1;
    const bool areCurves = before.points.size() > 2 && after.points.size() > 2;
    return areCurves && mitre.length() < slightBend ? mitre.normal() : mitre;
}

void WidePath::add(const std::vector<ZrGePoint2d>& points, double startWidth, double endWidth,
                   std::size_t chordsApart)
{
    Segment segment{{}, startWidth, endWidth, chordsApart};
    // Equal neighbours would make a chord without direction. If fewer than two points remain, no
    // segment is added, and the indices count the kept ones.
    for (const ZrGePoint2d& point : points)
        if (segment.points.empty() || (point - segment.points.back()).length() > 0)
            segment.points.push_back(point);
    if (segment.points.size() > 1)
        m_segments.push_back(std::move(segment));
}

void WidePath::close()
{
    // Looks at the segments present now, so it belongs after the last add. A single segment has no
    // other one to meet.
    m_isClosed = m_segments.size() > 1;
}

ZrGeVector2d WidePath::startSide(std::size_t index) const
{
    const Segment& segment = m_segments[index];
    ZrGeVector2d side = segment.sideAtEnd(true);
    if (index == 0 && !m_isClosed)
        return side;
    const Segment& before = m_segments[index > 0 ? index - 1 : count() - 1];
    // When the edges don't meet, the side stays as it was and the segment ends square. It may be
    // input and output at once, because the corner is computed in full before it is assigned.
    zr::edgesMeet(before.endWidth, segment.startWidth, before.sideAtEnd(false), side, side);
    return between(before, segment, side);
}

ZrGeVector2d WidePath::endSide(std::size_t index) const
{
    const Segment& segment = m_segments[index];
    ZrGeVector2d side = segment.sideAtEnd(false);
    if (index + 1 == count() && !m_isClosed)
        return side;
    const Segment& after = m_segments[index + 1 < count() ? index + 1 : 0];
    zr::edgesMeet(segment.endWidth, after.startWidth, side, after.sideAtEnd(true), side);
    return between(segment, after, side);
}

std::vector<ZrGePoint2d> WideSides::outline() const
{
    std::vector<ZrGePoint2d> points = left;
    // Backwards, so that the outline runs up one side and down the other without crossing itself.
    points.insert(points.end(), right.rbegin(), right.rend());
    return points;
}

std::vector<ZrGePoint2d> WideSides::area() const
{
    constexpr double noise = 1e-9;
    std::vector<ZrGePoint2d> corners = outline();
    // The widths at both ends set the scale for what counts as the same corner.
    const double size = (left.front() - right.front()).length() + (left.back() - right.back()).length();
    const auto areOne = [&](const ZrGePoint2d& a, const ZrGePoint2d& b) {
        return (a - b).length() <= noise * size;
    };
    corners.erase(std::ranges::unique(corners, areOne).begin(), corners.end());
    return corners;
}

WideSides WidePath::sides(std::size_t index) const
{
    const Segment& segment = m_segments[index];
    const std::size_t last = segment.points.size() - 1;
    WideSides found{segment.points, {}, {}, {}};
    for (std::size_t i = 0; i <= last; ++i) {
        ZrGeVector2d side = i == 0 ? startSide(index) : i == last ? endSide(index) : segment.sideAt(i);
        // Between two chords the side points midway between theirs.
        if (i > 0 && i < last)
            side = (side + segment.sideAt(i - 1)).normal();
        // Counted in points, not in length: with 5 points and widths from 2 to 4, the second is
        // 2.5 wide.
        const double share = static_cast<double>(i) / static_cast<double>(last);
        const double half = (segment.startWidth + (segment.endWidth - segment.startWidth) * share) / 2;
        found.left.push_back(segment.points[i] + side * half);
        found.right.push_back(segment.points[i] - side * half);
        // With 13 points and 4 chords apart, these are points 4 and 8; the ends are left out.
        if (i > 0 && i < last && i % segment.chordsApart == 0)
            found.across.push_back(i);
    }
    return found;
}
