/*
 * Builds, edits and evaluates spline curves, and does the same for polylines in a simpler form.
 * Most edits of a spline turn it into a clamped one in weighted coordinates, work on that and turn
 * it back. Points and derivatives come from its separate polynomial pieces, which are kept between
 * calls, so a method that changes fields in place has to reset them. Interpolation goes from
 * points to parameters, tangents and cubic pieces, and joins these to one spline. Periodic splines
 * are opened by most edits, as the clamped form knows no period.
 */
#include "geometry/nurbs.h"

#include "geometry/samples.h"
#include "geometry/src/spans.h"
#include "geometry/src/spline_fitting.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace
{

using Pole = zr::Span::Pole;
using Poles = std::vector<Pole>;

// A clamped spline in coordinates times weights: what all changes that keep the shape work on.
struct Clamped {
    // There are degree + 1 more knots than poles, and each pole holds x, y and z multiplied by its
    // weight w. In this form weighted curves can be mixed linearly like plain ones.
    int degree;
    std::vector<double> knots;
    Poles poles;

    // The last span that starts at or before t, kept between degree and the number of poles less
    // one, so that the end of the curve belongs to the last span. A cubic with knots 0 0 0 0 1 2 2
    // 2 2 gives 4 for both t = 1 and t = 2.
    std::size_t spanOf(double t) const
    {
        const auto p = static_cast<std::size_t>(degree);
        const auto last = poles.size();
        const auto found = std::upper_bound(knots.begin() + static_cast<std::ptrdiff_t>(p),
                                            knots.begin() + static_cast<std::ptrdiff_t>(last), t);
        return std::clamp(static_cast<std::size_t>(found - knots.begin()) - 1, p, last - 1);
    }

    // Adds one knot and one pole without changing the shape. Poles well before the span stay,
    // those after it move up by one, and the degree's worth between are mixed from two neighbours.
    // For a cubic on 0 0 0 0 1 1 1 1, inserting 0.5 leaves both end poles and puts three midpoints
    // between them.
    void insert(double u)
    {
        const auto p = static_cast<std::size_t>(degree), span = spanOf(u);
        Poles next(poles.size() + 1);
        for (std::size_t i = 0; i < next.size(); ++i) {
            if (i + p <= span)
                next[i] = poles[i];
            else if (i > span)
                next[i] = poles[i - 1];
            else {
                // The share of the knot interval that u has passed. Knots that coincide have no
                // width, and the left pole is taken.
                const double width = knots[i + p] - knots[i], s = width > 0 ? (u - knots[i]) / width : 0;
                const auto &a = poles[i - 1], &b = poles[i];
                next[i] = {a.x * (1 - s) + b.x * s, a.y * (1 - s) + b.y * s, a.z * (1 - s) + b.z * s,
                           a.w * (1 - s) + b.w * s};
            }
        }
        knots.insert(knots.begin() + static_cast<std::ptrdiff_t>(span) + 1, u);
        poles = std::move(next);
    }

    // Knots that differ only by rounding count as the same, so callers don't fill up a place that
    // is full already.
    int multiplicity(double u) const
    {
        return static_cast<int>(std::count_if(knots.begin(), knots.end(), [&](double knot) {
            return std::fabs(knot - u) <= ZrGeContext::gKnotTol;
        }));
    }

    Clamped between(double from, double to) const // keeps inner knots as they are, and so its smoothness
    {
        Clamped part = *this;
        // A knot that stands degree + 1 times cuts the curve in two independent parts. Only what
        // is missing is inserted, so ends that are clamped already gain nothing.
        for (const double end : {from, to})
            for (int missing = degree + 1 - part.multiplicity(end); missing > 0; --missing)
                part.insert(end);
        const auto first = std::ranges::lower_bound(part.knots, from - ZrGeContext::gKnotTol),
                   last = std::ranges::upper_bound(part.knots, to + ZrGeContext::gKnotTol);
        // Knots counted as equal may differ slightly from the ends asked for. They are set to them
        // exactly, which makes the new range precise.
        std::fill_n(first, degree + 1, from);
        std::fill_n(last - degree - 1, degree + 1, to);
        // Poles start at the same index as the knots of the part. Cutting 0 0 0 0 1 1 1 1 to 0.25
        // and 0.75 gives 16 knots and 12 poles; knots 4 to 11 and poles 4 to 7 remain.
        const auto pole = part.poles.begin() + (first - part.knots.begin());
        return {degree, {first, last}, {pole, pole + (last - first - degree - 1)}};
    }

    // Each piece depends on as many poles as it has itself. With both its ends as often as the degree they
    // are its own.
    std::vector<zr::Span> pieces() const
    {
        std::vector<zr::Span> spans;
        const auto p = static_cast<std::size_t>(degree);
        for (std::size_t last = p; last < poles.size(); ++last) {
            const double from = knots[last], to = knots[last + 1];
            // Spans between repeated knots have no length and give no piece, which keeps later
            // divisions by the width from being by zero.
            if (to - from <= ZrGeContext::gKnotTol)
                continue;
            const auto knot = knots.begin() + static_cast<std::ptrdiff_t>(last);
            const auto pole = poles.begin() + static_cast<std::ptrdiff_t>(last);
            // Works on a small copy with 2 * degree + 2 knots and degree + 1 poles around the
            // span. The effort for a piece so depends on the degree, not on the length of the
            // spline.
            Clamped around{degree, {knot - degree, knot + degree + 2}, {pole - degree, pole + 1}};
            for (const double end : {from, to})
                for (int missing = degree - around.multiplicity(end); missing > 0; --missing)
                    around.insert(end);
            // Place is the first knot beyond the start of the piece. The knot before it is the
            // piece's span, and its poles are that one and the degree before it.
            const auto place =
                std::ranges::upper_bound(around.knots, from + ZrGeContext::gKnotTol) - around.knots.begin();
            const auto first = around.poles.begin() + (place - 1 - degree);
            spans.push_back({{first, first + degree + 1}, from, to});
        }
        if (spans.empty()) // all knots in one place, as of an ellipse's arc without length: it stays there
            spans.push_back({{p + 1, poles.front()}, knots[p], knots[p] + 2 * ZrGeContext::gKnotTol});
        return spans;
    }
};

// Brings a spline into the clamped working form. One that isn't periodic keeps its knots as they
// are, even if its ends aren't repeated; only periodic ones are cut.
Clamped clamp(const ZrGeNurbCurve3d& curve)
{
    Clamped plain{curve.degree(), curve.knots().values(), {}};
    const auto& points = curve.points();
    for (std::size_t i = 0; i < points.size(); ++i) {
        const double w = curve.isRational() ? curve.weights()[i] : 1;
        plain.poles.push_back({points[i].x * w, points[i].y * w, points[i].z * w, w});
    }
    if (!curve.isPeriodic())
        return plain;
    // One period with as much of its neighbours as the degree needs, then cut at its ends.
    const auto n = plain.poles.size();
    const auto p = static_cast<std::size_t>(curve.degree());
    const auto period = plain.knots.back() - plain.knots.front();
    std::vector<double> knots;
    // A periodic spline has one knot more than points. A cubic with 5 points on knots 0 to 5 gets
    // -3, -2, -1 before and 6, 7, 8 after them, and its first three poles again at the end: 12
    // knots for 8 poles.
    for (std::size_t i = 0; i < p; ++i)
        knots.push_back(plain.knots[n - p + i] - period);
    knots.insert(knots.end(), plain.knots.begin(), plain.knots.end());
    for (std::size_t i = 1; i <= p; ++i)
        knots.push_back(plain.knots[i] + period);
    for (std::size_t i = 0; i < p; ++i)
        plain.poles.push_back(plain.poles[i % n]);
    const double from = plain.knots.front(), to = plain.knots.back();
    plain.knots = std::move(knots);
    return plain.between(from, to);
}

// Divides the weights out again. Only the ratios of weights shape the curve, so when they all
// agree but for rounding they are dropped, and the spline counts as not rational.
ZrGeNurbCurve3d unclamp(const Clamped& plain)
{
    std::vector<ZrGePoint3d> points;
    std::vector<double> weights;
    bool isRational = false;
    for (const auto& pole : plain.poles) {
        points.emplace_back(pole.x / pole.w, pole.y / pole.w, pole.z / pole.w);
        weights.push_back(pole.w);
        isRational |= std::fabs(pole.w - plain.poles[0].w) > 1e-14 * std::fabs(plain.poles[0].w);
    }
    if (!isRational)
        weights.clear();
    return {plain.degree, ZrGeKnotVector(plain.knots), std::move(points), std::move(weights)};
}

// The spline whose pieces these are, joined without looking for smoothness.
ZrGeNurbCurve3d fromSpans(std::vector<zr::Span> spans)
{
    // There has to be at least one piece, and each has to start where the one before ends. All are
    // raised to the highest degree among them, as a spline has only one.
    int degree = 1;
    for (const auto& span : spans)
        degree = std::max(degree, span.degree());
    Clamped plain{degree, {}, {}};
    plain.knots.assign(static_cast<std::size_t>(degree) + 1, spans.front().from);
    for (const auto& span : spans) {
        Poles poles(static_cast<std::size_t>(degree) + 1);
        for (const auto part : {&Pole::x, &Pole::y, &Pole::z, &Pole::w}) {
            const auto raised = span.coordinate(part).raisedTo(degree);
            for (std::size_t i = 0; i < poles.size(); ++i)
                poles[i].*part = raised[static_cast<int>(i)];
        }
        // Neighbours share a point; its weight has to be the same on both sides.
        const double scale = plain.poles.empty() ? 1 : plain.poles.back().w / poles.front().w;
        for (auto& pole : poles)
            pole = {pole.x * scale, pole.y * scale, pole.z * scale, pole.w * scale};
        // From the second piece on the first pole is left out, because it is the last one of the
        // piece before.
        plain.poles.insert(plain.poles.end(), poles.begin() + !plain.poles.empty(), poles.end());
        // Each joint stands as often as the degree, the start and end once more. Two cubic pieces
        // from 0 to 1 and 1 to 2 give 0 0 0 0 1 1 1 2 2 2 2 and 7 poles.
        plain.knots.insert(plain.knots.end(), static_cast<std::size_t>(degree), span.to);
    }
    plain.knots.push_back(spans.back().to);
    return unclamp(plain);
}

// For points 4 apart, a step is 1 when uniform, 4 by chord and 2 otherwise. Repeats have to be
// removed before: a step of 0 would be divided by later.
std::vector<double> parametersOf(const std::vector<ZrGePoint3d>& points, SplineParameters kind)
{
    std::vector<double> places{0};
    for (std::size_t i = 1; i < points.size(); ++i) {
        const double chord = points[i].distanceTo(points[i - 1]);
        const double step = kind == SplineParameters::Uniform ? 1
                            : kind == SplineParameters::Chord ? chord
                                                              : std::sqrt(chord);
        places.push_back(places.back() + step);
    }
    return places;
}

// Tangents at the points of a cubic that bends smoothly: each equation knows its two neighbours.
std::vector<ZrGeVector3d> smoothTangents(const std::vector<ZrGePoint3d>& points,
                                         const std::vector<double>& places, const ZrGeVector3d& start,
                                         const ZrGeVector3d& end)
{
    // Eliminates forward and substitutes backward in one pass each, so the effort grows only with
    // the number of points. The first and last tangents are given, not solved for.
    const auto n = points.size();
    std::vector<double> upper(n);
    std::vector<ZrGeVector3d> tangents(n);
    tangents.front() = start;
    for (std::size_t i = 1; i + 1 < n; ++i) {
        const double before = places[i] - places[i - 1], after = places[i + 1] - places[i];
        // The condition that the second derivative doesn't jump at point i: after * T[i-1] + 2 *
        // (before + after) * T[i] + before * T[i+1] equals this. Each chord is weighted with the
        // other interval's length, so the shorter side counts more.
        const auto right = ((points[i] - points[i - 1]) * (after / before) +
                            (points[i + 1] - points[i]) * (before / after)) *
                           3;
        // The part of the row before is taken out. For the first inner point upper is 0, and the
        // given start tangent enters through the right side alone.
        const double pivot = 2 * (before + after) - after * upper[i - 1];
        upper[i] = before / pivot;
        tangents[i] = (right - tangents[i - 1] * after) / pivot;
    }
    tangents.back() = end;
    // Runs from the last inner point down to the first; the decrement in the condition keeps the
    // unsigned index from passing 0, and the start tangent isn't touched.
    for (std::size_t i = n - 1; i-- > 1;)
        tangents[i] -= tangents[i + 1] * upper[i];
    return tangents;
}

// The tangent of the parabola through the first three points.
ZrGeVector3d endTangent(const ZrGePoint3d& p, const ZrGePoint3d& q, const ZrGePoint3d& r, double first,
                        double second)
{
    // Slopes of both chords, extrapolated to the first point. For heights 0, 1 and 4 at 0, 1 and 2
    // they are 1 and 3, which gives 1 * 1.5 - 3 * 0.5 = 0, the slope of the square at 0.
    const auto a = (q - p) / first, b = (r - q) / second;
    return a * ((2 * first + second) / (first + second)) - b * (first / (first + second));
}

std::vector<zr::Span> hermitePieces(const std::vector<ZrGePoint3d>& points, const std::vector<double>& places,
                                    const std::vector<ZrGeVector3d>& tangents)
{
    std::vector<zr::Span> pieces;
    for (std::size_t i = 0; i + 1 < points.size(); ++i) {
        // The tangents are per unit of the parameter. A cubic's inner poles lie a third of the
        // interval along them from its ends: with an interval of 3 and a tangent of length 1 they
        // are 1 away.
        const double third = (places[i + 1] - places[i]) / 3;
        const auto a = points[i], b = a + tangents[i] * third, d = points[i + 1],
                   c = d - tangents[i + 1] * third;
        pieces.push_back({{{a.x, a.y, a.z, 1}, {b.x, b.y, b.z, 1}, {c.x, c.y, c.z, 1}, {d.x, d.y, d.z, 1}},
                          places[i],
                          places[i + 1]});
    }
    return pieces;
}

// Inner knots that the pieces don't need: a cubic that bends smoothly has each once.
ZrGeNurbCurve3d smoothCubic(const std::vector<zr::Span>& pieces)
{
    // This holds only for pieces whose first and second derivatives agree at the joints, with all
    // weights 1. For n pieces it gives n + 3 points and n + 7 knots, where joining them piece by
    // piece would need 3 * n + 1 points.
    std::vector<double> knots(4, pieces.front().from);
    std::vector<ZrGePoint3d> points;
    const auto pole = [&](std::size_t piece, std::size_t i) {
        const auto& p = pieces[piece].poles[i];
        return ZrGePoint3d(p.x, p.y, p.z);
    };
    points.push_back(pole(0, 0));
    points.push_back(pole(0, 1));
    for (std::size_t i = 0; i + 1 < pieces.size(); ++i) {
        // Extended over the next piece both legs meet in the control point of the joint spline.
        const double before = pieces[i].to - pieces[i].from, after = pieces[i + 1].to - pieces[i + 1].from;
        points.push_back(pole(i, 2) + (pole(i, 2) - pole(i, 1)) * (after / before));
        knots.push_back(pieces[i].to);
    }
    points.push_back(pole(pieces.size() - 1, 2));
    points.push_back(pole(pieces.size() - 1, 3));
    knots.insert(knots.end(), 4, pieces.back().to);
    return {3, ZrGeKnotVector(std::move(knots)), std::move(points)};
}

// Drops only points that follow their equal; a later return to the same place stays. Each is
// compared with the last one kept, so a row of tiny steps adds up until it counts as a new point.
std::vector<ZrGePoint3d> withoutRepeats(const std::vector<ZrGePoint3d>& points)
{
    std::vector<ZrGePoint3d> kept;
    for (const auto& p : points)
        if (kept.empty() || !p.isEqualTo(kept.back()))
            kept.push_back(p);
    return kept;
}

} // namespace

