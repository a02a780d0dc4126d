// Integrals of smooth functions.
#pragma once

#include <cmath>

namespace zr
{

template <class Function> class Integral
{
public:
    Integral(const Function& function, double scale, double noise)
        : m_function(function), m_scale(scale), m_noise(noise)
    {
    }

    double over(double from, double to, int depth = 0, double worst = HUGE_VAL)
    {
        constexpr double places5[] = {0.0, 0.5384693101056831, 0.9061798459386640};
        constexpr double weights5[] = {0.5688888888888889, 0.4786286704993665, 0.2369268850561891};
        constexpr double places7[] = {0.0, 0.4058451513773972, 0.7415311855993945, 0.9491079123427585};
        constexpr double weights7[] = {0.4179591836734694, 0.3818300505051189, 0.2797053914892766,
                                       0.1294849661688697};

        const double middle = (from + to) / 2, half = (to - from) / 2;
        const auto sum = [&](const double* places, const double* weights, int count) {
            double total = weights[0] * m_function(middle);
            for (int i = 1; i < count; ++i)
                total += weights[i] *
                         (m_function(middle - half * places[i]) + m_function(middle + half * places[i]));
            return total * half;
        };
        const double rough = sum(places5, weights5, 3), fine = sum(places7, weights7, 4);
        if (m_scale == 0)
            m_scale = std::fabs(fine);
        const double off = std::fabs(fine - rough);
        constexpr int firstHalvings = 10; // a curve with corners gets better slowly at first
        if (off <= 1e-13 * m_scale + m_noise * (to - from) || --m_halvings < 0 ||
            (depth > firstHalvings && !(off < worst)))
            return fine; // what rounding leaves doesn't get better by halving
        return over(from, middle, depth + 1, off) + over(middle, to, depth + 1, off);
    }

private:
    const Function& m_function;
    double m_scale, m_noise;
    int m_halvings = 20000; // far from the origin values may be noise alone
};

// Five and seven points of Gauss are compared; where they differ the interval is halved. The noise is what
// rounding adds to each value of the function: it would be halved in vain.
template <class Function>
double integrate(const Function& function, double from, double to, double scale = 0, double noise = 0)
{
    return Integral<Function>(function, scale, noise).over(from, to);
}

} // namespace zr
