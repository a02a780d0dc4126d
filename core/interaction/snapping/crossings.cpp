// Crossings of what lies under the aperture. There may be thousands of pieces, of which few meet, and fewer
// still where the user points.
#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <map>
#include <numeric>
#include <set>

#include "application/alerts.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "geometry/box_tree.h"
#include "geometry/curves3d.h"
#include "geometry/intersect.h"
#include "geometry/rounding.h"
#include "requests/pointer_moves.h"
#include "settings/product_texts.h"
#include "snapping/DizuDive.h"
#include "snapping/message_names.h"
#include "snapping/private/ObjectSnapSearch.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
// One edge of a target, with the boxes that decide cheaply whether it is worth comparing. It
// points into the list of targets, which must stay unchanged while pieces are in use.
struct Piece {
    const SnapTarget* target;
    const SnapTarget::Edge* edge;
    std::array<double, 3> low, high; // world
    zr::FlatBox seen;                // display
    double distance = 0;             // of that box, to the pointer
    std::size_t look = 0;            // pieces with the same lie on each other, as they are seen
};

// Boxes that merely touch count as meeting. A yes means only that the curves themselves have to be
// compared.
bool meetInSpace(const Piece& a, const Piece& b)
{
    for (std::size_t axis = 0; axis < 3; ++axis)
        if (a.low[axis] > b.high[axis] || b.low[axis] > a.high[axis])
            return false;
    return true;
}

zr::FlatBox everywhere()
{
    return {{-HUGE_VAL, -HUGE_VAL}, {HUGE_VAL, HUGE_VAL}};
}

// What two boxes share; turned inside out where they don't meet.
zr::FlatBox sharedBy(const zr::FlatBox& a, const zr::FlatBox& b)
{
    return {{std::max(a.min.x, b.min.x), std::max(a.min.y, b.min.y)},
            {std::min(a.max.x, b.max.x), std::min(a.max.y, b.max.y)}};
}

double distanceTo(const zr::FlatBox& box, const Aperture& aperture)
{
    const ZrGePoint2d& centre = aperture.centre();
    // For a box turned inside out the lower limit would exceed the upper one, which std::clamp
    // doesn't allow. A shared box from 5 to 3 is therefore taken as the single place 3. With the
    // pointer inside a box the distance is 0.
    return aperture.distanceToSeen({std::clamp(centre.x, std::min(box.min.x, box.max.x), box.max.x),
                                    std::clamp(centre.y, std::min(box.min.y, box.max.y), box.max.y)});
}

Piece pieceOf(const SnapTarget& target, const SnapTarget::Edge& edge, const Aperture& aperture)
{
    constexpr double rounding = 1e-9; // of its place
    Piece piece{
        &target, &edge, {-HUGE_VAL, -HUGE_VAL, -HUGE_VAL}, {HUGE_VAL, HUGE_VAL, HUGE_VAL}, everywhere()};
    // A curve without end keeps the boundless boxes and the distance 0, so it is among the first
    // to be compared and no box test rules it out.
    if (!edge.curve->interval().isBounded())
        return piece;
    const ZrGeBoundBlock3d box = edge.curve->orthoBoundBlock();
    const ZrGeVector3d wall = edge.hasWall ? target.rise() : ZrGeVector3d();
    for (int axis = 0; axis < 3; ++axis) {
        // The wall widens the box on the side to which it rises: a curve from 2 to 5 with a rise
        // of -3 gives -1 to 5. The margin gives flat boxes some depth and grows with the numbers:
        // at 1000000 it is about 0.001.
        const double low = box.minPoint()[axis] + std::min(0., wall[axis]),
                     high = box.maxPoint()[axis] + std::max(0., wall[axis]),
                     margin = rounding * (1 + std::max(std::abs(low), std::abs(high)));
        piece.low[static_cast<std::size_t>(axis)] = low - margin;
        piece.high[static_cast<std::size_t>(axis)] = high + margin;
    }
    const ViewProjection& projection = aperture.viewport().projection();
    // Inside out at first, so that the first corner sets all four sides.
    zr::FlatBox seen{{HUGE_VAL, HUGE_VAL}, {-HUGE_VAL, -HUGE_VAL}};
    // The bits of the number choose the side on each axis: corner 5 is high in x, low in y and
    // high in z.
    for (int corner = 0; corner < 8; ++corner) {
        const ZrGePoint3d place((corner & 1 ? piece.high : piece.low)[0],
                                (corner & 2 ? piece.high : piece.low)[1],
                                (corner & 4 ? piece.high : piece.low)[2]);
        // What lies behind the eye has no usable place in the picture. The piece then keeps its
        // boundless display box and distance 0, while its box in space stays exact.
        if (projection.isBehindEye(place))
            return piece;
        const ZrGePoint2d at = aperture.seen(place);
        seen.extend({at, at});
    }
    piece.seen = seen;
    piece.distance = distanceTo(seen, aperture);
    return piece;
}

