/*
 * Strings curves together into one, and breaks curves up into simpler ones. In the parameter of a
 * chain the whole part numbers the piece and the fraction says how far along that piece's own
 * interval it lies; pieceAt and ownParameter convert between the two, and evaluation, lengths and
 * spans rest on them. The spans are kept in m_spans, so whatever changes the pieces must reset it.
 * The second half cuts splines at corners or at jumps in curvature and replaces the parts by lines
 * and arcs where they fit, which explode hands to its caller.
 */
#include "geometry/composite.h"

#include "geometry/nurbs.h"
#include "geometry/src/spans.h"
#include "geometry/src/spline_fitting.h"

#include <algorithm>
#include <cmath>
#include <iterator>

// Each chain owns its pieces, so they are copied one by one. The kept spans aren't taken along.
ZrGeCompositeCurve3d::ZrGeCompositeCurve3d(const ZrGeCompositeCurve3d& other)
{
    for (const auto& piece : other.m_pieces)
        m_pieces.emplace_back(piece->copy());
}

ZrGeCompositeCurve3d& ZrGeCompositeCurve3d::operator=(const ZrGeCompositeCurve3d& other)
{
    // Copied in full before the old pieces are let go, so assigning a chain to itself works and a
    // copy that throws leaves the chain as it was.
    return *this = ZrGeCompositeCurve3d(other);
}

ZrGeCompositeCurve3d& ZrGeCompositeCurve3d::setCurveList(const ZrArray<const ZrGeCurve3d*>& pieces)
{
    // The copies are finished before m_pieces is replaced, since the given pointers may be this
    // chain's own, from getCurveList. The caller keeps what it passed in.
    std::vector<std::unique_ptr<ZrGeCurve3d>> copies;
    for (const ZrGeCurve3d* const piece : pieces)
        copies.emplace_back(piece->copy());
    m_pieces = std::move(copies);
    m_spans.reset();
    return *this;
}

// The pointers still belong to the chain and end with its pieces: transformBy, for one, replaces
// them all.
void ZrGeCompositeCurve3d::getCurveList(ZrArray<const ZrGeCurve3d*>& pieces) const
{
    pieces.clear();
    for (const auto& piece : m_pieces)
        pieces.append(piece.get());
}

// Needs at least one piece. With three pieces, 2.25 is a quarter of the way along the last. The
// end, 3, would floor to a piece that doesn't exist; clamped to piece 2 it leaves a fraction of 1,
// which is that piece's upper bound.
ZrGeCompositeCurve3d::Place ZrGeCompositeCurve3d::pieceAt(double t) const
{
    const double last = static_cast<double>(m_pieces.size()) - 1;
    const double number = std::clamp(std::floor(t), 0.0, last);
    const auto piece = static_cast<std::size_t>(number);
    const auto range = m_pieces[piece]->interval();
    return {piece, range.lowerBound() + (t - number) * range.length()};
}

double ZrGeCompositeCurve3d::ownParameter(std::size_t piece, double t) const
{
    const auto range = m_pieces[piece]->interval();
    // A piece whose interval has no length answers with its bare number rather than dividing by
    // zero.
    return static_cast<double>(piece) + (range.length() > 0 ? (t - range.lowerBound()) / range.length() : 0);
}

std::shared_ptr<const std::vector<zr::Span>> ZrGeCompositeCurve3d::keptSpans() const
{
    return zr::keptIn(m_spans, *this);
}

ZrGeCurve3d& ZrGeCompositeCurve3d::transformBy(const ZrGeMatrix3d& m)
{
    m_spans.reset();
    // Replaced instead of changed in place, because a piece may need another type: a circular arc
    // under uneven scaling becomes an elliptical one.
    for (auto& piece : m_pieces)
        piece.reset(piece->transformedCopy(m));
    return *this;
}

ZrGeCurve3d& ZrGeCompositeCurve3d::reverse()
{
    m_spans.reset();
    // Both are needed: the order of the pieces turns round, and so does the direction of each.
    std::reverse(m_pieces.begin(), m_pieces.end());
    for (auto& piece : m_pieces)
        piece->reverse();
    return *this;
}

