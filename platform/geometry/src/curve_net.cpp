#include "geometry/curve_net.h"

#include "geometry/area.h"
#include "geometry/intersect.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>
#include <optional>
#include <set>
#include <unordered_map>
#include <unordered_set>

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

namespace
{

struct Cell {
    long long x, y;
    bool operator==(const Cell&) const = default;
};
struct CellHash {
    std::size_t operator()(const Cell& cell) const
    {
        return (static_cast<std::size_t>(cell.x) * 0x9E3779B97F4A7C15 + static_cast<std::size_t>(cell.y)) *
                   0xC2B2AE3D27D4EB4F >>
               16;
    }
};

// Finds curves by their boxes. Each stands at its lower left corner, among others of its size.
class BoxIndex
{
public:
    explicit BoxIndex(double smallest = 0) : m_least(levelOf(smallest)) {}

    void add(std::size_t curve, ZrGePoint2d min, ZrGePoint2d max)
    {
        const int level = std::max(m_least, levelOf(std::max(max.x - min.x, max.y - min.y)));
        const double size = sizeOf(level);
        m_levels[level][{cell(min.x, size), cell(min.y, size)}].push_back(curve);
    }

    // What may overlap the box.
    template <class Visit> void visit(ZrGePoint2d min, ZrGePoint2d max, const Visit& visit) const
    {
        for (const auto& [level, cells] : m_levels) {
            const double size = sizeOf(level);
            const Cell from{cell(min.x, size) - 1, cell(min.y, size) - 1},
                to{cell(max.x, size), cell(max.y, size)};
            if ((to.x - from.x + 1.0) * (to.y - from.y + 1.0) > static_cast<double>(cells.size())) {
                for (const auto& [place, curves] : cells)
                    if (place.x >= from.x && place.x <= to.x && place.y >= from.y && place.y <= to.y)
                        std::for_each(curves.begin(), curves.end(), visit);
                continue;
            }
            for (Cell place = from; place.x <= to.x; ++place.x)
                for (place.y = from.y; place.y <= to.y; ++place.y)
                    if (const auto found = cells.find(place); found != cells.end())
                        std::for_each(found->second.begin(), found->second.end(), visit);
        }
    }

private:
    static constexpr int step = 2; // each level is four times as large as the one before

    static int levelOf(double size)
    {
        constexpr int smallest = -40; // nothing is that small
        int exponent = smallest;
        if (size > 0)
            std::frexp(size, &exponent);
        return static_cast<int>(std::ceil(static_cast<double>(std::max(exponent, smallest)) / step));
    }
    static double sizeOf(int level) { return std::ldexp(1.0, level * step); }
    static long long cell(double place, double size)
    {
        return static_cast<long long>(std::floor(std::clamp(place / size, -1e18, 1e18)));
    }

    int m_least;
    std::map<int, std::unordered_map<Cell, std::vector<std::size_t>, CellHash>> m_levels;
};

bool areApart(const NetCurve& a, const NetCurve& b, double allowed)
{
    return a.min.x > b.max.x + allowed || b.min.x > a.max.x + allowed || a.min.y > b.max.y + allowed ||
           b.min.y > a.max.y + allowed;
}

double meanSize(const std::vector<NetCurve>& curves)
{
    double sum = 0;
    for (const NetCurve& each : curves)
        sum += std::max(each.max.x - each.min.x, each.max.y - each.min.y);
    return curves.empty() ? 0 : sum / static_cast<double>(curves.size());
}

} // namespace