// Their looks are numbers, told by three points of each.
void compareLooks(std::vector<Piece>& pieces, const Aperture& aperture)
{
    constexpr double finest = 1e-3; // pixels
    const double unit = finest * aperture.viewport().scale().displayPerPixel;
    std::map<std::array<long long, 6>, std::size_t> looks;
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        const ZrGeCurve3d& curve = *pieces[i].edge->curve;
        const ZrGeInterval range = curve.interval();
        // A curve without end keeps its own index here, so that it doesn't share a look with
        // another such curve; for the others all six numbers are overwritten.
        std::array<long long, 6> look{static_cast<long long>(i)};
        for (std::size_t place = 0; place < 3 && range.isBounded(); ++place) {
            // The start, the middle and the end, rounded to thousandths of a pixel from the
            // pointer, so that tiny differences in depth or rounding don't part what looks the
            // same.
            const ZrGePoint2d seen = aperture.seen(
                curve.evalPoint(range.lowerBound() + range.length() * static_cast<double>(place) / 2));
            look[2 * place] = std::llround((seen.x - aperture.centre().x) / unit);
            look[2 * place + 1] = std::llround((seen.y - aperture.centre().y) / unit);
        }
        // The first piece with a look gives it its number: if pieces 2 and 7 look alike, both get
        // 2.
        pieces[i].look = looks.emplace(look, i).first->second;
    }
}

std::vector<Piece> piecesOf(const std::vector<SnapTarget>& targets, const Aperture& aperture, bool asSeen)
{
    std::vector<Piece> pieces;
    for (const SnapTarget& target : targets)
        for (const SnapTarget::Edge& edge : target.edges())
            pieces.push_back(pieceOf(target, edge, aperture));
    // Looks are read only when seeming crossings are wanted; otherwise they stay 0.
    if (asSeen)
        compareLooks(pieces, aperture);
    return pieces;
}

// Finds the pieces that may meet one: in space, or only as they are seen.
class Neighbours
{
public:
    // The tree is built from the boxes, and these need the pieces, the flag and the axes, so the
    // members must stay declared in this order. The pieces are kept by reference and have to
    // outlive this object.
    Neighbours(const std::vector<Piece>& pieces, bool asSeen)
        : m_pieces(pieces), m_asSeen(asSeen), m_axes(widestAxes()), m_tree(boxes())
    {
    }

    template <class Visit> void visit(std::size_t piece, const Visit& visit) const
    {
        m_tree.visit(m_tree.box(piece), [&](std::size_t other) {
            // The tree knows two directions only; in space the third is tested here. As seen, the
            // display boxes are enough, since curves that really cross also cross in the picture.
            // The piece itself may come up too, and a pair may come up from both sides.
            if (m_asSeen || meetInSpace(m_pieces[piece], m_pieces[other]))
                visit(other);
        });
    }

private:
    // Along which they lie farthest apart, measured by their own lengths.
    std::array<std::size_t, 2> widestAxes() const
    {
        std::array<double, 3> spread{};
        for (std::size_t axis = 0; axis < 3; ++axis) {
            double low = HUGE_VAL, high = -HUGE_VAL, lengths = 0;
            for (const Piece& each : m_pieces)
                if (std::isfinite(each.low[axis])) {
                    low = std::min(low, each.low[axis]);
                    high = std::max(high, each.high[axis]);
                    lengths += each.high[axis] - each.low[axis];
                }
            // Many short pieces far apart are told apart best: 100 across with lengths of 20 in
            // all gives 5, but 10 across with lengths of 40 gives 0.25, where most boxes overlap.
            spread[axis] = high > low && lengths > 0 ? (high - low) / lengths : 0;
        }
        std::array<std::size_t, 3> axes{0, 1, 2};
        std::ranges::sort(axes, std::greater(), [&](std::size_t axis) { return spread[axis]; });
        return {axes[0], axes[1]};
    }

