#include "geometry/curve_net.h"

#include "geometry/area.h"
#include "geometry/intersect.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>
#include <optional>

namespace zr
{

NetCurve::NetCurve(std::shared_ptr<const ZrGeCurve2d> given, std::size_t tag)
    : curve(std::move(given)), tag(tag)
{
    curve->boundBlock().getMinMaxPoints(min, max);
}

// Meetings

static bool meet(NetCurve& a, NetCurve& b, double allowed)
{
    bool doMeet = false;
    const ZrGeCurveCurveInt3d crossings(a.curve->inSpace(), b.curve->inSpace());
    for (int i = 0; i < crossings.numIntPoints(); ++i) {
        double first = 0, second = 0;
        crossings.getIntParams(i, first, second);
        a.places.push_back(first);
        b.places.push_back(second);
        doMeet = true;
    }
    // Where they lie on each other, that begins and ends at an end of one of them.
    for (const auto& [one, other] : {std::pair(&a, &b), std::pair(&b, &a)})
        for (const ZrGePoint2d end : {one->curve->startPoint(), one->curve->endPoint()}) {
            double place = 0;
            if (other->curve->closestPointTo(end, place).distanceTo(end) <= allowed) {
                other->places.push_back(place);
                doMeet = true;
            }
        }
    return doMeet;
}

// Sorted by their left ends: only those that overlap in x are compared.
bool findMeetings(std::vector<NetCurve>& curves, double allowed,
                  const std::function<bool(const NetCurve&, const NetCurve&)>& passesOver,
                  const GivesUp& givesUp)
{
    constexpr std::size_t curvesBetweenLooks = 256;
    std::sort(curves.begin(), curves.end(),
              [](const NetCurve& a, const NetCurve& b) { return a.min.x < b.min.x; });
    bool doMeet = false;
    for (std::size_t i = 0; i < curves.size(); ++i) {
        if (givesUp && i % curvesBetweenLooks == 0 && givesUp())
            break;
        for (std::size_t j = i + 1; j < curves.size() && curves[j].min.x <= curves[i].max.x + allowed; ++j) {
            NetCurve &a = curves[i], &b = curves[j];
            const bool isApart = a.min.y > b.max.y + allowed || b.min.y > a.max.y + allowed;
            if (!isApart && !(passesOver && passesOver(a, b)))
                doMeet |= meet(a, b, allowed);
        }
    }
    return doMeet;
}

// The net

// Places that are the same but for rounding.
class CurveNet::Nodes
{
public:
    Nodes(std::vector<Node>& nodes, double allowed) : m_nodes(nodes), m_allowed(allowed) {}

    std::size_t at(ZrGePoint2d place)
    {
        const auto [x, y] = cell(place);
        for (long long i = x - 1; i <= x + 1; ++i)
            for (long long j = y - 1; j <= y + 1; ++j)
                if (const auto found = m_cells.find({i, j}); found != m_cells.end())
                    for (const std::size_t node : found->second)
                        if (m_nodes[node].place.distanceTo(place) <= m_allowed)
                            return node;
        m_cells[{x, y}].push_back(m_nodes.size());
        m_nodes.push_back({place, {}});
        return m_nodes.size() - 1;
    }

private:
    std::pair<long long, long long> cell(ZrGePoint2d place) const
    {
        return {std::llround(place.x / m_allowed / 4), std::llround(place.y / m_allowed / 4)};
    }