// Cuts the chain to a part of itself, after which the pieces are numbered from 0 again. Of three
// pieces, [0.5, 2] leaves the second half of the first and the whole second one, now numbered 0
// and 1. Parameters taken before the call therefore no longer fit.
bool ZrGeCompositeCurve3d::setInterval(const ZrGeInterval& interval)
{
    if (!this->interval().contains(interval.lowerBound()) ||
        !this->interval().contains(interval.upperBound()) || !(interval.length() > 0))
        return false;
    m_spans.reset();
    const Place from = pieceAt(interval.lowerBound());
    Place to = pieceAt(interval.upperBound());
    // An end exactly on a joint belongs to the next piece by pieceAt, which would leave a piece of
    // no length there. It is taken as the end of the piece before.
    if (to.piece > from.piece && to.t <= m_pieces[to.piece]->interval().lowerBound())
        to = {to.piece - 1, m_pieces[to.piece - 1]->interval().upperBound()};
    const auto cut = [this](std::size_t piece, double low, double high) {
        return m_pieces[piece]->setInterval(ZrGeInterval(low, high));
    };
    // Read before any cut, since cutting changes the intervals.
    const double first = m_pieces[from.piece]->interval().upperBound();
    bool done = true;
    if (from.piece == to.piece)
        done = cut(from.piece, from.t, to.t);
    else
        done = cut(to.piece, m_pieces[to.piece]->interval().lowerBound(), to.t) &&
               (from.t >= first || cut(from.piece, from.t, first));
    // The tail goes first, while to.piece still counts from the old beginning.
    m_pieces.resize(to.piece + 1);
    // When rounding puts the start at the very end of its piece, nothing of that piece remains; it
    // wasn't cut above and is dropped here.
    const std::size_t skipped = from.piece + (from.piece < to.piece && from.t >= first ? 1 : 0);
    m_pieces.erase(m_pieces.begin(), m_pieces.begin() + static_cast<std::ptrdiff_t>(skipped));
    return done;
}

ZrGePoint3d ZrGeCompositeCurve3d::evalPoint(double t) const
{
    const Place place = pieceAt(t);
    return m_pieces[place.piece]->evalPoint(place.t);
}

ZrGeVector3d ZrGeCompositeCurve3d::derivative(double t, int order) const
{
    const Place place = pieceAt(t);
    // Chain rule: one unit of the chain's parameter covers the whole interval of the piece. Over
    // an interval of length 2 the first derivative doubles and the second grows fourfold.
    const double speed = m_pieces[place.piece]->interval().length();
    return m_pieces[place.piece]->derivative(place.t, order) * (order == 1 ? speed : speed * speed);
}

// Arcs whose whole circle lies farther off needn't be looked at.
static bool isFarther(const ZrGeCurve3d& piece, const ZrGePoint3d& p, double distanceSquared)
{
    constexpr double almost = 1 - 1e-9;
    if (piece.type() != ZrGe::kCircArc3d)
        return false;
    const auto& arc = static_cast<const ZrGeCircArc3d&>(piece);
    // No point of a circle is nearer than the difference between the distance to its centre and
    // its radius, also for points inside it or off its plane. At distance 10 from the centre of a
    // circle with radius 3 the gap is 7, so the arc is skipped once something nearer is known. The
    // factor keeps rounding from discarding an arc that is just as near.
    const double gap = (arc.center().distanceTo(p) - arc.radius()) * almost;
    return gap * gap > distanceSquared;
}

ZrGePoint3d ZrGeCompositeCurve3d::closestPointTo(const ZrGePoint3d& p, double& t) const
{
    ZrGePoint3d nearest;
    double least = HUGE_VAL;
    for (std::size_t i = 0; i < m_pieces.size(); ++i) {
        if (isFarther(*m_pieces[i], p, least))
            continue;
        double place = 0;
        const auto point = m_pieces[i]->closestPointTo(p, place);
        // With equal distances the earlier piece wins, at a joint for example. Without any pieces
        // t stays untouched.
        if (const double distance = point.distanceSqrdTo(p); distance < least) {
            least = distance;
            nearest = point;
            t = ownParameter(i, place);
        }
    }
    return nearest;
}

double ZrGeCompositeCurve3d::length(double from, double to) const
{
    if (from > to)
        std::swap(from, to);
    double sum = 0;
    for (std::size_t i = 0; i < m_pieces.size(); ++i) {
        const auto number = static_cast<double>(i);
        // The share of this piece, as fractions of it. From 0.5 to 2.25 that is 0.5 to 1 of piece
        // 0, all of piece 1 and 0 to 0.25 of piece 2; elsewhere low isn't below high and nothing
        // is added.
        const double low = std::max(from - number, 0.0), high = std::min(to - number, 1.0);
        const auto range = m_pieces[i]->interval();
        if (low < high)
            sum += m_pieces[i]->length(range.lowerBound() + low * range.length(),
                                       range.lowerBound() + high * range.length());
    }
    return sum;
}

std::vector<zr::Span> ZrGeCompositeCurve3d::spans() const
{
    std::vector<zr::Span> all;
    for (std::size_t i = 0; i < m_pieces.size(); ++i)
        for (auto& span : m_pieces[i]->spans()) {
            // Renumbered to the chain's parameter; pieceSpan undoes this when a piece is asked
            // about its span.
            span.from = ownParameter(i, span.from);
            span.to = ownParameter(i, span.to);
            all.push_back(std::move(span));
        }
    return all;
}

