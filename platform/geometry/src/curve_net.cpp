/*
 * Cuts plane curves into pieces where they meet, ties the pieces together at shared nodes and
 * reads off the loops that bound areas. Each piece gives two ways, 2 * piece forwards and 2 *
 * piece + 1 backwards, so way ^ 1 is the same piece walked the other way. Building goes in a fixed
 * order: tolerance, pieces and nodes, bridges over gaps, removal of doubles and dead ends, sorting
 * of the ways round each node, numbering of groups. The queries walk with next(), which relies on
 * that sorting, and hand out curves of their own. Closeness is judged in multiples of m_allowed,
 * so measure() has to come first.
 */
#include "geometry/curve_net.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <unordered_set>

#include "geometry/intersect.h"
#include "geometry/src/inside_test.h"
#include "geometry/src/net_meetings.h"
#include "geometry/src/net_nodes.h"

namespace zr
{

static constexpr double fullTurn = 2 * std::numbers::pi;
static constexpr double clearlyApart = 20; // times what is allowed

// The net

CurveNet::CurveNet(std::vector<NetCurve> curves, double gap, const GivesUp& givesUp)
    : m_curves(std::move(curves))
{
    measure();
    // Each try overwrites m_allowed, so the base value is kept apart; otherwise the steps would
    // multiply each other.
    const double usual = m_allowed;
    const auto given = static_cast<std::ptrdiff_t>(m_curves.size());
    // Sought once with the widest tolerance of all steps, so that the result serves the narrower
    // ones too.
    const Neighbours neighbours =
        neighboursAmong(m_curves, *std::ranges::max_element(toleranceSteps) * usual, givesUp);
    // Where they meet, with each tolerance: among bent ones nothing takes longer than to find it.
    constexpr std::size_t steps = std::size(toleranceSteps);
    // One list for each step and curve. The tries with Doubt::Ends fill them, and those with
    // Doubt::Allowed use them again, as build() then looks for no meetings.
    std::vector<std::vector<double>> places[steps];
    const auto tellsAreasApart = [&](std::size_t step, Doubt doubt) {
        m_allowed = toleranceSteps[step] * usual;
        // Has to happen before places is sized, so that its entries match the given curves and no
        // others.
        m_curves.erase(m_curves.begin() + given, m_curves.end()); // bridges
        places[step].resize(m_curves.size());
        const auto exchangePlaces = [&] {
            for (std::size_t i = 0; i < places[step].size(); ++i)
                m_curves[i].places.swap(places[step][i]);
        };
        exchangePlaces();
        if (build(neighbours, gap, doubt, givesUp) && areAreasApart())
            return true;
        // After a failure the places return to the list of their step for a later try. After a
        // success they stay with the curves.
        exchangePlaces();
        return false;
    };
    // Each tolerance is tried with crowded nodes refused before crowding is accepted at all. If
    // givesUp stops the work, findWays() leaves an empty net, for which areAreasApart() compares 0
    // with 0, and the search ends there.
    for (const Doubt doubt : {Doubt::Ends, Doubt::Allowed})
        for (std::size_t step = 0; step < steps; ++step)
            if (tellsAreasApart(step, doubt))
                return;
    // No try has passed the test, so the net of the first tolerance is built again and kept,
    // whatever the test says.
    tellsAreasApart(0, Doubt::Allowed);
}

// False: chance would decide which places are one.
bool CurveNet::build(const Neighbours& neighbours, double gap, Doubt doubt, const GivesUp& givesUp)
{
    // Whatever an earlier try left was made with another tolerance, so all starts anew from
    // m_curves. Only with Doubt::Ends can the answer be false.
    m_nodes.clear();
    m_pieces.clear();
    m_groups = 0;
    const auto isOver = [&] { return givesUp && givesUp(); };
    if (doubt == Doubt::Ends) // else they are known
        findMeetings(m_curves, neighbours, m_allowed, {}, givesUp);
    // part() leaves out pieces up to this same length. The two belong together, as both ends of
    // anything shorter may be one node.
    Nodes nodes(m_nodes, 4 * m_allowed);
    for (std::size_t i = 0; i < m_curves.size() && !isOver(); ++i) {
        // Without gaps to bridge, an open curve with at most one meeting can't bound anything.
        // With them its ends may still be joined to others, so each curve is taken.
        const NetCurve& each = m_curves[i];
        if (gap > 0 || each.places.size() > 1 ||
            (!each.isStraight && each.curve->isClosed())) // else a dead end
            part(i, nodes);
        if (doubt == Doubt::Ends && nodes.isCrowded())
            return false;
    }
    // Has to come before findWays(), which would remove the open ends that the bridges start from.
    if (gap > 0 && !isOver())
        bridgeGaps(gap);
    findWays(givesUp);
    return true;
}

// Where ways stand in a wrong order, areas run together. Then there are fewer than corners and edges tell.
bool CurveNet::areAreasApart() const
{
    // Euler's formula, with the outside counted once for each group: corners + loops = pieces + 2
    // * groups. A square with one diagonal has 4 corners, 3 loops, 5 pieces and 1 group, and 4 + 3
    // == 5 + 2. Each piece is met as two ways, hence ways / 2.
    std::size_t corners = 0, ways = 0, loops = 0;
    std::vector<bool> isKnown(2 * m_pieces.size());
    for (const Node& node : m_nodes) {
        corners += !node.leaving.empty();
        ways += node.leaving.size();
        for (const Way way : node.leaving) {
            // A way not yet seen begins a new loop. Walking it marks all its ways, so that it
            // counts once.
            loops += !isKnown[way];
            for (Way each = way; !isKnown[each]; each = next(each))
                isKnown[each] = true;
        }
    }
    return corners + loops == ways / 2 + 2 * m_groups;
}

// Looks for no meetings: curves are cut only at the places they bring along. Ends within gap share
// a node, so no bridges are needed, and there is one try with one tolerance.
CurveNet CurveNet::ofEnds(std::vector<NetCurve> curves, double gap, const GivesUp& givesUp)
{
    CurveNet net;
    net.m_curves = std::move(curves);
    net.measure();
    Nodes nodes(net.m_nodes, std::max(gap, 4 * net.m_allowed));
    for (std::size_t i = 0; i < net.m_curves.size() && !(givesUp && givesUp()); ++i)
        net.part(i, nodes);
    net.findWays(givesUp);
    return net;
}

// The tolerance follows the size of the net, but far from the origin doubles are coarser and the
// coordinates decide. A box of 300 by 400 has m_size 500 and allows 5e-7; if it lies about 1e6
// away, 1e-12 * 1e6 = 1e-6 is more and is taken. With no curves both members keep their values.
void CurveNet::measure()
{
    ZrGeBoundBlock2d all;
    for (const NetCurve& each : m_curves) {
        all.extend(each.min);
        all.extend(each.max);
    }
    if (all.isEmpty())
        return;
    ZrGePoint2d min, max;
    all.getMinMaxPoints(min, max);
    const double farthest =
        std::max({std::fabs(min.x), std::fabs(min.y), std::fabs(max.x), std::fabs(max.y)});
    m_size = min.distanceTo(max);
    m_allowed = std::max(1e-9 * m_size, 1e-12 * farthest);
}

// The order matters: doubles are only marked, dropDeadEnds() then takes them out of the nodes,
// which may open new dead ends, and only what remains is sorted and grouped.
void CurveNet::findWays(const GivesUp& givesUp)
{
    const auto isOver = [&] { return givesUp && givesUp(); };
    for (std::size_t i = 0; i < m_nodes.size() && !isOver(); ++i)
        dropDoubles(m_nodes[i]);
    dropDeadEnds();
    for (std::size_t i = 0; i < m_nodes.size() && !isOver(); ++i)
        sortWays(m_nodes[i]);
    // A net sorted halfway would give wrong loops, so after giving up there is none at all.
    if (isOver()) {
        m_nodes.clear();
        m_pieces.clear();
    }
    findGroups();
}

void CurveNet::part(std::size_t number, Nodes& nodes)
{
    const NetCurve& curve = m_curves[number];
    const ZrGeInterval range = curve.curve->interval();
    std::vector<double>& places = m_curves[number].places;
    // When a later try uses the same list, the bounds are in it twice. Equal places do no harm, as
    // to > from fails for them.
    places.push_back(range.lowerBound());
    places.push_back(range.upperBound());
    std::sort(places.begin(), places.end());
    double from = places.front();
    // After a skipped place, from stays where it was, so the next piece takes in the short
    // stretch. On a line with places 0, 5, 5.001 and 10 and a limit of 0.01 the pieces are 0 to 5
    // and 5 to 10. Only a short rest at the very end is lost.
    for (const double to : places) {
        if (!(to > from) || curve.lengthBetween(from, to) <= 4 * m_allowed)
            continue;
        const Way forwards = 2 * m_pieces.size();
        // Pieces of one curve stand next to each other in m_pieces; findCrossings() relies on it.
        m_pieces.push_back({number, from, to, {nodes.at(curve.pointAt(from)), nodes.at(curve.pointAt(to))}});
        // A closed curve in one piece enters both ways at the same node. That node then has two
        // ways and isn't taken for an open end.
        for (const Way way : {forwards, forwards + 1})
            m_nodes[startOf(way)].leaving.push_back(way);
        from = to;
    }
}

// Each open end goes to the nearest other one.
void CurveNet::bridgeGaps(double gap)
{
    std::vector<std::size_t> open;
    std::vector<FlatBox> places;
    for (std::size_t i = 0; i < m_nodes.size(); ++i)
        if (m_nodes[i].leaving.size() == 1) {
            // Both lists grow together: box i of the tree belongs to node open[i].
            open.push_back(i);
            places.push_back({m_nodes[i].place, m_nodes[i].place});
        }
    const BoxTree tree(std::move(places));
    // An end that an earlier round has bridged has two ways by now and is passed over. The tree
    // still holds it, so nearestOpenEnd() asks the same of each candidate.
    for (const std::size_t end : open)
        if (m_nodes[end].leaving.size() == 1)
            if (const std::size_t nearest = nearestOpenEnd(end, gap, open, tree); nearest != end)
                bridgeGap(end, nearest);
}

// Gives end itself if there is no other within reach. The radius doubles from gap / 4096 up to
// gap: for a gap of 4 it is about 0.001, 0.002 and so on up to 4. The first radius that finds
// something finds the nearest, as anything nearer would lie within it too.
std::size_t CurveNet::nearestOpenEnd(std::size_t end, double gap, const std::vector<std::size_t>& open,
                                     const BoxTree& tree) const
{
    const ZrGePoint2d place = m_nodes[end].place;
    // A trifle more than gap, so that rounding doesn't lose an end exactly that far away.
    const double most = gap * (1 + 1e-9);
    std::size_t nearest = end;
    constexpr int steps = 12; // near ones first: there may be very many
    for (int step = steps; step >= 0 && nearest == end; --step) {
        double least = std::ldexp(most, -step);
        FlatBox around{place, place};
        around.swell(least);
        tree.visit(around, [&](std::size_t i) {
            const double distance = place.distanceTo(m_nodes[open[i]].place);
            if (open[i] != end && m_nodes[open[i]].leaving.size() == 1 && distance <= least) {
                nearest = open[i];
                least = distance;
            }
        });
    }
    return nearest;
}

// The new curve goes behind the given ones, where the constructor can cut it off again. Appending
// may move the contents of m_curves and m_pieces, so no reference into them may be held across
// this call.
void CurveNet::bridgeGap(std::size_t end, std::size_t other)
{
    m_curves.emplace_back(std::make_shared<ZrGeLineSeg2d>(m_nodes[end].place, m_nodes[other].place), bridge);
    const ZrGeInterval range = m_curves.back().curve->interval();
    const std::size_t piece = m_pieces.size();
    m_pieces.push_back({m_curves.size() - 1, range.lowerBound(), range.upperBound(), {end, other}});
    m_nodes[end].leaving.push_back(2 * piece);
    m_nodes[other].leaving.push_back(2 * piece + 1);
}

// Of pieces that lie on each other one is enough. Curves of different kinds are halfway at different places.
void CurveNet::dropDoubles(const Node& node)
{
    // Two pieces between the same nodes are doubles if the middle of one lies on the other; the
    // later in the list goes. It is only marked here, so pieces already gone still turn up and
    // have to be skipped.
    const auto middle = [&](Way way) { return pointAlong(way, 1, 2); };
    const auto isOn = [&](Way way, ZrGePoint2d point) {
        const Piece& piece = pieceOf(way);
        double place = 0;
        // The nearest point is sought on the whole curve, so its place must lie within the piece
        // too. Otherwise two halves of one circle, which share both ends, would pass for doubles.
        return m_curves[piece.curve].curve->closestPointTo(point, place).distanceTo(point) <= 8 * m_allowed &&
               place >= piece.from && place <= piece.to;
    };
    for (std::size_t i = 0; i < node.leaving.size(); ++i)
        for (std::size_t j = i + 1; j < node.leaving.size(); ++j) {
            const Way a = node.leaving[i], b = node.leaving[j];
            if (a / 2 != b / 2 && !pieceOf(a).isGone && !pieceOf(b).isGone && endOf(a) == endOf(b) &&
                isOn(b, middle(a)))
                m_pieces[b / 2].isGone = true;
        }
}

// Removing a dead end may make its neighbour one, so that is looked at again. With a chain A-B-C
// hanging on a triangle at C, A goes, then B, while C keeps its two ways. Gone pieces stay in
// m_pieces, as ways are numbers into it.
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
    return m_curves[piece.curve].lengthBetween(piece.from, piece.to);
}

