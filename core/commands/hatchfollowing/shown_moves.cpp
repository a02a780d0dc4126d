/*
 * Works out where entities went between two states of a drawing by comparing points sampled along
 * their edges. Each entity becomes a Form, whose marks are those points in a fixed order, so that
 * two entities can be compared mark by mark. Where the pairs are known, movesOf collects candidate
 * transformations from them and gives each pair the fitting one with the greatest weight. Where
 * they aren't, findAgain lets Former match old entities to new ones, in an order in which later
 * steps rely on what earlier ones have found.
 */
#include "hatchfollowing/shown_moves.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cmath>
#include <memory>
#include <numeric>
#include <ranges>
#include <tuple>

#include "database/dimensions/shown_points.h"
#include "database/drawing_faces.h"
#include "database/ZrDbEntity.h"
#include "geometry/curves3d.h"
#include "geometry/nurbs.h"

namespace
{

using Marks = std::vector<ZrGePoint3d>;
// Both ends and two points between them. These are spaced unevenly, so a side drawn the other way
// round gives different marks: 0.3 and 0.6 turn into 0.7 and 0.4. They also tell an arc from its
// chord. keepsSide takes the number of shares as the number of marks of one side.
constexpr std::array sharesOfSide{0., 0.3, 0.6, 1.};

void addMarksAlong(const ZrGeCurve3d& edge, Marks& marks)
{
    const ZrGeInterval range = edge.interval();
    // A ray or an endless line can't be sampled by shares, so two points one parameter step apart
    // stand for its place and direction.
    if (!range.isBounded()) {
        const double from = range.isBoundedBelow() ? range.lowerBound() : 0;
        marks.insert(marks.end(), {edge.evalPoint(from), edge.evalPoint(from + 1)});
        return;
    }
    for (const double share : sharesOfSide)
        marks.push_back(edge.evalPoint(std::lerp(range.lowerBound(), range.upperBound(), share)));
    // A spline also gets the middle of each knot span. Repeated knots have no span between them
    // and are left out by from < to, and so are spans that reach beyond the edge's own range.
    const auto* const spline = dynamic_cast<const ZrGeNurbCurve3d*>(&edge);
    for (int i = 1; spline && i < spline->knots().length(); ++i) // one point may have moved alone
        if (const double from = spline->knots()[i - 1], to = spline->knots()[i];
            from < to && range.contains(from) && range.contains(to))
            marks.push_back(edge.evalPoint(std::midpoint(from, to)));
}

// The order of the marks is part of the form: comparisons pair them by index, so they depend on
// the order and direction in which the entity gives its edges.
struct Form {
    explicit Form(const ZrDbEntity& entity)
    {
        entity.getEdges(edges);
        for (const auto& edge : edges)
            addMarksAlong(*edge, marks);
        if (edges.empty()) { // a text
            ZrArray<ZrGePoint3d> points;
            ZrDbExtents box;
            entity.getStretchPoints(points);
            marks.assign(points.begin(), points.end());
            if (entity.getGeomExtents(box) == Zorv::eOk)
                marks.insert(marks.end(), {box.minPoint(), box.maxPoint()});
        }
        // Added last, so that two entities with the same edges but another rise don't have the
        // same marks.
        if (const ZrGeVector3d rise = zr::riseOf(entity); !marks.empty() && !rise.isZeroLength())
            marks.push_back(marks.front() + rise);
    }

    // Measures to the edges and not to the marks, so a place anywhere along a side counts. Without
    // edges nothing is held.
    bool holds(const ZrGePoint3d& place, double width) const
    {
        return std::ranges::any_of(edges, [&](const auto& edge) { return edge->distanceTo(place) <= width; });
    }

    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    Marks marks;
};

struct Pair {
    Form before, now;
    double width = 0; // that rounding may cost