// Counts in the whole knot vector, repeated ends included.
int ZrGeKnotVector::multiplicityAt(double u, double tolerance) const
{
    return static_cast<int>(std::count_if(m_knots.begin(), m_knots.end(),
                                          [&](double knot) { return std::fabs(knot - u) <= tolerance; }));
}

ZrGeNurbCurve3d::ZrGeNurbCurve3d() : m_knots({0, 0, 1, 1}), m_points{{0, 0, 0}, {1, 0, 0}} {}

ZrGeNurbCurve3d::ZrGeNurbCurve3d(int degree, ZrGeKnotVector knots, std::vector<ZrGePoint3d> points,
                                 std::vector<double> weights, bool periodic)
    : m_degree(degree), m_knots(std::move(knots)), m_points(std::move(points)), m_weights(std::move(weights)),
      m_isPeriodic(periodic)
{
}

// Tells whether the parts fit together before a spline is made of them. The constructor doesn't
// ask, so this is left to whoever calls it.
bool ZrGeNurbCurve3d::isValid(int degree, const ZrGeKnotVector& knots, const std::vector<ZrGePoint3d>& points,
                              const std::vector<double>& weights, bool periodic)
{
    // A periodic spline has one knot more than points, another one degree + 1 more. Less than
    // degree + 1 points can't make even one piece.
    const auto n = static_cast<int>(points.size());
    if (degree < 1 || degree > highestDegree || n <= degree ||
        knots.length() != n + (periodic ? 1 : degree + 1) ||
        (!weights.empty() && weights.size() != points.size()))
        return false;
    const auto& values = knots.values();
    constexpr double least = 1e-9; // of all knots: the part that the curve has would be nothing
    // The knots between which the curve runs. They have to span more than a tiny share of all
    // knots, and at least one gap has to be wider than the knot tolerance, or there would be no
    // piece to evaluate.
    const auto first = values.begin() + (periodic ? 0 : degree), last = values.begin() + n;
    const auto isPiece = [](double from, double to) { return to - from > ZrGeContext::gKnotTol; };
    return std::is_sorted(values.begin(), values.end()) && std::isfinite(values.front()) &&
           std::isfinite(values.back()) && *last - *first > least * (values.back() - values.front()) &&
           std::adjacent_find(first, last + 1, isPiece) != last + 1 &&
           std::all_of(weights.begin(), weights.end(), [](double w) { return w > 0 && std::isfinite(w); });
}