// The share is one of the parameter range, not of the true length. On a piece from 0 to 8, a
// distance of 1 out of 4 is at 2 forwards and at 6 backwards.
ZrGePoint2d CurveNet::pointAlong(Way way, double distance, double length) const
{
    const Piece& piece = pieceOf(way);
    const double share = distance / length, range = piece.to - piece.from;
    return m_curves[piece.curve].pointAt(way % 2 ? piece.to - share * range : piece.from + share * range);
}

// How far the first way comes to the left of the other, as soon as that can be told. Before the next node
// they don't cross.
double CurveNet::leftOf(Way way, Way other) const
{
    // The shorter way is measured against the longer one, so that it has something beside it up to
    // its end. Swapping the two turns the sign; equal lengths aren't swapped, so this calls itself
    // once at most.
    const double length = lengthOf(pieceOf(way));
    if (length > lengthOf(pieceOf(other)))
        return -leftOf(other, way);
    const NetCurve& curve = m_curves[pieceOf(other).curve];
    std::unique_ptr<ZrGeCurve2d> alone; // else a way of the same curve would lie on it
    if (!curve.isStraight && pieceOf(way).curve == pieceOf(other).curve)
        alone = cut({pieceOf(other).curve, pieceOf(other).from, pieceOf(other).to, false});
    const ZrGeCurve2d& shape = alone ? *alone : *curve.curve;
    double most = 0;
    // Begins near the node and goes on only while the ways are too close to tell. If they never
    // part clearly, the greatest distance found decides.
    for (const double share : {0.01, 0.1, 0.4, 0.7, 1.0}) {
        const ZrGePoint2d point = pointAlong(way, share * length, length);
        double place = 0;
        const ZrGePoint2d nearest = curve.isStraight ? curve.start : shape.closestPointTo(point, place);
        const ZrGeVector2d along = curve.isStraight ? curve.along : shape.derivative(place, 1);
        const double off = along.crossProduct(point - nearest) / std::sqrt(along.lengthSqrd());
        // The derivative points along the curve, so left and right change places if the other way
        // runs backwards.
        if (std::fabs(off) > std::fabs(most))
            most = other % 2 ? -off : off;
        if (std::fabs(most) > clearlyApart * m_allowed)
            break;
    }
    return most;
}