    // The values are used as numbers: movesOf adds them up as weights, so equal corners count
    // twice as much as an equal shape, and No must stay 0.
    enum Fit { No, SameShape, SameCorners };
    Fit fitOf(const ZrGeMatrix3d& move) const
    {
        const auto isThere = [&](const ZrGePoint3d& from, const ZrGePoint3d& to) {
            return (move * from).distanceTo(to) <= width;
        };
        // Mark by mark and in order. Two empty lists are equal too, so entities without marks fit
        // each move.
        if (std::ranges::equal(before.marks, now.marks, isThere))
            return SameCorners;
        // The same curve may start elsewhere or run the other way, such as a circle with another
        // starting point. Then the marks differ, but each must lie on the other's edges. Both
        // directions are asked, or a short line would fit a longer one that covers it.
        const ZrGeMatrix3d back = move.inverse();
        const bool isSame =
            !before.edges.empty() && before.edges.size() == now.edges.size() &&
            std::ranges::all_of(before.marks,
                                [&](const ZrGePoint3d& mark) { return now.holds(move * mark, width); }) &&
            std::ranges::all_of(now.marks,
                                [&](const ZrGePoint3d& mark) { return before.holds(back * mark, width); });
        return isSame ? SameShape : No;
    }
};

ZrGeMatrix3d axesAt(const ZrGePoint3d& origin, const ZrGeVector3d& x, const ZrGeVector3d& z, double size,
                    bool isMirrored)
{
    // A negative y makes the axes left-handed, which is what turns the resulting move into a
    // mirroring. x and z must be square to each other and of unit length for size to be the whole
    // scale.
    const ZrGeVector3d y = z.crossProduct(x) * (isMirrored ? -1 : 1);
    ZrGeMatrix3d axes;
    axes.setCoordSystem(origin, x * size, y * size, z * size);
    return axes;
}

// Ways in which the first one may have become the other.
std::vector<ZrGeMatrix3d> waysBetween(const Marks& from, const Marks& to, const ZrGeVector3d& normal)
{
    // Marks are paired by index below, so lists of different length give no way at all.
    if (from.empty() || from.size() != to.size())
        return {};
    std::vector<ZrGeMatrix3d> ways{ZrGeMatrix3d::translation(to[0] - from[0])};
    // The mark farthest from the first gives the longest arm, so rounding turns the direction
    // least. Its index is used again in the other list.
    const auto farthest =
        std::ranges::max_element(from, {}, [&](const ZrGePoint3d& mark) { return mark.distanceTo(from[0]); });
    const ZrGeVector3d before = *farthest - from[0],
                       now = to[static_cast<std::size_t>(farthest - from.begin())] - to[0];
    // Turning is only tried within the plane of the normal. If either arm leans out of it or has
    // no length, the plain translation is all that is offered.
    constexpr double level = 1e-9;
    if (before.isZeroLength() || now.isZeroLength() ||
        std::fabs(before.normal().dotProduct(normal)) > level ||
        std::fabs(now.normal().dotProduct(normal)) > level)
        return ways;
    // Far from the origin rounding would lean them a little, and nothing stays in its plane.
    const auto inPlane = [&](const ZrGeVector3d& way) {
        return (way - normal * way.dotProduct(normal)).normal();
    };
    // Each way first takes the old arm to the origin and the x axis, then on to the new place.
    // With an old arm of 100 and a new one of 200, the second step also scales by 2.
    const ZrGeMatrix3d back = axesAt(from[0], inPlane(before), normal, 1, false).inverse();
    // One arm alone can't tell a turned object from a mirrored one, so both are offered and fitOf
    // decides.
    for (const bool isMirrored : {false, true})
        ways.push_back(axesAt(to[0], inPlane(now), normal, now.length() / before.length(), isMirrored) *
                       back);
    return ways;
}

} // namespace

