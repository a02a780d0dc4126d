/*
 * Finds the area that surrounds a point among many curves, with the islands in it, without making
 * a net of all of them first. A ray from the point hits a curve; from there the search follows
 * pieces from node to node until it is back at its start, adding to a net what it needs on the
 * way. A tree of squares tells which curves lie near, and opens objects when they are first
 * needed. While a result is doubtful, the search is repeated with another tolerance and the curves
 * already opened. For areaAround(), the whole net nearby is the last resort.
 */
#include "geometry/curve_net.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <numeric>
#include <optional>
#include <span>
#include <unordered_map>
#include <unordered_set>

#include "geometry/intersect.h"
#include "geometry/src/inside_test.h"
#include "geometry/src/net_meetings.h"
#include "geometry/src/net_nodes.h"
#include "geometry/src/spans.h"

namespace zr
{

namespace
{

// Where a curve has that x or that y.
void placesAt(const NetCurve& curve, int axis, double value, std::vector<double>& places)
{
    // The place isn't held to the curve's range: with start 2 and along 4, the value 10 gives 2,
    // which may be beyond the end. leaves() passes over such places.
    if (curve.isStraight) {
        if (curve.along[axis] != 0)
            places.push_back((value - curve.start[axis]) / curve.along[axis]);
        return;
    }
    if (value < curve.min[axis] || value > curve.max[axis])
        return;
    if (const auto* const arc = dynamic_cast<const ZrGeCircArc2d*>(curve.curve.get())) {
        const double off = value - arc->center()[axis], radius = arc->radius();
        if (std::fabs(off) > radius)
            return;
        // Half the chord at that value: radius 5 and off 3 give sqrt(2 * 8) = 4, so the points lie
        // 4 to either side of the centre. The test above keeps the root from getting a negative
        // number.
        const double half = std::sqrt((radius - off) * (radius + off));
        for (const double side : {-half, half}) {
            ZrGePoint2d point;
            point[axis] = value;
            point[1 - axis] = arc->center()[1 - axis] + side;
            double place = 0;
            arc->closestPointTo(point, place); // an end, where the arc doesn't reach that far
            places.push_back(place);
        }
        return;
    }
    ZrGePoint3d point;
    ZrGeVector3d way;
    point[axis] = value;
    way[1 - axis] = 1;
    const ZrGeCurveCurveInt3d crossings(curve.curve->inSpace(), ZrGeLine3d(point, way));
    for (int i = 0; i < crossings.numIntPoints(); ++i) {
        double place = 0, other = 0;
        crossings.getIntParams(i, place, other);
        places.push_back(place);
    }
}

// Written as a negated "all are less", so that infinite bounds and bounds that are no numbers come
// out as overlong too.
bool isOverlong(const NetCurve& curve) // no number tells where it ends
{
    constexpr double most = 1e100;
    return !(std::fabs(curve.min.x) < most && std::fabs(curve.max.x) < most &&
             std::fabs(curve.min.y) < most && std::fabs(curve.max.y) < most);
}

PlaceOfCurves::Objects objectsIn(const PlaceOfCurves& place, const FlatBox& box)
{
    // find() picks from a list of candidates, so the first search starts with the numbers of all
    // objects. Squares further down hand on their own shorter lists instead.
    PlaceOfCurves::Objects all(place.count), found;
    std::iota(all.begin(), all.end(), PlaceOfCurves::Object{0});
    place.find(box.min, box.max, all, found);
    return found;
}

// The curves of objects that were looked at. A further search with another tolerance needs the same ones.
struct OpenedObjects {
    // An object without curves has first equal to last once it is opened, so a value of its own
    // has to mark those not opened yet.
    static constexpr std::uint32_t notYet = 0xFFFFFFFF;
    struct Curves {
        std::uint32_t first = notYet, last = 0;
    };

    explicit OpenedObjects(const PlaceOfCurves& place) : ofObject(place.count) {}

    // These ranges are numbers in the list below, so both have to be kept or renewed together.
    std::vector<Curves> ofObject;
    std::vector<NetCurve> all; // empty while a search has them
    bool areSpent = false;     // islands were made of them
};

// The curves by where they lie: in squares that are quartered where many are.
class CurveMap
{
public:
    static constexpr std::size_t none = static_cast<std::size_t>(-1);

    CurveMap(ZrGePoint2d point, double reach, double margin, const PlaceOfCurves& place,
             OpenedObjects& opened, std::vector<NetCurve>& curves)
        : m_place(place), m_objects(opened.ofObject), m_curves(curves), m_margin(margin)
    {
        // Sides that are powers of two have exact halves.
        const double side = std::exp2(std::ceil(std::log2(2 * reach)));
        // The corner lies on a multiple of side, and two sides from there hold all within reach.
        // With reach 3, side is 8; for a point at 10 the corner is floor(7 / 8) * 8 = 0, and the
        // square goes on to 16, round 7 to 13.
        const auto corner = [&](double at) { return std::floor((at - reach) / side) * side; };
        Square& whole = m_squares.emplace_back(Square{{corner(point.x), corner(point.y)}, 2 * side});
        whole.objects = objectsIn(place, boxOf(whole));
        // Bounds the work of parting: an object lying in several sons is counted in each. Once the
        // sum gets to 64 times the first number, quarter() opens objects instead of parting them
        // further.
        m_mostParted = 64 * whole.objects.size();
    }

