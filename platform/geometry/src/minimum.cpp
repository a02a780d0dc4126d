/*
 * Looks for the lowest value of a function of several variables, given the function and its
 * gradient. mvfmin alternates between two methods of Search: descend follows the gradient,
 * improved by what Bend learns of the curvature, and contract moves a body of corners using values
 * alone. Each step of descend is a search along a line, where Bracket encloses a low place and
 * lowestIn narrows it down. Arrays count from 1, and element 0 is kept at zero so that it adds
 * nothing to the sums.
 */
#include "geometry/minimum.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>
#include <vector>

namespace
{
// Keeps divisors and relative tolerances from becoming zero.
constexpr double tiny = 1e-40;

using Place = std::vector<double>; // element 0 isn't used

double dot(const Place& a, const Place& b)
{
    return std::inner_product(a.begin(), a.end(), b.begin(), 0.0);
}

// A function along a line, with three places of which the middle one is the lowest.
template <class Function> struct Bracket {
    // Starts with the places 0 and 1, swaps them if needed so that a to b goes downhill, and
    // strides on until the value stops falling. Each stride tries the lowest place of a parabola
    // through the three points, else one 1.618034 times as long as the last.
    explicit Bracket(const Function& f) : fa(f(a)), fb(f(b))
    {
        constexpr double golden = 1.618034, farthest = 100;
        if (fb > fa) {
            std::swap(a, b);
            std::swap(fa, fb);
        }
        c = b + golden * (b - a);
        fc = f(c);
        while (fb > fc) {
            const double r = (b - a) * (fb - fc), q = (b - c) * (fb - fa);
            double u =
                b - ((b - c) * q - (b - a) * r) / (2 * std::copysign(std::max(std::abs(q - r), tiny), q - r));
            // Limits how far a nearly straight parabola may throw the next place: 100 times the
            // last stride.
            const double limit = b + farthest * (c - b);
            double fu = 0;
            if ((b - u) * (u - c) > 0) {
                fu = f(u);
                if (fu < fc) {
                    // The early returns leave fa or fc behind; that's enough for lowestIn, which
                    // reads only a, b, c and fb.
                    a = std::exchange(b, u);
                    fb = fu;
                    return;
                }
                if (fu > fb) {
                    c = u;
                    return;
                }
                u = c + golden * (c - b);
                fu = f(u);
            } else if ((c - u) * (u - limit) > 0) {
                fu = f(u);
                if (fu < fc) {
                    b = std::exchange(c, u);
                    fb = std::exchange(fc, fu);
                    u = c + golden * (c - b);
                    fu = f(u);
                }
            } else {
                u = (u - limit) * (limit - c) >= 0 ? limit : c + golden * (c - b);
                fu = f(u);
            }
            a = std::exchange(b, std::exchange(c, u));
            fa = std::exchange(fb, std::exchange(fc, fu));
        }
    }

    // a and b must stay declared before fa and fb, whose initialisers already call f with them.
    double a = 0, b = 1, c = 0, fa, fb, fc = 0;
};

struct Lowest {
    double at, value;
    bool isFound;
};

// Parabolas through the three best places, and golden sections where they lead astray.
template <class Function> Lowest lowestIn(const Bracket<Function>& bracket, const Function& f)
{
    constexpr int most = 100;
    constexpr double tolerance = 1e-5, section = 0.381966;
    double low = std::min(bracket.a, bracket.c), high = std::max(bracket.a, bracket.c);
    // x is the best place so far, w the second best and v the one before w. before holds the step
    // before last, against which a parabola is judged.
    double x = bracket.b, w = x, v = x, fx = bracket.fb, fw = fx, fv = fx, step = 0, before = 0;
    for (int i = 1; i < most; ++i) {
        const double middle = (low + high) / 2, near = tolerance * (std::abs(x) + tiny);
        if (std::abs(x - middle) <= 2 * near - (high - low) / 2)
            return {x, fx, true};
        bool isParabola = false;
        if (std::abs(before) > near) {
            const double r = (x - w) * (fx - fv);
            double q = (x - v) * (fx - fw), p = (x - v) * q - (x - w) * r;
            q = 2 * (q - r);
            p = q > 0 ? -p : p;
            q = std::abs(q);
            // A parabola is trusted only if it stays between the ends and moves less than half as
            // far as the step before last; otherwise steps could jump about without closing in.
            isParabola = std::abs(p) < std::abs(q * before / 2) && p > q * (low - x) && p < q * (high - x);
            if (isParabola) {
                before = std::exchange(step, p / q);
                if (x + step - low < 2 * near || high - x - step < 2 * near)
                    step = std::copysign(near, middle - x);
            }
        }
        if (!isParabola) {
            before = x >= middle ? low - x : high - x;
            // Goes into the larger part: between 0 and 1 with x = 0.25, before is 0.75 and the
            // step about 0.286.
            step = section * before;
        }
        // Places closer than near aren't worth telling apart, so the step is at least that long.
        const double u = x + (std::abs(step) >= near ? step : std::copysign(near, step)), fu = f(u);
        if (fu <= fx) {
            (u >= x ? low : high) = x;
            v = std::exchange(w, std::exchange(x, u));
            fv = std::exchange(fw, std::exchange(fx, fu));
            continue;
        }
        (u < x ? low : high) = u;
        // At the start x, w and v coincide, so equal places are replaced even by worse values.
        if (fu <= fw || w == x) {
            v = std::exchange(w, u);
            fv = std::exchange(fw, fu);
        } else if (fu <= fv || v == x || v == w) {
            v = u;
            fv = fu;
        }
    }
    return {x, fx, false};
}

// Holds what stays the same during a search. The data pointers are only passed on to the callbacks
// and must outlive it.
class Search
{
public:
    using Value = double (*)(void*, double*);
    using Gradient = void (*)(void*, double*, double*);

