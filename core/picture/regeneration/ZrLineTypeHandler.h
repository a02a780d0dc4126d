// Where the dashes, dots and gaps of a pattern lie on a line of a known length.
#pragma once

#include <array>

struct DashPattern {
    static constexpr int mostElements = 12;

    std::array<double, mostElements> elements{}; // above 0 a dash, 0 a dot, below 0 a gap
    int count = 0;                               // 0: no pattern
    bool hasFigures = false;                     // texts or shapes stand on it, also where it has no gaps

    void add(double element) { elements[static_cast<std::size_t>(count++)] = element; }
    double length() const;
};

class ZrLineTypeHandler
{
public:
    enum class Fit {
        Ends, // the line begins and ends with the same part of the first dash
        Whole // the pattern is stretched until it fits a whole number of times
    };
    struct Element {
        double from = 0, to = 0; // equal: a dot
        bool isDrawn = true;
        int index = -1; // in the pattern; -1: the line has none
    };

    ZrLineTypeHandler(const DashPattern& pattern, double length, Fit fit);

    // False: the line is drawn whole, as one that is shorter than its pattern is.
    bool hasPattern() const { return m_last > 0; }

    const Element& element() const { return m_element; }
    bool atEnd() const { return m_place > m_last; }
    void next();
    void moveTo(double distance); // forward or back, however far

private:
    void fitEnds();
    void fitWhole();
    void showDotsAtEnds();
    void read();

    DashPattern m_pattern;
    std::array<double, DashPattern::mostElements + 1> m_starts{}; // of the elements in the pattern
    double m_length;
    double m_period;      // of the pattern
    double m_partial = 0; // how much of the first dash stands at either end
    double m_origin = 0;  // where the pattern would begin
    long m_first = 0, m_last = 0;
    long m_place = 0; // element number from the origin on
    Element m_element;
};