    // Where nothing lies any more: none.
    std::size_t squareAt(ZrGePoint2d p)
    {
        std::size_t at = 0;
        if (!boxOf(m_squares[at]).meets({p, p}))
            return none;
        for (;;) {
            if (!m_squares[at].isWhole && !m_squares[at].sons)
                quarter(at);
            // Taken anew after quarter(), which may add squares and so move all of them in memory.
            const Square& square = m_squares[at];
            if (square.isWhole)
                return at;
            const double half = square.side / 2;
            // Bit 1 stands for the right half and bit 2 for the upper one, as makeSons() lays them
            // out. In a square from 0 to 8, the point (5, 2) is in the first son + 1; a coordinate
            // of exactly 4 belongs to the right or upper half.
            at = square.sons + (p.x >= square.min.x + half) + 2 * (p.y >= square.min.y + half);
        }
    }
    // The reference lasts until the next squareAt(), which may move the squares. A square with
    // sons has given its curves away, so this is for squares that squareAt() has returned.
    const std::vector<std::uint32_t>& curvesIn(std::size_t square) const { return m_squares[square].curves; }
    bool isIn(std::size_t square, ZrGePoint2d p) const
    {
        return boxWithMargin(m_squares[square]).meets({p, p});
    }

    // Where the curve leaves the square; its end, if it doesn't.
    double leaves(const NetCurve& curve, std::size_t square, double from, bool isForwards) const
    {
        const ZrGeInterval range = curve.curve->interval();
        double end = isForwards ? range.upperBound() : range.lowerBound();
        // A member, so that its memory is used again; each call starts by emptying it.
        std::vector<double>& places = m_borders;
        places.clear();
        const FlatBox box = boxOf(m_squares[square]);
        for (int axis = 0; axis < 2; ++axis)
            for (const double value : {box.min[axis], box.max[axis]})
                placesAt(curve, axis, value, places);
        // The nearest crossing beyond from wins. Forwards from 2, with crossings at 1, 3 and 7 and
        // the curve's end at 5, it is 3.
        for (const double place : places)
            if (isForwards ? place > from && place < end : place < from && place > end)
                end = place;
        return end;
    }

    // The curves of all that lies in the box; more may come.
    std::vector<std::uint32_t> curvesIn(const FlatBox& box)
    {
        // May open objects, so the list of curves can grow, and references into it don't outlast
        // this call.
        std::vector<std::uint32_t> found;
        for (const PlaceOfCurves::Object object : objectsIn(m_place, box))
            for (auto [curve, last] = curvesOf(object); curve < last; ++curve)
                found.push_back(curve);
        return found;
    }

private:
    // Starts with objects, may change to curves, and ends up whole or with sons. For sons, 0 can
    // mean none, since number 0 is the whole map, which is nobody's son.
    struct Square {
        ZrGePoint2d min;
        double side;
        PlaceOfCurves::Objects objects = {}; // until their curves are known
        std::vector<std::uint32_t> curves = {};
        std::uint32_t sons = 0;  // the first of four
        std::uint8_t steady = 0; // so many times quartering hardly parted them
        bool hasCurves = false, isWhole = false;
    };
    static constexpr std::size_t most = 24; // in one square

    static FlatBox boxOf(const Square& square)
    {
        return {square.min, {square.min.x + square.side, square.min.y + square.side}};
    }
    // Neighbouring squares overlap by the margin, so a curve close to a border is listed on both
    // sides of it.
    FlatBox boxWithMargin(const Square& square) const
    {
        FlatBox box = boxOf(square);
        box.swell(m_margin);
        return box;
    }
    // In integers: from 100, 81 are hardly fewer, 80 are. With fewer than 5 before, the bound is
    // 0, and a single one left counts as steady.
    static std::uint8_t steadiness(const Square& parent, std::size_t before, std::size_t now)
    {
        return now > before / 5 * 4 ? static_cast<std::uint8_t>(parent.steady + 1) : 0;
    }

    // Afterwards the square is whole or has sons; squareAt() relies on this to get on. Objects are
    // parted first, while that may spare opening some of them. Then they are opened, and their
    // curves are parted.
    void quarter(std::size_t at)
    {
        constexpr int steadyObjects = 12, steadyCurves = 3;
        constexpr std::size_t mostObjects = 1024; // to open them costs less than to part them further
        if (!m_squares[at].hasCurves) {
            const PlaceOfCurves::Objects& objects = m_squares[at].objects;
            const bool isWorthIt = objects.size() > mostObjects || mayStayAsideOfCostly(m_squares[at]);
            if (isWorthIt && m_squares[at].steady < steadyObjects && m_parted < m_mostParted) {
                makeSons(at);
                return;
            }
            listCurves(at);
        }
        const Square& square = m_squares[at];
        const auto isLong = [&](std::uint32_t curve) {
            const NetCurve& each = m_curves[curve];
            return std::max(each.max.x - each.min.x, each.max.y - each.min.y) > square.side;
        };
        constexpr double least = 64; // margins
        // After three quarterings in a row that hardly helped, with more than half of the curves
        // longer than the square, smaller squares would hold nearly the same curves again.
        const bool isDense =
            square.steady >= steadyCurves &&
            2 * std::count_if(square.curves.begin(), square.curves.end(), isLong) > std::ssize(square.curves);
        // The limit of 64 margins also ends the parting where many curves run through one point,
        // which no quartering can separate.
        if (square.curves.size() <= most || square.side < least * m_margin || isDense)
            m_squares[at].isWhole = true;
        else
            makeSons(at);
    }

    // Holds for up to 11 halvings: a 2048th of the whole side, times 4096, is still more than that
    // side, while after 12 it is equal. Objects already opened cost nothing more and are no reason
    // to part.
    bool mayStayAsideOfCostly(const Square& square) const
    {
        constexpr double squares = 4096; // side by side: more cost more than they spare
        return m_place.isCostly && square.side * squares > m_squares[0].side &&
               std::ranges::any_of(square.objects, [&](PlaceOfCurves::Object each) {
                   return m_objects[each].first == OpenedObjects::notYet && m_place.isCostly(each);
               });
    }

    // Curves take the place of the objects, which are moved out. steady begins at 0 again, as it
    // counted how objects were parted, and curves have a limit of their own.
    void listCurves(std::size_t at)
    {
        const PlaceOfCurves::Objects objects = std::move(m_squares[at].objects);
        const FlatBox box = boxWithMargin(m_squares[at]);
        std::vector<std::uint32_t> curves;
        for (const PlaceOfCurves::Object object : objects)
            for (auto [curve, last] = curvesOf(object); curve < last; ++curve)
                if (mayPass(curve, box))
                    curves.push_back(curve);
        m_squares[at].curves = std::move(curves);
        m_squares[at].hasCurves = true;
        m_squares[at].steady = 0;
    }