// By their directions there. Those that hardly differ are told apart by where they lead.
void CurveNet::sortWays(Node& node)
{
    struct Leaving {
        double angle, length;
        Way way;
    };
    std::vector<Leaving> ways;
    for (const Way way : node.leaving) {
        constexpr double little = 0.01;
        const double length = lengthOf(pieceOf(way));
        // The direction is that of a short chord rather than the tangent, which would be the same
        // for curves that touch at the node.
        const ZrGeVector2d out = pointAlong(way, little * length, length) - pointAlong(way, 0, length);
        ways.push_back({std::atan2(out.y, out.x), length, way});
    }
    std::ranges::sort(ways, {}, &Leaving::angle);
    // Those that hardly differ have to stand side by side, not first and last: all begins after the widest
    // gap.
    const auto gapBefore = [&](std::size_t i) {
        // With angles of -3.14, 0 and 3.14 the gap before the first is only about 0.003. The order
        // becomes 0, 3.14, -3.14, and the two that nearly agree are neighbours.
        return i > 0 ? ways[i].angle - ways[i - 1].angle : ways[0].angle + fullTurn - ways.back().angle;
    };
    std::size_t first = 0;
    for (std::size_t i = 1; i < ways.size(); ++i)
        if (gapBefore(i) > gapBefore(first))
            first = i;
    std::ranges::rotate(ways, ways.begin() + static_cast<std::ptrdiff_t>(first));
    // Angles decide only if they also mean a clear distance at the end of the shorter way. With
    // m_allowed at 1e-7 the limit is 2e-6: 0.03 over a length of 1e-4 gives 3e-6 and is enough,
    // over 1e-5 it gives 3e-7 and leftOf() decides.
    const auto isRightOf = [&](const Leaving& a, const Leaving& b) {
        constexpr double hardly = 0.02;
        const double angle = std::remainder(b.angle - a.angle, fullTurn), between = std::fabs(angle);
        return between > hardly && between * std::min(a.length, b.length) > clearlyApart * m_allowed
                   ? angle > 0
                   : leftOf(b.way, a.way) > 0;
    };
    // Angles and leftOf() together needn't form a consistent order, which std::sort requires.
    // Swapping neighbours ends in any case, and there is little to do as the ways are nearly
    // sorted.
    for (std::size_t i = 1; i < ways.size(); ++i)
        for (std::size_t j = i; j > 0 && isRightOf(ways[j], ways[j - 1]); --j)
            std::swap(ways[j], ways[j - 1]);
    for (std::size_t i = 0; i < ways.size(); ++i)
        node.leaving[i] = ways[i].way;
}

