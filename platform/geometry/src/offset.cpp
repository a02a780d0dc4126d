/*
 * Makes the parallels of a curve in a plane at a signed distance, positive to the left of its way
 * when the normal points at the viewer, and takes away what comes too near to the source. The
 * source is split into pieces, tidied and shifted piece by piece, with arcs put in at outer
 * corners. The raw parallels are then cut where they meet each other, the parallels of the other
 * side and, for an open source, the source itself and circles about its ends. Each stretch between
 * cuts is judged by its middle; the good ones are trimmed, chained and returned as single or
 * composite curves. The thresholds come from the distance and from the size and coordinates of the
 * source, so they must be settled before stretches are judged.
 */
#include "geometry/offset.h"

#include "geometry/composite.h"
#include "geometry/intersect.h"
#include "geometry/src/curve_sides.h"
#include "geometry/src/sharp_corners.h"
#include "geometry/src/windings.h"
#include "geometry/util.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>
#include <span>

namespace
{

using Curve = std::unique_ptr<ZrGeCurve3d>;

using Part = zr::OffsetPart;

// Serves one call: the constructor measures the source, isTooFar is to be asked next, and run does
// the work. run also narrows m_blur on its way, and reach() and slack() follow from it, so its
// steps can't be reordered freely.
class Offsetter
{
public:
    Offsetter(const ZrGeCurve3d& curve, double distance, const ZrGeVector3d& normal,
              ZrGe::OffsetCrvExtType corners, const ZrGeTol& tol)
        : m_source(curve), m_distance(distance), m_normal(normal.normal(ZrGeTol())), m_corners(corners),
          m_tol(tol)
    {
        // A ray or an endless line has no box and no ends. It keeps the defaults: an infinite
        // m_size, so that isTooFar is false, m_isClosed false and no blur.
        if (!curve.interval().isBounded())
            return;
        const ZrGeBoundBlock3d box = curve.orthoBoundBlock();
        m_size = box.minPoint().distanceTo(box.maxPoint());
        for (int i = 0; i < 3; ++i)
            m_farthest = std::max({m_farthest, std::fabs(box.minPoint()[i]), std::fabs(box.maxPoint()[i])});
        m_isClosed = curve.startPoint().distanceTo(curve.endPoint()) <= tol.computed(m_farthest);
        // A first estimate, as withoutSlivers needs reach() before the pieces are known. The
        // direction of a piece of length L is off by about lostDigits() / L, its parallel by that
        // times the distance; the root is the L where this error equals L itself. Coordinates up
        // to 1e6 and a distance of 100 give sqrt(2.2e-10 * 100), about 1.5e-4.
        m_blur = std::sqrt(lostDigits() * std::fabs(m_distance));
    }

    // From so far off the source is a dot: no digits are left for its form.
    bool isTooFar() const { return std::fabs(m_distance) > 1e12 * m_size; }

    // Whatever is nearer to the source than the distance, or within a sharp corner, is taken away.
    std::vector<Curve> run()
    {
        auto pieces = withoutSlivers(zr::sidesOf(m_source));
        const std::size_t count = pieces.size();
        zr::dropSpikes(pieces, m_distance > 0 ? zr::SpikesOn::Right : zr::SpikesOn::Left, m_isClosed,
                       m_normal);
        // With a spike gone, pieces become neighbours that weren't before, so slivers and small
        // gaps between them have to be looked for again.
        if (pieces.size() < count)
            pieces = withoutSlivers(std::move(pieces));
        dropStepsBesideArcs(pieces);
        // Now the shortest piece is known and the estimate can shrink: in the example of the
        // constructor a shortest piece of 1 gives 2.2e-8 instead of 1.5e-4. This has to come
        // before side() and everything after it, which use slack() and reach().
        m_blur = std::min(m_blur, lostDigits() * std::fabs(m_distance) / shortestOf(pieces));
        auto raw = side(pieces, m_distance);
        // The parallels of the other side never get into the result. They only serve as places to
        // cut at.
        const auto other = side(pieces, -m_distance);
        // Less by the slack, as a good parallel lies at just the distance and rounding may put it
        // a hair nearer.
        const zr::Surroundings source(pieces, std::fabs(m_distance) - slack());
        std::vector<zr::SharpCorner> sharp;
        if (m_corners == ZrGe::kExtend)
            sharp = zr::sharpen(raw, source, reach(), m_tol);
        auto kept = stretches(raw, other, pieces, source, {std::move(sharp), m_normal, slack()});
        // Has to wait for the stretches: only then is it known which arcs were cut, and those stay
        // arcs.
        if (m_corners == ZrGe::kChamfer)
            cutCorners(kept);
        if (m_isClosed)
            zr::dropLooseBits(kept, longestCrumb(), 10 * reach());
        for (std::size_t i = 1; i < kept.size(); ++i)
            bringTogether(kept[i - 1].curve, kept[i].curve);
        if (m_isClosed && kept.size() > 1)
            bringTogether(kept.back().curve, kept.front().curve);
        return chain(std::move(kept));
    }

private:
    // Far from the origin, ends have few digits left to tell the direction of a short piece by.
    double lostDigits() const { return 0x1p-52 * m_farthest; }

