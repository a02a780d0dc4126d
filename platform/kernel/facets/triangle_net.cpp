/*
 * Cuts the area between flat rings into triangles and refines them with further places. The
 * constructor has the rings triangulated, a long single ring in pieces, and accepts the result
 * only if its area fits; then it links neighbours and flips diagonals until the triangles are as
 * little pointed as they can be. After that, each added place splits the triangle it lies in, and
 * flips spread from there. All steps rely on corners that run counterclockwise, and on side i
 * going from corner i to the next, with the neighbour across it in beside[i], or -1 at the border.
 */
#include "kernel/facets/triangle_net.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>

#include "gi/triangulate.h"

namespace zr::kernel
{
namespace
{
// Above 0 if the ring runs counterclockwise, below if clockwise. An empty ring gives 0.
double areaOf(const TriangleNet::Ring& ring)
{
    double area = 0;
    for (std::size_t i = 0, from = ring.size() - 1; i < ring.size(); from = i++)
        area += ring[from].Crossed(ring[i]) / 2;
    return area;
}

// A number of -1, as at the border, would become a huge index, so callers test for it first.
std::size_t at(int number)
{
    return static_cast<std::size_t>(number);
}

// Corners of a ring, by their numbers. Long rings, as springs and threads have them, are cut where they are
// narrow: triangles that reach from end to end would have to be flipped for ages.
using Corners = std::vector<int>;

// Splits one ring without holes into parts by bridges between two of its corners, again and again
// until a part is short or no bridge fits. The corners keep their numbers, so triangles of
// different parts still meet at the bridges.
class NarrowCuts
{
public:
    explicit NarrowCuts(const TriangleNet::Ring& places) : m_places(places)
    {
        Corners all(places.size());
        std::iota(all.begin(), all.end(), 0);
        cut(std::move(all));
    }
    const std::vector<Corners>& parts() const { return m_parts; }

private:
    struct Bridge {
        // Positions in the list of corners that is being cut, not numbers of places, with from
        // below to.
        std::size_t from, to;
        double square;
    };

    void cut(Corners ring)
    {
        constexpr std::size_t isShort = 50;
        const auto bridges = ring.size() > isShort ? bridgesOver(ring) : std::vector<Bridge>();
        const auto found =
            std::ranges::find_if(bridges, [&](const Bridge& each) { return isInside(ring, each); });
        if (found == bridges.end())
            return m_parts.push_back(std::move(ring));
        const auto from = ring.begin() + std::ptrdiff_t(found->from),
                   to = ring.begin() + std::ptrdiff_t(found->to);
        // Both parts keep both ends of the bridge. A ring of 100 with a bridge from 10 to 40 gives
        // parts of 31 and 71 corners.
        Corners rest(ring.begin(), from + 1);
        rest.insert(rest.end(), to, ring.end());
        cut(Corners(from, to + 1));
        cut(std::move(rest));
    }

    // From some corners to the nearest one that is about as far away both ways round. The shortest first.
    std::vector<Bridge> bridgesOver(const Corners& ring) const
    {
        constexpr std::size_t probes = 8;
        std::vector<Bridge> bridges;
        for (std::size_t probe = 0; probe < probes; ++probe) {
            const std::size_t size = ring.size(), one = probe * size / probes;
            Bridge best{0, 0, INFINITY};
            // Nearer corners along the ring are left out, or the nearest would mostly be a
            // neighbour and the cut would take off next to nothing. With 100 corners the steps are
            // 25 to 75, so both parts are clearly shorter than the ring and the recursion ends.
            for (std::size_t step = size / 4; step <= 3 * size / 4; ++step) {
                const std::size_t other = (one + step) % size;
                const double square = (at(ring[other]) - at(ring[one])).SquareModulus();
                if (square < best.square)
                    best = {std::min(one, other), std::max(one, other), square};
            }
            bridges.push_back(best);
        }
        std::ranges::sort(bridges, {}, &Bridge::square);
        return bridges;
    }