// Puts a cubic through the points, or near them if there is a tolerance. A tangent without length
// means that the end is free. Fewer than two different points make it fail.
bool ZrGeNurbCurve3d::interpolate(const std::vector<ZrGePoint3d>& given, SplineParameters kind,
                                  ZrGeVector3d start, ZrGeVector3d end, double tolerance)
{
    const auto points = withoutRepeats(given);
    if (points.size() < 2)
        return false;
    if (tolerance > 0 && points.size() > 2) {
        // Ends and whatever lies too far off; each round adds the worst point.
        std::vector<std::size_t> chosen{0, points.size() - 1};
        for (;;) {
            std::vector<ZrGePoint3d> some;
            for (const auto i : chosen)
                some.push_back(points[i]);
            // Replaces this curve by one through the chosen points, and the distances below are
            // measured to it. Without a tolerance the inner call goes straight to the solution.
            if (!interpolate(some, kind, start, end, 0))
                return false;
            std::size_t worst = 0;
            double most = tolerance;
            // Chosen points are passed over even if rounding puts them off the curve. So each
            // round adds a new point, and the loop ends at the latest when all are chosen.
            for (std::size_t i = 0; i < points.size(); ++i)
                if (const double off = distanceTo(points[i]);
                    off > most && !std::binary_search(chosen.begin(), chosen.end(), i)) {
                    most = off;
                    worst = i;
                }
            // The first point is chosen from the beginning and can't be the worst, so 0 means that
            // none lies too far off.
            if (worst == 0)
                return true;
            // Kept in order: the curve has to pass the points as they were given, and the binary
            // search needs it too.
            chosen.insert(std::lower_bound(chosen.begin(), chosen.end(), worst), worst);
        }
    }
    const auto places = parametersOf(points, kind);
    if (!std::isfinite(places.back()))
        return false; // too far apart to measure
    const auto n = points.size();
    const auto isGiven = [&](const ZrGeVector3d& tangent) { return tangent.length() > 0; };
    // Two points have no parabola, so the chord gives the tangents; without given ones a straight
    // line results.
    if (n == 2) {
        const auto chord = (points[1] - points[0]) / places[1];
        start = isGiven(start) ? start * (chord.length() / start.length()) : chord;
        end = isGiven(end) ? end * (chord.length() / end.length()) : chord;
    } else {
        const auto first =
            endTangent(points[0], points[1], points[2], places[1] - places[0], places[2] - places[1]);
        // The same formula seen from the other end. It runs against the direction of the curve,
        // hence the minus sign.
        const auto last = -endTangent(points[n - 1], points[n - 2], points[n - 3],
                                      places[n - 1] - places[n - 2], places[n - 2] - places[n - 3]);
        // Only the direction of a given tangent counts. Its length is taken from the estimate,
        // since it has to fit the chosen parameters.
        start = isGiven(start) ? start * (first.length() / start.length()) : first;
        end = isGiven(end) ? end * (last.length() / end.length()) : last;
    }
    *this = smoothCubic(hermitePieces(points, places, smoothTangents(points, places, start, end)));
    return true;
}