    void makeSons(std::size_t at)
    {
        // Moved out first, because adding sons may move all squares in memory, and a reference to
        // the parent wouldn't last. Corner, side and the number of the first son are what stays in
        // its place.
        const Square parent = std::move(m_squares[at]);
        m_squares[at] = {parent.min, parent.side};
        m_squares[at].sons = static_cast<std::uint32_t>(m_squares.size());
        const double half = parent.side / 2;
        for (const int i : {0, 1, 2, 3}) {
            Square& son = m_squares.emplace_back(
                Square{{parent.min.x + (i & 1 ? half : 0), parent.min.y + (i & 2 ? half : 0)}, half});
            son.hasCurves = parent.hasCurves;
            std::ranges::copy_if(
                parent.curves, std::back_inserter(son.curves),
                [&, box = boxWithMargin(son)](std::uint32_t curve) { return mayPass(curve, box); });
        }
        // Made when all four are there; an earlier span could point to memory that has been left.
        const std::span<Square> sons(m_squares.data() + m_squares[at].sons, 4);
        partObjects(parent.objects, sons);
        for (Square& son : sons) {
            m_parted += son.objects.size();
            son.steady = son.hasCurves ? steadiness(parent, parent.curves.size(), son.curves.size())
                                       : steadiness(parent, parent.objects.size(), son.objects.size());
        }
    }

    // Some thousand at a time: they stay in the processor's memory until all four are done.
    void partObjects(const PlaceOfCurves::Objects& objects, std::span<Square> sons) const
    {
        // A son's list goes to find() once for each portion, which has to add to it and not begin
        // it anew. 10000 objects make portions of 4096, 4096 and 1808.
        constexpr std::size_t portion = 4096;
        for (std::span rest(objects); !rest.empty(); rest = rest.subspan(std::min(portion, rest.size()))) {
            const auto some = rest.first(std::min(portion, rest.size()));
            for (Square& son : sons) {
                const FlatBox box = boxWithMargin(son);
                m_place.find(box.min, box.max, some, son.objects);
            }
        }
    }

    // Opens an object once and keeps its curves as a range of numbers. This needs appendCurves()
    // to add at the end. Numbers stay right while the list grows, references to curves don't.
    OpenedObjects::Curves curvesOf(PlaceOfCurves::Object object)
    {
        OpenedObjects::Curves& known = m_objects[object];
        if (known.first == OpenedObjects::notYet) {
            known.first = static_cast<std::uint32_t>(m_curves.size());
            m_place.appendCurves(object, m_curves);
            known.last = static_cast<std::uint32_t>(m_curves.size());
        }
        return known;
    }

    // True also for some that pass by it closely.
    bool mayPass(std::uint32_t number, const FlatBox& box)
    {
        const NetCurve& curve = m_curves[number];
        // Overlong curves thus get into no square, and a search doesn't meet them.
        if (!box.meets({curve.min, curve.max}) || isOverlong(curve))
            return false;
        const ZrGePoint2d middle((box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2);
        const double halfWidth = box.max.x - middle.x, halfHeight = box.max.y - middle.y;
        // The line crosses the box if the middle is no farther from it than the box reaches in
        // that direction. For along (1, 1) and halves of 1 the bound is 2: a middle at (3, 0) from
        // the start gives 3 and is out, one at (2, 1) gives 1 and is in. The ends were seen to by
        // the boxes above.
        if (curve.isStraight)
            return std::fabs(curve.along.crossProduct(middle - curve.start)) <=
                   std::fabs(curve.along.x) * halfHeight + std::fabs(curve.along.y) * halfWidth;
        if (const auto* const arc = dynamic_cast<const ZrGeCircArc2d*>(curve.curve.get())) {
            // The circle passes the box if the farthest corner isn't inside it and the nearest
            // point isn't outside. With radius 5 and halves of 1, a middle at (3, 0) from the
            // centre gives hypot(4, 1), about 4.1: the box lies wholly inside, and the arc doesn't
            // pass. Where the arc ends isn't asked.
            const ZrGeVector2d off = middle - arc->center();
            const double x = std::fabs(off.x), y = std::fabs(off.y);
            return std::hypot(x + halfWidth, y + halfHeight) >= arc->radius() &&
                   std::hypot(std::max(x - halfWidth, 0.0), std::max(y - halfHeight, 0.0)) <= arc->radius();
        }
        return std::ranges::any_of(partsOf(number), [&](const FlatBox& part) { return part.meets(box); });
    }

    // Boxes round the parts of a spline or an ellipse.
    const std::vector<FlatBox>& partsOf(std::uint32_t number)
    {
        constexpr std::size_t enough = 32;
        // An empty list means that the boxes aren't made yet. The reference stays valid when other
        // curves get theirs, as an unordered_map doesn't move its values.
        std::vector<FlatBox>& parts = m_parts[number];
        if (!parts.empty())
            return parts;
        const auto spans = m_curves[number].curve->inSpace().keptSpans();
        // Halves each span until there are 32 parts or more: 3 spans are halved 4 times and give
        // 48 boxes. A long bent curve so stays out of squares that one box round it would cover.
        int halvings = 0;
        while (spans->size() << halvings < enough)
            ++halvings;
        for (const Span& span : *spans)
            addBoxes(span, halvings, parts);
        return parts;
    }
    static void addBoxes(const Span& span, int halvings, std::vector<FlatBox>& parts)
    {
        if (halvings == 0) {
            const ZrGeBoundBlock3d box = span.polesBox();
            parts.push_back({{box.minPoint().x, box.minPoint().y}, {box.maxPoint().x, box.maxPoint().y}});
            return;
        }
        Span left, right;
        span.halve(left, right);
        addBoxes(left, halvings - 1, parts);
        addBoxes(right, halvings - 1, parts);
    }

    const PlaceOfCurves& m_place;
    std::vector<OpenedObjects::Curves>& m_objects;
    std::vector<NetCurve>& m_curves;
    const double m_margin;
    std::vector<Square> m_squares;
    std::size_t m_parted = 0, m_mostParted = 0; // outlines round each other come into each quarter
    std::unordered_map<std::uint32_t, std::vector<FlatBox>> m_parts;
    mutable std::vector<double> m_borders;
};

} // namespace

// What counts as one place.
static double allowedAt(ZrGePoint2d point, double size)
{
    constexpr double digits = 1e-12; // that coordinates have
    // Far from the origin the digits decide: for size 100 and a point 1e6 away, 1e-6 is more than
    // 1e-7. Within 1000 sizes of the origin, the size does.
    return std::max(1e-9 * size, digits * std::hypot(point.x, point.y));
}

// From the point along a ray to the nearest curve, and along the edge of the area that lies there.
class OutlineSearch
{
public:
    // Rays and map both reach twice as far as asked. The map's margin is 20 times what is allowed,
    // as much as mostDoubt, so a curve that may raise a doubt at a node is listed in the node's
    // square. The curves are borrowed from opened; swapping the contents leaves the map's
    // reference to the list valid.
    OutlineSearch(ZrGePoint2d point, double allowed, double reach, const PlaceOfCurves& place,
                  OpenedObjects& opened, const GivesUp& givesUp)
        : m_point(point), m_allowed(allowed), m_reach(2 * reach), m_givesUp(givesUp), m_opened(opened),
          m_nodes(m_net.m_nodes, nodeSize * m_allowed),
          m_map(point, 2 * reach, 4 * nodeSize * m_allowed, place, opened, m_net.m_curves)
    {
        m_net.m_allowed = m_allowed;
        m_net.m_curves.swap(opened.all);
    }
    // Gives the curves back, along with the rays added to them. Those are in no object's range, so
    // a later search isn't led to them.
    ~OutlineSearch() { m_net.m_curves.swap(m_opened.all); }
    OutlineSearch(const OutlineSearch&) = delete;
    OutlineSearch& operator=(const OutlineSearch&) = delete;