// Spreads from each node not yet reached along its ways. Groups count from 1; 0 marks nodes not
// reached and stays with those that have no ways, so lists by group need m_groups + 1 entries.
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
    // The ways stand counterclockwise, so the one before the way back is the next clockwise, and
    // the area stays on the left. Coming from the west to the lower right corner of a square, the
    // way back points west and the one before it north, up the right side.
    const std::vector<Way>& leaving = m_nodes[endOf(way)].leaving;
    const auto back = std::find(leaving.begin(), leaving.end(), way ^ 1);
    return back == leaving.begin() ? leaving.back() : *(back - 1);
}

std::vector<CurveNet::Way> CurveNet::loopOf(Way way) const
{
    // No two ways have the same next one, so the walk comes back to where it began.
    std::vector<Way> loop{way};
    for (Way each = next(way); each != way; each = next(each))
        loop.push_back(each);
    return loop;
}

double CurveNet::area(const std::vector<Way>& loop) const
{
    // Adds up the triangles from the origin to the ends of each piece, and for bent ones what lies
    // between curve and chord. Positive means counterclockwise. Measuring from a node of the loop
    // keeps large coordinates from swallowing the digits of a small area.
    const ZrGePoint2d origin = m_nodes[startOf(loop.front())].place;
    double sum = 0;
    for (const Way way : loop) {
        const Piece& piece = pieceOf(way);
        const ZrGePoint2d from = m_nodes[piece.ends[0]].place, to = m_nodes[piece.ends[1]].place;
        const NetCurve& curve = m_curves[piece.curve];
        const double swept = (curve.isStraight ? 0 : curve.curve->area(piece.from, piece.to)) +
                             (from - origin).crossProduct(to - origin) / 2;
        sum += way % 2 ? -swept : swept;
    }
    return sum;
}