bool ZrGeNurbCurve3d::interpolateClosed(const std::vector<ZrGePoint3d>& given, SplineParameters kind)
{
    auto points = withoutRepeats(given);
    // A ring may be given with its first point again at the end. It is closed below anyway, and a
    // repeat would make a step without length.
    while (points.size() > 1 && points.front().isEqualTo(points.back()))
        points.pop_back();
    const auto n = points.size();
    if (n < 3)
        return false;
    // The same equations all round: going on for a few points beyond the seam settles the tangents there
    // to the last bit, because each neighbour counts for a quarter only.
    constexpr std::size_t beyond = 40;
    std::vector<ZrGePoint3d> round;
    // Adding n * beyond before subtracting keeps the unsigned number from falling below 0 and
    // changes nothing in the remainder. With 7 points round starts at point 240 % 7 = 2, and its
    // entry 40 is point 0.
    for (std::size_t i = 0; i < n + 2 * beyond + 1; ++i)
        round.push_back(points[(i + n * beyond - beyond) % n]);
    const auto places = parametersOf(round, kind);
    if (!std::isfinite(places.back()))
        return false;
    const auto tangents = smoothTangents(round, places, {}, {});
    std::vector<double> own;
    std::vector<ZrGePoint3d> ring;
    std::vector<ZrGeVector3d> slopes;
    // Cuts one turn out of the long row, with parameters from 0. The last point and slope are
    // taken from the first ones, not from the row, so that both sides of the seam agree exactly.
    for (std::size_t i = 0; i <= n; ++i) {
        own.push_back(places[beyond + i] - places[beyond]);
        ring.push_back(points[i % n]);
        slopes.push_back(tangents[beyond + i % n]);
    }
    *this = smoothCubic(hermitePieces(ring, own, slopes));
    return true;
}