// The result has one entry for each object, in the same order. An entry is empty where there is no
// later state, where the class has changed or where no way fits.
std::vector<std::optional<ZrGeMatrix3d>> movesOf(const std::vector<SeenTwice>& objects,
                                                 const ZrGeVector3d& normal)
{
    constexpr double fineness = 1e-7;
    std::vector<std::optional<Pair>> pairs;
    for (const auto& [before, now] : objects) {
        std::optional<Pair>& pair = pairs.emplace_back();
        if (!now || now->isA() != before->isA())
            continue;
        pair.emplace(Pair{Form(*before), Form(*now)});
        // The tolerance grows with the object and with its distance from the origin: one that is
        // 10000 across may be off by at least 0.001.
        for (const ZrGePoint3d& mark : pair->before.marks)
            pair->width =
                std::max({pair->width, fineness * mark.distanceTo(pair->before.marks[0]), zr::blurAt(mark)});
    }
    // Staying in place comes first and is never erased below, since its scale is 1. The choice at
    // the end relies on its index being 0.
    std::vector<ZrGeMatrix3d> ways{{}};
    const auto isKnown = [&](const Pair& pair) {
        return std::ranges::any_of(
            ways, [&](const ZrGeMatrix3d& way) { return pair.fitOf(way) == Pair::SameCorners; });
    };
    // Objects that moved together add their way only once, as the later ones already fit it corner
    // by corner. One that fits merely by its shape still adds its own.
    for (const std::optional<Pair>& pair : pairs)
        if (pair && !isKnown(*pair))
            for (const ZrGeMatrix3d& way : waysBetween(pair->before.marks, pair->now.marks, normal))
                if (pair->fitOf(way) != Pair::No)
                    ways.push_back(way);
    // One that has another size may have been stretched by itself.
    std::erase_if(ways, [&](const ZrGeMatrix3d& way) {
        // A scaled way has to fit all pairs, and a single missing pair is enough to drop it. When
        // one circle of two doubles its size, that way goes and the circle gets no move from it.
        return std::fabs(way.scale() - 1) > fineness &&
               !std::ranges::all_of(pairs, [&](const auto& pair) { return pair && pair->fitOf(way); });
    });
    std::vector<int> weights;
    for (const ZrGeMatrix3d& way : ways) {
        int& weight = weights.emplace_back();
        // A way that explains many objects outweighs one that fits a single object by chance.
        // Three pairs with the same corners give it 6.
        for (const std::optional<Pair>& pair : pairs)
            weight += pair ? pair->fitOf(way) : 0;
    }
    std::vector<std::optional<ZrGeMatrix3d>> moves;
    for (const std::optional<Pair>& pair : pairs) {
        std::optional<ZrGeMatrix3d>& move = moves.emplace_back();
        int most = 0;
        // At equal weight the earlier way wins. A single line that was shifted fits the
        // translation, the turning and the mirroring alike, and keeps the translation, which was
        // added first.
        for (std::size_t i = 0; pair && i < ways.size(); ++i)
            if (const Pair::Fit fit = pair->fitOf(ways[i]); fit != Pair::No && weights[i] > most) {
                move = ways[i];
                // An object whose corners are all where they were has stayed, however many others
                // went along with some way that fits it too.
                most = i == 0 && fit == Pair::SameCorners ? INT_MAX : weights[i];
            }
    }
    return moves;
}