    static double shortestOf(const std::vector<Curve>& pieces)
    {
        // Stays infinite when no piece is bounded, and the blur in run then becomes zero.
        double shortest = INFINITY;
        for (const Curve& each : pieces)
            if (each->interval().isBounded())
                shortest = std::min(shortest, each->length());
        return shortest;
    }

    // What lies no farther apart counts as joined.
    double reach() const { return std::max(1e-6 * (1 + std::fabs(m_distance)), 4 * m_blur); }

    // The second bound keeps a tiny source from being eaten: at a distance of 10 and without blur,
    // half the reach is 5.5e-6, but a source of size 2 loses only what is up to 2e-6 long.
    double longestSliver() const { return std::min(reach() / 2, 1e-6 * m_size); }

    // Corners of customers' files often lie there twice, a hair apart. The way of such a piece says nothing,
    // and its parallel would cut the others.
    std::vector<Curve> withoutSlivers(std::vector<Curve> all) const
    {
        const double longest = longestSliver();
        const auto isSliver = [&](const Curve& each, const ZrGePoint3d& before) {
            // Being short isn't enough: the end must also lie near the end of the piece before, or
            // else leaving this one out would open a wider gap.
            return each->interval().isBounded() && each->length() <= longest &&
                   before.distanceTo(each->endPoint()) <= longest;
        };
        std::vector<Curve> pieces;
        for (Curve& each : all) {
            if (!pieces.empty() && isSliver(each, pieces.back()->endPoint()))
                continue;
            // A sliver at the very beginning has no piece before it to be measured against, so it
            // is measured against its own start and removed once the next piece is there. If it is
            // the only piece, it stays.
            if (pieces.size() == 1 && isSliver(pieces.front(), pieces.front()->startPoint()))
                pieces.clear();
            // Closes the gap that a sliver left out just before may have made.
            if (!pieces.empty())
                weld(pieces.back(), each);
            pieces.push_back(std::move(each));
        }
        if (m_isClosed && pieces.size() > 1 &&
            pieces.back()->endPoint().distanceTo(pieces.front()->startPoint()) <= longest)
            weld(pieces.back(), pieces.front());
        return pieces;
    }

    // A line goes on to where the other one begins or ends.
    static void weld(Curve& before, Curve& after)
    {
        const ZrGePoint3d end = before->endPoint(), start = after->startPoint();
        if (end.isEqualTo(start))
            return;
        // Only lines are moved, the later one by preference. Between two curves that are no
        // segments the gap stays, and reach() has to bridge it later.
        if (dynamic_cast<const ZrGeLineSeg3d*>(after.get()))
            after = std::make_unique<ZrGeLineSeg3d>(end, after->endPoint());
        else if (dynamic_cast<const ZrGeLineSeg3d*>(before.get()))
            before = std::make_unique<ZrGeLineSeg3d>(before->startPoint(), start);
    }

    // Where an arc ends smoothly, coordinates that were rounded leave a tiny step across the way to the next
    // piece, or to nothing. The parallel of that step would part those of both long before they end.
    void dropStepsBesideArcs(std::vector<Curve>& pieces) const
    {
        constexpr double tiny = 5e-3, smooth = 0.01; // radians
        const auto isArc = [](const Curve& each) { return dynamic_cast<const ZrGeCircArc3d*>(each.get()); };
        const auto isTinyBeside = [&](const Curve& each, const Curve& other) {
            return each->length() <= tiny * std::min(std::fabs(m_distance), other->length());
        };
        const auto isStep = [&](const Curve& before, const Curve& each, const Curve& after) {
            // Tiny is measured against the distance as well as both neighbours: at a distance of
            // 10 beside pieces of length 2, a step is at most 0.01 long. The neighbours themselves
            // must run on within 0.01 radians, so a real small corner isn't lost.
            return (isArc(before) || isArc(after)) && isTinyBeside(each, before) &&
                   isTinyBeside(each, after) &&
                   std::fabs(zr::turnBetween(*before, *after, m_normal)) <= smooth;
        };
        const auto isLooseStep = [&](const Curve& each, const Curve& arc) {
            // An open curve ends here, so there is only one neighbour to compare with and no turn
            // to check.
            return !m_isClosed && isArc(arc) && isTinyBeside(each, arc);
        };
        if (pieces.size() > 1 && isLooseStep(pieces.front(), pieces[1]))
            pieces.erase(pieces.begin());
        if (pieces.size() > 1 && isLooseStep(pieces.back(), pieces[pieces.size() - 2]))
            pieces.pop_back();
        // A closed curve wraps round, so all its pieces are tried; an open one leaves out its
        // first and last, which were dealt with above. With more than two pieces, before and after
        // are never the same one.
        for (std::size_t i = m_isClosed ? 0 : 1;
             pieces.size() > 2 && i + (m_isClosed ? 0 : 1) < pieces.size();) {
            Curve& before = pieces[(i + pieces.size() - 1) % pieces.size()];
            Curve& after = pieces[(i + 1) % pieces.size()];
            if (!isStep(before, pieces[i], after)) {
                ++i;
                continue;
            }
            weldSmoothly(before, after);
            // The index stays, as the next piece has moved into this place and must be tried too.
            pieces.erase(pieces.begin() + static_cast<std::ptrdiff_t>(i));
        }
    }