    std::vector<zr::FlatBox> boxes() const
    {
        const auto [x, y] = m_axes;
        std::vector<zr::FlatBox> boxes;
        for (const Piece& each : m_pieces)
            boxes.push_back(m_asSeen ? each.seen
                                     : zr::FlatBox{{each.low[x], each.low[y]}, {each.high[x], each.high[y]}});
        return boxes;
    }

    const std::vector<Piece>& m_pieces;
    const bool m_asSeen;
    const std::array<std::size_t, 2> m_axes;
    const zr::BoxTree m_tree;
};

using Points = std::vector<ZrGePoint3d>;

Points pointsOf(const ZrGeCurveCurveInt3d& crossings)
{
    Points points;
    for (int i = 0; i < crossings.numIntPoints(); ++i)
        points.push_back(crossings.intPoint(i));
    return points;
}

// Where an edge of a thick object meets the wall of another that is thick the same way.
Points pointsInWall(const Piece& one, const Piece& wall)
{
    constexpr double allowed = 1e-9;
    if (!wall.edge->hasWall || one.edge->isUpright || one.target->rise().isZeroLength() ||
        !one.target->rise().isParallelTo(wall.target->rise()))
        return {};
    const ZrGeVector3d& rise = wall.target->rise();
    // Looking along the rise, the wall is no more than its ground line, so a crossing with that
    // line finds the places in the wall at whatever height.
    Points points = pointsOf(ZrGeCurveCurveInt3d(*one.edge->curve, *wall.edge->curve, rise));
    std::erase_if(points, [&](const ZrGePoint3d& point) {
        const ZrGePoint3d foot = wall.edge->curve->projClosestPointTo(point, rise);
        // The height as a share of the wall, 0 at the ground line and 1 at the top; a billionth
        // more on either side is allowed for rounding.
        const double height = (point - foot).dotProduct(rise) / rise.lengthSqrd();
        return height < -allowed || height > 1 + allowed;
    });
    return points;
}

class CrossingSearch
{
public:
    struct Wishes {
        bool asSeen, all; // also those that only seem to cross; also those far from the pointer
        double nearest;   // where something else lies that would be chosen; or infinite
        std::function<bool(const FoundSnap& snap)> counts;
    };
    // The wishes are moved into the member first, and the rest reads them from there, as the
    // argument is empty by then. The neighbours refer to m_pieces, so that has to be declared
    // before them.
    CrossingSearch(const std::vector<SnapTarget>& targets, const Aperture& aperture, Wishes wishes)
        : m_aperture(aperture), m_wishes(std::move(wishes)),
          m_pieces(piecesOf(targets, aperture, m_wishes.asSeen)), m_neighbours(m_pieces, m_wishes.asSeen),
          m_nearest(m_wishes.nearest)
    {
    }

    bool run();                     // false: given up, as the pointer has gone on
    std::vector<FoundSnap> found(); // in the order of the targets

private:
    struct Crossing {
        std::size_t first, second; // pieces
        FoundSnap snap;
    };

    bool isNear(double distance) const
    {
        // Without it, rounding could drop a crossing that is just as near as the best one.
        constexpr double alike = 1e-9; // of those the lower one counts
        return m_wishes.all || distance <= m_nearest * (1 + alike);
    }
    bool mayCross(const Piece& a, const Piece& b) const
    {
        // Edges of one thick object meet at its own corners, and these are not sought here; those
        // of a flat object are still compared with each other.
        const bool areOfOneThickObject = a.target == b.target && !a.target->rise().isZeroLength();
        // A crossing must lie in what both display boxes share, so the distance of that part tells
        // beforehand whether it could be near enough.
        return !areOfOneThickObject && isNear(distanceTo(sharedBy(a.seen, b.seen), m_aperture));
    }
    void compare(std::size_t first, std::size_t second);
    bool note(std::size_t first, std::size_t second, int mode, const Points& points);
    bool isKnownAsSeen(std::size_t first, std::size_t second);

