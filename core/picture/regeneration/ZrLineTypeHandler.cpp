#include "regeneration/ZrLineTypeHandler.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr double tolerance = 1e-6;       // patterns: a line far from the origin is shorter or longer by that
constexpr double mostRepetitions = 1e12; // numbers don't tell where the dashes of more lie
} // namespace

double DashPattern::length() const
{
    double sum = 0;
    for (int i = 0; i < count; ++i)
        sum += std::abs(elements[static_cast<std::size_t>(i)]);
    return sum;
}

ZrLineTypeHandler::ZrLineTypeHandler(const DashPattern& pattern, double length, Fit fit)
    : m_pattern(pattern), m_length(length), m_period(pattern.length())
{
    const double repetitions = length / m_period;
    const bool hasGaps = std::any_of(pattern.elements.begin(), pattern.elements.begin() + pattern.count,
                                     [](double element) { return element < 0; });
    if (!(hasGaps || pattern.hasFigures) || !(repetitions <= mostRepetitions))
        return;
    if (repetitions + tolerance < 1)
        showDotsAtEnds();
    else if (fit == Fit::Whole)
        fitWhole();
    else
        fitEnds();
    if (!hasPattern())
        return;
    for (std::size_t i = 0; i < static_cast<std::size_t>(m_pattern.count); ++i)
        m_starts[i + 1] = m_starts[i] + std::abs(m_pattern.elements[i]);
    m_place = m_first;
    read();
}

// A dotted line that is too short for its pattern still shows where it begins and ends.
void ZrLineTypeHandler::showDotsAtEnds()
{
    const auto first = m_pattern.elements.begin();
    if (m_pattern.count < 2 || first[0] != 0 || !(first[1] < 0) ||
        std::any_of(first + 2, first + m_pattern.count, [](double element) { return element > 0; }))
        return;
    m_pattern = {};
    m_pattern.add(0);
    m_pattern.add(-m_length);
    m_period = m_length;
    m_last = 2;
}

void ZrLineTypeHandler::fitWhole()
{
    constexpr double fewest = 2;
    const double count = std::max(fewest, std::round(m_length / m_period + tolerance));
    const double stretch = m_length / (count * m_period);
    for (double& element : m_pattern.elements)
        element *= stretch;
    m_period *= stretch;
    m_last = static_cast<long>(count) * m_pattern.count - 1;
}

void ZrLineTypeHandler::fitEnds()
{
    const double dash = std::abs(m_pattern.elements[0]);
    double count = std::floor(m_length / m_period + tolerance);
    m_partial = (m_length - (count * m_period - dash)) / 2;
    // Less than half a dash would look like a mistake.
    if (dash / 2 > m_partial + tolerance * m_period) {
        m_partial += m_period / 2;
        count -= 1;
    }
    m_origin = m_partial - dash;
    m_last = static_cast<long>(count) * m_pattern.count;
}

void ZrLineTypeHandler::read()
{
    const long repetition = m_place / m_pattern.count;
    const auto index = static_cast<std::size_t>(m_place % m_pattern.count);
    const double start = m_origin + static_cast<double>(repetition) * m_period;
    m_element = {start + m_starts[index], start + m_starts[index + 1], m_pattern.elements[index] >= 0,
                 static_cast<int>(index)};
    if (m_partial <= 0 || (m_place != m_first && m_place != m_last))
        return;
    // At either end a part of the first element; a dot stands at the very end. The first one's figure stands
    // where it ends, which the line doesn't reach any more.
    const bool isDot = m_pattern.elements[index] == 0;
    if (m_place == m_first)
        m_element = {0, isDot ? 0 : m_element.to, m_element.isDrawn, m_element.index};
    else
        m_element = {isDot ? m_length : m_element.from, m_length, m_element.isDrawn, m_pattern.count - 1};
}

void ZrLineTypeHandler::next()
{
    ++m_place;
    if (!atEnd())
        read();
}

void ZrLineTypeHandler::moveTo(double distance)
{
    const double repetition = std::floor((distance - m_origin) / m_period);
    m_place = std::clamp(static_cast<long>(repetition) * m_pattern.count, m_first, m_last);
    read();
    while (m_element.to < distance && m_place < m_last)
        next();
}
