/*
 * Calculates with polynomials given by their Bernstein coefficients and finds their roots in [0,
 * 1]. The search counts sign changes among the coefficients, halves the interval until a piece has
 * none or one, and refines a single root on the original polynomial. Pieces may report the same
 * root twice, so the results are sorted and merged at the end. Evaluation and products share one
 * table of binomials, which limits the degree, that of a product included, to highestDegree.
 */
#include "geometry/src/bernstein.h"

#include <cmath>

namespace zr
{

namespace
{

// Serves both as the width at which halving stops and as the distance below which neighbouring
// roots become one.
constexpr double sameRoot = 1e-12;

struct Binomials {
    double rows[Bernstein::highestDegree + 1][Bernstein::highestDegree + 1];

    Binomials()
    {
        for (int n = 0; n <= Bernstein::highestDegree; ++n) {
            rows[n][0] = rows[n][n] = 1;
            for (int i = 1; i < n; ++i)
                rows[n][i] = rows[n - 1][i - 1] + rows[n - 1][i];
        }
    }
};

// Built at the first call and kept. Entries 0 to n of the row are filled, and n must lie between 0
// and highestDegree.
const double* binomials(int n)
{
    static const Binomials all;
    return all.rows[n];
}

// By Descartes' rule a piece has at most this many roots inside, and differs from it by an even
// number. Zeros are skipped: 1, 0, -1 has one change.
int signChanges(const Bernstein& part)
{
    int changes = 0, sign = 0;
    for (int i = 0; i <= part.degree(); ++i) {
        const int next = part[i] > 0 ? 1 : part[i] < 0 ? -1 : 0;
        changes += next && sign && next != sign;
        sign = next ? next : sign;
    }
    return changes;
}

// Coefficients of both halves.
void halve(const Bernstein& whole, Bernstein& left, Bernstein& right)
{
    // De Casteljau at the middle: the first value of each level goes to the left half, and what
    // remains is the right half. From 4, 0, 0 come 4, 2, 1 and 1, 0, 0, which share the value in
    // the middle.
    right = whole;
    left = whole;
    for (int level = 0; level <= whole.degree(); ++level) {
        left[level] = right[0];
        for (int i = 0; i < whole.degree() - level; ++i)
            right[i] = (right[i] + right[i + 1]) / 2;
    }
}

// The pieces carry their own coefficients, while from and to stay parameters of the whole
// polynomial, on which refine works.
struct RootSearch {
    const Bernstein& polynomial;
    Bernstein slope;
    double zero; // values that rounding may leave where the polynomial vanishes
    std::vector<double>& found;

    // One sign change between the ends: Newton, held inside by halving.
    double refine(double from, double to) const
    {
        const bool rises = polynomial(from) < polynomial(to);
        double t = (from + to) / 2;
        for (int i = 0; i < 100 && to - from > 1e-16; ++i) {
            const double value = polynomial(t);
            if (value == 0)
                break;
            ((value < 0) == rises ? from : to) = t;
            // A slope of zero gives an infinite step, which fails the comparisons below, so the
            // middle is taken instead.
            const double next = t - value / slope(t);
            const double moved = next > from && next < to ? next : (from + to) / 2;
            if (std::fabs(moved - t) <= 1e-16)
                break;
            t = moved;
        }
        return t;
    }

    bool isNearZero(double value) const { return std::fabs(value) <= zero; }