// A piece wants its own parameters at the ends; it doesn't need the shape again.
zr::Span ZrGeCompositeCurve3d::pieceSpan(const zr::Span& span, std::size_t& piece) const
{
    // The middle is looked up because an end may lie on a joint: a span from 0.5 to 1 belongs to
    // piece 0, but pieceAt(1) is piece 1.
    piece = pieceAt((span.from + span.to) / 2).piece;
    const auto range = m_pieces[piece]->interval();
    const auto number = static_cast<double>(piece);
    return {{},
            range.lowerBound() + (span.from - number) * range.length(),
            range.lowerBound() + (span.to - number) * range.length()};
}

// Hands the question to the piece in the piece's own parameter and converts the answer back;
// placeOf goes the other way.
double ZrGeCompositeCurve3d::parameterOf(const zr::Span& span, double place) const
{
    std::size_t piece = 0;
    const auto own = pieceSpan(span, piece);
    return ownParameter(piece, m_pieces[piece]->parameterOf(own, place));
}

double ZrGeCompositeCurve3d::placeOf(const zr::Span& span, double t) const
{
    std::size_t piece = 0;
    const auto own = pieceSpan(span, piece);
    const auto range = m_pieces[piece]->interval();
    return m_pieces[piece]->placeOf(own,
                                    range.lowerBound() + (t - static_cast<double>(piece)) * range.length());
}

// Chains inside chains are taken apart down to their simple pieces. Polylines give their sides,
// without those whose ends coincide. Any other curve comes back as a single copy.
std::vector<std::unique_ptr<ZrGeCurve3d>> piecesOf(const ZrGeCurve3d& curve)
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> pieces;
    if (const auto* chain = dynamic_cast<const ZrGeCompositeCurve3d*>(&curve)) {
        for (int i = 0; i < chain->numCurves(); ++i)
            for (auto& piece : piecesOf(chain->curveAt(i)))
                pieces.push_back(std::move(piece));
    } else if (const auto* polyline = dynamic_cast<const ZrGePolyline3d*>(&curve)) {
        for (int i = 1; i < polyline->numFitPoints(); ++i)
            if (!polyline->fitPointAt(i).isEqualTo(polyline->fitPointAt(i - 1)))
                pieces.emplace_back(new ZrGeLineSeg3d(polyline->fitPointAt(i - 1), polyline->fitPointAt(i)));
    } else
        pieces.emplace_back(curve.copy());
    return pieces;
}