// A spline is copied with its knots. Other curves are joined from their pieces, so each joint has
// a knot as often as the degree.
ZrGeNurbCurve3d ZrGeNurbCurve3d::fromCurve(const ZrGeCurve3d& curve)
{
    const auto* own = dynamic_cast<const ZrGeNurbCurve3d*>(&curve);
    return own ? *own : fromSpans(curve.spans());
}

// Adds a knot without changing the shape. It has to lie strictly inside the range and stand there
// less often than the degree. A periodic spline is opened first, even if the knot is then refused.
bool ZrGeNurbCurve3d::insertKnot(double u)
{
    makeNonPeriodic();
    auto plain = clamp(*this);
    const auto range = interval();
    if (!(u > range.lowerBound() && u < range.upperBound()) || plain.multiplicity(u) >= m_degree)
        return false;
    plain.insert(u);
    *this = unclamp(plain);
    return true;
}

// Adds a point on the frame of control points, between two that are there already. The frame keeps
// its form, but the curve may move, unlike with insertKnot.
bool ZrGeNurbCurve3d::insertFramePoint(double u)
{
    makeNonPeriodic();
    const auto range = interval();
    if (!(u > range.lowerBound() && u < range.upperBound()) || m_knots.multiplicityAt(u) >= m_degree)
        return false;
    std::vector<double> knots = m_knots.values();
    const auto placeOf = [&](std::size_t point) { // where along the curve it pulls most
        const auto first = knots.begin() + static_cast<std::ptrdiff_t>(point) + 1;
        return std::accumulate(first, first + m_degree, 0.) / m_degree;
    };
    // Stops at the first point whose place lies beyond u, but no later than the last one. A cubic
    // on 0 0 0 0 1 1 1 1 has its points at 0, 1/3, 2/3 and 1: for u = 0.5 next is 2, the share is
    // a half, and the new point lies midway between points 1 and 2.
    std::size_t next = 1;
    while (next + 1 < m_points.size() && placeOf(next) <= u)
        ++next;
    const double share = (u - placeOf(next - 1)) / (placeOf(next) - placeOf(next - 1));
    const auto at = static_cast<std::ptrdiff_t>(next);
    m_points.insert(m_points.begin() + at,
                    m_points[next - 1] + (m_points[next] - m_points[next - 1]) * share);
    // Point and weight are mixed separately, so that the new point stays on the straight leg
    // whatever the weights are.
    if (isRational())
        m_weights.insert(m_weights.begin() + at,
                         m_weights[next - 1] + (m_weights[next] - m_weights[next - 1]) * share);
    knots.insert(std::ranges::upper_bound(knots, u), u);
    m_knots = ZrGeKnotVector(std::move(knots));
    m_pieces.reset();
    return true;
}

