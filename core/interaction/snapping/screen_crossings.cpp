#include "snapping/screen_crossings.h"

#include <cmath>
#include <tuple>

namespace
{

using Wide = long long;

// On which side of the line from a to b the point lies: the sign.
__extension__ using Widest = __int128; // products of distances on the widest sheet

int sideOf(const svector& line, int x, int y)
{
    const Widest cross = Widest(Wide(line.x2) - line.x1) * (Wide(y) - line.y1) -
                         Widest(Wide(line.y2) - line.y1) * (Wide(x) - line.x1);
    return (cross > 0) - (cross < 0);
}

bool areApart(int a1, int a2, int b1, int b2)
{
    return std::max(a1, a2) < std::min(b1, b2) || std::min(a1, a2) > std::max(b1, b2);
}

// Less than a unit off, measured across the segment's longer side.
bool dotMeets(const svector& dot, const svector& segment)
{
    const double dx = double(segment.x2) - segment.x1, dy = double(segment.y2) - segment.y1;
    const double x = double(dot.x1) - segment.x1, y = double(dot.y1) - segment.y1;
    if (dx == 0 && dy == 0)
        return x == 0 && y == 0;
    return std::fabs(std::fabs(dx) > std::fabs(dy) ? y - x * dy / dx : x - y * dx / dy) < 1;
}

ScreenPoint meetingPoint(const svector& v, const svector& s)
{
    const double vx = double(v.x2) - v.x1, vy = double(v.y2) - v.y1;
    const double sx = double(s.x2) - s.x1, sy = double(s.y2) - s.y1;
    const double across = sx * vy - sy * vx;
    if (across != 0) {
        const double t = ((double(v.x1) - s.x1) * vy - (double(v.y1) - s.y1) * vx) / across;
        return {static_cast<int>(s.x1 + t * sx), static_cast<int>(s.y1 + t * sy)};
    }
    // On one line: the segment begins inside the vector, or the vector's nearer end lies on the segment.
    const auto along = [&](int x, int y) { return (double(x) - s.x1) * sx + (double(y) - s.y1) * sy; };
    const double from = along(v.x1, v.y1), to = along(v.x2, v.y2);
    if (std::min(from, to) <= 0)
        return {s.x1, s.y1};
    return from < to ? ScreenPoint{v.x1, v.y1} : ScreenPoint{v.x2, v.y2};
}

} // namespace

bool crosses(const apbox& box, const svector& v, svector* inside)
{
    if (areApart(v.x1, v.x2, box.xmin, box.xmax) || areApart(v.y1, v.y2, box.ymin, box.ymax))
        return false;
    const double dx = double(v.x2) - v.x1, dy = double(v.y2) - v.y1;
    double from = 0, to = 1;
    const std::tuple<double, double, double> borders[] = {{dx, box.xmin, v.x1},
                                                          {-dx, -double(box.xmax), -double(v.x1)},
                                                          {dy, box.ymin, v.y1},
                                                          {-dy, -double(box.ymax), -double(v.y1)}};
    for (const auto& [step, border, start] : borders) {
        if (step > 0)
            from = std::max(from, (border - start) / step);
        else if (step < 0)
            to = std::min(to, (border - start) / step);
        else if (start < border)
            return false;
    }
    // Less than a unit outside still touches a corner: the same vector gives the same answer both ways.
    const double length = std::max(std::fabs(dx), std::fabs(dy));
    if ((from - to) * length > 0.5)
        return false;
    if (inside) {
        const auto x = [&](double t) {
            return std::clamp(static_cast<int>(std::lround(v.x1 + t * dx)), box.xmin, box.xmax);
        };
        const auto y = [&](double t) {
            return std::clamp(static_cast<int>(std::lround(v.y1 + t * dy)), box.ymin, box.ymax);
        };
        *inside = {x(from), y(from), x(to), y(to)};
    }
    return true;
}

bool intersec(const svector& v, const svector& segment, ScreenPoint* where)
{
    if (areApart(v.x1, v.x2, segment.x1, segment.x2) || areApart(v.y1, v.y2, segment.y1, segment.y2))
        return false;
    if (v.x1 == v.x2 && v.y1 == v.y2) {
        if (!dotMeets(v, segment))
            return false;
        if (where)
            *where = {v.x1, v.y1};
        return true;
    }
    if (sideOf(v, segment.x1, segment.y1) * sideOf(v, segment.x2, segment.y2) > 0 ||
        sideOf(segment, v.x1, v.y1) * sideOf(segment, v.x2, v.y2) > 0)
        return false;
    if (where)
        *where = meetingPoint(v, segment);
    return true;
}

// An edge has its right end and not its left one, so that a ray through a corner counts once.
bool polysel2(const ScreenPoint& point, const svector& edge)
{
    const int left = std::min(edge.x1, edge.x2), right = std::max(edge.x1, edge.x2);
    if (point.x <= left || point.x > right)
        return false;
    const svector rightwards = edge.x1 < edge.x2 ? edge : svector{edge.x2, edge.y2, edge.x1, edge.y1};
    return sideOf(rightwards, point.x, point.y) < 0;
}

EdgeTest polysel1(const svector& vector, const svector& edge)
{
    if (intersec(vector, edge))
        return EdgeTest::Met;
    return polysel2({vector.x1, vector.y1}, edge) ? EdgeTest::Passed : EdgeTest::Apart;
}