    static void weldSmoothly(Curve& before, Curve& after)
    {
        const auto* const arc = dynamic_cast<const ZrGeCircArc3d*>(after.get());
        // An arc can't just be given another start. It is drawn anew from the end of the one
        // before through its own old middle to its old end, which changes its radius and centre
        // only slightly.
        if (arc && dynamic_cast<const ZrGeCircArc3d*>(before.get()))
            after = std::make_unique<ZrGeCircArc3d>(
                before->endPoint(), arc->evalPoint((arc->startAng() + arc->endAng()) / 2), arc->endPoint());
        else
            weld(before, after);
    }

    std::vector<Part> side(const std::vector<Curve>& pieces, double distance) const
    {
        // Corners are the joints between pieces: as many as pieces when closed, one less when
        // open. Joint i lies between piece i and the next one, and the last joint of a closed
        // curve leads back to piece 0.
        const std::size_t count = pieces.size(), corners = m_isClosed ? count : count - 1;
        std::vector<Curve> parallels;
        // An arc that bends more tightly than the distance has no parallel. Its place stays empty,
        // so that the indices still agree with those of the pieces.
        for (const Curve& piece : pieces)
            parallels.push_back(parallelCurve(*piece, distance, m_normal, m_tol));
        std::vector<bool> meet(count);
        for (std::size_t i = 0; i < corners; ++i)
            meet[i] = joinNearlyStraight(*pieces[i], parallels[i].get(), parallels[(i + 1) % count].get());
        for (std::size_t i = 0; i < corners; ++i)
            if (!meet[i] && parallels[i] && parallels[(i + 1) % count])
                trimNearlySmooth(zr::turnBetween(*pieces[i], *pieces[(i + 1) % count], m_normal),
                                 *parallels[i], *parallels[(i + 1) % count], distance);
        std::vector<Part> parts;
        for (std::size_t i = 0; i < count; ++i) {
            if (parallels[i])
                parts.push_back({std::move(parallels[i]), false});
            // The corner is worked out from the source pieces and not the parallels, so it is
            // added even where a neighbour has no parallel. The parts end up in the order of the
            // source.
            if (i < corners && !meet[i])
                addCorner(parts, *pieces[i], *pieces[(i + 1) % count], distance);
        }
        return parts;
    }

    // Beyond the crossing of parallels that are bent less they are hardly nearer to the source: nobody could
    // tell that from rounding.
    double leastBend() const
    {
        constexpr double most = 0.2; // radians
        // Grows with the root, as two parallels crossing at a small bend differ in nearness by
        // about the distance times the square of the bend. With a slack of 1.1e-6 at a distance of
        // 10 it is about 0.001.
        return std::min(3 * std::sqrt(slack() / std::fabs(m_distance)), most);
    }

    // So bent ones end where they cross.
    void trimNearlySmooth(double turn, ZrGeCurve3d& before, ZrGeCurve3d& after, double distance) const
    {
        // On the inner side the turn and the distance have the same sign: a left turn brings the
        // left parallels across each other. On the outer side there is no overhang to cut off.
        const bool isInside = (turn > 0) == (distance > 0);
        if (!isInside || std::fabs(turn) < 1e-9 || std::fabs(turn) > leastBend())
            return;
        // So far each of two straight parallels runs beyond the crossing: at a distance of 10 and
        // a turn of 0.0008 that is 10 * tan(0.0004) = 0.004. Both must be at least four times as
        // long, or the trimming would take too much of them.
        const double beyond = std::fabs(distance) * std::tan(std::fabs(turn) / 2);
        if (&before == &after || std::min(before.length(), after.length()) < 4 * beyond)
            return;
        const ZrGeInterval first = before.interval(), second = after.interval();
        before.setInterval({first.lowerBound(), before.paramAtLength(first.upperBound(), beyond, false)});
        after.setInterval({after.paramAtLength(second.lowerBound(), beyond), second.upperBound()});
    }

