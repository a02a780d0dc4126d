/*
 * Cuts a flat face, with or without holes, into triangles and gives each to a callback as three
 * point numbers. MQ_Triangulate_Face reads the loops, projects them to two dimensions and makes
 * the outline turn left and the holes right. join then ties each hole to the outline by a bridge,
 * until one ring is left for EarClipper to use up. The tests in between rely on these directions.
 */
#include "gi/triangulate.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

namespace
{

struct Corner {
    int number;  // in the face list
    double x, y; // from the first one, so that areas are exact far from the origin, too

    bool isAt(const Corner& c) const { return x == c.x && y == c.y; }
};
using Ring = std::vector<Corner>;

// Above 0: c lies left of the way from a to b.
double turn(const Corner& a, const Corner& b, const Corner& c)
{
    return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
}

// The triangle has to turn left; points on its edges count as within.
bool isWithin(const Corner& p, const Corner& a, const Corner& b, const Corner& c)
{
    return turn(a, b, p) >= 0 && turn(b, c, p) >= 0 && turn(c, a, p) >= 0;
}

// Positive for a ring that turns left; a unit square gives 2 or -2. Only the sign is used here.
double doubleArea(const Ring& ring)
{
    double area = 0;
    for (std::size_t i = 0, from = ring.size() - 1; i < ring.size(); from = i++)
        area += ring[from].x * ring[i].y - ring[i].x * ring[from].y;
    return area;
}

// Looks along the normal's largest axis, so that a loop turns left when it turns so about the normal.
class Projection
{
public:
    Projection(const ZrGeVector3d& normal, const ZrGePoint3d& origin)
        : m_origin(origin),
          m_rounding(16 * std::numeric_limits<double>::epsilon() * origin.asVector().length())
    {
        const double size[3] = {std::fabs(normal.x), std::fabs(normal.y), std::fabs(normal.z)};
        // Dropping the largest axis keeps the projected face from shrinking to a line. A normal of
        // (0, 0, 1) keeps x and y in this order; (0, 0, -1) swaps them, which mirrors the face and
        // so preserves its direction about the normal.
        const int axis = size[2] >= size[0] && size[2] >= size[1] ? 2 : size[1] >= size[0] ? 1 : 0;
        m_first = (axis + 1) % 3;
        m_second = (axis + 2) % 3;
        const double along[3] = {normal.x, normal.y, normal.z};
        if (along[axis] < 0)
            std::swap(m_first, m_second);
    }
    Corner corner(const ZrGePoint3d* points, int number) const
    {
        const ZrGeVector3d p = points[number] - m_origin;
        const double xyz[3] = {p.x, p.y, p.z};
        return {number, xyz[m_first], xyz[m_second]};
    }

    // They are one, but for what is lost far from the origin.
    bool isRounding(const Corner& a, const Corner& b) const
    {
        // Corners in exactly the same place don't count. The limit grows with the distance of the
        // first point from the origin: about 3.6e-9 at a distance of 1e6, and 0 at the origin
        // itself.
        return !a.isAt(b) && std::hypot(b.x - a.x, b.y - a.y) < m_rounding;
    }

private:
    const ZrGePoint3d m_origin;
    const double m_rounding;
    int m_first, m_second;
};

// Does the way from that corner to the point begin inside? Bridges pass some places twice, but only once so.
bool leadsInside(const Ring& ring, std::size_t corner, const Corner& point)
{
    const Corner &before = ring[(corner + ring.size() - 1) % ring.size()], &at = ring[corner],
                 &after = ring[(corner + 1) % ring.size()];
    const bool leftOfIn = turn(before, at, point) >= 0, leftOfOut = turn(at, after, point) >= 0;
    // Where the ring turns left the inside is what both edges have on their left; where it turns
    // right, one of them is enough.
    return turn(before, at, after) >= 0 ? leftOfIn && leftOfOut : leftOfIn || leftOfOut;
}

// The corner of the outline that the rightmost one of a hole sees.
std::size_t bridgeFrom(const Ring& outline, const Corner& from)
{
    // The size of the outline stands for "none", which join tests for.
    const auto none = outline.size();
    std::size_t best = none;
    double nearest = HUGE_VAL;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const Corner &a = outline[i], &b = outline[(i + 1) % outline.size()];
        if (a.y > from.y || b.y < from.y || a.y == b.y)
            continue; // edges with the inside on their left go upwards here
        // Where a ray to the right from the hole's corner meets the edge. Level edges are already
        // skipped, so this doesn't divide by 0.
        const double x = a.x + (b.x - a.x) * (from.y - a.y) / (b.y - a.y);
        if (x >= from.x && x < nearest) {
            nearest = x;
            // The end further right is the candidate. From (1, 1) in a square from (0, 0) to (4,
            // 4) the ray meets the right edge at (4, 1), and its upper end (4, 4) is taken.
            best = a.x > b.x ? i : (i + 1) % outline.size();
        }
    }
    if (best == none)
        return none;
    // Corners between may hide it; then the one with the flattest way is seen, the nearer of two.
    const Corner hit{0, nearest, from.y}, end = outline[best];
    double flattest = HUGE_VAL;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const Corner& c = outline[i];
        // isWithin needs a left turn, so the order of the corners depends on whether the end lies
        // above or below the ray.
        const bool isBetween = end.y > from.y ? isWithin(c, from, hit, end) : isWithin(c, from, end, hit);
        if (!isBetween || c.x <= from.x || !leadsInside(outline, i, from))
            continue;
        const double slope = std::fabs(c.y - from.y) / (c.x - from.x);
        if (slope < flattest || (slope == flattest && c.x < outline[best].x)) {
            flattest = slope;
            best = i;
        }
    }
    return best;
}