bool findMeetings(std::vector<NetCurve>& curves, double allowed,
                  const std::function<bool(const NetCurve&, const NetCurve&)>& passesOver,
                  const GivesUp& givesUp)
{
    constexpr std::size_t curvesBetweenLooks = 256;
    std::sort(curves.begin(), curves.end(),
              [](const NetCurve& a, const NetCurve& b) { return a.min.x < b.min.x; });
    bool doMeet = false;
    BoxIndex before(meanSize(curves));
    const ZrGeVector2d margin(allowed, allowed);
    for (std::size_t i = 0; i < curves.size(); ++i) {
        if (givesUp && i % curvesBetweenLooks == 0 && givesUp())
            break;
        NetCurve& curve = curves[i];
        before.visit(curve.min - margin, curve.max + margin, [&](std::size_t j) {
            if (!areApart(curves[j], curve, allowed) && !(passesOver && passesOver(curves[j], curve)))
                doMeet |= meet(curves[j], curve, allowed);
        });
        before.add(i, curve.min, curve.max);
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
                if (const auto found = m_cells.find(Cell{i, j}); found != m_cells.end())
                    for (const std::size_t node : found->second)
                        if (m_nodes[node].place.distanceTo(place) <= m_allowed)
                            return node;
        m_cells[Cell{x, y}].push_back(m_nodes.size());
        m_nodes.push_back({place, {}});
        return m_nodes.size() - 1;
    }

private:
    Cell cell(ZrGePoint2d place) const
    {
        return {std::llround(place.x / m_allowed / 4), std::llround(place.y / m_allowed / 4)};
    }

    std::vector<Node>& m_nodes;
    const double m_allowed;
    std::unordered_map<Cell, std::vector<std::size_t>, CellHash> m_cells;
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
    for (std::size_t i = 0; i < m_curves.size(); ++i)
        if (gap > 0 || m_curves[i].places.size() > 1 || m_curves[i].curve->isClosed()) // else a dead end
            part(i, nodes);
    if (gap > 0)
        bridgeGaps(gap);
    for (Node& node : m_nodes)
        dropDoubles(node);
    dropDeadEnds();
    for (Node& node : m_nodes)
        sortWays(node);
    findGroups();
}