    // Where two lines are bent so little that their crossing can hardly be told, they meet half-way.
    bool joinNearlyStraight(const ZrGeCurve3d& source, ZrGeCurve3d* before, ZrGeCurve3d* after) const
    {
        constexpr double usual = 0.01; // radians
        const double littleBent = std::max(leastBend(), usual);
        auto* const first = dynamic_cast<ZrGeLineSeg3d*>(before);
        auto* const second = dynamic_cast<ZrGeLineSeg3d*>(after);
        // A missing parallel gives null here as well. Both are the same object when a closed curve
        // has a single piece.
        if (!first || !second || first == second)
            return false;
        const ZrGeVector3d in = first->direction(), out = second->direction();
        if (in.dotProduct(out) <= 0 || in.crossProduct(out).length() > littleBent)
            return false;
        const ZrGePoint3d corner = source.endPoint();
        const ZrGeVector3d aside = (first->endPoint() - corner) + (second->startPoint() - corner);
        // Aside is the sum of both shifts from the corner, and dividing by 1 plus the cosine gives
        // the point at the full distance from both lines. At a distance of 10 and a bend of 0.01
        // it lies 10 / cos(0.005), about 10.0001, from the corner.
        const ZrGePoint3d meeting = corner + aside / (1 + in.dotProduct(out));
        // A line too short for the new meeting point would be turned round, so such a pair is left
        // as it is.
        if ((meeting - first->startPoint()).dotProduct(in) <= 0 ||
            (second->endPoint() - meeting).dotProduct(out) <= 0)
            return false;
        *first = ZrGeLineSeg3d(first->startPoint(), meeting);
        *second = ZrGeLineSeg3d(meeting, second->endPoint());
        return true;
    }

    // On the outer side of a corner an arc about it fills the gap; on the inner side the neighbours cross.
    void addCorner(std::vector<Part>& parts, const ZrGeCurve3d& before, const ZrGeCurve3d& after,
                   double distance) const
    {
        double turn = zr::turnBetween(before, after, m_normal);
        // At half a turn the sign of the angle is only rounding. The sign opposite to the distance
        // makes this the outer side, for either side in its own call, and so a cap goes round the
        // tip.
        if (zr::goBackOnThemselves(before, after))
            turn = std::copysign(turn, -distance);
        if (std::fabs(turn) < 1e-9 || (turn > 0) == (distance > 0))
            return;
        const auto in = before.derivative(before.interval().upperBound(), 1).normal(ZrGeTol());
        const auto corner = before.endPoint();
        // Points from the corner to the end of the parallel before it. Turning it about the axis
        // by the size of the turn leads to the start of the next parallel.
        const auto from = m_normal.crossProduct(in) * (distance > 0 ? 1 : -1);
        const auto axis = turn > 0 ? m_normal : -m_normal;
        parts.push_back(
            {Curve(new ZrGeCircArc3d(corner, axis, from, std::fabs(distance), 0, std::fabs(turn))), true});
    }

    static void cutCorners(std::vector<Part>& parts)
    {
        for (Part& part : parts)
            if (part.isCorner && !part.isCut)
                part.curve =
                    std::make_unique<ZrGeLineSeg3d>(part.curve->startPoint(), part.curve->endPoint());
    }

    // Between two cuts. Beside is what lies at its distance from one winding of an open curve, but nearer to
    // the back of another one.
    struct Stretch {
        enum Place { Good, Beside, Bad };
        std::size_t part;
        double from, to;
        Place place;
    };

    // Cut wherever validity can change; a stretch is good when its middle is.
    std::vector<Part> stretches(const std::vector<Part>& raw, const std::vector<Part>& other,
                                const std::vector<Curve>& pieces, const zr::Surroundings& source,
                                const zr::SharpCorners& sharp) const
    {
        // The raw parts must come first: the index of a cutter is also that of its box in the
        // tree, and cutsOf and isRepeated take those below raw.size() for parts.
        std::vector<const ZrGeCurve3d*> cutters;
        for (const auto* parts : {&raw, &other})
            for (const auto& part : *parts)
                cutters.push_back(part.curve.get());
        std::vector<ZrGeCircArc3d> ends;
        std::optional<zr::Windings> windings;
        if (!m_isClosed) {
            // Beyond the ends of an open curve the distance is measured to the end point, so being
            // too near can begin or stop on these circles, where no parallel runs.
            ends = {{m_source.startPoint(), m_normal, std::fabs(m_distance)},
                    {m_source.endPoint(), m_normal, std::fabs(m_distance)}};
            windings.emplace(pieces, m_distance - std::copysign(slack(), m_distance), m_normal);
            for (const Curve& piece : pieces)
                cutters.push_back(piece.get());
        }
        // Pointers into ends are taken only now that it is complete and won't move its circles
        // again.
        for (const auto& end : ends)
            cutters.push_back(&end);
        std::vector<zr::FlatBox> boxes;
        for (const auto* cutter : cutters)
            boxes.push_back(zr::flatBoxOf(*cutter, 1e-9));
        const zr::BoxTree tree(std::move(boxes));

        std::vector<Stretch> all;
        for (std::size_t i = 0; i < raw.size(); ++i) {
            // Breaking off gives nothing at all rather than part of an outline.
            if (ZrGeUtil::gBreakFunc && ZrGeUtil::gBreakFunc())
                return {};
            const auto placeOf = [&](double middle) {
                const ZrGePoint3d point = raw[i].curve->evalPoint(middle);
                // The order counts: what lies in a sharp corner or repeats an earlier part is bad
                // even if it is far enough from the source.
                if (sharp.contain(point) || isRepeated(raw, i, middle, tree))
                    return Stretch::Bad;
                if (!source.comeNearer(point))
                    return Stretch::Good;
                // Too near, but it may still count as lying between windings, if nothing of the
                // source lies between the point and its own foot. Closed curves have no windings
                // and never get here beyond bad.
                const bool isBetween = windings && windings->turnTheirBacksOn(point) &&
                                       !source.lieAcross({footOf(*raw[i].curve, middle), point}, m_tol);
                return isBetween ? Stretch::Beside : Stretch::Bad;
            };
            addStretches(all, i, cutsOf(raw, i, cutters, tree), placeOf);
        }
        if (windings)
            keepBetweenWindings(all, raw, *windings);
        return kept(raw, all);
    }