    bool isInside(const Corners& ring, const Bridge& bridge) const
    {
        const gp_XY &a = at(ring[bridge.from]), &b = at(ring[bridge.to]), middle = (a + b) / 2;
        bool isInside = false;
        for (std::size_t i = 0, before = ring.size() - 1; i < ring.size(); before = i++) {
            const gp_XY &from = at(ring[before]), &to = at(ring[i]);
            // Counts the sides to the right of the middle: an odd number means inside. A corner
            // just at its height counts for one of its two sides only when the ring passes
            // through, and level sides drop out before the division.
            if ((from.Y() > middle.Y()) != (to.Y() > middle.Y()) &&
                middle.X() < std::lerp(from.X(), to.X(), (middle.Y() - from.Y()) / (to.Y() - from.Y())))
                isInside = !isInside;
            // Sides that share an end with the bridge touch it anyway, and would rule out every
            // bridge.
            const bool isBeside =
                before == bridge.from || before == bridge.to || i == bridge.from || i == bridge.to;
            // The ends of each lie on different sides of the other, or on it. Mere touching counts
            // as crossing, which costs no more than a candidate.
            if (!isBeside && (b - a).Crossed(from - a) * (b - a).Crossed(to - a) <= 0 &&
                (to - from).Crossed(a - from) * (to - from).Crossed(b - from) <= 0)
                return false;
        }
        return isInside;
    }

    // Within this class the name means the place of a corner and hides the function above.
    const gp_XY& at(int corner) const { return m_places[static_cast<std::size_t>(corner)]; }

