// Reads what defines a form, one number after the other. Beyond the end it gives zeros and is no longer fine.
#pragma once

#include <cstddef>
#include <utility>
#include <vector>

#include "geometry/points.h"
#include "modeler/shape.h"

namespace zr
{

class Numbers
{
public:
    explicit Numbers(const std::vector<double>& numbers) : m_numbers(numbers) {}

    double next() { return m_at < m_numbers.size() ? m_numbers[m_at++] : (m_isFine = false, 0.0); }
    // A whole one that isn't negative and no greater than what the numbers could serve.
    std::size_t count()
    {
        const double number = next();
        if (number >= 0 && number <= static_cast<double>(m_numbers.size()))
            return static_cast<std::size_t>(number);
        m_isFine = false;
        return 0;
    }
    ZrGePoint3d point()
    {
        const double x = next(), y = next();
        return {x, y, next()};
    }
    ZrGeVector3d vector() { return point().asVector(); }
    std::vector<double> list(std::size_t size)
    {
        std::vector<double> values(size <= m_numbers.size() - m_at ? size : 0);
        m_isFine = m_isFine && values.size() == size;
        for (double& value : values)
            value = next();
        return values;
    }
    bool isFine() const { return m_isFine; }
    bool isAtEnd() const { return m_isFine && m_at == m_numbers.size(); }

private:
    const std::vector<double>& m_numbers;
    std::size_t m_at = 0;
    bool m_isFine = true;
};

// A spline's numbers: degree, 1 when rational, count of poles, all knots with their repetitions, poles,
// weights.
struct SplineNumbers {
    explicit SplineNumbers(Numbers& in, int dimensions)
    {
        degree = in.count();
        const bool isRational = in.next() != 0;
        count = in.count();
        knots = in.list(count + degree + 1);
        poles = in.list(count * static_cast<std::size_t>(dimensions));
        weights = in.list(isRational ? count : 0);
    }
    std::size_t degree, count;
    std::vector<double> knots, poles, weights;
};

// A net's numbers: both degrees, 1 when rational, both counts, the knots of U and of V, poles along V first,
// weights.
struct NetNumbers {
    explicit NetNumbers(Numbers& in)
    {
        uDegree = in.count();
        vDegree = in.count();
        const bool isRational = in.next() != 0;
        uCount = in.count();
        vCount = in.count();
        uKnots = in.list(uCount + uDegree + 1);
        vKnots = in.list(vCount + vDegree + 1);
        poles = in.list(uCount * vCount * 3);
        weights = in.list(isRational ? uCount * vCount : 0);
    }
    std::size_t uDegree, vDegree, uCount, vCount;
    std::vector<double> uKnots, vKnots, poles, weights;
};

// The curve that a surface was extruded or revolved from.
inline Form profileOf(const Form& surface)
{
    const std::size_t before = surface.kind == Form::Extruded ? 3 : 6;
    Form curve;
    const double kind = surface.numbers.size() > before ? surface.numbers[before] : -1;
    if (!(kind >= 0 && kind <= static_cast<double>(Form::Spline)))
        return curve; // a line without numbers, which nobody takes for complete
    curve.kind = static_cast<Form::Kind>(kind);
    curve.numbers.assign(surface.numbers.begin() + static_cast<std::ptrdiff_t>(before) + 1,
                         surface.numbers.end());
    return curve;
}

} // namespace zr
