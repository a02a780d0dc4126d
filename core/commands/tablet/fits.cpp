/*
 * Finds matrices that lead tablet points into the drawing with small squared errors, and measures
 * the errors that remain. The three fit functions hand their own solver to fit, which checks the
 * number of pairs, moves both sides into a Frame, solves there and brings the matrix back through
 * Frame::lead. Orthogonal and affine maps come from closed formulas; the projective one starts
 * from a linear solution and is improved step by step. A Frame scales both axes alike, so the best
 * map inside it is also the best outside.
 */
#include "tablet/fits.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace
{

// Points round their middle, about 1 away from it: sums over them lose no digits.
class Frame
{
public:
    // Needs at least one pair, since it divides by their number. The size is the root mean square
    // distance from the middle: (0, 0) and (6, 8) have the middle (3, 4) and the size 5, and
    // become (-0.6, -0.8) and (0.6, 0.8).
    Frame(const std::vector<TabletPair>& pairs, ZrGePoint2d TabletPair::*side)
    {
        const double count = static_cast<double>(pairs.size());
        for (const TabletPair& pair : pairs)
            m_middle += (pair.*side).asVector() / count;
        double sum = 0;
        for (const TabletPair& pair : pairs)
            sum += (pair.*side - m_middle).lengthSqrd();
        m_size = std::sqrt(sum / count);
    }
    // The limit grows with the distance from the origin: 1e6 away, a size up to 1e-6 counts as one
    // point. Written as a negation, the test also catches NaN and points that all lie at the
    // origin.
    bool isPoint() const { return !(m_size > 1e-12 * m_middle.asVector().length()); }
    ZrGePoint2d in(ZrGePoint2d p) const { return ZrGePoint2d() + (p - m_middle) / m_size; }

    using Matrix = double[3][3];
    // Of what leads from frame to frame: what leads from outside to outside.
    static void lead(const Frame& from, const Frame& to, const Matrix& inside, Matrix& outside)
    {
        const Matrix enter = {{1 / from.m_size, 0, -from.m_middle.x / from.m_size},
                              {0, 1 / from.m_size, -from.m_middle.y / from.m_size},
                              {0, 0, 1}},
                     leave = {{to.m_size, 0, to.m_middle.x}, {0, to.m_size, to.m_middle.y}, {0, 0, 1}};
        Matrix half;
        multiply(inside, enter, half);
        multiply(leave, half, outside);
        // The last entry is the weight of the tablet's origin. If it is 0, the division leaves
        // infinities or NaN, which fit looks for before it reports success.
        const double weight = outside[2][2];
        for (auto& row : outside)
            for (double& each : row)
                each /= weight;
    }

private:
    // product must be neither a nor b, as it is written while they are still read.
    static void multiply(const Matrix& a, const Matrix& b, Matrix& product)
    {
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 3; ++column)
                product[row][column] =
                    a[row][0] * b[0][column] + a[row][1] * b[1][column] + a[row][2] * b[2][column];
    }

    ZrGePoint2d m_middle;
    double m_size = 0;
};

// The entries of a matrix whose last one is 1.
using Entries = std::array<double, 8>;
using Equations = std::array<std::array<double, 9>, 8>; // the right side stands last

// Gauss-Jordan elimination: each column is cleared above and below its pivot, so at the end one
// division per row gives the answer. It changes rows, and answer is set only on success.
bool solve(Equations& rows, Entries& answer)
{
    constexpr double nothing = 1e-12;
    for (std::size_t i = 0; i < rows.size(); ++i) {
        // The largest entry left in the column becomes the pivot, which keeps rounding errors
        // small. If even that is nearly 0, or NaN, the equations don't settle all eight entries.
        const auto best =
            std::max_element(rows.begin() + static_cast<std::ptrdiff_t>(i), rows.end(),
                             [&](const auto& a, const auto& b) { return std::fabs(a[i]) < std::fabs(b[i]); });
        if (!(std::fabs((*best)[i]) > nothing))
            return false;
        std::swap(rows[i], *best);
        for (std::size_t other = 0; other < rows.size(); ++other) {
            // share is worked out before the loop, which overwrites rows[other][i]. Columns left
            // of i are skipped because the pivot row holds zeros there.
            const double share = other == i ? 0 : rows[other][i] / rows[i][i];
            for (std::size_t column = i; share != 0 && column < 9; ++column)
                rows[other][column] -= share * rows[i][column];
        }
    }
    for (std::size_t i = 0; i < rows.size(); ++i)
        answer[i] = rows[i][8] / rows[i][i];
    return true;
}

// Adds the square of  row * answer - wanted  to what shall be least.
void demand(Equations& sums, const Entries& row, double wanted)
{
    // These are the normal equations of least squares. A row beginning 1, 2, with zeros after it,
    // and wanted 3 adds 1, 2 and 2, 4 to the upper left corner and 3, 6 to the right side.
    for (std::size_t i = 0; i < row.size(); ++i) {
        for (std::size_t j = 0; j < row.size(); ++j)
            sums[i][j] += row[i] * row[j];
        sums[i][8] += row[i] * wanted;
    }
}