InsideTest CurveNet::insideOf(const std::vector<Way>& loop) const
{
    constexpr double tolerance = 1e-5; // of each piece
    std::vector<InsideTest::Edge> edges;
    ZrArray<ZrGePoint2d> points;
    ZrArray<double> places;
    for (const Way way : loop) {
        const Piece& piece = pieceOf(way);
        const NetCurve& curve = m_curves[piece.curve];
        if (curve.isStraight) {
            edges.emplace_back(m_nodes[piece.ends[0]].place, m_nodes[piece.ends[1]].place);
            continue;
        }
        curve.curve->getSamplePoints(piece.from, piece.to, tolerance * lengthOf(piece), points, places);
        // Sampled ends may miss the node by a little. Put exactly on it, the edges of neighbouring
        // pieces meet without a slit.
        points.first() = m_nodes[piece.ends[0]].place;
        points.last() = m_nodes[piece.ends[1]].place;
        for (int i = 1; i < points.length(); ++i)
            edges.emplace_back(points[i - 1], points[i]);
    }
    return InsideTest(std::move(edges));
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
        // Positive where the curve passes from right to left of the ray, which leaves the point on
        // the left of the forward way; otherwise the backward way is taken. So each crossing names
        // a way whose loop has the point on its side. Where the curve only runs along the ray,
        // turn is 0 and nothing is added.
        const double turn = awayFromPoint.crossProduct(curve.derivative(place, 1));
        // The end of a piece doesn't belong to it, so a crossing at the place where two pieces
        // join is counted once.
        for (std::size_t j = first; turn != 0 && j < last; ++j)
            if (const Piece& piece = m_pieces[j]; !piece.isGone && place >= piece.from && place < piece.to)
                crossings.push_back({curve.evalPoint(place).distanceTo(point), 2 * j + (turn < 0)});
    }
}