void join(Ring& outline, Ring hole)
{
    const auto rightmost = std::max_element(hole.begin(), hole.end(),
                                            [](const Corner& a, const Corner& b) { return a.x < b.x; });
    std::rotate(hole.begin(), rightmost, hole.end());
    const std::size_t at = bridgeFrom(outline, hole.front());
    if (at == outline.size())
        return; // it lies outside
    // The bridge is walked both ways, so both its ends appear twice: outline A B C with hole h i j
    // joined at B becomes A B h i j h B C.
    hole.push_back(hole.front());
    hole.push_back(outline[at]);
    outline.insert(outline.begin() + static_cast<std::ptrdiff_t>(at) + 1, hole.begin(), hole.end());
}

// Cuts off one corner after the other in which no other one lies.
class EarClipper
{
public:
    EarClipper(Ring ring, ZrGiTriangleTaker take, void* context)
        : m_ring(std::move(ring)), m_take(take), m_context(context)
    {
    }

    void run()
    {
        // tried counts the corners refused since the last ear. After a full round without one,
        // flat corners are allowed; after another, the work ends. Every ear makes the ring
        // shorter, so the loop comes to an end.
        std::size_t at = 0, tried = 0;
        bool takesFlat = false;
        while (m_ring.size() >= 3) {
            const std::size_t count = m_ring.size();
            at %= count;
            const Corner &before = m_ring[(at + count - 1) % count], &tip = m_ring[at],
                         &after = m_ring[(at + 1) % count];
            if (isEar(before, tip, after, takesFlat)) {
                // Must come before erase, which moves the elements that before, tip and after
                // refer to.
                m_take(m_context, before.number, tip.number, after.number);
                m_ring.erase(m_ring.begin() + static_cast<std::ptrdiff_t>(at));
                tried = 0;
                takesFlat = false;
                // After erase, at already stands on the next corner, so this skips one. A square 0
                // 1 2 3 gives 3 0 1 and then 1 2 3.
                ++at; // not all from one corner: that would make slivers
                continue;
            }
            ++at;
            if (++tried < count)
                continue;
            if (takesFlat)
                return; // edges cross
            takesFlat = true;
            tried = 0;
        }
    }

private:
    bool isEar(const Corner& a, const Corner& b, const Corner& c, bool takesFlat) const
    {
        const double left = turn(a, b, c);
        // A flat corner is refused at first, since cutting it gives a triangle without area; as
        // one of the last three it may go.
        if (left < 0 || (left == 0 && !takesFlat && m_ring.size() > 3))
            return false;
        if (left == 0)
            return true;
        return std::none_of(m_ring.begin(), m_ring.end(), [&](const Corner& p) {
            // Bridges put several corners in one place; without these comparisons such a twin
            // would block its own ear.
            return !p.isAt(a) && !p.isAt(b) && !p.isAt(c) && isWithin(p, a, b, c);
        });
    }

    Ring m_ring;
    ZrGiTriangleTaker m_take;
    void* m_context;
};

} // namespace

// The list holds loops, each a count and then its point numbers; the count of a hole is negative.
// {4, 0, 1, 2, 3, -3, 4, 5, 6} is a square with a triangular hole. The whole list is read before
// the first triangle is taken, so a malformed one yields none at all.
void MQ_Triangulate_Face(const ZrGePoint3d* points, const ZrGeVector3d& normal, const int* faceList,
                         const int* faceListEnd, ZrGiTriangleTaker take, void* context)
{
    if (faceListEnd - faceList < 2 || faceList[1] < 0)
        return;
    const Projection plane(normal, points[faceList[1]]);
    Ring outline;
    std::vector<Ring> holes;
    for (const int* at = faceList; at < faceListEnd;) {
        // Widened before the sign is dropped, as the smallest int has no positive counterpart.
        const long long count = std::llabs(*at);
        if (count < 3 || count > faceListEnd - at - 1 || (*at < 0) != (at != faceList))
            return;
        Ring ring;
        for (const int* const end = ++at + count; at < end; ++at) {
            if (*at < 0)
                return;
            const Corner corner = plane.corner(points, *at);
            if (ring.empty() || !plane.isRounding(ring.back(), corner))
                ring.push_back(corner);
        }
        // The ring is closed, so its last corner may also coincide with the first. One corner
        // always stays, so the outline is never empty once read, and isHole below depends on that.
        while (ring.size() > 1 && plane.isRounding(ring.back(), ring.front()))
            ring.pop_back();
        const bool turnsLeft = doubleArea(ring) > 0, isHole = !outline.empty();
        // The direction in the list therefore doesn't matter: triangles turn left about the normal
        // either way.
        if (turnsLeft == isHole)
            std::reverse(ring.begin(), ring.end());
        if (isHole)
            holes.push_back(std::move(ring));
        else
            outline = std::move(ring);
    }
    const auto right = [](const Ring& ring) {
        return std::max_element(ring.begin(), ring.end(),
                                [](const Corner& a, const Corner& b) { return a.x < b.x; })
            ->x;
    };
    // Bridges lead to the right, so the hole reaching furthest right goes first; those after it
    // can then tie on to holes that are already part of the outline.
    std::stable_sort(holes.begin(), holes.end(),
                     [&](const Ring& a, const Ring& b) { return right(a) > right(b); });
    for (Ring& hole : holes)
        join(outline, std::move(hole));
    EarClipper(std::move(outline), take, context).run();
}

void MI_Triangulate_Face(const ZrGePoint3d* points, const ZrGeVector3d& normal, const int* faceList,
                         const int* faceListEnd, ZrGiTriangleTaker take, void* context)
{
    MQ_Triangulate_Face(points, normal, faceList, faceListEnd, take, context);
}