    const Aperture& m_aperture;
    const Wishes m_wishes;
    const std::vector<Piece> m_pieces;
    const Neighbours m_neighbours;
    // Starts at the distance wished for and shrinks with each crossing accepted, which rules out
    // more and more of the pairs still to come.
    double m_nearest;
    std::vector<Crossing> m_found;
    std::set<std::pair<std::size_t, std::size_t>> m_compared; // a piece and a look
};

// From the pointer on, so that most needn't be compared.
bool CrossingSearch::run()
{
    std::vector<std::size_t> order(m_pieces.size()), rank(m_pieces.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, {}, [&](std::size_t piece) { return m_pieces[piece].distance; });
    // The order turned round: where it is 2, 0, 1, piece 2 has rank 0, piece 0 has rank 1 and
    // piece 1 has rank 2.
    for (std::size_t i = 0; i < order.size(); ++i)
        rank[order[i]] = i;
    int compared = 0;
    const int atLeast = isAspInstalled() ? 0 : 2; // so that few objects always get their marker
    bool isStopped = false;
    for (const std::size_t piece : order) {
        // The pieces come by distance and the limit never grows, so after the first that is too
        // far none can count.
        if (isStopped || !isNear(m_pieces[piece].distance))
            break;
        m_neighbours.visit(piece, [&](std::size_t other) {
            // The ranks let each pair through once, from its nearer piece, and keep a piece from
            // meeting itself.
            if (isStopped || rank[other] <= rank[piece] || !mayCross(m_pieces[piece], m_pieces[other]))
                return;
            // The count is tested before the pointer: with 2, three pairs are compared before the
            // fourth asks whether it has moved. Without dragret the search isn't broken off.
            isStopped = dragret && compared++ > atLeast && mouseHasMovedInCurrentView();
            // The lower index goes first whichever piece was nearer, so that the order of the
            // targets decides which object a crossing names first.
            if (!isStopped)
                compare(std::min(piece, other), std::max(piece, other));
        });
    }
    return !isStopped;
}

std::vector<FoundSnap> CrossingSearch::found()
{
    // The crossings were noted from the pointer outwards; sorting gives back the order of the
    // targets, so that it doesn't depend on where the pointer was.
    std::ranges::stable_sort(m_found, {},
                             [](const Crossing& each) { return std::pair(each.first, each.second); });
    std::vector<FoundSnap> near;
    // Asked again, because the limit may have shrunk after a crossing was noted.
    for (const Crossing& each : m_found)
        if (isNear(each.snap.distance))
            near.push_back(each.snap);
    return near;
}

void CrossingSearch::compare(std::size_t first, std::size_t second)
{
    const Piece &one = m_pieces[first], &other = m_pieces[second];
    const ZrGeCurve3d &a = *one.edge->curve, &b = *other.edge->curve;
    // The tries go on until one yields points, even if these are then refused: a pair that really
    // meets must not be offered as seeming to cross as well.
    if (meetInSpace(one, other) &&
        (note(first, second, SnapMode::Intersection, pointsOf({a, b, zr::ofSolids})) ||
         note(first, second, SnapMode::Intersection, pointsInWall(one, other)) ||
         note(first, second, SnapMode::Intersection, pointsInWall(other, one))))
        return;
    // Along the sight two curves at different depths can cross as well. This comes last, as it is
    // meant for pairs that don't meet in space.
    if (m_wishes.asSeen && !isKnownAsSeen(first, second))
        note(first, second, SnapMode::ApparentIntersection, pointsOf({a, b, m_aperture.sight()}));
}

bool CrossingSearch::note(std::size_t first, std::size_t second, int mode, const Points& points)
{
    for (const ZrGePoint3d& point : points) {
        const Piece &one = m_pieces[first], &other = m_pieces[second];
        const FoundSnap snap{mode,
                             point,
                             m_aperture.distanceTo(point),
                             one.target->id(),
                             other.target->id(),
                             one.edge->marker};
        // A real crossing has to be seen on both objects; for a seeming one it is enough that the
        // first shows it, since the other passes at another depth.
        const bool isOnBoth = mode == SnapMode::Intersection;
        if (!one.target->isSeenAt(point) || (isOnBoth && !other.target->isSeenAt(point)) ||
            !m_wishes.counts(snap))
            continue;
        m_found.push_back({first, second, snap});
        // Refused points don't get here, so they can't push out a crossing that is farther away
        // but usable.
        m_nearest = std::min(m_nearest, snap.distance);
    }
    // Tells whether the curves met, not whether anything was accepted; the caller relies on the
    // difference.
    return !points.empty();
}

