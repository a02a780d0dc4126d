// Polynomials on [0, 1] in Bernstein form, where all roots can be found without a guess.
#pragma once

#include <algorithm>
#include <initializer_list>
#include <vector>

namespace zr
{

class Bernstein
{
public:
    // The nearest point of a rational curve of degree 25 asks for the roots of one of degree 74.
    static constexpr int highestDegree = 79;

    Bernstein() : Bernstein({0.0}) {}
    explicit Bernstein(int degree) : m_degree(degree) { std::fill_n(m_coefficients, degree + 1, 0.0); }
    Bernstein(std::initializer_list<double> coefficients)
        : m_degree(static_cast<int>(coefficients.size()) - 1)
    {
        std::copy(coefficients.begin(), coefficients.end(), m_coefficients);
    }
    Bernstein(const Bernstein& other) { *this = other; }
    Bernstein& operator=(const Bernstein& other)
    {
        m_degree = other.m_degree;
        std::copy_n(other.m_coefficients, m_degree + 1, m_coefficients);
        return *this;
    }

    int degree() const { return m_degree; }
    double& operator[](int i) { return m_coefficients[i]; }
    double operator[](int i) const { return m_coefficients[i]; }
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
    int m_degree = 0;
    double m_coefficients[highestDegree + 1];
};

} // namespace zr
