// Integrals of smooth functions.
#pragma once

#include <cmath>

namespace zr
{

// Five and seven points of Gauss are compared; where they differ the interval is halved. The noise is what
// rounding adds to each value of the function: it would be halved in vain.
template <class Function>
double integrate(const Function& function, double from, double to, double scale = 0, double noise = 0,
                 int depth = 0, double worst = HUGE_VAL)
{
    constexpr double places5[] = {0.0, 0.5384693101056831, 0.9061798459386640};
    constexpr double weights5[] = {0.5688888888888889, 0.4786286704993665, 0.2369268850561891};
    constexpr double places7[] = {0.0, 0.4058451513773972, 0.7415311855993945, 0.9491079123427585};
    constexpr double weights7[] = {0.4179591836734694, 0.3818300505051189, 0.2797053914892766,
                                   0.1294849661688697};

    const double middle = (from + to) / 2, half = (to - from) / 2;
    const auto sum = [&](const double* places, const double* weights, int count) {
        double total = weights[0] * function(middle);
        for (int i = 1; i < count; ++i)
            total += weights[i] * (function(middle - half * places[i]) + function(middle + half * places[i]));
        return total * half;
    };
    const double rough = sum(places5, weights5, 3), fine = sum(places7, weights7, 4);
    if (scale == 0)
        scale = std::fabs(fine);
    const double off = std::fabs(fine - rough);
    constexpr int firstHalvings = 10; // a curve with corners gets better slowly at first
    if (off <= 1e-13 * scale + noise * (to - from) || depth >= 30 ||
        (depth > firstHalvings && !(off < worst)))
        return fine; // what rounding leaves doesn't get better by halving
    return integrate(function, from, middle, scale, noise, depth + 1, off) +
           integrate(function, middle, to, scale, noise, depth + 1, off);
}

} // namespace zr