    // Good for one call, as the result is moved out. If no direction gives an edge, the result has
    // no loops.
    FoundArea run()
    {
        // None is parallel to an axis, so lines along the axes are met at an angle.
        constexpr ZrGeVector2d ways[] = {
            {0.99927, 0.03816}, {-0.31337, 0.94963}, {-0.71653, -0.69756}, {0.27159, -0.96241}};
        if ((m_found.isOnCurve = isOnCurve()))
            return std::move(m_found);
        for (const ZrGeVector2d way : ways) {
            m_found.openEnds.clear();
            const auto edge = edgeAlong(way, false);
            // With neither an edge nor open ends, another direction may still do better. Open ends
            // are an answer of their own, and the search stops with them.
            const bool mayShowMore = edge && edge->empty() && m_found.openEnds.empty();
            if (!edge || mayShowMore) // the ray ran through a corner, or out of an open door
                continue;
            if (!edge->empty() && m_net.appendArea(*edge, m_found.loops)) {
                // They were met at outlines passed on the way, and don't matter once an area is
                // found.
                m_found.openEnds.clear();
                appendIslands(*edge, m_found.loops);
            }
            break;
        }
        // A search given up may have left a loop halfway, so none is handed out.
        if (m_givesUp())
            m_found.loops.clear();
        return std::move(m_found);
    }

    // Unlike run(), looks at the first outline hit and at nothing behind it, keeps one loop and
    // adds no islands. A ray of length 0 has no direction; toNearest() then chooses one.
    FoundArea runAlong(ZrGeVector2d ray)
    {
        if ((m_found.isOnCurve = isOnCurve()))
            return std::move(m_found);
        const double length = std::sqrt(ray.lengthSqrd());
        const auto edge = edgeAlong(length > 0 ? ray / length : toNearest(), true);
        if (edge && !edge->empty() && m_net.appendArea(*edge, m_found.loops)) {
            m_found.loops.resize(1);
            m_surroundsPoint = m_net.insideOf(*edge).contains(m_point);
        } else {
            // Something was hit, but it gave no area and no open ends. If the ray ran into a
            // corner, edge has no value and this stays false.
            m_found.isBeside = edge && m_found.openEnds.empty() && m_isAnythingThere;
        }
        if (m_givesUp())
            m_found.loops.clear();
        return std::move(m_found);
    }

    // A little more or less may count as the same place.
    bool isDoubtful() const { return m_isDoubtful || !m_surroundsPoint; }
    // Starts as true and changes when an edge turns out not to hold the point, so a search that
    // found nothing isn't thrown away by clearArea().
    bool surroundsPoint() const { return m_surroundsPoint; } // what was found

private:
    using Way = CurveNet::Way;
    static constexpr double leastPiece = 4, nodeSize = 5;     // of what is allowed
    // A curve nearer to a node than half of what is allowed passes it, one beyond 20 times that
    // doesn't. In between, followFrom() marks the search doubtful, and clearArea() tries the next
    // tolerance.
    static constexpr double leastDoubt = 0.5, mostDoubt = 20; // between, chance decides what passes a node

    // nextStop() doesn't hold a curve against itself, so its own number as other can only mean its
    // end.
    struct Stop {
        double place;
        std::uint32_t other = 0; // that the curve meets there; itself at its end
        double placeOnOther = 0;
    };

    const NetCurve& curve(std::uint32_t number) const { return m_net.m_curves[number]; }

    double lengthBetween(std::uint32_t number, double a, double b) const
    {
        return curve(number).lengthBetween(a, b);
    }