    Search(int count, double tolerance, Value f, void* fData, Gradient df, void* dfData)
        : m_count(static_cast<std::size_t>(count)), m_tolerance(tolerance), m_f(f), m_fData(fData), m_df(df),
          m_dfData(dfData)
    {
    }

    int descend(Place& p,
                double& value) const; // down the gradient; how many steps, one more than most: in vain
    int contract(Place& p) const;     // by values alone; how often it asked for one

    static constexpr int mostSteps = 200;

private:
    // Takes the place by value, so a callback that writes to its argument changes only a copy.
    double at(Place p) const { return m_f(m_fData, p.data()); }
    Place gradientAt(Place p) const
    {
        Place gradient(p.size());
        m_df(m_dfData, p.data(), gradient.data());
        gradient[0] = 0;
        return gradient;
    }
    static Place along(const Place& p, const Place& way, double share)
    {
        Place place = p;
        for (std::size_t i = 1; i < p.size(); ++i)
            place[i] += share * way[i];
        return place;
    }

    const std::size_t m_count;
    const double m_tolerance;
    const Value m_f;
    void* const m_fData;
    const Gradient m_df;
    void* const m_dfData;
};

// What the gradients have told of how the function bends, as the inverse of its second derivatives.
class Bend
{
public:
    explicit Bend(std::size_t size) : m_rows(size, Place(size))
    {
        for (std::size_t i = 0; i < size; ++i)
            m_rows[i][i] = 1;
    }

