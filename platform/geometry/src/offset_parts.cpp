/*
 * Tidies directed curve parts into connected chains and tests places against a set of curve
 * pieces. Parts connect where the end of one lies within reach of the start of another; none is
 * ever turned round. Short unconnected parts can be dropped, the rest grouped into chains, and
 * straight neighbours within a chain merged. The searches use trees of flat boxes in x and y to
 * find candidates, then decide by distances or intersections of the curves themselves.
 */
#include "geometry/src/offset_parts.h"

#include "geometry/intersect.h"

#include <algorithm>
#include <ranges>

namespace zr
{

using Chain = std::vector<OffsetPart>;

// Drops parts no longer than longest that lack a neighbour at either end. A part doesn't count as
// its own neighbour, so a short closed one standing alone goes too.
void dropLooseBits(std::vector<OffsetPart>& parts, double longest, double reach)
{
    std::vector<ZrGePoint3d> starts, ends;
    for (const OffsetPart& each : parts) {
        starts.push_back(each.curve->startPoint());
        ends.push_back(each.curve->endPoint());
    }
    std::vector<bool> isGone(parts.size());
    const auto isMet = [&](const ZrGePoint3d& place, std::size_t i, const std::vector<ZrGePoint3d>& others) {
        const auto meets = [&](std::size_t j) {
            return j != i && !isGone[j] && others[j].distanceTo(place) <= reach;
        };
        const std::size_t count = parts.size();
        if (meets((i + 1) % count) || meets((i + count - 1) % count)) // as nearly always
            return true;
        return std::ranges::any_of(std::views::iota(std::size_t(0), count), meets);
    };
    // Each removal can leave a neighbour loose, so passes repeat until one removes nothing. A row
    // of short bits hanging by its first end is eaten away from its last, one bit per pass.
    for (bool isDone = false; !isDone;) {
        isDone = true;
        for (std::size_t i = 0; i < parts.size(); ++i) {
            // The distance between the ends can't exceed the length, so this cheap test spares
            // measuring most long parts.
            if (isGone[i] || starts[i].distanceTo(ends[i]) > longest || parts[i].curve->length() > longest ||
                (isMet(starts[i], i, ends) && isMet(ends[i], i, starts)))
                continue;
            isGone[i] = true;
            isDone = false;
        }
    }
    std::size_t i = 0;
    // The counter is captured by reference and keeps step with the parts as they are tested in
    // order.
    std::erase_if(parts, [&](const OffsetPart&) { return isGone[i++]; });
}

static double gapBetween(const Chain& one, const Chain& next)
{
    return one.back().curve->endPoint().distanceTo(next.front().curve->startPoint());
}

// The number of the chain that goes on from each; as many as there are chains where none does.
static std::vector<std::size_t> followers(const std::vector<Chain>& chains, double reach)
{
    const std::size_t none = chains.size();
    const auto placeOf = [](const ZrGePoint3d& point, double more) {
        FlatBox box = FlatBox::around({point.x, point.y}, {point.x, point.y});
        box.swell(more);
        return box;
    };
    std::vector<FlatBox> starts;
    for (const Chain& each : chains)
        starts.push_back(placeOf(each.front().curve->startPoint(), reach));
    const BoxTree tree(std::move(starts));
    // Closed chains are marked as taken from the outset, so no open chain runs into them. Each
    // start is given away once, to the first chain that claims it.
    std::vector<bool> isTaken(chains.size());
    for (std::size_t i = 0; i < chains.size(); ++i)
        isTaken[i] = gapBetween(chains[i], chains[i]) <= reach;
    std::vector<std::size_t> next(chains.size(), none);
    for (std::size_t i = 0; i < chains.size(); ++i) {
        if (gapBetween(chains[i], chains[i]) <= reach)
            continue;
        // The start boxes are already swollen by reach, so a bare point is enough to search with.
        // Their corners lie farther off than reach, hence the exact gap test.
        tree.visit(placeOf(chains[i].back().curve->endPoint(), 0), [&](std::size_t j) {
            if (next[i] == none && !isTaken[j] && gapBetween(chains[i], chains[j]) <= reach) {
                next[i] = j;
                isTaken[j] = true;
            }
        });
    }
    return next;
}

// Groups consecutive parts that already touch into stretches, then links the stretches. With three
// stretches and next = {2, 3, 3}, where 3 means none, the chains are 0 followed by 2, and 1 alone.
std::vector<Chain> chained(std::vector<OffsetPart> parts, double reach)
{
    std::vector<Chain> stretches;
    for (OffsetPart& part : parts) {
        if (stretches.empty() ||
            stretches.back().back().curve->endPoint().distanceTo(part.curve->startPoint()) > reach)
            stretches.emplace_back();
        stretches.back().push_back(std::move(part));
    }
    const std::vector<std::size_t> next = followers(stretches, reach);
    std::vector<Chain> chains;
    const auto follow = [&](std::size_t i) {
        if (stretches[i].empty())
            return;
        Chain& chain = chains.emplace_back();
        // Emptied stretches mark what has been used, which also ends the walk round a loop.
        for (; i < stretches.size() && !stretches[i].empty(); i = next[i]) {
            std::ranges::move(stretches[i], std::back_inserter(chain));
            stretches[i].clear();
        }
    };
    // One slot more than there are stretches, as next holds that number where nothing follows.
    std::vector<bool> follows(stretches.size() + 1);
    for (const std::size_t i : next)
        follows[i] = true;
    // Stretches that follow no other go first, so open chains start at their true beginning. What
    // remains are loops, which may start anywhere.
    for (const bool isLoop : {false, true})
        for (std::size_t i = 0; i < stretches.size(); ++i)
            if (follows[i] == isLoop)
                follow(i);
    return chains;
}

// Merges neighbouring line segments that run straight on, provided both have goesOn and at least
// one has isCut.
void joinStraight(Chain& chain, double tolerance)
{
    const auto joined = [&](const OffsetPart& one, const OffsetPart& next) -> std::unique_ptr<ZrGeLineSeg3d> {
        const bool haveMet = one.goesOn && next.goesOn && (one.isCut || next.isCut) &&
                             one.curve->isKindOf(ZrGe::kLineSeg3d) && next.curve->isKindOf(ZrGe::kLineSeg3d);
        if (!haveMet)
            return nullptr;
        const ZrGePoint3d start = one.curve->startPoint(), meeting = next.curve->startPoint(),
                          end = next.curve->endPoint();
        // The dot product rules out turning back: (0,0) to (4,0) to (10,0) gives 24 and merges,
        // while going back to (1,0) gives -12 and doesn't, though the points are in line.
        const bool isStraight = (meeting - start).dotProduct(end - meeting) > 0 &&
                                ZrGeLineSeg3d(start, end).distanceTo(meeting) <= tolerance;
        return isStraight ? std::make_unique<ZrGeLineSeg3d>(start, end) : nullptr;
    };
    Chain all;
    for (OffsetPart& part : chain) {
        auto both = all.empty() ? nullptr : joined(all.back(), part);
        if (both)
            all.back().curve = std::move(both);
        else
            all.push_back(std::move(part));
    }
    const bool isLoop = all.size() > 2 && gapBetween(all, all) <= tolerance;
    if (auto both = isLoop ? joined(all.back(), all.front()) : nullptr) {
        // The seam of a loop is merged into the front part, which now begins where the last one
        // did, so the last is removed.
        all.front().curve = std::move(both);
        all.pop_back();
    }
    chain = std::move(all);
}

FlatBox flatBoxOf(const ZrGeCurve3d& curve, double more)
{
    // Keeps the boxes of unbounded curves finite, so that arithmetic on their sides doesn't run
    // into infinity.
    constexpr double farthest = 1e300;
    const auto limited = [=](const ZrGePoint3d& point) {
        return ZrGePoint2d(std::clamp(point.x, -farthest, farthest),
                           std::clamp(point.y, -farthest, farthest));
    };
    const ZrGeBoundBlock3d block = curve.orthoBoundBlock();
    FlatBox box = FlatBox::around(limited(block.minPoint()), limited(block.maxPoint()));
    box.swell(more);
    return box;
}

// Box i belongs to piece i; Surroundings relies on this to get from a tree hit back to its curve.
std::vector<FlatBox> boxesOf(const std::vector<std::unique_ptr<ZrGeCurve3d>>& pieces)
{
    std::vector<FlatBox> boxes;
    for (const auto& each : pieces)
        boxes.push_back(flatBoxOf(*each, 0));
    return boxes;
}

// The pieces are not copied, as unique_ptr doesn't allow it, so the vector must outlive this
// object and stay unchanged for the tree to match.
Surroundings::Surroundings(const std::vector<std::unique_ptr<ZrGeCurve3d>>& pieces, double distance)
    : m_pieces(pieces), m_distance(distance), m_tree(boxesOf(pieces))
{
}

// Tells whether a piece is strictly nearer than m_distance; one at exactly that distance doesn't
// count. The flat search misses none, since distance in x and y never exceeds distance in space.
bool Surroundings::comeNearer(const ZrGePoint3d& point) const
{
    FlatBox around = FlatBox::around({point.x, point.y}, {point.x, point.y});
    around.swell(m_distance);
    bool isNear = false;
    m_tree.visit(around,
                 [&](std::size_t i) { isNear = isNear || m_pieces[i]->distanceTo(point) < m_distance; });
    return isNear;
}

bool Surroundings::lieAcross(const ZrGeLineSeg3d& way, const ZrGeTol& tol) const
{
    // Meetings this close to the start of way don't count, so it may begin on a piece. For a
    // distance of 5 the margin is 0.000005.
    const double start = 1e-6 * m_distance;
    bool isCrossed = false;
    m_tree.visit(flatBoxOf(way, 0), [&](std::size_t i) {
        if (isCrossed)
            return;
        const ZrGeCurveCurveInt3d meetings(way, *m_pieces[i], tol);
        const int count = meetings.numIntPoints();
        // Only the last meeting listed is compared with the start, so one at the start followed by
        // another farther on still counts as a crossing.
        isCrossed = count > 0 && meetings.intPoint(count - 1).distanceTo(way.startPoint()) > start;
    });
    return isCrossed;
}

} // namespace zr