    // Seen from the first one. What lies on each other may meet at places that rounding chooses: both curves
    // have to be parted at the same ones, so each pair is looked at in one order only.
    template <class Do> void forEachMeeting(std::uint32_t one, std::uint32_t other, const Do& visit)
    {
        // For 7 and 3, the meetings of 3 with 7 are taken and their places exchanged.
        const bool isSwapped = one > other;
        for (const Meeting& each : isSwapped ? meetings(other, one) : meetings(one, other))
            visit(isSwapped ? Meeting{each.second, each.first} : each);
    }

    const std::vector<Meeting>& meetings(std::uint32_t a, std::uint32_t b)
    {
        // Meetings of two straight curves go to a list that the next such call overwrites, so a
        // visitor mustn't ask for meetings itself. Other pairs are worked out once and kept, with
        // a in the upper 32 bits of the key and b in the lower ones.
        if (curve(a).isStraight && curve(b).isStraight) {
            m_meetingsOfPair.clear();
            findMeetings(curve(a), curve(b), m_allowed, m_meetingsOfPair);
            return m_meetingsOfPair;
        }
        const auto [known, isNew] = m_meetings.try_emplace(static_cast<std::uint64_t>(a) << 32 | b);
        if (isNew)
            findMeetings(curve(a), curve(b), m_allowed, known->second);
        return known->second;
    }

    struct Stretch {
        std::size_t square;
        double exit;
    };
    // Where a curve only touches a border, as a circle does at its quadrant, rounding may name the square
    // behind that, in which nothing more of it lies.
    Stretch stretchFrom(std::uint32_t number, double from, double step, double end)
    {
        // An exit is accepted if the middle of the way to it lies in the square. Otherwise the
        // start moves on by one step, then 2, then 4, until a square holds a real stretch. If none
        // does, the first one is returned; outside the map, its square is none.
        constexpr int mostSteps = 24; // each twice as long
        const auto& way = *curve(number).curve;
        Stretch first{CurveMap::none, end};
        for (int i = 0; i < mostSteps && (end - from) * step > 0; ++i, from += step, step *= 2) {
            const std::size_t square = m_map.squareAt(way.evalPoint(from));
            if (square == CurveMap::none)
                break;
            const Stretch stretch{square, m_map.leaves(curve(number), square, from, step > 0)};
            if (curve(number).isStraight ||
                m_map.isIn(square, way.evalPoint(std::midpoint(from, stretch.exit))))
                return stretch;
            if (i == 0)
                first = stretch;
        }
        return first;
    }

    // The next place where another curve meets it, farther off than the least length; else its end.
    Stop nextStop(std::uint32_t number, double from, bool isForwards, double least)
    {
        // Goes from square to square until one holds a meeting. The end is also what comes back
        // after giving up, so it doesn't prove then that nothing was met.
        const ZrGeInterval range = curve(number).curve->interval();
        const double way = isForwards ? 1 : -1;
        const Stop end{isForwards ? range.upperBound() : range.lowerBound(), number, 0};
        for (double at = from; !m_givesUp();) {
            const ZrGeVector2d speed =
                curve(number).isStraight ? curve(number).along : curve(number).curve->derivative(at, 1);
            const double perUnit = std::sqrt(speed.lengthSqrd());
            // About 4 times the allowed distance, in the curve's own parameter: with a speed of 10
            // and 0.001 allowed, 0.0004. Where the speed is 0, a billionth of the range is taken.
            const double step = perUnit > 0 ? leastPiece * m_allowed / perUnit : 1e-9 * range.length();
            // The square is looked up a step ahead, because at may lie just on a border, where
            // rounding could name the square that was left.
            const double inside = at + way * step;
            // Stops too when the step is lost in rounding, or the loop wouldn't get on.
            if (!((end.place - inside) * way > 0) || inside == at)
                break;
            const auto [square, exit] = stretchFrom(number, inside, way * step, end.place);
            if (square == CurveMap::none)
                break;
            std::optional<Stop> next;
            for (const std::uint32_t other : m_map.curvesIn(square)) {
                if (other == number)
                    continue;
                // Meetings up to two steps behind the exit count as well, so that none on the
                // border gets lost between two squares. That is about 8 times the allowed
                // distance, and the margin of 20 has the curves for it.
                forEachMeeting(number, other, [&](const Meeting& each) {
                    if ((each.first - from) * way > 0 && (each.first - exit) * way <= 2 * step &&
                        (!next || (each.first - next->place) * way < 0) &&
                        lengthBetween(number, from, each.first) > least)
                        next = Stop{each.first, other, each.second};
                });
            }
            if (next)
                return *next;
            if (exit == end.place)
                break;
            at = exit;
        }
        return end;
    }

    // One square is enough, as its margin also lists curves just behind its border.
    bool isOnCurve()
    {
        const std::size_t square = m_map.squareAt(m_point);
        return square != CurveMap::none &&
               std::ranges::any_of(m_map.curvesIn(square), [&](std::uint32_t each) {
                   return curve(each).curve->distanceTo(m_point) <= m_allowed;
               });
    }

    ZrGeVector2d toNearest()
    {
        // One ray every 22.5 degrees. All are equally long, so their places compare like
        // distances. If none hits anything, the direction stays (1, 0).
        constexpr int directions = 16;
        ZrGeVector2d nearest(1, 0);
        double least = HUGE_VAL;
        for (int i = 0; i < directions; ++i) {
            const double angle = 2 * std::numbers::pi * i / directions;
            const ZrGeVector2d way(std::cos(angle), std::sin(angle));
            const std::uint32_t ray = addRay(way);
            const Stop stop = nextStop(ray, 0, true, m_allowed);
            if (stop.other != ray && stop.place < least) {
                least = stop.place;
                nearest = way;
            }
        }
        return nearest;
    }

    // May move the list of curves, so no reference to one may be held across this call.
    std::uint32_t addRay(ZrGeVector2d direction)
    {
        m_net.m_curves.emplace_back(std::make_shared<ZrGeLineSeg2d>(m_point, m_point + direction * m_reach),
                                    0);
        return static_cast<std::uint32_t>(m_net.m_curves.size() - 1);
    }