namespace
{

// Used in drawing units by itself, and as a share of the size where it is multiplied by one.
constexpr double blur = 1e-6;

bool lieAlike(const Marks& from, const Marks& to, const ZrGeVector3d& way)
{
    return !from.empty() && std::ranges::equal(from, to, [&](const ZrGePoint3d& a, const ZrGePoint3d& b) {
        return (a + way).distanceTo(b) <= blur * (1 + from.front().distanceTo(from.back()));
    });
}

bool isClosed(const Marks& marks)
{
    return !marks.empty() && marks.front().isEqualTo(marks.back());
}

ZrGePoint3d middleOf(const ZrDbExtents& box)
{
    return box.minPoint() + (box.maxPoint() - box.minPoint()) / 2;
}

// Still over its old place once it has gone that way.
bool liesMostlyThere(const ZrDbExtents& all, const ZrGeVector3d& way)
{
    const ZrGeVector3d size = all.isValid() ? all.maxPoint() - all.minPoint() : ZrGeVector3d();
    // Each axis is asked by itself: a box 1000 wide may go 499 but not 500. A flat axis has no
    // width to compare with and accepts any distance, and so does a box that isn't valid.
    const auto isNear = [](double part, double width) {
        return width <= blur || std::fabs(part) < width / 2;
    };
    return isNear(way.x, size.x) && isNear(way.y, size.y) && isNear(way.z, size.z);
}

bool liesMostlyThere(const std::vector<const ZrDbEntity*>& objects, const ZrGeVector3d& way)
{
    ZrDbExtents all;
    for (const ZrDbEntity* const each : objects)
        if (ZrDbExtents own; each->getGeomExtents(own) == Zorv::eOk)
            all.grow(own);
    return liesMostlyThere(all, way);
}

// Round the same middle: a column that has become thicker. The marks are theirs.
bool hasGrownThere(const ZrDbEntity& before, const Marks& from, const ZrDbEntity& now, const Marks& to)
{
    constexpr double most = 3; // a room isn't the table that stood in its middle
    ZrDbExtents box, boxNow;
    if (from.empty() || !from.front().isEqualTo(from.back()) || before.getGeomExtents(box) != Zorv::eOk ||
        now.getGeomExtents(boxNow) != Zorv::eOk)
        return false;
    const ZrGeVector3d size = box.maxPoint() - box.minPoint(), other = boxNow.maxPoint() - boxNow.minPoint();
    const ZrGePoint3d middle = box.minPoint() + size / 2;
    const double width = blur * (1 + size.length());
    // A flat axis can't be divided by and counts as unchanged.
    const auto growthOf = [&](double own, double later) { return own > width ? later / own : 1; };
    const ZrGeVector3d growth(growthOf(size.x, other.x), growthOf(size.y, other.y),
                              growthOf(size.z, other.z));
    const auto isThere = [&](const ZrGePoint3d& a, const ZrGePoint3d& b) {
        const ZrGeVector3d arm = a - middle;
        return b.distanceTo(middle + ZrGeVector3d(arm.x * growth.x, arm.y * growth.y, arm.z * growth.z)) <=
               width;
    };
    // Each axis may grow by itself, between a third and three times. A column of 400 by 400 that
    // becomes 600 by 400 has factors of 1.5, 1 and 1, and its new marks must lie where these
    // factors put the old ones.
    const auto [least, largest] = std::minmax({growth.x, growth.y, growth.z});
    return least * most >= 1 && largest <= most && std::ranges::equal(from, to, isThere);
}

// How much its sides have changed, at most, where it was turned or widened on the spot: a gangway that no
// longer runs along the wall, or a table. None: it is something else. The marks are theirs.
std::optional<double> changeThere(const ZrDbEntity& before, const Marks& from, const ZrDbEntity& now,
                                  const Marks& to)
{
    constexpr double most = 0.5;
    ZrDbExtents box, boxNow;
    if (from.size() != to.size() || !isClosed(from) || !isClosed(to) ||
        before.getGeomExtents(box) != Zorv::eOk || now.getGeomExtents(boxNow) != Zorv::eOk ||
        !liesMostlyThere(box, middleOf(boxNow) - middleOf(box)))
        return {};
    const double width = blur * (1 + (box.maxPoint() - box.minPoint()).length());
    double change = 0;
    // Where two edges meet, the corner is in the marks twice, and this step has no length: it is
    // skipped, which also avoids dividing by zero. The change is a share of the longer side: 1000
    // to 1500 gives a third, while 1000 to 2000 gives 0.5 and is too much.
    for (std::size_t i = 1; i < from.size(); ++i)
        if (const double side = from[i].distanceTo(from[i - 1]), later = to[i].distanceTo(to[i - 1]);
            side > width || later > width)
            change = std::max(change, std::fabs(later - side) / std::max(later, side));
    return change < most ? std::optional(change) : std::nullopt;
}

// Corners that have stayed, also where others were cut off or broken open.
std::ptrdiff_t countShared(const Marks& from, const Marks& to)
{
    const auto isThere = [](const ZrGePoint3d& a, const ZrGePoint3d& b) { return a.distanceTo(b) <= blur; };
    // With other numbers of marks the indexes no longer belong together, so a mark may match
    // anywhere in the other list. With equal numbers it must match at its own index.
    if (from.size() != to.size())
        return std::ranges::count_if(from, [&](const ZrGePoint3d& mark) {
            return std::ranges::any_of(to, [&](const ZrGePoint3d& each) { return isThere(mark, each); });
        });
    std::ptrdiff_t shared = 0;
    for (std::size_t i = 0; i < from.size(); ++i)
        shared += isThere(from[i], to[i]);
    return shared;
}

std::ptrdiff_t countOn(const Marks& marks, const Form& other)
{
    return std::ranges::count_if(marks, [&](const ZrGePoint3d& mark) { return other.holds(mark, blur); });
}

// Half is enough: 2 marks of 4 count, 1 doesn't. An empty list counts as lying on anything.
bool liesMostlyOn(const Marks& marks, const Form& other)
{
    return 2 * countOn(marks, other) >= std::ssize(marks);
}

// The first one, of those that are sorted by their length.
bool isClear(const std::vector<ZrGeVector3d>& ways)
{
    // The second must be more than twice as long: 100 and 250 are clear, 100 and 150 are not. No
    // way at all isn't clear either.
    return ways.size() == 1 || (ways.size() > 1 && ways[1].length() > 2 * ways[0].length());
}

bool isGuess(const std::vector<ZrGeVector3d>& ways) // though it is clear
{
    // Ways of 100 and 250 are clear but remain a guess. From 1000 on, the second is too far away
    // to raise a doubt.
    constexpr double many = 10;
    return ways.size() > 1 && ways[1].length() < many * ways[0].length();
}

bool isAmong(const ZrGeVector3d& way, const std::vector<ZrGeVector3d>& ways)
{
    return std::ranges::any_of(ways, [&](const ZrGeVector3d& each) { return (each - way).length() <= blur; });
}

using Found = std::vector<std::optional<std::size_t>>;

// Builds the forms of both sides once, since findAgain asks for them over and over. Its methods
// change nothing: what has been matched so far is kept by the caller and handed in as found.
class Former
{
public:
    Former(const std::vector<const ZrDbEntity*>& before, const std::vector<const ZrDbEntity*>& now)
        : m_before(before), m_now(now)
    {
        for (const ZrDbEntity* const each : before) {
            m_formsBefore.emplace_back(*each);
            m_marksBefore.push_back(m_formsBefore.back().marks);
        }
        for (const ZrDbEntity* const each : now) {
            m_formsNow.emplace_back(*each);
            m_marksNow.push_back(m_formsNow.back().marks);
        }
    }

