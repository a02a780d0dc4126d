#include "selection/private/shapes.h"

#include <climits>
#include <cmath>
#include <numeric>

namespace
{

bool contains(const apbox& box, int x, int y)
{
    return x >= box.xmin && x <= box.xmax && y >= box.ymin && y <= box.ymax;
}

apbox boxAround(const std::vector<svector>& vectors)
{
    apbox box{INT_MAX, INT_MAX, INT_MIN, INT_MIN};
    for (const svector& v : vectors)
        box = {std::min({box.xmin, v.x1, v.x2}), std::min({box.ymin, v.y1, v.y2}),
               std::max({box.xmax, v.x1, v.x2}), std::max({box.ymax, v.y1, v.y2})};
    return box;
}

ScreenPoint startOf(const std::vector<svector>& vectors)
{
    return vectors.empty() ? ScreenPoint{} : ScreenPoint{vectors.front().x1, vectors.front().y1};
}

} // namespace

bool Shape::takesArea(const std::vector<svector>& outline)
{
    for (const svector& edge : outline)
        if (const Verdict verdict = test(edge); verdict != Verdict::GoOn)
            return verdict == Verdict::Take;
    return takesWhatRemains() || liesIn(outline);
}

bool Shape::liesIn(const std::vector<svector>& outline) const
{
    if (!isInsideEnough())
        return false;
    const ScreenPoint middle{std::midpoint(box.xmin, box.xmax), std::midpoint(box.ymin, box.ymax)};
    const auto passed =
        std::ranges::count_if(outline, [&](const svector& edge) { return polysel2(middle, edge); });
    return passed % 2 == 1;
}

Verdict WindowBox::test(const svector& vector)
{
    svector seen = vector;
    if (m_view && !crosses(*m_view, vector, &seen))
        return Verdict::GoOn;
    m_sawSome = true;
    return contains(box, seen.x1, seen.y1) && contains(box, seen.x2, seen.y2) ? Verdict::GoOn
                                                                              : Verdict::Leave;
}

Polygon::Polygon(std::vector<svector> edges, const apbox* view, bool takesCrossed)
    : m_edges(std::move(edges)), m_place(startOf(m_edges)), m_view(view), m_takesCrossed(takesCrossed)
{
    box = boxAround(m_edges);
}

Verdict Polygon::test(const svector& vector)
{
    svector seen = vector;
    if (m_view && !crosses(*m_view, vector, &seen))
        return Verdict::GoOn;
    m_sawSome = true;
    int passed = 0;
    for (const svector& edge : m_edges) {
        const EdgeTest answer = polysel1(seen, edge);
        if (answer == EdgeTest::Met)
            return m_takesCrossed ? Verdict::Take : Verdict::Leave;
        passed += answer == EdgeTest::Passed;
    }
    const bool isInside = passed % 2 == 1;
    if (m_takesCrossed)
        return isInside ? Verdict::Take : Verdict::GoOn;
    return isInside ? Verdict::GoOn : Verdict::Leave;
}

static double lengthOf(const svector& segment)
{
    return std::abs(double(segment.x2) - segment.x1) + std::abs(double(segment.y2) - segment.y1);
}

Fence::Fence(const std::vector<svector>& segments) : m_place(startOf(segments))
{
    constexpr std::size_t some = 64;
    box = boxAround(segments);
    double before = 0;
    for (std::size_t i = 0; i < segments.size(); ++i) {
        if (i % some == 0)
            m_stretches.push_back({{}, {}, before});
        m_stretches.back().segments.push_back(segments[i]);
        before += lengthOf(segments[i]);
    }
    for (Stretch& each : m_stretches)
        each.box = boxAround(each.segments);
}

Verdict Fence::test(const svector& vector)
{
    const LogicalWindow around{std::min(vector.x1, vector.x2), std::min(vector.y1, vector.y2),
                               std::max(vector.x1, vector.x2), std::max(vector.y1, vector.y2)};
    for (const Stretch& stretch : m_stretches) {
        if (!around.meets(stretch.box.xmin, stretch.box.ymin, stretch.box.xmax, stretch.box.ymax))
            continue;
        double before = stretch.before;
        for (const svector& segment : stretch.segments) {
            ScreenPoint place;
            if (intersec(vector, segment, &place))
                m_crossings.push_back({before + lengthOf({segment.x1, segment.y1, place.x, place.y}), place});
            before += lengthOf(segment);
        }
    }
    return Verdict::GoOn;
}
