/*
 * Approximates a curve by a spline with a chosen degree and number of poles, and finds corners
 * between the pieces of a spline. The curve is sampled, each sample gets its share of the length
 * as its parameter, and the inner poles follow from least squares while the first and last are
 * fixed to the ends. Since a sample touches only degree + 1 neighbouring poles, the equations are
 * banded and are solved by a Cholesky factorization.
 */
#include "geometry/src/spline_fitting.h"

#include <algorithm>
#include <cmath>

#include "geometry/src/spans.h"

namespace zr
{
namespace
{
std::size_t at(int number)
{
    return static_cast<std::size_t>(number);
}

struct Sample {
    double place; // from 0 to 1
    ZrGePoint3d point;
};

// Gives count + 1 samples at even steps of the parameter. Their places first hold the length of
// the chords so far and are divided by the whole at the end; a curve without length gets 0
// throughout.
std::vector<Sample> samplesAlong(const ZrGeNurbCurve3d& curve, int count)
{
    const ZrGeInterval range = curve.interval();
    std::vector<Sample> samples;
    double length = 0;
    for (int i = 0; i <= count; ++i) {
        const ZrGePoint3d point = curve.evalPoint(range.lowerBound() + range.length() * i / count);
        length += samples.empty() ? 0 : samples.back().point.distanceTo(point);
        samples.push_back({length, point});
    }
    for (Sample& each : samples)
        each.place = length > 0 ? each.place / length : 0;
    return samples;
}

// What each control point from the span's first one on contributes at a place.
std::vector<double> sharesAt(const std::vector<double>& knots, int degree, int span, double place)
{
    // The Cox-de Boor recurrence, raising the degree by one each round. The span must not be
    // empty, or a divisor is 0. With knots 0, 0, 1, 1, degree 1 and span 1, place 0.25 gives
    // shares 0.75 and 0.25.
    std::vector<double> shares(at(degree + 1)), left(shares), right(shares);
    shares[0] = 1;
    for (int j = 1; j <= degree; ++j) {
        left[at(j)] = place - knots[at(span + 1 - j)];
        right[at(j)] = knots[at(span + j)] - place;
        double saved = 0;
        for (int r = 0; r < j; ++r) {
            const double part = shares[at(r)] / (right[at(r + 1)] + left[at(j - r)]);
            shares[at(r)] = saved + right[at(r + 1)] * part;
            saved = left[at(j - r)] * part;
        }
        shares[at(j)] = saved;
    }
    return shares;
}

// Symmetric equations in which each unknown meets its nearest ones alone.
class BandedEquations
{
public:
    BandedEquations(int size, int width)
        : m_size(size), m_width(width), m_rows(at(size * (width + 1))), m_values(at(size))
    {
    }

    // The coefficient between unknown `row` and the one `before` places ahead of it; the other
    // half follows by symmetry and is not stored.
    double& factor(int row, int before) { return m_rows[at(row * (m_width + 1) + before)]; }
    ZrGeVector3d& value(int row) { return m_values[at(row)]; }

    std::vector<ZrGeVector3d> solve()
    {
        // Replaces the matrix by its lower Cholesky factor, so this can run only once. k goes down
        // because an entry needs those farther left in its row.
        for (int i = 0; i < m_size; ++i)
            for (int k = std::min(i, m_width); k >= 0; --k) {
                double sum = factor(i, k);
                for (int m = k + 1; m <= std::min(i, m_width); ++m)
                    sum -= factor(i, m) * factor(i - k, m - k);
                // The lower limit keeps the root real and the later divisions away from 0.
                factor(i, k) = k > 0 ? sum / factor(i - k, 0) : std::sqrt(std::max(sum, 1e-12));
            }
        for (int i = 0; i < m_size; ++i) {
            for (int k = 1; k <= std::min(i, m_width); ++k)
                value(i) -= value(i - k) * factor(i, k);
            value(i) /= factor(i, 0);
        }
        // The transposed factor is read down a column, hence row i + k.
        for (int i = m_size - 1; i >= 0; --i) {
            for (int k = 1; k <= m_width && i + k < m_size; ++k)
                value(i) -= value(i + k) * factor(i + k, k);
            value(i) /= factor(i, 0);
        }
        return m_values;
    }

private:
    const int m_size, m_width;
    std::vector<double> m_rows; // the diagonal first, then what lies before it
    std::vector<ZrGeVector3d> m_values;
};
} // namespace

ZrGeNurbCurve3d fittedSpline(const ZrGeNurbCurve3d& curve, int degree, int count)
{
    const std::vector<Sample> samples = samplesAlong(curve, 8 * count + 200);
    const int spans = count - degree, inner = count - 2;
    std::vector<double> knots;
    // Evenly spaced knots, repeated at the ends so that the spline starts and ends in its outer
    // poles: degree 3 and count 6 give 0 four times, 1/3, 2/3, then 1 four times. Count must
    // exceed the degree.
    for (int i = 0; i < count + degree + 1; ++i)
        knots.push_back(static_cast<double>(std::clamp(i - degree, 0, spans)) / spans);
    const ZrGeVector3d ends[] = {samples.front().point.asVector(), samples.back().point.asVector()};
    BandedEquations equations(inner, std::min(degree, std::max(inner - 1, 0)));
    for (const Sample& sample : samples) {
        // Place 1 would fall behind the last span and is put into it: with degree 3 and 3 spans it
        // gets span 5, as 0.9 does.
        const int span = degree + std::clamp(static_cast<int>(sample.place * spans), 0, spans - 1);
        const std::vector<double> shares = sharesAt(knots, degree, span, sample.place);
        ZrGeVector3d rest = sample.point.asVector();
        for (int i = 0; i <= degree; ++i) { // the ends are given
            const int pole = span - degree + i;
            if (pole == 0 || pole == count - 1)
                rest -= ends[pole > 0] * shares[at(i)];
        }
        for (int i = 0; i <= degree; ++i) {
            const int row = span - degree + i - 1;
            if (row < 0 || row >= inner)
                continue;
            equations.value(row) += rest * shares[at(i)];
            // Only the lower half is summed; row - k below 0 would be the fixed first pole.
            for (int k = 0; k <= i && row - k >= 0; ++k)
                equations.factor(row, k) += shares[at(i)] * shares[at(i - k)];
        }
    }
    std::vector<ZrGePoint3d> poles{samples.front().point};
    if (inner > 0)
        for (const ZrGeVector3d& pole : equations.solve())
            poles.push_back(ZrGePoint3d() + pole);
    poles.push_back(samples.back().point);
    return {degree, ZrGeKnotVector(std::move(knots)), std::move(poles)};
}

std::vector<double> cornersAlong(const ZrGeNurbCurve3d& spline, double sharpest)
{
    std::vector<double> corners;
    const auto spans = spline.keptSpans();
    for (std::size_t i = 1; i < spans->size(); ++i) {
        const ZrGeVector3d before = (*spans)[i - 1].derivative(1), after = (*spans)[i].derivative(0);
        // `sharpest` is the sine of the largest angle that still counts as smooth. Beyond a right
        // angle the sine falls again, so the dot product catches those turns, even a full
        // reversal. Differing speeds alone make no corner, and the seam of a closed spline isn't
        // looked at.
        if (before.crossProduct(after).length() > sharpest * before.length() * after.length() ||
            before.dotProduct(after) < 0)
            corners.push_back((*spans)[i].from);
    }
    return corners;
}
} // namespace zr
