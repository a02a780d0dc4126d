// Polynomials on [0, 1] in Bernstein form, where all roots can be found without a guess.
#pragma once

#include <vector>

namespace zr
{

class Bernstein
{
public:
    Bernstein() = default;
    explicit Bernstein(std::vector<double> coefficients) : m_coefficients(std::move(coefficients)) {}

    int degree() const { return static_cast<int>(m_coefficients.size()) - 1; }
    const std::vector<double>& coefficients() const { return m_coefficients; }
    double operator()(double t) const;
    Bernstein derivative() const;
    Bernstein operator*(const Bernstein& other) const;
    Bernstein operator+(const Bernstein& other) const; // of any degrees
    Bernstein operator-(const Bernstein& other) const;
    Bernstein operator*(double factor) const;
    Bernstein raisedTo(int degree) const;

    // All roots in [0, 1], ascending, each once. None for a polynomial that is zero everywhere.
    std::vector<double> roots() const;

private:
    std::vector<double> m_coefficients;
};

} // namespace zr