// Makes room with a knot, which leaves the shape alone, and then moves one of the points that act
// at u to the wanted place.
bool ZrGeNurbCurve3d::insertControlPoint(double u, const ZrGePoint3d& point, double weight)
{
    if (!insertKnot(u))
        return false;
    const auto span = clamp(*this).spanOf(u);
    // About the middle of the degree + 1 points that act on the span: for a cubic in span 5 it is
    // 5 - 2 = 3. The first and last point are left out, so the ends of the curve stay.
    const int index =
        std::clamp(static_cast<int>(span) - (m_degree + 1) / 2, 1, static_cast<int>(m_points.size()) - 2);
    setControlPoint(index, point);
    return weight == 1 || setWeight(index, weight);
}

bool ZrGeNurbCurve3d::removeControlPoint(int i)
{
    m_pieces.reset();
    makeNonPeriodic();
    const auto count = static_cast<int>(m_points.size());
    // At least degree + 1 points have to remain for a single piece.
    if (i < 0 || i >= count || count <= m_degree + 1)
        return false;
    auto knots = m_knots.values();
    // One knot has to go with the point, from about where it pulls most. Clamping to the inner
    // knots keeps the repeated ends: a cubic with 7 points has knots 4 to 6 inside, so point 3
    // takes knot 5 and point 0 takes knot 4.
    const auto inner = std::clamp(i + (m_degree + 1) / 2, m_degree + 1, count - 1);
    knots.erase(knots.begin() + inner);
    m_knots = ZrGeKnotVector(std::move(knots));
    m_points.erase(m_points.begin() + i);
    if (isRational())
        m_weights.erase(m_weights.begin() + i);
    return true;
}

bool ZrGeNurbCurve3d::setWeight(int i, double weight)
{
    m_pieces.reset();
    // Written so that a weight that is no number fails too. The index isn't tested and has to be
    // that of a control point.
    if (!(weight > 0) || !std::isfinite(weight))
        return false;
    // The first weight makes the spline rational; the other points start with 1, which they had
    // without saying so.
    if (m_weights.empty())
        m_weights.assign(m_points.size(), 1);
    m_weights[static_cast<std::size_t>(i)] = weight;
    return true;
}

bool ZrGeNurbCurve3d::elevateDegree(int degree)
{
    // The degree can only grow. The one it has already is accepted and changes nothing.
    if (degree < m_degree || degree > highestDegree)
        return false;
    if (degree == m_degree)
        return true;
    auto pieces = spans();
    // Each piece is raised by itself and keeps its shape. Joining them makes each inner knot stand
    // as often as the new degree: a quadratic's single inner knot is there three times in the
    // cubic.
    for (auto& span : pieces) {
        Poles poles(static_cast<std::size_t>(degree) + 1);
        for (const auto part : {&Pole::x, &Pole::y, &Pole::z, &Pole::w}) {
            const auto raised = span.coordinate(part).raisedTo(degree);
            for (std::size_t i = 0; i < poles.size(); ++i)
                poles[i].*part = raised[static_cast<int>(i)];
        }
        span.poles = std::move(poles);
    }
    *this = fromSpans(std::move(pieces));
    return true;
}

void ZrGeNurbCurve3d::makeNonPeriodic()
{
    if (m_isPeriodic)
        *this = unclamp(clamp(*this));
}

// Pieces are differentiated over their own range from 0 to 1, so each derivative is divided by the
// piece's width before they are compared. The limit is relative to both lengths, and two
// derivatives without length agree.
bool ZrGeNurbCurve3d::isC1() const
{
    const auto pieces = spans();
    for (std::size_t i = 1; i < pieces.size(); ++i) {
        const auto before = pieces[i - 1].derivative(1) / (pieces[i - 1].to - pieces[i - 1].from);
        const auto after = pieces[i].derivative(0) / (pieces[i].to - pieces[i].from);
        if (!((before - after).length() <= 1e-9 * (before.length() + after.length())))
            return false;
    }
    return true;
}

bool ZrGeNurbCurve3d::join(const ZrGeNurbCurve3d& next, double tolerance)
{
    if (!(endPoint().distanceTo(next.startPoint()) <= tolerance))
        return false;
    // Both keep their knots: where each was smooth, it stays so when its points are moved.
    ZrGeNurbCurve3d other = next;
    const int degree = std::max(m_degree, next.m_degree);
    elevateDegree(degree);
    other.elevateDegree(degree);
    // Joining needs ends that stand degree + 1 times, and exactly so. A spline without them is
    // built anew from its pieces, which costs it its single inner knots.
    const auto withWholeEnds = [&](const ZrGeNurbCurve3d& curve) {
        Clamped plain = clamp(curve);
        return plain.knots.front() == plain.knots[static_cast<std::size_t>(degree)] &&
                       plain.knots.back() == plain.knots[plain.poles.size()]
                   ? plain
                   : clamp(fromSpans(curve.spans()));
    };
    Clamped whole = withWholeEnds(*this);
    const Clamped added = withWholeEnds(other);
    // One knot fewer here and the first degree + 1 left out of the other: the joint then stands as
    // often as the degree. For cubics ending and starting at 1 it is 1 1 1, which allows a corner
    // there.
    whole.knots.pop_back();
    // The other's parameters are moved to go on where this curve ends; their spacing stays.
    const double shift = whole.knots.back() - added.knots.front();
    for (auto knot = added.knots.begin() + degree + 1; knot != added.knots.end(); ++knot)
        whole.knots.push_back(*knot + shift);
    const double scale = whole.poles.back().w / added.poles.front().w; // they share a point
    // The first point of the other is dropped in favour of the last one here. A gap within the
    // tolerance is closed in this way, by moving the start of what is added.
    for (auto pole = added.poles.begin() + 1; pole != added.poles.end(); ++pole)
        whole.poles.push_back({pole->x * scale, pole->y * scale, pole->z * scale, pole->w * scale});
    *this = unclamp(whole);
    return true;
}