    // Takes the first match and doesn't ask whether it is taken, so two old entities on top of
    // each other may get the same new one.
    std::optional<std::size_t> movedBy(const ZrGeVector3d& way, std::size_t former) const
    {
        for (std::size_t i = 0; i < m_now.size(); ++i)
            if (isOfKind(former, i) && lieAlike(m_marksBefore[former], m_marksNow[i], way))
                return i;
        return {};
    }

    std::optional<std::size_t> stretched(std::size_t former) const
    {
        std::optional<std::size_t> best;
        std::ptrdiff_t most = 0;
        for (std::size_t i = 0; i < m_now.size(); ++i)
            if (const auto shared =
                    isOfKind(former, i) ? countShared(m_marksBefore[former], m_marksNow[i]) : 0;
                shared > most) {
                best = i;
                most = shared;
            }
        return best;
    }

    // Walls meet at corners, and a door may have gone to where it ended: the likest ones belong together.
    void findStretched(Found& found) const
    {
        struct Pair {
            std::ptrdiff_t shared, along;
            std::size_t former, now;
        };
        // All possible pairs are collected before any is chosen, so an early entity can't take
        // what fits a later one better. Those already found are left out.
        std::vector<Pair> pairs;
        for (std::size_t former = 0; former < found.size(); ++former)
            for (std::size_t i = 0; i < m_now.size() && !found[former]; ++i)
                if (const auto shared =
                        isOfKind(former, i) ? countShared(m_marksBefore[former], m_marksNow[i]) : 0)
                    pairs.push_back({shared,
                                     countOn(m_marksBefore[former], m_formsNow[i]) +
                                         countOn(m_marksNow[i], m_formsBefore[former]),
                                     former, i});
        // Shared marks decide first, then how much of each lies on the other. A wall from 0 to
        // 1000 that now ends at 1500 shares one mark with it, and 4 + 3 marks lie along. A wall
        // square to it that starts at 0 also shares one, but has only 1 + 1 along.
        std::ranges::stable_sort(pairs, std::ranges::greater(),
                                 [](const Pair& pair) { return std::tuple(pair.shared, pair.along); });
        for (const Pair& pair : pairs)
            if (!found[pair.former] && std::ranges::find(found, pair.now) == found.end())
                found[pair.former] = pair.now;
    }