// A Levenberg-Marquardt search for the eight free entries of a projective matrix, with the pairs
// in frame coordinates. begin must set m_now before improve runs; improve replaces it only with
// entries of smaller error, so the result is never worse than the start.
class ProjectiveSearch
{
public:
    ProjectiveSearch(const std::vector<TabletPair>& pairs, const Frame& tablet, const Frame& drawing)
    {
        for (const TabletPair& pair : pairs)
            m_pairs.push_back({tablet.in(pair.onTablet), drawing.in(pair.inDrawing)});
    }

    bool run(double (&matrix)[3][3])
    {
        if (!begin())
            return false;
        improve();
        for (std::size_t i = 0; i < m_now.size(); ++i)
            matrix[i / 3][i % 3] = m_now[i];
        matrix[2][2] = 1;
        // A weight of exactly 0 at one of the points makes the sum infinite or NaN, and the fit is
        // refused.
        return std::isfinite(error(m_now));
    }

private:
    static double weight(const Entries& m, ZrGePoint2d p) { return m[6] * p.x + m[7] * p.y + 1; }
    static ZrGeVector2d beside(const Entries& m, const TabletPair& pair)
    {
        const ZrGePoint2d p = pair.onTablet;
        const double w = weight(m, p);
        return {(m[0] * p.x + m[1] * p.y + m[2]) / w - pair.inDrawing.x,
                (m[3] * p.x + m[4] * p.y + m[5]) / w - pair.inDrawing.y};
    }
    double error(const Entries& m) const
    {
        double sum = 0;
        for (const TabletPair& pair : m_pairs)
            sum += beside(m, pair).lengthSqrd();
        return sum;
    }

    // Distances count by their weight here: exact for four points, and near the best for more.
    bool begin()
    {
        Equations sums{};
        for (const auto& [p, q] : m_pairs) {
            // The quotient for q.x, multiplied by its weight, becomes linear: m0 x + m1 y + m2 -
            // q.x x m6 - q.x y m7 = q.x. The next row does the same for q.y.
            demand(sums, {p.x, p.y, 1, 0, 0, 0, -q.x * p.x, -q.x * p.y}, q.x);
            demand(sums, {0, 0, 0, p.x, p.y, 1, -q.y * p.x, -q.y * p.y}, q.y);
        }
        return solve(sums, m_now);
    }

    void improve()
    {
        constexpr int most = 100;
        constexpr double enough = 1e-15, careful = 1e9;
        double damping = 1e-3, before = error(m_now);
        for (int step = 0; step < most && damping < careful; ++step) {
            Equations sums{};
            for (const TabletPair& pair : m_pairs)
                demandStep(sums, pair);
            // Strong damping gives short, cautious steps, weak damping nearly the full
            // Gauss-Newton step.
            for (std::size_t i = 0; i < sums.size(); ++i)
                sums[i][i] *= 1 + damping;
            Entries change, next = m_now;
            if (!solve(sums, change))
                return;
            for (std::size_t i = 0; i < next.size(); ++i)
                next[i] += change[i];
            const double now = error(next);
            // A step that doesn't help, or gives NaN, is dropped and tried again with ten times
            // the damping. About twelve failures in a row lead from 1e-3 to the limit; that is
            // also how the search ends when the error is already 0.
            if (!(now < before)) {
                damping *= 10;
                continue;
            }
            m_now = next;
            if (before - now <= enough * before)
                return;
            before = now;
            damping /= 10;
        }
    }

    void demandStep(Equations& sums, const TabletPair& pair) const
    {
        const ZrGePoint2d p = pair.onTablet;
        const double w = weight(m_now, p);
        const ZrGeVector2d off = beside(m_now, pair);
        // The place where the present entries put the point. The rows hold its derivatives by each
        // entry, hence here and not inDrawing in the last two, and the change wanted is -off.
        const ZrGePoint2d here = pair.inDrawing + off;
        demand(sums, {p.x / w, p.y / w, 1 / w, 0, 0, 0, -here.x * p.x / w, -here.x * p.y / w}, -off.x);
        demand(sums, {0, 0, 0, p.x / w, p.y / w, 1 / w, -here.y * p.x / w, -here.y * p.y / w}, -off.y);
    }

    std::vector<TabletPair> m_pairs;
    Entries m_now{};
};