    std::vector<Node>& m_nodes;
    const double m_allowed;
    std::map<std::pair<long long, long long>, std::vector<std::size_t>> m_cells;
};

CurveNet::CurveNet(std::vector<NetCurve> curves, double gap, const GivesUp& givesUp)
    : m_curves(std::move(curves))
{
    if (m_curves.empty())
        return;
    ZrGeBoundBlock2d all;
    for (const NetCurve& each : m_curves) {
        all.extend(each.min);
        all.extend(each.max);
    }
    ZrGePoint2d min, max;
    all.getMinMaxPoints(min, max);
    const double farthest =
        std::max({std::fabs(min.x), std::fabs(min.y), std::fabs(max.x), std::fabs(max.y)});
    m_size = min.distanceTo(max);
    m_allowed = std::max(1e-9 * m_size, 1e-12 * farthest);
    findMeetings(m_curves, m_allowed, {}, givesUp);
    if (givesUp && givesUp())
        return;
    Nodes nodes(m_nodes, 4 * m_allowed);
    part(nodes);
    if (gap > 0)
        bridgeGaps(gap);
    dropDoubles();
    dropDeadEnds();
    sortWays();
    findGroups();
}

void CurveNet::part(Nodes& nodes)
{
    for (std::size_t i = 0; i < m_curves.size(); ++i) {
        const ZrGeCurve2d& curve = *m_curves[i].curve;
        const ZrGeInterval range = curve.interval();
        std::vector<double>& places = m_curves[i].places;
        places.push_back(range.lowerBound());
        places.push_back(range.upperBound());
        std::sort(places.begin(), places.end());
        double from = places.front();
        for (const double to : places) {
            const double length = to > from ? curve.length(from, to) : 0;
            if (length <= 4 * m_allowed)
                continue;
            m_pieces.push_back(
                {i, from, to, {nodes.at(curve.evalPoint(from)), nodes.at(curve.evalPoint(to))}});
            from = to;
        }
    }
    for (std::size_t i = 0; i < m_pieces.size(); ++i)
        for (const Way way : {2 * i, 2 * i + 1})
            m_nodes[startOf(way)].leaving.push_back(way);
}

// Each open end goes to the nearest other one.
void CurveNet::bridgeGaps(double gap)
{
    std::vector<std::size_t> open;
    for (std::size_t i = 0; i < m_nodes.size(); ++i)
        if (m_nodes[i].leaving.size() == 1)
            open.push_back(i);
    for (const std::size_t end : open) {
        if (m_nodes[end].leaving.size() != 1)
            continue;
        std::size_t nearest = end;
        double least = gap * (1 + 1e-9);
        for (const std::size_t other : open) {
            const double distance = m_nodes[end].place.distanceTo(m_nodes[other].place);
            if (other != end && m_nodes[other].leaving.size() == 1 && distance <= least) {
                nearest = other;
                least = distance;
            }
        }
        if (nearest == end)
            continue;
        m_curves.emplace_back(std::make_shared<ZrGeLineSeg2d>(m_nodes[end].place, m_nodes[nearest].place),
                              bridge);
        const ZrGeInterval range = m_curves.back().curve->interval();
        const std::size_t piece = m_pieces.size();
        m_pieces.push_back({m_curves.size() - 1, range.lowerBound(), range.upperBound(), {end, nearest}});
        m_nodes[end].leaving.push_back(2 * piece);
        m_nodes[nearest].leaving.push_back(2 * piece + 1);
    }
}

// Of pieces that lie on each other one is enough.
void CurveNet::dropDoubles()
{
    const auto middle = [&](Way way) { return pointAlong(way, lengthOf(pieceOf(way)) / 2); };
    for (Node& node : m_nodes) {
        for (std::size_t i = 0; i < node.leaving.size(); ++i)
            for (std::size_t j = i + 1; j < node.leaving.size(); ++j) {
                const Way a = node.leaving[i], b = node.leaving[j];
                if (a / 2 != b / 2 && !pieceOf(a).isGone && !pieceOf(b).isGone && endOf(a) == endOf(b) &&
                    middle(a).distanceTo(middle(b)) <= 8 * m_allowed)
                    m_pieces[b / 2].isGone = true;
            }
    }
}

void CurveNet::dropDeadEnds()
{
    for (Node& node : m_nodes)
        std::erase_if(node.leaving, [&](Way way) { return pieceOf(way).isGone; });
    std::vector<std::size_t> open(m_nodes.size());
    std::iota(open.begin(), open.end(), std::size_t{0});
    while (!open.empty()) {
        const std::size_t end = open.back();
        open.pop_back();
        if (m_nodes[end].leaving.size() != 1)
            continue;
        const Way way = m_nodes[end].leaving.front();
        const std::size_t other = endOf(way);
        m_pieces[way / 2].isGone = true;
        m_nodes[end].leaving.clear();
        std::erase(m_nodes[other].leaving, way ^ 1);
        open.push_back(other);
    }
}

double CurveNet::lengthOf(const Piece& piece) const
{
    return m_curves[piece.curve].curve->length(piece.from, piece.to);
}

ZrGePoint2d CurveNet::pointAlong(Way way, double distance) const
{
    const Piece& piece = pieceOf(way);
    const double share = distance / lengthOf(piece), range = piece.to - piece.from;
    return m_curves[piece.curve].curve->evalPoint(way % 2 ? piece.to - share * range
                                                          : piece.from + share * range);
}

// By where they are a little later: so tangent ones are told apart.
void CurveNet::sortWays()
{
    constexpr double little = 0.01;
    for (Node& node : m_nodes) {
        double shortest = HUGE_VAL;
        for (const Way way : node.leaving)
            shortest = std::min(shortest, lengthOf(pieceOf(way)));
        std::vector<std::pair<double, Way>> ways;
        for (const Way way : node.leaving) {
            const ZrGeVector2d out = pointAlong(way, little * shortest) - node.place;
            ways.emplace_back(std::atan2(out.y, out.x), way);
        }
        std::sort(ways.begin(), ways.end());
        for (std::size_t i = 0; i < ways.size(); ++i)
            node.leaving[i] = ways[i].second;
    }
}

void CurveNet::findGroups()
{
    for (std::size_t i = 0; i < m_nodes.size(); ++i) {
        if (m_nodes[i].group || m_nodes[i].leaving.empty())
            continue;
        m_nodes[i].group = ++m_groups;
        for (std::vector<std::size_t> open{i}; !open.empty();) {
            const std::size_t node = open.back();
            open.pop_back();
            for (const Way way : m_nodes[node].leaving)
                if (const std::size_t other = endOf(way); !m_nodes[other].group) {
                    m_nodes[other].group = m_groups;
                    open.push_back(other);
                }
        }
    }
}

// Areas

CurveNet::Way CurveNet::next(Way way) const
{
    const std::vector<Way>& leaving = m_nodes[endOf(way)].leaving;
    const auto back = std::find(leaving.begin(), leaving.end(), way ^ 1);
    return back == leaving.begin() ? leaving.back() : *(back - 1);
}

std::vector<CurveNet::Way> CurveNet::loopOf(Way way) const
{
    std::vector<Way> loop{way};
    for (Way each = next(way); each != way; each = next(each))
        loop.push_back(each);
    return loop;
}

double CurveNet::area(const std::vector<Way>& loop) const
{
    const ZrGePoint2d origin = m_nodes[startOf(loop.front())].place;
    double sum = 0;
    for (const Way way : loop) {
        const Piece& piece = pieceOf(way);
        const ZrGePoint2d from = m_nodes[piece.ends[0]].place, to = m_nodes[piece.ends[1]].place;
        const double swept = m_curves[piece.curve].curve->area(piece.from, piece.to) +
                             (from - origin).crossProduct(to - origin) / 2;
        sum += way % 2 ? -swept : swept;
    }
    return sum;
}

std::vector<ZrGePoint2d> CurveNet::outline(const std::vector<Way>& loop) const
{
    constexpr double tolerance = 1e-4; // of the whole
    std::vector<ZrGePoint2d> all;
    for (const Way way : loop) {
        const Piece& piece = pieceOf(way);
        ZrArray<ZrGePoint2d> points;
        ZrArray<double> places;
        m_curves[piece.curve].curve->getSamplePoints(piece.from, piece.to, tolerance * m_size, points,
                                                     places);
        if (way % 2)
            std::reverse(points.begin(), points.end());
        all.insert(all.end(), points.begin(), points.end() - 1);
    }
    return all;
}

// Along a line that seldom meets corners, or runs along an edge.
bool CurveNet::findCrossings(ZrGePoint2d point, std::vector<Crossing>& crossings) const
{
    const ZrGeVector2d along(0.99927, 0.03816);
    const double reach = 2 * m_size + std::max(std::fabs(point.x), std::fabs(point.y)) * 1e-6;
    const ZrGeLineSeg2d ray(point, point + along * reach);
    std::optional<ZrGeCurveCurveInt3d> meetings; // with the curve that the last pieces are parts of
    for (std::size_t i = 0; i < m_pieces.size(); ++i) {
        const Piece& piece = m_pieces[i];
        const NetCurve& curve = m_curves[piece.curve];
        if (i == 0 || m_pieces[i - 1].curve != piece.curve) {
            meetings.reset();
            if (curve.max.x < point.x - m_allowed || curve.max.y < point.y - m_allowed)
                continue;
            double nearest = 0;
            if (curve.curve->closestPointTo(point, nearest).distanceTo(point) <= m_allowed)
                return false;
            meetings.emplace(ray.inSpace(), curve.curve->inSpace());
        }
        for (int j = 0; meetings && !piece.isGone && j < meetings->numIntPoints(); ++j) {
            double onRay = 0, place = 0;
            meetings->getIntParams(j, onRay, place);
            if (place < piece.from || place >= piece.to)
                continue;
            const double turn = along.crossProduct(curve.curve->derivative(place, 1));
            if (turn != 0)
                crossings.push_back({curve.curve->evalPoint(place).distanceTo(point), 2 * i + (turn < 0)});
        }
    }
    std::sort(crossings.begin(), crossings.end(),
              [](const Crossing& a, const Crossing& b) { return a.distance < b.distance; });
    return true;
}

std::unique_ptr<std::vector<CurveNet::Loop>> CurveNet::around(ZrGePoint2d point) const
{
    std::vector<Crossing> crossings;
    if (!findCrossings(point, crossings))
        return nullptr;
    auto loops = std::make_unique<std::vector<Loop>>();
    std::vector<bool> isBeside(m_groups + 1); // it doesn't surround the point
    for (const Crossing& crossing : crossings) {
        const std::size_t group = m_nodes[startOf(crossing.way)].group;
        if (isBeside[group])
            continue;
        const std::vector<Way> loop = loopOf(crossing.way);
        if (!(area(loop) > 0)) {
            isBeside[group] = true;
            continue;
        }
        loops->push_back(curvesOf(loop));
        const std::vector<ZrGePoint2d> edge = outline(loop);
        std::vector<bool> isKnown(m_groups + 1);
        isKnown[group] = true;
        for (const Node& node : m_nodes) {
            if (node.leaving.empty() || isKnown[node.group])
                continue;
            isKnown[node.group] = true;
            if (contains(edge, node.place))
                loops->push_back(curvesOf(rimOf(node.group)));
        }
        break;
    }
    return loops;
}

// Round all of it: the loop that has everything on its right.
std::vector<CurveNet::Way> CurveNet::rimOf(std::size_t group) const
{
    // At its leftmost piece that one turns round.
    std::vector<Way> rim;
    double least = 0;
    std::vector<bool> isKnown(2 * m_pieces.size());
    for (const Node& node : m_nodes)
        for (const Way way : node.leaving) {
            if (node.group != group || isKnown[way])
                continue;
            std::vector<Way> loop = loopOf(way);
            for (const Way each : loop)
                isKnown[each] = true;
            if (const double size = area(loop); size < least) {
                least = size;
                rim = std::move(loop);
            }
        }
    return rim;
}

// Pieces of one curve that follow each other are one again.
CurveNet::Loop CurveNet::curvesOf(const std::vector<Way>& ways) const
{
    struct Part {
        std::size_t curve;
        double from, to;
        bool isReversed;

        bool goesOnWith(const Part& next) const
        {
            return curve == next.curve && isReversed == next.isReversed &&
                   (isReversed ? from == next.to : to == next.from);
        }
        void add(const Part& next) { (isReversed ? from : to) = isReversed ? next.from : next.to; }
    };
    std::vector<Part> parts;
    for (const Way way : ways) {
        const Piece& piece = pieceOf(way);
        const Part part{piece.curve, piece.from, piece.to, way % 2 == 1};
        if (!parts.empty() && parts.back().goesOnWith(part))
            parts.back().add(part);
        else
            parts.push_back(part);
    }
    if (parts.size() > 1 && parts.back().goesOnWith(parts.front())) {
        parts.back().add(parts.front());
        parts.erase(parts.begin());
    }
    Loop loop;
    for (const Part& part : parts) {
        std::unique_ptr<ZrGeCurve2d> curve(m_curves[part.curve].curve->copy());
        curve->setInterval({part.from, part.to});
        if (part.isReversed)
            curve->reverse();
        loop.curves.push_back(std::move(curve));
        const std::size_t tag = m_curves[part.curve].tag;
        if (tag != bridge && std::find(loop.tags.begin(), loop.tags.end(), tag) == loop.tags.end())
            loop.tags.push_back(tag);
    }
    return loop;
}

} // namespace zr