// Where hundreds of the same parts stand behind each other, one of the others says it all.
bool CrossingSearch::isKnownAsSeen(std::size_t first, std::size_t second)
{
    // Two pieces with one look cover each other and have no crossing of their own. Otherwise
    // asking also notes the pair: once piece 4 has met a piece with look 10, the next with that
    // look is passed over.
    return m_pieces[first].look == m_pieces[second].look ||
           !m_compared.emplace(first, m_pieces[second].look).second;
}
} // namespace

// A high wall draws nothing where a lower one ends on it: it is found by its ground line, below that place.
void ObjectSnapSearch::gatherWallsBelow()
{
    std::vector<Aperture> below;
    // The inner function refers to the place it was given, so it may be used only while that place
    // exists.
    const auto isIn = [](const ZrGePoint3d& place) {
        return [&place](const Aperture& aperture) { return aperture.contains(place); };
    };
    for (const SnapTarget& target : m_targets)
        for (const SnapTarget::Edge& edge : target.edges()) {
            // Taking the rise away from a place on a top edge leads to the ground line below it.
            const ZrGePoint3d place = m_aperture.nearestOn(*edge.curve), ground = place - target.rise();
            const bool isTop = !target.rise().isZeroLength() && !edge.hasWall && !edge.isUpright;
            // If the ground lies under the aperture too, its wall was gathered there already; a
            // ground inside an aperture noted before needs no second search.
            if (isTop && m_aperture.contains(place) && !m_aperture.contains(ground) &&
                std::ranges::none_of(below, isIn(ground)))
                below.emplace_back(m_aperture.viewport(), m_aperture.seen(ground));
        }
    // Done after the loop above and not in it, since adding to m_targets could move the targets
    // that it runs through.
    for (const Aperture& each : below) {
        ObjectSnapSearch search(each.viewport(), each.centre(), m_question);
        search.gather();
        // Flat objects down there are not what the user points at, and an object already in the
        // list would be compared with itself.
        for (SnapTarget& wall : search.m_targets)
            if (!wall.rise().isZeroLength() && std::ranges::count(m_targets, wall.id(), &SnapTarget::id) == 0)
                m_targets.push_back(std::move(wall));
    }
}

bool ObjectSnapSearch::offerCrossings()
{
    const std::size_t underAperture = m_targets.size();
    gatherWallsBelow();
    // The walls from below serve this search alone, and the guard takes them out on either way
    // back. It is made before the search, so it acts after the pieces that point to these targets
    // are gone.
    const ZrScopeGuard asBefore(
        [&] { m_targets.erase(m_targets.begin() + std::ptrdiff_t(underAperture), m_targets.end()); });
    constexpr std::size_t many = 32; // they take their time
    // The number of pairs among the objects, not among their edges: 33 of them give 33 * 32 / 2 =
    // 528.
    if (const std::size_t count = m_targets.size(); count > many && !dragret && muttering())
        say(Message::ComparingPairs, static_cast<int>(count * (count - 1) / 2));
    // A Nearest snap sets no limit here, as it would lie closer to the pointer than most crossings
    // and shut them out; another snap does.
    const bool hasPlace = m_best.mode && m_best.mode != SnapMode::Nearest;
    CrossingSearch search(m_targets, m_aperture,
                          {.asSeen = (m_question.modes & SnapMode::ApparentIntersection) != 0,
                           .all = m_question.wantsAll,
                           .nearest = hasPlace ? m_best.distance : HUGE_VAL,
                           .counts = [this](const FoundSnap& snap) {
                               return !isIgnored(snap.mode, snap.point) &&
                                      (m_question.wantsAll || isBetter(snap));
                           }});
    // Having given up, it offers nothing, not even what was found so far: a nearer crossing might
    // be among the pairs left over.
    if (!search.run()) {
        GetDocGlobals()->part<DizuDive>().SetCtl(DizuDiveControl::GaveUp);
        return false;
    }
    // Offered after the search has ended, so that m_best stays as it was while counts compares
    // with it.
    for (const FoundSnap& snap : search.found())
        offer(snap);
    return true;
}