// Finds what leads from the points on the tablet to those in the drawing; both stand round their middles.
template <class Find> TabletFit fit(const std::vector<TabletPair>& pairs, std::size_t least, const Find& find)
{
    TabletFit fit;
    if (pairs.size() < least) {
        fit.outcome = TabletFit::TooFewPoints;
        return fit;
    }
    const Frame tablet(pairs, &TabletPair::onTablet), drawing(pairs, &TabletPair::inDrawing);
    // Middles lie at 0 in both frames, so the orthogonal and affine solvers need no shift: they
    // fill the upper left four entries and rely on the rest of this matrix.
    double inside[3][3] = {{0, 0, 0}, {0, 0, 0}, {0, 0, 1}};
    if (tablet.isPoint() || drawing.isPoint() || !find(tablet, drawing, inside))
        return fit;
    Frame::lead(tablet, drawing, inside, fit.matrix);
    // Each pair gives two equations, so 2, 3 and 4 pairs just settle the 4, 6 and 8 unknowns and
    // leave no error. More pairs can only be fitted.
    if (std::isfinite(fit.matrix[0][0]) && std::isfinite(fit.matrix[2][0]))
        fit.outcome = pairs.size() == least ? TabletFit::Exact : TabletFit::Fitted;
    return fit;
}

} // namespace

ZrGePoint2d TabletFit::inDrawing(ZrGePoint2d p) const
{
    // For orthogonal and affine maps row(2) is 1, so the division matters to projective ones only.
    const auto row = [&](int i) { return matrix[i][0] * p.x + matrix[i][1] * p.y + matrix[i][2]; };
    return {row(0) / row(2), row(1) / row(2)};
}

TabletFit fitOrthogonal(const std::vector<TabletPair>& pairs)
{
    return fit(pairs, 2, [&](const Frame& tablet, const Frame& drawing, double(&matrix)[3][3]) {
        double along = 0, across = 0, all = 0;
        for (const TabletPair& pair : pairs) {
            const ZrGeVector2d p = tablet.in(pair.onTablet).asVector(),
                               q = drawing.in(pair.inDrawing).asVector();
            along += p.dotProduct(q);
            across += p.crossProduct(q);
            all += p.lengthSqrd();
        }
        // (1, 0) and (-1, 0) leading to (0, 1) and (0, -1) give along 0, across 2 and all 2: a
        // quarter turn.
        matrix[0][0] = matrix[1][1] = along / all;
        matrix[1][0] = across / all;
        matrix[0][1] = -matrix[1][0];
        // Both sums can cancel, as for the four ends of a cross mirrored at one of its arms; the
        // map would shrink everything to a point.
        return along != 0 || across != 0;
    });
}

TabletFit fitAffine(const std::vector<TabletPair>& pairs)
{
    return fit(pairs, 3, [&](const Frame& tablet, const Frame& drawing, double(&matrix)[3][3]) {
        constexpr double onOneLine = 1e-12;
        double xx = 0, xy = 0, yy = 0;
        ZrGeVector2d byX, byY;
        for (const TabletPair& pair : pairs) {
            const ZrGePoint2d p = tablet.in(pair.onTablet);
            const ZrGeVector2d q = drawing.in(pair.inDrawing).asVector();
            xx += p.x * p.x;
            xy += p.x * p.y;
            yy += p.y * p.y;
            byX += q * p.x;
            byY += q * p.y;
        }
        // This is 0 when the tablet points lie on one line: along x, for instance, xy and yy are
        // 0. The quotients below are then useless, but the false result keeps fit from using them.
        const double size = xx * yy - xy * xy;
        for (int row = 0; row < 2; ++row) {
            matrix[row][0] = (byX[row] * yy - byY[row] * xy) / size;
            matrix[row][1] = (byY[row] * xx - byX[row] * xy) / size;
        }
        return size > onOneLine;
    });
}

TabletFit fitProjective(const std::vector<TabletPair>& pairs)
{
    return fit(pairs, 4, [&](const Frame& tablet, const Frame& drawing, double(&matrix)[3][3]) {
        return ProjectiveSearch(pairs, tablet, drawing).run(matrix);
    });
}

TabletResiduals::TabletResiduals(const TabletFit& fit, const std::vector<TabletPair>& pairs)
{
    const double count = static_cast<double>(pairs.size());
    double sum = 0, squares = 0;
    for (std::size_t i = 0; i < pairs.size(); ++i) {
        const double off = fit.inDrawing(pairs[i].onTablet).distanceTo(pairs[i].inDrawing);
        sum += off;
        squares += off * off;
        // Errors of 3, 5 and 4 leave 5 at point 2 as the largest and 4 at point 3 as the second.
        // Of equal largest errors the earlier point stays first. Points count from 1, as in the
        // questions.
        if (off > largest) {
            secondLargest = std::exchange(largest, off);
            secondLargestAt = std::exchange(largestAt, static_cast<int>(i) + 1);
        } else if (off > secondLargest) {
            secondLargest = off;
            secondLargestAt = static_cast<int>(i) + 1;
        }
    }
    rootMeanSquare = std::sqrt(squares / count);
    // The spread of the errors round their mean, for two pairs or more: errors 1 and 3 give
    // sqrt((10 - 16 / 2) / 1), about 1.41. Rounding may push the difference just below 0, hence
    // the max.
    deviation = std::sqrt(std::max(squares - sum * sum / count, 0.0) / (count - 1));
}