    // Whatever lies beside the point is passed: the search goes on where the ray leaves it. Empty: nothing
    // surrounds the point.
    std::optional<std::vector<Way>> edgeAlong(ZrGeVector2d direction, bool firstOnly)
    {
        // No value means that the ray came too near a corner. An empty list means that it reached
        // its end, that the search was given up or, with firstOnly, that the first outline was no
        // edge.
        const std::uint32_t ray = addRay(direction);
        for (double from = 0; !m_givesUp();) {
            const Stop stop = nextStop(ray, from, true, m_allowed);
            if (stop.other == ray)
                return std::vector<Way>();
            m_isAnythingThere = true;
            const std::optional<Way> way = wayAt(stop, direction);
            if (!way)
                return std::nullopt;
            std::vector<Way> loop = loopOf(*way);
            // The point is on the left of the way, so an outline round it runs anticlockwise and
            // has a positive area. Left of a circle, a ray to the right hits its near side and
            // goes up there, clockwise, which gives a negative one. Bridges are left out for this
            // test, but stay in the loop returned.
            for (const std::vector<Way>& edge : m_net.withoutBridges(loop))
                if (m_net.area(edge) > 0)
                    return loop;
            noteOpenEnds(loop);
            if (firstOnly)
                return std::vector<Way>();
            // If the ray enters a circle at 3 and leaves it at 7, it goes on from 7 and doesn't
            // take the far side for another outline.
            from = std::max(stop.place, lastCrossing(ray, loop));
        }
        return std::vector<Way>();
    }

    // Of what goes round the point.
    void noteOpenEnds(const std::vector<Way>& loop)
    {
        constexpr std::size_t most = 50;
        FlatBox box = boxOf(m_net.pieceOf(loop.front()));
        for (const Way way : loop)
            box.extend(boxOf(m_net.pieceOf(way)));
        if (!box.meets({m_point, m_point}))
            return;
        // A way is twice its piece, plus 1 if it goes backwards, so ^ 1 gives the opposite one.
        // Where that follows, the outline turns round at a dead end. The last way is held against
        // the first.
        for (std::size_t i = 0; i < loop.size() && m_found.openEnds.size() < most; ++i)
            if (loop[(i + 1) % loop.size()] == (loop[i] ^ 1))
                m_found.openEnds.push_back(m_net.m_nodes[m_net.endOf(loop[i])].place);
    }

    // With the point on its left. None: a corner is too near.
    std::optional<Way> wayAt(const Stop& stop, ZrGeVector2d direction)
    {
        const std::uint32_t number = stop.other;
        // Positive if the curve's own direction has the point on its left, as one going up does
        // for a ray to the right. If negative, the piece is followed backwards.
        const double turn = direction.crossProduct(curve(number).curve->derivative(stop.placeOnOther, 1));
        if (const auto known = pieceAt(number, stop.placeOnOther))
            return 2 * *known + (turn < 0);
        const double from = nextStop(number, stop.placeOnOther, false, 0).place,
                     to = nextStop(number, stop.placeOnOther, true, 0).place,
                     tooNear = 2 * nodeSize * m_allowed;
        // With turn 0 the ray runs along the curve, and the point is on neither side. Within 10
        // times the allowed distance of a node, it is unclear which curve was hit; run() then
        // tries another direction.
        if (turn == 0 || lengthBetween(number, from, stop.placeOnOther) <= tooNear ||
            lengthBetween(number, stop.placeOnOther, to) <= tooNear)
            return std::nullopt;
        return 2 * addPiece(number, from, to) + (turn < 0);
    }

    // Both ends belong to a piece, so where two share a place, the one added first is returned.
    std::optional<std::size_t> pieceAt(std::uint32_t number, double place) const
    {
        const auto pieces = m_piecesOf.find(number);
        if (pieces != m_piecesOf.end())
            for (const std::size_t each : pieces->second)
                if (const CurveNet::Piece& piece = m_net.m_pieces[each];
                    !piece.isGone && place >= piece.from && place <= piece.to)
                    return each;
        return std::nullopt;
    }

    // Needs from below to, as pieceAt() compares in that order. The even way leaves the start, the
    // odd one the end. Both nodes lose their order and get it again in complete() before a loop
    // goes on from them.
    std::size_t addPiece(std::uint32_t number, double from, double to)
    {
        const std::size_t piece = m_net.m_pieces.size();
        const std::size_t start = m_nodes.at(curve(number).curve->evalPoint(from)),
                          end = m_nodes.at(curve(number).curve->evalPoint(to));
        m_net.m_pieces.push_back({number, from, to, {start, end}});
        m_piecesOf[number].push_back(piece);
        m_net.m_nodes[start].leaving.push_back(2 * piece);
        m_net.m_nodes[end].leaving.push_back(2 * piece + 1);
        // m_nodes.at() may have added nodes, which need a state before it can be marked.
        m_states.resize(m_net.m_nodes.size());
        m_states[start].isSorted = m_states[end].isSorted = false;
        return piece;
    }

    // All that leaves a node is known when all curves are followed that pass it.
    void complete(std::size_t node)
    {
        m_states.resize(m_net.m_nodes.size());
        if (!m_states[node].isComplete) {
            m_states[node].isComplete = true;
            const ZrGePoint2d place = m_net.m_nodes[node].place;
            const std::size_t square = m_map.squareAt(place);
            if (square != CurveMap::none) {
                // A copy: followFrom() looks up squares, which may part some and move this list in
                // memory.
                const std::vector<std::uint32_t> curves = m_map.curvesIn(square);
                for (const std::uint32_t each : curves)
                    followFrom(node, each);
            }
        }
        // Curves are followed once for each node. Pieces added later from elsewhere leave it
        // unsorted, and then just the rest below is repeated.
        if (m_states[node].isSorted)
            return;
        m_states[node].isSorted = true;
        // Taken after following the curves, since new nodes may have moved the others.
        CurveNet::Node& whole = m_net.m_nodes[node];
        m_net.dropDoubles(whole);
        std::erase_if(whole.leaving, [&](Way way) { return m_net.pieceOf(way).isGone; });
        m_net.sortWays(whole);
    }

