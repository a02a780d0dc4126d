/*
 * Changes numbers until the equations between them hold, and moves them as little as it can.
 * chains splits the equations into sets that share no number, and each set that isn't true yet is
 * solved by itself: first with the held numbers fixed, then, if that fails, with them free. A step
 * measures slopes, lets smallestChange find a change and takes as much of it as lessens the error.
 * Equations refer to numbers by their places in values, and isHeld runs parallel to that.
 */
#include "database/assoc/equations.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>

namespace zr
{

namespace
{

// One row for each equation: how its error grows with each number that may change.
struct Slopes {
    // Just the numbers that an equation uses are listed; the slope for others is zero. Rows follow
    // the order of the equations in the chain.
    struct Slope {
        std::size_t column;
        double value;
    };
    std::vector<std::vector<Slope>> rows;
    std::size_t columns = 0;

    std::vector<double> times(const std::vector<double>& numbers) const
    {
        std::vector<double> result(rows.size());
        for (std::size_t row = 0; row < rows.size(); ++row)
            for (const Slope& each : rows[row])
                result[row] += each.value * numbers[each.column];
        return result;
    }
    std::vector<double> transposedTimes(const std::vector<double>& errors) const
    {
        std::vector<double> result(columns);
        for (std::size_t row = 0; row < rows.size(); ++row)
            for (const Slope& each : rows[row])
                result[each.column] += each.value * errors[row];
        return result;
    }
};

double dot(const std::vector<double>& a, const std::vector<double>& b)
{
    return std::inner_product(a.begin(), a.end(), b.begin(), 0.0);
}

void add(std::vector<double>& to, double factor, const std::vector<double>& what)
{
    for (std::size_t i = 0; i < to.size(); ++i)
        to[i] += factor * what[i];
}

// The smallest change that comes closest to taking the errors away (conjugate gradients of least squares,
// which begin at no change and so never leave what the equations are about).
std::vector<double> smallestChange(const Slopes& slopes, std::vector<double> errors)
{
    // Compared with a squared length, so the gradient itself has to shrink to 1e-14 of what it
    // was.
    constexpr double precise = 1e-28; // of the square
    std::vector<double> change(slopes.columns), gradient = slopes.transposedTimes(errors), way = gradient;
    const double first = dot(gradient, gradient);
    double now = first;
    // Exact arithmetic would be done after as many rounds as there are columns; the surplus makes
    // up for roundings. If the gradient is zero at first, the loop doesn't begin, and so next /
    // now has no zero below.
    for (std::size_t left = 2 * slopes.columns + 10; left && now > precise * first; --left) {
        const std::vector<double> effect = slopes.times(way);
        const double slope = dot(effect, effect);
        // The direction has no effect on the equations, and the division below would fail.
        if (slope <= 0)
            break;
        add(change, now / slope, way);
        add(errors, -now / slope, effect);
        gradient = slopes.transposedTimes(errors);
        const double next = dot(gradient, gradient);
        for (std::size_t i = 0; i < way.size(); ++i)
            way[i] = gradient[i] + next / now * way[i];
        now = next;
    }
    return change;
}

} // namespace

double Equations::errorOf(const Equation& equation) const
{
    std::vector<double> own;
    for (const int place : equation.places)
        own.push_back(values[static_cast<std::size_t>(place)]);
    return equation.error(own.data(), equation.given);
}

// Of the numbers, as they were first: roundings grow with it.
double Equations::size() const
{
    // Zero means not calculated yet. Later changes of the values don't alter the result, so the
    // tolerance stays the same throughout the solving.
    if (m_size == 0)
        for (const double value : values)
            m_size = std::max({m_size, std::abs(value), 1.0});
    return m_size;
}

bool Equations::isTrue(const Equation& equation) const
{
    // With numbers up to 1000 an error of 2e-11 still passes: 1e-11, and as much again for
    // roundings.
    constexpr double precise = 1e-11, roundings = 1e-14;
    return std::abs(errorOf(equation)) <= precise + roundings * size();
}

bool Equations::isTrue(const Chain& chain) const
{
    return std::ranges::all_of(chain, [this](const Equation* each) { return isTrue(*each); });
}

double Equations::errorOf(const Chain& chain) const
{
    double squares = 0;
    for (const Equation* const each : chain)
        squares += std::pow(errorOf(*each), 2);
    return std::sqrt(squares);
}

std::vector<Equations::Chain> Equations::chains() const
{
    // Each place points to another of its set, or to itself if it stands for the set. Equations on
    // places 1 and 2, 2 and 3, and 7 and 8 make two chains. An equation needs at least one place,
    // because front() is read.
    std::vector<int> group(values.size());
    std::iota(group.begin(), group.end(), 0);
    const auto groupOf = [&](int place) {
        // Places on the way are pointed two further on, which keeps later searches short.
        while (group[static_cast<std::size_t>(place)] != place)
            place = group[static_cast<std::size_t>(place)] =
                group[static_cast<std::size_t>(group[static_cast<std::size_t>(place)])];
        return place;
    };
    for (const Equation& equation : equations)
        for (const int place : equation.places)
            group[static_cast<std::size_t>(groupOf(place))] = groupOf(equation.places.front());
    std::map<int, Chain> found;
    // Chains hold pointers into equations, so that list must not change while they are in use.
    for (const Equation& equation : equations)
        found[groupOf(equation.places.front())].push_back(&equation);
    std::vector<Chain> all;
    for (auto& [first, chain] : found)
        all.push_back(std::move(chain));
    return all;
}

bool Equations::solve()
{
    m_hasGivenWay = false;
    bool isSolved = true;
    for (const Chain& chain : chains()) {
        // Numbers that already fit are left exactly as they are.
        if (isTrue(chain))
            continue;
        const std::vector<double> before = values;
        const bool wasAnyHeld = holdSome(chain);
        if (solve(chain, true))
            continue;
        values = before;
        // Counts only what was held beforehand, not the point that holdSome chose itself.
        m_hasGivenWay |= wasAnyHeld;
        isSolved &= solve(chain, false);
    }
    return isSolved;
}

// When nothing is held, the first point stays: a value has changed, and the rest follows. False: it was so.
bool Equations::holdSome(const Chain& chain)
{
    std::vector<int> places;
    for (const Equation* const each : chain)
        places.insert(places.end(), each->places.begin(), each->places.end());
    const auto holds = [this](int place) { return isHeld[static_cast<std::size_t>(place)]; };
    if (std::ranges::any_of(places, holds))
        return true;
    const auto first = static_cast<std::size_t>(std::ranges::min(places));
    // If the smallest place is 4, then 4 and 5 are held. The limit matters when 4 is the last one.
    isHeld[first] = isHeld[std::min(first + 1, isHeld.size() - 1)] = true;
    return false;
}

bool Equations::solve(const Chain& chain, bool holds)
{
    constexpr int mostSteps = 60;
    for (int i = 0; i < mostSteps && !isTrue(chain); ++i)
        if (!step(chain, holds))
            return false;
    // Asked again, because the last permitted step may have been the one that did it.
    return isTrue(chain);
}

// False: no step makes it better.
bool Equations::step(const Chain& chain, bool holds)
{
    // Grows with the numbers, or the difference would drown in roundings: for a size of 1000 it is
    // 2e-6.
    const double small = 1e-6 + 1e-9 * size();
    std::map<int, std::size_t> columns;
    Slopes slopes;
    std::vector<double> errors;
    for (const Equation* const each : chain) {
        // Negative, since the change is to take the error away.
        errors.push_back(-errorOf(*each));
        std::vector<Slopes::Slope>& row = slopes.rows.emplace_back();
        for (const int place : each->places) {
            // Without a column a held number can't be moved by the change.
            if (holds && isHeld[static_cast<std::size_t>(place)])
                continue;
            double& value = values[static_cast<std::size_t>(place)];
            const double before = value;
            value = before + small;
            const double above = errorOf(*each);
            value = before - small;
            // The error is measured on both sides of the number. Afterwards the number is put back
            // from the copy, not by calculation, so that no rounding stays behind.
            const double slope = (above - errorOf(*each)) / (2 * small);
            value = before;
            const auto column = columns.try_emplace(place, columns.size()).first->second;
            row.push_back({column, slope});
        }
    }
    slopes.columns = columns.size();
    const std::vector<double> change = smallestChange(slopes, errors), before = values;
    const double errorBefore = errorOf(chain);
    // Tries the whole change, then a half, a quarter and so on down to 1/512, each time from the
    // values before. Slopes hold just near the present place, so a full step may overshoot.
    for (double share = 1; share > 1e-3; share /= 2) {
        for (const auto& [place, column] : columns)
            values[static_cast<std::size_t>(place)] =
                before[static_cast<std::size_t>(place)] + share * change[column];
        if (errorOf(chain) < errorBefore)
            return true;
    }
    values = before;
    return false;
}

} // namespace zr