namespace
{
bool isStraight(const ZrGeNurbCurve3d& spline)
{
    constexpr double allowed = 1e-9; // of its length
    const ZrGePoint3d from = spline.startPoint();
    const ZrGeVector3d way = spline.endPoint() - from;
    // Looks at the control points, as the curve is drawn by them. They must also stay between the
    // ends, or a spline that overshoots and comes back would pass as a line. If the ends coincide
    // the division gives NaN and the comparisons fail, so a closed spline isn't straight.
    return std::ranges::all_of(spline.points(), [&](const ZrGePoint3d& point) {
        const double along = (point - from).dotProduct(way) / way.lengthSqrd();
        return (from + way * along).distanceTo(point) <= allowed * way.length() && along > -allowed &&
               along < 1 + allowed;
    });
}

// Null: it is none.
std::unique_ptr<ZrGeCurve3d> arcAlong(const ZrGeNurbCurve3d& spline)
{
    constexpr double allowed = 1e-8; // of its radius
    constexpr int places = 24;
    const ZrGeInterval range = spline.interval();
    const auto pointAt = [&](int i) {
        return spline.evalPoint(range.lowerBound() + range.length() * i / places);
    };
    auto arc = std::make_unique<ZrGeCircArc3d>();
    // Equal ends can't fix a circle through three points, and set refuses points on one line.
    if (spline.isClosed() || !arc->set(pointAt(0), pointAt(places / 2), pointAt(places)))
        return nullptr;
    // Three points always give some arc unless they are in line, so the places between must
    // confirm it.
    for (int i = 1; i < places; ++i)
        if (arc->distanceTo(pointAt(i)) > allowed * arc->radius())
            return nullptr;
    return arc;
}

// In ascending order.
std::vector<std::unique_ptr<ZrGeCurve3d>> piecesBetween(const ZrGeNurbCurve3d& spline,
                                                        std::vector<double> ends)
{
    // Each part is a copy of the whole spline cut to its stretch: over [0, 3] the ends 1 and 2
    // give three parts. Straightness is tried first, then an arc, and a part that is neither stays
    // a spline. If one cut fails the result is empty.
    std::vector<std::unique_ptr<ZrGeCurve3d>> pieces;
    ends.push_back(spline.interval().upperBound());
    double from = spline.interval().lowerBound();
    for (const double to : ends) {
        auto piece = std::make_unique<ZrGeNurbCurve3d>(spline);
        if (!piece->setInterval({from, to}))
            return {};
        from = to;
        if (isStraight(*piece))
            pieces.push_back(std::make_unique<ZrGeLineSeg3d>(piece->startPoint(), piece->endPoint()));
        else if (auto arc = arcAlong(*piece))
            pieces.push_back(std::move(arc));
        else
            pieces.push_back(std::move(piece));
    }
    return pieces;
}

std::vector<std::unique_ptr<ZrGeCurve3d>> smoothPiecesOf(const ZrGeNurbCurve3d& spline)
{
    return piecesBetween(spline, spline.isPeriodic() ? std::vector<double>() : zr::cornersAlong(spline));
}

// 1 through the radius at its first pole.
double bendAtStart(const std::vector<zr::Span::Pole>& poles)
{
    if (poles.size() < 3)
        return 0;
    const ZrGePoint3d start = poles[0].point();
    const ZrGeVector3d way = poles[1].point() - start, next = poles[2].point() - start;
    const double degree = static_cast<double>(poles.size()) - 1;
    // The curvature of a rational Bezier curve at its first pole. A quarter of the unit circle has
    // poles (1, 0), (1, 1), (0, 1) and a squared middle weight of 1/2: 1/2 * 2 * 1 / 1 gives 1.
    return (degree - 1) / degree * poles[0].w * poles[2].w / (poles[1].w * poles[1].w) *
           way.crossProduct(next).length() / std::pow(way.length(), 3);
}

// Lines, arcs and ellipses, as no other curve is drawn by a spline.
bool isPlain(const zr::Span& span)
{
    constexpr double straight = 1e-9;
    const ZrGePoint3d start = span.poles.front().point();
    const ZrGeVector3d way = span.poles.back().point() - start;
    return span.isRational() || std::ranges::all_of(span.poles, [&](const zr::Span::Pole& pole) {
               return way.crossProduct(pole.point() - start).length() <= straight * way.lengthSqrd();
           });
}

std::vector<double> smoothJointsAlong(const ZrGeNurbCurve3d& spline)
{
    constexpr double alike = 1e-3, straight = 1e-6; // as much as that piece would turn
    std::vector<double> joints;
    const auto spans = spline.keptSpans();
    for (std::size_t i = 1; i < spans->size(); ++i) {
        const zr::Span &last = (*spans)[i - 1], &next = (*spans)[i];
        // With its poles reversed, the last span tells its curvature at the joint.
        const double before = bendAtStart({last.poles.rbegin(), last.poles.rend()}),
                     behind = bendAtStart(next.poles), jump = std::abs(before - behind);
        // The jump must be noticeable beside the sharper bend and also matter over the length of
        // the next span. A line running into an arc of radius 10 with a chord of 5 jumps by 0.1,
        // which makes 0.5 of turn. One side must be plain, so free-form splines aren't cut at
        // their ordinary knots.
        if (jump > alike * std::max(before, behind) && jump * next.at(0).distanceTo(next.at(1)) > straight &&
            (isPlain(last) || isPlain(next)))
            joints.push_back(next.from);
    }
    return joints;
}
} // namespace

// Empty when there is no jump in curvature, even if the spline has corners; smoothPiecesOf deals
// with those.
std::vector<std::unique_ptr<ZrGeCurve3d>> joinedPiecesOf(const ZrGeNurbCurve3d& spline)
{
    const std::vector<double> joints =
        spline.isPeriodic() ? std::vector<double>() : smoothJointsAlong(spline);
    if (joints.empty())
        return {};
    std::vector<double> ends;
    // Both lists must be ascending. A parameter in both is taken once, so no piece of zero length
    // arises.
    std::ranges::set_union(joints, zr::cornersAlong(spline), std::back_inserter(ends));
    return piecesBetween(spline, std::move(ends));
}

bool ZrGeCurve3d::explode(ZrArray<ZrGeCurve3d*>& pieces, ZrArray<int>& isNew, const ZrGeInterval* range) const
{
    const bool isChain = type() == ZrGe::kCompositeCrv3d || type() == ZrGe::kPolyline3d;
    if (!isChain && type() != ZrGe::kNurbCurve3d)
        return false;
    // Range and cuts act on a copy; this curve stays as it is.
    const std::unique_ptr<ZrGeCurve3d> part(copy());
    if (range && !part->setInterval(*range))
        return false;
    auto made = isChain ? piecesOf(*part) : smoothPiecesOf(static_cast<const ZrGeNurbCurve3d&>(*part));
    // A spline that stays in one piece has not been broken up, and an empty result is a failed
    // cut.
    if (!isChain && made.size() < 2)
        return false;
    for (auto& piece : made) {
        // From here on the caller owns the pieces. They are added behind whatever the array
        // already holds.
        pieces.append(piece.release());
        isNew.append(1);
    }
    return true;
}