bool CurveNet::findCrossings(ZrGePoint2d point, std::vector<Crossing>& crossings) const
{
    // A point on a curve is in no single area. Curves whose pieces were dropped count here as
    // well.
    for (const NetCurve& each : m_curves)
        if (point.x >= each.min.x - m_allowed && point.x <= each.max.x + m_allowed &&
            point.y >= each.min.y - m_allowed && point.y <= each.max.y + m_allowed &&
            each.curve->distanceTo(point) <= m_allowed)
            return false;
    const double reach = 2 * m_size + std::max(std::fabs(point.x), std::fabs(point.y)) * 1e-6;
    const ZrGeLineSeg2d ray(point, point + awayFromPoint * reach);
    // Takes the pieces of one curve as a run, so that each curve is met with the ray just once.
    for (std::size_t first = 0, last = 0; first < m_pieces.size(); first = last) {
        while (last < m_pieces.size() && m_pieces[last].curve == m_pieces[first].curve)
            ++last;
        const NetCurve& curve = m_curves[m_pieces[first].curve];
        // The ray goes right and slightly up, so curves wholly to the left of the point or below
        // it can't be met.
        if (curve.max.x >= point.x - m_allowed && curve.max.y >= point.y - m_allowed)
            addCrossings(ray, first, last, crossings);
    }
    std::sort(crossings.begin(), crossings.end(),
              [](const Crossing& a, const Crossing& b) { return a.distance < b.distance; });
    return true;
}

// Null if the point lies on a curve, an empty list if nothing surrounds it. Otherwise the outline
// comes first, followed by its holes.
std::unique_ptr<std::vector<CurveNet::Loop>> CurveNet::around(ZrGePoint2d point) const
{
    std::vector<Crossing> crossings;
    if (!findCrossings(point, crossings))
        return nullptr;
    auto loops = std::make_unique<std::vector<Loop>>();
    std::vector<bool> isBeside(m_groups + 1); // it doesn't surround the point
    for (const Crossing& crossing : crossings) {
        const std::size_t group = m_nodes[startOf(crossing.way)].group;
        // The nearest crossing of a group tells which of its loops faces the point. If that one is
        // no outline, the point is outside the whole group and its further crossings tell nothing
        // new.
        if (isBeside[group])
            continue;
        const std::vector<Way> loop = loopOf(crossing.way);
        if (!appendArea(loop, *loops)) {
            isBeside[group] = true;
            continue;
        }
        const InsideTest inside = insideOf(loop);
        std::vector<bool> isKnown(m_groups + 1), isIsland(m_groups + 1);
        isKnown[group] = true;
        // Groups don't touch each other, so one node tells whether all of its group is inside.
        for (const Node& node : m_nodes)
            if (!node.leaving.empty() && !isKnown[node.group]) {
                isKnown[node.group] = true;
                isIsland[node.group] = inside.contains(node.place);
            }
        appendRims(isIsland, *loops);
        break;
    }
    return loops;
}