    // On the source, or where its side goes on.
    ZrGePoint3d footOf(const ZrGeCurve3d& parallel, double place) const
    {
        const ZrGeVector3d left = m_normal.crossProduct(parallel.derivative(place, 1).normal(ZrGeTol()));
        return parallel.evalPoint(place) - left * m_distance;
    }

    std::vector<double> cutsOf(const std::vector<Part>& raw, std::size_t i,
                               const std::vector<const ZrGeCurve3d*>& cutters, const zr::BoxTree& tree) const
    {
        const ZrGeCurve3d& curve = *raw[i].curve;
        std::vector<double> cuts{curve.interval().lowerBound(), curve.interval().upperBound()};
        tree.visit(tree.box(i), [&](std::size_t j) {
            if (j == i)
                return;
            const ZrGeCurveCurveInt3d meeting(curve, *cutters[j], m_tol);
            for (int k = 0; k < meeting.numIntPoints(); ++k) {
                double own = 0, their = 0;
                meeting.getIntParams(k, own, their);
                cuts.push_back(own);
            }
            // Parts in the same line have no single crossing to be cut at, so the ends of the one
            // are cuts in the other. Without them, a stretch could be repeated only in part and
            // its middle would speak wrongly for the whole.
            if (j < raw.size() && mayRepeat(raw[i], raw[j]))
                for (const ZrGePoint3d& end : {raw[j].curve->startPoint(), raw[j].curve->endPoint()})
                    if (double place = 0; curve.closestPointTo(end, place).distanceTo(end) <= slack())
                        cuts.push_back(place);
        });
        // The other kinds of parts, lines and arcs of one turn at most, don't cross themselves.
        if (dynamic_cast<const ZrGeOffsetCurve3d*>(&curve))
            for (const auto& [first, second] : selfCrossings(curve)) {
                cuts.push_back(first);
                cuts.push_back(second);
            }
        std::sort(cuts.begin(), cuts.end());
        return cuts;
    }

    template <class PlaceOf>
    static void addStretches(std::vector<Stretch>& all, std::size_t part, const std::vector<double>& cuts,
                             const PlaceOf& placeOf)
    {
        const double shortest = 1e-9 * (cuts.back() - cuts.front());
        double from = cuts.front();
        for (std::size_t k = 1; k < cuts.size(); ++k) {
            // Several cutters often meet in one point. Cuts at 0, 4, 4 + 1e-10 and 10 give 0 to 4
            // and 4 to 10, as from stays at 4 when the tiny one in between is passed over.
            if (cuts[k] - cuts[k - 1] <= shortest)
                continue;
            all.push_back({part, from, cuts[k], placeOf((cuts[k - 1] + cuts[k]) / 2)});
            from = cuts[k];
        }
    }

    enum class End { First, Last };

    // Where the parallel runs into the curve, it ends as soon as what it meets there comes nearer than the
    // distance. False: it doesn't run into it.
    bool endBeforeCurve(std::span<Stretch> run, End end, const std::vector<Part>& raw,
                        const zr::Windings& windings) const
    {
        const bool isLast = end == End::Last;
        const auto pointAt = [&](const Stretch& each, double place) {
            return raw[each.part].curve->evalPoint(place);
        };
        // What the source has within ten times the reach of this end of the run; if there is
        // nothing, the end is left as it is.
        const auto met = windings.thoseAt(isLast ? pointAt(run.back(), run.back().to)
                                                 : pointAt(run.front(), run.front().from),
                                          10 * reach());
        // Goes inwards from the end. Stretches that stay too near over their whole length become
        // bad, and the first one with a place far enough is shortened to it.
        for (std::size_t i = 0; i < run.size() && !met.empty(); ++i) {
            Stretch& each = run[isLast ? run.size() - 1 - i : i];
            double& place = isLast ? each.to : each.from;
            const auto isFar = [&](double at) {
                return std::ranges::all_of(met, [&](const ZrGeCurve3d* piece) {
                    return piece->distanceTo(pointAt(each, at)) > std::fabs(m_distance) + slack();
                });
            };
            if (const auto far = firstPlace(place, isLast ? each.from : each.to, isFar)) {
                place = *far;
                break;
            }
            each.place = Stretch::Bad;
        }
        return !met.empty();
    }