double ZrGeNurbCurve3d::rebuild(int degree, int count)
{
    // The old curve is copied because the fitting replaces this one. The result is the largest
    // distance from 201 evenly spaced places of the old curve to the new one, so it is a sample
    // and not a bound.
    const auto before = *this;
    const auto range = interval();
    *this = zr::fittedSpline(before, degree, count);
    double moved = 0;
    for (int i = 0; i <= 200; ++i)
        moved = std::max(moved, distanceTo(before.evalPoint(range.lowerBound() + range.length() * i / 200)));
    return moved;
}

ZrGePolyline3d ZrGeNurbCurve3d::toPolyline(double tolerance) const
{
    const auto points = zr::samplesOf(*this, tolerance);
    return ZrGePolyline3d(std::vector<ZrGePoint3d>(points.begin(), points.end()));
}

ZrGeCurve3d& ZrGeNurbCurve3d::transformBy(const ZrGeMatrix3d& m)
{
    // Moving the control points moves the curve with them; knots and weights stay. The kept pieces
    // hold the old points and have to go.
    m_pieces.reset();
    for (auto& p : m_points)
        p = m * p;
    return *this;
}

ZrGeCurve3d& ZrGeNurbCurve3d::reverse()
{
    m_pieces.reset();
    std::reverse(m_points.begin(), m_points.end());
    std::reverse(m_weights.begin(), m_weights.end());
    auto knots = m_knots.values();
    // Mirrors the knots within the same range, so that they rise again: 0 0 1 3 3 turns to 3 3 1 0
    // 0 and then, taken from 3, to 0 0 2 3 3.
    const double sum = knots.front() + knots.back();
    std::reverse(knots.begin(), knots.end());
    for (auto& knot : knots)
        knot = sum - knot;
    m_knots = ZrGeKnotVector(std::move(knots));
    if (m_isPeriodic) // the degree's worth of points goes on at the other side
        std::rotate(m_points.begin(), m_points.end() - m_degree, m_points.end());
    return *this;
}

// Without a period the curve runs only where degree + 1 points act, from knot number degree to the
// knot with the number of points. That matters when the ends aren't repeated; a periodic curve
// runs over all its knots.
ZrGeInterval ZrGeNurbCurve3d::interval() const
{
    const auto& knots = m_knots.values();
    if (m_isPeriodic)
        return {knots.front(), knots.back()};
    return {knots[static_cast<std::size_t>(m_degree)], knots[m_points.size()]};
}

// Cuts the curve to a part of its range and can't extend it. The parameters of what is left stay
// the same, and a periodic spline is no longer one afterwards.
bool ZrGeNurbCurve3d::setInterval(const ZrGeInterval& wanted)
{
    const auto range = interval();
    if (!wanted.isBounded() || !range.contains(wanted.lowerBound()) || !range.contains(wanted.upperBound()) ||
        !(wanted.length() > ZrGeContext::gKnotTol))
        return false;
    *this = unclamp(clamp(*this).between(wanted.lowerBound(), wanted.upperBound()));
    return true;
}

namespace
{
// The first piece that ends beyond t, so a joint belongs to the piece after it. The end of the
// curve, and whatever lies past it, gets the last piece. The list must not be empty.
const zr::Span& spanAt(const std::vector<zr::Span>& pieces, double t)
{
    const auto found = std::upper_bound(pieces.begin(), pieces.end(), t,
                                        [](double value, const zr::Span& span) { return value < span.to; });
    return found == pieces.end() ? pieces.back() : *found;
}
} // namespace

ZrGePoint3d ZrGeNurbCurve3d::evalPoint(double t) const
{
    // The pointer is held while the span is in use, as the reference points into the list that it
    // owns.
    const auto pieces = keptSpans();
    const auto& span = spanAt(*pieces, t);
    return span.at((t - span.from) / (span.to - span.from));
}

ZrGeVector3d ZrGeNurbCurve3d::derivative(double t, int order) const
{
    const auto pieces = keptSpans();
    const auto& span = spanAt(*pieces, t);
    // Unlike in evalPoint, a place outside the range is brought to the nearer end of its piece.
    // Width turns derivatives over 0 to 1 into those over the curve's parameter.
    const double width = span.to - span.from, s = std::clamp((t - span.from) / width, 0.0, 1.0);
    if (order == 1)
        return span.derivative(s) / width;
    // The change of the first derivative. A piece goes on smoothly beyond its ends, and up to the fifth
    // degree this is exact.
    constexpr double step = 1e-3;
    const auto change = [&](double away) { return span.derivative(s + away) - span.derivative(s - away); };
    // Two central differences, the wider one taken off to cancel the first error of the narrower.
    // The width comes in squared because the derivative is taken twice.
    return (change(step) * 8 - change(2 * step)) / (12 * step * width * width);
}