// The outline first, then what hangs on it. False: the loop surrounds nothing, as it runs round something.
bool CurveNet::appendArea(const std::vector<Way>& loop, std::vector<Loop>& loops) const
{
    // A loop may take in an outline and the holes joined to it by pieces walked both ways. Only
    // the outline runs counterclockwise and has a positive area.
    std::vector<std::vector<Way>> edges = withoutBridges(loop);
    const auto outer =
        std::find_if(edges.begin(), edges.end(), [&](const auto& edge) { return area(edge) > 0; });
    if (outer == edges.end())
        return false;
    std::iter_swap(edges.begin(), outer);
    for (const std::vector<Way>& edge : edges)
        loops.push_back(curvesOf(edge));
    return true;
}

// What is gone along there and back again bounds nothing. What it leads to is a loop of its own.
std::vector<std::vector<CurveNet::Way>> CurveNet::withoutBridges(const std::vector<Way>& loop) const
{
    // A bridge here is any piece the loop walks both ways, not just one over a gap. For o1 o2 b i1
    // i2 b^1 o3 o4, b opens a new entry, i1 i2 go into it, b^1 closes it, and o3 o4 join o1 o2
    // again: two edges result.
    const std::unordered_set<Way> all(loop.begin(), loop.end());
    std::vector<std::vector<Way>> edges;
    // The first entry stands behind no bridge, yet its way is 0, which is a real way. So the size
    // is asked before it is compared.
    std::vector<std::pair<Way, std::vector<Way>>> open(1); // behind which bridge, and what is there
    for (const Way way : loop) {
        if (!all.contains(way ^ 1)) {
            open.back().second.push_back(way);
        } else if (open.size() > 1 && open.back().first == (way ^ 1)) {
            if (!open.back().second.empty())
                edges.push_back(std::move(open.back().second));
            open.pop_back();
        } else {
            open.emplace_back(way, std::vector<Way>());
        }
    }
    for (auto& [bridge, edge] : open)
        if (!edge.empty())
            edges.push_back(std::move(edge));
    return edges;
}

// Round all of each group: the loops that have everything on their right.
void CurveNet::appendRims(const std::vector<bool>& isWanted, std::vector<Loop>& loops,
                          const GivesUp& givesUp) const
{
    // Seen from outside, a group is walked clockwise, so its rim is the loop with the least,
    // negative area. Giving up adds no loops at all.
    std::vector<std::vector<Way>> rims(m_groups + 1);
    std::vector<double> least(m_groups + 1);
    std::vector<bool> isKnown(2 * m_pieces.size());
    for (const Node& node : m_nodes)
        for (const Way way : node.leaving) {
            if (isKnown[way] || !isWanted[node.group])
                continue;
            if (givesUp && givesUp())
                return;
            std::vector<Way> loop = loopOf(way);
            for (const Way each : loop)
                isKnown[each] = true;
            if (const double size = area(loop); size < least[node.group]) {
                least[node.group] = size;
                rims[node.group] = std::move(loop);
            }
        }
    for (const std::vector<Way>& rim : rims)
        for (const std::vector<Way>& edge : withoutBridges(rim))
            if (!isThereAndBack(edge))
                loops.push_back(curvesOf(edge));
}

// But for rounding: so a round edge of a body is seen from the side.
bool CurveNet::isThereAndBack(const std::vector<Way>& loop) const
{
    // The length is half the way round. For a line of 10 walked there and back, anything below
    // 1e-6 * 10 * 10 = 1e-4 counts as flat.
    constexpr double thinnest = 1e-6; // of its length
    double length = 0;
    for (const Way way : loop)
        length += lengthOf(pieceOf(way)) / 2;
    return std::fabs(area(loop)) < thinnest * length * length;
}

std::vector<CurveNet::Loop> CurveNet::rims(const GivesUp& givesUp) const
{
    std::vector<Loop> loops;
    appendRims(std::vector<bool>(m_groups + 1, true), loops, givesUp);
    return loops;
}