    void search(const Bernstein& part, double from, double to)
    {
        const int n = part.degree(), changes = signChanges(part);
        int nearZero = 0;
        for (int i = 0; i <= n; ++i)
            nearZero += isNearZero(part[i]);
        // The values lie between the smallest and the largest coefficient, so coefficients of one
        // sign leave no room for a root.
        if (changes == 0 && nearZero == 0)
            return;
        // The outer coefficients are the values at the ends. With one change and neither of them
        // zero they differ in sign, as refine needs.
        if (changes == 1 && part[0] != 0 && part[n] != 0) {
            found.push_back(refine(from, to));
            return;
        }
        // Limits the recursion: 40 halvings bring the width from 1 below 1e-12.
        if (to - from < sameRoot || nearZero == n + 1) { // as good as zero all over
            found.push_back((from + to) / 2);
            return;
        }
        if (changes == 0) {
            // A root at an end touches one coefficient; a double root inside makes more of them vanish.
            if (isNearZero(part[0]))
                found.push_back(from);
            if (isNearZero(part[n]))
                found.push_back(to);
            // Nothing but the ends is near zero, so no root can hide inside. Otherwise halving
            // goes on, and an end already noted may be found again.
            if (nearZero == isNearZero(part[0]) + isNearZero(part[n]))
                return;
        }
        Bernstein left(0), right(0);
        halve(part, left, right);
        const double middle = (from + to) / 2;
        search(left, from, middle);
        search(right, middle, to);
    }
};

} // namespace

double Bernstein::operator()(double t) const
{
    // Horner's scheme with the binomials taken along: no table of intermediate points.
    const int n = m_degree;
    if (n == 0)
        return m_coefficients[0];
    const double* row = binomials(n);
    const double s = 1 - t;
    // For degree 2 this runs c0·s, then (c0·s + 2t·c1)·s, then adds t²·c2.
    double power = 1, value = m_coefficients[0] * s;
    for (int i = 1; i < n; ++i) {
        power *= t;
        value = (value + power * row[i] * m_coefficients[i]) * s;
    }
    return value + power * t * m_coefficients[n];
}

Bernstein Bernstein::derivative() const
{
    // A constant has no differences to take, and a degree of -1 must not arise.
    if (m_degree == 0)
        return {0.0};
    Bernstein slopes(m_degree - 1);
    for (int i = 0; i < m_degree; ++i)
        slopes[i] = m_degree * (m_coefficients[i + 1] - m_coefficients[i]);
    return slopes;
}

// With the binomials multiplied in, the coefficients combine like those of ordinary polynomials,
// and the last loop divides them out again. (0, 1) times (1, 0), which is t(1 - t), gives 0, 1/2,
// 0.
Bernstein Bernstein::operator*(const Bernstein& other) const
{
    Bernstein product(m_degree + other.m_degree);
    const double *rowA = binomials(m_degree), *rowB = binomials(other.m_degree),
                 *row = binomials(product.m_degree);
    for (int i = 0; i <= m_degree; ++i) {
        const double factor = rowA[i] * m_coefficients[i];
        for (int j = 0; j <= other.m_degree; ++j)
            product[i + j] += factor * rowB[j] * other[j];
    }
    for (int i = 0; i <= product.m_degree; ++i)
        product[i] /= row[i];
    return product;
}

// The same polynomial written with more coefficients: 0, 1 becomes 0, 0.5, 1 at degree 2. A wanted
// degree below the present one changes nothing.
Bernstein Bernstein::raisedTo(int wanted) const
{
    Bernstein raised = *this;
    for (int n = m_degree + 1; n <= wanted; ++n) {
        // A copy, because each new coefficient needs the old one before it, which has just been
        // overwritten.
        const Bernstein last = raised;
        raised.m_degree = n;
        raised[n] = last[n - 1];
        for (int i = 1; i < n; ++i)
            raised[i] =
                last[i - 1] * (static_cast<double>(i) / n) + last[i] * (1 - static_cast<double>(i) / n);
    }
    return raised;
}

Bernstein Bernstein::operator+(const Bernstein& other) const
{
    const int both = std::max(m_degree, other.m_degree);
    Bernstein sum = raisedTo(both);
    const Bernstein added = other.raisedTo(both);
    for (int i = 0; i <= both; ++i)
        sum[i] += added[i];
    return sum;
}

Bernstein Bernstein::operator*(double factor) const
{
    Bernstein scaled = *this;
    for (int i = 0; i <= m_degree; ++i)
        scaled[i] *= factor;
    return scaled;
}

Bernstein Bernstein::operator-(const Bernstein& other) const
{
    return *this + other * -1;
}

std::vector<double> Bernstein::roots() const
{
    double largest = 0;
    for (int i = 0; i <= m_degree; ++i)
        largest = std::max(largest, std::fabs(m_coefficients[i]));
    std::vector<double> found;
    if (!(largest > 0) || !std::isfinite(largest) || m_degree < 1)
        return found;
    // What counts as zero grows with the coefficients and the degree: a largest coefficient of 2
    // at degree 3 gives 8e-15.
    RootSearch{*this, derivative(), largest * 1e-15 * (m_degree + 1), found}.search(*this, 0, 1);
    std::sort(found.begin(), found.end());
    found.erase(std::unique(found.begin(), found.end(), [](double a, double b) { return b - a < sameRoot; }),
                found.end());
    return found;
}

} // namespace zr