    template <class IsWanted>
    static std::optional<double> firstPlace(double from, double to, const IsWanted& isWanted)
    {
        constexpr int steps = 50, halvings = 40;
        // Steps first, since the condition may change more than once, then halves the step where
        // it first holds. From 0 to 10 a step is 0.2, and forty halvings narrow that to about
        // 2e-13. From may be larger than to: then the search runs backwards.
        for (int i = 1; i <= steps; ++i) {
            double before = std::lerp(from, to, (i - 1.0) / steps),
                   there = std::lerp(from, to, 1.0 * i / steps);
            if (!isWanted(there))
                continue;
            for (int k = 0; k < halvings; ++k) {
                const double middle = std::midpoint(before, there);
                (isWanted(middle) ? there : before) = middle;
            }
            // The upper side of the halving, which is the one known to fulfil the condition.
            return there;
        }
        return {};
    }

    // Half a turn at least: less is a leg in a bay.
    bool goesRound(std::span<const Stretch> run, const std::vector<Part>& raw) const
    {
        constexpr int steps = 8;
        double turn = 0;
        ZrGeVector3d way;
        for (const Stretch& each : run)
            for (int i = 0; i <= steps && each.place == Stretch::Good; ++i) {
                const ZrGeVector3d next =
                    raw[each.part].curve->derivative(std::lerp(each.from, each.to, 1.0 * i / steps), 1);
                // Turns are added with their sign, so bends to and fro cancel out. The way is
                // carried over from one stretch to the next, and so corners between parts count
                // too.
                turn += std::atan2(way.crossProduct(next).dotProduct(m_normal), way.dotProduct(next));
                way = next;
            }
        return std::fabs(turn) > 0.99 * std::numbers::pi;
    }

    // Between two windings the parallel goes on, unless the curve crosses itself.
    void keepBetweenWindings(std::vector<Stretch>& all, const std::vector<Part>& raw,
                             const zr::Windings& windings) const
    {
        const auto isBeside = [](const Stretch& each) { return each.place == Stretch::Beside; };
        const auto set = [](std::span<Stretch> run, Stretch::Place place) {
            for (Stretch& each : run)
                each.place = place;
        };
        auto first = std::ranges::find_if(all, isBeside);
        // Looking for crossings of the whole source is left out when no stretch lies beside
        // anything.
        const bool isCrossed = first != all.end() && !selfCrossings(m_source).empty();
        while (first != all.end()) {
            const std::span run(first, std::find_if_not(first, all.end(), isBeside));
            first = std::find_if(first + std::ssize(run), all.end(), isBeside);
            set(run, isCrossed ? Stretch::Bad : Stretch::Good);
            const bool startsFree = !endBeforeCurve(run, End::First, raw, windings),
                       endsFree = !endBeforeCurve(run, End::Last, raw, windings);
            // A run that is free at both ends is kept. One that runs into the curve must also go
            // round, measured after its ends have been shortened.
            if (!(startsFree && endsFree) && !goesRound(run, raw))
                set(run, Stretch::Bad);
        }
    }

    // Good neighbours stay together: where a curve only touches another one, it isn't cut.
    static std::vector<Part> kept(const std::vector<Part>& raw, const std::vector<Stretch>& all)
    {
        std::vector<Part> kept;
        for (auto first = all.begin(); first != all.end();) {
            const auto end = std::find_if(first, all.end(), [&](const Stretch& each) {
                return each.part != first->part || each.place != first->place;
            });
            if (first->place == Stretch::Good)
                keep(kept, raw[first->part], first->from, std::prev(end)->to);
            // A change of part or place ends a group, and its stretches are put together from the
            // first start to the last end.
            first = end;
        }
        return kept;
    }

    // Sides that go on may run over others in the same line: beside a notch both reach across it.
    static bool mayRepeat(const Part& one, const Part& other)
    {
        return (one.goesOn || other.goesOn) && one.curve->type() == other.curve->type() &&
               !one.curve->isKindOf(ZrGe::kOffsetCurve3d);
    }

    bool isRepeated(const std::vector<Part>& raw, std::size_t i, double place, const zr::BoxTree& tree) const
    {
        const ZrGePoint3d point = raw[i].curve->evalPoint(place);
        const ZrGeVector3d way = raw[i].curve->derivative(place, 1);
        bool isThere = false;
        tree.visit(zr::FlatBox::around({point.x, point.y}, {point.x, point.y}), [&](std::size_t j) {
            double other = 0;
            // Only earlier parts count, so of two that repeat each other the first remains. If
            // each looked at the other, both would vanish.
            if (isThere || j >= i || !mayRepeat(raw[i], raw[j]) ||
                raw[j].curve->closestPointTo(point, other).distanceTo(point) > slack())
                return;
            const ZrGeVector3d theirs = raw[j].curve->derivative(other, 1);
            // The same way within about 26 degrees: a part that crosses here or runs in the
            // opposite direction is no repetition.
            isThere = way.dotProduct(theirs) > 0.9 * way.length() * theirs.length();
        });
        return isThere;
    }