    void followFrom(std::size_t node, std::uint32_t number)
    {
        const ZrGePoint2d place = m_net.m_nodes[node].place;
        double nearest = 0;
        const double allowed = 1.5 * nodeSize * m_allowed;
        const double distance = curve(number).curve->closestPointTo(place, nearest).distanceTo(place);
        m_isDoubtful =
            m_isDoubtful || (distance > leastDoubt * m_allowed && distance < mostDoubt * m_allowed);
        if (distance > allowed)
            return;
        // Noted even if no piece comes of it, as appendIslands() has to know what touches the
        // edge.
        m_states[node].passing.push_back(number);
        const ZrGeInterval range = curve(number).curve->interval();
        const double least = leastPiece * m_allowed;
        // A closed curve has to be followed from both ends of its range, and the closest point
        // names just one. An end less than 30 times the allowed distance along the curve from it
        // is the same passage.
        std::vector<double> passages{nearest}; // a curve may end where it begins
        for (const double end : {range.lowerBound(), range.upperBound()})
            if (curve(number).curve->evalPoint(end).distanceTo(place) <= allowed &&
                lengthBetween(number, end, nearest) > 4 * allowed)
                passages.push_back(end);
        for (const double from : passages)
            for (const bool isForwards : {true, false}) {
                if (isFollowed(node, number, from, isForwards))
                    continue;
                const double to = nextStop(number, from, isForwards, least).place;
                if (lengthBetween(number, from, to) > least)
                    addPiece(number, std::min(from, to), std::max(from, to));
            }
    }

    bool isFollowed(std::size_t node, std::uint32_t number, double from, bool isForwards) const
    {
        // Even ways start at piece.from and odd ones at piece.to. Without this test, a node would
        // add once more the piece that led to it.
        return std::ranges::any_of(m_net.m_nodes[node].leaving, [&](Way way) {
            const CurveNet::Piece& piece = m_net.pieceOf(way);
            return piece.curve == number && (way % 2 == 0) == isForwards &&
                   lengthBetween(number, isForwards ? piece.from : piece.to, from) <=
                       4 * nodeSize * m_allowed;
        });
    }

    std::vector<Way> loopOf(Way first)
    {
        std::vector<Way> loop;
        Way way = first;
        // Each piece can be gone along twice, once each way, so a longer loop has missed its
        // start. complete() comes before next(), which chooses among the ways known at the node.
        do {
            loop.push_back(way);
            complete(m_net.endOf(way));
            way = m_net.next(way);
        } while (way != first && loop.size() <= 2 * m_net.m_pieces.size() && !m_givesUp());
        m_isDoubtful = m_isDoubtful || way != first;
        return loop;
    }

    double lastCrossing(std::uint32_t ray, const std::vector<Way>& loop)
    {
        double last = 0;
        for (const Way way : loop) {
            const CurveNet::Piece& piece = m_net.pieceOf(way);
            forEachMeeting(ray, static_cast<std::uint32_t>(piece.curve), [&](const Meeting& each) {
                if (each.second >= piece.from && each.second <= piece.to)
                    last = std::max(last, each.first);
            });
        }
        return last;
    }

    // Whatever lies inside and doesn't touch the edge.
    void appendIslands(const std::vector<Way>& edge, std::vector<CurveNet::Loop>& loops)
    {
        // A curve that passes a node of the edge is no island, even if no piece of it belongs to
        // the edge.
        std::unordered_set<std::uint32_t> touching;
        FlatBox box{m_point, m_point};
        for (const Way way : edge) {
            const std::size_t node = m_net.endOf(way);
            touching.insert(m_states[node].passing.begin(), m_states[node].passing.end());
            touching.insert(static_cast<std::uint32_t>(m_net.pieceOf(way).curve));
            box.extend(boxOf(m_net.pieceOf(way)));
        }
        const InsideTest inside = m_net.insideOf(edge);
        m_surroundsPoint = inside.contains(m_point);
        if (!m_surroundsPoint) // it is the wrong one
            return;
        // Islands are moved out of the list that goes back to opened, so clearArea() must open the
        // objects again before another search.
        m_opened.areSpent = true;
        std::vector<NetCurve> islands;
        for (const std::uint32_t each : m_map.curvesIn(box)) {
            NetCurve& curve = m_net.m_curves[each];
            if (!(curve.min.x > box.min.x && curve.max.x < box.max.x && curve.min.y > box.min.y &&
                  curve.max.y < box.max.y) ||
                touching.contains(each))
                continue;
            const ZrGeInterval range = curve.curve->interval();
            // One point is enough: a curve that doesn't meet the edge lies wholly on one side of
            // it.
            if (inside.contains(curve.curve->evalPoint((range.lowerBound() + range.upperBound()) / 2)))
                islands.push_back(std::move(curve)); // the search is over, as a rule
        }
        for (CurveNet::Loop& rim : CurveNet(std::move(islands), 0, m_givesUp).rims(m_givesUp))
            loops.push_back(std::move(rim));
    }

    FlatBox boxOf(const CurveNet::Piece& piece) const
    {
        const NetCurve& whole = m_net.m_curves[piece.curve];
        // Nodes may lie a little off the curve's ends, so the box starts with them. A bent piece
        // can reach beyond both and adds its own box.
        FlatBox box = FlatBox::around(m_net.m_nodes[piece.ends[0]].place, m_net.m_nodes[piece.ends[1]].place);
        if (!whole.isStraight) {
            const ZrGeBoundBlock3d all = whole.curve->inSpace().orthoBoundBlock({piece.from, piece.to});
            box.extend({{all.minPoint().x, all.minPoint().y}, {all.maxPoint().x, all.maxPoint().y}});
        }
        return box;
    }

    struct NodeState {
        std::vector<std::uint32_t> passing; // curves
        bool isComplete = false, isSorted = false;
    };