    // With others, to one that another of them has become.
    std::optional<std::size_t> joined(std::size_t former) const
    {
        const auto number = stretched(former);
        // Unlike the other searches it may return one that is taken, as several old walls can end
        // up in a single new one.
        return number && liesMostlyOn(m_marksBefore[former], m_formsNow[*number]) ? number : std::nullopt;
    }

    // Both its ends went along with others: a wall between two doors, or the swing of a wider one. That is
    // asked once these are found.
    std::optional<std::size_t> pulledAtEnds(std::size_t former, const Found& found,
                                            const std::vector<ZrGeVector3d>& ways) const
    {
        const Marks& marks = m_marksBefore[former];
        std::optional<std::size_t> best;
        double least = HUGE_VAL;
        for (std::size_t i = 0; i < m_now.size(); ++i) {
            const Marks& now = m_marksNow[i];
            if (!isOfKind(former, i) || std::ranges::find(found, i) != found.end() || marks.empty() ||
                now.empty() || isClosed(marks) || isClosed(now))
                continue;
            // Each end may have gone its own way, but both ways must be known from other entities.
            // An end that stayed also needs another with a corner that stayed. Of several
            // candidates, the one with the least movement in total is taken.
            const ZrGeVector3d first = now.front() - marks.front(), last = now.back() - marks.back();
            if (const double far = first.length() + last.length();
                far < least && isAmong(first, ways) && isAmong(last, ways)) {
                best = i;
                least = far;
            }
        }
        return best;
    }

    // One of its sides is where it was: a wall beside it has moved, and not the plan.
    bool keepsSide(std::size_t former) const
    {
        const auto number = stretched(former);
        // A corner where two sides meet gives only two marks, so four of them mean more than a
        // single corner that stayed.
        return number && countShared(m_marksBefore[former], m_marksNow[*number]) >= std::ssize(sharesOfSide);
    }

    std::optional<std::size_t> grown(std::size_t former, const Found& found) const
    {
        for (std::size_t i = 0; i < m_now.size(); ++i)
            if (isOfKind(former, i) && std::ranges::find(found, i) == found.end() &&
                hasGrownThere(*m_before[former], m_marksBefore[former], *m_now[i], m_marksNow[i]))
                return i;
        return {};
    }

    std::optional<std::size_t> changedThere(std::size_t former, const Found& found) const
    {
        std::optional<std::size_t> best;
        double least = HUGE_VAL;
        for (std::size_t i = 0; i < m_now.size(); ++i)
            if (isOfKind(former, i) && std::ranges::find(found, i) == found.end())
                if (const auto change =
                        changeThere(*m_before[former], m_marksBefore[former], *m_now[i], m_marksNow[i]);
                    change && *change < least) {
                    best = i;
                    least = *change;
                }
        return best;
    }

