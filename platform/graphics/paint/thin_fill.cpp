#include "graphics/paint/thin_fill.h"

#include <algorithm>
#include <cmath>

namespace
{

constexpr double thinnest = 1; // pixel that a polygon fills

struct Point {
    double x, y;
};

// The narrowest strip that holds a polygon lies along one of its edges. Wider ones aren't looked for.
struct Strip {
    Point start{}, along{};
    double width = thinnest;

    double position(const Point& p) const { return (p.x - start.x) * along.x + (p.y - start.y) * along.y; }
    double distance(const Point& p) const
    {
        return std::abs(along.x * (p.y - start.y) - along.y * (p.x - start.x));
    }
};

// In no time: a strip holds half as much as its border is long, times its width, at the most.
bool isSurelyWide(const std::vector<Point>& points)
{
    double area = 0, border = 0;
    for (std::size_t i = 0; i < points.size(); ++i) {
        const Point &a = points[i], &b = points[(i + 1) % points.size()];
        const Point& o = points[0]; // near, so that far from the origin nothing is lost
        area += (a.x - o.x) * (b.y - o.y) - (b.x - o.x) * (a.y - o.y);
        border += std::abs(b.x - a.x) + std::abs(b.y - a.y);
    }
    return std::abs(area) >= thinnest * border;
}

Strip narrowestStrip(const std::vector<Point>& points)
{
    Strip best;
    for (std::size_t i = 0; i < points.size(); ++i) {
        const Point &a = points[i], &b = points[(i + 1) % points.size()];
        const double length = std::hypot(b.x - a.x, b.y - a.y);
        if (length == 0)
            continue;
        Strip strip{a, {(b.x - a.x) / length, (b.y - a.y) / length}, 0};
        for (auto each = points.begin(); each != points.end() && strip.width < best.width; ++each)
            strip.width = std::max(strip.width, strip.distance(*each));
        if (strip.width < best.width)
            best = strip;
    }
    return best;
}

// Between the last two corners, unless one of them reaches farther.
Point endOf(const Point& last, const Point& beforeLast, const Strip& strip)
{
    if (std::abs(strip.position(last) - strip.position(beforeLast)) > 2 * strip.width)
        return last;
    return {(last.x + beforeLast.x) / 2, (last.y + beforeLast.y) / 2};
}

std::vector<double> lineOfThinStrip(std::vector<Point> points)
{
    constexpr std::size_t most = 200; // corners: with more it is a shape of its own
    if (points.size() > most)
        return {};
    const Strip strip = narrowestStrip(points);
    if (strip.width >= thinnest)
        return {};
    std::ranges::stable_sort(points, {}, [&](const Point& each) { return strip.position(each); });
    const Point start = endOf(points[0], points[1], strip);
    const Point end = endOf(points.back(), points[points.size() - 2], strip);
    return {start.x, start.y, end.x, end.y};
}

// A bent line with a width has a corner on one side for each on the other.
class Band
{
public:
    explicit Band(const std::vector<Point>& points) : m_points(points) {}

    std::size_t size() const { return (m_points.size() + 1) / 2; }
    bool isThin(std::size_t i) const
    {
        return std::hypot(across(i).x - m_points[i].x, across(i).y - m_points[i].y) < thinnest;
    }
    Point middle(std::size_t i) const
    {
        return {(m_points[i].x + across(i).x) / 2, (m_points[i].y + across(i).y) / 2};
    }

private:
    const Point& across(std::size_t i) const { return m_points[m_points.size() - 1 - i]; }

    const std::vector<Point>& m_points;
};

std::vector<double> middleOfThinBand(const Band& band)
{
    std::vector<double> path;
    for (std::size_t i = 0; i < band.size(); ++i) {
        if (!band.isThin(i))
            return {};
        path.insert(path.end(), {band.middle(i).x, band.middle(i).y});
    }
    return path;
}

std::vector<std::array<double, 4>> linesOfThinStretches(const Band& band)
{
    std::vector<std::array<double, 4>> lines;
    for (std::size_t i = 1; i < band.size(); ++i)
        if (band.isThin(i - 1) && band.isThin(i))
            lines.push_back({band.middle(i - 1).x, band.middle(i - 1).y, band.middle(i).x, band.middle(i).y});
    return lines;
}

std::vector<Point> cornersIn(const std::vector<double>& xy)
{
    std::vector<Point> points;
    for (std::size_t i = 0; i + 1 < xy.size(); i += 2)
        points.push_back({xy[i], xy[i + 1]});
    return points;
}

} // namespace

std::vector<double> zr::pathOfThinFill(const std::vector<double>& xy)
{
    constexpr std::size_t fewest = 3;
    const std::vector<Point> points = cornersIn(xy);
    if (points.size() < fewest || isSurelyWide(points))
        return {};
    const std::vector<double> line = lineOfThinStrip(points);
    return line.empty() ? middleOfThinBand(Band(points)) : line;
}

std::vector<std::array<double, 4>> zr::linesOfThinTips(const std::vector<double>& xy)
{
    constexpr std::size_t mostNumbers = 8, corners = 3; // lines that end in a point have two corners there
    if (xy.size() > mostNumbers)
        return linesOfThinStretches(Band(cornersIn(xy)));
    std::vector<Point> points;
    for (std::size_t i = 0; i + 1 < xy.size(); i += 2)
        if (points.empty() || std::hypot(xy[i] - points.back().x, xy[i + 1] - points.back().y) > thinnest / 2)
            points.push_back({xy[i], xy[i + 1]});
    if (points.size() > corners &&
        std::hypot(points[0].x - points.back().x, points[0].y - points.back().y) <= thinnest / 2)
        points.pop_back();
    std::vector<std::array<double, 4>> lines;
    for (std::size_t i = 0; i < corners && points.size() == corners; ++i) {
        const Point &tip = points[i], &a = points[(i + 1) % corners], &b = points[(i + 2) % corners];
        const double toA = std::hypot(a.x - tip.x, a.y - tip.y), toB = std::hypot(b.x - tip.x, b.y - tip.y);
        const Point middle{(a.x - tip.x) / toA + (b.x - tip.x) / toB,
                           (a.y - tip.y) / toA + (b.y - tip.y) / toB};
        const double cosine = std::hypot(middle.x, middle.y) / 2; // of half the angle there
        const double sine = std::sqrt(std::max(1 - cosine * cosine, 0.));
        const double length =
            std::min(thinnest * cosine / (2 * sine), std::min(toA, toB) * cosine); // up to where it is wide
        if (length > thinnest)
            lines.push_back({tip.x, tip.y, tip.x + middle.x * length / (2 * cosine),
                             tip.y + middle.y * length / (2 * cosine)});
    }
    return lines;
}