    const ZrGePoint2d m_point;
    const double m_allowed, m_reach;
    const GivesUp& m_givesUp;
    OpenedObjects& m_opened;
    // Has to stay before m_nodes and m_map, which are made from its nodes and curves.
    CurveNet m_net; // as far as it is known
    CurveNet::Nodes m_nodes;
    CurveMap m_map;
    std::vector<NodeState> m_states;
    std::unordered_map<std::uint32_t, std::vector<std::size_t>> m_piecesOf;
    std::unordered_map<std::uint64_t, std::vector<Meeting>> m_meetings; // of curves that aren't straight
    std::vector<Meeting> m_meetingsOfPair;
    FoundArea m_found;
    bool m_isAnythingThere = false, m_isDoubtful = false, m_surroundsPoint = true;
};

namespace
{
bool isWithinNumbers(ZrGePoint2d point, double size, double reach)
{
    constexpr double most = 1e15; // so far off, numbers have no digits left for what is seen
    // At 1e15 sizes from the origin, allowedAt() would take 1000 sizes for one place.
    return std::max(std::fabs(point.x), std::fabs(point.y)) < most * size && reach < 1e100;
}

bool isClosed(const CurveNet::Loop& loop, double allowed)
{
    const auto& curves = loop.curves;
    for (std::size_t i = 0; i < curves.size(); ++i)
        if (curves[i]->endPoint().distanceTo(curves[(i + 1) % curves.size()]->startPoint()) > allowed)
            return false;
    return true;
}

// Along a wall that stands there it may have gone both ways, once by its foot and once by its upper edge.
bool runsBack(const CurveNet::Loop& loop, double allowed)
{
    // With more curves than this the answer is no, without a look at them.
    constexpr std::size_t most = 200; // each is compared with each
    const auto& curves = loop.curves;
    if (curves.size() > most)
        return false;
    // The middle is tested because neighbours share their ends anyway.
    return std::ranges::any_of(curves, [&](const auto& one) {
        const ZrGeInterval range = one->interval();
        const ZrGePoint2d middle = one->evalPoint(std::midpoint(range.lowerBound(), range.upperBound()));
        return std::ranges::any_of(curves, [&](const auto& other) {
            double place = 0;
            return other != one && other->closestPointTo(middle, place).distanceTo(middle) <= allowed;
        });
    });
}

// Where curves lie on each other but for the last digits, a way round may miss a part of the edge, or lead
// into the next area. It is right when a little more or less counts as the same place.
template <class Search>
std::optional<FoundArea> clearArea(ZrGePoint2d point, double size, double reach, const PlaceOfCurves& place,
                                   const GivesUp& givesUp, const Search& search)
{
    // An empty area and not a missing value, so areaAround() doesn't turn to the whole net.
    if (!isWithinNumbers(point, size, reach))
        return std::optional(FoundArea());
    const double allowed = allowedAt(point, size), visible = 1e4 * allowed;
    OpenedObjects opened(place);
    std::optional<FoundArea> best;
    for (const double factor : toleranceSteps) {
        // The last round's search is destroyed by now and has given the curves back. If islands
        // were taken from them, the list can't be used again.
        if (opened.areSpent)
            opened = OpenedObjects(place);
        OutlineSearch outline(point, factor * allowed, reach, place, opened, givesUp);
        FoundArea found = search(outline);
        if (!outline.surroundsPoint() ||
            !std::ranges::all_of(found.loops, [=](const auto& each) { return isClosed(each, visible); }))
            continue;
        // Finding nothing doesn't overrule loops found before, even without a doubt.
        const bool isWorse = best && found.loops.empty() && !best->loops.empty();
        if ((!outline.isDoubtful() && !isWorse) || givesUp())
            return std::optional(std::move(found));
        // The first result is kept and gives way once, to the first one with loops.
        if (!best || (best->loops.empty() && !found.loops.empty()))
            best = std::move(found);
    }
    // Without a value if each round led round the wrong area or left a visible gap.
    return best;
}

// Where a curve runs into another one at no angle, only all of them together tell which way is an edge.
FoundArea areaOfWholeNet(ZrGePoint2d point, double reach, const PlaceOfCurves& place, const GivesUp& givesUp)
{
    // With more curves than this the result is empty, and areaAround() keeps the area it has, if
    // any.
    constexpr std::size_t most = 5000;
    const ZrGeVector2d corner(reach, reach);
    std::vector<NetCurve> curves;
    for (const PlaceOfCurves::Object object : objectsIn(place, {point - corner, point + corner})) {
        place.appendCurves(object, curves);
        if (curves.size() > most || givesUp())
            return {};
    }
    FoundArea found;
    if (auto loops = CurveNet(std::move(curves), 0, givesUp).around(point))
        found.loops = std::move(*loops);
    else
        found.isOnCurve = true;
    return found;
}
} // namespace

FoundArea areaAround(ZrGePoint2d point, double size, double reach, const PlaceOfCurves& place,
                     const GivesUp& givesUp)
{
    auto found =
        clearArea(point, size, reach, place, givesUp, [](OutlineSearch& search) { return search.run(); });
    if (!found)
        return areaOfWholeNet(point, reach, place, givesUp);
    const double allowed = 16 * allowedAt(point, size);
    // The whole net replaces the area only if it gives loops; otherwise the one found stays.
    if (std::ranges::any_of(found->loops, [=](const auto& each) { return runsBack(each, allowed); }))
        if (FoundArea whole = areaOfWholeNet(point, reach, place, givesUp); !whole.loops.empty())
            return whole;
    return *std::move(found);
}

FoundArea areaAlong(ZrGeVector2d ray, ZrGePoint2d point, double size, double reach,
                    const PlaceOfCurves& place, const GivesUp& givesUp)
{
    // Doesn't turn to the whole net: if no tolerance gives a result, the area is empty.
    return clearArea(point, size, reach, place, givesUp,
                     [=](OutlineSearch& search) { return search.runAlong(ray); })
        .value_or(FoundArea());
}

} // namespace zr