std::vector<zr::Span> ZrGeNurbCurve3d::spans() const
{
    // Calculated anew with each call. What evaluates often takes keptSpans instead.
    return clamp(*this).pieces();
}

std::shared_ptr<const std::vector<zr::Span>> ZrGeNurbCurve3d::keptSpans() const
{
    return zr::keptIn(m_pieces, *this);
}

// Polylines

std::shared_ptr<const std::vector<zr::Span>> ZrGePolyline3d::keptSpans() const
{
    return zr::keptIn(m_spans, *this);
}

ZrGeCurve3d& ZrGePolyline3d::transformBy(const ZrGeMatrix3d& m)
{
    m_spans.reset();
    for (auto& p : m_points)
        p = m * p;
    return *this;
}

// Parameters are numbers of points, so they turn round as well: with 4 points, what was at 0.5 is
// then at 2.5.
ZrGeCurve3d& ZrGePolyline3d::reverse()
{
    m_spans.reset();
    std::reverse(m_points.begin(), m_points.end());
    return *this;
}

bool ZrGePolyline3d::setInterval(const ZrGeInterval& wanted)
{
    const auto range = interval();
    if (!wanted.isBounded() || !range.contains(wanted.lowerBound()) || !range.contains(wanted.upperBound()) ||
        !(wanted.length() > 0))
        return false;
    // Both new ends have to be evaluated while the old points are still there. Cutting 5 points to
    // 0.5 and 2.5 leaves the new start, points 1 and 2 and the new end, and their parameters then
    // run from 0 to 3.
    std::vector<ZrGePoint3d> kept{evalPoint(wanted.lowerBound())};
    for (int i = 0; i < numFitPoints(); ++i)
        if (i > wanted.lowerBound() + 1e-12 && i < wanted.upperBound() - 1e-12)
            kept.push_back(fitPointAt(i));
    kept.push_back(evalPoint(wanted.upperBound()));
    m_points = std::move(kept);
    m_spans.reset();
    return true;
}

ZrGePoint3d ZrGePolyline3d::evalPoint(double t) const
{
    // The whole part of t is the piece and the rest the share of it: 1.25 is a quarter of the way
    // from point 1 to point 2. Beyond the ends the first or last piece is extended, and a single
    // point is returned for any finite t.
    const int piece = std::clamp(static_cast<int>(std::floor(t)), 0, std::max(numFitPoints() - 2, 0));
    const auto &p = fitPointAt(piece), &q = fitPointAt(std::min(piece + 1, numFitPoints() - 1));
    return p + (q - p) * (t - piece);
}

ZrGeVector3d ZrGePolyline3d::derivative(double t, int order) const
{
    // A straight piece has the same derivative all along, and higher ones vanish. At an inner
    // point the piece after it counts, at the last point the one before.
    if (order > 1 || numFitPoints() < 2)
        return {};
    const int piece = std::clamp(static_cast<int>(std::floor(t)), 0, numFitPoints() - 2);
    return fitPointAt(piece + 1) - fitPointAt(piece);
}

// Of several places that are as near the first one.
ZrGePoint3d ZrGePolyline3d::closestPointTo(const ZrGePoint3d& p, double& t) const
{
    if (m_points.size() < 2)
        return ZrGeCurve3d::closestPointTo(p, t);
    // Grows with the coordinates, as the rounding of the distances does. Without it, chance would
    // choose between places that are equally near.
    const double rounding = 1e-15 * (1 + std::max({std::fabs(p.x), std::fabs(p.y), std::fabs(p.z)}));
    double nearer = HUGE_VAL; // than that a place has to be, squared
    ZrGePoint3d best;
    for (std::size_t i = 0; i + 1 < m_points.size(); ++i) {
        const ZrGeVector3d way = m_points[i + 1] - m_points[i], toPoint = p - m_points[i];
        const double length = way.dotProduct(way), along = way.dotProduct(toPoint);
        const double place = length > 0 ? std::clamp(along / length, 0.0, 1.0) : 0;
        const ZrGeVector3d gap = toPoint - way * place;
        // Compared in squares, which spares a root for each piece that is farther off. Nearer is
        // already reduced by the rounding, so a later place has to be clearly better to replace an
        // earlier one.
        if (gap.dotProduct(gap) >= nearer)
            continue;
        const double least = std::max(gap.length() - rounding, 0.0);
        nearer = least * least;
        t = static_cast<double>(i) + place;
        // At the end of a piece the point itself is returned, since start plus way may differ from
        // it in the last digits.
        best = place < 1 ? m_points[i] + way * place : m_points[i + 1];
    }
    return best;
}

std::vector<zr::Span> ZrGePolyline3d::spans() const
{
    std::vector<zr::Span> pieces;
    // Each piece is a straight span with two poles of weight 1, over the numbers of its points.
    // Fewer than two points give no pieces.
    for (int i = 0; i + 1 < numFitPoints(); ++i) {
        const auto &p = fitPointAt(i), &q = fitPointAt(i + 1);
        pieces.push_back({{{p.x, p.y, p.z, 1}, {q.x, q.y, q.z, 1}}, static_cast<double>(i), i + 1.0});
    }
    return pieces;
}