    const TriangleNet::Ring& m_places;
    std::vector<Corners> m_parts;
};
} // namespace

TriangleNet::TriangleNet(const std::vector<Ring>& rings)
{
    std::vector<ZrGePoint3d> points;
    Corners withHoles;
    double area = 0;
    for (const Ring& ring : rings) {
        const int count = static_cast<int>(ring.size());
        // The list for the triangulation has each ring's count before its corners, below 0 for a
        // hole. An outline of 4 with a hole of 3 is 4, 0, 1, 2, 3, -3, 4, 5, 6. So the outline
        // must be the first ring.
        withHoles.push_back(withHoles.empty() ? count : -count);
        area += std::fabs(areaOf(ring)) * (points.empty() ? 1 : -1);
        for (const gp_XY& place : ring) {
            withHoles.push_back(static_cast<int>(points.size()));
            points.emplace_back(place.X(), place.Y(), 0);
            m_places.push_back(place);
        }
    }
    const auto fill = [&](const Corners& list) {
        MQ_Triangulate_Face(
            points.data(), ZrGeVector3d::kZAxis, list.data(), list.data() + list.size(),
            [](void* taker, int i, int j, int k) {
                static_cast<TriangleNet*>(taker)->m_triangles.push_back({{i, j, k}, {-1, -1, -1}});
            },
            this);
    };
    // Bridges are sought in one ring only, so an outline with holes goes in as a whole.
    if (rings.size() != 1) {
        fill(withHoles);
    } else {
        const NarrowCuts cuts(rings.front());
        for (Corners part : cuts.parts()) {
            part.insert(part.begin(), static_cast<int>(part.size()));
            fill(part);
        }
    }
    // The sum keeps its signs, so triangles that are turned over, missing or overlapping show as a
    // difference. For an area of 18 it may be 0.000018 at most.
    double covered = 0;
    for (const Triangle& each : m_triangles)
        covered += turn(each.corners[0], each.corners[1], m_places[at(each.corners[2])]) / 2;
    constexpr double accuracy = 1e-6;
    m_isWhole = area > 0 && std::fabs(covered - area) < accuracy * area;
    if (m_isWhole)
        connect();
    // Asked again, not as the other branch, because connect() may have taken the mark away.
    if (!m_isWhole)
        m_triangles.clear();
}

// Above 0: c lies left of the way from a to b.
double TriangleNet::turn(int a, int b, const gp_XY& c) const
{
    // This is also twice the area of the triangle: (0, 0), (2, 0) and (0, 1) give 2, for an area
    // of 1.
    return (m_places[at(b)] - m_places[at(a)]).Crossed(c - m_places[at(a)]);
}

// Three places in a line make a triangle that may be turned over, and no area tells. Its neighbours do.
void TriangleNet::turnFlatOnes()
{
    constexpr double flat = 1e-9; // of the square of its longest side
    std::vector<bool> areRight;
    for (const Triangle& each : m_triangles) {
        const auto [a, b, c] = each.corners;
        const auto square = [&](int from, int to) {
            return (m_places[at(to)] - m_places[at(from)]).SquareModulus();
        };
        areRight.push_back(turn(a, b, m_places[at(c)]) >
                           flat * std::max({square(a, b), square(b, c), square(c, a)}));
    }
    if (std::ranges::find(areRight, false) == areRight.end())
        return;
    std::map<std::pair<int, int>, std::vector<int>> atSides; // the triangles between two corners
    std::vector<int> reached;
    for (int triangle = 0; triangle < std::ssize(m_triangles); ++triangle) {
        const auto [a, b, c] = m_triangles[at(triangle)].corners;
        for (const std::pair<int, int> side : {std::minmax(a, b), std::minmax(b, c), std::minmax(c, a)})
            atSides[side].push_back(triangle);
        if (areRight[at(triangle)])
            reached.push_back(triangle);
    }
    // Spreads from the triangles with a sure direction over common sides to the doubtful ones,
    // each of which is settled once and then passes it on.
    while (!reached.empty()) {
        const std::array<int, 3> own = m_triangles[at(reached.back())].corners;
        reached.pop_back();
        for (std::size_t side = 0; side < 3; ++side) {
            const int from = own[side], to = own[(side + 1) % 3];
            for (const int beside : atSides[std::minmax(from, to)]) {
                if (areRight[at(beside)])
                    continue;
                areRight[at(beside)] = true;
                reached.push_back(beside);
                std::array<int, 3>& other = m_triangles[at(beside)].corners;
                // Neighbours run along their common side in opposite directions. If this one runs
                // the same way, swapping two corners turns it over.
                if (other[(at(int(std::ranges::find(other, from) - other.begin())) + 1) % 3] == to)
                    std::swap(other[1], other[2]);
            }
        }
    }
}

void TriangleNet::connect()
{
    // Has to come before the links: turning a triangle over changes the order of its sides, and
    // the search below finds partners only if they run in opposite directions.
    turnFlatOnes();
    std::map<std::pair<int, int>, std::pair<int, int>> sides; // from corner to corner: triangle, side
    std::vector<std::pair<int, int>> all;
    for (int triangle = 0; triangle < std::ssize(m_triangles); ++triangle)
        for (int side = 0; side < 3; ++side) {
            Triangle& own = m_triangles[at(triangle)];
            const int from = own.corners[at(side)], to = own.corners[at((side + 1) % 3)];
            all.emplace_back(triangle, side);
            // The first triangle at a side waits in the map until the second asks for it the other
            // way round. What never finds a partner keeps -1 and is border.
            if (const auto other = sides.find({to, from}); other != sides.end()) {
                own.beside[at(side)] = other->second.first;
                m_triangles[at(other->second.first)].beside[at(other->second.second)] = triangle;
                sides.erase(other);
            } else {
                sides[{from, to}] = {triangle, side};
            }
        }
    m_isWhole = improve(std::move(all));
}

bool TriangleNet::holds(const Triangle& triangle, const gp_XY& place) const
{
    const auto& [a, b, c] = triangle.corners;
    return turn(a, b, place) >= 0 && turn(b, c, place) >= 0 && turn(c, a, place) >= 0;
}

// Most places follow each other, so that the way from the last one is short. It may end at a hole.
int TriangleNet::triangleAt(const gp_XY& place) const
{
    // Only a place to start from. It stays a valid number, as triangles are replaced or appended
    // but not removed once the net is made.
    int here = m_last;
    // Each step crosses a side that has the place on its far side. The limit ends a walk that goes
    // round in circles; then, or when it leaves the net, all triangles are searched.
    for (int step = 0; step < std::ssize(m_triangles) && here >= 0; ++step) {
        const Triangle& triangle = m_triangles[at(here)];
        int next = here;
        for (std::size_t side = 0; side < 3 && next == here; ++side)
            if (turn(triangle.corners[side], triangle.corners[(side + 1) % 3], place) < 0)
                next = triangle.beside[side];
        if (next == here)
            return m_last = here;
        here = next;
    }
    const auto found =
        std::ranges::find_if(m_triangles, [&](const Triangle& each) { return holds(each, place); });
    return found == m_triangles.end() ? -1 : m_last = static_cast<int>(found - m_triangles.begin());
}

bool TriangleNet::isCloseToBorder(const Triangle& triangle, const gp_XY& place) const
{
    constexpr double share = 0.2; // of the border's side, or of a step along a longer one
    for (std::size_t side = 0; side < 3; ++side) {
        const int from = triangle.corners[side], to = triangle.corners[(side + 1) % 3];
        const double length = (m_places[at(to)] - m_places[at(from)]).Modulus();
        // The turn is length times distance, so this compares the distance with 0.2 of the length,
        // or with 0.2 if the side is longer than 1. A side of 0.5 keeps places 0.1 away, one of 5
        // keeps them 0.2 away.
        if (triangle.beside[side] < 0 && turn(from, to, place) < share * length * std::min(length, 1.))
            return true;
    }
    return false;
}

// Its neighbour isn't the one any more but the other.
void TriangleNet::relink(int triangle, int from, int to)
{
    if (triangle >= 0)
        std::ranges::replace(m_triangles[at(triangle)].beside, from, to);
}

// A place outside the net, or too close to its border, is dropped without a word. Those taken are
// numbered on from the places of the rings, which callers use to tell them apart.
void TriangleNet::add(const gp_XY& place)
{
    const int first = triangleAt(place);
    if (first < 0 || isCloseToBorder(m_triangles[at(first)], place))
        return;
    const int tip = static_cast<int>(m_places.size()), second = static_cast<int>(m_triangles.size()),
              third = second + 1;
    m_places.push_back(place);
    // A copy, since its slot is overwritten and the list may move as it grows.
    const Triangle whole = m_triangles[at(first)];
    const auto [a, b, c] = whole.corners;
    // In each of the three, side 0 is a side of the old triangle and the others lead to the new
    // ones. That is why only side 0 is tested for a flip below.
    m_triangles[at(first)] = {{a, b, tip}, {whole.beside[0], second, third}};
    m_triangles.push_back({{b, c, tip}, {whole.beside[1], third, first}});
    m_triangles.push_back({{c, a, tip}, {whole.beside[2], first, second}});
    // The neighbour across the first side needs no change, because that part stays in the old
    // slot.
    relink(whole.beside[1], first, second);
    relink(whole.beside[2], first, third);
    improve({{first, 0}, {second, 0}, {third, 0}});
}

// The two triangles at the side get the other diagonal, if that makes them less pointed.
bool TriangleNet::flip(int triangle, int side)
{
    const Triangle own = m_triangles[at(triangle)];
    const int other = own.beside[at(side)];
    if (other < 0)
        return false;
    const Triangle opposite = m_triangles[at(other)];
    const int a = own.corners[at(side)], b = own.corners[at((side + 1) % 3)],
              c = own.corners[at((side + 2) % 3)];
    // The opposite triangle runs from b to a, so the corner after next is the one away from the
    // common side.
    const auto back = static_cast<int>(std::ranges::find(opposite.corners, b) - opposite.corners.begin());
    const int d = opposite.corners[at((back + 2) % 3)];
    // Both new triangles must have an area above 0. If the four corners bend inwards at a or b,
    // one would be turned over.
    if (turn(c, a, m_places[at(d)]) <= 0 || turn(b, c, m_places[at(d)]) <= 0)
        return false;
    // The angles across the side are together more than half a turn.
    const auto angles = [&](int corner) {
        const gp_XY toA = m_places[at(a)] - m_places[at(corner)],
                    toB = m_places[at(b)] - m_places[at(corner)];
        return std::atan2(std::fabs(toA.Crossed(toB)), toA.Dot(toB));
    };
    constexpr double slack = 1e-9;
    // For a (0, 0), b (4, 0), c (2, 1) and d (2, -1) both angles are about 127 degrees, so the
    // side of length 4 gives way to one of length 2. In a square they make just 180, and the slack
    // keeps rounding from flipping it to and fro.
    if (angles(c) + angles(d) < M_PI + slack)
        return false;
    const int besideBC = own.beside[at((side + 1) % 3)], besideCA = own.beside[at((side + 2) % 3)],
              besideAD = opposite.beside[at((back + 1) % 3)], besideDB = opposite.beside[at((back + 2) % 3)];
    m_triangles[at(triangle)] = {{c, a, d}, {besideCA, besideAD, other}};
    m_triangles[at(other)] = {{c, d, b}, {triangle, besideDB, besideBC}};
    // Only these two neighbours now lie beside the other slot. Those across CA and DB keep theirs.
    relink(besideAD, other, triangle);
    relink(besideBC, triangle, other);
    return true;
}

// False: it would take too long.
bool TriangleNet::improve(std::vector<std::pair<int, int>> sides)
{
    std::size_t left = 1000 * m_triangles.size(); // rounding could make them go to and fro
    while (!sides.empty() && left-- > 0) {
        const auto [triangle, side] = sides.back();
        sides.pop_back();
        // Has to be read before the flip, which puts another neighbour at this side.
        const int other = m_triangles[at(triangle)].beside[at(side)];
        if (!flip(triangle, side))
            continue;
        // A flip changes the angles across the outer sides too, so all sides of both are tested
        // again. Entries still waiting name a slot and a side, and test whatever lies there by
        // then.
        for (const int each : {triangle, other})
            for (int next = 0; next < 3; ++next)
                sides.emplace_back(each, next);
    }
    // In the constructor, false makes the net count as not whole, and its triangles are cleared.
    return sides.empty();
}
} // namespace zr::kernel