    // An outline whose corners were all cut off or rounded.
    std::optional<std::size_t> recut(std::size_t former, const Found& found) const
    {
        // Corners don't count here, only the sides: at least half the marks of each outline must
        // lie on the other, so a small outline touching a large one isn't enough.
        const Form& before = m_formsBefore[former];
        for (std::size_t i = 0; i < m_now.size(); ++i)
            if (isOfKind(former, i) && std::ranges::find(found, i) == found.end() && isClosed(before.marks) &&
                isClosed(m_marksNow[i]) && liesMostlyOn(before.marks, m_formsNow[i]) &&
                liesMostlyOn(m_marksNow[i], before))
                return i;
        return {};
    }

    // One way for each new entity of the same class and form, the zero way included if something
    // still lies at the old place.
    std::vector<ZrGeVector3d> waysOf(std::size_t former) const
    {
        std::vector<ZrGeVector3d> ways;
        const Marks& marks = m_marksBefore[former];
        for (std::size_t i = 0; i < m_now.size(); ++i)
            if (isOfKind(former, i) && !marks.empty() && !m_marksNow[i].empty())
                if (const ZrGeVector3d way = m_marksNow[i][0] - marks[0]; lieAlike(marks, m_marksNow[i], way))
                    ways.push_back(way);
        return ways;
    }

    // Of the found ones, which were stretched.
    std::vector<ZrGeVector3d> waysOfCorners(const Found& found) const
    {
        std::vector<ZrGeVector3d> ways;
        // Marks can only be subtracted by index where both have the same number. Corners that
        // stayed add zero ways, which pulledAtEnds needs for an end that didn't move.
        for (std::size_t i = 0; i < found.size(); ++i)
            if (found[i] && m_marksBefore[i].size() == m_marksNow[*found[i]].size())
                for (std::size_t mark = 0; mark < m_marksBefore[i].size(); ++mark)
                    ways.push_back(m_marksNow[*found[i]][mark] - m_marksBefore[i][mark]);
        return ways;
    }

private:
    bool isOfKind(std::size_t former, std::size_t now) const
    {
        return m_before[former]->isA() == m_now[now]->isA();
    }

    // Only references are kept: both vectors, and the entities in them, must outlive this object.
    const std::vector<const ZrDbEntity*>&m_before, &m_now;
    std::vector<Form> m_formsBefore, m_formsNow;
    std::vector<Marks> m_marksBefore, m_marksNow;
};

} // namespace