    Place operator*(const Place& gradient) const
    {
        Place way(gradient.size());
        std::ranges::transform(m_rows, way.begin(), [&](const Place& row) { return dot(row, gradient); });
        return way;
    }
    // Corrects the inverse (the BFGS formula) from a step and the change of gradient along it. In
    // one variable, a step of 2 that changes the gradient by 4 gives turned = 4, along = 8 and
    // across = 16, so the entry goes from 1 to 1 + 0.5 - 1 + 0 = 0.5, the inverse of the slope 4 /
    // 2. A zero divisor leaves it as it was.
    bool learn(const Place& way, const Place& change) // false: it says nothing
    {
        const Place turned = *this * change;
        const double along = dot(change, way), across = dot(change, turned);
        if (along == 0 || across == 0)
            return false;
        for (std::size_t i = 0; i < way.size(); ++i)
            for (std::size_t j = 0; j < way.size(); ++j) {
                const double u = way[i] / along - turned[i] / across, v = way[j] / along - turned[j] / across;
                m_rows[i][j] += way[i] * way[j] / along - turned[i] * turned[j] / across + across * u * v;
            }
        return true;
    }

private:
    std::vector<Place> m_rows;
};

int Search::descend(Place& p, double& value) const
{
    double before = at(p);
    Place gradient = gradientAt(p);
    Bend bend(p.size());
    Place way = along(Place(p.size()), gradient, -1);
    for (int step = 1; step <= mostSteps; ++step) {
        const auto onLine = [&](double share) { return at(along(p, way, share)); };
        const Lowest lowest = lowestIn(Bracket(onLine), onLine);
        // way becomes the step really taken, because learn must compare it with the change of
        // gradient between the same two places.
        way = along(Place(p.size()), way, lowest.at);
        p = along(p, way, 1);
        value = lowest.value;
        if (!lowest.isFound)
            return mostSteps + 1;
        if (2 * std::abs(value - before) <= m_tolerance * (std::abs(value) + std::abs(before) + tiny))
            return step;
        before = value;
        const Place old = std::exchange(gradient, gradientAt(p));
        if (!bend.learn(way, along(gradient, old, -1)))
            return step;
        way = along(Place(p.size()), bend * gradient, -1);
    }
    return mostSteps + 1;
}

// A body with one corner more than there are variables: its highest one moves across the others.
int Search::contract(Place& p) const
{
    constexpr double share = 0.001, least = 1e-20;
    constexpr int most = 9999;
    struct Corner {
        Place place;
        double value;
    };
    std::vector<Corner> corners{{p, at(p)}};
    for (std::size_t i = 1; i <= m_count; ++i) {
        Place place = p;
        const double off = share * p[i];
        // A coordinate of 50 gives a corner at 50.05. One at zero still gets a tiny offset, since
        // a body flat in one direction could never move that way.
        place[i] += std::abs(off) < least ? (p[i] > 0 ? least : -least) : off;
        corners.push_back({place, at(place)});
    }
    int asked = 0;
    const auto isLower = [](const Corner& a, const Corner& b) { return a.value < b.value; };
    while (asked <= most) {
        const auto lowest = std::ranges::min_element(corners, isLower),
                   highest = std::ranges::max_element(corners, isLower);
        // The second test ends the loop when all corners have the same value, even with a
        // tolerance of zero.
        if (std::abs(highest->value - lowest->value) / (std::abs(highest->value) + tiny) < m_tolerance ||
            highest == lowest)
            break;
        double next = lowest->value;
        Place middle(p.size()); // of the others
        for (auto each = corners.begin(); each != corners.end(); ++each)
            if (each != highest) {
                middle = along(middle, each->place, 1.0 / static_cast<double>(m_count));
                next = std::max(next, each->value);
            }
        // Tries a place on the line from middle through the highest corner and keeps it only if
        // lower. With middle 4 and highest 6, -1 tries 2; if that is kept, 2 then tries 0, and 0.5
        // would halve the distance.
        const auto move = [&](double factor) {
            const Place place = along(middle, along(highest->place, middle, -1), factor);
            const double value = at(place);
            ++asked;
            if (value < highest->value)
                *highest = {place, value};
            return value;
        };
        const double low = lowest->value, reflected = move(-1);
        if (reflected <= low) {
            move(2);
        } else if (reflected >= next) {
            // Read after the reflection, which may already have lowered this corner.
            const double high = highest->value;
            if (move(0.5) >= high) {
                // Nothing helped, so the other corners move halfway towards the lowest; the copy
                // keeps the centre independent of the corners being changed.
                const Place centre = lowest->place;
                for (auto each = corners.begin(); each != corners.end(); ++each)
                    if (each != lowest) {
                        each->place = along(centre, along(each->place, centre, -1), 0.5);
                        each->value = at(each->place);
                    }
                asked += static_cast<int>(m_count);
            }
        }
    }
    p = corners.front().place;
    return asked;
}
} // namespace

// Descending is fast, and the other way gets on where gradients mislead: they take turns.
int mvfmin(double* p, int n, double ftol, int* iterations, double* fret, double (*f)(void* data, double* x),
           void* fData, void (*df)(void* data, double* x, double* gradient), void* dfData, int (*interrupt)())
{
    enum { Found = 0, NotFound = -1, Interrupted = -2 };
    constexpr int turns = 6, fewest = 3, asksAfterSteps = 200, asksAfterValues = 2000;
    const Search search(n, ftol, f, fData, df, dfData);
    Place place(p, p + n + 1);
    place[0] = 0;
    *iterations = 0;
    int steps = 0, values = 0; // when it was asked last
    // Adds to the total, and puts the question only when a call took more than pause beyond the
    // count noted last. A null interrupt never ends the search.
    const auto wantsEnd = [&](int count, int& last, int pause) {
        *iterations += count;
        if (count <= last + pause)
            return false;
        last = count;
        return interrupt && interrupt();
    };
    // Every way out passes here, so even a failed or interrupted search hands back the place it
    // reached; p[0] stays as the caller had it.
    const auto end = [&](int result) {
        std::copy(place.begin() + 1, place.end(), p + 1);
        return result;
    };
    for (int turn = 1; turn <= turns; ++turn) {
        const Place before = place;
        if (wantsEnd(search.descend(place, *fret), steps, asksAfterSteps) ||
            wantsEnd(search.contract(place), values, asksAfterValues))
            return end(Interrupted);
        double moved = 0, size = 0;
        for (std::size_t i = 1; i < place.size(); ++i) {
            moved += (before[i] - place[i]) * (before[i] - place[i]);
            size += std::abs(place[i]);
        }
        // Both sides are squared, which saves the root: with ftol = 1e-6 and coordinates adding up
        // to 10, a turn that moved 1e-5 or less ends it, but not before the third.
        if (turn >= fewest && moved <= ftol * ftol * size * size)
            return end(Found);
    }
    return end(NotFound);
}