    // Where two cross at a very flat angle, one of them may go on a little: there it is hardly nearer to the
    // source. Or a third one lay between them, too short to tell how near it comes.
    void bringTogether(Curve& before, Curve& after) const
    {
        const ZrGePoint3d end = before->endPoint(), start = after->startPoint();
        const double gap = end.distanceTo(start), longest = 1e-3 * std::fabs(m_distance);
        // Smaller gaps count as joined anyway, and larger ones are real. At a distance of 10 and
        // without blur this treats gaps from 1.1e-5 to 0.01.
        if (gap <= reach() || gap > std::max(longest, 10 * reach()))
            return;
        const auto placeOn = [&](const ZrGeCurve3d& curve, const ZrGePoint3d& point) {
            double place = 0;
            const bool isThere = curve.closestPointTo(point, place).distanceTo(point) <= 2 * slack();
            return isThere && curve.interval().contains(place) ? std::optional(place) : std::nullopt;
        };
        // Shortening comes first, as it leaves both on their true parallels. Welding moves an end
        // off its parallel, so it is kept for the smallest gaps.
        if (const auto place = placeOn(*before, start))
            before->setInterval({before->interval().lowerBound(), *place});
        else if (const auto first = placeOn(*after, end))
            after->setInterval({*first, after->interval().upperBound()});
        else if (gap <= 10 * reach())
            weld(before, after);
    }

    double slack() const
    {
        const double rounding = 1e-15 * std::fabs(m_distance);
        // How far a point may be off and still count as right. The bound by size keeps a small
        // source from vanishing in it: at a distance of 10 it is 1.1e-6 for a source of size 100,
        // but 1e-7 for one of size 0.01.
        return std::min(std::max(1e-7 * (1 + std::fabs(m_distance)), m_blur), 1e-5 * m_size + rounding);
    }

    // Two that touch lie nearer than can be told so far along.
    double longestCrumb() const { return 4 * std::sqrt(2 * slack() * std::fabs(m_distance)); }

    static bool isShorter(const std::vector<Curve>& chain, double longest)
    {
        double length = 0;
        for (std::size_t i = 0; i < chain.size() && length < longest; ++i)
            length += chain[i]->length();
        return length < longest;
    }

    // Where a smooth curve is bent as tightly as the distance, its offset turns back on itself. Bits of that
    // are too near by less than can be told. Where nothing else is left a small outline may be meant, but no
    // dot.
    void dropCrumbs(std::vector<std::vector<Curve>>& chains) const
    {
        constexpr double tiny = 0.05; // beside a closed outline that crosses itself by a hair at its tip
        const auto isCrumb = [&](const std::vector<Curve>& chain) {
            const bool isBent = std::ranges::all_of(
                chain, [](const Curve& each) { return each->isKindOf(ZrGe::kOffsetCurve3d); });
            const bool isLoose =
                m_isClosed && chain.back()->endPoint().distanceTo(chain.front()->startPoint()) > reach();
            // At a distance of 10 without blur, a slack of 1.1e-6 makes a chain of offset curves a
            // crumb below 0.019, and a loose one beside a closed source below 0.5. Any other must
            // be shorter than the reach of 1.1e-5.
            const double longest =
                std::max({reach(), isBent ? longestCrumb() : 0, isLoose ? tiny * std::fabs(m_distance) : 0});
            return isShorter(chain, longest);
        };
        // If all are crumbs they may be what was asked for, so they stay, and only those no longer
        // than a sliver go in the next step.
        if (!std::ranges::all_of(chains, isCrumb))
            std::erase_if(chains, isCrumb);
        std::erase_if(chains, [&](const auto& chain) { return isShorter(chain, longestSliver()); });
    }

    static void keep(std::vector<Part>& kept, const Part& part, double from, double to)
    {
        const ZrGeInterval whole = part.curve->interval();
        const double shortest = 1e-9 * whole.length();
        if (to - from <= shortest)
            return;
        // A copy, as one part may give several stretches and each needs the whole one to start
        // from.
        Curve stretch(part.curve->copy());
        // The same share as in addStretches, so a cut passed over there beside an end doesn't make
        // the part count as cut here.
        const bool isCut = from > whole.lowerBound() + shortest || to < whole.upperBound() - shortest;
        if (!isCut || stretch->setInterval({from, to}))
            kept.push_back({std::move(stretch), part.isCorner, part.goesOn, isCut});
    }