std::optional<FoundAgain> findAgain(const std::vector<const ZrDbEntity*>& before,
                                    const std::vector<const ZrDbEntity*>& now, const ZrDbExtents& hatched,
                                    const std::optional<WayOfBlock>& wayOfAll)
{
    // Each old entity is compared with each new one, several times over, so the number of new ones
    // is limited.
    constexpr std::size_t most = 2000;
    if (now.size() > most || before.empty())
        return {};
    const Former objects(before, now);
    Found found(before.size());
    // Overwrites found for all entities, so each call discards what was matched before.
    const auto findMovedBy = [&](const ZrGeVector3d& way) {
        for (std::size_t i = 0; i < found.size(); ++i)
            found[i] = objects.movedBy(way, i);
        return std::ranges::count_if(found, [](const auto& each) { return each.has_value(); });
    };
    const bool haveAllMoved = wayOfAll && findMovedBy(wayOfAll->way) == std::ssize(found);
    // The copy has to come first: the braces are evaluated from left to right, and the second call
    // overwrites found. It asks whether something like them still lies at the old place, which
    // leaves a doubt.
    if (haveAllMoved && !wayOfAll->hasGrown)
        return FoundAgain{std::vector(found), findMovedBy({}) > 0};
    const auto keepsSide = [&](std::size_t i) { return objects.keepsSide(i); };
    if (findMovedBy({}) == 0 && std::ranges::none_of(std::views::iota(std::size_t(), found.size()),
                                                     keepsSide)) { // all together, perhaps
        // A way shared by all must also be one of the first entity's, so only those need to be
        // tried.
        std::vector<ZrGeVector3d> ways = objects.waysOf(0);
        std::erase_if(ways, [&](const ZrGeVector3d& way) { return findMovedBy(way) < std::ssize(found); });
        std::ranges::sort(ways, {}, &ZrGeVector3d::length);
        if (!ways.empty()) {
            // Returns entries that are all empty and not nothing: the search was made, but none
            // could be told apart.
            if (!isClear(ways) || !liesMostlyThere(before, ways[0]))
                return FoundAgain{Found(found.size())}; // it may be another room or wall that is like it
            // Trying the ways has left the result of the last one in found, so the chosen one is
            // applied again.
            findMovedBy(ways[0]);
            return FoundAgain{found, isGuess(ways)};
        }
    }
    // A fresh start from those that haven't moved. They are taken from here on, and the searches
    // below only fill what is still empty.
    findMovedBy({});
    objects.findStretched(found);
    // From the strictest test to the loosest. Each result is entered at once, so the next entity
    // can't take the same one.
    for (std::size_t i = 0; i < found.size(); ++i) {
        if (!found[i])
            found[i] = objects.grown(i, found);
        if (!found[i])
            found[i] = objects.changedThere(i, found);
        if (!found[i])
            found[i] = objects.recut(i, found);
    }
    bool isAnyGuessed = haveAllMoved;
    // Taken before any entity is matched by its distance alone, so these ways come only from those
    // that stayed or were changed where they lay.
    const std::vector<ZrGeVector3d> pulled = objects.waysOfCorners(found);
    for (std::size_t i = 0; i < found.size(); ++i) {
        std::vector<ZrGeVector3d> ways = found[i] ? std::vector<ZrGeVector3d>() : objects.waysOf(i);
        // What another old entity has become can't be the new place of this one.
        std::erase_if(ways, [&](const ZrGeVector3d& way) {
            return std::ranges::find(found, objects.movedBy(way, i)) != found.end();
        });
        std::ranges::sort(ways, {}, &ZrGeVector3d::length);
        // A way that some corner also went is better evidence than a short distance, so it is
        // tried first and doesn't count as a guess. The ways are sorted, so the shortest such one
        // is taken.
        const auto withCorners =
            std::ranges::find_if(ways, [&](const ZrGeVector3d& way) { return isAmong(way, pulled); });
        if (withCorners != ways.end())
            found[i] = objects.movedBy(*withCorners, i);
        else if (isClear(ways) && liesMostlyThere(hatched, ways[0])) {
            found[i] = objects.movedBy(ways[0], i); // else it may be the next wall, which was there before
            isAnyGuessed = isAnyGuessed || isGuess(ways);
        }
    }
    // Collected again, since entities matched in the loop above may have pulled the ends of those
    // still missing.
    const std::vector<ZrGeVector3d> ways = objects.waysOfCorners(found);
    for (std::size_t i = 0; i < found.size(); ++i) {
        if (!found[i])
            found[i] = objects.pulledAtEnds(i, found, ways);
        // Comes last because it may share an entity with another, while the steps before it look
        // for one that is free.
        if (!found[i])
            found[i] = objects.joined(i);
    }
    return FoundAgain{found, isAnyGuessed};
}

// All or nothing: a single entity without an unmoved counterpart gives no result. The numbers are
// in the order of before, and an empty before gives an empty list.
std::optional<std::vector<std::size_t>> findWhereTheyWere(const std::vector<const ZrDbEntity*>& before,
                                                          const std::vector<const ZrDbEntity*>& now)
{
    const Former objects(before, now);
    std::vector<std::size_t> found;
    for (std::size_t i = 0; i < before.size(); ++i) {
        const std::optional<std::size_t> number = objects.movedBy({}, i);
        if (!number)
            return {};
        found.push_back(*number);
    }
    return found;
}

bool runAlong(const ZrDbEntity& one, const ZrDbEntity& other)
{
    const Form first(one), second(other);
    // One direction is enough: a wall of 300 on one of 1000 has all its marks on the longer, even
    // where few marks of the longer lie on it.
    return liesMostlyOn(first.marks, second) || liesMostlyOn(second.marks, first);
}
