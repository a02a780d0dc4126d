#include "geometry/src/bernstein.h"

#include <algorithm>
#include <cmath>
#include <deque>

namespace zr
{

namespace
{

constexpr double sameRoot = 1e-12;

const std::vector<double>& binomials(int n)
{
    static thread_local std::deque<std::vector<double>> rows{{1}}; // rows stay where they are when more come
    while (static_cast<int>(rows.size()) <= n) {
        const auto& last = rows.back();
        std::vector<double> row(last.size() + 1, 1);
        for (std::size_t i = 1; i < last.size(); ++i)
            row[i] = last[i - 1] + last[i];
        rows.push_back(std::move(row));
    }
    return rows[static_cast<std::size_t>(n)];
}

int signChanges(const std::vector<double>& values, double zero)
{
    int changes = 0, sign = 0;
    for (const double value : values) {
        const int next = value > zero ? 1 : value < -zero ? -1 : 0;
        if (next && sign && next != sign)
            ++changes;
        if (next)
            sign = next;
    }
    return changes;
}

// Coefficients of both halves.
void halve(const std::vector<double>& whole, std::vector<double>& left, std::vector<double>& right)
{
    right = whole;
    left.resize(whole.size());
    for (std::size_t level = 0; level < whole.size(); ++level) {
        left[level] = right[0];
        for (std::size_t i = 0; i + 1 < whole.size() - level; ++i)
            right[i] = (right[i] + right[i + 1]) / 2;
    }
}

struct RootSearch {
    const Bernstein& polynomial;
    Bernstein slope;
    double zero; // values that rounding may leave where the polynomial vanishes
    std::vector<double> found;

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
            const double slopeHere = slope(t), next = t - value / slopeHere;
            const double moved = next > from && next < to ? next : (from + to) / 2;
            if (std::fabs(moved - t) <= 1e-16)
                break;
            t = moved;
        }
        return t;
    }

    void search(const std::vector<double>& part, double from, double to)
    {
        const int changes = signChanges(part, 0);
        const bool touchesStart = std::fabs(part.front()) <= zero,
                   touchesEnd = std::fabs(part.back()) <= zero;
        if (changes == 0 && !touchesStart && !touchesEnd) {
            // A double root shows as coefficients near zero without a change of sign.
            if (signChanges(part, zero) == 0 && std::none_of(part.begin(), part.end(), [&](double value) {
                    return std::fabs(value) <= zero;
                }))
                return;
        }
        if (changes == 1 && part.front() != 0 && part.back() != 0) {
            found.push_back(refine(from, to));
            return;
        }
        if (to - from < sameRoot) {
            found.push_back((from + to) / 2);
            return;
        }
        if (changes == 0) {
            if (touchesStart)
                found.push_back(from);
            if (touchesEnd)
                found.push_back(to);
            if (std::all_of(part.begin() + 1, part.end() - 1,
                            [&](double value) { return std::fabs(value) > zero; }))
                return;
        }
        std::vector<double> left, right;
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
    const int n = degree();
    const double s = 1 - t;
    double power = 1, binomial = 1, value = m_coefficients[0] * s;
    for (int i = 1; i < n; ++i) {
        power *= t;
        binomial = binomial * (n - i + 1) / i;
        value = (value + power * binomial * m_coefficients[static_cast<std::size_t>(i)]) * s;
    }
    return n == 0 ? m_coefficients[0] : value + power * t * m_coefficients.back();
}

Bernstein Bernstein::derivative() const
{
    const int n = degree();
    if (n == 0)
        return Bernstein({0.0});
    std::vector<double> slopes;
    for (int i = 0; i < n; ++i)
        slopes.push_back(n * (m_coefficients[static_cast<std::size_t>(i) + 1] -
                              m_coefficients[static_cast<std::size_t>(i)]));
    return Bernstein(std::move(slopes));
}

Bernstein Bernstein::operator*(const Bernstein& other) const
{
    const auto m = m_coefficients.size(), n = other.m_coefficients.size();
    const auto &rowA = binomials(degree()), &rowB = binomials(other.degree());
    const auto& row = binomials(degree() + other.degree());
    std::vector<double> product(m + n - 1);
    for (std::size_t i = 0; i < m; ++i)
        for (std::size_t j = 0; j < n; ++j)
            product[i + j] += rowA[i] * m_coefficients[i] * rowB[j] * other.m_coefficients[j];
    for (std::size_t i = 0; i < product.size(); ++i)
        product[i] /= row[i];
    return Bernstein(std::move(product));
}

Bernstein Bernstein::raisedTo(int wanted) const
{
    auto raised = m_coefficients;
    while (static_cast<int>(raised.size()) - 1 < wanted) {
        const double n = static_cast<double>(raised.size());
        std::vector<double> next(raised.size() + 1);
        next.front() = raised.front();
        next.back() = raised.back();
        for (std::size_t i = 1; i < raised.size(); ++i)
            next[i] =
                raised[i - 1] * (static_cast<double>(i) / n) + raised[i] * (1 - static_cast<double>(i) / n);
        raised = std::move(next);
    }
    return Bernstein(std::move(raised));
}

Bernstein Bernstein::operator+(const Bernstein& other) const
{
    const int both = std::max(degree(), other.degree());
    auto sum = raisedTo(both).m_coefficients;
    const auto added = other.raisedTo(both);
    for (std::size_t i = 0; i < sum.size(); ++i)
        sum[i] += added.m_coefficients[i];
    return Bernstein(std::move(sum));
}

Bernstein Bernstein::operator*(double factor) const
{
    auto scaled = m_coefficients;
    for (auto& value : scaled)
        value *= factor;
    return Bernstein(std::move(scaled));
}

Bernstein Bernstein::operator-(const Bernstein& other) const
{
    return *this + other * -1;
}

std::vector<double> Bernstein::roots() const
{
    double largest = 0;
    for (const double value : m_coefficients)
        largest = std::max(largest, std::fabs(value));
    if (!(largest > 0) || !std::isfinite(largest) || degree() < 1)
        return {};
    RootSearch search{*this, derivative(), largest * 1e-15 * (degree() + 1), {}};
    search.search(m_coefficients, 0, 1);
    auto& found = search.found;
    std::sort(found.begin(), found.end());
    found.erase(std::unique(found.begin(), found.end(), [](double a, double b) { return b - a < sameRoot; }),
                found.end());
    return std::move(found);
}

} // namespace zr
