#include "database/hatch/filled_area.h"

#include <algorithm>
#include <cmath>

#include "database/hatch/line_cutter.h"
#include "geometry/intersect.h"

namespace
{

double sizeOf(const ZrGeBoundBlock2d& box)
{
    ZrGePoint2d min, max;
    box.getMinMaxPoints(min, max);
    return box.isEmpty() ? 0 : min.distanceTo(max);
}

} // namespace

FilledArea::FilledArea(const std::vector<ZrDbImpHatch::Shown>& loops) : m_loops(loops)
{
    ZrGeBoundBlock2d all;
    for (std::size_t loop = 0; loop < loops.size(); ++loop)
        for (std::size_t i = 0; i < loops[loop].loop->count(); ++i)
            if (const ZrDbHatchLoop::Curve curve = loops[loop].loop->piece(i)) {
                Edge edge{curve, loop, i, {}, {}, {}};
                curve->boundBlock().getMinMaxPoints(edge.min, edge.max);
                all.extend(edge.min);
                all.extend(edge.max);
                m_edges.push_back(std::move(edge));
            }
    ZrGePoint2d max;
    all.getMinMaxPoints(m_origin, max);
    m_size = sizeOf(all);
    m_allowed = 1e-9 * m_size;
    findMeetings();
}

// Edges sorted by their left ends: only those that overlap in x are compared.
void FilledArea::findMeetings()
{
    std::sort(m_edges.begin(), m_edges.end(), [](const Edge& a, const Edge& b) { return a.min.x < b.min.x; });
    for (std::size_t i = 0; i < m_edges.size(); ++i)
        for (std::size_t j = i + 1; j < m_edges.size() && m_edges[j].min.x <= m_edges[i].max.x + m_allowed;
             ++j) {
            Edge &a = m_edges[i], &b = m_edges[j];
            const bool isApart = a.min.y > b.max.y + m_allowed || b.min.y > a.max.y + m_allowed;
            if (!isApart && !followEachOther(a, b))
                meet(a, b);
        }
}

bool FilledArea::followEachOther(const Edge& a, const Edge& b) const
{
    const std::size_t count = m_loops[a.loop].loop->count();
    return a.loop == b.loop && ((a.number + 1) % count == b.number || (b.number + 1) % count == a.number);
}

void FilledArea::meet(Edge& a, Edge& b)
{
    const ZrGeCurveCurveInt3d crossings(a.curve->inSpace(), b.curve->inSpace());
    for (int i = 0; i < crossings.numIntPoints(); ++i) {
        double first = 0, second = 0;
        crossings.getIntParams(i, first, second);
        a.places.push_back(first);
        b.places.push_back(second);
        m_loopsMeet = true;
    }
    // Where they lie on each other, that begins and ends at an end of one of them.
    const auto endsOn = [&](const Edge& one, Edge& other) {
        for (const ZrGePoint2d end : {one.curve->startPoint(), one.curve->endPoint()}) {
            double place = 0;
            if (other.curve->closestPointTo(end, place).distanceTo(end) <= m_allowed) {
                other.places.push_back(place);
                m_loopsMeet = true;
            }
        }
    };
    endsOn(a, b);
    endsOn(b, a);
}

double FilledArea::sum() const
{
    double sum = 0;
    for (const Edge& edge : m_edges) {
        const ZrGeInterval range = edge.curve->interval();
        std::vector<double> places = edge.places;
        places.push_back(range.lowerBound());
        places.push_back(range.upperBound());
        std::sort(places.begin(), places.end());
        for (std::size_t i = 1; i < places.size(); ++i)
            sum += between(*edge.curve, places[i - 1], places[i]);
    }
    return std::max(sum, 0.0);
}

// Seen from the origin: above 0 where the filled side is on the left.
double FilledArea::between(const ZrGeCurve2d& curve, double from, double to) const
{
    const ZrGePoint2d start = curve.evalPoint(from), end = curve.evalPoint(to);
    if (start.distanceTo(end) <= m_allowed && !(to - from > 1e-6 * curve.interval().length()))
        return 0;
    const double swept = curve.area(from, to) + (start - m_origin).crossProduct(end - m_origin) / 2;
    return swept * filledSide(curve, (from + to) / 2);
}

// 1 left, -1 right, 0 both or none. Edges that lie on each other share it.
double FilledArea::filledSide(const ZrGeCurve2d& curve, double place) const
{
    const ZrGeVector2d along = curve.derivative(place, 1);
    const ZrGePoint2d here = curve.evalPoint(place);
    const double length = std::hypot(along.x, along.y), apart = 4 * m_size;
    if (!(length > 0))
        return 0;
    const ZrGeVector2d way(along.x / length, along.y / length);
    const zr::LineFamily across(
        {std::atan2(way.x, -way.y), here.x, here.y, -way.x * apart, -way.y * apart, {}});
    zr::LineCutter cutter(across, zr::LineCutter::chordTolerance * m_size, -0.5, 0.5);
    for (const ZrDbImpHatch::Shown& each : m_loops)
        cutter.add(*each.loop, each.cuts);
    int right[2] = {}, on[2] = {}; // of filling and of cutting edges
    const double touching = 1e-8 * m_size;
    for (const zr::LineCrossing& crossing : cutter.crossings())
        if (crossing.t <= touching)
            ++(crossing.t < -touching ? right : on)[crossing.cuts];
    const auto isFilled = [](int filling, int cutting) { return filling % 2 && !(cutting % 2); };
    const int sides = int(isFilled(right[0] + on[0], right[1] + on[1])) - int(isFilled(right[0], right[1]));
    return on[0] + on[1] ? static_cast<double>(sides) / (on[0] + on[1]) : 0;
}