void CurveNet::part(std::size_t number, Nodes& nodes)
{
    const ZrGeCurve2d& curve = *m_curves[number].curve;
    const ZrGeInterval range = curve.interval();
    std::vector<double>& places = m_curves[number].places;
    places.push_back(range.lowerBound());
    places.push_back(range.upperBound());
    std::sort(places.begin(), places.end());
    double from = places.front();
    for (const double to : places) {
        const double length = to > from ? curve.length(from, to) : 0;
        if (length <= 4 * m_allowed)
            continue;
        const Way forwards = 2 * m_pieces.size();
        m_pieces.push_back(
            {number, from, to, {nodes.at(curve.evalPoint(from)), nodes.at(curve.evalPoint(to))}});
        for (const Way way : {forwards, forwards + 1})
            m_nodes[startOf(way)].leaving.push_back(way);
        from = to;
    }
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
void CurveNet::dropDoubles(const Node& node)
{
    const auto middle = [&](Way way) { return pointAlong(way, lengthOf(pieceOf(way)) / 2); };
    for (std::size_t i = 0; i < node.leaving.size(); ++i)
        for (std::size_t j = i + 1; j < node.leaving.size(); ++j) {
            const Way a = node.leaving[i], b = node.leaving[j];
            if (a / 2 != b / 2 && !pieceOf(a).isGone && !pieceOf(b).isGone && endOf(a) == endOf(b) &&
                middle(a).distanceTo(middle(b)) <= 8 * m_allowed)
                m_pieces[b / 2].isGone = true;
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
void CurveNet::sortWays(Node& node)
{
    constexpr double little = 0.01;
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

// Seldom meets corners, or runs along an edge.
static const ZrGeVector2d awayFromPoint(0.99927, 0.03816);

// Where pieces of one curve, from the first to before the last, meet what leads away from the point.
void CurveNet::addCrossings(const ZrGeLineSeg2d& ray, std::size_t first, std::size_t last,
                            std::vector<Crossing>& crossings) const
{
    const ZrGePoint2d point = ray.startPoint();
    const ZrGeCurve2d& curve = *m_curves[m_pieces[first].curve].curve;
    const ZrGeCurveCurveInt3d meetings(ray.inSpace(), curve.inSpace());
    for (int i = 0; i < meetings.numIntPoints(); ++i) {
        double onRay = 0, place = 0;
        meetings.getIntParams(i, onRay, place);
        const double turn = awayFromPoint.crossProduct(curve.derivative(place, 1));
        for (std::size_t j = first; turn != 0 && j < last; ++j)
            if (const Piece& piece = m_pieces[j]; !piece.isGone && place >= piece.from && place < piece.to)
                crossings.push_back({curve.evalPoint(place).distanceTo(point), 2 * j + (turn < 0)});
    }
}

bool CurveNet::findCrossings(ZrGePoint2d point, std::vector<Crossing>& crossings) const
{
    for (const NetCurve& each : m_curves)
        if (point.x >= each.min.x - m_allowed && point.x <= each.max.x + m_allowed &&
            point.y >= each.min.y - m_allowed && point.y <= each.max.y + m_allowed &&
            each.curve->distanceTo(point) <= m_allowed)
            return false;
    const double reach = 2 * m_size + std::max(std::fabs(point.x), std::fabs(point.y)) * 1e-6;
    const ZrGeLineSeg2d ray(point, point + awayFromPoint * reach);
    for (std::size_t first = 0, last = 0; first < m_pieces.size(); first = last) {
        while (last < m_pieces.size() && m_pieces[last].curve == m_pieces[first].curve)
            ++last;
        const NetCurve& curve = m_curves[m_pieces[first].curve];
        if (curve.max.x >= point.x - m_allowed && curve.max.y >= point.y - m_allowed)
            addCrossings(ray, first, last, crossings);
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
        std::vector<std::size_t> islands;
        for (const Node& node : m_nodes) {
            if (node.leaving.empty() || isKnown[node.group])
                continue;
            isKnown[node.group] = true;
            if (contains(edge, node.place))
                islands.push_back(node.group);
        }
        const std::vector<std::vector<Way>> rims =
            islands.empty() ? std::vector<std::vector<Way>>() : findRims();
        for (const std::size_t island : islands)
            loops->push_back(curvesOf(rims[island]));
        break;
    }
    return loops;
}

// Round all of each group: the loop that has everything on its right.
std::vector<std::vector<CurveNet::Way>> CurveNet::findRims() const
{
    std::vector<std::vector<Way>> rims(m_groups + 1);
    std::vector<double> least(m_groups + 1);
    std::vector<bool> isKnown(2 * m_pieces.size());
    for (const Node& node : m_nodes)
        for (const Way way : node.leaving) {
            if (isKnown[way])
                continue;
            std::vector<Way> loop = loopOf(way);
            for (const Way each : loop)
                isKnown[each] = true;
            if (const double size = area(loop); size < least[node.group]) {
                least[node.group] = size;
                rims[node.group] = std::move(loop);
            }
        }
    return rims;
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

// Outlines among very many curves

class OutlineSearch
{
public:
    OutlineSearch(ZrGePoint2d point, double size, const FetchCurves& fetch, const GivesUp& givesUp)
        : m_point(point), m_size(size), m_fetch(fetch), m_givesUp(givesUp),
          m_nodes(m_net.m_nodes, 4e-9 * size)
    {
        m_net.m_allowed = 1e-9 * size;
    }

    // Whatever lies beside the point is passed: the search goes on where the ray leaves it.
    ZrGeBoundBlock2d run(double reach)
    {
        constexpr double firstLook = 1e-3, nextLook = 0.1; // shares of the size, and of the way so far
        m_ray.set(m_point, onRay(reach));
        for (const std::size_t curve : curvesIn(m_point, m_point))
            if (m_net.m_curves[curve].curve->distanceTo(m_point) <= m_net.m_allowed)
                return {m_point, m_point};
        double from = 0;
        while (from < reach && !m_givesUp()) {
            const double to = from + std::max(firstLook * m_size, nextLook * from);
            const std::optional<Crossing> crossing = firstCrossing(from, to);
            if (!crossing) {
                from = to;
                continue;
            }
            const std::vector<CurveNet::Way> loop = loopOf(crossing->way), edge = withoutDeadEnds(loop);
            if (!edge.empty() && m_net.area(edge) > 0)
                return boxOf(edge);
            from = std::max(crossing->distance, lastCrossing(loop));
        }
        return {};
    }

private:
    using Way = CurveNet::Way;
    using Crossing = CurveNet::Crossing;

    ZrGePoint2d onRay(double distance) const { return m_point + awayFromPoint * distance; }

    std::vector<std::size_t> curvesIn(ZrGePoint2d a, ZrGePoint2d b)
    {
        const double margin = 16 * m_net.m_allowed;
        const ZrGePoint2d min(std::min(a.x, b.x) - margin, std::min(a.y, b.y) - margin),
            max(std::max(a.x, b.x) + margin, std::max(a.y, b.y) + margin);
        std::vector<NetCurve>& all = m_net.m_curves;
        fetch(min, max);
        for (; m_indexed < all.size(); ++m_indexed)
            m_index.add(m_indexed, all[m_indexed].min, all[m_indexed].max);
        m_pieces.resize(all.size());
        std::vector<std::size_t> found;
        m_index.visit(min, max, [&](std::size_t curve) {
            const NetCurve& each = all[curve];
            if (each.min.x <= max.x && each.max.x >= min.x && each.min.y <= max.y && each.max.y >= min.y)
                found.push_back(curve);
        });
        std::sort(found.begin(), found.end());
        return found;
    }

    // By tiles, each once: a search for every corner would take longer than all else.
    void fetch(ZrGePoint2d min, ZrGePoint2d max)
    {
        constexpr double most = 100;
        const double tile = m_size / 256;
        const auto number = [&](double place) { return std::floor(place / tile); };
        if ((max.x - min.x) / tile * ((max.y - min.y) / tile) > most ||
            number(max.x) - number(min.x) > most || number(max.y) - number(min.y) > most) {
            m_fetch(min, max, m_net.m_curves);
            return;
        }
        for (double x = number(min.x); x <= number(max.x); ++x)
            for (double y = number(min.y); y <= number(max.y); ++y)
                if (m_tiles.emplace(x, y).second)
                    m_fetch({x * tile, y * tile}, {(x + 1) * tile, (y + 1) * tile}, m_net.m_curves);
    }

    // Long curves are looked at in parts: their boxes would hold too much else.
    void meetOthers(std::size_t number, const ZrGeInterval& range)
    {
        constexpr double small = 1e-2; // of the size
        const std::shared_ptr<const ZrGeCurve2d> curve = m_net.m_curves[number].curve;
        std::unique_ptr<ZrGeCurve2d> part(curve->copy());
        part->setInterval(range);
        ZrGePoint2d min, max;
        part->boundBlock().getMinMaxPoints(min, max);
        if (std::min(max.x - min.x, max.y - min.y) > small * m_size) {
            const double middle = (range.lowerBound() + range.upperBound()) / 2;
            meetOthers(number, {range.lowerBound(), middle});
            meetOthers(number, {middle, range.upperBound()});
            return;
        }
        for (const std::size_t other : curvesIn(min, max))
            if (other != number && !m_pieces[other] && m_met.insert(other).second)
                meet(m_net.m_curves[number], m_net.m_curves[other], m_net.m_allowed);
    }

    void part(std::size_t curve)
    {
        if (m_pieces[curve])
            return;
        m_met.clear();
        meetOthers(curve, m_net.m_curves[curve].curve->interval());
        const std::size_t first = m_net.m_pieces.size();
        m_net.part(curve, m_nodes);
        m_pieces[curve] = {first, m_net.m_pieces.size()};
    }

    // All that leaves a node is known when all curves are parted that pass it.
    void complete(std::size_t node)
    {
        m_isComplete.resize(m_net.m_nodes.size());
        if (m_isComplete[node])
            return;
        const ZrGePoint2d place = m_net.m_nodes[node].place;
        for (const std::size_t curve : curvesIn(place, place))
            part(curve);
        CurveNet::Node& whole = m_net.m_nodes[node];
        m_net.dropDoubles(whole);
        std::erase_if(whole.leaving, [&](Way way) { return m_net.pieceOf(way).isGone; });
        m_net.sortWays(whole);
        m_isComplete.resize(m_net.m_nodes.size());
        m_isComplete[node] = true;
    }

    std::vector<Way> loopOf(Way first)
    {
        std::vector<Way> loop;
        Way way = first;
        do {
            loop.push_back(way);
            complete(m_net.endOf(way));
            way = m_net.next(way);
        } while (way != first && loop.size() <= 2 * m_net.m_pieces.size() && !m_givesUp());
        return loop;
    }

    // What is gone along there and back again bounds nothing.
    static std::vector<Way> withoutDeadEnds(const std::vector<Way>& loop)
    {
        std::vector<Way> edge;
        for (const Way way : loop)
            if (!edge.empty() && edge.back() == (way ^ 1))
                edge.pop_back();
            else
                edge.push_back(way);
        std::size_t ends = 0;
        while (2 * ends + 1 < edge.size() && edge[ends] == (edge[edge.size() - 1 - ends] ^ 1))
            ++ends;
        return {edge.begin() + static_cast<std::ptrdiff_t>(ends),
                edge.end() - static_cast<std::ptrdiff_t>(ends)};
    }

    ZrGeBoundBlock2d boxOf(const std::vector<Way>& loop) const
    {
        ZrGeBoundBlock2d box;
        for (const Way way : loop) {
            const CurveNet::Piece& piece = m_net.pieceOf(way);
            const std::unique_ptr<ZrGeCurve2d> curve(m_net.m_curves[piece.curve].curve->copy());
            curve->setInterval({piece.from, piece.to});
            ZrGePoint2d min, max;
            curve->boundBlock().getMinMaxPoints(min, max);
            box.extend(min);
            box.extend(max);
        }
        return box;
    }

    std::vector<Crossing> crossingsWith(std::size_t curve)
    {
        part(curve);
        std::vector<Crossing> crossings;
        if (const auto [first, last] = *m_pieces[curve]; first < last)
            m_net.addCrossings(m_ray, first, last, crossings);
        return crossings;
    }

    std::optional<Crossing> firstCrossing(double from, double to)
    {
        const double allowed = m_net.m_allowed;
        const ZrGeLineSeg2d sight(onRay(from), onRay(to));
        std::optional<Crossing> first;
        for (const std::size_t curve : curvesIn(sight.startPoint(), sight.endPoint())) {
            const ZrGeCurve3d& other = m_net.m_curves[curve].curve->inSpace();
            if (ZrGeCurveCurveInt3d(sight.inSpace(), other).numIntPoints() == 0)
                continue;
            for (const Crossing& each : crossingsWith(curve))
                if (each.distance > from + allowed && each.distance <= to + allowed &&
                    (!first || each.distance < first->distance))
                    first = each;
        }
        return first;
    }

    double lastCrossing(const std::vector<Way>& loop)
    {
        std::unordered_set<std::size_t> pieces, curves;
        for (const Way way : loop) {
            pieces.insert(way / 2);
            curves.insert(m_net.pieceOf(way).curve);
        }
        double last = 0;
        for (const std::size_t curve : curves)
            for (const Crossing& each : crossingsWith(curve))
                if (pieces.contains(each.way / 2))
                    last = std::max(last, each.distance);
        return last;
    }

    const ZrGePoint2d m_point;
    const double m_size;
    const FetchCurves& m_fetch;
    const GivesUp& m_givesUp;
    ZrGeLineSeg2d m_ray;
    CurveNet m_net; // as far as it is known
    CurveNet::Nodes m_nodes;
    std::set<std::pair<double, double>> m_tiles; // fetched
    BoxIndex m_index;
    std::size_t m_indexed = 0;                                                // so many curves
    std::vector<std::optional<std::pair<std::size_t, std::size_t>>> m_pieces; // of each parted curve
    std::unordered_set<std::size_t> m_met; // by the curve that is being parted
    std::vector<bool> m_isComplete;        // nodes
};

ZrGeBoundBlock2d findOutline(ZrGePoint2d point, double size, double reach, const FetchCurves& fetch,
                             const GivesUp& givesUp)
{
    return OutlineSearch(point, size, fetch, givesUp).run(reach);
}

} // namespace zr