    void closeGap(std::vector<Part>& outline) const
    {
        const ZrGePoint3d end = outline.back().curve->endPoint(), start = outline.front().curve->startPoint();
        const double gap = end.distanceTo(start);
        // Only for a closed source, whose outlines should close too. The upper bound is the length
        // of a crumb, such as might have been lost at this place.
        if (m_isClosed && gap > reach() && gap <= longestCrumb())
            outline.push_back({std::make_unique<ZrGeLineSeg3d>(end, start)});
    }

    static Curve joined(std::vector<Curve> pieces)
    {
        auto chain = std::make_unique<ZrGeCompositeCurve3d>();
        for (auto& piece : pieces)
            chain->append(std::move(piece));
        return chain;
    }

    std::vector<Curve> chain(std::vector<Part> parts) const
    {
        std::vector<std::vector<Curve>> chains;
        for (std::vector<Part>& each : zr::chained(std::move(parts), reach())) {
            // Before the straight parts are joined, so that the closing line can be merged with
            // its neighbours as well.
            closeGap(each);
            zr::joinStraight(each, slack());
            auto& curves = chains.emplace_back();
            for (Part& part : each)
                curves.push_back(std::move(part.curve));
        }
        dropCrumbs(chains);
        std::vector<Curve> results;
        for (auto& chain : chains) {
            // Cutting can leave slivers of its own, and the welding closes gaps that chaining let
            // pass as joined.
            auto pieces = withoutSlivers(std::move(chain));
            results.push_back(pieces.size() == 1 ? std::move(pieces.front()) : joined(std::move(pieces)));
        }
        return results;
    }

    // Only referred to, so the curve must outlive this object.
    const ZrGeCurve3d& m_source;
    double m_distance;
    ZrGeVector3d m_normal;
    ZrGe::OffsetCrvExtType m_corners;
    ZrGeTol m_tol;
    bool m_isClosed = false;
    double m_size = INFINITY; // of the source
    double m_farthest = 0;    // of its coordinates
    double m_blur = 0;        // how far off the parallel of its shortest piece may lie
};

} // namespace

std::vector<std::unique_ptr<ZrGeCurve3d>> trimmedOffset(const ZrGeCurve3d& curve, double distance,
                                                        const ZrGeVector3d& normal,
                                                        ZrGe::OffsetCrvExtType corners, const ZrGeTol& tol)
{
    // Written this way round so that a normal with a length of NaN is turned away too, not only
    // one of zero.
    if (!std::isfinite(distance) || !(normal.length() > 0))
        return {};
    Offsetter offsetter(curve, distance, normal, corners, tol);
    return offsetter.isTooFar() ? std::vector<Curve>() : offsetter.run();
}

// The results are added to what the array holds already. Each is released from its owner here, so
// the caller has to delete them.
void ZrGeCurve3d::getTrimmedOffset(double distance, const ZrGeVector3d& normal, ZrArray<ZrGeCurve3d*>& curves,
                                   ZrGe::OffsetCrvExtType corners, const ZrGeTol& tol) const
{
    for (auto& curve : trimmedOffset(*this, distance, normal, corners, tol))
        curves.append(curve.release());
}

std::unique_ptr<ZrGeCurve3d> parallelCurve(const ZrGeCurve3d& curve, double distance,
                                           const ZrGeVector3d& direction, const ZrGeTol& tol)
{
    const auto normal = direction.normal(ZrGeTol());
    const auto across = [&](const ZrGeLinearEnt3d& line) {
        return normal.crossProduct(line.direction()) * distance;
    };
    // Has to be tried before the general case below, as a segment is a linear entity as well. What
    // is left for that one, such as rays and endless lines, has no two ends to build it from.
    if (const auto* line = dynamic_cast<const ZrGeLineSeg3d*>(&curve))
        return std::make_unique<ZrGeLineSeg3d>(line->startPoint() + across(*line),
                                               line->endPoint() + across(*line));
    if (const auto* line = dynamic_cast<const ZrGeLinearEnt3d*>(&curve)) {
        Curve moved(line->copy());
        moved->transformBy(ZrGeMatrix3d::translation(across(*line)));
        return moved;
    }
    if (const auto* arc = dynamic_cast<const ZrGeCircArc3d*>(&curve)) {
        // The left of an arc that turns counter-clockwise about the normal is its inside: with a
        // radius of 5, a distance of 2 leaves 3 and a distance of -2 gives 7. An arc that turns
        // the other way has it reversed.
        const double radius = arc->radius() + (arc->normal().dotProduct(normal) > 0 ? -distance : distance);
        // Callers must expect null: at a distance of 5 or more nothing is left of such an arc. A
        // radius of NaN ends here too.
        if (!(radius > tol.equalPoint()))
            return nullptr;
        auto result = std::make_unique<ZrGeCircArc3d>(*arc);
        result->setRadius(radius);
        return result;
    }
    return std::make_unique<ZrGeOffsetCurve3d>(curve, normal, distance);
}