std::vector<CurveNet::Loop> CurveNet::areas(const GivesUp& givesUp) const
{
    // Gives outlines only: holes have negative areas and are left out. After giving up, the loops
    // found so far are returned.
    std::vector<Loop> loops;
    std::vector<bool> isKnown(2 * m_pieces.size());
    for (const Node& node : m_nodes)
        for (const Way way : node.leaving) {
            if (isKnown[way])
                continue;
            if (givesUp && givesUp())
                return loops;
            const std::vector<Way> loop = loopOf(way);
            for (const Way each : loop)
                isKnown[each] = true;
            for (const std::vector<Way>& edge : withoutBridges(loop))
                if (area(edge) > 0)
                    loops.push_back(curvesOf(edge));
        }
    return loops;
}

// Pieces of one curve that follow each other are one again.
CurveNet::Loop CurveNet::curvesOf(const std::vector<Way>& ways) const
{
    std::vector<Part> parts;
    for (const Way way : ways) {
        const Piece& piece = pieceOf(way);
        const Part part{piece.curve, piece.from, piece.to, way % 2 == 1};
        if (parts.empty() || !join(parts.back(), part))
            parts.push_back(part);
    }
    // The loop may have begun in the middle of a curve. The last part then takes in the first,
    // which is erased; a single part must not be joined to itself.
    if (parts.size() > 1 && join(parts.back(), parts.front()))
        parts.erase(parts.begin());
    Loop loop;
    std::unordered_set<std::size_t> tags;
    for (const Part& part : parts) {
        loop.curves.push_back(cut(part));
        const std::size_t tag = m_curves[part.curve].tag;
        // Bridges give no tag but show that the loop was closed over a gap. Other tags are listed
        // once, in the order they are met.
        if (tag == bridge)
            loop.hasGap = true;
        else if (tags.insert(tag).second)
            loop.tags.push_back(tag);
    }
    return loop;
}

// Arcs go on where their circle begins anew.
bool CurveNet::join(Part& part, const Part& next) const
{
    if (part.curve != next.curve || part.isReversed != next.isReversed)
        return false;
    const ZrGeCurve2d& curve = *m_curves[part.curve].curve;
    // Walked backwards, the next part lies earlier on the curve, so the two change roles. From
    // here on both are in the order of the parameter.
    const Part &first = part.isReversed ? next : part, &second = part.isReversed ? part : next;
    const double gap = second.from - first.to, allowed = 16 * m_allowed;
    const auto length = [&](double from, double to) { return to > from ? curve.length(from, to) : 0; };
    // The gap may be a little more or less than 0, as part() leaves short stretches out. It is
    // measured as length on the curve, since parameters needn't be lengths.
    if (gap == 0 || length(std::min(first.to, second.from), std::max(first.to, second.from)) <= allowed) {
        part = {part.curve, first.from, second.to, part.isReversed};
        return true;
    }
    const ZrGeInterval range = curve.interval();
    if (!dynamic_cast<const ZrGeCircArc2d*>(&curve) || !curve.isClosed() || first.to > range.upperBound() ||
        length(first.to, range.upperBound()) > allowed || length(range.lowerBound(), second.from) > allowed)
        return false;
    // A circle from 0 to a full turn with parts 5 to 6.283 and 0 to 1 becomes one from 5 to 7.283.
    // An end already beyond the range was refused above, so an arc goes past the start only once.
    part = {part.curve, first.from, second.to + fullTurn, part.isReversed};
    return true;
}

std::unique_ptr<ZrGeCurve2d> CurveNet::cut(const Part& part) const
{
    const ZrGeCurve2d& whole = *m_curves[part.curve].curve;
    std::unique_ptr<ZrGeCurve2d> curve;
    // An arc that join() has carried past the start lies outside the interval of its circle, so it
    // is made anew from centre, radius and angles. Other parts are copies, and the curve of the
    // net stays unchanged.
    if (const auto* const arc = dynamic_cast<const ZrGeCircArc2d*>(&whole);
        arc && part.to > whole.interval().upperBound()) {
        const double to = std::min(part.to, part.from + fullTurn); // beyond, it would be next to nothing
        curve = std::make_unique<ZrGeCircArc2d>(arc->center(), arc->radius(), part.from, to, arc->refVec(),
                                                arc->isClockWise());
    } else {
        curve.reset(whole.copy());
        curve->setInterval({part.from, part.to});
    }
    // Comes last, as from and to are places on the curve in its own direction.
    if (part.isReversed)
        curve->reverse();
    return curve;
}

} // namespace zr
